/*
 * Pins down the pure helpers of the ring: the centre text, the choice of the maximum and the
 * removal of stored colours. No chart is drawn.
 */
import { expect, test } from 'vitest';
import { centreText, forgetStoredColours, ringMaximum } from './option';

const ring = { name: 'Sales', value: 45, text: '45', maximum: 200 };
const gap = '\n{textSpacing|}\n';

// Each row changes the base ring or its style. 45 of 200 is 22.5, which rounds to 23%. A null
// value would count as 0%, so it is the text "-" that keeps a share from being shown.
test.each<[string, object, object, string]>([
  ['a share, halves upward', {}, {}, `{a|Sales}${gap}{b|23%}`],
  ['more than all', { value: 250 }, {}, `{a|Sales}${gap}{b|125%}`],
  ['the value where no maximum is known', { maximum: 0 }, {}, `{a|Sales}${gap}{b|45}`],
  ['no value', { value: null, text: '-' }, {}, `{a|Sales}${gap}{b|-}`],
  ['the value above its name', {}, { titlePosition: true }, `{b|23%}${gap}{a|Sales}`],
  ['the value alone', {}, { titleShow: false, titlePosition: true }, '{b|23%}'],
  ['the name alone', {}, { valShow: false }, '{a|Sales}'],
  ['nothing', {}, { titleShow: false, valShow: false }, ''],
  ['a name with braces', { name: '{b|x}' }, { valShow: false }, '{a|｛b|x｝}'],
])('the middle of a ring: %s', (_, changes, style, text) => {
  expect(centreText({ ...ring, ...changes }, style as Record<string, unknown>)).toBe(text);
});

test('the maximum is the largest value until the author sets one', () => {
  // A number counts once isAuto is true, even as a text. An unreadable one gives 0, not the
  // largest value 45.
  const settings = [
    undefined,
    { isAuto: false, maxValue: 9 },
    { isAuto: true, maxValue: '200' },
    { isAuto: true, maxValue: 'abc' },
  ];
  expect(settings.map((setting) => ringMaximum(setting, 45))).toEqual([45, 45, 200, 0]);
});

test('colours that earlier versions stored by themselves are forgotten, and those of authors stay', () => {
  const style = {
    rBgColor: '#9dc6ff',
    rZeroColor: '#ff0000',
    titleTextStyle: { color: 'rgba(0, 193, 222, 1)', fontSize: 12 },
    valueTextStyle: { color: 'rgba(0,193,222,1)' },
  };
  // The record is changed in place, and colours are compared letter by letter: the same rgba
  // without spaces stays.
  forgetStoredColours(style);
  expect(style).toEqual({
    rZeroColor: '#ff0000',
    titleTextStyle: { fontSize: 12 },
    valueTextStyle: { color: 'rgba(0,193,222,1)' },
  });
});
