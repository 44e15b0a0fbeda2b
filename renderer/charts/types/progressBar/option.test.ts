/*
 * Checks the helpers behind the progress bars without drawing: moving older settings, reading
 * corners, writing the text of a ratio and reading percentages.
 */
import { expect, test } from 'vitest';
import { migrateProgressBarExtensions } from '../shared/migrations';
import { ratioText } from '../shared/ratioText';
import { toPct } from '../shared/toPct';
import { parseBorderRadius } from './option';

// The four corners become one text in the order top left, top right, bottom right, bottom left,
// with 0px for those not given.
test('older settings move to their places once', () => {
  const extensions = {
    customStyle: { barWidth: 12, showLabel: false, scaleDecimals: 1 },
    chartStyle: { customRadius: { useVal: true, enable: { topLeft: 4, bottomRight: 2 } } },
  };
  const moved = {
    progressStyle: { barWidth: 12, borderRadius: '4px 0px 2px 0px' },
    labelStyle: { show: false, decimalPlaces: 1 },
  };
  // The second pass meets settings that have already moved and must leave them as they are.
  for (const _ of ['the first time', 'again']) {
    migrateProgressBarExtensions(extensions);
    expect(extensions).toEqual(moved);
  }
});

// A part that is no number counts as 0 but still makes a list, hence [6, 0]. An object without
// useVal is switched off and gives 0.
test.each<[unknown, unknown]>([
  ['6px', 6],
  ['4px 0px 2px 1px', [4, 0, 2, 1]],
  ['6px abc', [6, 0]],
  [5, 5],
  [null, 0],
  [{ enable: { topLeft: 3 } }, 0],
  [{ useVal: true, enable: { topLeft: 3 } }, [3, 0, 0, 0]],
])('the corners of %j', (setting, corners) => {
  expect(parseBorderRadius(setting)).toEqual(corners);
});

// Kind 1 is the share, 2 the value, 3 both, as number or text. Against a reference of 0 there is
// no share: kind 1 shows a dash, kind 3 the value alone.
test.each([
  [30, 120, 1, '25.0%'],
  [30, 120, '2', '30元'],
  [30, 120, 3, '30元(25.0%)'],
  [250, 200, 1, '125.0%'],
  [30, 0, 1, '-'],
  [30, 0, 3, '30元'],
  [null, 120, 1, '-'],
])('%s of %s, kind %s: %s', (value, reference, kind, text) => {
  expect(ratioText({ shown: `${value}元`, value, reference, decimals: 1 }, kind)).toBe(text);
});

// Text that holds no number, the empty one included, falls back to the second argument.
test.each([
  [30, '30%'],
  ['30', '30%'],
  ['12.5%', '12.5%'],
  ['', 'own'],
  ['wide', 'own'],
  [null, 'own'],
])('%j as a percentage: %s', (value, text) => {
  expect(toPct(value, 'own')).toBe(text);
});
