/*
 * Draws the records of one form as a grid, or as a list on a phone, for working with them or for
 * picking some. The outer component makes one RecordsTable per form and puts it into context; that
 * store reads the form and its records, and the parts below subscribe to the pieces they show.
 * Records pass through three steps: they become display rows with groups, folded groups are taken
 * out, and the columns draw what is left. Clicks and page changes go back to the store, or to the
 * host's picker when there is one.
 */
import { Empty } from 'antd';
import { type CSSProperties, useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormRecord, FormSchema } from '../../../contracts/form';
import type { Id, Json } from '../../../contracts/widget';
import { onBackOnline } from '../../../shell/core/networkStatus';
import { normalizeRowHeightMode, type RowHeightMode } from '../../../shell/core/theme';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useListColumns } from '../../../shell/ui/list/useListColumns';
import { ActionCell } from '../../../shell/ui/table/ActionCell';
import { type DynamicColumn, getColumnsScrollX } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { displayValue } from '../../render/displayValue';
import { useFormPlatform } from '../../render/useFormPlatform';
import { type RecordAction, useItemPermission } from '../itemPermission';
import { type DisplayRow, keyOfRecord, type RecordRow, toDisplayRows } from '../model/displayRows';
import { fieldsOf } from '../model/fields';
import { fillCounts } from '../model/fillCounts';
import { openRows } from '../model/groups';
import { MobileRenderTable } from '../phone/MobileRenderTable';
import { RenderTableModals } from '../record/RenderTableModals';
import { type RecordsTableAiContext, useAiContext } from './aiContext';
import { columnsOf } from './columns';
import { fullTitle } from './FilterPanel';
import { RecordsTable, TableContext, type TablePicker, useRecordsTable, useTable } from './RecordsTable';
import { SelectionBar } from './SelectionBar';
import { Toolbar } from './Toolbar';
import { useNames } from './useNames';
import { useRecordActions } from './useRecordActions';
import './records.css';

export interface RenderTableProps {
  /**
   * Serves as the React key too: another form gets a new table, with no search, selection or open
   * record left from the one before.
   */
  form_id?: Id;
  /** Whether the user's rights on the form decide what he is offered; else the server alone does. */
  enablePermission?: boolean;
  /** The portal entry through which the records are seen: the user's rights on that count instead. */
  entry?: Id;
  /** What the user is offered with no form. */
  withheld?: readonly RecordAction[];
  /** Sort rules and filters are remembered for each of these. */
  sortScope?: string;
  /**
   * Read once, on mounting; after that the density is the user's.
   */
  defaultRowHeightMode?: string;
  /** "reference" when these are the records that point at another one. */
  actionMode?: 'reference';
  /**
   * Compared by identity: a new array makes the table read its page again, so a host should keep
   * the same array between renders while the records are the same.
   */
  externalData?: readonly FormRecord[];
  /**
   * Awaited after records were changed here. The table shows the outcome only when the host then
   * hands down another array.
   */
  onRefresh?(): unknown;
  /** What a new record begins with, and which of its fields stay so. */
  createInitialValues?: Json;
  createLockedFields?: readonly string[];
  style?: CSSProperties;
  /**
   * With a picker a click chooses a record in place of opening it, and row actions, dialogs, the
   * selection bar and remembered filters are left out.
   */
  picker?: TablePicker;
  /**
   * Not called while records are being picked.
   */
  onAiContextChange?(context: RecordsTableAiContext): void;
  /** Offered only where the host can show an assistant. */
  onOpenAiAssistant?(intent: 'fill' | 'audit'): void;
}

/** The records of a form, to be searched, sorted, opened, entered, approved, or chosen. */
export function RenderTable(props: RenderTableProps) {
  const { form_id, sortScope, externalData, onRefresh, picker, enablePermission = false } = props;
  const isPhone = useFormPlatform({}) === 'mobile';
  return (
    <Table
      key={form_id}
      {...props}
      isPhone={isPhone}
      enablePermission={enablePermission}
      options={{ formId: form_id, sortScope, externalData, onRefresh, isPicker: Boolean(picker), isList: isPhone }}
    />
  );
}

interface TableProps extends RenderTableProps {
  isPhone: boolean;
  /**
   * Taken from the constructor, as the type of its options isn't exported.
   */
  options: ConstructorParameters<typeof RecordsTable>[0];
}

function Table({ options, ...props }: TableProps) {
  // The initializer runs once per mount, so the store outlives every later render. Changed options
  // reach it through follow below.
  const [table] = useState(() => new RecordsTable(options));
  // Leaving aborts the read under way, so a late answer can't write into a table that nobody sees.
  useEffect(() => {
    void table.start();
    return () => table.end();
  }, [table]);
  // Reads the whole form again if it never arrived, else only the records.
  useEffect(() => onBackOnline(() => void table.readAgain()), [table]);
  // Has no dependencies on purpose: the options are a new object on each render. Most runs merely
  // store them, since follow reads again only when the layout or the array of given records
  // differs. It stands after start, and does no reading until the form is there.
  useEffect(() => table.follow(options));
  return (
    <TableContext value={table}>
      <Records {...props} />
    </TableContext>
  );
}

/**
 * Chooses between failure, an empty form, loading and the grid. All hooks stand before the early
 * returns, as React needs the same ones on each render.
 */
function Records(props: Omit<TableProps, 'options'>) {
  const { form_id, enablePermission, withheld, picker, actionMode, style, isPhone } = props;
  const { t } = useTranslation(['pages/formRecords', 'common']);
  const table = useRecordsTable();
  const schema = useTable((state) => state.schema);
  const hasFailed = useTable((state) => state.hasFailed);
  const rights = useItemPermission(props.entry, { enabled: enablePermission, formId: form_id });
  // What the host withholds stays withheld, whatever the rights say.
  const can: typeof rights.can = (action) => !withheld?.includes(action) && rights.can(action);
  useAiContext(picker ? undefined : props.onAiContextChange, can);
  const [density, setDensity] = useState(() => normalizeRowHeightMode(props.defaultRowHeightMode));

  // Only for a form that never came. If a later page fails, the schema is still there and the grid
  // offers its own retry.
  if (!schema && hasFailed) return <LoadFailed title={t('loadFailed')} onRetry={() => table.start()} />;
  // Asks the schema and not the store's fields, because those include the system fields and would
  // hardly ever be empty.
  if (schema && !fieldsOf(schema).length) return <Empty description={t('preview.empty')} />;
  const shown = { ...props, can, density, onDensity: setDensity };
  return (
    <section className="yqt-records" style={style} data-reference={actionMode || undefined}>
      {schema ? (
        <RecordsGrid {...shown} schema={schema} isPhone={isPhone} />
      ) : (
        <DynamicTable columns={[]} dataSource={[]} loading />
      )}
      {!picker && <RenderTableModals {...props} can={can} isPhone={isPhone} />}
    </section>
  );
}

interface GridProps extends Omit<TableProps, 'options'> {
  schema: FormSchema;
  can: ReturnType<typeof useItemPermission>['can'];
  density: RowHeightMode;
  onDensity(density: RowHeightMode): void;
}

/**
 * One shared array, so that the phone list gets the same prop on each render when nothing is
 * picked.
 */
const NO_RECORDS: FormRecord[] = [];

function RecordsGrid(props: GridProps) {
  const { form_id, schema, picker, actionMode, can, density, isPhone } = props;
  const { t } = useTranslation(['pages/formRecords', 'common']);
  const table = useRecordsTable();
  const names = useNames();
  const fields = useTable((state) => state.fields);
  const records = useTable((state) => state.records);
  const filter = useTable((state) => state.filterState);
  const groups = useTable((state) => state.groups);
  const folded = useTable((state) => state.folded);
  const pagination = useTable((state) => state.pagination);
  const isLoading = useTable((state) => state.isLoading);
  const hasFailed = useTable((state) => state.hasFailed);
  const isRefused = useTable((state) => state.isRefused);
  const chosen = useTable((state) => state.selected);
  const actions = useRecordActions();

  // A record may take several rows, so what follows counts in rows, not records. This step knows
  // nothing of folding, and folding a group therefore doesn't build the rows anew.
  const rows = useMemo(
    () =>
      toDisplayRows(records, {
        ...{ schema, fields, filter, groups },
        labelOf: (field, value) => displayValue(field.field, value, names).text,
      }),
    [records, schema, fields, filter, groups, names],
  );
  // Counted before folding, so a closed group doesn't change the numbers in the filter panel.
  const counts = useMemo(() => fillCounts(rows, fields), [rows, fields]);
  const shownRows = useMemo(() => openRows(rows, folded), [rows, folded]);

  // The choice of columns goes by the fields alone: what a group's row covers depends on the choice.
  const plain = useMemo(
    () => columnsOf({ fields, names, folded, onFold: () => {}, count: 1 }),
    [fields, names, folded],
  );
  // The choice is kept per form, so tables of the same form share it.
  const { visibleColumns, columnWidths, keepWidths, chooser } = useListColumns({
    columns: plain,
    storageKey: `form-records-columns-${form_id}`,
  });
  // A string compares by content: the paths "name" and "age" give "name\nage" each time, and the
  // columns below are kept even if the chooser hands out a new array.
  const visible = chooser.value.join('\n');
  // An empty list also drops the whole action column further down.
  const rowActions = useMemo((): TableAction<RecordRow>[] => {
    if (picker) return [];
    const { canUseSimpleApproval, approve, edit, remove } = actions;
    return [
      {
        key: 'edit',
        label: t('common:bianji'),
        hidden: () => !can('edit'),
        onClick: ({ record }) => edit(record),
      },
      {
        key: 'approve',
        label: t('approval.approve'),
        // Each of the two approval actions is hidden only in the state it would lead to, so a
        // record with neither status offers both.
        hidden: ({ record }) => !canUseSimpleApproval || record.approval_status === 'audited',
        onClick: ({ record }) => approve(record, 'approve'),
      },
      {
        key: 'unapprove',
        label: t('approval.unapprove'),
        hidden: ({ record }) => !canUseSimpleApproval || record.approval_status === 'unaudited',
        onClick: ({ record }) => approve(record, 'unapprove'),
      },
      {
        key: 'delete',
        label: t('common:shanchu'),
        danger: true,
        hidden: () => !can('delete'),
        onClick: ({ record }) => remove([record]),
      },
    ];
  }, [picker, actions, can, t, table]);

  const columns = useMemo(() => {
    const keys = new Set(visible.split('\n'));
    const own = fields.filter(({ path }) => keys.has(path));
    // The action column counts as well: five chosen fields and the actions make 6. A group's row
    // is laid out by this number, so it must agree with the columns returned.
    const count = own.length + (rowActions.length ? 1 : 0);
    const shown = columnsOf({ fields: own, names, folded, onFold: (key) => table.fold(key), count });
    if (!rowActions.length) return shown;
    const option: DynamicColumn<DisplayRow> = {
      key: 'option',
      title: t('common:caozuo'),
      width: 156, // for "Edit", "Unapprove" and the rest
      fixed: 'right',
      // In a group's row this cell gives up its place to the group's title. Otherwise it stretches
      // over the record: with span 3 it covers three rows, and the following ones, with span 0,
      // draw no cell.
      onCell: (row) => (row.group ? { colSpan: 0 } : { rowSpan: row.span }),
      render: (_value, row, index) =>
        !row.group && <ActionCell actions={rowActions} record={row} index={index} moreLabel={t('common:gengduo')} />,
    };
    return [...shown, option];
  }, [visible, fields, names, folded, table, rowActions, t]);

  const selected = picker ? picker.selected : chosen;
  const selection = useMemo(() => {
    // Both can be passed on bare; select is an arrow function held by the table and keeps its
    // this.
    const onChange = picker ? picker.onChange : table.select;
    return {
      selectedRows: selected.map((record): DisplayRow => ({ ...NO_ROW, key: keyOfRecord(record), record })),
      // Group rows hold no record and are left out, so neither the host nor the store ever gets
      // one.
      onChange(next: DisplayRow[]) {
        onChange(next.flatMap((row) => (row.group ? [] : [row.record])));
      },
      isSingle: picker?.mode === 'single',
      // Only the first row of a record has a span above 0. Without this check a record over three
      // rows could be chosen three times.
      isSelectable: (row: DisplayRow) => !row.group && row.span > 0,
      onCell: (row: DisplayRow) => ({ rowSpan: row.group ? 1 : row.span }),
    };
  }, [picker, selected, table]);

  // A click on any row of a record stands for the record; one on a group's row does nothing here.
  function openRow(row: DisplayRow): void {
    if (row.group) return;
    if (!picker) {
      table.openDetail(row.record);
      return;
    }
    // Compared by key, since a record read again is another object. With A and B picked, a click
    // on B leaves [A], shorter than before, so B was chosen and goes; a click on C leaves both,
    // and C is added at the end. In single mode a second click empties the choice.
    const id = keyOfRecord(row.record);
    const others = picker.selected.filter((record) => keyOfRecord(record) !== id);
    const isChosen = others.length < picker.selected.length;
    if (picker.mode === 'single') picker.onChange(isChosen ? [] : [row.record]);
    else picker.onChange(isChosen ? others : [...others, row.record]);
  }

  // The chooser shows the full way to a field, so that two fields with the same title in different
  // groups can be told apart. Columns without a field keep their own label.
  const byPath = new Map(fields.map((field) => [field.path, fullTitle(field)]));
  const options = chooser.options.map((option) => ({ ...option, label: byPath.get(option.value) ?? option.label }));
  const toolbar = <Toolbar {...props} counts={counts} chooser={{ ...chooser, options }} />;
  // Paging differs here: the store appends further pages on a phone, so this list gets no
  // pagination. Rows are chosen only for a picker.
  if (isPhone) {
    return (
      <>
        {toolbar}
        <MobileRenderTable
          rows={shownRows}
          fields={fields.filter(({ path }) => chooser.value.includes(path))}
          selected={picker?.selected ?? NO_RECORDS}
          onOpen={openRow}
        />
      </>
    );
  }
  return (
    <>
      {toolbar}
      <DynamicTable<DisplayRow>
        columns={columns}
        dataSource={shownRows}
        rowKey="key"
        loading={isLoading}
        onRetry={hasFailed ? () => table.search() : undefined}
        density={density}
        subject={`${JSON.stringify(filter)} ${groups.length}`}
        onRowClick={openRow}
        rowSelection={actionMode ? undefined : selection}
        tableScrollX={getColumnsScrollX({ columns: visibleColumns, extraScrollWidth: 180 })}
        enableColumnResize
        columnWidths={columnWidths}
        onColumnWidthsChange={keepWidths}
        pagination={{ ...pagination, onChange: (page, size) => void table.changePage(page, size) }}
        tableProps={{
          // A group's row and a record of several rows are marked for styling. Span 1 is a plain
          // record; anything else, such as 3 or the 0 of its following rows, is part of a taller
          // one.
          rowClassName: (row) => (row.group ? 'yqt-records-group-row' : row.span === 1 ? '' : 'yqt-records-item'),
          ...(isRefused && { locale: { emptyText: t('refused') } }),
        }}
      />
      {!picker && !actionMode && <SelectionBar can={can} />}
    </>
  );
}

/** A selection holds records of other pages too, which have no rows here. */
const NO_ROW = { values: {}, span: 1, slots: {} } satisfies Omit<RecordRow, 'key' | 'record'>;
