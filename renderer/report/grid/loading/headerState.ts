import type { ConditionGroup } from '../../../contracts/condition';
import type { ReportV2Config, TemplateGroup } from '../../../contracts/reportTemplate';
import type { BindObj, Rect } from '../../../contracts/sheet';
import type { Json } from '../../../contracts/widget';
import { cellName, holdsCell, rectOf } from '../../../kernel/cells/addresses';
import { listOf } from '../../../kernel/records';
import { rangeToA1Text, rangeToRect } from '../../engine/read/validate';
import type { SheetOption } from '../legacy/converters';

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
  const sheets = config.sheets.map((sheet) => {
    const state = states.get(sheet.name);
    return state && sheet.groups ? { ...sheet, groups: withHeaderState(sheet.groups, state) } : sheet;
  });
  return { ...config, sheets };
}

interface GroupHeaders {
  sorts: HeaderSort[];
  /** One for each column. */
  filters: ConditionGroup[][];
}

/** What concerns each of these areas. A column belongs to the first one that holds its data cell. */
function headersOf(areas: readonly (Rect | undefined)[], { sortCell, filterCell }: HeaderState): GroupHeaders[] {
  const placeOf = ({ o_r = -1, o_c = -1 }: Pick<LinkedDataCell, 'o_r' | 'o_c'>) =>
    areas.findIndex((area) => area && holdsCell(area, o_r, o_c));
  const filters = Object.values(filterCell).filter(({ _filter }) => _filter.length > 0);
  return areas.map((_, place) => ({
    sorts: sortCell.filter(({ sort, datacell }) => sort in ORDERS && placeOf(datacell) === place),
    filters: filters.filter((entry) => placeOf(entry) === place).map(({ _filter }) => _filter),
  }));
}

/** What a header can sort by. */
export const ORDERS: Readonly<Record<string, number>> = { asc: 1, desc: 2 };

/** The same for a sheet as the older expansion takes it. */
export function withHeaderOptions(option: SheetOption, state: HeaderState): SheetOption {
  const groups = option.GroupConfig ?? [];
  const headers = headersOf(groups.map(rectOf), state);
  const GroupConfig = groups.map((range, place) => {
    const { sorts, filters } = headers[place]!;
    const orders = sorts.map(({ sort, datacell: { bindObj, o_r = 0, o_c = 0 } }) => ({
      column: `${bindObj.value}_${cellName(o_r, o_c)}`,
      order: ORDERS[sort]!,
    }));
    const others = listOf(range.order as Json[] | undefined).filter(
      (stored) => !orders.some(({ column }) => column === stored.column),
    );
    return {
      ...range,
      ...(orders.length > 0 && { order: [...orders, ...others] }),
      ...(filters.length > 0 && { headerFilter: filters }),
    };
  });
  return { ...option, GroupConfig };
}

function withHeaderState(groups: readonly TemplateGroup[], state: HeaderState): TemplateGroup[] {
  const areas = groups.map(({ range }) => {
    const text = rangeToA1Text(range);
    return text ? rangeToRect(text) : undefined;
  });
  const headers = headersOf(areas, state);
  return groups.map((group, place) => {
    const { sorts, filters } = headers[place]!;
    return {
      ...group,
      ...(sorts.length > 0 && { sort: withSorts(group.sort, sorts) }),
      ...(filters.length > 0 && { headerFilter: filters }),
    };
  });
}

/** What the reader wants comes before the order that the author has chosen. */
function withSorts(stored: TemplateGroup['sort'] = [], sorts: readonly HeaderSort[]): TemplateGroup['sort'] {
  const own = new Map<string, 'asc' | 'desc'>();
  for (const { datacell, sort } of sorts) {
    const field = fieldOf(datacell.bindObj.value);
    if (!own.has(field)) own.set(field, sort as 'asc' | 'desc');
  }
  const kept = stored.filter(({ field }) => !own.has(field) && !own.has(fieldOf(field)));
  return [...[...own].map(([field, direction]) => ({ field, direction })), ...kept];
}

/** The field without the source before it. */
const fieldOf = (name: string) => name.slice(name.indexOf('.') + 1);
