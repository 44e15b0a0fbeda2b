/*
 * Checks how values become levels and texts of a ball, and that settings in an older form are
 * moved to the newer one without a change in look. The last test runs the apply functions in the
 * order that WaterFill uses.
 */
import { expect, test } from 'vitest';
import type { SeriesOption } from '../../../platform/drawing';
import { lightTokens } from '../../core/theme/tokens';
import { migrateWaterExtensions } from '../shared/migrations';
import { normalizeSeriesData, resolveRange } from './levels';
import { applyBackground, applyChartStyle, applyWave, ballText, waterOption, waveText } from './option';

const fixed = (min: unknown, max: unknown) => ({ isAutoMin: 'fixed', min, isAutoMax: 'fixed', max });

// Without a range the largest value fills the ball, but never less than 1 does: 0.35 stays 0.35,
// while 30 beside 60 gives 0.5. With 0 to 200, 50 gives 0.25 and the values outside are clamped. A
// maximum that is not above the minimum, or is no number, becomes minimum + 1, so 10.5 lies
// halfway from 10 to 11.
test.each<[unknown[], unknown, number[]]>([
  [[0.35], undefined, [0.35]],
  [[75], undefined, [1]],
  [[30, 60], undefined, [0.5, 1]],
  [[50, 250, -10], fixed(0, 200), [0.25, 1, 0]],
  [[null, 'text'], undefined, [0, 0]],
  [[10.5], fixed(10, 10), [0.5]],
  [[10.5], fixed(10, 'many'), [0.5]],
])('%j with the range %j fill a ball to %j', (values, range, levels) => {
  expect(normalizeSeriesData(values, range)).toEqual(levels);
});

test('without any value a ball stands for 1', () => {
  expect(resolveRange(undefined, [])).toEqual({ min: 0, max: 1 });
});

const wave = { name: 'Sales', text: '1.2万', level: 0.125 };
const original = { pointerType: 'Originally' };

// A level of 0.125 is rounded to 13%. The formatted text replaces it on request, and a text of '-'
// stays even without that setting.
test.each<[object, unknown, string]>([
  [wave, undefined, '13%'],
  [wave, original, '1.2万'],
  [{ ...wave, text: '-', level: 0 }, undefined, '-'],
])('%j with %j reads %s', (own, settings, text) => {
  expect(waveText(own as typeof wave, settings)).toBe(text);
});

// The braces name rich text styles: a for the title, b for the value, textSpacing for the line
// between. An empty title leaves out that line too.
test.each<[string, object, string]>([
  ['Sales', { titleShow: true }, '{a|Sales}\n{textSpacing|}\n{b|13%}'],
  ['Sales', { titleShow: true, titlePosition: false }, '{b|13%}\n{textSpacing|}\n{a|Sales}'],
  ['', { titleShow: true }, '{b|13%}'],
  ['Sales', {}, '{b|13%}'],
])('the text of a ball called "%s" with %j', (title, settings, text) => {
  expect(ballText(wave, title, settings)).toBe(text);
});

test('an older record looks the same before and after it is saved', () => {
  const older = {
    chartStyle: { color: ' #f00, ,rgba(0, 255, 0, 1)', borderColor: '#111', shadowBlur: '7', backgroundColor: '#222' },
    wave: { itemStyle: { opacity: 47 }, waveAnimation: 0 },
  };
  // Migration changes the object it is given, so after the first call older holds the newer form,
  // which the toEqual below checks.
  const draw = (extensions: Record<string, unknown>) => {
    migrateWaterExtensions(extensions);
    const option = waterOption(lightTokens);
    const [ball] = option.series as [SeriesOption];
    applyChartStyle(extensions.chartStyle, ball, option);
    applyBackground(extensions.background, ball);
    applyWave(extensions.wave, ball);
    return { colours: option.color, ball };
  };
  const drawn = draw(older);
  // Colours are split at commas outside brackets, and the blank entry is dropped. Text and
  // percentages become numbers: '7' is 7 and 47 is 0.47.
  expect(drawn).toMatchObject({
    colours: ['#f00', 'rgba(0, 255, 0, 1)'],
    ball: {
      backgroundStyle: { color: '#222', borderWidth: 2 },
      outline: { itemStyle: { borderColor: '#111', shadowBlur: 7 } },
      itemStyle: { opacity: 0.47 },
      waveAnimation: false,
    },
  });
  expect(older).toEqual({
    chartStyle: { color: ' #f00, ,rgba(0, 255, 0, 1)' },
    background: { bgColor: '#222', outlineColor: '#111', outlineShadowBlur: '7' },
    wave: { opacity: 47, waveAnimation: 0 },
  });
  // A second migration has to leave the newer form as it is.
  expect(draw(structuredClone(older))).toEqual(drawn);
});
