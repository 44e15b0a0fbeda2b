/*
 * Offers approval, its withdrawal and deletion for the records selected in the table. The
 * selection is read from the table's state and the operations come from useRecordActions. BatchBar
 * gets both, as a list of actions and as a context with the rows, and each action works on the
 * selectedRows passed to its click handler.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormRecord } from '../../../contracts/form';
import { type BatchAction, BatchBar } from '../../../shell/ui/list/BatchBar';
import type { useItemPermission } from '../itemPermission';
import { keyOfRecord } from '../model/displayRows';
import { useRecordsTable, useTable } from './RecordsTable';
import { useRecordActions } from './useRecordActions';

interface SelectionBarProps {
  can: ReturnType<typeof useItemPermission>['can'];
}

/** What can be done with all selected records. */
export function SelectionBar({ can }: SelectionBarProps) {
  const { t } = useTranslation(['pages/formRecords', 'common']);
  const table = useRecordsTable();
  const selected = useTable((state) => state.selected);
  const { approveAll, remove, mayApprove, canUseSimpleApproval } = useRecordActions();
  const actions = useMemo((): BatchAction<FormRecord>[] => {
    const approval = (action: 'approve' | 'unapprove'): BatchAction<FormRecord> => ({
      key: action,
      label: t(`approval.${action}`),
      hidden: () => !canUseSimpleApproval,
      // One record that may not be approved disables both approval actions for the whole
      // selection. An empty selection passes this test, because "every" is true for an empty list.
      disabled: (records) => !records.every(mayApprove),
      onClick: ({ selectedRows }) => approveAll(selectedRows, action),
    });
    return [
      approval('approve'),
      approval('unapprove'),
      {
        key: 'delete',
        label: t('common:shanchu'),
        danger: true,
        hidden: () => !can('delete'),
        onClick: ({ selectedRows }) => remove(selectedRows),
      },
    ];
  }, [t, can, approveAll, remove, mayApprove, canUseSimpleApproval]);
  const context = {
    selectedRowKeys: selected.map(keyOfRecord),
    selectedRows: selected,
    clearSelection: () => table.select([]),
    refresh: () => table.refresh(),
  };
  return <BatchBar actions={actions} context={context} />;
}
