/*
 * Gathers the section factories of the gallery into one ordered list. The factories are passed on
 * uncalled, so a section's samples are not made here, though importing a section does run its
 * top-level code.
 */
import type { SectionFactory } from '../section';
import { buttons } from './buttons';
import { canvas } from './canvas';
import { chartDesigner } from './chartDesigner';
import { chartParts } from './chartParts';
import { charts } from './charts';
import { choices } from './choices';
import { colours } from './colours';
import { containers } from './containers';
import { controls } from './controls';
import { dashboardDesigner } from './dashboardDesigner';
import { dashboards } from './dashboards';
import { dates } from './dates';
import { designer } from './designer';
import { dialogs } from './dialogs';
import { dropdowns } from './dropdowns';
import { forms } from './forms';
import { freeCanvas } from './freeCanvas';
import { hierarchies } from './hierarchies';
import { inputs } from './inputs';
import { layout } from './layout';
import { olderTables } from './olderTables';
import { popovers } from './popovers';
import { queries } from './queries';
import { reports } from './reports';
import { selects } from './selects';
import { sliders } from './sliders';
import { tabs } from './tabs';
import { themes } from './themes';
import { trees } from './trees';

/**
 * The imports are alphabetical, but this order is set by hand and starts with the basic widgets. A
 * new section needs an entry here as well as an import, since importing it alone does not add it
 * to the list.
 */
export const sections: SectionFactory[] = [
  buttons,
  inputs,
  selects,
  hierarchies,
  dates,
  choices,
  sliders,
  colours,
  forms,
  tabs,
  trees,
  layout,
  popovers,
  dropdowns,
  dialogs,
  canvas,
  designer,
  chartDesigner,
  charts,
  chartParts,
  dashboards,
  themes,
  freeCanvas,
  dashboardDesigner,
  queries,
  containers,
  controls,
  reports,
  olderTables,
];
