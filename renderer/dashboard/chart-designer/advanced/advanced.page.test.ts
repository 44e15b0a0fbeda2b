/*
 * Runs the formula field and the period dialog in a real browser, with the language set to Chinese
 * because buttons and options are found by their Chinese texts. The dialog tests keep the promise
 * of askPeriods, work the controls as a user would, and then look at what it resolves to.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import type { CalculationDetails } from '../../../contracts/widget';
import { setLang } from '../../designer-panels/toolkit';
import { CustomFormula, isExpressionNumeric } from './CustomFormula';
import { askPeriods } from './dialogs';

beforeAll(async () => {
  setLang('zh');
  await screen.viewport(1280, 800);
});

// The periods stand for 1 and 2, so 本期 - 同期 is -1 and its root is no number, while a division by
// zero still counts as valid.
test.each([
  ['(本期 * 1)', true],
  ['(本期 - 同期) / 同期', true],
  ['sqrt(同期)', true],
  ['本期 / 0', true],
  ['sqrt(本期 - 同期)', false],
  ['本期同期', false],
  ['', false],
  ['本期 +', false],
  ['abs(本期, 同期)', false],
  ['alert(本期)', false],
])('the formula "%s" is valid: %s', (formula, isValid) => {
  expect(isExpressionNumeric(formula)).toBe(isValid);
});

let formula: CustomFormula | undefined;
afterEach(async () => {
  // Lookups search the whole page, so a dialog that is still closing could offer the next test a
  // second button of the same name.
  await vi.waitUntil(() => !document.querySelector('.lm-modal-root'));
  formula?.destroy();
  formula?.el.el.remove();
  formula = undefined;
});

test('a word takes the place of what is selected, with the caret behind it', async () => {
  formula = new CustomFormula('1+xx+2');
  document.body.append(formula.el.el);
  const text = formula.el.el.querySelector('textarea')!;
  text.setSelectionRange(2, 4);
  await userEvent.click(screen.getByRole('button', { name: 'abs' }));
  await userEvent.keyboard('(同期)');
  expect(formula.value).toBe('1+abs(同期)+2');
});

const choose = async (name: string, option: string) => {
  // The name stands in a span, whose parent is the row that also holds the select.
  await userEvent.click(screen.getByText(name, { exact: true }).element().parentElement!.querySelector('.lm-select')!);
  await userEvent.click(screen.getByRole('option', { name: option, exact: true }));
};
/**
 * An answer that has already resolved wins, as it comes first in the race; one still pending loses
 * to "open".
 */
const settled = async (answer: Promise<CalculationDetails | null>) => Promise.race([answer, Promise.resolve('open')]);

test('a comparison that is confirmed as shown has its periods', async () => {
  const answer = askPeriods({}, ['下单日期']);
  await userEvent.click(screen.getByRole('button', { name: '确定' }));
  expect(await answer).toEqual({
    field: '下单日期',
    dimension: '下单日期',
    statisticalCycle: 1,
    loopCycle: 1,
    calcOrder: 1,
  });
});

test('periods that cannot be compared are closed, and a formula is checked before it is taken', async () => {
  const answer = askPeriods({ loopCycle: 2 }, ['下单日期']);
  // The saved loopCycle 2 is shorter than a month, 3, so it moves to 3 by itself, as the last
  // expectation shows.
  await choose('统计周期', '月');
  await choose('计算类型', '自定义公式');
  const text = document.querySelector<HTMLTextAreaElement>('.lmchart-customFormula-textarea')!;
  await userEvent.fill(text, '本期 -');
  await userEvent.click(screen.getByRole('button', { name: '确定' }));
  expect(await settled(answer)).toBe('open');
  await userEvent.fill(text, '本期 - 同期');
  await userEvent.click(screen.getByRole('button', { name: '确定' }));
  expect(await answer).toMatchObject({ statisticalCycle: 3, loopCycle: 3, calcOrder: 4, customFormula: '本期 - 同期' });
});
