/*
 * Turns the table's page, search, filter and sort state into the parameters of a record request.
 * `buildQueryParams` takes each setting from the caller's overrides first and from the state
 * otherwise, then leaves out the search, filter and ordering keys that have nothing to say.
 * Neither argument is changed.
 */
import type { RecordQuery } from '../../../services/form';
import type { RecordField } from './fields';
import { askedCondition, type FilterState, type SortRule } from './filters';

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
  /**
   * Without these, `askedCondition` gets undefined in place of the field and can't adapt a
   * condition to its kind, such as a switch.
   */
  fields?: readonly RecordField[];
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

/**
 * The fallbacks use `??`, so an empty keyword or list given on purpose still wins over the table's
 * state.
 */
export function buildQueryParams(state: QueryState, params: SearchParams = {}): RecordQuery {
  const { pagination, searchState, filterState, sortState, fields = [] } = state;
  const search = (params.keyword ?? searchState.keyword).trim();
  const mode = params.searchMode ?? searchState.searchMode;
  const searched = params.searchFields ?? searchState.searchFields;
  const conditions = params.filterConditions ?? filterState.conditions;
  // Of a sub-table the server looks for any row that fits.
  const asked = conditions.map((one) =>
    askedCondition(
      one,
      fields.find(({ path, subTable }) => path === one.field && subTable === undefined),
    ),
  );
  // A sort rule whose field isn't chosen yet is dropped; the order of the others sets their
  // precedence in the joined `ordering`.
  const rules = (params.sortRules ?? sortState.rules).filter(({ field }) => field);
  return {
    p: params.p ?? pagination.current,
    count: params.count ?? pagination.pageSize,
    ...(search && { search, keyword: search, search_mode: mode }),
    ...(search && mode === 'fields' && searched.length > 0 && { search_fields: searched.join(',') }),
    ...((params.filterConditions || conditions.length > 0) && {
      filter_logic: params.filterLogic ?? filterState.logic,
      filters: JSON.stringify(asked),
    }),
    ...(rules.length > 0 && { ordering: rules.map(orderingOf).join(',') }),
  };
}

const orderingOf = ({ field, order }: SortRule) => (order === 'desc' ? `-${field}` : field);
