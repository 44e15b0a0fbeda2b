import union from 'lodash/union';
import { type Key, useCallback, useEffect, useMemo, useState } from 'react';
import { type DynamicColumn, filterColumnsByKeys, getLeafColumns, normalizeVisibleColumnKeys } from '../table/columns';
import { getStoredVisibleKeys, getStoredWidths, safeSetJSON } from './listSettings';

const DEFAULT_MIN_VISIBLE_COUNT = 1;
const DEFAULT_LOCKED_KEYS: Key[] = [];

export interface ListColumns<Row extends object> {
  columns: DynamicColumn<Row>[];
  defaultVisibleKeys?: Key[];
  /** Where this device keeps the user's choice of columns, such as "system-audit-log-visible-columns-v1". */
  storageKey?: string;
  /** Columns that always show. */
  lockedKeys?: Key[];
}

/**
 * The columns that the user has chosen, and their widths; both are kept on this device. Beside the choice stands among which
 * columns it was made: one that has come since shows, if it does by default.
 */
export function useListColumns<Row extends object>(options: ListColumns<Row>) {
  const { columns, storageKey, lockedKeys = DEFAULT_LOCKED_KEYS } = options;
  const [chosenKeys, setChosenKeys] = useState(() => getStoredVisibleKeys(storageKey));
  const knownKey = storageKey && `${storageKey}-known`;
  const [knownKeys, setKnownKeys] = useState(() => getStoredVisibleKeys(knownKey));
  const widthsKey = storageKey && `${storageKey}-widths`;
  const [columnWidths, setColumnWidths] = useState(() => getStoredWidths(widthsKey));

  const leaves = useMemo(() => getLeafColumns(columns), [columns]);
  const allKeys = leaves.map(({ key }) => String(key));
  const defaultVisibleKeys = options.defaultVisibleKeys ?? allKeys;
  const normalize = (requestedKeys: readonly Key[]) =>
    normalizeVisibleColumnKeys({
      requestedKeys,
      allKeys,
      defaultVisibleKeys,
      lockedKeys,
      minVisibleCount: DEFAULT_MIN_VISIBLE_COUNT,
    });
  const isNew = (key: Key) => knownKeys?.includes(String(key)) === false;
  const visibleKeys = normalize(chosenKeys ? [...chosenKeys, ...defaultVisibleKeys.filter(isNew)] : defaultVisibleKeys);
  const visibleText = visibleKeys.join();
  const visibleColumns = useMemo(() => filterColumnsByKeys(columns, new Set(visibleKeys)), [columns, visibleText]);

  const all = allKeys.join('\n');
  const isOlder = chosenKeys !== undefined && knownKeys === undefined;
  useEffect(() => {
    // An older choice doesn't tell what is hidden from what came later: all columns that show up now stay as they are.
    if (isOlder && all) safeSetJSON(knownKey, union(getStoredVisibleKeys(knownKey), all.split('\n')));
  }, [isOlder, all, knownKey]);

  function choose(keys: string[]): void {
    // Columns that are away for a while come back as they were.
    const away = (chosenKeys ?? []).filter((key) => !allKeys.includes(key));
    const next = [...normalize(keys), ...away];
    const known = union(knownKeys, allKeys, away);
    setChosenKeys(next);
    setKnownKeys(known);
    safeSetJSON(storageKey, next);
    safeSetJSON(knownKey, known);
  }

  const keepWidths = useCallback(
    (widths: Record<string, number>) => {
      setColumnWidths(widths);
      safeSetJSON(widthsKey, widths);
    },
    [widthsKey],
  );

  return {
    visibleColumns,
    columnWidths,
    keepWidths,
    chooser: {
      value: visibleKeys,
      options: leaves.map(({ key, title }) => ({
        value: String(key),
        label: title,
        disabled: lockedKeys.map(String).includes(String(key)),
      })),
      onChange: choose,
      onReset() {
        choose(defaultVisibleKeys.map(String));
        keepWidths({});
      },
    },
  };
}
