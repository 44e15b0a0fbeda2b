/*
 * Checks the colour functions without drawing a panel: reading colours as digits, taking gradients
 * apart and building them, dividing a range into steps, and the way of a setting into its dialog
 * and back. The last two tests share one extent from 0 to 100, although the final one passes a
 * narrower range of its own.
 */
import { expect, test } from 'vitest';
import { chartshow } from '../../../charts/core/base/chartshow';
import type { RangeColours } from '../../../charts/core/options/valueColours';
import { RGB2HEX, toHexColor } from './convert';
import { getGradientString, normalizeGradientDefault, parseGradientString, reverseColorsOnly } from './gradients';
import { chosenColours, initDataFormat, stepsOf, stripOf } from './rangeColours';

chartshow.setLang('zh');

// Eight digits lose their last two and keep their letter case. Three digits are not widened but
// give null, as does an object.
test.each<[unknown, string | null]>([
  ['rgb(255, 0, 16)', '#ff0010'],
  ['rgba(255,0,16,0.5)', '#ff0010'],
  ['#AABBCCDD', '#AABBCC'],
  [' #123456 ', '#123456'],
  ['#abc', null],
  [{ mode: 'auto' }, null],
])('%j as six digits: %s', (colour, digits) => {
  expect(toHexColor(colour)).toBe(digits);
});

test('channels beyond their ends count as these', () => {
  // 300 is cut to 255, -5 is raised to 0, and 15 gets a leading zero, so that each channel fills
  // two digits.
  expect(RGB2HEX([300, -5, 15])).toBe('ff000f');
});

const stop = (color: string, value: number, isUse: boolean) => ({ color, value, isUse });

test('a gradient goes from CSS to its stops, and its colours the other way round', () => {
  expect(parseGradientString('linear-gradient(90deg, #fff 0%, rgba(0,0,0,0.5) 100%)')).toMatchObject([
    { color: '#fff', percent: 0 },
    { color: 'rgba(0,0,0,0.5)', percent: 100 },
  ]);
  // A single stop is no gradient here, so it gives null just as a missing text does.
  expect([parseGradientString('linear-gradient(#fff 0%)'), parseGradientString(undefined)]).toEqual([null, null]);
  const stops = [
    { color: 'a', per: 0 },
    { color: 'b', per: 30 },
    { color: 'c', per: 100 },
  ];
  expect(reverseColorsOnly(stops).map(({ color, per }) => color + per)).toEqual(['c0', 'b30', 'a100']);
  const extent = { min: 0, max: 200 };
  const [low, middle, high] = [stop('#ff0000', 0, false), stop('#00ff00', 50, true), stop('#0000ff', 0, false)];
  // Without a third stop the colours are spread by CSS itself, and the extent plays no part.
  expect(getGradientString([low, high], extent)).toBe('linear-gradient(to right, #ff0000, #0000ff)');
  // Neither end uses its own value, so the range is 0 to 200 and the middle at 50 stands at 50 /
  // 200 = 25%.
  expect(getGradientString([low, middle, high], extent)).toBe(
    'linear-gradient(to right, #ff0000 0%,#00ff00 25%,#0000ff 100%)',
  );
});

// Only `true` switches a record on; the text "yes" does not.
test.each<[unknown, unknown]>([
  ['linear-gradient(red, blue)', { show: true, value: 'linear-gradient(red, blue)' }],
  ['', { show: false, value: '' }],
  [{ show: 'yes' }, { show: false, value: '' }],
  [null, { show: false, value: '' }],
])('%j as the setting of a gradient', (value, setting) => {
  expect(normalizeGradientDefault(value)).toEqual(setting);
});

test('new steps divide the range of the data, also a small one', () => {
  // Each step is 0.2, which allows three decimals. Without that rounding the fourth start would be
  // 0.6000000000000001.
  const steps = stepsOf(['a', 'b', 'c', 'd', 'e'], { min: 0, max: 1 });
  expect(steps.map(({ value }) => value)).toEqual([0, 0.2, 0.4, 0.6, 0.8]);
});

const extent = { min: 0, max: 100 };

test('a ready-made gradient is where its dialog begins, and the dialog takes its place', () => {
  const preset: RangeColours = { type: 'By steps', colorGroup: ['#111111', '#222222', '#333333'] };
  expect(stripOf(preset, extent)).toBe('linear-gradient(to right, #111111, #222222, #333333)');
  const opened = initDataFormat(preset, extent);
  // Three colours switch the middle on; a gradient of two would leave it off.
  expect(opened.customColor.list.map(({ color, isUse }) => [color, isUse])).toEqual([
    ['#111111', false],
    ['#222222', true],
    ['#333333', false],
  ]);
  // This setting is by steps, so the steps keep the three colours, while the custom scale goes
  // back to its defaults and `colorGroup` is emptied.
  const saved = chosenColours(opened, extent);
  // Chosen in English, and known in Chinese.
  expect(stripOf(saved, extent)).toEqual(preset.colorGroup);
  expect(saved.customColor!.list[0]!.color).not.toBe('#111111');
});

test('a scale that is cut shows its swatches, as the chart does', () => {
  // Both ends use their own values, so the scale runs from 0 to 100 and not from 20 to 30. The
  // green middle is off.
  const list = [stop('#ff0000', 0, true), stop('#00ff00', 0, false), stop('#0000ff', 100, true)];
  const value: RangeColours = { type: '自定义', colorScale: true, customColor: { scaleNum: 5, list } };
  const colours = stripOf(value, { min: 20, max: 30 });
  expect([colours.length, colours[0], colours[4]]).toEqual([5, '#ff0000', '#0000ff']);
});
