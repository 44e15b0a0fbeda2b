import { listOf } from '../../../../kernel/records';
import type { SeriesOption } from '../../../../platform/drawing';
import { undoEncodings } from './changes';
import { explainMarks } from './colourScale';
import { compileBar3D } from './compilers/bar3D';
import { compileBidirectional } from './compilers/bidirectional';
import { compileEvent } from './compilers/event';
import { compileFlowMap } from './compilers/flowMap';
import { compileGauge } from './compilers/gauge';
import { compileHeatmap } from './compilers/heatmap';
import { compileNestedSeries } from './compilers/nestedSeries';
import { compileParallel } from './compilers/parallel';
import { compilePareto } from './compilers/pareto';
import { normalizePercentSeries } from './compilers/percentSeries';
import { compilePictorialBar } from './compilers/pictorialBar';
import { compilePie3D } from './compilers/pie3D';
import { compilePolarBar } from './compilers/polarBar';
import { compileProgressBar } from './compilers/progressBar';
import { compileRing } from './compilers/ring';
import { compileWaterFill } from './compilers/waterFill';
import { compileWordcloud } from './compilers/wordcloud';
import { buildContext, extentOf } from './context';
import { applyLabels, applySpecialLabelVisibility } from './labels';
import { decorateExistingSeries, type EncodingJob, summariesOf } from './points';
import { toRows } from './rows';
import { readEncodings } from './settings';
import { applyDetailTooltip } from './tooltip';
import { compileVariableBars } from './variableBars';

type Compiler = (job: EncodingJob) => void;

/** The kinds whose marks are no plain points of a series. */
const COMPILERS: Readonly<Record<string, Compiler>> = {
  bar3D: compileBar3D,
  Bidirectional: compileBidirectional,
  PictorialBar: compilePictorialBar,
  PolarBar: compilePolarBar,
  Pareto: compilePareto,
  Gauge: compileGauge,
  ProgressGauge: compileGauge,
  Ring: compileRing,
  ProgressBar: compileProgressBar,
  WaterFill: compileWaterFill,
  Wordcloud: compileWordcloud,
  HorizontalEvent: compileEvent,
  Event: compileEvent,
};

/** The same by the kind of the first series, whatever the chart is called. */
const SERIES_COMPILERS: Readonly<Record<string, Compiler>> = {
  heatmap: compileHeatmap,
  parallel: compileParallel,
  treemap: compileNestedSeries,
  sunburst: compileNestedSeries,
  tree: compileNestedSeries,
};

const PERCENT_STACKS = ['PercentStackBar', 'PercentStackArea', 'GroupPercentStackBar'];

/** One value for all rows: it has its label in a place of its own, and a scale would explain nothing. */
const OF_ONE_VALUE: readonly Compiler[] = [compileGauge, compileRing, compileWaterFill];

/** Their marks stand for one row each, or for all. */
const OF_SINGLE_ROWS: readonly Compiler[] = [
  compileParallel,
  compileFlowMap,
  compileGauge,
  compileRing,
  compileWaterFill,
];

/** The scales reach as far as the marks, each of which may take several rows together. */
function fitExtents(job: EncodingJob): void {
  const { context } = job;
  const marks = [...summariesOf(job).values()];
  context.colorExtent = extentOf(marks, context.colorField);
  context.sizeExtent = extentOf(marks, context.sizeField);
}

function compilerOf(chartType: string, [first, second]: readonly SeriesOption[]): Compiler | undefined {
  if (Object.hasOwn(COMPILERS, chartType)) return COMPILERS[chartType];
  if (first?.pieData) return compilePie3D;
  if (second?.type === 'lines') return compileFlowMap;
  return SERIES_COMPILERS[first?.type ?? ''];
}

interface EncodingRequest extends Omit<EncodingJob, 'rows' | 'encodings' | 'context'> {
  visualEncodings: unknown;
  data: unknown;
}

/** Binds fields to the look of what a chart has drawn. What an earlier call did is taken back first. */
export function compileVisualEncodings({ visualEncodings, data, ...request }: EncodingRequest): void {
  const { chartType, chartOptions } = request;
  undoEncodings(chartOptions);
  const encodings = readEncodings(visualEncodings);
  if (!encodings) return;
  const rows = toRows(data);
  const job: EncodingJob = { ...request, rows, encodings, context: buildContext(rows, encodings) };
  const compile = compilerOf(chartType, listOf<SeriesOption>(chartOptions.series));
  if (!compile || !OF_SINGLE_ROWS.includes(compile)) fitExtents(job);
  if (compile) compile(job);
  else compileMarks(job);
  if (PERCENT_STACKS.includes(chartType)) normalizePercentSeries(chartOptions);
  const isOneValue = compile !== undefined && OF_ONE_VALUE.includes(compile);
  if (!isOneValue && compile !== compileProgressBar) applyLabels(job);
  applySpecialLabelVisibility(job);
  if (compile !== compilePie3D) applyDetailTooltip(job);
  if (!isOneValue && !job.context.hasEncodingVisualMap) explainMarks(job);
}

/** Points, bars, lines and slices. */
function compileMarks(job: EncodingJob): void {
  decorateExistingSeries(job);
  if (job.context.sizeField) compileVariableBars(job);
}
