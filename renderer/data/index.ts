/** What other areas use of the data pages. */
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
