/*
 * Draws one control or table for each child of the schema, all of them over one shared value. That
 * value is a flat array of entries, and each part finds its own by key. An edit goes through
 * `setEntry`, which replaces the entry of the part or appends it, and the whole array then goes to
 * `onChange`. Nothing is held locally, so what is shown is what the form holds.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useTranslation } from 'react-i18next';
import type { FieldSchema } from '../../../../contracts/flow';
import type { FieldProps } from '../../form/types';
import { ReferenceText } from '../../references/ReferenceText';
import { cellOf, itemOf, rowsOf, setCell, setEntry } from './tables';

/** The data of a document: single items, and tables with rows. */
export function DataTableField({ value, onChange, schema, disabled }: FieldProps) {
  // The key of a part finds its entry and also serves as the React key, so it has to be unique
  // among these children.
  const parts = schema.children ?? [];
  return (
    <div className="yqt-flow-fields">
      {parts.map((part) =>
        part.type === 'list' ? (
          <RowsTable key={part.key} {...{ value, onChange, disabled, part }} />
        ) : (
          <div key={part.key}>
            <div className="yqt-flow-field-label">{part.label || part.key}</div>
            <ReferenceText
              value={itemOf(value, part.key)?.value}
              label={part.label || part.key}
              disabled={disabled}
              onChange={(next) => onChange(setEntry(value, part, { value: next }))}
            />
          </div>
        ),
      )}
    </div>
  );
}

/**
 * Gets the value of the whole field and not just its own rows, since a change has to hand back the
 * other parts too.
 */
function RowsTable({ value, onChange, disabled, part }: Omit<FieldProps, 'schema' | 'path'> & { part: FieldSchema }) {
  const { t } = useTranslation('pages/flowForm');
  const columns = part.children ?? [];
  // With no entries at all this is one blank row that is not stored yet; typing in it stores it.
  // Removing the last row leaves an entry with `children: []`, so the blank row doesn't return.
  const rows = rowsOf(value, part);
  // Takes all rows of the table, not a single one. Typing `x` under column `b` of a blank first
  // row makes the row `[{ key: 'b', value: 'x' }]`, and this stores it at place 0. Cells are found
  // by key, so their order in a row doesn't matter.
  const change = (children: typeof rows) => onChange(setEntry(value, part, { children }));
  // Rows have no id, so their place is their key: after a removal, React reuses the elements of
  // each row for the one that moves up.
  return (
    <div>
      <div className="yqt-flow-field-label">{part.label || part.key}</div>
      <table className="yqt-flow-table">
        <thead>
          <tr>
            {columns.map(({ key, label }) => (
              <th key={key}>{label || key}</th>
            ))}
            <th />
          </tr>
        </thead>
        <tbody>
          {rows.map((row, place) => (
            <tr key={place}>
              {columns.map(({ key, label }) => (
                <td key={key}>
                  <ReferenceText
                    value={cellOf(row, key)?.value}
                    label={`${label || key} ${place + 1}`}
                    disabled={disabled}
                    onChange={(next) => change(rows.with(place, setCell(row, key, next)))}
                  />
                </td>
              ))}
              <td>
                <Button
                  type="text"
                  icon={<DeleteOutlined />}
                  aria-label={t('removePair', { number: place + 1 })}
                  disabled={disabled}
                  onClick={() => change(rows.filter((_, index) => index !== place))}
                />
              </td>
            </tr>
          ))}
        </tbody>
      </table>
      <Button
        type="dashed"
        size="small"
        icon={<PlusOutlined />}
        disabled={disabled}
        onClick={() => change([...rows, []])}
      >
        {t('addPair')}
      </Button>
    </div>
  );
}
