/*
 * Checks how stored print options become the settings of the paper dialog and go back again. The
 * table of cases covers missing, partial and older forms of the options, and each must print at
 * the same paper size after a round trip. The last test follows a change of unit or kind and the
 * limits that `refusePaper` sets.
 */
import { expect, test } from 'vitest';
import type { PrintOptions } from '../../../../contracts/sheet';
import { getPaperWH } from '../../../output/pages/settings';
import { type PaperSettings, paperRows, paperSettings, printOptions, refusePaper } from './paper';

/**
 * Unit 3 stands for centimetres.
 */
const cm = (value: number) => ({ value, unitVal: 3 });
const sides = (value: number) => ({ top: cm(value), bottom: cm(value), left: cm(value), right: cm(value) });

/**
 * Each case has a name, the stored options and the part of the settings that matters. In the
 * fourth, kind 3 is 5.83 wide, so a stored 8.27 by 11.69 contradicts it and counts as a size of
 * its own, kind 6. In the sixth the stored margins of 9 give way to those of the kind.
 */
const cases: [string, PrintOptions | undefined, Partial<PaperSettings>][] = [
  ['none', undefined, { type: 2, width: 8.27, paddingType: 1, top: 1, direction: 2 }],
  ['a kind alone', { paper: { type: '3' } }, { type: 3, width: 5.83, height: 8.27 }],
  [
    'a size of its own',
    { paper: { type: '6', params: { unit: '3', width: '20', height: '10' } } },
    { unit: '3', width: 20 },
  ],
  ['A4 under another name', { paper: { type: '3', params: { unit: 2, width: 8.27, height: 11.69 } } }, { type: 6 }],
  ['own margins', { params: { paddingType: 7, padding: { ...sides(2), top: { value: '3' } } } }, { top: 3, left: 2 }],
  ['margins of a kind', { params: { paddingType: 3, padding: sides(9) } }, { paddingType: 3, top: 1.9, left: 1.5 }],
  ['older margins', { params: { padding: sides(1.5) } }, { paddingType: 7, top: 1.5 }],
];
test.each(cases)('paper settings: %s', (_, stored, expected) => {
  const settings = paperSettings(stored);
  expect(settings).toMatchObject(expected);
  // What is written anew prints as before.
  const { owidth, oheight } = getPaperWH(printOptions(stored, settings, settings));
  // Rounded, since converting between units leaves small fractions.
  const before = getPaperWH(stored);
  expect([owidth, oheight].map(Math.round)).toEqual([before.owidth, before.oheight].map(Math.round));
});

test('another unit converts both lengths, and another kind brings its size', () => {
  // Applies one change as a row of the dialog would: the new value first, then whatever that row's
  // `also` derives from it, which wins. Only the first key is looked up, so `part` must hold just
  // one.
  const change = (value: PaperSettings, part: Partial<PaperSettings>): PaperSettings => {
    const [key] = Object.keys(part);
    const next = { ...value, ...part };
    return { ...next, ...paperRows.find((row) => row.key === key)!.also?.(next, value) };
  };
  const own = change(paperSettings(), { type: 6 });
  const inCentimetres = change(own, { unit: 3 });
  // 8.27 and 11.69 inches times 2.54, rounded to two places.
  expect([inCentimetres.width, inCentimetres.height]).toEqual([21.01, 29.69]);
  expect(change(inCentimetres, { type: 1 })).toMatchObject({ unit: 2, width: 11.69, height: 16.54 });
  // Margins of 20 and 20 need 40 cm, more than the height of 29.69.
  expect(refusePaper({ ...inCentimetres, top: 20, bottom: 20 })).toBe('页边距之间没有内容的位置');
  const long = (height: number) => refusePaper({ ...inCentimetres, height });
  // The limit itself is allowed: 500 cm passes and 501 is refused.
  expect([long(500), long(501)]).toEqual([undefined, '纸张的宽度和高度不能超过 5 米']);
});
