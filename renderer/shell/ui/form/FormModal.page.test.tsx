/*
 * Runs `FormModal` the way a page uses it: one dialog for a list of records, opened by the button
 * of each record and saved through `useBasicModal`. A single long test goes from one record to the
 * next and checks that drafts stay apart, that dates remain texts and what each Enter does.
 */
import { Button } from 'antd';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useBasicModal } from '../dialog/useBasicModal';
import { show } from '../testUi';
import type { SettingsField } from './DynamicTabModal';
import { FormModal } from './FormModal';

interface Rule {
  id: number;
  name?: string;
  day?: string;
  time?: string;
  note?: string;
}

/**
 * The day is stored as 20260309 but shown as 2026-03-09, so the test can tell the two forms apart.
 * `id` has no field and must still come back when the record is saved.
 */
const fields: SettingsField<Rule>[] = [
  { name: 'name', label: '名称', rules: [{ required: true, message: '请输入名称' }] },
  { name: 'day', label: '日期', type: 'datePicker', dateFormat: 'YYYYMMDD' },
  { name: 'time', label: '时间', type: 'timePicker' },
  { name: 'note', label: '备注' },
];

function RulePage({ rules, save }: { rules: Rule[]; save: (rule: Rule) => unknown }) {
  const [rule, setRule] = useState<Rule>();
  const editor = useBasicModal({ onOk: save });
  return (
    <>
      {rules.map((one) => (
        <Button
          key={one.id}
          onClick={() => {
            // React applies both updates of a click together, so the dialog opens with the record
            // that was chosen.
            setRule(one);
            editor.show();
          }}
        >
          编辑 {one.name}
        </Button>
      ))}
      <FormModal title="规则" fields={fields} formData={rule} {...editor.modalProps} />
    </>
  );
}

test('each record has its own form, whose dates are texts, and Enter saves it', async () => {
  const save = vi.fn();
  show(
    <RulePage
      rules={[
        { id: 1, name: '甲' },
        { id: 2, name: '乙', day: '20260309', time: '08:30:00' },
      ]}
      save={save}
    />,
  );
  await page.getByRole('button', { name: '编辑 甲' }).click();
  await expect.element(page.getByLabelText('名称')).toHaveFocus();
  await page.getByLabelText('备注').fill('只属于甲');
  await page.getByRole('button', { name: /取\s?消/ }).click();
  await page.getByRole('button', { name: '编辑 乙' }).click();
  await expect.element(page.getByLabelText('名称')).toHaveValue('乙');
  // The draft was typed for the first record and called off, so it must not appear in the second.
  await expect.element(page.getByLabelText('备注')).toHaveValue('');
  await expect.element(page.getByLabelText('日期')).toHaveValue('2026-03-09');
  await expect.element(page.getByLabelText('时间')).toHaveValue('08:30:00');
  await page.getByLabelText('日期').fill('2026-04-01');
  await userEvent.keyboard('{Enter}');
  expect(save).not.toHaveBeenCalled(); // it took the day
  await page.getByLabelText('名称').fill('');
  await userEvent.keyboard('{Enter}');
  // This Enter does submit the form, but the required name is empty, so the dialog stays open.
  await expect.element(page.getByText('请输入名称').first()).toBeVisible();
  await page.getByLabelText('名称').fill('丙');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(save.mock.calls).toEqual([[{ id: 2, name: '丙', day: '20260401', time: '08:30:00' }]]);
});
