import type { CalculationCode } from '../../contracts/widget';
import type { TextKey } from './toolkit';

/** What can be made of the summed-up values of a measure, in the order of the menu. */
export interface CalculationEntry {
  /** `calculateType` of the measure. */
  value: 0 | CalculationCode;
  name: TextKey;
  /** What the menu says while it is in force. */
  showActiveName?: TextKey;
  /** Asks for its details. */
  dialog?: 'period' | 'rank';
  /** Runs down the columns, along the rows or along a dimension. */
  directions?: boolean;
  /** Which value comes out; their codes count from 1. */
  kinds?: { key: 'accumulationType' | 'allValue'; names: readonly TextKey[] };
}

export const advancedElOption: readonly CalculationEntry[] = [
  { value: 0, name: 'wu' },
  { value: 2, name: 'tongbihuanbi', showActiveName: 'tongbihuanbi2', dialog: 'period' },
  { value: 3, name: 'paiming', showActiveName: 'paiming2', dialog: 'rank' },
  { value: 4, name: 'zhanbi', showActiveName: 'zhanbi2', directions: true },
  {
    value: 5,
    name: 'leiji',
    showActiveName: 'leiji2',
    directions: true,
    kinds: { key: 'accumulationType', names: ['leijiqiuhe', 'leijiqiupingjun', 'leijizuidazhi', 'leijizuixiaozhi'] },
  },
  {
    value: 6,
    name: 'suoyouzhi',
    showActiveName: 'suoyouzhi2',
    directions: true,
    kinds: { key: 'allValue', names: ['qiuhe', 'pingjun', 'zuidazhi', 'zuixiaozhi'] },
  },
];
