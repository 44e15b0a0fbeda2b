import type { SheetRecord } from '../../../contracts/sheet';

/** What a record holds beside name, settings, cells and merges, in the order in which it is written. */
export const SAVED_FIELDS = [
  'validations',
  'penetrates',
  'groupConfig',
  'dataGroupConfig',
  'XAxle',
  'printRepeat',
  'printParams',
  'ybi_vtotalDis',
  'ybi_htotalDis',
  'workBookPrint',
  'sheetScale',
  'collapse',
  'error_msg',
  'printOptions',
  'warnMap',
  'waterMask',
  'toolbarButtonList',
  'paramsConfig',
  'dataConfig',
  'apiConfig',
  'thirdDatasetConfig',
  'waterMaskImageConfig',
  'or',
  'oc',
  'viewReportType',
  '_sheetPaging',
  'columnsPaging',
  'groupPagingRanges',
  'columnsReportConfig',
  'treeReportConfig',
  'hyperlinks',
  'comments',
  'sheetPageBase',
  'showSheetTabs',
  'pageProtection',
  'showRowCol',
] as const satisfies (keyof SheetRecord)[];

/** What undo brings back beside the cells. The zoom stays as the user has it. */
export const KEPT_FIELDS = [
  'styles',
  'freeze',
  'settings',
  ...SAVED_FIELDS.filter((field) => field !== 'sheetScale'),
] as const;
