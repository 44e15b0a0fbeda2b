/*
 * Drives a real `Design` in the browser by keyboard alone: a test tabs to a button by its label,
 * opens its panel, and reads the outcome from the style of the first cell. Each test gets its own
 * design with one small sheet, on a stage that all of them share.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setConfig } from '../../../widgets/base/config';
import { Design } from '../engine/Design';

const stage = document.createElement('div');
stage.style.cssText = 'position: fixed; inset: 0; width: 1300px; height: 700px';
let design: Design;

beforeEach(async () => {
  await page.viewport(1300, 700);
  setConfig({ language: 'zh' });
  document.body.append(stage);
  const unused = vi.fn();
  const asks = { readSheet: unused, readRows: unused, pickData: unused, editData: unused, askTarget: unused };
  design = new Design(stage, { ...asks, serverAddress: (address) => address });
  design.load({ version: '2.0', sheets: [{ name: 'A', rows: [{ index: 0, cells: [{ col: 0, text: 'x' }] }] }] }, []);
});
afterEach(() => {
  design.destroy();
  stage.remove();
});

const focused = () => document.activeElement as HTMLElement;
/**
 * Stops after 40 tabs, so a button that can't be reached fails at the check below instead of
 * looping on. The outline is checked too: focus has to be visible.
 */
const goTo = async (name: string) => {
  for (let count = 0; count < 40 && focused().ariaLabel !== name; count++) await userEvent.tab();
  expect([focused().ariaLabel, getComputedStyle(focused()).outlineStyle]).toEqual([name, 'solid']);
};
const style = () => design.spreadSheet.sheet.data.getCellStyleOrDefault(0, 0);

test.each([
  ['字体颜色', '{Enter}', () => style().color],
  ['填充颜色', ' ', () => style().bgcolor],
])('"%s" is reached and chosen by keyboard, and its panel keeps the keys', async (name, open, colour) => {
  await goTo(name);
  const opener = focused();
  await userEvent.keyboard(open);
  for (let count = 0; count < 4 && !focused().matches('input'); count++) await userEvent.tab();
  // The sixth digit completes a colour, and two more say how opaque it is.
  await userEvent.keyboard('{Control>}a{/Control}12ab3480');
  // 12, ab and 34 are 18, 171 and 52, and 80 is 128 of 255, about 0.5.
  expect(colour()).toBe('rgba(18, 171, 52, 0.5)');
  await userEvent.keyboard('{Escape}');
  expect(focused()).toBe(opener);
});

test('the lines of cells are chosen by keyboard', async () => {
  await goTo('边框');
  await userEvent.keyboard('{Enter}');
  expect(focused().ariaLabel).toBe('所有框线');
  await userEvent.keyboard('{Escape}');
  expect(focused().ariaLabel).toBe('边框');
  // The first Enter opens the panel with the focus on 所有框线, and the second chooses it.
  await userEvent.keyboard('{Enter}{Enter}');
  expect(style().border).toMatchObject({ top: ['thin', '#000000'] });
});
