/*
 * Lays the rows of a list out as a table, and supplies the table and its columns to DrawerList
 * too. Columns are read from the form's state, as a column is there while some row shows its
 * field. The caller works out which rows are in view and passes them to RowTable, so that
 * scrolling, the drawn rows and HiddenRows go by the same result.
 */
import { type ReactNode, useMemo } from 'react';
import { useStore } from 'zustand';
import type { FormField } from '../../../../contracts/form';
import { useRenderContext } from '../../context';
import { FieldPlace } from '../../field/FieldPlace';
import { createFieldReader } from '../../field/fieldReader';
import { HiddenRows } from '../../field/HiddenRows';
import { RowCells } from '../../field/RowFields';
import { buildFieldLabel } from '../../field/texts';
import { useRowsInView } from '../../field/useRowsInView';
import { useShown } from '../../field/useShown';
import { isHidden } from '../../isHidden';
import { type ListRow, type ListWidgetProps, registerWidget } from '../../registry';
import { orderedFields } from '../../schema/order';
import { type DataPath, flatKeyOf, readPath } from '../../schema/paths';
import type { FormState } from '../../store';
import { ListFrame, type ListSettings, RemoveButton } from './ListFrame';

export type Column = [key: string, field: FormField];

/** The columns that at least one row shows, with the titles and settings that they have in the first. */
function createColumnsReader(row: FormField | undefined, list: DataPath): (state: FormState) => Column[] {
  // Builds one reader per column, in the order of the fields. It looks at row 0, whose title and
  // settings stand for the whole column.
  const columns = orderedFields(row?.properties).map(([name, field]) => {
    const key = `${flatKeyOf(list)}[].${name}`;
    return { name, field, key, read: createFieldReader(field, key, [...list, 0, name]) };
  });
  // The last answer is kept and returned again while nothing differs. A new array at each call
  // would look to useStore like a change of the columns.
  let answer: Column[] = [];
  return (state) => {
    const rows = readPath(state.values, list);
    const count = Array.isArray(rows) ? rows.length : 0;
    const shown = columns.flatMap(({ name, field, key, read }): Column[] => {
      const first = read(state).field;
      let place = 0;
      // Stops at the first row that shows the field. With three rows of which two hide it, place
      // ends at 2 and the column stays; if all hide it, place reaches 3 and the column goes. An
      // empty list goes by whether the field is hidden as read for row 0.
      while (place < count && isHidden(state, field, key, [...list, place, name])) place++;
      return (count > 0 ? place < count : !first.hidden) ? [[name, first]] : [];
    });
    const isSame = ([name, field]: Column, at: number) => name === answer[at]?.[0] && field === answer[at][1];
    // The lengths must be compared too: when the last column goes, those left all match the old
    // answer.
    if (shown.length !== answer.length || !shown.every(isSame)) answer = shown;
    return answer;
  };
}

export function useColumns({ schema, rootPath }: ListWidgetProps): Column[] {
  const { engine } = useRenderContext();
  // The reader carries its last answer, so it has to live across renders. A new schema or path
  // starts a new one.
  const read = useMemo(() => createColumnsReader(schema.items, rootPath), [schema.items, rootPath]);
  return useStore(engine.store, read);
}

const NARROWEST = 80;
const USUAL = 160;
const NARROW = 44;
/**
 * Handed to useRowsInView as the height of a row.
 */
const ROW_HEIGHT = 41;

/**
 * A width that is missing, zero or no number becomes 160, and a smaller one than 80 is raised:
 * "50" gives 80, "auto" gives 160.
 */
const columnWidth = ({ width }: FormField): number => Math.max(Number(width) || USUAL, NARROWEST);

interface RowTableProps {
  list: ListSettings;
  columns: Column[];
  /** What stands at the end of a row; without it there is no such column. */
  actions?(row: ListRow): ReactNode;
  actionsWidth?: number;
  /** The cells of a row. */
  children(row: ListRow): ReactNode;
  /**
   * Comes from the caller, which needs the same result for scrolling and for HiddenRows.
   */
  rows: ReturnType<typeof useRowsInView>;
}

/** A row in each line, under the titles of its columns. */
export function RowTable({ list, columns, actions, actionsWidth = NARROW, rows, children }: RowTableProps) {
  const { widgets } = useRenderContext();
  // An empty line as high as the rows left out above or below; without height there is no line.
  const blank = (height: number) => height > 0 && <tr aria-hidden style={{ height }} />;
  // The columns keep their widths and the box scrolls when it is narrower than their sum: two
  // usual columns with the usual actions need 44 + 44 + 160 + 160 = 408. As lines may be left out,
  // the aria attributes give the full count and the true place of each row.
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
                title={typeof field.title === 'string' ? field.title : undefined}
                className={field.required === true && !field.readOnly && !list.readOnly ? 'fr-required' : undefined}
              >
                {buildFieldLabel(field, widgets, 'row')}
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
  // Joined into one text, which stays equal between renders as long as the columns and their order
  // do; an array would be a new object each time.
  const names = columns.map(([key]) => key).join('\n');
  // FieldPlace tells the fields inside that they stand in a cell.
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
