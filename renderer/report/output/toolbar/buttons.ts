import type { QueryParam } from '../../../contracts/query';
import type { SheetToolbarButton } from '../../../contracts/sheet';
import { lines, NEXT_SVG, PREVIOUS_SVG, SEARCH_OUTLINED_SVG } from '../../../widgets/base/icons';

export const ButtonType = {
  First: 1,
  Previous: 2,
  Page: 3,
  Next: 4,
  Last: 5,
  Print: 6,
  Export: 7,
  Custom: 8,
  Query: 10,
} as const;

/** What stands on a button whose author has changed nothing. */
export const USUAL: Readonly<Record<number, { text: string; icon: string } | undefined>> = {
  [ButtonType.First]: { text: '首页', icon: lines('M10.6 2.8 5.3 8l5.3 5.2', 'M3.4 2.8v10.4') },
  [ButtonType.Previous]: { text: '上一页', icon: PREVIOUS_SVG },
  [ButtonType.Page]: { text: '页码', icon: '' },
  [ButtonType.Next]: { text: '下一页', icon: NEXT_SVG },
  [ButtonType.Last]: { text: '末页', icon: lines('m5.4 2.8 5.3 5.2-5.3 5.2', 'M12.6 2.8v10.4') },
  [ButtonType.Print]: {
    text: '打印',
    icon: lines('M4.4 5.6V2.2h7.2v3.4', 'M4.4 11.4H2.2V5.6h11.6v5.8h-2.2', 'M4.4 9.2h7.2v4.6H4.4Z'),
  },
  [ButtonType.Export]: { text: '导出', icon: lines('M8 2.4v7.4', 'm4.9 6.9 3.1 3 3.1-3', 'M2.6 11v2.6h10.8V11') },
  [ButtonType.Query]: { text: '查询', icon: SEARCH_OUTLINED_SVG },
};

/** What a report can be exported as; the codes are those of the button's settings. */
export const ExportKind = { Csv: 1, Text: 2, Pdf: 3, Excel: 4, Batch: 5 } as const;

const isYes = (value: unknown) => Number(value) === 1;

/** The settings of an export button; without one those of the last that is shown. */
export function getExportOptions(buttons: readonly SheetToolbarButton[], given?: SheetToolbarButton) {
  const button = given ?? buttons.findLast(({ type, show }) => type === ButtonType.Export && show);
  const { exportHiddenColumns, exportFormulas, exportFileName } = button ?? {};
  return {
    exportHideCol: isYes(exportHiddenColumns),
    exportFormula: isYes(exportFormulas),
    ...(exportFileName && { fileName: exportFileName }),
  };
}

export const EXPORT_BATCH = 1;
export const PRINT_BATCH = 2;
export type BatchModel = typeof EXPORT_BATCH | typeof PRINT_BATCH;

/** The parameters of which a batch takes several values each. None: there is no batch. */
export function batchParams(
  buttons: readonly SheetToolbarButton[],
  definitions: readonly QueryParam[],
  model: BatchModel,
): QueryParam[] {
  const lists = buttons.flatMap(({ type, show, isBatchExport, exportParams, isBatchPrint, printParams }) => {
    if (!show) return [];
    if (model === EXPORT_BATCH) return type === ButtonType.Export && isBatchExport ? [exportParams ?? []] : [];
    return type === ButtonType.Print && isBatchPrint ? [printParams ?? []] : [];
  });
  const ids = new Set(lists.find((list) => list.length > 0)?.map(String));
  return definitions.filter(({ id }) => ids.has(String(id)));
}
