/*
 * Shows a sheet's rows with its parameters, counts, sorting, paging and a dialog for the number of
 * rows to load. `usePreview` holds the state and does the loading; the components here draw what
 * it returns and hand the user's input back to it. The table is controlled: a click on a heading
 * or a page reaches the hook's setters, and the new order or page comes back through its result.
 * The parameter form works the same way, with separate calls for typing, applying and resetting.
 */
import { SettingOutlined } from '@ant-design/icons';
import { Alert, Button, Input, Select } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { DataAssetTable, SheetParam } from '../../../contracts/data';
import { FieldType } from '../../../contracts/widget';
import { useBasicModal } from '../../../shell/ui/dialog/useBasicModal';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { formatTime } from '../../../shell/ui/list/formatTime';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import { paramsKey } from './parameters';
import { cellOf, cellText, type PreviewRow } from './previewTable';
import { usePreview } from './usePreview';
import './preview.css';

interface SheetPreviewProps {
  sheet: DataAssetTable;
  /** True when rows show, false when there is nothing that could be loaded. */
  onDataLoaded?(hasData: boolean): void;
}

/** The first rows of a data sheet, with its parameters. */
export function SheetPreview(props: SheetPreviewProps) {
  const { id, params = [] } = props.sheet;
  // Another id or changed parameter definitions mount a new `Preview`, so its state starts afresh.
  // A new `sheet` object with the same id and equal parameters keeps the values, page and order.
  return <Preview key={`${id} ${paramsKey(params)}`} {...props} />;
}

/** A row with its place on the page, by which the table knows it. */
interface PlacedRow {
  place: number;
  row: PreviewRow;
}

function Preview({ sheet, onDataLoaded }: SheetPreviewProps) {
  const { t } = useTranslation(['pages/dataApplication', 'common']);
  const preview = usePreview({ sheet, onDataLoaded });
  // An undefined `totalCount` hides both the count and the note on sorting. That note appears when
  // an order is set and the preview holds only a part: with `paging.total` 1000 of `totalCount`
  // 5000 it shows, with 45 of 45 it doesn't.
  const { columns, pageRows, paging, setPaging, sorting, setSorting, loading, failure, updateTime } = preview;
  const { params = [] } = sheet;

  // The position makes keys unique even if two columns share theirs: a third column with key `a`
  // becomes `2 a`. The sorting is held by the same position, so `sortOrder` marks one column at
  // most.
  const tableColumns = useMemo(
    () =>
      columns.map(
        (column, position): DynamicColumn<PlacedRow> => ({
          key: `${position} ${column.key}`,
          title: column.title,
          width: column.data_type === FieldType.date ? 160 : 120, // a day with its time stays whole
          sorter: true,
          sortOrder: sorting?.position === position ? sorting.order : null,
          render: (_value, { row }) => cellText(cellOf(row, column, position), column),
        }),
      ),
    [columns, sorting],
  );
  // `place` starts at 0 on each page and is unique only within it, which is enough because the
  // table gets one page of rows at a time.
  const rows = useMemo(() => pageRows.map((row, place) => ({ place, row })), [pageRows]);

  // The form's value is passed on as unknown, just as it was entered.
  const countDialog = useBasicModal({ onOk: ({ rows: text }: { rows?: unknown }) => preview.changePreviewRows(text) });
  return (
    <div className="yqt-preview">
      {params.length > 0 && (
        <Parameters
          params={params}
          values={preview.values}
          onChange={preview.setValues}
          onApply={preview.apply}
          onReset={preview.reset}
        />
      )}
      <header>
        {preview.totalCount !== undefined && (
          <span>{t('preview.count', { shown: paging.total, total: preview.totalCount })}</span>
        )}
        {sorting && preview.totalCount !== undefined && preview.totalCount > paging.total && (
          <span>{t('preview.sortedPart', { shown: paging.total })}</span>
        )}
        {updateTime && <span>{t('preview.updateTime', { time: formatTime(updateTime) })}</span>}
        <Button type="text" size="small" icon={<SettingOutlined />} onClick={countDialog.show}>
          {t('xinashitiaoshushezhi')}
        </Button>
      </header>
      {failure && <Alert type="error" showIcon title={failure} />}
      <DynamicTable<PlacedRow>
        rowKey="place"
        columns={tableColumns}
        dataSource={rows}
        loading={loading}
        onRetry={failure ? preview.retry : undefined}
        enableColumnResize
        pagination={{
          ...paging,
          // Another page size leads back to the first page: from page 5 with 20 rows, choosing 50
          // gives page 1. The former size is read inside the updater, so it is the current one.
          onChange: (current, pageSize) =>
            setPaging((shown) => ({ current: pageSize === shown.pageSize ? current : 1, pageSize })),
        }}
        onChange={(_paging, _filters, [sorter]) => {
          // Finds the column again by the key built above. A missing sorter or an unknown key
          // gives -1, which clears the order just as a sorter without `order` does.
          const position = tableColumns.findIndex(({ key }) => key === sorter?.columnKey);
          setSorting(sorter?.order && position >= 0 ? { position, order: sorter.order } : undefined);
        }}
      />
      <FormModal<{ rows?: unknown }>
        title={t('xinashitiaoshushezhi')}
        width={400}
        fields={[
          {
            name: 'rows',
            label: t('xianshitiaoshu'),
            type: 'inputNumber',
            placeholder: t('qingshuruxianshitiaoshu'),
            extraProps: { min: 1, max: 10_000, precision: 0 },
          },
        ]}
        formData={{ rows: preview.previewRows }}
        {...countDialog.modalProps}
      />
    </div>
  );
}

interface ParametersProps {
  params: readonly SheetParam[];
  values: Record<string, string>;
  onChange(values: Record<string, string>): void;
  onApply(): void;
  onReset(): void;
}

/**
 * Holds no state of its own; the texts shown come from `values`.
 */
function Parameters({ params, values, onChange, onApply, onReset }: ParametersProps) {
  const { t } = useTranslation('pages/dataApplication');
  return (
    <form
      onSubmit={(event) => {
        // Without this the browser would submit the form and load the page anew. Enter in a text
        // field arrives here as well as the button.
        event.preventDefault();
        onApply();
      }}
    >
      {params.map(({ key, name, note, required, value_type }) => {
        // Values are kept by name, not by `key`, and the whole record is handed over with the
        // other values unchanged.
        const set = (value: string) => onChange({ ...values, [name]: value });
        // A list is held as one text: the tags `a` and `b` become `a,b` and are split again for
        // display. Empty text has to be caught first, since splitting it would give one empty tag.
        const value = values[name] ?? '';
        return (
          <span key={key} title={note || undefined} data-required={required || undefined}>
            {name}
            {value_type === 2 ? (
              <Select
                mode="tags"
                aria-label={name}
                open={false}
                suffix={null}
                tokenSeparators={[',', '，']}
                maxTagCount="responsive"
                value={value ? value.split(',') : []}
                onChange={(list: string[]) => set(list.join())}
              />
            ) : (
              <Input aria-label={name} value={value} onChange={({ target }) => set(target.value)} />
            )}
          </span>
        );
      })}
      <Button type="primary" htmlType="submit">
        {t('preview.apply')}
      </Button>
      <Button onClick={onReset}>{t('preview.reset')}</Button>
    </form>
  );
}
