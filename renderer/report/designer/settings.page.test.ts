/*
 * Checks the settings form and the dialog around it through real input in a browser. The first
 * test loads a record, edits it and compares what the form reports for each edit with what it
 * reports in the end. The second opens the dialog twice, once to cancel and once to confirm, and
 * checks that the caller's record is left alone. Both use the same rows and the same record.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setConfig } from '../../widgets/base/config';
import type { Row } from './contracts';
import { openSettings, settingsForm } from './settings';

interface Paper {
  name: string;
  size: number | string;
  width: number;
  sides?: number[];
  isOpen: number;
  note?: string;
}

const rows: Row<Paper>[] = [
  { key: 'name', label: '名称', control: { kind: 'text' } },
  {
    key: 'size',
    label: '纸张',
    control: {
      kind: 'radio',
      options: () => [
        { name: 'A4', value: 1 },
        { name: '自定义', value: 2 },
      ],
    },
  },
  {
    key: 'width',
    label: '宽度',
    control: { kind: 'number', min: 1, unit: 'cm' },
    // Only the custom size has a width of its own, so the row depends on the value of another row.
    shown: ({ size }) => Number(size) === 2,
  },
  { key: 'isOpen', label: '启用', control: { kind: 'switch' } },
  { key: 'note', label: '备注', control: { kind: 'textarea' } },
];
/**
 * The size is stored as text while the options have numbers; the form still has to check A4 for
 * '1'.
 */
const paper: Paper = { name: 'Bill', size: '1', width: 21, isOpen: 0 };

beforeEach(() => setConfig({ language: 'zh' }));
// Clears the page, so that fields of one test are not found by the queries of the next.
afterEach(() => document.body.replaceChildren());

test('a form shows what is stored, tells of each edit, and knows what was changed in the end', async () => {
  const change = vi.fn();
  const form = settingsForm(rows, change);
  document.body.append(form.el);
  form.load(paper);
  const width = page.getByRole('spinbutton', { name: '宽度' });
  await expect.element(page.getByRole('radio', { name: 'A4' })).toBeChecked();
  // A row that is not shown is absent from the document, not merely hidden.
  await expect.element(width).not.toBeInTheDocument();
  expect(form.changed()).toEqual({});

  await userEvent.click(page.getByRole('radio', { name: '自定义' }));
  await userEvent.fill(width, '30');
  await userEvent.click(page.getByRole('switch', { name: '启用' }));
  await userEvent.fill(page.getByRole('textbox', { name: '名称' }), 'Label');
  await userEvent.fill(page.getByRole('textbox', { name: '名称' }), 'Bill');
  // The name was changed and then typed back to Bill, so it is no change in the end. The switch
  // gives 1 and not true, in keeping with the stored 0.
  expect(form.changed()).toEqual({ size: 2, width: 30, isOpen: 1 });
  expect(change.mock.calls).toContainEqual([{ isOpen: 1 }]);
  expect(form.value()).toEqual({ ...paper, size: 2, width: 30, isOpen: 1 });
  form.destroy();
});

test('a dialog gives its changes for OK and nothing for cancel, and the record stays as it was', async () => {
  // The refusal depends on the name alone: an empty one gives a message, any other gives undefined
  // and lets OK through.
  const ask = () =>
    openSettings({ title: '纸张', rows, refuse: ({ name }) => (name ? undefined : '请输入名称') }, paper);
  const name = page.getByRole('textbox', { name: '名称' });
  const cancelled = ask();
  await userEvent.fill(name, 'Other');
  await userEvent.click(page.getByRole('button', { name: '取消' }));
  // Null tells a cancelled dialog from one confirmed without changes.
  expect(await cancelled).toBeNull();
  await expect.element(name).not.toBeInTheDocument();

  const answered = ask();
  await userEvent.fill(name, '');
  await userEvent.click(page.getByRole('button', { name: '确定' }));
  // OK with an empty name is refused, so the dialog is still open and the same promise is still
  // waiting.
  await expect.element(name).toBeVisible();
  await userEvent.fill(name, 'Label');
  await userEvent.click(page.getByRole('button', { name: '确定' }));
  expect(await answered).toEqual({ value: { ...paper, name: 'Label' }, changed: { name: 'Label' } });
  expect(paper.name).toBe('Bill');
});
