import type { SeriesOption } from '../../../../platform/drawing';
import { lengthOf } from '../categoryLabels';
import { change } from './changes';
import { type EncodingContext, isContinuous, numberIn } from './context';
import { type Row, valueIn } from './fields';
import { type EncodedPoint, type EncodingJob, seriesOf, withoutOwnColour } from './points';
import { applyEncodingVisualMaps, type CategoryScaleRequest, type ColourScaleRequest } from './visualMaps';

/** Whether a scale from one colour to the other fits the values of the colour field. */
export const hasNumericColour = ({ context, rows }: Pick<EncodingJob, 'context' | 'rows'>): boolean =>
  isContinuous(context) && rows.some((row) => Number.isFinite(numberIn(row, context.colorField!)));

/** The colour value of a row as it stands in the value list of a point; empty when it is no number. */
export function colourValue(row: Row, { colorField }: EncodingContext): number | null {
  const value = colorField ? numberIn(row, colorField) : Number.NaN;
  return Number.isFinite(value) ? value : null;
}

/** How the points of a kind hold their value and their colour, so that a scale can read it. */
export interface PointLayout {
  dimensions: string[];
  encode: Record<string, unknown>;
  valuesOf(value: unknown, index: number, colour: number | null, series: SeriesOption): unknown[];
}

/** Moves the colours of the points into their values, and leaves the rest to a scale. */
export function rewritePoints(job: EncodingJob, targets: readonly SeriesOption[], layout: PointLayout): void {
  const { dimensions, encode, valuesOf } = layout;
  for (const series of targets) {
    if (!series.data) continue;
    const data = (series.data as EncodedPoint[]).map((point, index) => {
      const colour = colourValue(point.__visualEncodingRow ?? {}, job.context);
      return {
        ...withoutOwnColour(point),
        value: valuesOf(point.value, index, colour, series),
        __visualEncodingValue: point.value,
        __visualEncodingColor: colour,
      };
    });
    change(job.chartOptions, series, { dimensions, encode, data });
  }
}

type Placing = Partial<Pick<ColourScaleRequest, 'dimension' | 'is3D' | 'seriesIndexes'>>;

/** A scale of numbers, which colours the series unless it is told to colour none. */
function colourScaleOf(job: EncodingJob, placing: Placing = {}): ColourScaleRequest {
  const { colorField, colorExtent: extent, colorSettings: settings } = job.context;
  return { field: colorField!, extent, settings, seriesCount: seriesOf(job).length, ...placing };
}

/** What an entry of a scale takes beside its name, and a letter of the name, in pixels. */
const BESIDE_NAME = 34;
const LETTER = 12;

/** As many of the values that marks have as fit into one line; a scale can't turn pages. */
function categoriesOf({ context, drawn, width = Number.POSITIVE_INFINITY }: EncodingJob): CategoryScaleRequest {
  const { colorField, colorMap } = context;
  const own = new Set(drawn?.map((row) => colorField && String(valueIn(row, colorField) ?? '')));
  let taken = 0;
  const shown = [...colorMap].filter(([name]) => {
    if (own.size > 0 && !own.has(name)) return false;
    taken += lengthOf(name) * LETTER + BESIDE_NAME;
    return taken <= width;
  });
  return { categories: shown.map(([name]) => name), colors: shown.map(([, colour]) => colour), seriesCount: 0 };
}

/** Lets a scale of numbers colour the points. */
export function placeColourScale(job: EncodingJob, placing: Placing = {}): void {
  applyEncodingVisualMaps({ chartOptions: job.chartOptions, color: colourScaleOf(job, placing) });
  job.context.hasEncodingVisualMap = true;
}

/** Explains the colours and sizes that the points already have. */
export function explainMarks(job: EncodingJob, { replaceNativeVisualMap = false } = {}): void {
  const { chartOptions, context } = job;
  const { colorField, sizeField, sizeExtent, sizeSettings } = context;
  const colours = hasNumericColour(job) ? colourScaleOf(job, { seriesIndexes: [] }) : categoriesOf(job);
  applyEncodingVisualMaps({
    chartOptions,
    color: colorField && !('categories' in colours && colours.categories.length === 0) ? colours : undefined,
    size: sizeField && { field: sizeField, extent: sizeExtent, settings: sizeSettings, seriesCount: 0 },
    replaceNativeVisualMap,
  });
  context.hasEncodingVisualMap = true;
}
