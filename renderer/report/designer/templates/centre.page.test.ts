/*
 * Drives the template centre in a browser, with a fake server and a design that holds one sheet of
 * its own. Its single test first checks which of several searches counts, then appends a template,
 * undoes that, opens the centre again and replaces the report. The design is built anew before a
 * test and destroyed after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { spreadsheetTemplates } from '../../../../sample-server/data/spreadsheetTemplates';
import { fakeServer } from '../../../shell/ui/testUi';
import { setConfig } from '../../../widgets/base/config';
import { Design } from '../engine/Design';
import { openTemplateCentre } from './centre';

const stage = document.createElement('div');
stage.style.cssText = 'position: fixed; inset: 0; width: 1300px; height: 800px';
let design: Design;

beforeEach(async () => {
  await page.viewport(1300, 800);
  setConfig({ language: 'zh' });
  document.body.append(stage);
  const options = { readSheet: vi.fn(), readRows: vi.fn(), pickData: vi.fn(), editData: vi.fn(), askTarget: vi.fn() };
  design = new Design(stage, { ...options, serverAddress: (address) => address });
  design.load(
    { version: '2.0', sheets: [{ name: '账单', rows: [{ index: 0, cells: [{ col: 0, text: 'mine' }] }] }] },
    [],
  );
});
afterEach(() => {
  design.destroy();
  stage.remove();
});

/**
 * The day is passed in, so the sample doesn't depend on the clock.
 */
const [bill] = spreadsheetTemplates(new Date(2026, 11, 31));
const cards = () => [...document.querySelectorAll('.lm-report-templates h3')].map(({ textContent }) => textContent);
const names = () => design.getData().config.sheets.map(({ name }) => name);

test('the last search counts, and a template takes the place of the report or stands behind it', async () => {
  // Does nothing until the promise below puts its `resolve` here, which happens at once, as the
  // executor runs while the promise is created.
  let answerSlow = (_: object[]) => {};
  const slow = new Promise<object[]>((resolve) => (answerSlow = resolve));
  // The search text chooses the answer: one stays open until the test releases it, and one fails.
  const answers: Record<string, () => unknown> = {
    '': () => [{ id: 1, name: '客户账单', type: '财务' }],
    slow: () => slow,
    late: () => [{ id: 1, name: '账单', type: '财务' }],
    bad: () => Promise.reject(new Error('down')),
  };
  fakeServer({
    'GET /api/yqt/spreadsheet-templates/folders/': () => ['销售', '财务'],
    'GET /api/yqt/spreadsheet-templates/': ({ query }) => answers[query.name ?? '']!(),
    'GET /api/yqt/spreadsheet-templates/1/': () => ({ ...bill, thumbnail: '' }),
  });
  const search = page.getByRole('textbox', { name: '搜索模板' });
  openTemplateCentre(design);
  await expect.poll(cards).toEqual(['客户账单']);
  await expect.element(page.getByRole('radio', { name: '财务' })).toBeVisible();
  // The second search is sent while the first still has no answer.
  for (const text of ['slow', 'late']) await userEvent.fill(search, text).then(() => userEvent.keyboard('{Enter}'));
  await expect.poll(cards).toEqual(['账单']);
  // The outdated answer arrives after the newer one. Had it been used, "old" would stand among the
  // cards checked below.
  answerSlow([{ id: 2, name: 'old' }]);
  await userEvent.fill(search, 'bad');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('模板读取失败')).toBeVisible();
  // A failed search leaves the cards of the last good one.
  expect(cards()).toEqual(['账单']);

  const before = design.getData();
  const use = async (how: string) => {
    await page.getByRole('button', { name: '预览并使用' }).click();
    await page.getByRole('button', { name: how }).click();
  };
  await use('追加到当前报表');
  // The template's sheet has the same name as the one in the design, so it gets a number.
  await expect.poll(names).toEqual(['账单', '账单(1)']);
  expect(design.report.datasets.map(({ name }) => name)).toEqual(['销售订单']);
  // A single undo has to take back the sheets and the dataset together, which the comparison with
  // `before` shows.
  design.spreadSheet.sheet.undo();
  expect(design.getData()).toEqual(before);

  openTemplateCentre(design);
  // The text was kept for this design while the dialog was closed. Emptying the field then
  // searches without Enter.
  await expect.element(search).toHaveValue('bad');
  await userEvent.fill(search, '');
  await expect.poll(cards).toEqual(['客户账单']);
  await use('替换当前报表');
  // Replacing asks first. The question is the last dialog on the page, and its button may show a
  // space between the two characters.
  await page
    .getByRole('dialog')
    .last()
    .getByRole('button', { name: /确\s?定/ })
    .click();
  await expect.poll(() => design.getData().config.name).toBe('客户账单');
  design.spreadSheet.sheet.undo();
  expect(design.getData()).toEqual(before);
});
