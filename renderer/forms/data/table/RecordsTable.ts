/** The records of one form as a table shows them: what is asked for, what has come, what is selected and what is open. */
import { createContext, use } from 'react';
import { createStore, useStore } from 'zustand';
import type { FormRecord, FormSchema } from '../../../contracts/form';
import type { Id, Json } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
import {
  deleteFormDataAPI,
  deleteFormFilterConfigAPI,
  deleteFormSortConfigAPI,
  deletemanyFormDataAPI,
  getFormDataAPI,
  getFormDataDetailAPI,
  getFormFieldPermissionsAPI,
  getFormFilterConfigAPI,
  getFormSortConfigAPI,
  readFormAPI,
  saveFormFilterConfigAPI,
  saveFormSortConfigAPI,
} from '../../../services/form';
import { failureStatus } from '../../../shell/core/failures';
import { getShareUID } from '../../../shell/core/shareIdentity';
import { i18n } from '../../../shell/core/translations';
import { loadRemoteOptions, type RemoteOption } from '../../render/values/remoteOptions';
import { readLinkedForms, readSchema } from '../linkedForm';
import { inShownOrder, keyOfRecord } from '../model/displayRows';
import { fieldsOf, type RecordField, systemFields } from '../model/fields';
import { type FilterState, fitCondition, isComplete, NO_FILTER, newId, type SortRule } from '../model/filters';
import type { GroupRule } from '../model/groups';
import { buildQueryParams, type QueryState, type SearchParams, type SearchState } from '../model/query';
import { applyDynamicOptions, applyFieldRights, collectDynamicOptionNodes, type FieldRights } from '../model/values';

/** Chooses records for something else, in place of working with them. */
export interface TablePicker {
  mode: 'single' | 'multiple';
  selected: readonly FormRecord[];
  onChange(records: FormRecord[]): void;
}

interface TableOptions {
  formId?: Id;
  sortScope?: string;
  /** Records that the host has; the table pages them itself. */
  externalData?: readonly FormRecord[];
  /** Reads those again. */
  onRefresh?(): unknown;
  /** What is chosen outlives a search; elsewhere nobody would see what an action still hits. */
  isPicker?: boolean;
  /** On a phone further pages stand below the first one. */
  isList?: boolean;
}

interface TableState extends QueryState {
  /** The form as its user may see it, with the choices that come from elsewhere. */
  schema?: FormSchema;
  name: string;
  fields: RecordField[];
  records: FormRecord[];
  pagination: { current: number; pageSize: number; total: number };
  isLoading: boolean;
  hasFailed: boolean;
  /** The user may not see the records; he may still add some. */
  isRefused: boolean;
  groups: GroupRule[];
  folded: ReadonlySet<string>;
  /** Of this page and of others. */
  selected: FormRecord[];
  /** The record that is being edited; without one a new record is being made. */
  editing?: { record?: FormRecord };
  /** The record whose details are open, and its place among all that match; the next one stands there once it has left. */
  detail?: { record: FormRecord; position: number; hasLeft?: boolean };
  isImporting: boolean;
}

export const PAGE_SIZE = 20;

const noQuery: QueryState & Pick<TableState, 'pagination'> = {
  pagination: { current: 1, pageSize: PAGE_SIZE, total: 0 },
  searchState: { keyword: '', searchMode: 'all', searchFields: [] },
  filterState: NO_FILTER,
  sortState: { rules: [] },
};

const quietly = <Value>(request: Promise<Value>): Promise<Value | undefined> => request.catch(() => undefined);

/** What somebody else has deleted meanwhile has gone as wanted, and keeps none of the others. */
async function deleteRecords(formId: Id, ids: readonly Id[]): Promise<void> {
  const unlessGone = (failure: unknown) => {
    if (failureStatus(failure) !== 404) throw failure;
  };
  if (ids.length > 1) {
    try {
      return void (await deletemanyFormDataAPI(formId, [...ids]));
    } catch (failure) {
      unlessGone(failure);
    }
  }
  for (const id of ids) await deleteFormDataAPI(formId, id).catch(unlessGone);
}

export class RecordsTable {
  readonly store = createStore<TableState>(() => ({
    ...noQuery,
    name: '',
    fields: [],
    records: [],
    isLoading: true,
    hasFailed: false,
    isRefused: false,
    groups: [],
    folded: new Set(),
    selected: [],
    isImporting: false,
  }));
  #options: TableOptions;
  /** The form itself, before rights and choices. */
  #form?: FormSchema;
  #rights: FieldRights = {};
  #choices: Record<string, RemoteOption[]> = {};
  #reading = new AbortController();
  /** The page that was asked for last, until it is there: what comes in between reads that one. */
  #asked: { p?: number; count?: number } = {};

  constructor(options: TableOptions) {
    this.#options = options;
  }

  get formId(): Id | undefined {
    return this.#options.formId;
  }

  /** Given records stay as their host has them: neither search nor filter would change them. */
  get isGiven(): boolean {
    return this.#options.externalData !== undefined;
  }

  /** A filter for a single choice says nothing about the next one. */
  get #remembers(): boolean {
    return !this.isGiven && !this.#options.isPicker;
  }

  get #state(): TableState {
    return this.store.getState();
  }

  /** Reads the form, what its user may see, and what he has set; then the first page. */
  async start(): Promise<void> {
    const { formId, sortScope = '' } = this.#options;
    if (!formId) return this.store.setState({ isLoading: false });
    this.store.setState({ isLoading: true, hasFailed: false });
    const share_uid = getShareUID() || undefined;
    const stored = <Config>(read: (form: Id, scope: string) => Promise<Config>) =>
      this.#remembers ? quietly(read(formId, sortScope)) : undefined;
    const [form, rights, sort, filter] = await Promise.all([
      quietly(readFormAPI(formId, share_uid ? { share_uid } : undefined)),
      quietly(getFormFieldPermissionsAPI(formId)),
      stored(getFormSortConfigAPI),
      stored(getFormFilterConfigAPI),
    ]);
    const schema = readSchema(form?.config);
    // Without the rights nobody knows what may be shown.
    if (!form || !schema || !rights) return this.store.setState({ isLoading: false, hasFailed: true });
    this.#form = { ...schema, properties: schema.properties ?? {} };
    this.#rights = rights;
    this.#showForm();
    // Records of other forms show as these do, once they are known.
    void readLinkedForms(schema).then((hasSome) => hasSome && this.#showForm());
    const { fields } = this.#state;
    const rules = (Array.isArray(sort?.rules) ? sort.rules : []).filter(isRecord).map(
      (rule): SortRule => ({
        id: newId(),
        field: String(rule.field ?? ''),
        order: rule.order === 'desc' ? 'desc' : 'asc',
      }),
    );
    const conditions = (Array.isArray(filter?.conditions) ? filter.conditions : [])
      .map((condition) => fitCondition(condition, fields))
      .filter((condition) => isComplete(condition) && fields.some(({ path }) => path === condition.field));
    this.store.setState({
      name: form.name,
      sortState: { rules: rules.filter(({ field }) => fields.some(({ path }) => path === field)) },
      filterState: { logic: filter?.logic === 'or' ? 'or' : 'and', conditions },
    });
    void this.#loadChoices();
    await this.search();
  }

  /** After the server was lost: what could not be read, or may have changed meanwhile. */
  readAgain(): Promise<void> {
    return this.#form ? this.search() : this.start();
  }

  #showForm(): void {
    const seen = applyFieldRights(applyDynamicOptions(this.#form!, this.#choices), this.#rights);
    const system = systemFields(seen, (key) => i18n.t(`pages/formRecords:system.${key}`));
    this.store.setState({ schema: seen, fields: [...fieldsOf(seen), ...system] });
  }

  async #loadChoices(): Promise<void> {
    const nodes = collectDynamicOptionNodes(this.#form!);
    const loaded = await Promise.all(
      nodes.map(async ({ path, source }) => [path, await quietly(loadRemoteOptions(source))]),
    );
    this.#choices = Object.fromEntries(loaded.filter(([, options]) => options));
    if (nodes.length > 0) this.#showForm();
  }

  /** What the host says now; it may have other records. */
  follow(options: TableOptions): void {
    const before = this.#options;
    this.#options = options;
    if (!this.#form) return;
    // The window may become as narrow as a phone, or wide again, while a record is being typed.
    if (options.isList !== before.isList) void this.search({ p: 1 });
    else if (options.externalData !== before.externalData) void this.search();
  }

  /** Loads a page: what isn't given stays as it is. Only the newest answer counts. */
  async search(params: SearchParams = {}): Promise<void> {
    await this.#load(params);
  }

  /** Gives the records of the page, or nothing when it could not be read or another question came after it. */
  async #load(
    params: SearchParams,
    { isAppended = false, pages = this.#state.pagination.current } = {},
  ): Promise<FormRecord[] | undefined> {
    const { formId } = this.#options;
    if (!formId) return undefined;
    this.#reading.abort();
    const reading = new AbortController();
    this.#reading = reading;
    const { searchState, filterState, pagination } = this.#state;
    const { keyword, searchMode, searchFields, filterLogic, filterConditions, sortRules } = params;
    // What stays is the same record as before, so that the rows shown needn't be drawn again.
    this.store.setState({
      isLoading: true,
      ...((keyword !== undefined || searchMode || searchFields) && {
        searchState: {
          keyword: keyword ?? searchState.keyword,
          searchMode: searchMode ?? searchState.searchMode,
          searchFields: searchFields ?? searchState.searchFields,
        },
      }),
      ...((filterLogic || filterConditions) && {
        filterState: {
          logic: filterLogic ?? filterState.logic,
          conditions: filterConditions ?? filterState.conditions,
        },
      }),
      ...(sortRules && { sortState: { rules: sortRules } }),
    });
    // A list on a phone is read anew as far as it is open.
    const isWhole = this.#options.isList && !isAppended && params.p === undefined;
    if (!isAppended) this.#asked = { p: params.p ?? this.#asked.p, count: params.count ?? this.#asked.count };
    const pageSize = this.#asked.count ?? pagination.pageSize;
    const current = isWhole ? 1 : (params.p ?? this.#asked.p ?? pagination.current);
    const count = isWhole ? pageSize * pages : pageSize;
    try {
      const { results, count: total = 0 } = await this.#read({ ...params, p: current, count }, reading.signal);
      if (reading.signal.aborted) return undefined;
      const last = Math.max(1, Math.ceil(total / pageSize));
      // Records that have come or gone since the last page have moved the others.
      if (isAppended && total !== pagination.total) return await this.#load({}, { pages: current });
      // The last records of the last page have gone.
      if (!results.length && current > last) return await this.#load({ ...params, p: last });
      this.#asked = {};
      // The server may give fewer than were asked for.
      const wholePages = results.length < total ? Math.floor(results.length / pageSize) : last;
      const known = new Set(isAppended ? this.#state.records.map(keyOfRecord) : []);
      const others = results.filter((record) => !known.has(keyOfRecord(record)));
      this.#show(isAppended ? [...this.#state.records, ...others] : results, {
        current: isWhole ? Math.max(1, wholePages) : current,
        pageSize,
        total,
      });
      return results;
    } catch (error) {
      if (reading.signal.aborted) return undefined;
      console.error('读取表单记录失败:', error);
      if (failureStatus(error) === 403) {
        this.#show([], { current: 1, pageSize, total: 0 });
        this.store.setState({ isRefused: true, selected: [] });
      } else this.store.setState({ isLoading: false, hasFailed: true });
      return undefined;
    }
  }

  async #read(params: SearchParams & { p: number; count: number }, signal: AbortSignal) {
    const { externalData, formId = '' } = this.#options;
    if (!externalData) {
      // After each record that he adds he would hear again that he may see none.
      const options = { signal, skipErrorMessage: this.#state.isRefused };
      return getFormDataAPI(formId, buildQueryParams(this.#state, params), options);
    }
    const start = (params.p - 1) * params.count;
    return { results: externalData.slice(start, start + params.count), count: externalData.length };
  }

  #show(records: FormRecord[], pagination: TableState['pagination']): void {
    const fresh = new Map(records.map((record) => [keyOfRecord(record), record]));
    const { selected, detail } = this.#state;
    const shown = detail && fresh.get(keyOfRecord(detail.record));
    this.store.setState({
      records,
      pagination,
      isLoading: false,
      hasFailed: false,
      isRefused: false,
      selected: selected.map((record) => fresh.get(keyOfRecord(record)) ?? record),
      ...(shown && { detail: { record: shown, position: this.#positionOf(shown, records, pagination) } }),
    });
  }

  /** After a change of records: the host's list too is another one now. */
  async refresh(): Promise<void> {
    if (this.isGiven) return void (await this.#options.onRefresh?.());
    await this.search();
    await this.#followDetail();
  }

  /** After a change the open record may meet the filter no longer; it goes on showing what is stored. */
  async #followDetail(): Promise<void> {
    const { formId = '' } = this.#options;
    const { detail: open, records } = this.#state;
    if (!open || records.some((record) => keyOfRecord(record) === keyOfRecord(open.record))) return;
    const latest = await quietly(getFormDataDetailAPI(formId, open.record.id, { skipErrorMessage: true }));
    const { detail } = this.#state;
    if (detail === open) this.store.setState({ detail: { ...open, record: latest ?? open.record, hasLeft: true } });
  }

  loadMore(): void {
    const { isLoading, hasFailed, records, pagination } = this.#state;
    if (isLoading || hasFailed || records.length >= pagination.total) return;
    void this.#load({ p: pagination.current + 1 }, { isAppended: true });
  }

  /** Another page or page size; with another size the user stays as near as there are pages. */
  changePage(page: number, pageSize: number): Promise<void> {
    const { pagination } = this.#state;
    const last = Math.max(1, Math.ceil(pagination.total / pageSize));
    return this.search({ p: pageSize === pagination.pageSize ? page : Math.min(page, last), count: pageSize });
  }

  #letGo(): void {
    if (!this.#options.isPicker) this.select([]);
  }

  find(search: Partial<SearchState>): Promise<void> {
    this.#letGo();
    return this.search({ ...search, p: 1 });
  }

  #remember(save: () => Promise<unknown>): void {
    if (this.#remembers) void quietly(save());
  }

  /** Filters, and remembers it for this user; without conditions nothing is remembered. */
  async filter({ logic, conditions }: FilterState): Promise<void> {
    const { formId = '', sortScope = '' } = this.#options;
    const stored = conditions.map((condition) => ({ ...condition }));
    this.#letGo();
    this.#remember(() =>
      conditions.length
        ? saveFormFilterConfigAPI(formId, sortScope, { logic, conditions: stored })
        : deleteFormFilterConfigAPI(formId, sortScope),
    );
    await this.search({ p: 1, filterLogic: logic, filterConditions: conditions });
  }

  async sort(rules: SortRule[]): Promise<void> {
    const { formId = '', sortScope = '' } = this.#options;
    const stored = rules.map(({ field, order }): Json => ({ field, order }));
    this.#remember(() =>
      rules.length
        ? saveFormSortConfigAPI(formId, sortScope, { rules: stored })
        : deleteFormSortConfigAPI(formId, sortScope),
    );
    await this.search({ p: 1, sortRules: rules });
  }

  group(groups: GroupRule[]): Promise<void> {
    this.store.setState({ groups, folded: new Set() });
    return this.search({ p: 1 });
  }

  fold(key: string): void {
    const folded = new Set(this.#state.folded);
    if (!folded.delete(key)) folded.add(key);
    this.store.setState({ folded });
  }

  select = (selected: FormRecord[]): void => this.store.setState({ selected });

  /** The records of a page as its reader has them before him. A list that grows goes by the server's order. */
  #inOrder(records = this.#state.records): readonly FormRecord[] {
    const { schema, fields, filterState: filter, groups } = this.#state;
    return schema && !this.#options.isList ? inShownOrder(records, { schema, fields, filter, groups }) : records;
  }

  #positionOf(record: FormRecord, records = this.#state.records, pagination = this.#state.pagination): number {
    const place = this.#inOrder(records).findIndex((one) => keyOfRecord(one) === keyOfRecord(record));
    return place + (this.#options.isList ? 0 : (pagination.current - 1) * pagination.pageSize);
  }

  openDetail(record: FormRecord): void {
    this.store.setState({ detail: { record, position: this.#positionOf(record) } });
  }

  closeDetail = (): void => this.store.setState({ detail: undefined });

  /** Steps to another record, by its place among all that match. Records may have gone since they were counted. */
  async moveDetail(position: number): Promise<void> {
    const { pagination } = this.#state;
    if (position < 0 || position >= pagination.total) return;
    const recordThere = () => {
      const { pagination: shown } = this.#state;
      return this.#inOrder()[position - (this.#options.isList ? 0 : (shown.current - 1) * shown.pageSize)];
    };
    const here = recordThere();
    if (here) return this.openDetail(here);
    const { isList: isAppended } = this.#options;
    const page = await this.#load({ p: Math.floor(position / pagination.pageSize) + 1 }, { isAppended });
    const next = page && (recordThere() ?? this.#inOrder().at(-1));
    // The user may have closed the details meanwhile.
    if (next && this.#state.detail) this.openDetail(next);
  }

  edit = (record?: FormRecord): void => this.store.setState({ editing: { record } });

  closeEditor = (): void => this.store.setState({ editing: undefined });

  setImporting = (isImporting: boolean): void => this.store.setState({ isImporting });

  async remove(records: readonly FormRecord[]): Promise<void> {
    const gone = new Set(records.map(keyOfRecord));
    try {
      await deleteRecords(
        this.#options.formId ?? '',
        records.map(({ id }) => id),
      );
    } catch (failure) {
      await this.refresh(); // some may have gone
      throw failure;
    }
    const { selected, detail } = this.#state;
    this.store.setState({
      selected: selected.filter((record) => !gone.has(keyOfRecord(record))),
      detail: detail && gone.has(keyOfRecord(detail.record)) ? undefined : detail,
    });
    await this.refresh();
  }

  end(): void {
    this.#reading.abort();
  }
}

export const TableContext = createContext<RecordsTable | undefined>(undefined);

export function useRecordsTable(): RecordsTable {
  const table = use(TableContext);
  if (!table) throw new Error('This belongs inside a RenderTable');
  return table;
}

/** What a part of the table shows; it is drawn again only when that changes. */
export const useTable = <Part>(select: (state: TableState) => Part): Part => useStore(useRecordsTable().store, select);
