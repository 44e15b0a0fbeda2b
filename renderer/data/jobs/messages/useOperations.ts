/*
 * Offers running, switching on or off, and deleting for a list of messages, each behind a dialog.
 * The work starts only when the dialog is confirmed, and its later steps wait for the server's
 * answer. Runs go through the start function of the job list, while switching and deleting call
 * their service directly and then reload through refresh.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { PushTaskRecord } from '../../../contracts/jobs';
import { batchDisablePushTask, batchEnablePushTask, batchRun, deleteManyPushTask } from '../../../services/pushTask';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import type { useJobList } from '../useJobList';

const idsOf = (tasks: readonly PushTaskRecord[]) => tasks.map(({ id }) => id);

interface ListOfMessages {
  /**
   * The type is taken from the job list's hook, so both stay in step.
   */
  start: ReturnType<typeof useJobList<PushTaskRecord>>['start'];
  refresh(): Promise<unknown>;
}

/** What can be done with one message or many; each asks first. */
export function useOperations({ start, refresh }: ListOfMessages) {
  const { t } = useTranslation(['pages/datapush', 'common', 'components/task', 'components/tip']);
  const message = useMessage();
  // The same object is returned until a dependency changes, so callers can use it in their own
  // memos.
  return useMemo(
    () => ({
      run(tasks: PushTaskRecord[]): void {
        const [first] = tasks;
        // Nothing chosen means no dialog; below this line the first message is there to be named.
        if (!first) return;
        const title = t('components/task:shoudongzhixing');
        showConfirm({
          title,
          okText: title,
          content:
            tasks.length > 1
              ? t('confirmManualExecuteBatch', { count: tasks.length })
              : t('confirmManualExecute', { name: first.name ?? '' }),
          async onOk() {
            // Gets the tasks as well as the request, and supplies the ids to the request itself.
            await start(tasks, (ids) => batchRun({ ids }));
            message.info(t('components/task:kaishishoudonggengxin'));
          },
        });
      },
      toggle(tasks: PushTaskRecord[], activate: boolean): void {
        const [first] = tasks;
        if (!first) return;
        const action = t(activate ? 'common:qiyong' : 'common:jinyong');
        showConfirm({
          title: action,
          okText: action,
          content:
            tasks.length > 1
              ? t('confirmToggleBatch', { action, count: tasks.length })
              : t('confirmToggle', { action, name: first.name ?? '' }),
          type: activate ? 'warning' : 'error',
          async onOk() {
            // Many messages are switched in one request, and the list is reloaded only after it
            // has succeeded.
            await (activate ? batchEnablePushTask : batchDisablePushTask)({ ids: idsOf(tasks) });
            await refresh();
          },
        });
      },
      remove(tasks: PushTaskRecord[], onRemoved: () => void): void {
        showConfirm({
          title: t('components/tip:shanchubiaoti', { tip: t('renwu') }),
          content: t('components/tip:shanchutishi', { tip: t('xuanzhetuisairenwu') }),
          type: 'error',
          async onOk() {
            await deleteManyPushTask({ ids: idsOf(tasks) });
            message.info(t('components/tip:shanchuchenggong'));
            // Called after the deletion but before the reload, so the caller can let go of the
            // deleted rows first. If the deletion fails, it is not called.
            onRemoved();
            await refresh();
          },
        });
      },
    }),
    [t, message, start, refresh],
  );
}
