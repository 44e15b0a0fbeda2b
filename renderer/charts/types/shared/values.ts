import { isRecord } from '../../../kernel/records';
import { getColumnName } from '../../core/base/texts';
import type { LMChart } from '../../core/LMChart';

/** The names of the bound measures, and the first value of each as it is shown. */
export function firstValues({ dataHandler }: Pick<LMChart, 'dataHandler'>): {
  columnsName: string[];
  columnsValue: unknown[];
} {
  const measures = dataHandler.bindMeasures;
  return {
    columnsName: measures.map(getColumnName),
    columnsValue: measures.map(({ uuid }) => dataHandler.getFormatDataByColumn(uuid)[0]),
  };
}

/** The members of the innermost dimension whose first measure is below zero. */
export function membersBelowZero({ dataHandler }: Pick<LMChart, 'dataHandler'>): string[] {
  const [dimension, measure] = [dataHandler.renderIndexs.at(-1), dataHandler.bindMeasures[0]];
  if (!dimension || !measure) return [];
  const names = dataHandler.getFormatDataByColumn(dimension.uuid);
  const values = dataHandler.getDataByColumn(measure.uuid);
  return names.filter((_, row) => Number(values[row]) < 0).map(String);
}

const TRANSPARENT = /^(|transparent|none|#[\da-f]{3}0|#[\da-f]{6}00|rgba\([^,]+,[^,]+,[^,]+,0(\.0+)?\))$/;

/** Whether a colour is a text that paints nothing. */
export const isTransparentPaint = (value: unknown): boolean =>
  typeof value === 'string' && TRANSPARENT.test(value.replace(/\s/g, '').toLowerCase());

/** Whether a colour setting paints anything. One that follows the theme is no paint of its own. */
export function hasVisiblePaint(setting: unknown): boolean {
  if (setting === undefined || setting === null || setting === '') return false;
  if (!isRecord(setting)) return !isTransparentPaint(String(setting));
  if ('show' in setting) return Boolean(setting.show) && hasVisiblePaint(setting.value);
  return setting.mode !== 'auto' && hasVisiblePaint(setting.light ?? setting.dark ?? setting.color);
}
