import { areaOf } from '../../../../kernel/cells/addresses';
import { h } from '../../../../widgets/base/h';
import { REPORT_PREFIX } from '../../../../widgets/report/dom';
import { refuse } from '../bindClipboard';
import type { Sheet } from '../Sheet';
import { resizeLine } from '../sizes';
import { GRIP, type Grip, type Point } from './hits';

/** While a selection is dragged beyond the edge, the sheet goes on by these steps. */
const STEP = { x: 50, y: 15 };
const MARGIN = 10;

/** What happens from a press until the button is released. */
export interface Drag {
  move(point: Point): void;
  end(event?: MouseEvent): void;
}

/** The end of a row or column gives it another size. */
export function resizing(sheet: Sheet, { isColumn, index, start }: Grip): Drag {
  const line = h('div', `${REPORT_PREFIX}-resize-line ${REPORT_PREFIX}-resize-${isColumn ? 'column' : 'row'}`);
  const { data } = sheet;
  const axis = isColumn ? data.cols.axis : data.rows.axis;
  let size = axis.size(index);
  const place = () => line.css(isColumn ? 'left' : 'top', `${(start + size) * sheet.sheetScale}px`);
  place();
  sheet.overlayerEl.el.append(line.el);
  return {
    move(point) {
      const { x, y } = sheet.pointOf(point);
      size = Math.max((isColumn ? x : y) - start, GRIP);
      place();
    },
    end() {
      line.el.remove();
      if (Math.round(size) !== Math.round(axis.size(index))) resizeLine(sheet, isColumn, index, Math.round(size));
    },
  };
}

/**
 * Tells each cell that the pointer reaches from a cell on, also when it leaves the view: then the sheet goes on below
 * it. From a header on only its direction counts.
 */
function extending(sheet: Sheet, ri: number, ci: number, extendTo: (ri: number, ci: number) => void): Drag {
  const overlay = sheet.overlayerEl.el;
  let frame = 0;
  let last: Point | undefined;
  let end = { ri, ci };
  const extend = () => {
    frame = 0;
    if (!last || !overlay.isConnected) return; // the sheet may end while it is dragged
    const box = overlay.getBoundingClientRect();
    const { left, top } = sheet.getTableOffset();
    const beyond = (point: number, first: number, final: number, step: number) =>
      point < first + MARGIN ? -step : point > final - MARGIN ? step : 0;
    const x = ci === -1 ? 0 : beyond(last.clientX, box.left + left * sheet.sheetScale, box.right, STEP.x);
    const y = ri === -1 ? 0 : beyond(last.clientY, box.top + top * sheet.sheetScale, box.bottom, STEP.y);
    if (x || y) sheet.scrollBy(x, y);
    const inside = {
      clientX: Math.min(Math.max(last.clientX, box.left + (left + 1) * sheet.sheetScale), box.right - 1),
      clientY: Math.min(Math.max(last.clientY, box.top + (top + 1) * sheet.sheetScale), box.bottom - 1),
    };
    const hit = sheet.cellAt(inside);
    const next = { ri: ri === -1 ? -1 : hit.ri, ci: ci === -1 ? -1 : hit.ci };
    if (next.ri !== end.ri || next.ci !== end.ci) {
      end = next;
      extendTo(next.ri, next.ci);
    }
    if (x || y) frame = requestAnimationFrame(extend);
  };
  return {
    move(point) {
      last = point;
      frame ||= requestAnimationFrame(extend);
    },
    end() {
      cancelAnimationFrame(frame);
      // Whoever lets go at once has been there, too.
      if (frame) extend();
      cancelAnimationFrame(frame);
      last = undefined;
    },
  };
}

/** Takes the selection on from a cell. */
export function selecting(sheet: Sheet, ri: number, ci: number): Drag {
  const { move, end } = extending(sheet, ri, ci, (row, column) => sheet.selectorSet(true, row, column, true));
  return {
    move,
    end(event) {
      end();
      const { data } = sheet;
      if (sheet.isPaintingFormat && data.paste('format')) sheet.sheetReset();
      sheet.triggerSelectEvent(data.selector.ri, data.selector.ci, event);
    },
  };
}

/** The corner of the selection goes on with its cells into others. */
export function filling(sheet: Sheet): Drag {
  const { range } = sheet.selector;
  let target = range;
  return {
    move(point) {
      const { ri, ci, isout } = sheet.cellAt(point);
      if (isout || ri < 0 || ci < 0) return;
      const down = Math.max(ri - range.eri, range.sri - ri, 0);
      const across = Math.max(ci - range.eci, range.sci - ci, 0);
      // In one direction at a time.
      target =
        down >= across
          ? { ...range, sri: Math.min(range.sri, ri), eri: Math.max(range.eri, ri) }
          : { ...range, sci: Math.min(range.sci, ci), eci: Math.max(range.eci, ci) };
      sheet.selector.showTarget(target);
    },
    end() {
      sheet.selector.showTarget(undefined);
      if (target === range) return;
      if (!sheet.data.autofill(target, refuse)) return;
      sheet.data.selector.range = target;
      sheet.sheetReset();
    },
  };
}

/** What was cut is taken by its border to another place. */
export function moving(sheet: Sheet): Drag {
  const from = sheet.data.clipboard.rangeOn(sheet.data)!;
  const { style } = sheet.overlayerEl.el;
  style.cursor = 'grabbing';
  return {
    move(point) {
      const { ri, ci, isout } = sheet.cellAt(point);
      const { selector } = sheet.data;
      if (isout || ri < 0 || ci < 0 || (selector.ri === ri && selector.ci === ci)) return;
      sheet.selectorSet(false, ri, ci, true);
    },
    end() {
      style.cursor = '';
      const { ri, ci } = sheet.data.selector;
      if (ri !== from.sri || ci !== from.sci) sheet.clipboard.pasteOwn();
    },
  };
}

/** While a formula is typed, a press and what it is dragged over go into it, where it misses an operand. */
export function pointing(sheet: Sheet, press: Point): Drag | undefined {
  const host = sheet.activeFormulaEditHost;
  if (!host?.hasActiveEditSession()) return undefined;
  const { ri, ci, isout } = sheet.cellAt(press);
  if (isout || (ri < 0 && ci < 0)) return undefined;
  const pointTo = (row: number, column: number): boolean => {
    const { data } = sheet;
    const lines = (from: number, to: number) => [Math.min(from, to), Math.max(from, to)] as const;
    const [[sr, er], [sc, ec]] = [lines(ri, row), lines(ci, column)];
    const area =
      ri < 0 || ci < 0 ? { sri: sr, sci: sc, eri: er, eci: ec } : areaOf(data.merges.union({ sr, sc, er, ec }));
    if (!host.pointAt(data, area)) return false;
    const whole = data.viewAllRange();
    sheet.selector.showTarget({
      ...(ri < 0 ? { sri: 0, eri: whole.eri } : { sri: area.sri, eri: area.eri }),
      ...(ci < 0 ? { sci: 0, eci: whole.eci } : { sci: area.sci, eci: area.eci }),
    });
    return true;
  };
  return pointTo(ri, ci) ? extending(sheet, ri, ci, pointTo) : undefined;
}
