import { area } from './area';
import { dualAxis } from './dualAxis';
import { funnel } from './funnel';
import { gauge } from './gauge';
import { groupArea } from './groupArea';
import { groupLine } from './groupLine';
import { line } from './line';
import { percentStackArea } from './percentStackArea';
import { pie, rosePie } from './pie';
import { pie3D } from './pie3D';
import { bubble, scatterPoint } from './points';
import { progressBar } from './progressBar';
import { ring } from './ring';
import { stackArea } from './stackArea';
import type { TypeRecord } from './TypeRecord';
import { textProgressBar } from './textProgressBar';
import { waterFill } from './waterFill';

/** Lines, areas, pies, points and dials. */
export const lines: readonly TypeRecord[] = [
  line,
  area,
  stackArea,
  percentStackArea,
  dualAxis,
  groupLine,
  groupArea,
  pie,
  rosePie,
  pie3D,
  funnel,
  scatterPoint,
  bubble,
  gauge,
  ring,
  waterFill,
  progressBar,
  textProgressBar,
];
