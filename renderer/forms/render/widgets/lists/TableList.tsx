import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import type { FormField } from '../../../../contracts/form';
import { useRenderContext } from '../../context';
import { FieldPlace } from '../../field/FieldPlace';
import { HiddenRows } from '../../field/HiddenRows';
import { RowCells } from '../../field/RowFields';
import { buildFieldLabel } from '../../field/texts';
import { useRowsInView } from '../../field/useRowsInView';
import { useShown } from '../../field/useShown';
import { type ListRow, type ListWidgetProps, registerWidget } from '../../registry';
import { orderedFields } from '../../schema/order';
import { flatKeyOf } from '../../schema/paths';
import { mergeField } from '../../store';
import { ListFrame, type ListSettings, RemoveButton } from './ListFrame';

export type Column = [key: string, field: FormField];

/** The columns that are shown. */
export function useColumns({ schema, rootPath }: ListWidgetProps): Column[] {
  const { engine } = useRenderContext();
  const states = useStore(engine.store, (state) => state.states);
  const prefix = `${flatKeyOf(rootPath)}[].`;
  return orderedFields(schema.items?.properties)
    .map(([key, field]): Column => [key, mergeField(field, states[prefix + key])])
    .filter(([, field]) => field.hidden !== true);
}

const NARROWEST = 80;
const USUAL = 160;
const NARROW = 44;
const ROW_HEIGHT = 41;

const columnWidth = ({ width }: FormField): number => Math.max(Number(width) || USUAL, NARROWEST);

interface RowTableProps {
  list: ListSettings;
  columns: Column[];
  /** What stands at the end of a row; without it there is no such column. */
  actions?(row: ListRow): ReactNode;
  actionsWidth?: number;
  /** The cells of a row. */
  children(row: ListRow): ReactNode;
  rows: ReturnType<typeof useRowsInView>;
}

/** A row in each line, under the titles of its columns. */
export function RowTable({ list, columns, actions, actionsWidth = NARROW, rows, children }: RowTableProps) {
  const { widgets } = useRenderContext();
  const blank = (height: number) => height > 0 && <tr aria-hidden style={{ height }} />;
  return (
    <div className={`fr-table-box ${rows.isLong ? 'fr-long' : ''}`} ref={rows.box}>
      <table
        className="fr-table"
        aria-rowcount={list.fields.length}
        style={{ minWidth: columns.reduce((sum, [, field]) => sum + columnWidth(field), NARROW + actionsWidth) }}
      >
        <colgroup>
          <col style={{ width: NARROW }} />
          {columns.map(([key, field]) => (
            <col key={key} style={{ width: columnWidth(field) }} />
          ))}
          {actions && <col style={{ width: actionsWidth }} />}
        </colgroup>
        <thead>
          <tr>
            <th aria-label="#" />
            {columns.map(([key, field]) => (
              <th
                key={key}
                className={field.required === true && !field.readOnly && !list.readOnly ? 'fr-required' : undefined}
              >
                {buildFieldLabel(field, widgets)}
              </th>
            ))}
            {actions && <td />}
          </tr>
        </thead>
        <tbody>
          {blank(rows.before)}
          {rows.rows.map((row) => (
            <tr key={row.key} ref={rows.isLong ? rows.followRow(row.key) : undefined} aria-rowindex={row.name + 1}>
              <td className="fr-row-number">{row.name + 1}</td>
              {children(row)}
              {actions && <td>{actions(row)}</td>}
            </tr>
          ))}
          {blank(rows.after)}
        </tbody>
      </table>
    </div>
  );
}

/** What is wrong in a cell shows while the pointer is over it. */
function TableList(list: ListSettings) {
  const columns = useColumns(list);
  const rows = useRowsInView(list.fields, ROW_HEIGHT);
  useShown(list.addons, ([row]) => typeof row === 'number' && rows.isLong && rows.scrollTo(row));
  const hasActions = !list.readOnly && !list.hideDelete;
  const names = columns.map(([key]) => key).join('\n');
  return (
    <ListFrame list={list}>
      <RowTable
        {...{ list, columns, rows }}
        actions={hasActions ? ({ name }) => <RemoveButton list={list} position={name} /> : undefined}
      >
        {({ name }) => (
          <FieldPlace value="cell">
            <RowCells {...list} position={name} names={names} />
          </FieldPlace>
        )}
      </RowTable>
      <HiddenRows list={list} drawn={rows.rows} />
    </ListFrame>
  );
}

registerWidget({ widget: 'tableList', component: TableList });
