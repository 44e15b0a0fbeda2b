import { listOf } from '../../../../kernel/records';
import type { SeriesOption } from '../../../../platform/drawing';
import type { PalettePlaces } from '../nameColours';
import { undoEncodings } from './changes';
import { explainMarks } from './colourScale';
import { compileFlowMap } from './compilers/flowMap';
import { compileFlows } from './compilers/flows';
import { compileHeatmap } from './compilers/heatmap';
import { compileNestedSeries } from './compilers/nestedSeries';
import { compileParallel } from './compilers/parallel';
import { buildContext, fitExtents } from './context';
import { applyLabels } from './labels';
import { type EncodingJob, summariesOf } from './points';
import { summarizeRows, toRows } from './rows';
import { type RowsBehind, readEncodings } from './settings';
import { applyDetailTooltip } from './tooltip';
import { compileMarks } from './variableBars';

type Compiler = (job: EncodingJob) => void;

/** By the kind of the first series: marks that are no plain points, whatever type draws them. */
const SERIES_COMPILERS: Readonly<Record<string, Compiler>> = {
  heatmap: compileHeatmap,
  parallel: compileParallel,
  treemap: compileNestedSeries,
  sunburst: compileNestedSeries,
  tree: compileNestedSeries,
  sankey: compileFlows,
};

function compilerOf([first, second]: readonly SeriesOption[]): Compiler {
  if (second?.type === 'lines') return compileFlowMap;
  return SERIES_COMPILERS[first?.type ?? ''] ?? compileMarks;
}

interface EncodingRequest extends Omit<EncodingJob, 'rows' | 'encodings' | 'context' | 'drawn' | 'summaryOf'> {
  visualEncodings: unknown;
  data: unknown;
  palettePlaces?: PalettePlaces;
  /** For each drawn row, the positions of the data that it was made of. */
  rowsBehind?: readonly (readonly number[])[];
  behind?: RowsBehind;
}

/** Binds fields to the look of what a chart has drawn. What an earlier call did is taken back first. */
export function compileVisualEncodings(asked: EncodingRequest): void {
  const { visualEncodings, data, rowsBehind, behind, palettePlaces, ...request } = asked;
  const { traits, chartOptions } = request;
  undoEncodings(chartOptions);
  const encodings = readEncodings(visualEncodings);
  if (!encodings) return;
  encodings.behind = behind;
  const rows = toRows(data);
  const context = buildContext(rows, encodings, palettePlaces);
  const summaryOf = (places: readonly number[]) =>
    summarizeRows(
      places.flatMap((place) => rowsBehind?.[place] ?? []).map((row) => rows[row]!),
      encodings,
    );
  const drawn = rowsBehind?.map((_, place) => summaryOf([place]));
  const job: EncodingJob = { ...request, rows, encodings, context, drawn, ...(rowsBehind && { summaryOf }) };
  // Each mark may take several rows together.
  fitExtents(context, drawn ?? [...summariesOf(job).values()]);
  const compile = traits.encoding?.compile ?? compilerOf(listOf<SeriesOption>(chartOptions.series));
  compile(job);
  if (!context.hasEncodingLabels) applyLabels(job);
  if (encodings.label.show === false) traits.encoding?.hideLabel?.(job);
  if (!context.hasEncodingTooltip) applyDetailTooltip(job);
  if (!context.hasEncodingVisualMap) explainMarks(job);
}
