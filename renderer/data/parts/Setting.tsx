import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { type ReactNode, useId } from 'react';
import { useTranslation } from 'react-i18next';
import './setting.css';

interface SettingProps {
  label: ReactNode;
  /** What it means, in small letters. */
  note?: ReactNode;
  /** One control takes the id, by which the label belongs to it; several stand in a group. */
  children: ReactNode | ((id: string) => ReactNode);
}

/** A control of a settings panel, under its name. */
export function Setting({ label, note, children }: SettingProps) {
  const id = useId();
  const isOne = typeof children === 'function';
  return (
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: a group where it has a role
    <div className="yqt-setting" role={isOne ? undefined : 'group'} aria-labelledby={isOne ? undefined : id}>
      {isOne ? <label htmlFor={id}>{label}</label> : <span id={id}>{label}</span>}
      {isOne ? children(id) : children}
      {note && <small>{note}</small>}
    </div>
  );
}

interface RowListProps<Row> {
  rows: readonly Row[];
  onChange(rows: Row[]): void;
  /** What "add" puts at the end; absent when there can't be more. */
  newRow?(): Row;
  addText: ReactNode;
  children(row: Row, change: (part: Partial<Row>) => void, place: number): ReactNode;
}

/** A list of small records, a line each. */
export function RowList<Row extends object>({ rows, onChange, newRow, addText, children }: RowListProps<Row>) {
  const { t } = useTranslation('common');
  return (
    <div className="yqt-setting-rows">
      {rows.map((row, place) => (
        <div key={place}>
          {children(row, (part) => onChange(rows.with(place, { ...row, ...part })), place)}
          <Button
            type="text"
            icon={<DeleteOutlined />}
            aria-label={t('shanchu')}
            title={t('shanchu')}
            onClick={() => onChange(rows.toSpliced(place, 1))}
          />
        </div>
      ))}
      {newRow && (
        <Button type="dashed" size="small" icon={<PlusOutlined />} onClick={() => onChange([...rows, newRow()])}>
          {addText}
        </Button>
      )}
    </div>
  );
}
