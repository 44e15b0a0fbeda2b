import type { RecordQuery } from '../../../services/form';
import type { FilterState, SortRule } from './filters';

export interface SearchState {
  keyword: string;
  /** "fields" searches only the chosen ones. */
  searchMode: 'all' | 'fields';
  searchFields: string[];
}

export interface QueryState {
  pagination: { current: number; pageSize: number };
  searchState: SearchState;
  filterState: FilterState;
  sortState: { rules: SortRule[] };
}

/** What a search may ask for in place of what the table has; conditions given here are sent also when there are none. */
export interface SearchParams {
  p?: number;
  count?: number;
  keyword?: string;
  searchMode?: SearchState['searchMode'];
  searchFields?: string[];
  filterLogic?: FilterState['logic'];
  filterConditions?: FilterState['conditions'];
  sortRules?: SortRule[];
}

export function buildQueryParams(state: QueryState, params: SearchParams = {}): RecordQuery {
  const { pagination, searchState, filterState, sortState } = state;
  const search = (params.keyword ?? searchState.keyword).trim();
  const mode = params.searchMode ?? searchState.searchMode;
  const searched = params.searchFields ?? searchState.searchFields;
  const conditions = params.filterConditions ?? filterState.conditions;
  const rules = (params.sortRules ?? sortState.rules).filter(({ field }) => field);
  return {
    p: params.p ?? pagination.current,
    count: params.count ?? pagination.pageSize,
    ...(search && { search, keyword: search, search_mode: mode }),
    ...(search && mode === 'fields' && searched.length > 0 && { search_fields: searched.join(',') }),
    ...((params.filterConditions || conditions.length > 0) && {
      filter_logic: params.filterLogic ?? filterState.logic,
      filters: JSON.stringify(conditions),
    }),
    ...(rules.length > 0 && { ordering: rules.map(orderingOf).join(',') }),
  };
}

const orderingOf = ({ field, order }: SortRule) => (order === 'desc' ? `-${field}` : field);
