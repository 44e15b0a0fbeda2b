/*
 * Lists the table widgets that dashboards can hold, tying each saved type key to its class,
 * display names and group, and tells whether a given key belongs to one of them.
 */
import type { DashboardType } from '../runtime/types';
import { BaseTableV2 } from './host/BaseTableV2';
import { CrosstabsV2 } from './host/CrosstabsV2';
import { GroupTableV2 } from './host/GroupTableV2';

export { TABLE_SHAPE_OPTIONS } from './rules/shapes';

/** The tables of dashboards, by the keys under which they are saved. */
export const tableTypes: readonly DashboardType[] = [
  { type: 'BaseTable', module: BaseTableV2, displayName: '明细表', displayNameEn: 'Detail table', group: 'tables' },
  { type: 'GroupTable', module: GroupTableV2, displayName: '分组表', displayNameEn: 'Grouped table', group: 'tables' },
  { type: 'Crosstabs', module: CrosstabsV2, displayName: '交叉表', displayNameEn: 'Cross table', group: 'tables' },
];

/**
 * The match is exact, so `Crosstabs` passes, while `crosstabs` and undefined don't.
 */
export const isTable = (type: string | undefined): boolean => tableTypes.some((table) => table.type === type);
