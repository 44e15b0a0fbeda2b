import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { onBackOnline } from '../../core/networkStatus';
import type { TableChange } from '../table/DynamicTable';
import type { ColumnOrder } from '../table/gridColumns';

type Query = Record<string, unknown>;

interface Paging {
  current: number;
  pageSize: number;
  total: number;
}

/** The data side of one list. A page that pages in memory builds the same record itself. */
export interface ListDataLayer<Row extends object> {
  dataSource: Row[];
  loading: boolean;
  /** The rows could not be read: the table says so and offers to read them again. */
  hasFailed?: boolean;
  pagination: Paging;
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

interface TableData<Row> {
  /** Asks the server for a page: `p` from 1, `count` rows, and the query. */
  request(query: { p: number; count: number } & Query): Promise<PageReply<Row>>;
  pageSize?: number;
  /** Parameters that go with every request, also after a reset; a change of theirs loads the first page. */
  fixedParams?: Query;
}

/** The server's `ordering`: "-create_time,name". Undefined when nothing is sorted. */
export function dealSort(sorters: readonly ColumnOrder[]): string | undefined {
  const sorted = sorters.filter(({ order }) => order);
  const text = sorted.map(({ field, order }) => `${order === 'descend' ? '-' : ''}${String(field)}`).join(',');
  return text || undefined;
}

/** Loads a list page by page from the server, and again when that is back after it was lost. */
export function useTableData<Row extends object>({ request, pageSize = 20, fixedParams }: TableData<Row>) {
  const [dataSource, setDataSource] = useState<Row[]>([]);
  const [loading, setLoading] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  const [pagination, setPagination] = useState<Paging>({ current: 1, pageSize, total: 0 });
  const [queryParams, setQueryParams] = useState<Query>({});
  // What was asked for last; the state that the page shows follows it.
  const asked = useRef({ turn: 0, current: 1, pageSize, query: queryParams });
  const source = useRef({ request, fixedParams });
  useEffect(() => {
    source.current = { request, fixedParams };
  });

  const fetchData = useCallback(async (page?: number, size?: number, params?: Query): Promise<void> => {
    const { turn, ...before } = asked.current;
    const next = { current: page ?? before.current, pageSize: size ?? before.pageSize, query: params ?? before.query };
    const own = turn + 1;
    const isLatest = () => asked.current.turn === own;
    asked.current = { turn: own, ...next };
    setQueryParams(next.query);
    setPagination(({ total }) => ({ current: next.current, pageSize: next.pageSize, total }));
    setLoading(true);
    try {
      const query = { ...source.current.fixedParams, ...next.query, p: next.current, count: next.pageSize };
      const { results = [], count, total = count ?? 0 } = await source.current.request(query);
      if (!isLatest()) return;
      const lastPage = Math.max(1, Math.ceil(total / next.pageSize));
      // The rows of the last page may just have been deleted.
      if (!results.length && next.current > lastPage) return await fetchData(lastPage);
      setDataSource(results);
      setFailed(false);
      setPagination((shown) => ({ ...shown, total }));
    } catch {
      if (!isLatest()) return; // the HTTP client has told the user why
      setDataSource([]);
      setFailed(true);
    } finally {
      if (isLatest()) setLoading(false);
    }
  }, []);

  const fixed = JSON.stringify(fixedParams ?? {});
  useEffect(() => {
    void fetchData(1);
  }, [fetchData, fixed]);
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
  const dataLayer: ListDataLayer<Row> = { dataSource, loading, hasFailed, pagination, ...handlers };
  return { ...dataLayer, dataLayer, queryParams, setQueryParams: changeQueryParams };
}
