import type { DataBlock } from '../../../contracts/widget';
import type { AdHocChartBinding } from '../../../contracts/workspace';
import { withNames } from '../../../kernel/analysisColumns';
import { resultColumns } from './request';

/** An answer with the columns that were asked for, under the names that the widget's record knows. */
export const normalizeChartDataset = (answer: DataBlock, binding: AdHocChartBinding): DataBlock =>
  withNames(answer, resultColumns(binding).names);
