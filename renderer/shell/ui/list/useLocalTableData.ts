import { useEffect, useMemo, useRef } from 'react';
import { compareValues } from '../../../kernel/textOrder';
import { onBackOnline } from '../../core/networkStatus';
import type { TableChange } from '../table/DynamicTable';
import { type ColumnOrder, fieldOf } from '../table/gridColumns';
import { type ListDataLayer, type Query, type TableData, useTableData } from './useTableData';

interface LocalTableData<Row> extends Omit<TableData<Row>, 'request' | 'fixedParams'> {
  /** What the rows are read for, such as a folder's id: another one reads them anew. */
  subject?: string | number;
  /** Fields whose whole value is asked for, such as by a select; in others texts are searched. */
  choices?: readonly string[];
  /** Whether a row answers the query. Without it each value is looked for in the field of its name, "search" in all. */
  matches?(row: Row, query: Query): boolean;
}

type LocalQuery = Query & { p: number; count: number; ordering?: string; subject?: string | number };

/**
 * Searches, sorts and pages a list in memory that comes whole: as rows, or from a function that reads them. For the page
 * it is what `useTableData` is.
 *
 *   const { dataLayer } = useLocalTableData(getMaskingRules);
 */
export function useLocalTableData<Row extends object>(
  source: readonly Row[] | (() => Promise<readonly Row[]>),
  {
    subject,
    choices,
    matches = (row, query) => matchesFields(row, query, choices),
    ...options
  }: LocalTableData<Row> = {},
) {
  const latest = useRef({ source, matches });
  latest.current = { source, matches };
  const known = useRef<{ subject?: unknown; rows: readonly Row[] | Promise<readonly Row[]> }>(undefined);
  const sorters = useRef<readonly ColumnOrder[]>([]);

  function read(about: unknown): readonly Row[] | Promise<readonly Row[]> {
    if (known.current && known.current.subject === about) return known.current.rows;
    const { source: from } = latest.current;
    const rows = typeof from === 'function' ? from() : from;
    const reading = { subject: about, rows };
    known.current = reading;
    if (rows instanceof Promise) {
      rows.then(
        (found) => {
          reading.rows = found;
        },
        () => {
          if (known.current === reading) known.current = undefined; // the next request tries again
        },
      );
    }
    return rows;
  }

  function pageOf(rows: readonly Row[], { p, count, ordering, subject: _subject, ...query }: LocalQuery) {
    const found = rows.filter((row) => latest.current.matches(row, query));
    return { results: sortBy(found, ordering, sorters.current).slice((p - 1) * count, p * count), total: found.length };
  }

  function request(query: LocalQuery) {
    const rows = read(query.subject);
    return rows instanceof Promise ? rows.then((found) => pageOf(found, query)) : pageOf(rows, query);
  }

  useEffect(
    () =>
      onBackOnline(() => {
        known.current = undefined;
      }),
    [],
  );
  const data = useTableData<Row>({ ...options, request, fixedParams: { subject } });
  const { dataLayer } = data;
  const { fetchData, handleTableChange } = dataLayer;
  const handlers = useMemo(
    () => ({
      refresh(): Promise<void> {
        known.current = undefined;
        return fetchData();
      },
      handleTableChange: ((...change) => {
        sorters.current = change[2];
        handleTableChange(...change);
      }) satisfies TableChange,
    }),
    [fetchData, handleTableChange],
  );

  const given = typeof source === 'function' ? undefined : source;
  const shown = useRef(given);
  useEffect(() => {
    const before = shown.current;
    shown.current = given;
    if (before === given || (before && given && haveSameRows(before, given))) return;
    void handlers.refresh();
  }, [given, handlers]);

  const localLayer = useMemo<ListDataLayer<Row>>(() => ({ ...dataLayer, ...handlers }), [dataLayer, handlers]);
  return { ...data, ...handlers, dataLayer: localLayer };
}

/** A page may make its list anew whenever it is drawn. */
function haveSameRows<Row extends object>(one: readonly Row[], other: readonly Row[]): boolean {
  const isSame = (row: Query, like: Query) =>
    row === like || Object.keys(row).every((name) => row[name] === like[name]);
  return one.length === other.length && one.every((row, place) => isSame(row as Query, other[place] as Query));
}

/** By the columns' own comparisons where they have any. */
function sortBy<Row extends object>(rows: Row[], ordering = '', sorters: readonly ColumnOrder[]): Row[] {
  const compares = ordering
    .split(',')
    .filter(Boolean)
    .map((text) => {
      const name = text.replace(/^-/, '');
      const path = name.split('__');
      const own = sorters.find(({ field }) => field === name)?.compare as ((a: Row, b: Row) => number) | undefined;
      const compare = own ?? ((a: Row, b: Row) => compareValues(fieldOf(a, path), fieldOf(b, path)));
      return name === text ? compare : (a: Row, b: Row) => compare(b, a);
    });
  return compares.length ? rows.sort((a, b) => compares.reduce((result, compare) => result || compare(a, b), 0)) : rows;
}

function matchesFields(row: object, query: Query, choices: readonly string[] = []): boolean {
  return Object.entries(query).every(([name, wanted]) => {
    if (wanted === undefined || wanted === null || wanted === '') return true;
    const values = name === 'search' ? Object.values(row) : [(row as Query)[name]];
    if (choices.includes(name)) return values.includes(wanted);
    return values.some((value) => holds(value, wanted));
  });
}

/** Texts are searched, all else is compared; a list of wanted values asks for one of them. */
function holds(value: unknown, wanted: unknown): boolean {
  if (Array.isArray(wanted)) return !wanted.length || wanted.includes(value);
  if (typeof wanted !== 'string') return value === wanted;
  const isText = typeof value === 'string' || typeof value === 'number';
  return isText && String(value).toLowerCase().includes(wanted.trim().toLowerCase());
}
