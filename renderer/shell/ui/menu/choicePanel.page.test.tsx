/*
 * Browser tests for where the focus goes when panels and menus open and close. They drive real key
 * presses and clicks, and wait with `expect.element` after steps that move the focus, since the
 * next key goes to whatever has it then. Between them they cover leaving a panel, working in one
 * while its fields change, and a dialog opened from a nested menu entry.
 */
import { Button, Input } from 'antd';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { LmModal } from '../../../widgets/modal/LmModal';
import { ColumnSettingsPopover } from '../list/ColumnSettingsPopover';
import { show } from '../testUi';
import { ChoiceMenu } from './ChoiceMenu';
import { ChoicePanel } from './ChoicePanel';

// The first checkbox is disabled, so the panel's search for an enabled input has to pass it and
// land on the second.
test('a panel takes the focus to its first choice that can be made, and gives it back', async () => {
  show(
    <>
      <ColumnSettingsPopover
        value={['name']}
        options={[
          { value: 'name', label: '名称', disabled: true },
          { value: 'size', label: '大小' },
        ]}
      />
      <Button>刷新</Button>
    </>,
  );
  const opener = page.getByRole('button', { name: '列设置' });
  await expect.element(opener).toBeVisible();
  for (const leave of ['{Escape}', '{Tab}']) {
    (opener.element() as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
    await expect.element(page.getByRole('checkbox', { name: '大小' })).toHaveFocus();
    await userEvent.keyboard(leave);
    await expect.element(opener).toHaveFocus();
  }
});

/**
 * Leaving the second field inserts a paragraph, a change of children that the panel's
 * MutationObserver reacts to.
 */
function Fields() {
  const [isWarned, setWarned] = useState(false);
  return (
    <>
      <Input aria-label="名称" />
      <Input aria-label="条件" onBlur={() => setWarned(true)} />
      {isWarned && <p>请填写条件</p>}
      <Input aria-label="值" />
    </>
  );
}

test('whoever is at work in a panel keeps his place while its fields change', async () => {
  show(
    <ChoicePanel content={() => <Fields />}>
      <Button>筛选</Button>
    </ChoicePanel>,
  );
  await page.getByRole('button').click();
  const field = (name: string) => page.getByRole('textbox', { name });
  await expect.element(field('名称')).toHaveFocus();
  await field('条件').click();
  // This click blurs the field before it and so brings the warning in; the typed 7 then shows
  // whether the focus stayed here.
  await field('值').click();
  await userEvent.keyboard('7');
  await expect.element(field('值')).toHaveValue('7');
});

test.each(['pointer', 'keyboard'])(
  'a dialog that an entry of a menu opens by %s has the focus, and gives it back',
  async (way) => {
    // By the time this runs the menu has put the focus back on its button, so that is where the
    // dialog can return it.
    const open = () => void new LmModal({ title: '格式' }).open();
    // The entry sits one level down, so the menu must also prepare the children of its items.
    show(
      <ChoiceMenu
        menu={{ items: [{ key: 'more', label: '更多', children: [{ key: 'a', label: '格式', onClick: open }] }] }}
      >
        <Button>字段</Button>
      </ChoiceMenu>,
    );
    const opener = page.getByRole('button', { name: '字段' });
    if (way === 'pointer') {
      await opener.click();
      await page.getByRole('menuitem', { name: '更多' }).hover();
      await page.getByRole('menuitem', { name: '格式' }).click();
    } else {
      await expect.element(opener).toBeVisible();
      (opener.element() as HTMLElement).focus();
      await userEvent.keyboard('{Enter}');
      await expect.element(page.getByRole('menuitem', { name: '更多' })).toHaveFocus();
      await userEvent.keyboard('{ArrowRight}');
      await expect.element(page.getByRole('menuitem', { name: '格式' })).toHaveFocus();
      await userEvent.keyboard('{Enter}');
    }
    const dialog = page.getByRole('dialog', { name: '格式' });
    await expect.element(dialog).toHaveFocus();
    await userEvent.keyboard('{Escape}');
    await expect.element(opener).toHaveFocus();
    await expect.element(dialog).not.toBeInTheDocument();
  },
);
