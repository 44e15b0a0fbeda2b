import { useCallback, useState } from 'react';
import type { Id } from '../../contracts/widget';

/** The rows of a list, some of which change before the list is read again. The others stay the same objects. */
export function useChangingRows<Row extends { id: Id }>(source: Row[]) {
  const [shown, setShown] = useState({ source, rows: source });
  if (shown.source !== source) setShown({ source, rows: source });
  const changeRows = useCallback((ids: readonly Id[], change: Partial<Row>) => {
    const wanted = new Set(ids.map(String));
    const isNews = (row: Row) =>
      wanted.has(String(row.id)) && Object.entries(change).some(([name, value]) => row[name as keyof Row] !== value);
    setShown((before) =>
      before.rows.some(isNews)
        ? { ...before, rows: before.rows.map((row) => (isNews(row) ? { ...row, ...change } : row)) }
        : before,
    );
  }, []);
  return { rows: shown.source === source ? shown.rows : source, changeRows };
}
