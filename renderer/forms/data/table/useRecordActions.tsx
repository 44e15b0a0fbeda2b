/** What can be done with records, from a row, from the selection and from the details of one. */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormRecord } from '../../../contracts/form';
import { type ApprovalState, approveFormDataAPI, unapproveFormDataAPI } from '../../../services/form';
import { selectUser, selectUserProfile } from '../../../shell/core/auth';
import { isUnanswered } from '../../../shell/core/failures';
import { useAppStore } from '../../../shell/core/store';
import { showConfirm, showDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { getApprovalSettings } from '../../settings/records';
import { isApprover } from '../model/approvers';
import { reasonOf } from '../reasonOf';
import { useRecordsTable, useTable } from './RecordsTable';

/**
 * Gives the actions as one memoised object, which stays the same until the translation, the
 * message, the table, the schema, the user or the profile changes.
 */
export function useRecordActions() {
  const { t } = useTranslation('pages/formRecords');
  const message = useMessage();
  const table = useRecordsTable();
  const schema = useTable((state) => state.schema);
  const user = useAppStore(selectUser);
  const profile = useAppStore(selectUserProfile);

  return useMemo(() => {
    const { formId = '' } = table;
    const settings = getApprovalSettings(schema);
    const usesApproval = settings.mode === 'simple';
    /** The server says it; where an older one says nothing, the form's author has named the approvers. */
    const mayApprove = ({ can_approve }: FormRecord) => can_approve ?? isApprover(settings, { ...user, ...profile });

    // Ids whose approval is under way. The set lives in the memo, so a render between two clicks
    // doesn't empty it while the dependencies stay the same.
    const approving = new Set<FormRecord['id']>();

    /** A double click approves once, and doesn't take it back. */
    async function approve(record: FormRecord, action: 'approve' | 'unapprove'): Promise<void> {
      if (!mayApprove(record)) return void message.warning(t('approval.notApprover'));
      if (approving.has(record.id)) return;
      approving.add(record.id);
      // approveOne also waits for the refresh, so a second click is ignored until the row has been
      // read again. The finally lets go of the id after a failure too, so the user can try once
      // more.
      await approveOne(record, action).finally(() => approving.delete(record.id));
    }

    async function approveOne(record: FormRecord, action: 'approve' | 'unapprove'): Promise<void> {
      try {
        if (action === 'approve') {
          // A server that says nothing has done it.
          const answer: Partial<ApprovalState> = (await approveFormDataAPI(record.id, formId)) ?? {};
          const { approval_status, approval_progress } = answer;
          const { policy, approved_count = 0, required_count = 0 } = approval_progress ?? {};
          // Where all approvers have to agree, an approval may be one of several: with 1 of 3
          // given, the message names both numbers. An empty answer has no policy and counts as
          // approved.
          const isWaiting = approval_status !== 'audited' && policy === 'all';
          message.success(
            isWaiting ? t('approval.countersigned', { approved_count, required_count }) : t('approval.approved'),
          );
        } else {
          await unapproveFormDataAPI(record.id, formId);
          message.success(t('approval.unapproved'));
        }
      } catch (failure) {
        message.error(await reasonOf(failure, t('common:caozuoshibai')));
        if (!isUnanswered(failure)) return; // else it may be done
      }
      await table.refresh();
    }

    /** One after another, with one message for all. */
    async function approveAll(records: readonly FormRecord[], action: 'approve' | 'unapprove'): Promise<void> {
      const request = action === 'approve' ? approveFormDataAPI : unapproveFormDataAPI;
      let done = 0;
      let reason: string | undefined;
      // A failure doesn't stop the loop: of 5 records with 2 failures, 3 are done and the message
      // names 3, 2 and a reason.
      for (const record of records) {
        try {
          await request(record.id, formId);
          done += 1;
        } catch (failure) {
          // Keeps the first reason; once there is one, reasonOf isn't called for later failures.
          reason ??= await reasonOf(failure, t('common:caozuoshibai'));
        }
      }
      const failed = records.length - done;
      if (failed) message.warning(t('approval.someFailed', { done, failed, reason }));
      else message.success(t(`approval.${action}All`, { count: done }));
      // Empties the selection after failures too, so what failed has to be chosen again.
      table.select([]);
      await table.refresh();
    }

    /** What approvers have seen is another record once it is changed: whoever does so is asked first. */
    function edit(record: FormRecord): void {
      // Asks only if the form uses approval and the record is approved or on its way there. A
      // record without a status becomes the text "undefined", which isn't in the list, and opens
      // at once.
      const isApproved = usesApproval && ['audited', 'auditing'].includes(String(record.approval_status));
      if (!isApproved) return void table.edit(record);
      showConfirm({
        title: t('approval.changeTitle'),
        content: t('approval.changeText'),
        okText: t('common:bianji'),
        onOk: () => table.edit(record),
      });
    }

    // Serves one record as well as a selection. The table does the deleting, and a failure becomes
    // a message here, so onOk doesn't reject.
    const remove = (records: readonly FormRecord[]) =>
      showDeleteConfirm({
        title: t('remove.title', { count: records.length }),
        async onOk() {
          try {
            await table.remove(records);
            message.success(t('common:shanchuchenggong'));
          } catch (failure) {
            message.error(await reasonOf(failure, t('common:caozuoshibai')));
          }
        },
      });

    return { approve, approveAll, edit, remove, mayApprove, canUseSimpleApproval: usesApproval };
  }, [t, message, table, schema, user, profile]);
}
