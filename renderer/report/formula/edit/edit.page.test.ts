/*
 * Types into the report sheet's cell editor in a real browser and checks what its author would
 * see: choices, parameter hint, diagnostics, caret, focus and the text left in the cell. `open`
 * mounts a workbook on one shared stage and returns helpers; a test then calls `edit` to start on
 * a cell and sends keys. Popups are looked up in the whole document by `seen`, so a workbook left
 * over from one test would show up in the next. That is why `book` holds the current one and is
 * destroyed after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { setConfig } from '../../../widgets/base/config';
import { expectNoLeaks } from '../../../widgets/base/leakCheck';
import { sheetOf } from '../../grid/fixtures';
import { spreadsheet } from '../../grid/workbook/factory';
import type { WorkbookOptions } from '../../grid/workbook/Workbook';
import type { Editor } from './Editor';
import type { FormulaEditSnapshot } from './FormulaEditSession';

const stage = document.createElement('div');
stage.style.cssText = 'position: fixed; left: 0; top: 0; width: 900px; height: 500px';
document.body.append(stage);

// The expected messages below are the Chinese ones, so the language has to be set before a
// workbook is made.
beforeEach(() => setConfig({ language: 'zh' }));

let book: ReturnType<typeof spreadsheet> | undefined;
// The last test destroys its own workbook and clears `book`, so there may be nothing left to do
// here.
afterEach(() => {
  book?.destroy();
  book = undefined;
});

/**
 * The two datasets share no column name, so the fields on offer show which dataset the first
 * argument of GETFIELD was taken to mean.
 */
const datasets = [
  {
    name: '订单',
    columns: [
      { name: '地区', data_type: 3 },
      { name: '金额', data_type: 2 },
    ],
  },
  { name: '库存', columns: [{ name: '数量', data_type: 2 }] },
];

function open(rows: unknown[][], options: WorkbookOptions = {}, more = {}) {
  // The options are spread last, so a test can override the preview toolbar and the mode.
  const made = spreadsheet(stage, { showPreviewToolbar: false, mode: 'design', ...options });
  // Kept before any data is loaded, so that the workbook is destroyed even if loading throws.
  book = made;
  // `more` reaches only the first sheet. The second has a single cell and is there to be switched
  // to.
  made.loadData([sheetOf('Sheet', rows, more), sheetOf('Other', [['there']])]);
  const { sheet } = made;
  sheet.setFormulaDatasets(datasets);
  const editor = sheet.editor.textEl;
  const edit = (ri: number, ci: number) => {
    // `editorSet` is told no cell, so the selection has to be in place first.
    sheet.selectorSet(false, ri, ci);
    sheet.editorSet();
  };
  const text = (ri: number, ci: number) => sheet.data.getCell(ri, ci)?.text;
  return { made, sheet, editor, edit, text };
}

/**
 * An element that is still in the document but hidden counts as absent.
 */
const seen = (name: string) =>
  [...document.querySelectorAll<HTMLElement>(`.lm-report-${name}`)].filter((found) => found.checkVisibility());
const choices = () => seen('choice-label').map(({ textContent }) => textContent);
const hint = () => seen('cell-formula-hint')[0]?.textContent;

test('a formula is written from names, datasets and fields, and stands in its cell', async () => {
  const { sheet, editor, edit, text } = open([['华东'], ['', '']]);
  edit(1, 1);
  await userEvent.keyboard('=sumi');
  expect(choices()).toEqual(['SUMIF', 'SUMIFS']);
  // Nothing is marked at first: one press marks SUMIF, the second SUMIFS, and Enter takes it. Tab
  // takes GETFIELD without any mark.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}getf{Tab}');
  expect(choices()).toEqual(['订单', '库存']);
  expect(hint()).toBe('GETFIELD(dataset_name, field_name, [row_selector]) · 当前参数：dataset_name');
  await userEvent.keyboard('{Tab}');
  expect(choices()).toEqual(['地区', '金额']);
  await userEvent.keyboard('金{Tab}');
  expect(editor.value).toBe('=SUMIFS(GETFIELD("订单","金额"))');
  // The caret stands inside SUMIFS. End and Backspace remove its closing parenthesis, so that two
  // more arguments can be typed before it is closed again.
  await userEvent.keyboard('{End}{Backspace},A1,"x")');
  expect(hint()).toBeUndefined();
  // Two steps back from the end put the caret behind the x, inside the third argument.
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}');
  expect(hint()).toContain('当前参数：criteria');
  await userEvent.keyboard('{Enter}');
  expect(text(1, 1)).toBe('=SUMIFS(GETFIELD("订单","金额"),A1,"x")');
  expect(sheet.editor.isFormulaEditing()).toBe(false);
  expect([sheet.data.selector.ri, document.activeElement]).toEqual([1, sheet.selector.input]);
});

test('what is wrong shows when its author pauses, and one press mends it', async () => {
  const { editor, edit } = open([['']]);
  edit(0, 0);
  await userEvent.keyboard('=SUM(GETFIELD("订单","金客"))');
  // The diagnosis comes only after a pause in typing, so it has to be waited for.
  await vi.waitFor(() => expect(seen('cell-formula-diagnostic')[0]?.textContent).toContain('未找到字段“金客”'));
  const fix = seen('cell-formula-diagnostic-fix')[0]!;
  expect(fix.textContent).toBe('替换为“金额”');
  await userEvent.click(fix);
  // The press on the button must not cost the editor its focus, or the author could not type on.
  expect([editor.value, document.activeElement]).toEqual(['=SUM(GETFIELD("订单","金额"))', editor]);
  expect(seen('cell-formula-diagnostic')).toEqual([]);
  // The caret lands right behind the replaced string, before the two closing parentheses.
  expect(editor.selectionStart).toBe(editor.value.length - 2);
});

test('what is merely unfinished shows as wrong once its author goes on elsewhere', async () => {
  const { editor, edit } = open([['']]);
  edit(0, 0);
  await userEvent.keyboard('=MOD{Tab}7');
  expect(editor.value).toBe('=MOD(7)');
  expect(seen('cell-formula-hint')[0]?.textContent).toContain('MOD(number, divisor) · 当前参数：number');
  // That something does not appear cannot be polled for, so the test sits out a fixed pause. The
  // caret is still inside MOD, where a missing argument is no fault yet.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(seen('cell-formula-diagnostic')).toEqual([]);
  // This moves the caret out of the call, and now the single argument counts as too few.
  await userEvent.keyboard('{End}');
  await vi.waitFor(() => expect(seen('cell-formula-diagnostic')[0]?.textContent).toContain('至少需要 2 个参数'));
});

test('Enter and Tab end a formula in their direction, Escape leaves the cell as it was', async () => {
  const { sheet, edit, text } = open([
    ['=1+1', 'x'],
    ['', ''],
    ['', ''],
  ]);
  edit(0, 0);
  // The draft reads "=5+1+1" when Escape drops it.
  await userEvent.keyboard('{Home}{ArrowRight}5+{Escape}');
  expect([text(0, 0), sheet.editor.isFormulaEditing()]).toEqual(['=1+1', false]);
  // The keys, then the row and column that must be selected afterwards.
  for (const [keys, ri, ci] of [
    ['{Enter}', 2, 1],
    ['{Shift>}{Enter}{/Shift}', 0, 1],
    ['{Tab}', 1, 1],
    ['{Shift>}{Tab}{/Shift}', 1, 0],
  ] as const) {
    // The sheet has two columns, so a plain Tab starts in the first to have a cell on its right.
    // The other keys start at row 1, column 1, with neighbours above, below and to the left.
    edit(1, keys.includes('Tab') && !keys.includes('Shift') ? 0 : 1);
    // Cells are used more than once here, so the text of an earlier pass is selected and typed
    // over.
    await userEvent.keyboard(`{Control>}a{/Control}=2+2${keys}`);
    expect([sheet.data.selector.ri, sheet.data.selector.ci], keys).toEqual([ri, ci]);
  }
  edit(2, 0);
  await userEvent.keyboard('=1{Alt>}{Enter}{/Alt}+1{Enter}');
  expect(text(2, 0)).toBe('=1\n+1');
});

test('an input method may put a word together in peace', async () => {
  const { editor, edit, text, sheet } = open([[''], ['']]);
  edit(0, 0);
  await userEvent.keyboard('="');
  // Compositions cannot be typed with `userEvent`, so they are sent through the browser's
  // debugging protocol.
  const page = cdp() as { send(method: string, params: object): Promise<unknown> };
  await page.send('Input.imeSetComposition', { text: 'hua', selectionStart: 3, selectionEnd: 3 });
  // Browsers report key code 229 for keys that an input method is handling. This Enter belongs to
  // the word and must not end the formula.
  editor.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Enter', keyCode: 229, bubbles: true, cancelable: true } as KeyboardEventInit),
  );
  // A press elsewhere waits for the word.
  expect([sheet.editor.clear(), sheet.editor.isFormulaEditing()]).toEqual([false, true]);
  await page.send('Input.insertText', { text: '华东' });
  await userEvent.keyboard('"{Enter}');
  expect(text(0, 0)).toBe('="华东"');
  // Written by hand it comes without any key.
  await page.send('Input.imeSetComposition', { text: '华', selectionStart: 1, selectionEnd: 1 });
  // No `edit` call comes before this: the last Enter moved the selection down to row 1, and the
  // composition itself starts the editor there.
  await page.send('Input.insertText', { text: '华南' });
  await userEvent.keyboard('{Enter}');
  expect(text(1, 0)).toBe('华南');
});

test('another editor takes over the draft with its caret, and gives it back', async () => {
  const { sheet, editor, edit } = open([['=A2+1']]);
  edit(0, 0);
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}9');
  let held: FormulaEditSnapshot | undefined;
  const bar = {
    hasActiveEditSession: () => held !== undefined,
    commitForExternalSelection: () => true,
    pointAt: () => false,
    // Handing the draft over also forgets it, so that only one editor owns it at a time.
    releaseFormulaSession: () => {
      const released = held;
      held = undefined;
      return released;
    },
  };
  held = sheet.setActiveFormulaEditHost(bar) as FormulaEditSnapshot;
  // The caret began at the end of "=A2+1", went two to the left and passed the 9, which makes 4.
  expect(held).toMatchObject({ draftText: '=A29+1', originalText: '=A2+1', selection: { start: 4, end: 4 } });
  expect(sheet.editor.el.checkVisibility()).toBe(false);
  // The draft goes on changing while the other editor has it. Position 6 is just behind the last
  // 9.
  held = { ...held, draftText: '=A2999+1', selection: { start: 6, end: 6 } };
  // Editing the same cell again must fetch the held draft, not the text stored in the cell.
  edit(0, 0);
  expect([editor.value, editor.selectionStart]).toEqual(['=A2999+1', 6]);
  await userEvent.keyboard('{Escape}');
  expect(sheet.data.getCell(0, 0)?.text).toBe('=A2+1');
});

test('a formula comes back to its own sheet, and a click elsewhere never traps its author', async () => {
  const { made, sheet, edit } = open([['', '']]);
  edit(0, 1);
  await userEvent.keyboard('=SUM(');
  // The formula stays open while another sheet is shown, as it would be when its author goes there
  // to point at a cell.
  made.selectSheet(1);
  expect([sheet.data.name, sheet.editor.isFormulaEditing()]).toEqual(['Other', true]);
  expect(sheet.editor.clear()).toBe(true);
  // The return to the formula's own sheet does not happen at once.
  await vi.waitFor(() => expect(sheet.data.name).toBe('Sheet'));
  // The unfinished call is stored with its parenthesis closed, and nothing was written to the
  // sheet that was on show.
  expect(made.datas.map((data) => data.getCell(0, 1)?.text)).toEqual(['=SUM()', undefined]);
});

test('the values of a list show at once, follow what is typed, and can be chosen', async () => {
  // The third value looks like markup and must appear in the list as plain text.
  const validations = [{ range: 'A1', type: 'list', values: ['apple', 'Avocado', '<img src=x onerror=alert(1)>'] }];
  const { edit, text, sheet } = open([['', 'own']], {}, { validations });
  edit(0, 0);
  expect(choices()).toEqual(['apple', 'Avocado', '<img src=x onerror=alert(1)>']);
  await userEvent.keyboard('a');
  // Case does not matter, but the start does: the third value contains an "a" further on and is
  // dropped.
  expect(choices()).toEqual(['apple', 'Avocado']);
  // With nothing marked yet, ArrowUp goes to the last choice.
  await userEvent.keyboard('{ArrowUp}{Enter}');
  expect([text(0, 0), choices()]).toEqual(['Avocado', []]);
  // A cell that nobody has touched stays as it is.
  edit(0, 1);
  expect([sheet.editor.clear(), text(0, 1)]).toEqual([true, 'own']);
  edit(0, 1);
  await userEvent.keyboard('{Control>}a{/Control}$c{Tab}');
  expect(choices()).toEqual([]);
  edit(0, 1);
  // Here the choice is marked before Tab, and so it is written.
  await userEvent.keyboard('{Control>}a{/Control}$c{ArrowDown}{Tab}');
  expect(text(0, 1)).toBe('$CUR_PAGE()');
});

test('a text that the page offers is written, or waits as a placeholder', async () => {
  const { edit, sheet } = open([['', '']]);
  const editor = sheet.editor as Editor;
  edit(0, 0);
  // Of a name with a colon only the part behind it is written, here "12.5". The flagged entry
  // becomes the cell's placeholder instead of its text.
  editor.offer([{ name: '单价：12.5' }, { name: '待填写', isJMTOneKey: true }]);
  expect(choices()).toEqual(['单价：12.5', '待填写']);
  await userEvent.keyboard('{ArrowDown}{Enter}');
  edit(0, 1);
  editor.offer([{ name: '待填写', isJMTOneKey: true }]);
  await userEvent.keyboard('{ArrowDown}{Enter}');
  const cells = [0, 1].map((column) => sheet.data.getCell(0, column));
  expect(cells).toMatchObject([{ text: '12.5' }, { placeholder: '待填写' }]);
});

test('the text area lies on its cell in every frozen pane, and grows with its text', async () => {
  const rows = Array.from({ length: 60 }, () => Array.from({ length: 30 }, () => 'cell'));
  // Frozen at C3, the sheet has four panes, and the cells below lie one in each.
  const { sheet, editor, edit } = open(rows, {}, { freeze: 'C3' });
  for (const [ri, ci] of [
    [0, 0],
    [0, 15],
    [30, 0],
    [30, 15],
  ] as const) {
    edit(ri, ci);
    const { left, top, width, height } = sheet.data.getRect({ sri: ri, sci: ci, eri: ri, eci: ci });
    const corner = sheet.overlayerCEl.box();
    const box = editor.getBoundingClientRect();
    // `getRect` counts from the overlay's corner and the browser from the window's, so the corner
    // is subtracted first.
    expect([box.x - corner.x, box.y - corner.y, box.width], `${ri} ${ci}`).toEqual([left, top, width]);
    expect(box.height).toBeGreaterThanOrEqual(height);
    // At the right edge there is room below only.
    await userEvent.keyboard(' and a text that is much longer than its cell');
    const grown = editor.getBoundingClientRect();
    // The area is compared, not the width, because the box may grow sideways or downwards
    // depending on the room.
    expect(grown.width * grown.height).toBeGreaterThan(width * height * 2);
    // Nothing may be left to scroll to: the whole text has to fit in the box.
    expect(editor.scrollWidth).toBeLessThanOrEqual(editor.offsetWidth);
    expect(editor.scrollHeight).toBeLessThanOrEqual(editor.offsetHeight);
    sheet.editor.clear();
  }
});

test('nothing is left of an editor', async () => {
  await expectNoLeaks(async () => {
    const { edit, made } = open([['']]);
    edit(0, 0);
    await userEvent.keyboard('=SUMIF(');
    // Destroyed inside the measured function with the formula still open, since `afterEach` would
    // come too late for the count.
    made.destroy();
    book = undefined;
  });
});
