/** What hosts of a query panel use: the record's readers, the form, and its faces. */

export { LMSelect } from './controls/multiSelect';
export { lmSearchPanel } from './faces/dialog';
export { pagePanelParams } from './faces/holder';
export { moblieToolbarPanelParams } from './faces/mobileToolbar';
export type { OptionLoader } from './form/association';
export { conditionsOf } from './form/conditions';
export type { SheetResult } from './form/options';
export {
  DATASET_PARAMETER,
  getDefaultQuery,
  getParamsButtonConfig,
  getParamsConfig,
  isChoice,
  kindOf,
  queryButtonText,
  takesDatasetOptions,
} from './records';
