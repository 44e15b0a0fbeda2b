/** What other areas use of the portal and of the reports' viewers. */
export { PublishButtons } from './publishing/PublishButtons';
export { DashboardExportMenu } from './viewers/ad-hoc/DashboardExportMenu';
export { useDataSets } from './viewers/ad-hoc/useDataSets';
export { type EditedLink, PenetrationDialog, type PenetrationDialogHandle } from './viewers/PenetrationDialog';
export { onUpdateData } from './viewers/sheetData';
