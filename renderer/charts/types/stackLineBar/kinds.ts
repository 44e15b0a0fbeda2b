import { isGiven, isRecord, listOf, type PlainRecord, recordOf, recordsIn } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import { isLegacyMeasurePlaceholder } from '../../core/options/seriesColours';

/** What the author says of a series: by its position, by its name, or at its place where older records name none. */
export function findComboSeriesConfig(configs: unknown, seriesName: unknown, index: number): PlainRecord | null {
  const entries = recordsIn(configs);
  const placed = entries.find(({ seriesIndex }) => isGiven(seriesIndex) && Number(seriesIndex) === index);
  const named = placed ?? entries.find(({ name }) => name === seriesName);
  return named ?? (isLegacyMeasurePlaceholder(entries[index]?.name) ? entries[index]! : null);
}

const numberOf = (...values: unknown[]) => values.filter(isGiven).map(Number).find(Number.isFinite);

/** Draws a series as bars, a line or an area. */
export function applyComboSeriesType(series: SeriesOption, kind: unknown, config: PlainRecord = {}): SeriesOption {
  const isArea = kind === 'area';
  const isLine = isArea || kind === 'line';
  const { areaStyle, stack: _, ...own } = series;
  Object.assign(own, { type: isLine ? 'line' : 'bar' });
  if (!isLine) return own;
  const width = numberOf(config.lineWidth);
  return {
    ...own,
    showSymbol: config.showSymbol ?? true,
    symbolSize: numberOf(config.lineSymbolSize, config.symbolSize) ?? 6,
    smooth: config.smooth ?? false,
    lineStyle: {
      ...own.lineStyle,
      ...(isGiven(config.lineType) && { type: config.lineType }),
      ...(width !== undefined && { width }),
    },
    ...(isArea && { areaStyle: { opacity: 0.3, ...(areaStyle as object | undefined) } }),
  };
}

/** What a new chart shows: bars and a line, and further measures as a stack. */
export const mixSample = (series: readonly SeriesOption[]): SeriesOption[] =>
  series.map((one, position) => {
    if (position === 1) return { ...one, type: 'line', showSymbol: false, lineStyle: { width: 2 } };
    return { ...one, type: 'bar', barWidth: '30%', ...(position > 1 && { stack: 'stackGroup' }) };
  });

/** Some records say beside the kind of a series which axis it belongs to. The settings of the second axis have that by now. */
export function moveAxesOfSeries(extensions: PlainRecord): void {
  const { seriesMix, rightYAxis } = extensions;
  const entries = mixOf(seriesMix);
  if (mixOf(rightYAxis).length > 0 || !entries.some(({ referenceLine }) => isGiven(referenceLine))) return;
  const placed = entries.map(({ name, uuid, seriesIndex, referenceLine = 0 }, place) => ({
    name,
    ...(isGiven(uuid) && { uuid }),
    ...(isGiven(seriesIndex) && { seriesIndex }),
    ...(isLegacyMeasurePlaceholder(name) && { seriesIndex: place }),
    referenceLine,
  }));
  const kinds = entries.map(({ referenceLine: _, ...entry }) => entry);
  extensions.seriesMix = { ...recordOf(seriesMix), colums_label: kinds };
  extensions.rightYAxis = { ...recordOf(rightYAxis), colums_label: placed };
}

/** The entries that authors make for single series. */
export const mixOf = (seriesMix: unknown): PlainRecord[] =>
  isRecord(seriesMix) ? listOf(seriesMix.colums_label).filter(isRecord) : [];
