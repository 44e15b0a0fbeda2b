import type { ConditionGroup } from '../../../contracts/condition';
import type { ReportV2Config, TemplateGroup } from '../../../contracts/reportTemplate';
import type { BindObj } from '../../../contracts/sheet';
import { holdsCell } from '../../../kernel/cells/addresses';
import { rangeToA1Text, rangeToRect } from '../../engine/read/validate';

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

/** Each column belongs to the first group that holds its data cell. */
function withHeaderState(groups: readonly TemplateGroup[], state: HeaderState): TemplateGroup[] {
  const areas = groups.map(({ range }) => {
    const text = rangeToA1Text(range);
    return text ? rangeToRect(text) : undefined;
  });
  const isIn =
    (group: number) =>
    ({ o_r = -1, o_c = -1 }: Pick<LinkedDataCell, 'o_r' | 'o_c'>) =>
      areas.findIndex((area) => area && holdsCell(area, o_r, o_c)) === group;
  return groups.map((group, place) => {
    const isOwn = isIn(place);
    const sorts = state.sortCell.filter(({ sort, datacell }) => /^(asc|desc)$/.test(sort) && isOwn(datacell));
    const filters = Object.values(state.filterCell).filter((entry) => entry._filter.length > 0 && isOwn(entry));
    return {
      ...group,
      ...(sorts.length > 0 && { sort: withSorts(group.sort, sorts) }),
      ...(filters.length > 0 && { headerFilter: filters.map(({ _filter }) => _filter) }),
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
