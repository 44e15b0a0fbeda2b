import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { isRecord, normalizeListResponse } from '../../../kernel/records';
import { addressKeeper, addressQuery } from '../../core/addressQuery';
import { changeTableList, findTableList } from '../../core/listStates';
import { onBackOnline } from '../../core/networkStatus';
import type { TableChange } from '../table/DynamicTable';
import { type ColumnOrder, fieldName } from '../table/gridColumns';

export type Query = Record<string, unknown>;

interface Paging {
  current: number;
  pageSize: number;
  total: number;
}

/** The data side of one list. A page that pages in memory takes `useLocalTableData`, or builds the same record itself. */
export interface ListDataLayer<Row extends object> {
  dataSource: Row[];
  loading: boolean;
  /** The rows could not be read: the table says so and offers to read them again. */
  hasFailed?: boolean;
  pagination: Paging;
  /** What the filter bar begins with, as query parameters. */
  initialValues?: Query;
  /** Names what the rows answer. It changes with the query, but not with page and order. */
  subject?: string;
  /** Names the part that `dataSource` is: its page and order. What is missing there after a refresh is gone. */
  part?: string;
  refresh(): Promise<void>;
  fetchData(current?: number, pageSize?: number, params?: Query): Promise<void>;
  handlePageChange(current: number, pageSize: number): void;
  handleTableChange: TableChange;
  handleQuery(values: Query): void;
  handleReset(): void;
}

interface PageReply<Row> {
  results?: Row[];
  count?: number;
  total?: number;
}

export interface TableData<Row> {
  /**
   * Asks the server for a page: `p` from 1, `count` rows, and the query. A bare list is the whole list. An answer without a
   * promise is drawn at once.
   */
  request(query: { p: number; count: number } & Query): Promise<PageReply<Row> | Row[]> | PageReply<Row> | Row[];
  pageSize?: number;
  /** Parameters that go with every request, also after a reset; a change of theirs loads the first page. */
  fixedParams?: Query;
  /** The query of the first request, which the filter bar shows. */
  initialValues?: Query;
  /** While false nothing is asked for, and the list is empty: the folder has yet to be chosen. */
  enabled?: boolean;
  /**
   * What has to be there first, as `useLoaded` gives it. Where it could not be read, neither could the list, and each
   * refresh tries again.
   */
  needs?: { value?: unknown; loading: boolean; hasFailed: boolean; reload(): Promise<void> };
  /** The page opens with its last query, order and page, for as long as the window lives. */
  remembersQuery?: boolean;
  /** Query, order and page stand in the page's address: for lists whose entries are edited on a page of their own. */
  isInAddress?: boolean;
}

/** The server's `ordering`: "-create_time,name". Undefined when nothing is sorted. */
export function dealSort(sorters: readonly ColumnOrder[]): string | undefined {
  const sorted = sorters.filter(({ order }) => order);
  const text = sorted.map(({ field = '', order }) => `${order === 'descend' ? '-' : ''}${fieldName(field)}`).join(',');
  return text || undefined;
}

/** Loads a list page by page from the server, and again when that is back after it was lost. */
export function useTableData<Row extends object>(options: TableData<Row>) {
  const { pageSize = 20, fixedParams, needs, remembersQuery = false, isInAddress = false } = options;
  const isWaiting = needs !== undefined && needs.value === undefined;
  const enabled = options.enabled !== false && !isWaiting;
  const [first] = useState(() => firstQuery(options, pageSize));
  const [{ dataSource, part }, setShown] = useState<{ dataSource: Row[]; part?: string }>({ dataSource: [] });
  const [keep] = useState(() => addressKeeper(IN_ADDRESS));
  const [isAsking, setLoading] = useState(false);
  const [isRefused, setFailed] = useState(false);
  const loading = isAsking || (isWaiting && needs.loading);
  const hasFailed = isRefused || (isWaiting && needs.hasFailed);
  const [pagination, setPagination] = useState<Paging>({ current: first.current, pageSize: first.pageSize, total: 0 });
  const [queryParams, setQueryParams] = useState<Query>(first.query);
  // What was asked for last; the state that the page shows follows it.
  const asked = useRef({ turn: 0, ...first });
  const source = useRef({ ...options, enabled });
  useEffect(() => {
    source.current = { ...options, enabled };
  });

  const fetchData = useCallback(async (page?: number, size?: number, params?: Query): Promise<void> => {
    const { turn, ...before } = asked.current;
    const next = { current: page ?? before.current, pageSize: size ?? before.pageSize, query: params ?? before.query };
    const own = turn + 1;
    const isLatest = () => asked.current.turn === own;
    asked.current = { turn: own, ...next };
    setQueryParams(next.query);
    setPagination(({ total }) => ({ current: next.current, pageSize: next.pageSize, total }));
    if (!source.current.enabled) {
      const { needs } = source.current;
      return needs?.hasFailed && needs.value === undefined ? needs.reload() : undefined;
    }
    if (remembersQuery) rememberQuery(next);
    const isUsual = next.current === 1 && next.pageSize === pageSize && Object.keys(next.query).length === 0;
    if (isInAddress) keep(isUsual ? undefined : JSON.stringify(next));
    setLoading(true);
    try {
      const query = { ...source.current.fixedParams, ...next.query, p: next.current, count: next.pageSize };
      const reply = source.current.request(query);
      const { results, total } = readPage(reply instanceof Promise ? await reply : reply, next);
      if (!isLatest()) return;
      const lastPage = Math.max(1, Math.ceil(total / next.pageSize));
      // The rows of the last page may just have been deleted.
      if (!results.length && next.current > lastPage) return await fetchData(lastPage);
      setShown({ dataSource: results, part: `${next.current} ${next.pageSize} ${next.query.ordering}` });
      setFailed(false);
      setPagination((shown) => ({ ...shown, total }));
    } catch {
      if (!isLatest()) return; // the HTTP client has told the user why
      setShown({ dataSource: [] });
      setFailed(true);
    } finally {
      if (isLatest()) setLoading(false);
    }
  }, []);

  const fixed = JSON.stringify(fixedParams ?? {});
  useEffect(() => {
    const isFirst = asked.current.turn === 0;
    if (enabled) return void fetchData(isFirst ? undefined : 1);
    asked.current.turn += isFirst ? 0 : 1; // what is under way comes too late
    setShown({ dataSource: [] });
    setLoading(false);
    setFailed(false);
    setPagination((shown) => ({ ...shown, total: 0 }));
  }, [fetchData, fixed, enabled]);
  useEffect(() => onBackOnline(() => void fetchData()), [fetchData]);

  const operations = useMemo(() => {
    const sorted = (query: Query, ordering = asked.current.query.ordering) => {
      const { ordering: _before, ...rest } = query;
      return ordering ? { ...rest, ordering } : rest;
    };
    return {
      fetchData,
      /** For the next request; the rows stay until then. */
      setQueryParams(query: Query) {
        asked.current = { ...asked.current, query };
        setQueryParams(query);
      },
      refresh: () => fetchData(),
      handlePageChange(page: number, size: number) {
        void fetchData(size === asked.current.pageSize ? page : 1, size);
      },
      handleTableChange: ((_pagination, _filters, sorters) => {
        const { ordering: _before, ...rest } = asked.current.query;
        const ordering = dealSort(sorters);
        void fetchData(undefined, undefined, ordering ? { ...rest, ordering } : rest);
      }) satisfies TableChange,
      handleQuery: (values: Query) => void fetchData(1, undefined, sorted(values)),
      handleReset: () => void fetchData(1, undefined, sorted({})),
    };
  }, [fetchData]);

  const { setQueryParams: changeQueryParams, ...handlers } = operations;
  const { ordering: _ordering, ...asks } = queryParams;
  const subject = fixed + JSON.stringify(asks);
  const dataLayer = useMemo<ListDataLayer<Row>>(
    () => ({ dataSource, loading, hasFailed, pagination, initialValues: first.query, subject, part, ...handlers }),
    [dataSource, part, loading, hasFailed, pagination, subject, operations],
  );
  return { ...dataLayer, dataLayer, queryParams, setQueryParams: changeQueryParams };
}

type Asked = Omit<Paging, 'total'> & { query: Query };

function firstQuery(
  options: Pick<TableData<never>, 'initialValues' | 'remembersQuery' | 'isInAddress'>,
  pageSize: number,
): Asked {
  const { initialValues = {}, remembersQuery, isInAddress } = options;
  const usual = { current: 1, pageSize, query: initialValues };
  if (isInAddress) return { ...usual, ...askedInAddress() };
  const last = remembersQuery ? findTableList(location.href) : undefined;
  if (!last) return usual;
  const { formData = {}, sortOrder: ordering } = last;
  return {
    current: last.current ?? 1,
    pageSize: last.pageSize ?? pageSize,
    query: ordering ? { ...formData, ordering } : formData,
  };
}

const IN_ADDRESS = 'list';

/** Anybody can write an address. */
function askedInAddress(): Partial<Asked> {
  try {
    const { current, pageSize, query } = JSON.parse(addressQuery().get(IN_ADDRESS) ?? '{}') as Partial<Asked>;
    return {
      ...(Number.isInteger(current) && { current }),
      ...(Number.isInteger(pageSize) && { pageSize }),
      ...(isRecord(query) && { query }),
    };
  } catch {
    return {};
  }
}

function rememberQuery({ query: { ordering, ...formData }, current, pageSize }: Asked): void {
  changeTableList({ url: location.href, formData, current, pageSize, sortOrder: ordering });
}

function readPage<Row>(reply: PageReply<Row> | Row[], { current, pageSize }: Asked) {
  if (!Array.isArray(reply)) {
    const results = normalizeListResponse<Row>(reply);
    const { count, total = count ?? results.length } = reply;
    return { results, total };
  }
  const from = (current - 1) * pageSize;
  return { results: reply.slice(from, from + pageSize), total: reply.length };
}
