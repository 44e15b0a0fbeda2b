import { areaMap } from './areaMap';
import { boxPlot } from './boxPlot';
import { candlestick } from './candlestick';
import { gisMap } from './gisMap';
import { histogram } from './histogram';
import { jsonMap, svgMap } from './outlineMaps';
import { polarLine } from './polarLine';
import { routeMap } from './routeMap';
import type { TypeRecord } from './TypeRecord';
import { themeRiver } from './themeRiver';
import { thermal } from './thermal';
import { violinPlot } from './violinPlot';

/** Maps and statistics. */
export const maps: readonly TypeRecord[] = [
  areaMap,
  gisMap,
  routeMap,
  svgMap,
  jsonMap,
  thermal,
  boxPlot,
  violinPlot,
  histogram,
  candlestick,
  themeRiver,
  polarLine,
];
