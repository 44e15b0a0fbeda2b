/*
 * Gathers the user, the form's id and the duplicate check into one object, which EditModal hands
 * to the form as its global props. `exclude_id` is there only for an existing record.
 */
import { useMemo } from 'react';
import { checkDuplicateAPI } from '../../../services/form';
import { selectUserProfile } from '../../../shell/core/auth';
import { getShareUID } from '../../../shell/core/shareIdentity';
import { useAppStore } from '../../../shell/core/store';
import { useRecordsTable } from '../table/RecordsTable';

/** What the widgets of a record's form want to know. */
export function useRecordForm(record?: { id: string | number }) {
  const { formId } = useRecordsTable();
  const userProfile = useAppStore(selectUserProfile);
  // Taken out so that the memo depends on the id, and another object for the same record doesn't
  // give new props.
  const id = record?.id;
  return useMemo(
    () => ({
      ...{ userProfile, checkDuplicateAPI, form_id: formId },
      ...(id !== undefined && { exclude_id: id }),
      share_uid: getShareUID() || undefined,
    }),
    [userProfile, formId, id],
  );
}
