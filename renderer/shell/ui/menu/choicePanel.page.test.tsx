import { Button } from 'antd';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ColumnSettingsPopover } from '../list/ColumnSettingsPopover';
import { show } from '../testUi';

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
