import { type Key, useCallback, useMemo, useState } from 'react';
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

/** The columns that the user has chosen, and their widths; both are kept on this device. */
export function useListColumns<Row extends object>(options: ListColumns<Row>) {
  const { columns, storageKey, lockedKeys = DEFAULT_LOCKED_KEYS } = options;
  const [chosenKeys, setChosenKeys] = useState(() => getStoredVisibleKeys(storageKey));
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
  const visibleKeys = normalize(chosenKeys ?? defaultVisibleKeys);
  const visibleText = visibleKeys.join();
  const visibleColumns = useMemo(() => filterColumnsByKeys(columns, new Set(visibleKeys)), [columns, visibleText]);

  function choose(keys: string[]): void {
    const next = normalize(keys);
    setChosenKeys(next);
    safeSetJSON(storageKey, next);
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
