/** What other areas use of the data pages. */
export { FeishuBitableResourcesDrawer } from './connectors/FeishuBitableResourcesDrawer';
export { KingdeeFieldsDrawer } from './connectors/KingdeeFieldsDrawer';
export {
  getLogText,
  getStateTextDetail,
  stateIsFailed,
  stateIsLoading,
  useTaskLogStatusDict,
  useTaskStatusDict,
  useTaskTypeDict,
} from './parts/taskStatus';
export { SheetPreview } from './sheets/preview/SheetPreview';
