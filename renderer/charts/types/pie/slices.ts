import { chartshow } from '../../core/base/chartshow';
import type { OptionTarget } from '../../core/options/target';

/** One slice of a pie, with the row that it stands for. */
export interface Slice {
  name: string;
  value: unknown;
  /** The value as it is shown. */
  formattedValue: unknown;
  /** Null for the slice that stands for several rows. */
  sourceIndex: number | null;
  sourceDimensionValue?: unknown;
  isOther?: boolean;
  /** How many rows were merged, and which. */
  mergedCount?: number;
  sourceIndexes?: number[];
}

/** A slice for each row that has the measure, however many there are. */
export function slicesOf({ dataConfig, dataHandler }: OptionTarget): Slice[] {
  const dimension = dataHandler.renderIndexs.at(-1);
  const [measure] = dataConfig.columns ?? [];
  if (!dimension || !measure) return [];
  const names = dataHandler.getFormatDataByColumn(dimension.uuid);
  const members = dataHandler.getDataByColumn(dimension.uuid);
  const values = dataHandler.getDataByColumn(measure.uuid);
  const texts = dataHandler.getFormatDataByColumn(measure.uuid);
  return members.flatMap((sourceDimensionValue, sourceIndex) => {
    const value = values[sourceIndex];
    if (value === undefined) return [];
    const [name, formattedValue] = [String(names[sourceIndex] ?? ''), texts[sourceIndex]];
    return [{ name, value, formattedValue, sourceIndex, sourceDimensionValue }];
  });
}

export const MERGE = 'merge';

interface PieDataLimit {
  show?: boolean;
  /** How many slices are drawn. */
  dataTruncationLength?: unknown;
  /** What happens to the rows beyond that: they are left out, or merged into one slice. */
  overflowMode?: string;
}

interface LimitOptions {
  otherName?: string;
  formatValue?(value: number): unknown;
}

/** What a slice takes of the circle. Less than nothing can't be drawn. */
const shareOf = ({ value }: Slice): number => Math.max(0, Number(value) || 0);

function limitOf({ show, dataTruncationLength, overflowMode }: PieDataLimit): number {
  const length = Math.floor(Number(dataTruncationLength));
  // One slice alone would be the merged one, and say nothing.
  const least = overflowMode === MERGE ? 2 : 1;
  return show && length >= least ? length : Number.POSITIVE_INFINITY;
}

/** Keeps the slices within the data limit of a pie. */
export function applyPieDataLimit(
  rows: readonly Slice[],
  config?: PieDataLimit,
  { otherName = 'Other', formatValue = (value) => value }: LimitOptions = {},
): Slice[] {
  const copies = rows.map((row) => ({ ...row }));
  const limit = limitOf(config ?? {});
  if (limit === Number.POSITIVE_INFINITY) return copies;
  if (config?.overflowMode !== MERGE) return copies.slice(0, limit);
  const sorted = copies.sort((one, other) => shareOf(other) - shareOf(one));
  if (sorted.length <= limit) return sorted;

  const own = sorted.filter(({ name }) => name !== otherName);
  const merged = [...own.slice(limit - 1), ...sorted.filter(({ name }) => name === otherName)];
  const value = merged.reduce((sum, slice) => sum + shareOf(slice), 0);
  const sources = merged.flatMap(({ sourceIndex, sourceIndexes }) => sourceIndexes ?? sourceIndex);
  const other: Slice = {
    name: otherName,
    value,
    formattedValue: formatValue(value),
    isOther: true,
    mergedCount: merged.length,
    sourceIndex: null,
    sourceIndexes: sources.filter((source) => source !== null),
  };
  return [...own.slice(0, limit - 1), other];
}

/** The slices that the data limit of the widget leaves. */
export function drawnSlices(target: OptionTarget): Slice[] {
  const { dataConfig, dataHandler, TRUNCATION_PARMAS } = target;
  const [measure] = dataConfig.columns ?? [];
  const { use: show, num: dataTruncationLength, overflowMode } = TRUNCATION_PARMAS;
  const slices = applyPieDataLimit(
    slicesOf(target),
    { show, dataTruncationLength, overflowMode },
    {
      otherName: chartshow.t('qita'),
      formatValue: (value) => (measure ? dataHandler.formatValue(measure, value) : value),
    },
  );
  const other = slices.find(({ isOther }) => isOther);
  const total = other && measure && dataHandler.joinRows(measure, [other.sourceIndexes ?? []]);
  if (total) other.formattedValue = dataHandler.formatValue(measure, total[0]);
  return slices;
}
