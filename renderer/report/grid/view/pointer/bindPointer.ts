/*
 * Decides what a press on the sheet means and starts the drag that belongs to it. A press is tried
 * in a fixed order: open editor, border of cut cells, formula being typed, end of an edit, row or
 * column edge, fill corner, and last the cell itself; the first that takes it ends the search.
 * Drags share one release, so a new one replaces the former. The returned function takes off the
 * listeners and stops what still runs.
 */
import { listen, type Release } from '../../../../widgets/base/events';
import { REPORT_PREFIX } from '../../../../widgets/report/dom';
import type { CellHit } from '../../model/DataProxy';
import { followPointer } from '../followPointer';
import type { Sheet } from '../Sheet';
import { type Drag, filling, moving, pointing, resizing, selecting } from './drags';
import { CORNER, cursorAt, gripAt, iconAt, isOnFold, type Point } from './hits';
import { LinkMenu } from './LinkMenu';
import { bindFingers, bindWheel } from './scrolling';

const CUT_EDGE = `.${REPORT_PREFIX}-clipboard-move-edge`;
const [MAIN, RIGHT] = [0, 2];

/** What the mouse, the wheel and fingers do on the cells. */
export function bindPointer(sheet: Sheet): Release {
  const overlay = sheet.overlayerEl.el;
  const links = new LinkMenu(sheet);
  let stopDrag: Release = () => undefined;
  let hidePointed: Release = () => undefined;

  // The former drag only loses its listeners here; its end() isn't called.
  const drag = ({ move, end }: Drag) => {
    stopDrag();
    stopDrag = followPointer(move, end);
  };

  /** Whether the press was for a formula that is being typed. */
  const point = (event: MouseEvent): boolean => {
    // When this returns a drag, the pressed cell is already in the formula. Undefined leaves the
    // press to the steps that follow.
    const pointed = pointing(sheet, event);
    if (!pointed) return false;
    drag(pointed);
    hidePointed();
    hidePointed = keepPointed(sheet);
    return true;
  };

  const pressCell = (event: MouseEvent, hit: CellHit) => {
    const { ri, ci } = hit;
    const isCell = ri >= 0 && ci >= 0;
    // The first press of a double click has already selected the cell, so the second only opens
    // the editor.
    if (isCell && event.detail === 2) {
      sheet.trigger('dbclick', sheet.data.getCell(ri, ci), ri, ci);
      sheet.editorSet();
      return;
    }
    if (isCell && pressInside(sheet, event, hit)) return;
    sheet.selectorSet(event.shiftKey, ri, ci);
    // Comes after selectorSet, because the link menu reads the cell from the selection. With Shift
    // the press extends the selection and follows no link.
    if (isCell && !event.shiftKey) links.open(event, hit);
    drag(selecting(sheet, ri, ci));
  };

  const press = (event: MouseEvent) => {
    const target = event.target as HTMLElement;
    const isMain = event.button === MAIN;
    // Presses in the editor keep their default, so that the caret can be placed with the mouse.
    if (sheet.editor.el.contains(target)) return;
    event.preventDefault();
    if (isMain && target.matches(CUT_EDGE) && sheet.data.clipboard.isCut) {
      drag(moving(sheet));
      return;
    }
    // The formula comes first: endEdit would close the very edit that the pressed cell is meant
    // for.
    if ((isMain && point(event)) || !endEdit(sheet, event)) return;
    sheet.contextMenu.hide();
    sheet.selector.focus();
    const grip = isMain && gripAt(sheet, event);
    if (grip) {
      drag(resizing(sheet, grip));
      return;
    }
    // Around it there is room for a finger, whose taps are for the cells.
    if (isMain && target.matches(CORNER) && isOver(target, event)) {
      drag(filling(sheet));
      return;
    }
    const hit = sheet.cellAt(event);
    // One index of -1 is a header and selects a whole row or column; with both at -1 there is
    // nothing to select.
    if (hit.isout || (hit.ri === -1 && hit.ci === -1)) return;
    if (isMain) pressCell(event, hit);
    else if (event.button === RIGHT) selectForMenu(sheet, event, hit);
  };

  const hover = (event: MouseEvent) => {
    // While a button is down the drag is in charge, and the cursor stays as it is.
    if (event.buttons !== 0) return;
    const hit = sheet.cellAt(event);
    const isCell = !hit.isout && hit.ri >= 0 && hit.ci >= 0;
    sheet.setCurrentCell(isCell ? { ri: hit.ri, ci: hit.ci } : undefined);
    overlay.style.cursor = cursorAt(sheet, event, hit);
  };

  const releases = [
    listen(overlay, 'mousedown', press),
    listen(overlay, 'mousemove', hover),
    listen(overlay, 'mouseleave', () => sheet.setCurrentCell(undefined)),
    listen(overlay, 'contextmenu', (event) => {
      event.preventDefault();
      const { ri, ci, isout } = sheet.cellAt(event);
      if (!isout && (ri >= 0 || ci >= 0)) sheet.contextMenu.show(event.clientX, event.clientY);
    }),
    bindWheel(sheet),
    bindFingers(sheet),
    () => stopDrag(),
    () => hidePointed(),
    () => links.destroy(),
  ];
  return () => {
    for (const release of releases) release();
  };
}

/** The frame around what a formula got stays until its author goes on. */
function keepPointed(sheet: Sheet): Release {
  // Leaves the frame alone: when point() calls this, pointing() has already drawn the next one.
  const hide = () => {
    for (const release of releases.splice(0)) release();
  };
  const goOn = () => {
    hide();
    sheet.selector.showTarget(undefined);
  };
  // Capturing on the document runs before the overlay's own mousedown, so an old frame is gone
  // before the next press is handled. The press that made this frame has already passed that phase
  // and can't remove it.
  const releases = (['keydown', 'mousedown'] as const).map((type) => listen(document, type, goOn, { capture: true }));
  return hide;
}

/** Ends what is being typed; false when it can't be left as it is. */
function endEdit(sheet: Sheet, event: MouseEvent): boolean {
  const { editor, activeFormulaEditHost: host } = sheet;
  // An edit outside the grid's own editor must be committed first. If its host declines, the press
  // goes no further and the selection stays.
  if (host && host !== editor && host.hasActiveEditSession() && !host.commitForExternalSelection()) {
    event.stopPropagation();
    return false;
  }
  if (editor.clear()) return true;
  // Waits a frame, so that the focus is set after the press has been dealt with.
  requestAnimationFrame(() => editor.textEl.focus());
  return false;
}

/** Whether the press meant something that stands in the cell, and not the cell. */
function pressInside(sheet: Sheet, event: MouseEvent, hit: CellHit): boolean {
  const { data } = sheet;
  const { ri, ci } = hit;
  const cell = data.getCell(ri, ci);
  if (!cell) return false;
  const icon = iconAt(sheet, event, hit, cell);
  if (icon) {
    // A rule that returns true has dealt with the icon itself, and neither the sort menu nor the
    // event follows.
    if (sheet.rules.iconClick?.(cell, ri, ci, icon.event)) return true;
    if (icon.event === 'sort') sheet.tooltipMenu.show({ cell, ri, ci }, event.clientX, event.clientY + 8);
    else sheet.trigger('icon-click', cell, ri, ci, icon.event);
    return true;
  }
  if (isOnFold(sheet, event, hit)) {
    data.setUnfolded(ri, ci, !data.isUnfolded(ri, ci));
    sheet.sheetReset();
    return true;
  }
  // Returns false although the checkbox may have changed, so that the press selects the cell too.
  sheet.toggleCheckbox(ri, ci);
  return false;
}

/** The menu is for the selected cells, or for another one, which is selected then. */
function selectForMenu(sheet: Sheet, event: MouseEvent, { ri, ci }: CellHit): void {
  // A negative index stands for a header and isn't compared: ri -1 with ci 4 counts as selected
  // when the range has column 4, whatever its rows.
  const { range } = sheet.selector;
  const isSelected =
    (ri < 0 || (ri >= range.sri && ri <= range.eri)) && (ci < 0 || (ci >= range.sci && ci <= range.eci));
  if (isSelected) return;
  sheet.selectorSet(false, ri, ci);
  // Whoever shows the selected cell, such as the panels of a designer, would go on with the former one.
  const { selector } = sheet.data;
  sheet.triggerSelectEvent(selector.ri, selector.ci, event);
}

function isOver(element: HTMLElement, { clientX, clientY }: Point): boolean {
  const { left, top, right, bottom } = element.getBoundingClientRect();
  return clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
}
