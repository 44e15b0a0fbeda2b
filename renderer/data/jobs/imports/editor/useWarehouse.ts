import { useCallback, useMemo, useRef, useState } from 'react';
import type { Id } from '../../../../contracts/widget';
import { getColumns, getTables } from '../../../../services/etlTask';

const LIFETIME_MS = 5 * 60_000;

/** What was asked for last. Answers are kept for a while; a late one for something else is dropped. */
function useNewest<Value>(none: Value) {
  const [value, setValue] = useState(none);
  const [isReading, setReading] = useState(false);
  const known = useRef(new Map<string, { value: Value; readAt: number }>());
  const turn = useRef(0);
  const read = useCallback(async (key: string, ask: () => Promise<Value>, isForced: boolean): Promise<void> => {
    turn.current += 1;
    const own = turn.current;
    const before = known.current.get(key);
    const isKnown = before && !isForced && Date.now() - before.readAt < LIFETIME_MS;
    setReading(!isKnown);
    if (isKnown) return setValue(before.value);
    try {
      const answer = await ask();
      if (own !== turn.current) return;
      known.current.set(key, { value: answer, readAt: Date.now() });
      setValue(answer);
    } catch {
      // the HTTP client has told the user, and the old ones stay
    } finally {
      if (own === turn.current) setReading(false);
    }
  }, []);
  const clear = useCallback(() => {
    turn.current += 1;
    setValue(none);
    setReading(false);
  }, []);
  return { value, isReading, read, clear };
}

const NO_COLUMNS: string[] = [];

export type Warehouse = ReturnType<typeof useWarehouse>;

/** The tables of a warehouse, undefined until they are known, and the names of the columns of one of them. */
export function useWarehouse() {
  const { value: tables, read: readTables, clear: clearTables, isReading } = useNewest<string[] | undefined>(undefined);
  const { value: columns, read: readColumns, clear: clearColumns } = useNewest(NO_COLUMNS);
  const operations = useMemo(
    () => ({
      loadTables: (warehouse: Id, isForced = false) =>
        readTables(String(warehouse), () => getTables(warehouse), isForced),
      loadColumns: (warehouse: Id, table: string, isForced = false) =>
        readColumns(
          `${warehouse}::${table}`,
          async () => (await getColumns(warehouse, table)).map(({ name }) => name),
          isForced,
        ),
      clearTables,
      clearColumns,
    }),
    [readTables, readColumns, clearTables, clearColumns],
  );
  return { tables, isReadingTables: isReading, columns, ...operations };
}
