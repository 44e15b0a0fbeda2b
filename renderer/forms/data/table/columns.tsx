/*
 * Builds the table's columns from the form's fields and decides what each cell shows. Columns are
 * nested under the titles of their groups, and their cell functions tell two kinds of row apart: a
 * group's row becomes one fold button across the table, while a record's row gets its content from
 * cellOf. That picks a component by the field's kind and otherwise falls back to the text of
 * displayValue.
 */
import { CaretDownOutlined, CaretRightOutlined } from '@ant-design/icons';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormRecord } from '../../../contracts/form';
import { i18n } from '../../../shell/core/translations';
import { AttachmentCell } from '../../../shell/ui/files/AttachmentCell';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { StatusTag } from '../../../shell/ui/list/StatusTag';
import { RichTextCell } from '../../../shell/ui/richText/RichText';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { displayValue } from '../../render/displayValue';
import type { DisplayNames } from '../../render/registry';
import { cellSpan, cellValue, type DisplayRow, fieldOf, type GroupRow, type RecordRow } from '../model/displayRows';
import { APPROVAL_STATES, type RecordField } from '../model/fields';

/**
 * Keys are widget names in lower case, as widthOf lowers the name before looking it up. A widget
 * not listed here gets 160.
 */
const WIDTHS: Readonly<Record<string, number>> = {
  inputnumber: 130,
  number: 130,
  switch: 120,
  checkbox: 120,
  color: 120,
  date: 140,
  time: 120,
  daterange: 220,
  timerange: 180,
  textarea: 240,
  richtext: 240,
  upload: 180,
  imageupload: 180,
  linkedformpicker: 200,
};

const SYSTEM_WIDTHS: Readonly<Record<string, number>> = {
  approval_status_label: 120,
  create_time: 180,
  update_time: 180,
};

const widthOf = ({ path, widget, field, isSystem }: RecordField): number => {
  // System fields are looked up by path, not by widget. For the others the format comes first: a
  // "date" widget with the format "dateTime" gets 180 instead of 140.
  if (isSystem) return SYSTEM_WIDTHS[path] ?? 120;
  return field.format === 'dateTime' ? 180 : (WIDTHS[widget.toLowerCase()] ?? 160);
};

export const approvalTone = (status: unknown): string =>
  status === 'audited' ? 'success' : status === 'auditing' ? 'warning' : 'neutral';

/** The server's own words are Chinese. */
export function approvalText({ approval_status: status, approval_status_label: label }: FormRecord): string {
  // A known status is translated. Any other shows the label that came with the record, and an
  // empty or absent label becomes the text for no approval.
  if (typeof status === 'string' && status in APPROVAL_STATES)
    return i18n.t(`pages/formRecords:system.${status as keyof typeof APPROVAL_STATES}`);
  return String(label || i18n.t('pages/formRecords:approval.none'));
}

/** What a record shows of a field. */
export function cellOf(row: RecordRow, field: RecordField, names: DisplayNames): ReactNode {
  const value = cellValue(row, field);
  if (field.isSystem && field.path === 'approval_status_label') {
    return <StatusTag type={approvalTone(row.record.approval_status)}>{approvalText(row.record)}</StatusTag>;
  }
  if (field.isSystem && field.dataType === 'date') return formatTime(String(value ?? ''));
  const widget = field.widget.toLowerCase();
  // "imageupload" contains "upload" as well, so both kinds arrive here and the inner test chooses
  // between image and attachment.
  if (widget.includes('upload')) {
    return <AttachmentCell value={value} mode={widget.includes('imageupload') ? 'image' : 'attachment'} />;
  }
  if (widget === 'richtext') return value ? <RichTextCell value={value} /> : null;
  return displayValue(fieldOf(row, field).field, value, names).text;
}

interface ColumnsOptions {
  fields: readonly RecordField[];
  names: DisplayNames;
  folded: ReadonlySet<string>;
  onFold(key: string): void;
  /** How many columns a group's row covers. */
  count: number;
}

/** A column for each field, under the titles of its groups. */
export function columnsOf({ fields, names, folded, onFold, count }: ColumnsOptions): DynamicColumn<DisplayRow>[] {
  const columns: DynamicColumn<DisplayRow>[] = [];
  for (const [place, field] of fields.entries()) {
    // Each field starts at the top again and goes down one level per group, opening groups as
    // needed.
    let level = columns;
    for (const { key, title } of field.groups) {
      // Only the last column of a level is compared, so neighbours share a title and the order of
      // fields is kept. Fields in groups A, A, none, A give a title A over two columns, a plain
      // column, and a second A over one. Testing for children keeps a field's column with the same
      // key from being taken for a group.
      const last = level.at(-1);
      const isSame = last?.key === key && last.children;
      const group = isSame ? last : { key, title, children: [] };
      if (!isSame) level.push(group);
      level = group.children!;
    }
    level.push({
      key: field.path,
      title: field.title,
      width: widthOf(field),
      align: /number/i.test(field.widget) ? 'right' : undefined,
      onCell(row) {
        // With a count of 5 the first column's cell spans all five, and the others get a span of
        // 0, which draws no cell.
        if (row.group) return { colSpan: place === 0 ? count : 0, className: 'yqt-records-group' };
        return { rowSpan: cellSpan(row, field) };
      },
      render(_value, row) {
        // The open state is fixed when the columns are built, so they must be built anew whenever
        // the folded set changes.
        if (row.group) return place === 0 && <GroupCell row={row} isOpen={!folded.has(row.key)} onFold={onFold} />;
        return cellOf(row, field, names);
      },
    });
  }
  return columns;
}

function GroupCell({ row, isOpen, onFold }: { row: GroupRow; isOpen: boolean; onFold(key: string): void }) {
  const { t } = useTranslation('pages/formRecords');
  // The level sets the indent, 0 for the outer groups and 20 for those inside them.
  const { level, label, count } = row.group;
  return (
    <button
      type="button"
      className="yqt-records-fold"
      aria-expanded={isOpen}
      style={{ marginInlineStart: level * 20 }}
      onClick={() => onFold(row.key)}
    >
      {isOpen ? <CaretDownOutlined /> : <CaretRightOutlined />}
      {label}（{t('onThisPage', { count })}）
    </button>
  );
}
