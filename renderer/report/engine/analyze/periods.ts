import { holdsCell } from '../../../kernel/cells/addresses';
import { sheetsIn } from '../../../kernel/cells/references';
import { readColumnDate } from '../../../kernel/dates';
import { PeriodDates, periodField, recordField, type ShownColumn } from '../data/periods';
import type { DataStore } from '../data/store';
import type { SheetModel, TemplateCell } from '../read/model';
import { rangeToRect } from '../read/validate';
import type { AnalysisGroup } from './groups';

function patternOf({ styleRef = -1 }: TemplateCell, { styles }: SheetModel): string | undefined {
  const format = styles[styleRef]?.format;
  const date = typeof format === 'object' ? format.date : undefined;
  return typeof date === 'object' ? date.value : date;
}

/** Lets the dates of a group be grouped by what they show. Lists show each record, and stay as they are. */
export function groupByPeriods({ range, noAggregate, children = [] }: AnalysisGroup, model: SheetModel): void {
  for (const child of children) groupByPeriods(child, model);
  if (!range || noAggregate) return;
  const own = rangeToRect(range);
  const inner = children.flatMap((child) => (child.range ? rangeToRect(child.range) : []));
  const cells = model.rows
    .flatMap(({ index, cells: row }) =>
      row.filter(({ col }) => holdsCell(own, index, col)).map((cell) => ({ index, cell })),
    )
    .filter(({ index, cell: { col } }) => !inner.some((area) => holdsCell(area, index, col)));
  if (cells.some(({ cell }) => cell.binding?.role === 'detail')) return;
  for (const { cell } of cells) {
    const { binding } = cell;
    const pattern = binding?.role === 'dimension' ? patternOf(cell, model) : undefined;
    const field = pattern && periodField(binding!.field, pattern);
    if (field) cell.binding = { ...binding!, field };
  }
}

interface OpenedSheet {
  model: SheetModel;
  store: DataStore;
}

/** What the cells of a sheet show of its datasets, but for totals. */
const shownColumns = ({ model, store }: OpenedSheet): ShownColumn[] =>
  model.rows.flatMap(({ cells }) =>
    cells.flatMap(({ binding }) => {
      if (!binding || binding.role === 'measure' || !store.has(binding.source)) return [];
      const frame = store.get(binding.source);
      const field = recordField(binding.field);
      const column = frame.column(field);
      return column ? { column, rowCount: frame.rowCount, isGrouped: field !== binding.field } : [];
    }),
  );

/** Dates that somebody has typed below each other, as those of a budget. */
function typedColumns({ model }: OpenedSheet): ShownColumn[] {
  const columns = new Map<number, unknown[]>();
  for (const { col, text } of model.rows.flatMap(({ cells }) => cells)) {
    if (typeof text !== 'string' || !readColumnDate(text)) continue;
    columns.set(col, columns.get(col) ?? []);
    columns.get(col)!.push(text);
  }
  return [...columns.values()].flatMap((dates) =>
    dates.length > 1 ? { column: { at: (row) => dates[row] }, rowCount: dates.length, isGrouped: false } : [],
  );
}

/** Sheets between which formulas lead, also by way of others, have one date for each month. Elsewhere it is the first day. */
export function shareDates(sheets: readonly OpenedSheet[]): void {
  const byName = new Map(sheets.map((sheet) => [sheet.model.name.toLowerCase(), sheet]));
  const joined = new Map<OpenedSheet, Set<OpenedSheet>>();
  for (const sheet of sheets) {
    const formulas = sheet.model.rows.flatMap(({ cells }) => cells.flatMap(({ formula }) => formula ?? []));
    for (const name of new Set(formulas.flatMap(sheetsIn))) {
      const other = byName.get(name) ?? sheet;
      const all = new Set([sheet, other].flatMap((one) => [...(joined.get(one) ?? [one])]));
      for (const one of all) joined.set(one, all);
    }
  }
  for (const all of new Set(joined.values())) {
    const dates = new PeriodDates(() =>
      sheets.filter((sheet) => all.has(sheet)).flatMap((sheet) => [...shownColumns(sheet), ...typedColumns(sheet)]),
    );
    for (const { store } of all) store.dates = dates;
  }
}
