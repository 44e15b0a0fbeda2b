import type { Json } from '../../../../contracts/widget';
import { isAsTree, isInColumns } from '../../../engine/analyze/reportSettings';
import type { DataProxy } from '../../../grid/model/DataProxy';
import type { DesignHost } from '../../contracts';

/** An ordinary sheet, one in columns, or a tree. */
export const Style = { Plain: 0, Columns: 1, Tree: 2 } as const;
export type Style = (typeof Style)[keyof typeof Style];

type Settings = Pick<DataProxy, 'columnsReportConfig' | 'treeReportConfig'>;

/** How a sheet is laid out in a report of this kind. */
export function styleOf({ columnsReportConfig, treeReportConfig }: Settings, view: unknown): Style {
  if (isInColumns(columnsReportConfig as Json | undefined, view)) return Style.Columns;
  return isAsTree(treeReportConfig as Json | undefined, view) ? Style.Tree : Style.Plain;
}

function withStyle(data: DataProxy, style: Style): void {
  const { columnsReportConfig: columns, treeReportConfig: tree } = data;
  if (columns) data.columnsReportConfig = { ...columns, enabled: style === Style.Columns };
  if (tree) data.treeReportConfig = { ...tree, enabled: style === Style.Tree };
}

/**
 * Lays the sheet in front out anew. The kind of the report is the one style that its sheets have beside the ordinary one,
 * and none where they have both; so all other sheets say what they are, where that would change.
 */
export function setStyle({ spreadSheet, report }: DesignHost, style: Style, set: DesignHost['set']): void {
  const { datas, sheet } = spreadSheet;
  const styles = new Map(datas.map((data) => [data, styleOf(data, report.viewReportType)]));
  styles.set(sheet.data, style);
  const used = [...new Set(styles.values())].filter((each) => each !== Style.Plain);
  const viewReportType = used.length > 1 ? undefined : (used[0] ?? Style.Plain);
  for (const [data, own] of styles) {
    if (data === sheet.data || styleOf(data, viewReportType) !== own) data.changeData(() => withStyle(data, own));
  }
  set({ viewReportType });
}
