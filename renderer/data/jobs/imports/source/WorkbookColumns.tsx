/*
 * Lists the columns of a workbook in a grid, where each type can be changed and extended columns
 * can be added, edited and removed. The columns come in as a prop, while edits go to the form's
 * columns field, so the owner has to pass the form's value back down for them to show. Handlers
 * fetch the latest list from the form before they write it. Columns are matched by o_name, which
 * serves as the row key and must therefore be unique.
 */
import { DeleteOutlined, EditOutlined, PlusOutlined, ReloadOutlined } from '@ant-design/icons';
import { Button, Form } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { EtlColumn, EtlTaskRecord } from '../../../../contracts/jobs';
import { showConfirm } from '../../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { StatusTag } from '../../../../shell/ui/list/StatusTag';
import { DataGrid } from '../../../../shell/ui/table/DataGrid';
import type { GridColumn } from '../../../../shell/ui/table/gridColumns';
import { TypeSelect } from '../TypeSelect';
import { isExtended } from './columns';
import { ExtendedColumnDialog } from './ExtendedColumnDialog';

interface WorkbookColumnsProps {
  columns: EtlColumn[];
  isReading: boolean;
  /** Reads them anew. */
  onRefresh(): void;
}

/** The columns of a workbook with their types, and those that the user adds to them. */
export function WorkbookColumns({ columns, isReading, onRefresh }: WorkbookColumnsProps) {
  const { t } = useTranslation('pages/dataGovernance');
  const message = useMessage();
  const form = Form.useFormInstance<EtlTaskRecord>();
  // Holds the row objects as they were when selected. They can be outdated after an edit or a
  // refresh, so chosen looks the column up again by name.
  const [selectedRows, setSelectedRows] = useState<EtlColumn[]>([]);
  // Three states in one: undefined means the dialog is closed, {} that it adds a new column, and {
  // column } that it edits that one.
  const [edited, setEdited] = useState<{ column?: EtlColumn }>();
  const setColumns = (next: EtlColumn[]) => form.setFieldValue('columns', next);

  // The memo leaves out columns, so the grid definition stays the same while rows change. The
  // cells get their row as an argument, and the type handler asks the form for the list instead of
  // closing over an old one.
  const table = useMemo(
    (): GridColumn<EtlColumn>[] => [
      {
        key: 'o_name',
        title: t('dataGovernance.ziduanmingcheng'),
        width: 220,
        render: (_value, column) => (
          <>
            {column.o_name} {isExtended(column) && <StatusTag type="info">{t('dataGovernance.kuozhanlie')}</StatusTag>}
          </>
        ),
      },
      {
        key: 'data_type',
        title: t('dataGovernance.shujuleixing'),
        width: 140,
        render: (_value, column) => (
          <TypeSelect
            value={column.data_type}
            onChange={(data_type) => {
              const latest: EtlColumn[] = form.getFieldValue('columns');
              // Swaps in a copy of the one column with its new type; the others keep their
              // identity and order.
              setColumns(latest.map((one) => (one.o_name === column.o_name ? { ...one, data_type } : one)));
            }}
          />
        ),
      },
      {
        key: 'default_value',
        title: t('dataGovernance.morenzhi'),
        width: 160,
        // A default value is shown for extended columns alone; the cell of a plain column stays
        // empty.
        render: (_value, column) => (isExtended(column) ? column.default_value : ''),
      },
    ],
    [t, form],
  );

  /** The first chosen column, when it is an extended one. */
  function chosen(warning: string): EtlColumn | undefined {
    // When several rows are selected, the first one counts. A row that has since left the columns
    // finds nothing, and the function then returns undefined without a warning.
    const column = columns.find(({ o_name }) => o_name === selectedRows[0]?.o_name);
    if (column && isExtended(column)) return column;
    // Reached when the column exists but is a plain one of the workbook. The caller's text says
    // which action is refused.
    if (column) message.warning(warning);
    return undefined;
  }
  function remove(): void {
    const column = chosen(t('dataGovernance.zhinengshanchukuozhanlie'));
    if (!column) return;
    showConfirm({
      title: t('dataGovernance.querenshanchu'),
      content: t('dataGovernance.quedingyaoshanchukuozhanlie', { name: column.name || column.o_name }),
      type: 'error',
      onOk() {
        // Read when the user confirms, not when the dialog opens, so that changes made in between
        // are kept.
        const latest: EtlColumn[] = form.getFieldValue('columns');
        setColumns(latest.filter(({ o_name }) => o_name !== column.o_name));
        // Without this the removed row would stay selected and keep the edit and delete buttons
        // enabled.
        setSelectedRows([]);
        message.success(t('dataGovernance.shanchuchenggong'));
      },
    });
  }

  return (
    <>
      <div className="yqt-workbook-tools">
        <Button size="small" icon={<ReloadOutlined />} loading={isReading} onClick={onRefresh}>
          {t('dataGovernance.shuaxinziduanliebiao')}
        </Button>
        <Button size="small" icon={<PlusOutlined />} onClick={() => setEdited({})}>
          {t('dataGovernance.tianjiakuozhanlie')}
        </Button>
        <Button
          size="small"
          icon={<EditOutlined />}
          disabled={!selectedRows.length}
          onClick={() => {
            const column = chosen(t('dataGovernance.zhinengbianjikuozhanlie'));
            if (column) setEdited({ column });
          }}
        >
          {t('dataGovernance.bianjikuozhanlie')}
        </Button>
        <Button size="small" danger icon={<DeleteOutlined />} disabled={!selectedRows.length} onClick={remove}>
          {t('dataGovernance.shanchukuozhanlie')}
        </Button>
      </div>
      <div className="yqt-workbook-columns">
        <DataGrid
          columns={table}
          rows={columns}
          rowKey="o_name"
          density="compact"
          isLoading={isReading}
          locale={{ emptyText: t('dataGovernance.meiyouziduan') }}
          rowSelection={{ selectedRows, onChange: setSelectedRows }}
        />
      </div>
      <ExtendedColumnDialog
        open={edited !== undefined}
        edited={edited?.column}
        columns={columns}
        onClose={() => setEdited(undefined)}
        onSave={(column) => {
          // The name from before the edit finds the entry, since the saved column may carry
          // another one.
          const before = edited?.column?.o_name;
          const latest: EtlColumn[] = form.getFieldValue('columns') ?? [];
          // An edit keeps the column's place and the fields that the dialog doesn't return: saving
          // { o_name: 'b' } over 'a' turns [a, c] into [b, c]. With no former name the column is
          // new and goes to the end.
          setColumns(
            before ? latest.map((one) => (one.o_name === before ? { ...one, ...column } : one)) : [...latest, column],
          );
        }}
      />
    </>
  );
}
