/*
 * Turns a page's paging settings into props for the paging bar, and keeps the same object as long
 * as the settings are the same one.
 */
import type { PaginationProps } from 'antd';
import { useMemo } from 'react';

export type TablePaging = Pick<
  PaginationProps,
  | 'current'
  | 'pageSize'
  | 'total'
  | 'showTotal'
  | 'pageSizeOptions'
  | 'showQuickJumper'
  | 'onChange'
  | 'onShowSizeChange'
>;

const PAGE_SIZES = [10, 20, 50, 100];

/** The settings of the paging bar; none when there is no paging. */
export function useTablePagination(pagination: TablePaging | false | undefined): PaginationProps | undefined {
  return useMemo(() => {
    if (!pagination) return undefined;
    const { pageSizeOptions = PAGE_SIZES, showQuickJumper, ...rest } = pagination;
    // The quick jumper shows unless it is explicitly false; left undefined, it is on.
    return { ...rest, pageSizeOptions, showQuickJumper: showQuickJumper !== false, showSizeChanger: true };
  }, [pagination]);
}
