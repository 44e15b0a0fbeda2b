/*
 * Drives the title dialog in a browser and checks what it hands to its save callback, then checks
 * the field tree by itself. `open` shows the dialog and returns the spy that stands for saving;
 * the tests click, type and confirm, and read the spy's last call. `FIELDS` feeds both the dialog
 * and the tree, so a change to it touches the expectations of both.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createTitleEditor, type TitleEditor } from '../../dashboard/adhoc/titles/editorState';
import { show } from '../../shell/ui/testUi';
import { titleFieldTree } from './fieldTree';
import { TitleDialog } from './TitleDialog';

/**
 * The second field has neither label nor component name, so the tree must fall back to its ids and
 * show `b` and `amount`.
 */
const FIELDS = [
  { sourceChartId: 'a', sourceLabel: '大区筛选', field: 'region', label: '大区' },
  { sourceChartId: 'b', field: 'amount' },
];

function open(value: string, fields?: typeof FIELDS) {
  const saved = vi.fn<(editor: TitleEditor) => void>();
  show(<TitleDialog editor={createTitleEditor({ value })} fields={fields} onClose={() => {}} onSave={saved} />);
  return saved;
}

const text = () => page.getByRole('dialog').getByRole('textbox').last();
const press = (name: string) => userEvent.click(page.getByRole('button', { name, exact: true }));
/**
 * The pattern also takes the two characters with a space between them.
 */
const confirm = () => userEvent.click(page.getByRole('button', { name: /^确\s?定$/ }));

test('a look is that of the marked letters, else of the whole title, and goes again', async () => {
  const saved = open('销售 金额', FIELDS);
  await userEvent.click(text());
  await press('加粗');
  // Marks the first two letters, so that the italics below fall on 销售 alone, while the bold set
  // before, with nothing marked, fell on the whole title.
  await userEvent.keyboard('{Home}{Shift>}{ArrowRight}{ArrowRight}{/Shift}');
  await press('下划线');
  await press('斜体');
  await press('下划线');
  await confirm();
  const { richText, ...editor } = saved.mock.lastCall![0];
  expect(editor).toMatchObject({ value: '销售 金额', bold: true, underline: false, fontMode: 'custom' });
  expect(richText).toMatch(/<(i|span[^>]*italic[^>]*)>销售<\/(i|span)>/);
  expect(richText).not.toContain('underline');
});

test('a field comes to where the cursor was, also after the search had it', async () => {
  const saved = open('本月', FIELDS);
  await userEvent.click(text());
  await userEvent.keyboard('{End}');
  await userEvent.click(page.getByRole('button', { name: '插入字段' }));
  // Typing here takes the focus from the title, so the field can land at its end only if the
  // dialog remembers the cursor.
  await userEvent.fill(page.getByRole('textbox', { name: '搜索' }), '大区筛');
  await userEvent.click(page.getByText('大区', { exact: true }));
  await confirm();
  expect(saved.mock.lastCall![0]).toMatchObject({
    value: '本月大区',
    fieldBinding: { field: 'region', sourceChartId: 'a', label: '大区' },
  });
});

test('a title is at most 100 letters long, never ends in the middle of one, and is never empty', async () => {
  const saved = open('');
  await userEvent.click(text());
  await userEvent.keyboard('{Control>}a{/Control}{Delete}');
  await confirm();
  expect(saved).not.toHaveBeenCalled();
  // The emoji takes two UTF-16 units, the 100th and the 101st. A plain cut at 100 would leave half
  // of it, so 99 letters are expected.
  document.execCommand('insertText', false, `${'长'.repeat(99)}😀尾`);
  await confirm();
  expect(saved.mock.lastCall![0].value).toBe('长'.repeat(99));
});

test('the tree finds fields by their names and by those of their components', () => {
  const found = (search: string) =>
    titleFieldTree(FIELDS, search).map(({ title, children }) => [title, ...children!.map((child) => child.title)]);
  expect(found('')).toEqual([
    ['大区筛选', '大区'],
    ['b', 'amount'],
  ]);
  expect(found(' AMOUNT')).toEqual([['b', 'amount']]);
  expect(found('筛选')).toEqual([['大区筛选', '大区']]);
});
