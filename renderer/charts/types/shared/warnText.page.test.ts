/*
 * Checks how the warning rules for a measure become one style, and how that style turns a shown
 * text into an element. pickStyle is tested on a shared set of rules, warnText on styles written
 * out in each case. The last tests read inline styles, computed styles and sizes, so they need a
 * real page.
 */
import { expect, test } from 'vitest';
import { chartshow } from '../../core/base/chartshow';
import type { WarningSummary } from '../../core/options/warnings/summary';
import { pickStyle, warnText } from './warnText';

const open = (value: unknown) => ({ isOpen: true, value });
/**
 * The numbers after the colons are the rows that meet a rule: the third rule names 10 and 20 but
 * not 0, so its prefix must never appear.
 */
const rules = Object.fromEntries(
  (
    [
      ['1:::0,2', '销售额', { prefix: open('¥'), textStyle: open({ color: 'red', fontSize: 12 }) }],
      ['2:::0', '销售额', { suffix: { isOpen: false, value: '!' }, textStyle: open({ fontWeight: 'bold' }) }],
      ['3:::10,20', '销售额', { prefix: open('$') }],
      ['4:::0', '利润', { prefix: open('€') }],
    ] as const
  ).map(([key, newName, tableWarn]) => [key, { warnitem: { newName, styleEffect: { tableWarn } } }]),
) as unknown as WarningSummary['RichtextWarn'];

test('only rules that the first row meets count, the last one alone or over the others', () => {
  // The suffix of the second rule is not open, so it is left out.
  expect(pickStyle(rules, '销售额', 'last')).toEqual({ textStyle: { fontWeight: 'bold' } });
  // Merging works by whole settings: the later textStyle replaces the earlier one, and its red and
  // its size are lost.
  expect(pickStyle(rules, '销售额', 'merge')).toEqual({ prefix: '¥', textStyle: { fontWeight: 'bold' } });
  expect([pickStyle(rules, '成本', 'merge'), pickStyle(null, '销售额', 'last')]).toEqual([null, null]);
});

// Zero is a value, not an empty one, so it keeps its format and is not replaced. A multiplier of 0
// leaves the number as it is, and 0.07 times 100 must show 7 without binary remainders.
test.each([
  ['0.456', undefined, { decimal: 2, suffix: '%' }, '0.46%'],
  ['12,345.6', 12345.6, { prefix: '¥' }, '¥12,345.6'],
  ['12,345.6', 12345.6, { quantile: 1, decimal: 2, multiplier: 0 }, '12,345.60'],
  ['1.2万', 12000, { decimal: 1, multiplier: 2 }, '1.2万'],
  ['0.07', 0.07, { multiplier: 100 }, '7'],
  ['0%', 0, { decimal: 1, emptyReplace: '无' }, '0.0'],
  ['', null, { decimal: 1, emptyReplace: '无', prefix: '（' }, '（无'],
  ['-', null, { emptyReplace: '无' }, '无'],
  ['<b>', null, { decimal: 1, prefix: '<i>' }, '<i><b>'],
])('%s in the format of a rule', (text, raw, style, shown) => {
  chartshow.setLang('zh');
  // Had the prefix been parsed as markup, its tag would be missing from textContent.
  expect(warnText(text, raw, style).textContent).toBe(shown);
});

test('the looks of a rule stand at the element, and a theme colour leaves the colour around it', () => {
  const textStyle = { fontSize: 12, textDecoration: 'underline', color: { mode: 'auto' } };
  const style = { borderColor: 'red', borderStyle: '中等', indent: 2, textStyle };
  const { style: look } = warnText('1', 1, style) as HTMLElement;
  expect([look.fontSize, look.textDecoration, look.color, look.paddingLeft]).toEqual(['12px', 'underline', '', '2px']);
  expect([look.borderWidth, look.borderStyle, look.borderColor]).toEqual(['2px', 'solid', 'red']);
});

test('a picture takes its colour and runs nothing', async () => {
  // Both paths have the same stroke, to show that only the first takes the new colour. The quote
  // in that colour must stay inside its attribute.
  const name = `<svg viewBox="0 0 9 9" onload="parent.LEAK=1"><path stroke="#53597B"/><path stroke="#53597B"/></svg>`;
  const text = warnText('1', 1, { image: { type: 1, name, color: 'red"' } }) as HTMLElement;
  // The element has to be in the page to have computed styles; the slice cuts url(" and ") off the
  // address.
  const address = getComputedStyle(document.body.appendChild(text).firstElementChild!).backgroundImage.slice(5, -2);
  const picture = new Image();
  picture.src = address;
  // Decoding rejects a broken picture, and waiting for it gives onload its chance to run before
  // LEAK is looked for.
  await picture.decode();
  const paths = new DOMParser().parseFromString(decodeURIComponent(address.split(',', 2)[1]!), 'image/svg+xml');
  expect([...paths.querySelectorAll('path')].map((path) => path.getAttribute('stroke'))).toEqual(['red"', '#53597B']);
  expect(window).not.toHaveProperty('LEAK');
  const { width, height } = text.firstElementChild!.getBoundingClientRect();
  expect(Math.min(width, height)).toBeGreaterThan(8);
  text.remove();
});
