import type { ConditionGroup } from '../../../contracts/condition';
import type { ReportV2Config, TemplateCell, TemplateGroup, TemplateSheet } from '../../../contracts/reportTemplate';
import type { BindObj, Rect } from '../../../contracts/sheet';
import { holdsCell, parseRange } from '../../../kernel/cells/addresses';
import { sortFieldNames } from '../../engine/data/sort';
import { rangeToA1Text } from '../../engine/read/validate';

/** The data cell that a header cell filters and sorts. */
export interface LinkedDataCell {
  bindObj: BindObj;
  o_r?: number;
  o_c?: number;
}

/** What the reader has set in a header's filter dialog. Headers of one field share it. */
export interface HeaderFilter {
  name: string;
  data_type: BindObj['data_type'];
  _filter: ConditionGroup[];
  o_r?: number;
  o_c?: number;
  header_r: number;
  header_c: number;
}

export interface HeaderSort {
  row: number;
  col: number;
  datacell: LinkedDataCell;
  sort: string;
}

/** How the reader has sorted and filtered one sheet by its headers. */
export interface HeaderState {
  /** By the bound field, "orders.amount". */
  filterCell: Record<string, HeaderFilter>;
  /** The last one that was set comes first. */
  sortCell: HeaderSort[];
}

/** By the name of the sheet. */
export type HeaderStates = ReadonlyMap<string, HeaderState>;

/** The template with what its readers have set in the headers. The template itself stays as it is. */
export function withHeaderStates(config: ReportV2Config, states: HeaderStates | undefined): ReportV2Config {
  if (!states?.size) return config;
  const sheets = config.sheets.map((original) => {
    const own = states.get(original.name);
    if (!own || !original.groups) return original;
    const { sheet, state } = sortedByTotals(original, own);
    return { ...sheet, groups: withHeaderState(sheet.groups ?? [], state) };
  });
  return { ...config, sheets };
}

/**
 * Rules on dimensions keep all others from counting. Where the reader's last click was on a total, they become the
 * order of the dimensions' own cells, so that the total sorts within their groups.
 */
function sortedByTotals(sheet: TemplateSheet, state: HeaderState): { sheet: TemplateSheet; state: HeaderState } {
  const { groups = [], rows = [] } = sheet;
  const areas = areasOf(groups);
  const directions = new Map<TemplateCell, 'asc' | 'desc'>();
  const moved = new Set<HeaderSort>();
  const sorted = headersOf(areas, state).map(({ sorts }, place) => {
    const group = groups[place]!;
    const dimensions = rows.flatMap(({ index, cells }) =>
      cells.filter(({ col, binding }) => binding?.role === 'dimension' && holdsCell(areas[place]!, index, col)),
    );
    const [latest] = sorts;
    const of = (names: readonly string[]) => dimensions.filter(({ binding }) => names.includes(binding!.field));
    if (!latest || of([sortedField(latest)]).length > 0) return group;
    const kept = group.sort?.filter(({ field, direction }) => {
      const named = of(sortFieldNames(field));
      for (const cell of named) directions.set(cell, direction);
      return named.length === 0;
    });
    // The last one that was set comes first, and counts.
    for (const sort of sorts.toReversed()) {
      for (const cell of of([sortedField(sort)])) {
        directions.set(cell, sort.sort as 'asc' | 'desc');
        moved.add(sort);
      }
    }
    return { ...group, sort: kept };
  });
  if (directions.size === 0) return { sheet, state };
  const withDirection = (cell: TemplateCell) =>
    directions.has(cell) ? { ...cell, binding: { ...cell.binding!, sort: directions.get(cell) } } : cell;
  return {
    sheet: { ...sheet, groups: sorted, rows: rows.map((row) => ({ ...row, cells: row.cells.map(withDirection) })) },
    state: { ...state, sortCell: state.sortCell.filter((sort) => !moved.has(sort)) },
  };
}

const sortedField = ({ datacell }: HeaderSort) => fieldOf(datacell.bindObj.value);

interface GroupHeaders {
  sorts: HeaderSort[];
  /** One for each column. */
  filters: ConditionGroup[][];
}

const placeIn = (areas: readonly (Rect | undefined)[], { o_r = -1, o_c = -1 }: Pick<LinkedDataCell, 'o_r' | 'o_c'>) =>
  areas.findIndex((area) => area && holdsCell(area, o_r, o_c));

/** What concerns each of these areas. A column belongs to the first one that holds its data cell. */
function headersOf(areas: readonly (Rect | undefined)[], { sortCell, filterCell }: HeaderState): GroupHeaders[] {
  const filters = Object.values(filterCell).filter(({ _filter }) => _filter.length > 0);
  return areas.map((_, place) => ({
    sorts: sortCell.filter(({ sort, datacell }) => sort in ORDERS && placeIn(areas, datacell) === place),
    filters: filters.filter((entry) => placeIn(areas, entry) === place).map(({ _filter }) => _filter),
  }));
}

/** What a header can sort by. */
export const ORDERS: Readonly<Record<string, number>> = { asc: 1, desc: 2 };

const areasOf = (groups: readonly TemplateGroup[]) => groups.map(({ range }) => parseRange(rangeToA1Text(range) ?? ''));

function withHeaderState(groups: readonly TemplateGroup[], state: HeaderState): TemplateGroup[] {
  const headers = headersOf(areasOf(groups), state);
  return groups.map((group, place) => {
    const { sorts, filters } = headers[place]!;
    return { ...withReaderSorts(group, sorts), ...(filters.length > 0 && { headerFilter: filters }) };
  });
}

/** Each column sorts the innermost group that it stands in. */
function withReaderSorts(group: TemplateGroup, sorts: readonly HeaderSort[]): TemplateGroup {
  if (sorts.length === 0) return group;
  const { children = [] } = group;
  const areas = areasOf(children);
  const within = (place: number) => sorts.filter(({ datacell }) => placeIn(areas, datacell) === place);
  const own = within(-1);
  return {
    ...group,
    ...(own.length > 0 && { sort: withSorts(group.sort, own) }),
    ...(children.length > 0 && { children: children.map((child, place) => withReaderSorts(child, within(place))) }),
  };
}

/** Whether the reader sorts by the field of a stored rule, whose order would count otherwise. */
function isSortedBy(sorts: readonly HeaderSort[], stored: string): boolean {
  const names = sortFieldNames(stored);
  return sorts.some((sort) => names.includes(sortedField(sort)));
}

/** What the reader wants comes before the order that the author has chosen. */
function withSorts(stored: TemplateGroup['sort'] = [], sorts: readonly HeaderSort[]): TemplateGroup['sort'] {
  const own = new Map<string, 'asc' | 'desc'>();
  for (const { datacell, sort } of sorts) {
    const field = fieldOf(datacell.bindObj.value);
    if (!own.has(field)) own.set(field, sort as 'asc' | 'desc');
  }
  const kept = stored.filter(({ field }) => !isSortedBy(sorts, field));
  return [...[...own].map(([field, direction]) => ({ field, direction })), ...kept];
}

/** The field without the source before it. */
const fieldOf = (name: string) => name.slice(name.indexOf('.') + 1);
