import { compileHeatmap } from '../options/encodings/compilers/heatmap';
import { LABEL_POSITIONS } from '../options/encodings/labels';
import type { ChartDefinition } from './ChartDefinition';

type Traits = Partial<ChartDefinition>;

const { inside } = LABEL_POSITIONS;

/**
 * What the engine knows of types that are still to come, by their keys. Each type takes its entry along into its own
 * `definition`; with the last one this table goes.
 */
export const TRAITS_TO_COME: Readonly<Record<string, Traits>> = {
  // Bars
  // Lines, areas, pies, points and dials
  // Maps and statistics
  ChinaAreaMap: { categoryAxis: 'none', ignoresSelector: true },
  Thermal: {
    labelPlace: 'first',
    encoding: { compile: (job) => compileHeatmap(job, 3), labelPosition: inside },
  },
  PolarLine: { categoryAxis: 'radiusAxis' },
};
