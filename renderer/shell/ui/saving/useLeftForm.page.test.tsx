/*
 * Runs one browser test of a dialog whose unsaved values outlast the end of a login. Two buttons
 * open the same form for different records; the test types, runs the steps of an expiring session,
 * and opens the dialog again to see what comes back. Its parts build on each other: an expiry
 * leaves work behind that a later opening uses up, and the module variable `note` plays the value
 * that changes in between.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { runSessionSteps } from '../../core/session';
import { storage } from '../../core/storage';
import type { SettingsField } from '../form/DynamicTabModal';
import { FormModal } from '../form/FormModal';
import { show } from '../testUi';

interface Role {
  name: string;
  note?: string;
  password?: string;
  confirmation?: string;
}

const fields: SettingsField<Role>[] = [
  { type: 'input', name: 'name', label: '名称' },
  { type: 'input', name: 'note', label: '备注' },
  { type: 'input', name: 'password', label: '密码' },
  { type: 'input', name: 'confirmation', label: '再次输入', extraProps: { type: 'password' } },
];

/** What a colleague has saved. */
let note: string | undefined;

function Roles() {
  const [role, setRole] = useState<Role>();
  return (
    <>
      {['客服', '仓管'].map((name) => (
        <button key={name} type="button" onClick={() => setRole({ name, note })}>
          {name}
        </button>
      ))}
      <FormModal
        open={role !== undefined}
        title="编辑"
        {...{ fields }}
        formData={role}
        onCancel={() => setRole(undefined)}
      />
    </>
  );
}

test('what was being typed into a dialog when the login ended is there again, without secrets', async () => {
  storage.setJSON('user', { id: 7 });
  show(<Roles />);
  const field = (name: string) => page.getByRole('textbox', { name });
  const open = (name: string) => page.getByRole('button', { name }).click();
  const close = async () => {
    await page.getByRole('button', { name: /取\s?消/ }).click();
    await expect.poll(() => page.getByRole('dialog').elements()).toEqual([]);
  };
  await open('客服');
  await field('备注').fill('夜班');
  await field('密码').fill('Movara-2026');
  // The name `confirmation` doesn't match `SECRET`, so its value has to be kept out of the storage
  // by something other than its name. Password inputs have no textbox role, hence the search by
  // label.
  await page.getByLabelText('再次输入').fill('Movara-2026');
  await runSessionSteps('expiry');
  expect(JSON.stringify({ ...localStorage })).toContain('夜班');
  expect(JSON.stringify({ ...localStorage })).not.toContain('Movara-2026');
  await close();

  await open('仓管'); // another record
  await expect.element(field('备注')).toHaveValue('');
  await close();
  await open('客服');
  await expect.element(field('备注')).toHaveValue('夜班');
  expect([field('名称'), field('密码')].map((one) => (one.element() as HTMLInputElement).value)).toEqual(['客服', '']);
  await close();
  // Taking up the left work has also dropped it, so a second opening starts from the record alone.
  await open('客服');
  await expect.element(field('备注')).toHaveValue('');

  await field('备注').fill('早班');
  await runSessionSteps('expiry');
  await close();
  // The typing began from a record without a note. Now the two differ, so the user is warned, yet
  // what he typed still fills the field.
  note = '停用';
  await open('客服');
  await expect.element(page.getByText(/其他人在此期间改过/)).toBeVisible();
  await expect.element(field('备注')).toHaveValue('早班');
});
