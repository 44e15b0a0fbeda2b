/** What designers of reports and dashboards use: the editor of a query panel, and the pickers of datasets. */
export { AddApiDataSet } from './apiPicker';
export { CustomDatasetDialog } from './datasetPicker';
export { lmSearchManage } from './manager';
