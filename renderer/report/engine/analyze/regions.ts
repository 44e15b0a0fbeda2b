/*
 * Turns the template of a sheet into plans for the regions that data fill. Groups come from the
 * sheet and its settings, and list cells outside them are gathered into groups of their own. Each
 * group then becomes a plan by collecting the cells in its range and sorting them by the role of
 * their binding. The steps of `analyze` build on each other: bindings are rewritten before plans
 * read them, and lists are aligned only after the plans are sorted.
 */
import type { TemplateBinding } from '../../../contracts/reportTemplate';
import type { Rect } from '../../../contracts/sheet';
import { recordField } from '../data/periods';
import { sortFieldNames } from '../data/sort';
import type { ModelRow, SheetModel, TemplateCell } from '../read/model';
import { present } from '../read/styles';
import { rangeToRect } from '../read/validate';
import type { FieldRef, RegionPlan } from '../records';
import { type AnalysisGroup, growsDown, growsRight, inferImplicitListGroups } from './groups';
import { groupByPeriods } from './periods';
import { applySheetReportConfigs, type Diagnostic } from './reportSettings';

export interface Analysis {
  plans: RegionPlan[];
  diagnostics: Diagnostic[];
}

/** The parts of a sheet that data fill, from top to bottom and from left to right, and how each is laid out. */
export function analyze(model: SheetModel): Analysis {
  const { groups, diagnostics } = applySheetReportConfigs(model);
  // This replaces bindings in the model itself, so it must come before the plans copy the field
  // names.
  for (const group of groups) groupByPeriods(group, model);
  // Ranges of nested groups count as well; a cell inside any of them isn't listed a second time by
  // an implied list.
  const claimed = flattenGroupRanges(groups);
  const plans = [...groups, ...inferImplicitListGroups(model.rows, claimed)]
    .map((group) => groupToRegionPlan(group, model))
    .sort((left, right) => startOf(left).sr - startOf(right).sr || startOf(left).sc - startOf(right).sc);
  // Needs the sorted plans, as the sort keys of a row are joined from left to right.
  alignLists(plans);
  return { plans, diagnostics };
}

/**
 * A plan without a range gets -1 and so comes before those with one.
 */
const startOf = ({ range }: RegionPlan) => range ?? { sr: -1, sc: -1 };

const flattenGroupRanges = (groups: readonly AnalysisGroup[]): Rect[] =>
  groups.flatMap(({ range, children = [] }) => [
    ...(range ? [rangeToRect(range)] : []),
    ...flattenGroupRanges(children),
  ]);

/** Lists of one source that share a row show the same records, so that all of them must be in the same order. */
function alignLists(plans: readonly RegionPlan[]): void {
  for (const plan of plans.filter(({ isImplicitList }) => isImplicitList)) {
    // The plan finds itself here too, so a length of 1 means that it has no neighbour.
    const row = plans.filter(
      ({ isImplicitList, range, sourceId }) =>
        isImplicitList && range?.sr === plan.range?.sr && sourceId === plan.sourceId,
    );
    if (row.length === 1) continue;
    plan.order = row.flatMap(({ dimensions }) => dimensions);
    // Keys come from the details, not from `sort`, so plans already changed in this loop don't
    // affect the later ones. A list in A3 by name ascending and one in D3 by date descending both
    // end up sorted by name, then date.
    plan.sort = row.flatMap(({ details }) => sortsOf(details));
  }
}

const sortsOf = (details: readonly FieldRef[]) =>
  details.flatMap(({ field, sort }) => (sort ? [{ field, direction: sort }] : []));

export function groupToRegionPlan(group: AnalysisGroup, model: SheetModel): RegionPlan {
  const range = group.range ? rangeToRect(group.range) : null;
  // Cells are taken by range alone, so a group also gets the cells of its children that lie within
  // it.
  const cells = range ? collectCellsInRange(model.rows, range) : [];
  const formulas = cells.filter(({ cell }) => cell.formula);
  // The order matters: without a main source from a join, the first bound cell names the source of
  // the region.
  const bound = cells.filter(({ cell }) => cell.binding);
  const ofRole = (role: TemplateBinding['role']) =>
    bound.filter(({ cell }) => cell.binding!.role === role).map(({ row, cell }) => fieldRef(row, cell));
  const details = ofRole('detail');
  const ownSort = sortsOf(details);
  const { label, join, filter, headerFilter, repeat, tree, columns, children, isImplicitList } = group;
  return present({
    range,
    label: label || group.range?.replace(':', '-'),
    layout: inferLayout(group, bound),
    sourceId: join?.mainSource ?? bound[0]?.cell.binding?.source ?? '',
    noAggregate: group.noAggregate === true || details.length > 0,
    dimensions: ofRole('dimension'),
    measures: ofRole('measure'),
    details,
    formulaCells: formulas.map(({ row, cell: { col, formula, expansion } }) =>
      present({ row, col, formula: formula!, expansion }),
    ),
    join,
    // A rule that names no field yet sorts nothing.
    sort: group.sort?.some(({ field }) => field) ? group.sort : ownSort.length > 0 ? ownSort : undefined,
    filter,
    headerFilter,
    ...(repeats(repeat) && { repeatKey: keyOf(repeat!.repeatKey!, bound), repeatValue: repeat!.repeatValue }),
    tree,
    columns,
    isImplicitList,
    children: children?.length ? children.map((child) => groupToRegionPlan(child, model)) : undefined,
  }) as RegionPlan;
}

/** A region stands once for each month where a cell of it shows the dates of its key by months. */
const keyOf = (key: string, bound: readonly PlacedCell[]) =>
  bound.map(({ cell }) => cell.binding!.field).find((field) => sortFieldNames(key).includes(recordField(field))) ?? key;

/**
 * Both the switch and the key are needed. Layout and repeat key ask this same question, and a yes
 * is what allows `repeat!` above.
 */
const repeats = (repeat: AnalysisGroup['repeat']) => Boolean(repeat?.isRepeat && repeat.repeatKey);

interface PlacedCell {
  row: number;
  cell: TemplateCell;
}

/**
 * Both ends of the range are included. A cell counts by its first row and column, so a merged cell
 * that only reaches into the range is left out.
 */
const collectCellsInRange = (rows: readonly ModelRow[], { sr, sc, er, ec }: Rect): PlacedCell[] =>
  rows
    .filter(({ index }) => index >= sr && index <= er)
    .flatMap(({ index, cells }) => cells.map((cell) => ({ row: index, cell })))
    .filter(({ cell: { col } }) => col >= sc && col <= ec);

function inferLayout(group: AnalysisGroup, bound: readonly PlacedCell[]): RegionPlan['layout'] {
  // A layout set by the settings wins over anything the cells suggest.
  if (group.layout) return group.layout;
  if (repeats(group.repeat)) return 'groupRepeat';
  // Distinct rows are counted, not cells. Two cells growing down in row 3 give 1 and expand; one
  // in row 3 and one in row 4 give 2 and repeat as a block, unless some cell also grows to the
  // right.
  const rowsDown = new Set(bound.filter(({ cell }) => growsDown(cell)).map(({ row }) => row));
  return rowsDown.size > 1 && !bound.some(({ cell }) => growsRight(cell)) ? 'blockRepeat' : 'expand';
}

function fieldRef(row: number, cell: TemplateCell): FieldRef {
  // Only for cells with a binding, which `ofRole` makes sure of.
  const { source, field, role, sort, merge, aggregate, fieldType } = cell.binding!;
  // Two equal amounts are two: merged in a list, a total would count them once.
  const mayMerge = role !== 'detail' || fieldType !== 'number';
  // Spans left out count as 1, so `hasSpan` is set only for cells that are really merged.
  const { col, colSpan = 1, rowSpan = 1, expansion } = cell;
  return present({
    source,
    field,
    row,
    col,
    expansion,
    sort: sort === 'asc' || sort === 'desc' ? sort : undefined,
    merge: mayMerge ? merge : undefined,
    aggregate: aggregate || undefined,
    hasSpan: colSpan > 1 || rowSpan > 1 || undefined,
  });
}
