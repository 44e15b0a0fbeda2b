import { compileBar3D } from '../options/encodings/compilers/bar3D';
import { compileBidirectional } from '../options/encodings/compilers/bidirectional';
import { compileEvent, compileHorizontalEvent } from '../options/encodings/compilers/event';
import { compileHeatmap } from '../options/encodings/compilers/heatmap';
import { compilePareto } from '../options/encodings/compilers/pareto';
import { compilePictorialBar } from '../options/encodings/compilers/pictorialBar';
import { compilePolarBar } from '../options/encodings/compilers/polarBar';
import { compileWordcloud } from '../options/encodings/compilers/wordcloud';
import { LABEL_POSITIONS } from '../options/encodings/labels';
import type { ChartDefinition } from './ChartDefinition';

type Traits = Partial<ChartDefinition>;

const { inside, beside } = LABEL_POSITIONS;
const graph: Traits = { labelPlace: 'none', categoryAxis: 'none', encoding: { labelPosition: beside } };
const nested: Traits = { labelPlace: 'none', categoryAxis: 'none', encoding: { labelPosition: inside } };

/**
 * What the engine knows of types that are still to come, by their keys. Each type takes its entry along into its own
 * `definition`; with the last one this table goes.
 */
export const TRAITS_TO_COME: Readonly<Record<string, Traits>> = {
  // Bars
  PictorialBar: { labelPlace: 'first', seriesShow: 0, encoding: { compile: compilePictorialBar } },
  Pareto: { labelPlace: 'first', seriesShow: 0, encoding: { compile: compilePareto } },
  FallBar: { seriesShow: 1 },
  Bidirectional: { categoryAxis: 'yAxis', encoding: { compile: compileBidirectional } },
  ComparisonBar: { categoryAxis: 'yAxis' },
  PolarBar: { categoryAxis: 'radiusAxis', encoding: { compile: compilePolarBar } },
  bar3D: { encoding: { compile: compileBar3D } },
  // Lines, areas, pies, points and dials
  // Maps and statistics
  ChinaAreaMap: { categoryAxis: 'none', ignoresSelector: true },
  Thermal: {
    labelPlace: 'first',
    encoding: { compile: (job) => compileHeatmap(job, 3), labelPosition: inside },
  },
  PolarLine: { categoryAxis: 'radiusAxis' },
  // Display widgets, hierarchies and flows
  HorizontalEvent: { encoding: { compile: compileHorizontalEvent } },
  VerticalEvent: { encoding: { compile: compileEvent } },
  ClusteredYBar: { categoryAxis: 'yAxis' },
  CalendarHeatmap: nested,
  RectTree: nested,
  Flora: nested,
  Tree: graph,
  Sankey: graph,
  Relation: graph,
  Wordcloud: { labelPlace: 'none', categoryAxis: 'none', encoding: { compile: compileWordcloud } },
};
