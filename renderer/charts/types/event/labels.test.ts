/*
 * Checks how label texts are built, placed and coloured, without drawing a chart. The functions
 * under test change points in place, so the cases make new points, apply settings and read the
 * labels back. Formatters are called by hand, because the text they return depends on the settings
 * applied last.
 */
import { expect, test } from 'vitest';
import { themeManager } from '../../core/theme/ThemeManager';
import {
  _isUserFixedColor,
  horizontalPoint,
  lineOf,
  normalizePadding,
  setTextTyle,
  styleVerticalLabel,
  verticalPoint,
} from './labels';

/**
 * Two points are the fewest that show both sides when texts take turns: the first goes below the
 * line, the second above.
 */
const points = () =>
  ['A', 'B'].map((name) => horizontalPoint(name, [lineOf('dimension', name), lineOf('bolder', '1 dimension')]));

const arranged = (settings: object) => {
  const all = points();
  setTextTyle(settings, all);
  return all.map(({ label }) => {
    // Cuts each styled part to the first letter of its style, so "{dimension|A}" over "{bolder|1
    // dimension}" reads "d" over "b" and only the order of lines counts.
    const names = (label.formatter as () => string)().replaceAll(/\{(\w)\w*\|.*?\}/g, '$1');
    // The second number of the position is the vertical offset, negative above the line. Hidden
    // labels have none, since `setTextTyle` leaves them before placing.
    return [label.show, (label.position as number[] | undefined)?.[1], label.verticalAlign, names];
  });
};

test.each([
  [
    'in turn',
    { type: 'x', label__show: true },
    [
      [true, 30, 'top', 'd\nb'],
      [true, -30, 'bottom', 'b\nd'],
    ],
  ],
  [
    'above',
    { type: 'top', marginTop: '40px', label: { show: true } },
    [
      [true, -40, 'bottom', 'd\nb'],
      [true, -40, 'bottom', 'd\nb'],
    ],
  ],
  [
    'below',
    { type: 'bottom', label__show: true },
    [
      [true, 30, 'top', 'd\nb'],
      [true, 30, 'top', 'd\nb'],
    ],
  ],
  [
    'hidden',
    { type: 'top', label__show: false },
    [
      [false, undefined, undefined, 'd\nb'],
      [false, undefined, undefined, 'd\nb'],
    ],
  ],
])('texts %s', (_, AxisText, labels) => expect(arranged({ AxisText })).toEqual(labels));

// Without a `type` the formatter returns an empty text, but the point keeps its `lines`, from
// which the second call builds the label again. A style with `show: false` stays in the text at
// font size 0, while the other keeps 18.
test('texts that lost their place come back with it', () => {
  const all = points();
  setTextTyle({ AxisText: { label__show: true } }, all);
  expect((all[0]!.label.formatter as () => string)()).toBe('');
  setTextTyle({ AxisText: { label__show: true, type: 'top' }, dimension: { show: false } }, all);
  expect((all[0]!.label.formatter as () => string)()).toBe('{dimension|A}\n{bolder|1 dimension}');
  expect([all[0]!.label.rich!.dimension!.fontSize, all[0]!.label.rich!.bolder!.fontSize]).toEqual([0, 18]);
});

test('braces of a name end no style', () => expect(lineOf('bolder', '{a|b}')).toBe('{bolder|｛a｜b｝}'));

test.each([
  ['#538FE2', false],
  ['rgba(112, 122, 160, 1)', false],
  ['#000000', false],
  ['', false],
  [{ mode: 'auto' }, false],
  [undefined, false],
  ['#ff0000', true],
  [{ mode: 'fixed', color: '#ff0000' }, true],
])('%j is a colour of the author: %s', (colour, isOwn) => {
  expect(_isUserFixedColor(colour)).toBe(isOwn);
  const point = verticalPoint('A', [], themeManager.tokens);
  // Read before styling, which replaces `columns` with a new record.
  const themed = point.label.rich!.columns!.color;
  styleVerticalLabel(point, { rich: { columns: { textStyle: { color: colour } } } });
  expect(point.label.rich!.columns!.color).toBe(isOwn ? '#ff0000' : themed);
});

// Sides that a list lacks become 0 instead of repeating the given ones.
test.each([
  [8, [8, 8, 8, 8]],
  [
    [1, 2],
    [1, 2, 0, 0],
  ],
  [undefined, [0, 0, 0, 0]],
])('padding %j', (setting, sides) => expect(normalizePadding(setting)).toEqual(sides));
