import type { Rect } from '../../../contracts/sheet';
import { holdsCell, parseRange, rangeName } from '../../../kernel/cells/addresses';
import type { GroupModel, ModelRow, TemplateCell } from '../read/model';
import type { RegionPlan } from '../records';

/** A group of the template, or one that its cells imply, with what the sheet's settings ask of it. */
export interface AnalysisGroup extends GroupModel {
  layout?: RegionPlan['layout'];
  columns?: RegionPlan['columns'];
  tree?: RegionPlan['tree'];
  isImplicitList?: boolean;
}

export const growsDown = ({ expansion }: Pick<TemplateCell, 'expansion'>): boolean =>
  expansion === 'down' || expansion === 'both';
export const growsRight = ({ expansion }: Pick<TemplateCell, 'expansion'>): boolean =>
  expansion === 'right' || expansion === 'both';

export const lastColumn = ({ col, colSpan = 1 }: TemplateCell): number => col + colSpan - 1;

/** One text for each of the forms in which settings name a group: "A3-D5", "a3:d5". */
export function groupName(name: unknown): string {
  const text = String(name ?? '');
  const range = parseRange(text.replace('-', ':'));
  return range ? rangeName(range) : text;
}

/** The smallest range that holds all given ones. */
function around(ranges: readonly Rect[]): Rect | undefined {
  const [first, ...rest] = ranges;
  return rest.reduce<Rect | undefined>(
    (all, { sr, sc, er, ec }) =>
      all && {
        sr: Math.min(all.sr, sr),
        sc: Math.min(all.sc, sc),
        er: Math.max(all.er, er),
        ec: Math.max(all.ec, ec),
      },
    first,
  );
}

const cellsOf = (rows: readonly ModelRow[]) =>
  rows.flatMap(({ index, cells }) => cells.map((cell) => ({ index, cell })));

/** Of a columns or tree report without groups: everything that is bound. */
export function inferMainGroupFromRows(rows: readonly ModelRow[]): AnalysisGroup | undefined {
  const bound = cellsOf(rows).filter(({ cell }) => cell.binding);
  const range = around(bound.map(({ index, cell: { col } }) => ({ sr: index, sc: col, er: index, ec: col })));
  return range && { range: rangeName(range), noAggregate: true };
}

/** One dimension runs down, one across, and a measure fills the cells between them. */
export function inferCrossTableGroupFromRows(rows: readonly ModelRow[]): AnalysisGroup | undefined {
  const cells = cellsOf(rows);
  const bound = cells.filter(({ cell }) => cell.binding && (growsDown(cell) || growsRight(cell)));
  const dimensions = bound.filter(({ cell }) => cell.binding!.role === 'dimension');
  const measures = bound.filter(({ cell }) => cell.binding!.role === 'measure');
  const hasColumns = dimensions.some(({ cell }) => growsRight(cell));
  const hasRows = dimensions.some(({ cell }) => !growsRight(cell));
  if (!hasColumns || !hasRows || measures.length === 0) return undefined;

  const rangeOf = ({ index, cell }: (typeof cells)[number]) => ({
    sr: index,
    sc: cell.col,
    er: index + (cell.rowSpan ?? 1) - 1,
    ec: lastColumn(cell),
  });
  const table = around([...dimensions, ...measures].map(rangeOf))!;
  const formulas = cells.filter(
    ({ index, cell }) => cell.formula && growsDown(cell) && index >= table.sr && index <= table.er,
  );
  const range = around([table, ...formulas.map(rangeOf)])!;
  // The totals of its columns stand right below it.
  const isTotal = ({ index, cell }: (typeof cells)[number]) =>
    index === range.er + 1 && cell.formula && growsRight(cell) && cell.col >= table.sc && cell.col <= table.ec;
  while (cells.some(isTotal)) range.er++;
  return { range: rangeName(range) };
}

/** Downwards any field is listed, to the right only one that is nothing but a list. */
const isImplicitListCell = ({ binding, expansion }: TemplateCell) =>
  Boolean(binding?.field) && (expansion === 'down' || (expansion === 'right' && binding!.role === 'detail'));

/** Neighbouring list cells that no group claims list their rows together, with the rows that any of them reaches over. */
export function inferImplicitListGroups(rows: readonly ModelRow[], claimed: readonly Rect[]): AnalysisGroup[] {
  const taken = [...claimed];
  return rows.flatMap(({ index, cells }) => {
    const runs: TemplateCell[][] = [];
    let run: TemplateCell[] = [];
    for (const cell of cells.toSorted((left, right) => left.col - right.col)) {
      if (!isImplicitListCell(cell) || taken.some((range) => holdsCell(range, index, cell.col))) {
        run = [];
        continue;
      }
      const last = run.at(-1);
      const continues =
        last &&
        last.binding!.source === cell.binding!.source &&
        last.expansion === cell.expansion &&
        cell.col === lastColumn(last) + 1;
      if (!continues) {
        run = [];
        runs.push(run);
      }
      run.push(cell);
    }
    const er = index + Math.max(1, ...runs.flat().map(({ rowSpan = 1 }) => rowSpan)) - 1;
    const ranges = runs.map((list) => ({ sr: index, sc: list[0]!.col, er, ec: lastColumn(list.at(-1)!) }));
    taken.push(...ranges);
    return ranges.map((range) => ({
      range: rangeName(range),
      noAggregate: true,
      isImplicitList: true,
    }));
  });
}
