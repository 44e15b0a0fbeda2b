/*
 * Lists the entries of the operation log in a table that can be narrowed by action and by type.
 * getOperations feeds the data layer, which the list page joins with the columns and the two
 * select filters before handing props to the layout and the table. Codes are turned into words
 * only on display, so the filters and the rows share the texts of the operation module.
 */
import { memo, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Say } from '../../../locales/texts';
import { getOperations, type Operation } from '../../../services/serverConsole';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { useTableData } from '../../../shell/ui/list/useTableData';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import { inConsole } from '../frame/inConsole';
import { actionChoices, actionText, typeChoices, typeText } from './operation';

/** What was done on the server, in all organisations. */
function OperationLog() {
  const { t } = useTranslation('pages/administeredManage');
  const { dataLayer } = useTableData<Operation>({ request: getOperations });
  // Columns and conditions are memoised on t, so they keep their identity between renders and are
  // rebuilt when the translation function changes.
  const list = useModernListPage({
    columns: useMemo(() => operationColumns(t), [t]),
    queryConditions: useMemo(
      () => [
        { key: 'action', label: t('operation.action'), type: 'select' as const, options: actionChoices(t) },
        { key: 'type', label: t('operation.type'), type: 'select' as const, options: typeChoices(t) },
      ],
      [t],
    ),
    storageKey: 'administered-operations-visible-columns-v1',
    dataLayer,
  });
  return (
    <ModernListLayout title={t('operation.title')} {...list.layoutProps}>
      <DynamicTable {...list.tableProps} />
    </ModernListLayout>
  );
}

/**
 * A const below the component that uses it: this works because it is read during rendering, when
 * the module has been evaluated to its end.
 */
const operationColumns = (t: Say<'pages/administeredManage'>): DynamicColumn<Operation>[] => [
  {
    key: 'create_time',
    title: t('operation.time'),
    dataIndex: 'create_time',
    width: 160,
    render: (time) => formatTime(time as string),
  },
  { key: 'username', title: t('columns.yonghuming'), dataIndex: 'username', width: 140 },
  {
    key: 'action',
    title: t('operation.action'),
    dataIndex: 'action',
    width: 110,
    render: (action) => actionText(t, action as string),
  },
  {
    key: 'type',
    title: t('operation.type'),
    dataIndex: 'type',
    width: 130,
    render: (type) => typeText(t, type as string),
  },
  { key: 'note', title: t('operation.note'), dataIndex: 'note', width: 280 },
];
export default memo(inConsole(OperationLog));
