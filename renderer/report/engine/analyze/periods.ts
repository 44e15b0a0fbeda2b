import { holdsCell } from '../../../kernel/cells/addresses';
import { sheetsIn } from '../../../kernel/cells/references';
import { readColumnDate } from '../../../kernel/dates';
import { PeriodDates, periodField, recordField, type ShownColumn } from '../data/periods';
import type { DataStore } from '../data/store';
import type { SheetModel, TemplateCell } from '../read/model';
import { rangeToRect } from '../read/validate';
import { parseFormulaAst } from '../references/parse';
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

const formulasOf = ({ model }: OpenedSheet): string[] =>
  model.rows.flatMap(({ cells }) => cells.flatMap(({ formula }) => formula ?? []));

/** Whether a formula goes on from the date of a month, as ">="&A2 or A2+7 do, and doesn't only look for it. */
function reckonsFromPeriods(sheet: OpenedSheet): boolean {
  const isPeriod = ({ row, col }: { row: number; col: number }) => {
    const { binding } =
      sheet.model.rows.find(({ index }) => index === row)?.cells.find((cell) => cell.col === col) ?? {};
    return binding !== undefined && recordField(binding.field) !== binding.field;
  };
  return formulasOf(sheet).some((formula) =>
    parseFormulaAst(formula).refs.some(({ ref, written }) => {
      const { start, end } = written.sourceSpan!;
      const [before, after] = [formula.slice(1, start), formula.slice(end)];
      return (/(?:[-+<>=]|[<>]=?"\s*&)\s*$/.test(before) || /^\s*[-+<>=]/.test(after)) && isPeriod(ref);
    }),
  );
}

/**
 * Sheets between which formulas lead, also by way of others, have one date for each month. Elsewhere, and where formulas
 * reckon from it, it is the first day.
 */
export function shareDates(sheets: readonly OpenedSheet[]): void {
  const byName = new Map(sheets.map((sheet) => [sheet.model.name.toLowerCase(), sheet]));
  const joined = new Map<OpenedSheet, Set<OpenedSheet>>();
  for (const sheet of sheets) {
    for (const name of new Set(formulasOf(sheet).flatMap(sheetsIn))) {
      const other = byName.get(name) ?? sheet;
      const all = new Set([sheet, other].flatMap((one) => [...(joined.get(one) ?? [one])]));
      for (const one of all) joined.set(one, all);
    }
  }
  for (const all of new Set(joined.values())) {
    if ([...all].some(reckonsFromPeriods)) continue;
    const dates = new PeriodDates(() =>
      sheets.filter((sheet) => all.has(sheet)).flatMap((sheet) => [...shownColumns(sheet), ...typedColumns(sheet)]),
    );
    for (const { store } of all) store.dates = dates;
  }
}
