/** What other areas use of the reports' viewers. */
export { useDataSets } from './viewers/ad-hoc/useDataSets';
export { type EditedLink, PenetrationDialog, type PenetrationDialogHandle } from './viewers/PenetrationDialog';
