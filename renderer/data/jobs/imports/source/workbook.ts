import type { EtlTaskRecord } from '../../../../contracts/jobs';
import { isExtended } from './columns';

type Settings = Pick<EtlTaskRecord, 'excels' | 'columns'>;

/** What keeps the rows of a workbook from being read: the key of a text. */
export function workbookMistake({ excels = {} }: Settings) {
  if (!excels.file_path && !excels.filename) return 'qingshangchuanwenjian' as const;
  return excels.transposition && !excels.cToR?.length ? ('qingxuanzebaoliulie' as const) : undefined;
}

/** Asks for the first rows of the workbook as the import will read it. */
export function workbookRequest({ excels = {}, columns = [] }: Settings, preview_rows = 10) {
  const { transposition = false, cToR = [], field_filter, filter_config_data } = excels;
  const extended = columns.filter(isExtended);
  return {
    file: excels.file_path || excels.filename,
    sheet_name: excels.sheet_name,
    header: excels.header_line || 1,
    start_col: excels.start_line || 'A',
    preview_rows,
    reshape: Boolean(excels.reshape),
    transposition,
    ...(extended.length && {
      columns: extended.map((column) => ({ ...column, setting: JSON.stringify(column.setting ?? {}) })),
    }),
    ...(field_filter && filter_config_data ? { app_params: { filters: filter_config_data } } : {}),
    melt_config: transposition ? { enable: true, id_vars: cToR } : { enable: false, id_vars: [] },
  };
}
