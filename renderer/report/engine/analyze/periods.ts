import { holdsCell } from '../../../kernel/cells/addresses';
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

const formulasAcross = ({ model }: OpenedSheet): string =>
  model.rows
    .flatMap(({ cells }) => cells.flatMap(({ formula }) => (formula?.includes('!') ? formula.toLowerCase() : [])))
    .join('\n');

/** Sheets between which formulas lead have one date for each month, others have their own. */
export function shareDates(sheets: readonly OpenedSheet[]): void {
  const formulas = sheets.map(formulasAcross).join('\n');
  const isNamed = ({ model }: OpenedSheet) =>
    ['!', "'!"].some((end) => formulas.includes(model.name.toLowerCase() + end));
  const joined = sheets.filter((sheet) => isNamed(sheet) || formulasAcross(sheet) !== '');
  const datesOf = (some: readonly OpenedSheet[]) => new PeriodDates(() => some.flatMap(shownColumns));
  const shared = datesOf(joined);
  for (const sheet of sheets) sheet.store.dates = joined.includes(sheet) ? shared : datesOf([sheet]);
}
