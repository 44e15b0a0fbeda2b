import type { PermissionId } from './permissions';

/** The rights to reports, by their kind. */
export const REPORT_RIGHTS = {
  dashboard: {
    see: 'm_dashboard',
    add: 'f_dashboard_add',
    edit: 'f_dashboard_edit',
    del: 'f_dashboard_del',
    share: 'f_dashboard_share',
    publish: 'f_dashboard_publish',
    export: 'f_dashboard_export',
  },
  adHoc: {
    see: 'm_adhoc',
    add: 'f_adhoc_add',
    edit: 'f_adhoc_edit',
    del: 'f_adhoc_del',
    share: 'f_adhoc_share',
    publish: 'f_adhoc_publish',
    export: 'f_adhoc_export',
  },
  spreadsheet: {
    see: 'm_report',
    add: 'f_report_add',
    edit: 'f_report_edit',
    del: 'f_report_del',
    share: 'f_report_share',
    publish: 'f_report_publish',
    export: 'f_report_export',
  },
  html: {
    see: 'm_document',
    add: 'f_document_add',
    edit: 'f_document_edit',
    del: 'f_document_del',
    share: 'f_document_share',
    publish: 'f_document_publish',
    export: 'f_document_export',
  },
} as const satisfies Record<string, Record<string, PermissionId>>;
