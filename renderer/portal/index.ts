/** What other areas use of the reports' viewers. */
export { type EditedLink, PenetrationDialog, type PenetrationDialogHandle } from './viewers/PenetrationDialog';
