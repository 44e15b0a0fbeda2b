import type { SheetCell } from '../../../../contracts/sheet';
import { REPORT_PREFIX } from '../../../../widgets/report/dom';
import { placeHeaderIcons } from '../../draw/Draw';
import { FOLD_SLOT, ICON_SLOT } from '../../draw/DrawBox';
import type { CellHit } from '../../model/DataProxy';
import type { Sheet } from '../Sheet';

const CONTROL = 10;
/** How near the pointer must be to the end of a header to take hold of it, in sheet pixels. */
export const GRIP = 4;

/** The corner of the selection. */
export const CORNER = `.${REPORT_PREFIX}-selection-corner`;

export type Point = Pick<MouseEvent, 'clientX' | 'clientY'>;

/** The end of a row or column, in its header. */
export interface Grip {
  isColumn: boolean;
  index: number;
  /** Where the row or column begins, in sheet pixels. */
  start: number;
}

export function gripAt(sheet: Sheet, point: Point): Grip | undefined {
  const { data, rules } = sheet;
  // Readers too may widen a column whose numbers are cut off.
  if (data.settings.mode === 'print') return undefined;
  const { x, y } = sheet.pointOf(point);
  const hit = data.getCellRectByXY(x, y, true);
  const isColumn = hit.ri < (rules.headerRows?.() ?? 0) && hit.ci >= 0;
  if (!isColumn && !(hit.ci === -1 && hit.ri >= 0)) return undefined;
  const [index, start, size, at] = isColumn ? [hit.ci, hit.left, hit.width, x] : [hit.ri, hit.top, hit.height, y];
  // Nobody sees the edges inside a heading of several columns.
  const heading = isColumn ? data.merges.at(hit.ri, hit.ci) : undefined;
  const isEdge = (before: number) => !heading || before < heading.sc || before === heading.ec;
  if (Math.abs(start + size - at) <= GRIP) return isEdge(index) ? { isColumn, index, start } : undefined;
  if (at - start > GRIP || index === 0 || !isEdge(index - 1)) return undefined;
  const axis = isColumn ? data.cols.axis : data.rows.axis;
  return { isColumn, index: index - 1, start: start - axis.size(index - 1) };
}

/** The header icon under the pointer. */
export function iconAt(sheet: Sheet, point: Point, hit: CellHit, cell: SheetCell) {
  const { x, y } = sheet.pointOf(point);
  return placeHeaderIcons(cell.icon ?? [], hit).find(
    (icon) =>
      x - hit.left >= icon.x - 3 && x - hit.left < icon.x + ICON_SLOT - 3 && Math.abs(y - hit.top - icon.y - 6) <= 10,
  );
}

/** Whether the pointer is on the sign that folds what lies below a cell. */
export function isOnFold(sheet: Sheet, point: Point, { ri, ci, left }: CellHit): boolean {
  if (!sheet.data.treeIcon(ri, ci)) return false;
  const x = sheet.pointOf(point).x - left;
  return x >= 0 && x < FOLD_SLOT + 4;
}

export function cursorAt(sheet: Sheet, point: Point, hit: CellHit): string {
  if (hit.isout) return '';
  const grip = gripAt(sheet, point);
  if (grip) return grip.isColumn ? 'col-resize' : 'row-resize';
  const cell = hit.ri >= 0 && hit.ci >= 0 ? sheet.data.getCell(hit.ri, hit.ci) : null;
  if (!cell) return '';
  const isPressed =
    (!sheet.isDesign && (cell.links?.length || Number(cell.type) === CONTROL)) ||
    iconAt(sheet, point, hit, cell) ||
    isOnFold(sheet, point, hit);
  return isPressed ? 'pointer' : '';
}
