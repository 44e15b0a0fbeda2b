/*
 * Checks in a browser page when dialogs close and when they stay. The first test drives
 * `BasicModal` through `useBasicModal`, the second opens questions by plain function calls, and
 * the third lets the content of a dialog suspend. Each waits for the visible effect of one step
 * before it takes the next.
 */
import { use } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { show } from '../testUi';
import { BasicModal } from './BasicModal';
import { showConfirm, showDeleteConfirm } from './showConfirm';
import { useBasicModal } from './useBasicModal';

test('a dialog closes when its action agrees, and stays when that says no or fails', async () => {
  // One answer per click, in this order: a refusal by `false`, a failure, and an agreement with no
  // value.
  const onOk = vi
    .fn<() => unknown>()
    .mockReturnValueOnce(false)
    .mockRejectedValueOnce(new Error('refused'))
    .mockResolvedValueOnce(undefined);
  function Page() {
    const { modalProps } = useBasicModal({ defaultOpen: true, onOk });
    return <BasicModal title="移动" {...modalProps} />;
  }
  show(<Page />);
  const confirm = page.getByRole('button', { name: /确\s?定/ });
  // The dialog is already visible before the click, so the count of calls is awaited first;
  // otherwise the check could pass before the action had run.
  for (const calls of [1, 2]) {
    await confirm.click();
    await expect.poll(() => onOk.mock.calls.length).toBe(calls);
    await expect.element(page.getByRole('dialog')).toBeVisible();
  }
  await confirm.click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('a question closes once its action has settled, also when that failed', async () => {
  // Keeps errors logged during this test out of the output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  show(null);
  // The questions are opened from outside any component, so the page is given time to mount its
  // antd `App` element first.
  await vi.waitUntil(() => document.querySelector('.ant-app'));
  showConfirm({ title: '重建索引？', onOk: () => Promise.reject(new Error('busy')) });
  await page.getByRole('button', { name: /确\s?定/ }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  const onOk = vi.fn();
  showDeleteConfirm({ itemName: '季度报表', onOk });
  await expect.element(page.getByText('季度报表')).toBeVisible();
  // Focus on the cancel button is what makes a hasty Enter harmless: the key presses that button,
  // and the delete action isn't called.
  await expect.element(page.getByRole('button', { name: /取\s?消/ })).toHaveFocus();
  await userEvent.keyboard('{Enter}'); // in haste
  await expect.element(page.getByText('季度报表')).not.toBeInTheDocument();
  expect(onOk).not.toHaveBeenCalled();
});

test('a dialog that waits for its texts leaves the page behind it in view', async () => {
  // The executor runs at once, so `arrive` is set before its first use; the `!` tells TypeScript
  // so.
  let arrive!: (text: string) => void;
  const texts = new Promise<string>((resolve) => {
    arrive = resolve;
  });
  // `use` suspends until the promise resolves. The promise is made outside the component, because
  // a new one on each render would suspend again and again.
  const Content = () => <p>{use(texts)}</p>;
  function Page() {
    const { modalProps, show: open } = useBasicModal();
    return (
      <>
        <button type="button" onClick={open}>
          编辑
        </button>
        <BasicModal title="移动" {...modalProps}>
          <Content />
        </BasicModal>
      </>
    );
  }
  show(<Page />);
  const edit = page.getByText('编辑');
  await edit.click();
  await expect.element(page.getByRole('dialog', { name: '移动' })).toBeVisible();
  // The text is still pending here. Without a boundary inside the dialog, the nearest one further
  // out would hide this button too.
  await expect.element(edit).toBeVisible();
  arrive('到哪个文件夹？');
  await expect.element(page.getByText('到哪个文件夹？')).toBeVisible();
});
