import type { SheetCell } from '../../../contracts/sheet';
import { kindOf } from '../../grid/cells/elements';
import { cellDataTypeDict, cellValueTypeDict } from '../../grid/designer/choices';

/** What a cell shows, as the author calls it: "数值", "二维码". */
export const elementName = (cell: SheetCell | null): string =>
  cellValueTypeDict[(cell && kindOf(cell)) ?? ''] ??
  cellDataTypeDict[String(cell?.binding?.fieldType ?? cell?.dataType ?? 'text')] ??
  '文本';
