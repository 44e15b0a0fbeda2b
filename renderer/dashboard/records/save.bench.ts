/*
 * Measures whether rows stored in a dataset slow down the making of the record to save, by timing
 * the same dashboard with and without them.
 */
import { bench } from '../../../e2e/kit/bench';
import { salesOverview } from '../../../sample-server/data/reports/salesOverview';
import type { DashboardConfig } from '../../contracts/dashboard';
import { readSetting } from './read';
import { getSaveData } from './save';

const config = readSetting(salesOverview.setting);
/**
 * Made once, outside `run`, so that building them isn't timed.
 */
const rows = Array.from({ length: 100_000 }, (_, row) => ({ 编号: row, 模式: 'auto', mode: 'auto' }));
const withRows: DashboardConfig = {
  ...config,
  data: { dataConfig: [...config.data.dataConfig, { name: '变速箱', type: 1, response_data: rows }] },
};

bench('the record to save, with 100,000 stored rows', {
  run: () => getSaveData(withRows),
  baseline: () => getSaveData(config),
  goal: 'at most 5 ms more than without them',
});
