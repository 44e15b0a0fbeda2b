/*
 * Turns mouse, wheel and touch events into actions on the sheet, such as selecting, resizing,
 * filling, moving cut cells, pointing out operands of a formula, scrolling and zooming. `press`
 * tries the meanings of a mouse press in a fixed order, and the first that fits takes it. Gestures
 * that go on run through `drag`, which keeps the release of the current one in `stopDrag`. In a
 * hit, an index of -1 stands for the header strip: `ri` of -1 means whole columns, `ci` of -1
 * whole rows. Points from `sheet.pointOf` are in sheet pixels; mouse coordinates and styles
 * include the scale.
 */
import type { SheetCell } from '../../../contracts/sheet';
import { areaOf } from '../../../kernel/cells/addresses';
import { isSameName } from '../../../kernel/cells/references';
import { listen, type Release } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';
import { bindTouch, REPORT_PREFIX, type TouchDirection } from '../../../widgets/report/dom';
import { placeHeaderIcons } from '../draw/Draw';
import { FOLD_SLOT, ICON_SLOT } from '../draw/DrawBox';
import { linksEvent } from '../legacy/cellLinks';
import type { CellHit } from '../model/DataProxy';
import { refuse } from './bindClipboard';
import { followPointer } from './followPointer';
import { PopupMenu } from './PopupMenu';
import type { Sheet } from './Sheet';
import { resizeLine } from './sizes';

const CONTROL = 10;
/** How near the pointer must be to the end of a header to take hold of it, in sheet pixels. */
const GRIP = 4;
/** A wheel turns by notches of a hundred and more; what is less comes from a trackpad. */
const TRACKPAD = 50;
const ZOOM_STEP = 0.02;
const ZOOM = { least: 0.1, most: 4 };
/** While a selection is dragged beyond the edge, the sheet goes on by these steps. */
const DRAG_STEP = { x: 50, y: 15 };
/**
 * In screen pixels: a pointer this close inside the edge already counts as beyond it.
 */
const DRAG_MARGIN = 10;
const CORNER = `.${REPORT_PREFIX}-selection-corner`;

/**
 * Just the two coordinates, so that a `Touch` fits as well as a mouse event.
 */
type Mouse = Pick<MouseEvent, 'clientX' | 'clientY'>;

/** What the mouse, the wheel and fingers do on the cells. */
export function bindPointer(sheet: Sheet, overlay: HTMLElement): Release {
  // Both releases start as empty functions, so they can be called before any gesture has begun.
  let stopDrag: Release = () => undefined;
  let hidePointed: Release = () => undefined;
  const linkMenu = new PopupMenu(overlay, (key) => {
    // The menu's keys are places in `links`. The cell is the selected one, which holds because
    // `press` selects before it calls `openLinks`.
    const { ri, ci } = sheet.data.selector;
    const cell = sheet.data.getCell(ri, ci);
    if (cell) linksEvent(cell.links?.[Number(key)], cell, faceOf(sheet), ri, ci);
  });

  // ---- what lies under the pointer

  /** The row or column whose end is near the pointer, in its header. */
  const gripAt = (event: Mouse): { isColumn: boolean; index: number; start: number } | undefined => {
    const { data, rules } = sheet;
    // Readers too may widen a column whose numbers are cut off.
    if (data.settings.mode === 'print') return undefined;
    const { x, y } = sheet.pointOf(event);
    const hit = data.getCellRectByXY(x, y, true);
    // The strip at `ri` -1 counts as a column header even when the rules name no header rows,
    // since -1 < 0.
    const isColumn = hit.ri < (rules.headerRows?.() ?? 0) && hit.ci >= 0;
    if (!isColumn && !(hit.ci === -1 && hit.ri >= 0)) return undefined;
    const [index, start, size, at] = isColumn ? [hit.ci, hit.left, hit.width, x] : [hit.ri, hit.top, hit.height, y];
    // Nobody sees the edges inside a heading of several columns.
    const heading = isColumn ? data.merges.at(hit.ri, hit.ci) : undefined;
    // `before` is the column left of the edge. For a heading over columns 2 to 4, the edges after
    // 1 and 4 can be gripped, those after 2 and 3 cannot.
    const isEdge = (before: number) => !heading || before < heading.sc || before === heading.ec;
    // An edge can be gripped from both sides. With a header from 200 to 280, a pointer at 278
    // takes this header, and one at 203 takes the header before it, whose start is found by going
    // back its size. The first header has none before it.
    if (Math.abs(start + size - at) <= GRIP) return isEdge(index) ? { isColumn, index, start } : undefined;
    if (at - start > GRIP || index === 0 || !isEdge(index - 1)) return undefined;
    const axis = isColumn ? data.cols.axis : data.rows.axis;
    return { isColumn, index: index - 1, start: start - axis.size(index - 1) };
  };

  const isAt = (event: Mouse, hit: CellHit, left: number, width: number): boolean => {
    const x = sheet.pointOf(event).x - hit.left;
    return x >= left && x < left + width;
  };

  /** The header icon under the pointer. */
  const iconAt = (event: Mouse, hit: CellHit, cell: SheetCell) => {
    const { x, y } = sheet.pointOf(event);
    // The zone is `ICON_SLOT` wide, starting 3 left of the icon, and reaches from 4 above the
    // icon's `y` to 16 below it.
    return placeHeaderIcons(cell.icon ?? [], hit).find(
      (icon) =>
        x - hit.left >= icon.x - 3 && x - hit.left < icon.x + ICON_SLOT - 3 && Math.abs(y - hit.top - icon.y - 6) <= 10,
    );
  };

  const cursorFor = (event: Mouse, hit: CellHit): string => {
    const grip = gripAt(event);
    if (grip) return grip.isColumn ? 'col-resize' : 'row-resize';
    const cell = hit.ri >= 0 && hit.ci >= 0 ? sheet.data.getCell(hit.ri, hit.ci) : null;
    if (!cell) return '';
    // The fold zone has to match the one in `pressInside`, or the cursor would promise a press
    // that does something else.
    const isPressed =
      (cell.links?.length && !sheet.isDesign) ||
      iconAt(event, hit, cell) ||
      (sheet.data.treeIcon(hit.ri, hit.ci) && isAt(event, hit, 0, FOLD_SLOT + 4)) ||
      (Number(cell.type) === CONTROL && !sheet.isDesign);
    return isPressed ? 'pointer' : '';
  };

  const hover = (event: MouseEvent) => {
    // While a button is held the cursor belongs to the drag, such as the `grabbing` of
    // `startMoving`.
    if (event.buttons !== 0) return;
    const hit = sheet.cellAt(event);
    const isCell = !hit.isout && hit.ri >= 0 && hit.ci >= 0;
    sheet.setCurrentCell(isCell ? { ri: hit.ri, ci: hit.ci } : undefined);
    overlay.style.cursor = hit.isout ? '' : cursorFor(event, hit);
  };

  // ---- dragging

  const drag = (move: (event: MouseEvent) => void, end?: (event: MouseEvent) => void) => {
    // The former gesture is stopped first; overwriting `stopDrag` would lose its release.
    stopDrag();
    stopDrag = followPointer(move, end);
  };

  const startResize = ({ isColumn, index, start }: NonNullable<ReturnType<typeof gripAt>>) => {
    const line = h('div', `${REPORT_PREFIX}-resize-line ${REPORT_PREFIX}-resize-${isColumn ? 'column' : 'row'}`);
    const { data } = sheet;
    const axis = isColumn ? data.cols.axis : data.rows.axis;
    let size = axis.size(index);
    const place = () => line.css(isColumn ? 'left' : 'top', `${(start + size) * sheet.sheetScale}px`);
    place();
    overlay.append(line.el);
    drag(
      (event) => {
        const { x, y } = sheet.pointOf(event);
        // Dragging past the start would give a negative size; the line stops at `GRIP` instead.
        size = Math.max((isColumn ? x : y) - start, GRIP);
        place();
      },
      () => {
        line.el.remove();
        // The sheet itself is untouched until the release. Comparing rounded sizes makes a mere
        // press on the edge change nothing.
        if (Math.round(size) !== Math.round(axis.size(index))) resizeLine(sheet, isColumn, index, Math.round(size));
      },
    );
  };

  const extendSelection = (ri: number, ci: number) => sheet.selectorSet(true, ri, ci, true);

  /** Takes the selection up to a point, also when that leaves the view: then the sheet goes on below it. */
  const extendFrom = (ri: number, ci: number, extendTo = extendSelection, finish = finishSelecting) => {
    // `move` only notes the point and asks for a frame, so many mouse events cost one `extend`.
    // While the point is beyond the edge, `extend` asks for the next frame itself, and the sheet
    // goes on scrolling under a pointer that stands still. `end` remembers the last cell, so
    // `extendTo` runs only when the cell changes.
    let frame = 0;
    let last: Mouse | undefined;
    let end = { ri, ci };
    const extend = () => {
      // Has to be reset first: `move` asks for a frame only while this is 0.
      frame = 0;
      if (!last || !overlay.isConnected) return; // the sheet may end while it is dragged
      const box = overlay.getBoundingClientRect();
      const { left, top } = sheet.getTableOffset();
      // With cells from 100 to 800 on the screen, a point at 105 gives -step, one at 795 gives
      // step, and one at 400 gives 0.
      const beyond = (point: number, first: number, final: number, step: number) =>
        point < first + DRAG_MARGIN ? -step : point > final - DRAG_MARGIN ? step : 0;
      // A selection of whole rows does not scroll sideways, nor one of whole columns down; below,
      // their index stays -1 too.
      const x = ci === -1 ? 0 : beyond(last.clientX, box.left + left * sheet.sheetScale, box.right, DRAG_STEP.x);
      const y = ri === -1 ? 0 : beyond(last.clientY, box.top + top * sheet.sheetScale, box.bottom, DRAG_STEP.y);
      if (x || y) sheet.scrollBy(x, y);
      // Pulled back inside the cells, so that a pointer outside the overlay still finds the cell
      // at the edge.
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
      move: (point: Mouse) => {
        last = point;
        frame ||= requestAnimationFrame(extend);
      },
      end: (event?: MouseEvent) => {
        // Cancelling leaves the number in `frame`, which therefore still tells whether a move was
        // waiting. Beyond the edge `extend` asks for another frame, and the second cancel stops
        // that one before `finish` runs.
        cancelAnimationFrame(frame);
        // Whoever lets go at once has been there, too.
        if (frame) extend();
        cancelAnimationFrame(frame);
        last = undefined;
        finish(event);
      },
    };
  };

  const startSelecting = (ri: number, ci: number) => {
    const { move, end } = extendFrom(ri, ci);
    drag(move, end);
  };

  // `extendFrom` names this as a default although it is declared later. That works because
  // defaults are read at the call, and the calls come from events after the setup.
  const finishSelecting = (event?: MouseEvent) => {
    const { data } = sheet;
    // The copied look goes on once, when the drag has settled which cells are selected, and before
    // listeners hear of the selection.
    if (sheet.isPaintingFormat && data.paste('format')) sheet.sheetReset();
    sheet.triggerSelectEvent(data.selector.ri, data.selector.ci, event);
  };

  /** The corner of the selection goes on with its cells into others. */
  const startFilling = () => {
    const { range } = sheet.selector;
    // As long as this is the very object `range`, the drag has met no cell and the release does
    // nothing.
    let target = range;
    drag(
      (event) => {
        const { ri, ci, isout } = sheet.cellAt(event);
        if (isout || ri < 0 || ci < 0) return;
        // Distances outside the range, 0 within it. From rows 2–4 and columns 1–3, a pointer at
        // row 7, column 5 is 3 down and 2 across, so the target becomes rows 2–7 with the same
        // columns.
        const down = Math.max(ri - range.eri, range.sri - ri, 0);
        const across = Math.max(ci - range.eci, range.sci - ci, 0);
        // In one direction at a time.
        target =
          down >= across
            ? { ...range, sri: Math.min(range.sri, ri), eri: Math.max(range.eri, ri) }
            : { ...range, sci: Math.min(range.sci, ci), eci: Math.max(range.eci, ci) };
        sheet.selector.showTarget(target);
      },
      () => {
        sheet.selector.showTarget(undefined);
        if (target === range) return;
        // The selection takes on the target only after a fill that went through; a refused one
        // leaves it as it was.
        if (!sheet.data.autofill(target, refuse)) return;
        sheet.data.selector.range = target;
        sheet.sheetReset();
      },
    );
  };

  /** What was cut is taken by its border to another place. */
  const startMoving = () => {
    const from = sheet.data.clipboard.rangeOn(sheet.data)!;
    overlay.style.cursor = 'grabbing';
    drag(
      (event) => {
        const { ri, ci, isout } = sheet.cellAt(event);
        const { selector } = sheet.data;
        if (isout || ri < 0 || ci < 0 || (selector.ri === ri && selector.ci === ci)) return;
        sheet.selectorSet(false, ri, ci, true);
      },
      () => {
        overlay.style.cursor = '';
        const { ri, ci } = sheet.data.selector;
        // The drag has moved the selection along, and its place is where the cut cells go. Back at
        // their own first cell, nothing is pasted.
        if (ri !== from.sri || ci !== from.sci) sheet.clipboard.pasteOwn();
      },
    );
  };

  /** While a formula is typed, a press and what it is dragged over go into it, where it misses an operand. */
  const startPointing = (event: MouseEvent): boolean => {
    const host = sheet.activeFormulaEditHost;
    if (!host?.hasActiveEditSession()) return false;
    const { ri, ci, isout } = sheet.cellAt(event);
    if (isout || (ri < 0 && ci < 0)) return false;
    // Serves the press itself and, through `extendFrom`, each further cell. It goes from the
    // pressed cell to the given one, and sorting the ends lets a drag go up or left. False means
    // that the formula takes no operand here, and `press` then goes on with its other meanings.
    const pointTo = (row: number, column: number): boolean => {
      const { data } = sheet;
      const lines = (from: number, to: number) => [Math.min(from, to), Math.max(from, to)] as const;
      const [[sr, er], [sc, ec]] = [lines(ri, row), lines(ci, column)];
      // Whole columns keep -1 as their rows for the host. A press on the header of column 2
      // dragged to column 4 gives rows -1 to -1 and columns 2 to 4, while the frame below is drawn
      // from row 0 to the last. Merges widen the area only between real cells.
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
    if (!pointTo(ri, ci)) return false;
    // The empty finish replaces `finishSelecting`, since the selection has not changed and there
    // is nothing to report.
    const { move, end } = extendFrom(ri, ci, pointTo, () => undefined);
    drag(move, end);
    // The frame stays until its author goes on.
    hidePointed();
    const goOn = () => {
      hidePointed();
      sheet.selector.showTarget(undefined);
    };
    // Capturing on the document hears keys whose propagation an editor stops. The press being
    // handled has already passed that phase, so it does not remove its own frame.
    const releases = (['keydown', 'mousedown'] as const).map((type) => listen(document, type, goOn, { capture: true }));
    hidePointed = () => {
      // `splice` empties the list, so a second call releases nothing twice.
      for (const release of releases.splice(0)) release();
    };
    return true;
  };

  const isOver = (element: HTMLElement, { clientX, clientY }: Mouse) => {
    const { left, top, right, bottom } = element.getBoundingClientRect();
    return clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
  };

  // ---- pressing

  /** Whether the press meant something that stands in the cell, and not the cell. */
  const pressInside = (event: MouseEvent, hit: CellHit): boolean => {
    const { data } = sheet;
    const { ri, ci } = hit;
    const cell = data.getCell(ri, ci);
    if (!cell) return false;
    const icon = iconAt(event, hit, cell);
    if (icon) {
      if (sheet.rules.iconClick?.(cell, ri, ci, icon.event)) return true;
      if (icon.event === 'sort') sheet.tooltipMenu.show({ cell, ri, ci }, event.clientX, event.clientY + 8);
      else sheet.trigger('icon-click', cell, ri, ci, icon.event);
      return true;
    }
    if (data.treeIcon(ri, ci) && isAt(event, hit, 0, FOLD_SLOT + 4)) {
      data.setUnfolded(ri, ci, !data.isUnfolded(ri, ci));
      sheet.sheetReset();
      return true;
    }
    // The result is left aside: a press on a checkbox also selects its cell.
    sheet.toggleCheckbox(ri, ci);
    return false;
  };

  const openLinks = (event: MouseEvent, { ri, ci }: CellHit) => {
    const cell = sheet.data.getCell(ri, ci);
    const links = cell?.links ?? [];
    if (!cell || sheet.isDesign || links.length === 0) return;
    if (links.length === 1) linksEvent(links[0], cell, faceOf(sheet), ri, ci);
    else {
      // A link without a name shows its number from 1, while its key counts from 0.
      const items = links.map(({ linkName }, key) => ({ key, label: linkName || `${key + 1}` }));
      linkMenu.show(items, event.clientX, event.clientY);
    }
  };

  const press = (event: MouseEvent) => {
    const target = event.target as HTMLElement;
    const { data, editor, activeFormulaEditHost: host } = sheet;
    // Inside the editor the browser keeps its own handling, so that a press can place the caret.
    // Elsewhere the default is prevented and the focus is set by hand.
    if (editor.el.contains(target)) return;
    event.preventDefault();
    if (event.button === 0 && target.matches(`.${REPORT_PREFIX}-clipboard-move-edge`) && data.clipboard.isCut) {
      startMoving();
      return;
    }
    // Has to come before `editor.clear()`, which would end the very formula that the press points
    // for.
    if (event.button === 0 && startPointing(event)) return;
    // Another host with a formula under way is asked to finish it first. If it refuses, the press
    // goes no further and the selection stays.
    if (host && host !== editor && host.hasActiveEditSession() && !host.commitForExternalSelection()) {
      event.stopPropagation();
      return;
    }
    if (!editor.clear()) {
      requestAnimationFrame(() => editor.textEl.focus());
      return;
    }
    sheet.contextMenu.hide();
    sheet.selector.focus();
    const grip = event.button === 0 ? gripAt(event) : undefined;
    if (grip) {
      startResize(grip);
      return;
    }
    // Around it there is room for a finger, whose taps are for the cells.
    if (event.button === 0 && target.matches(CORNER) && isOver(target, event)) {
      startFilling();
      return;
    }
    const hit = sheet.cellAt(event);
    if (hit.isout || (hit.ri === -1 && hit.ci === -1)) return;
    const { range } = sheet.selector;
    if (event.button === 2) {
      // A right press inside the selection keeps it, so the menu can apply to all of it. On a
      // header only the other index counts: the header of row 3 is inside a selection of rows 2 to
      // 5.
      const isSelected =
        (hit.ri < 0 || (hit.ri >= range.sri && hit.ri <= range.eri)) &&
        (hit.ci < 0 || (hit.ci >= range.sci && hit.ci <= range.eci));
      if (isSelected) return;
      sheet.selectorSet(false, hit.ri, hit.ci);
      // Whoever shows the selected cell, such as the panels of a designer, would go on with the former one.
      sheet.triggerSelectEvent(data.selector.ri, data.selector.ci, event);
      return;
    }
    if (event.button !== 0) return;
    // The second press of a double click opens the editor before `pressInside` is reached;
    // otherwise it would toggle a checkbox once more.
    if (event.detail === 2 && hit.ri >= 0 && hit.ci >= 0) {
      sheet.trigger('dbclick', data.getCell(hit.ri, hit.ci), hit.ri, hit.ci);
      sheet.editorSet();
      return;
    }
    if (hit.ri >= 0 && hit.ci >= 0 && pressInside(event, hit)) return;
    sheet.selectorSet(event.shiftKey, hit.ri, hit.ci);
    if (hit.ri >= 0 && hit.ci >= 0 && !event.shiftKey) openLinks(event, hit);
    startSelecting(hit.ri, hit.ci);
  };

  // ---- scrolling

  let zoom: number | undefined;
  let zoomFrame = 0;
  const turnWheel = (event: WheelEvent) => {
    const { data, $parent } = sheet;
    const { deltaX, deltaY } = event;
    if (event.ctrlKey || event.metaKey) {
      event.preventDefault();
      // Builds on the zoom still waiting for its frame. Three turns down from 1 give 0.98, 0.96
      // and 0.94, and only 0.94 is applied. Rounding to hundredths keeps binary fractions from
      // adding up.
      const scale = (zoom ?? data.sheetScale) + (deltaY > 0 ? -ZOOM_STEP : ZOOM_STEP);
      zoom = Math.min(Math.max(Math.round(scale * 100) / 100, ZOOM.least), ZOOM.most);
      // A wheel turns several times in a frame, and each size is a new picture.
      zoomFrame ||= requestAnimationFrame(() => {
        zoomFrame = 0;
        if (zoom !== undefined) $parent.applyZoom?.(zoom);
        // Cleared so that the next turn starts from the sheet's scale, which may have changed by
        // other means.
        zoom = undefined;
      });
      return;
    }
    // With Shift a mouse turns sideways.
    const [across, down] = event.shiftKey && !deltaX ? [deltaY, 0] : [deltaX, deltaY];
    // Unless the rules give a step, one notch is one row. A row of size 0 would hold the wheel
    // still, so the common height stands in for it.
    const step = () => sheet.rules.wheelStep?.(data) ?? (data.rows.axis.size(data.scroll.ri) || data.rows.height);
    // With a row of 25, a turn of -120 becomes -25, while a trackpad's 12 stays 12.
    const y = Math.abs(down) < TRACKPAD ? down : Math.sign(down) * step();
    const isDown = Math.abs(down) > Math.abs(across);
    const before = data.scroll.y;
    // The greater of the two directions wins, so a slightly slanted swipe does not drift; when
    // equal, both count.
    sheet.scrollBy(Math.abs(across) >= Math.abs(down) ? across : 0, Math.abs(down) >= Math.abs(across) ? y : 0);
    // Where the sheet ends, the page around it goes on. Sideways that would leave the page.
    if (!isDown || data.scroll.y !== before) event.preventDefault();
  };

  /** Fingers move the sheet, but at its corner they take the selection on to other cells. */
  let taken: ReturnType<typeof extendFrom> | undefined;
  const takeCorner = ({ target, touches }: TouchEvent) => {
    if (!(target as HTMLElement).matches(CORNER)) return;
    const { ri, ci } = sheet.data.selector;
    // Touch events keep the target on which the finger came down, so the corner still matches when
    // the finger is far away. The gesture is made once and then fed by each further move.
    taken ??= extendFrom(ri, ci);
    taken.move(touches[0]!);
  };
  const letGo = () => {
    taken?.end();
    taken = undefined;
  };

  const touch = (direction: TouchDirection, distance: number) => {
    // While the corner is held, the same finger must not scroll the sheet as well.
    if (taken) return;
    const length = distance / sheet.sheetScale;
    const isLevel = direction === 'left' || direction === 'right';
    // The sheet follows the finger.
    const step = direction === 'left' || direction === 'up' ? length : -length;
    sheet.scrollBy(isLevel ? step : 0, isLevel ? 0 : step);
  };

  // The wheel listener is not passive because `turnWheel` prevents the default. The last entries
  // are wrapped in functions since `stopDrag`, `hidePointed` and `zoomFrame` change later, and
  // their values at the release are what count.
  const releases = [
    listen(overlay, 'mousedown', press),
    listen(overlay, 'mousemove', hover),
    listen(overlay, 'mouseleave', () => sheet.setCurrentCell(undefined)),
    listen(overlay, 'contextmenu', (event) => {
      event.preventDefault();
      const { ri, ci, isout } = sheet.cellAt(event);
      if (!isout && (ri >= 0 || ci >= 0)) sheet.contextMenu.show(event.clientX, event.clientY);
    }),
    listen(sheet.el.el, 'wheel', turnWheel, { passive: false }),
    listen(overlay, 'touchmove', takeCorner),
    bindTouch(overlay, { move: touch }),
    listen(overlay, 'touchend', letGo),
    listen(overlay, 'touchcancel', letGo),
    () => stopDrag(),
    () => hidePointed(),
    () => cancelAnimationFrame(zoomFrame),
    () => linkMenu.destroy(),
  ];
  return () => {
    for (const release of releases) release();
  };
}

/** What links ask of a workbook. */
const faceOf = (sheet: Sheet) => ({
  sheet: sheet as Pick<Sheet, 'data'> & { trigger(event: string, ...values: unknown[]): void },
  showSheet: (name: string) => {
    const { datas, selectSheet } = sheet.$parent;
    const index = datas.findIndex((data) => isSameName(data.name, name));
    // `call` gives the method back its `this`, which taking it out of `$parent` has lost. A name
    // that no sheet has does nothing.
    if (index >= 0) selectSheet?.call(sheet.$parent, index);
  },
});
