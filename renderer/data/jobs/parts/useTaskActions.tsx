/*
 * Builds the actions that a list offers on its import tasks or schedules, for one row and for a
 * selection. Each action first opens a confirmation, and the server is called only when the user
 * agrees. Success is reported after the awaited call, so a call that fails leaves the message and
 * the steps behind it undone. A single switch then patches its row in place, while the batch
 * actions reload the list. The kind picks the wording, and the caller supplies permissions and the
 * ways to change rows and start runs.
 */
import { CheckCircleOutlined, DeleteOutlined, PauseCircleOutlined, StopOutlined } from '@ant-design/icons';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { EtlTaskRecord } from '../../../contracts/jobs';
import type { PermissionId } from '../../../contracts/permissions';
import type { Id } from '../../../contracts/widget';
import { batchRun, batchStop, batchUpdate, deletemany } from '../../../services/etlTask';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import type { BatchAction } from '../../../shell/ui/list/BatchBar';

interface TaskActions {
  /** Which texts speak of them. */
  kind: 'Task' | 'Schedule';
  /**
   * Handed on as the permission of the batch actions: run goes with stopping, enable with both
   * switches, del with deleting.
   */
  rights: { run: PermissionId; enable: PermissionId; del: PermissionId };
  changeRows(ids: Id[], change: Partial<EtlTaskRecord>): void;
  /**
   * Gets the function that runs the tasks instead of its result, so the caller decides when the
   * request goes out and what happens around it.
   */
  start(tasks: EtlTaskRecord[], run: (ids: Id[]) => Promise<unknown>): Promise<void>;
}

const idsOf = (tasks: readonly EtlTaskRecord[]) => tasks.map(({ id }) => id);

/** What imports and schedules of imports have in common: they are run, stopped, switched on and off, and deleted. */
export function useTaskActions({ kind, rights, changeRows, start }: TaskActions) {
  const { t } = useTranslation('pages/dataGovernance');
  const message = useMessage();

  // Keeps the same functions and actions between renders. It does so only while changeRows and
  // start keep their identity, so callers should pass stable functions.
  return useMemo(() => {
    const actionText = (activate: boolean) => t(activate ? 'dataGovernance.qiyong' : 'dataGovernance.tingyong');

    function toggle(task: EtlTaskRecord, activate: boolean): void {
      const action = actionText(activate);
      showConfirm({
        title: action,
        okText: action,
        content: t(`dataGovernance.confirmToggle${kind}`, { action, name: task.name ?? '' }),
        type: activate ? 'warning' : 'error',
        async onOk() {
          await batchUpdate([task.id], activate);
          message.success(t(activate ? 'dataGovernance.zhuangtaiyikaiqi' : 'dataGovernance.zhuangtaiyiguanbi'));
          // Comes after the server has accepted the change, so the row never shows a state that
          // was refused. The list isn't loaded again for this.
          changeRows([task.id], { activate });
        },
      });
    }

    function run(task: EtlTaskRecord): void {
      showConfirm({
        title: t('dataGovernance.shoudonggengxin'),
        okText: t('dataGovernance.shoudonggengxin'),
        content: t(`dataGovernance.confirmManualRun${kind}`, { name: task.name ?? '' }),
        async onOk() {
          // The success text waits for start to resolve; if start rejects, it isn't shown.
          await start([task], batchRun);
          message.success(t('dataGovernance.shoudonggengxinyichufa'));
        },
      });
    }

    // Makes both batch switches from one flag, so enabling and disabling differ only in key,
    // wording, icon and dialog type. Unlike stopping and deleting, they leave the selection as it
    // is, so the same rows can be used for a further action.
    const switchAll = (activate: boolean): BatchAction<EtlTaskRecord> => ({
      key: activate ? 'enable' : 'disable',
      label: actionText(activate),
      icon: activate ? <CheckCircleOutlined /> : <PauseCircleOutlined />,
      permission: rights.enable,
      onClick({ selectedRows, refresh }) {
        const action = actionText(activate);
        showConfirm({
          title: action,
          okText: action,
          content: t(`dataGovernance.confirmBatchToggle${kind}`, { action, count: selectedRows.length }),
          type: activate ? 'warning' : 'error',
          async onOk() {
            await batchUpdate(idsOf(selectedRows), activate);
            // The text key is put together from two parts: enabling tasks gives
            // "piliangqiyongchenggong", enabling schedules just "qiyongchenggong". A new kind or a
            // renamed text must fit this pattern.
            const done = activate ? 'qiyongchenggong' : 'tingyongchenggong';
            message.success(t(`dataGovernance.${kind === 'Task' ? 'piliang' : ''}${done}`));
            await refresh();
          },
        });
      },
    });

    const batchActions: BatchAction<EtlTaskRecord>[] = [
      switchAll(true),
      switchAll(false),
      {
        key: 'stop',
        label: t('dataGovernance.zhongzhi'),
        icon: <StopOutlined />,
        permission: rights.run,
        onClick({ selectedRows, refresh, clearSelection }) {
          showConfirm({
            title: t('dataGovernance.zhongzhi'),
            okText: t('dataGovernance.zhongzhi'),
            content: t(`dataGovernance.confirmBatchStop${kind}`, { count: selectedRows.length }),
            type: 'error',
            async onOk() {
              await batchStop(idsOf(selectedRows));
              message.success(t('dataGovernance.piliangtingzhiyichufa'));
              await refresh();
              clearSelection();
            },
          });
        },
      },
      {
        key: 'delete',
        label: t('common:shanchu'),
        icon: <DeleteOutlined />,
        danger: true,
        permission: rights.del,
        onClick({ selectedRows, refresh, clearSelection }) {
          showConfirm({
            title: t('dataGovernance.querenshanchu'),
            content: t(
              `dataGovernance.${kind === 'Task' ? 'quedingyaoshanchuxuanzhongrenwu' : 'quedingyaoshanchuzuoye'}`,
            ),
            type: 'error',
            async onOk() {
              await deletemany(idsOf(selectedRows));
              message.success(t('dataGovernance.shanchuchenggong'));
              // The list is read again before the selection is cleared, so if the reload fails the
              // selection stays.
              await refresh();
              clearSelection();
            },
          });
        },
      },
    ];
    return { toggle, run, batchActions };
  }, [t, message, kind, changeRows, start]);
}
