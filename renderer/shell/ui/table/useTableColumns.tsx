/*
 * Fills in each column's defaults and appends a column of action buttons if there are actions. The
 * result is memoised, so callers should pass stable `columns` and `actions`.
 */
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { ActionCell } from './ActionCell';
import type { DynamicColumn } from './columns';
import type { TableAction } from './TableAction';

interface TableColumns<Row extends object> {
  columns: DynamicColumn<Row>[];
  actions?: TableAction<Row>[];
  actionColumnTitle?: ReactNode;
  actionColumnWidth?: number;
  enableEllipsis?: boolean;
}

/** The columns as the grid takes them, with the actions of each row at the right. */
export function useTableColumns<Row extends object>({
  columns,
  actions,
  actionColumnTitle,
  actionColumnWidth,
  enableEllipsis = true,
}: TableColumns<Row>): DynamicColumn<Row>[] {
  const { t } = useTranslation('common');
  const moreLabel = t('gengduo');
  return useMemo(() => {
    // Groups are treated the same way down to their leaves. `search` is taken out and not passed
    // on. With `enableEllipsis` false, even a column that asks for an ellipsis gets none.
    const inner = ({ search, children, ...column }: DynamicColumn<Row>): DynamicColumn<Row> => ({
      ...column,
      sorter: column.sorter ?? false,
      ellipsis: enableEllipsis && (column.ellipsis ?? true),
      ...(children && { children: children.map(inner) }),
    });
    if (!actions?.length) return columns.map(inner);
    // It skips `inner` and has no `ellipsis`; being fixed, it still lets `hasManyColumns` hold.
    const actionColumn: DynamicColumn<Row> = {
      key: 'actions',
      title: actionColumnTitle,
      width: actionColumnWidth,
      fixed: 'right',
      render: (_value, record, index) => <ActionCell {...{ actions, record, index, moreLabel }} />,
    };
    return [...columns.map(inner), actionColumn];
  }, [columns, actions, actionColumnTitle, actionColumnWidth, enableEllipsis, moreLabel]);
}
