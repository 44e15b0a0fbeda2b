import type { DashboardConfig } from '../../../contracts/dashboard';
import { layersOf } from '../../canvas/edits/layers';
import { MAX_LAYERS } from '../../layers/layerTree';
import { walkLayers } from '../../layers/nodes';
import { paletteEntry } from '../../palette';
import { widgetTypes } from '../../runtime/types';

const CONTROLS: readonly string[] = ['filters', 'selectors'];
const controlTypes = new Set(widgetTypes.flatMap(({ type, group }) => (CONTROLS.includes(group) ? [type] : [])));

/** The filter controls of a dashboard, by which a click can hand on what readers have chosen. */
export const collectFilterChartData = (config: DashboardConfig): { name: string; value: string }[] =>
  [...walkLayers(layersOf(config), MAX_LAYERS)].flatMap(({ node: { id, type = '', name, random = '' } }) =>
    controlTypes.has(type) ? [{ name: `${name || paletteEntry(type)?.text}  ${random}`.trim(), value: id }] : [],
  );
