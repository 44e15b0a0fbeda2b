import { useEffect } from 'react';
import type { ListDataLayer } from '../../shell/ui/list/useTableData';

const AGAIN_MS = 5000;

/** Reads a list again and again while something in it is under way. */
export function useFollowedRows<Row extends object>(
  { dataSource, refresh }: Pick<ListDataLayer<Row>, 'dataSource' | 'refresh'>,
  isChanging: ((row: Row) => boolean) | undefined,
): void {
  const isUnderWay = isChanging !== undefined && dataSource.some(isChanging);
  useEffect(() => {
    if (!isUnderWay) return;
    const timer = setTimeout(() => void refresh(), AGAIN_MS);
    return () => clearTimeout(timer);
  }, [isUnderWay, dataSource, refresh]);
}
