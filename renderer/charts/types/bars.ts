import { bar } from './bar';
import { bar3D } from './bar3D';
import { bidirectional } from './bidirectional';
import { comparisonBar } from './comparisonBar';
import { fallBar } from './fallBar';
import { groupBar } from './groupBar';
import { pareto } from './pareto';
import { partitionBar } from './partitionBar';
import { partitionLine } from './partitionLine';
import { percentStackBar } from './percentStackBar';
import { pictorialBar } from './pictorialBar';
import { polarBar } from './polarBar';
import { stackLineBar } from './stackLineBar';
import type { TypeRecord } from './TypeRecord';
import { yBar } from './yBar';
import { yStackLineBar } from './yStackLineBar';

/** Charts with bars. */
export const bars: readonly TypeRecord[] = [
  bar,
  yBar,
  groupBar,
  percentStackBar,
  stackLineBar,
  yStackLineBar,
  pareto,
  fallBar,
  pictorialBar,
  polarBar,
  bar3D,
  bidirectional,
  comparisonBar,
  partitionBar,
  partitionLine,
];
