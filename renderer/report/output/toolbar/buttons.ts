import type { QueryParam } from '../../../contracts/query';
import type { SheetToolbarButton } from '../../../contracts/sheet';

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
  [ButtonType.First]: { text: '首页', icon: 'first' },
  [ButtonType.Previous]: { text: '上一页', icon: 'previous' },
  [ButtonType.Page]: { text: '页码', icon: '' },
  [ButtonType.Next]: { text: '下一页', icon: 'next' },
  [ButtonType.Last]: { text: '末页', icon: 'last' },
  [ButtonType.Print]: { text: '打印', icon: 'print' },
  [ButtonType.Export]: { text: '导出', icon: 'export' },
  [ButtonType.Query]: { text: '查询', icon: 'query' },
};

/** Older reports say nothing of buttons that show. */
export const isShown = (button: SheetToolbarButton | null | undefined): button is SheetToolbarButton =>
  Boolean(button) && button!.show !== false;

/** What a report can be exported as; the codes are those of the button's settings. */
export const ExportKind = { Csv: 1, Text: 2, Pdf: 3, Excel: 4, Batch: 5 } as const;

const isYes = (value: unknown) => Number(value) === 1;

/** The settings of an export button; without one those of the last that is shown. */
export function getExportOptions(buttons: readonly SheetToolbarButton[], given?: SheetToolbarButton) {
  const button = given ?? buttons.findLast((shown) => shown.type === ButtonType.Export && isShown(shown));
  const { exportHiddenColumns, exportFormulas, exportEmptySheets = 1, exportFileName } = button ?? {};
  return {
    exportHideCol: isYes(exportHiddenColumns),
    exportFormula: isYes(exportFormulas),
    ...(!isYes(exportEmptySheets) && { isFilledOnly: true }),
    ...(exportFileName && { fileName: exportFileName }),
  };
}

export const EXPORT_BATCH = 1;
export const PRINT_BATCH = 2;
export type BatchModel = typeof EXPORT_BATCH | typeof PRINT_BATCH;

/**
 * The parameters of which a batch takes several values each: those that its button names, else those that are meant for
 * batches by themselves. None: there is no batch.
 */
export function batchParams(
  buttons: readonly SheetToolbarButton[],
  definitions: readonly QueryParam[],
  model: BatchModel,
): QueryParam[] {
  const type = model === EXPORT_BATCH ? ButtonType.Export : ButtonType.Print;
  const own = buttons.filter((button) => isShown(button) && button.type === type);
  const named = own
    .map(({ isBatchExport, exportParams, isBatchPrint, printParams }) =>
      model === EXPORT_BATCH ? isBatchExport && exportParams : isBatchPrint && printParams,
    )
    .find((ids) => ids && ids.length > 0);
  const isMeant = ({ id, batchExportPrint }: QueryParam) =>
    named ? named.map(String).includes(String(id)) : isYes(batchExportPrint);
  return own.length > 0 ? definitions.filter(isMeant) : [];
}
