/*
 * Drives a workbook in a browser page the way a user would, with mouse, touch, wheel, keyboard and
 * clipboard events, then compares the sheet's data, selection and painted canvases with what is
 * expected. Tests mostly start with `open`, which builds a workbook on one shared stage and
 * returns helpers that turn cell indexes into window points and send events there. Keys, copy and
 * paste go to whatever has the focus, so a test clicks a cell or focuses the selection first.
 * Scrolling and painting partly happen in a later frame, hence the waits before many checks.
 * Workbooks from `open` are noted in `books` and destroyed after the test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ledgerSheet, orderForm } from '../../../../e2e/gallery/sampleSheets';
import type { SheetRecord } from '../../../contracts/sheet';
import { expectNoLeaks } from '../../../widgets/base/leakCheck';
import { displayText } from '../../../widgets/base/texts';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { sheetOf } from '../fixtures';
import { spreadsheet } from '../workbook/factory';
import type { WorkbookOptions } from '../workbook/Workbook';

/**
 * Stands in the corner of the window, so that a distance from the corner of the sheet is also a
 * `clientX` or `clientY`. `pointOf` adds no offset of the stage and would miss its cells if this
 * were moved.
 */
const stage = document.createElement('div');
stage.style.cssText = 'position: fixed; left: 0; top: 0; width: 900px; height: 500px';
document.body.append(stage);

/**
 * Also keeps books that a test has destroyed itself, so `destroy` has to bear a second call.
 */
const books: { destroy(): void }[] = [];
afterEach(() => {
  // `splice(0)` empties the list while handing over its books, so the next test starts with none.
  for (const book of books.splice(0)) book.destroy();
  LmMessage.destroy();
});

/**
 * Opens a design unless `options` names another mode: they are spread last and win. The helpers
 * read `sheet.data` when they are called, not when they are made, so they follow the workbook to
 * another sheet, zoom or scroll position.
 */
function open(records: SheetRecord[], options: WorkbookOptions = {}) {
  // Without the preview toolbar nothing stands above the grid and pushes it down, which `pointOf`
  // relies on.
  const book = spreadsheet(stage, { showPreviewToolbar: false, showBottombar: false, mode: 'design', ...options });
  book.loadData(records);
  books.push(book);
  const { sheet } = book;
  // Takes the first overlay on the stage. A test that opens a second workbook therefore destroys
  // the first one before.
  const overlay = stage.querySelector<HTMLElement>('.lm-report-overlayer')!;
  /** The middle of a cell in the window. */
  const pointOf = (ri: number, ci: number) => {
    // Sizes are in sheet pixels and are multiplied by the zoom at the end: a middle 75 sheet
    // pixels from the corner is hit at 150 in the window at zoom 2.
    const { left, top, width, height } = sheet.data.getRect({ sri: ri, sci: ci, eri: ri, eci: ci });
    const { width: headerWidth, height: headerHeight } = sheet.data.headers;
    const scale = sheet.sheetScale;
    return { clientX: (headerWidth + left + width / 2) * scale, clientY: (headerHeight + top + height / 2) * scale };
  };
  // Sends the event to the topmost element at that point, as a real pointer would, so a layer that
  // covers the cell gets it. Outside the window there is no such element, and the overlay takes
  // it. `more` comes last and overrides the pressed left button.
  const fire = (type: string, place: { clientX: number; clientY: number }, more: MouseEventInit = {}) =>
    (document.elementFromPoint(place.clientX, place.clientY) ?? overlay).dispatchEvent(
      new MouseEvent(type, { bubbles: true, cancelable: true, buttons: 1, detail: 1, ...place, ...more }),
    );
  // `more` goes to the press only: Shift or the right button isn't repeated on release. The point
  // is measured again for the release, in case the press has moved the sheet.
  const click = (ri: number, ci: number, more: MouseEventInit = {}) => {
    fire('mousedown', pointOf(ri, ci), more);
    fire('mouseup', pointOf(ri, ci), { buttons: 0 });
  };
  // Gives the stored text, not what is shown: a number stays a number, a formula stays a formula,
  // and a cell that isn't there gives undefined.
  const texts = (...places: [number, number][]) => places.map(([ri, ci]) => sheet.data.getCell(ri, ci)?.text);
  return { book, sheet, overlay, pointOf, fire, click, texts };
}

/**
 * Resolves in the next animation frame. Where work is asked for in one frame and done in another,
 * tests wait for two.
 */
const frame = () => new Promise(requestAnimationFrame);
/**
 * Puts the text into the event itself, so the clipboard of the system is neither read nor changed.
 * A made-up paste event inserts nothing on its own; what arrives was written by the sheet's
 * listener.
 */
const paste = (text: string) => {
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', text);
  document.activeElement!.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
};
/**
 * Returns what the listener has put into the event, or an empty string if it has put nothing
 * there.
 */
const copy = (type: 'copy' | 'cut' = 'copy'): string => {
  const event = new ClipboardEvent(type, { clipboardData: new DataTransfer(), bubbles: true, cancelable: true });
  document.activeElement!.dispatchEvent(event);
  return event.clipboardData!.getData('text/plain');
};

test('the last of a million rows can be reached, and the cell under the pointer is the one that is selected', async () => {
  const { book, sheet, click } = open([ledgerSheet()], { mode: 'read' });
  // Includes a broken factor, 1.1, where rounding would show first: over a million rows a small
  // error per row adds up to many rows.
  for (const scale of [1, 0.5, 1.1, 2]) {
    book.applyZoom(scale);
    // Asks for more than there is, so the move has to stop at the end. Rows count from 0, which
    // makes 999,999 the last of a million.
    sheet.verticalScrollbar.move({ top: Number.POSITIVE_INFINITY });
    await frame();
    expect(sheet.data.viewRange().eri).toBe(999_999);
    for (const [ri, ci] of [
      [999_999, 0],
      [999_995, 2],
    ] as const) {
      // `pointOf` goes from cell to pixel and the click goes back from pixel to cell, so both ways
      // have to agree.
      click(ri, ci);
      expect([sheet.data.selector.ri, sheet.data.selector.ci], `at zoom ${scale}`).toEqual([ri, ci]);
    }
  }
  // Still at zoom 2, the last of the loop. `pointOf` reads the header sizes on each call and so
  // takes the change into account.
  book.changeSetting({ hideRowCol: true });
  click(999_998, 1);
  expect(sheet.selector.range).toEqual({ sri: 999_998, sci: 1, eri: 999_998, eci: 1 });
});

test('a report opens without a selection, until somebody clicks or uses the keyboard in it', async () => {
  // Selection frames stay in the page when hidden, so only those that are rendered count.
  const frames = () => [...stage.querySelectorAll('.lm-report-selection')].filter((frame) => frame.checkVisibility());
  for (const mode of ['read', 'edit']) {
    const { book, sheet, click } = open([orderForm], { mode });
    expect(frames()).toEqual([]);
    click(3, 1);
    expect(frames().length).toBeGreaterThan(0);
    // Loading the same record again counts as a fresh opening and drops the selection.
    book.loadData([orderForm]);
    expect(frames()).toEqual([]);
    // Gives the keyboard to the sheet without a click, so that the arrow key alone brings the
    // selection up.
    sheet.selector.focus();
    await userEvent.keyboard('{ArrowDown}');
    expect(frames().length).toBeGreaterThan(0);
    book.destroy();
  }
  // A design, the default mode of `open`, shows its selection from the start.
  open([orderForm]);
  expect(frames().length).toBeGreaterThan(0);
});

test('the scroll bar of a long sheet goes to where it is dragged, and the wheel goes by whole rows', async () => {
  const { sheet, overlay } = open([ledgerSheet()], { mode: 'read' });
  const bar = sheet.verticalScrollbar.el;
  // Sets the position on the element itself, as dragging does. The sheet learns of it by an event
  // that comes later, hence the wait; half of a million rows is about row 500,000, with 1,000 rows
  // of leeway each way.
  bar.scrollTop = (bar.scrollHeight - bar.clientHeight) / 2;
  await vi.waitFor(() => expect(sheet.data.scroll.ri).toBeGreaterThan(499_000));
  expect(sheet.data.scroll.ri).toBeLessThan(501_000);
  const before = sheet.data.scroll.y;
  const turn = (deltaY: number) =>
    overlay.dispatchEvent(new WheelEvent('wheel', { deltaY, bubbles: true, cancelable: true }));
  // A large turn counts as one notch and moves by one row of 25 pixels, not by 100. The small turn
  // after it is taken as it is: 25 + 12 = 37.
  turn(100);
  expect(sheet.data.scroll.y - before).toBe(25);
  turn(12);
  expect(sheet.data.scroll.y - before).toBe(37);
  // What the bar says of itself must not pull the sheet back.
  await frame();
  await frame();
  expect(sheet.data.scroll.y - before).toBe(37);
  // `dispatchEvent` says whether the page may scroll: only where the sheet has nothing more.
  expect(turn(-100)).toBe(false);
  bar.scrollTop = 0;
  await vi.waitFor(() => expect(sheet.data.scroll.y).toBe(0));
  // The order matters: upwards is tried while the sheet is still at its top, so the event isn't
  // cancelled and gives true. Downwards there is more to show, so the sheet cancels it and gives
  // false.
  expect([turn(-100), turn(100)]).toEqual([true, false]);
});

test('the name of a long group stays in view, and keys go to the ends of the sheet', async () => {
  // Rows 0 and 200 start a group. `merge: [199, 0]` counts the further rows, so each group has 200
  // and matches the ranges A1:A200 and A201:A400.
  const rows = Array.from({ length: 400 }, (_, row) => [row % 200 === 0 ? { text: '█', merge: [199, 0] } : '', row]);
  const { sheet, click } = open([sheetOf('Sheet', rows, { merges: ['A1:A200', 'A201:A400'] })], { mode: 'read' });
  /** The rows of the view that a name is written in. */
  const written = () => {
    const canvas = stage.querySelector<HTMLCanvasElement>('.lm-report-tall-texts')!;
    const { data, width } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
    const [places, ratio] = [new Set<number>(), canvas.height / canvas.clientHeight];
    // A pixel has four bytes, and the fourth is its opacity: starting at 3 and stepping by 4 looks
    // at that byte alone.
    for (let place = 3; place < data.length; place += 4) {
      // Turns a byte into a height in the window. With a canvas 100 wide and a ratio of 2, byte
      // 4003 is pixel 1000, in canvas row 10, at height 5. `cellAt` answers with the first row of
      // a merged cell, and the set keeps that once.
      if (data[place]) places.add(sheet.cellAt({ clientX: 60, clientY: (place >> 2) / width / ratio }).ri);
    }
    return [...places];
  };
  click(1, 1);
  await vi.waitFor(() => expect(written()).toEqual([0]));
  // Puts row 195 at the top, at 25 pixels a row: the last five rows of the first group and the
  // start of the second are in view, so both names have to show.
  sheet.verticalScrollbar.move({ top: 25 * 195 });
  await vi.waitFor(() => expect(written()).toEqual([0, 200]));
  await userEvent.keyboard('{Control>}{End}{/Control}');
  expect(sheet.selector.range).toEqual({ sri: 399, sci: 1, eri: 399, eci: 1 });
  await vi.waitFor(() => expect(written()).toEqual([200]));
  // As far down as the bar itself goes, so that it covers no cell.
  expect(sheet.data.scroll.y).toBe(sheet.verticalScrollbar.end);
  await userEvent.keyboard('{Control>}{Home}{/Control}');
  expect([sheet.selector.range.sri, sheet.data.scroll.y]).toEqual([0, 0]);
});

test('what is painted anew is never covered by an older picture', async () => {
  const { sheet, click } = open([ledgerSheet()], { mode: 'read' });
  // Comes back to column 2, so that a picture made for an earlier selection could turn up again.
  for (const column of [3, 2, 1, 2]) {
    // Meanwhile the sheet gets ready what comes into view next.
    for (let count = 0; count < 5; count++) await frame();
    click(2, column);
    sheet.table.render();
    for (const pane of stage.querySelectorAll('[data-pane]')) {
      // Canvases that are put aside stay in the pane with `display: none`. Two visible ones with
      // the same transform would lie on each other, so the places have to be distinct.
      const seen = [...pane.querySelectorAll('canvas')].filter((canvas) => canvas.style.display !== 'none');
      const places = seen.map((canvas) => canvas.style.transform);
      expect(new Set(places).size, pane.getAttribute('data-pane')!).toBe(places.length);
    }
  }
});

test('typing replaces a cell, Enter and Tab go on, and all of it can be taken back', async () => {
  const { sheet, click, texts } = open([
    sheetOf('Sheet', [
      ['one', 'two', ''],
      ['three', '', ''],
    ]),
  ]);
  const edited = vi.fn();
  sheet.on('cell-edited', (_cell, ri, ci) => edited(ri, ci));
  click(0, 0);
  // Enter writes "1" and goes down to A2, Tab writes "2" and goes right to B2, and Shift+Tab
  // writes "x" and goes back to A2. Typing opens the editor each time, without a click.
  await userEvent.keyboard('1{Enter}2{Tab}x{Shift>}{Tab}{/Shift}');
  expect(texts([0, 0], [1, 0], [1, 1])).toEqual(['1', '2', 'x']);
  expect(sheet.data.selector.ci).toBe(0);
  expect(edited.mock.calls).toEqual([
    [0, 0],
    [1, 0],
    [1, 1],
  ]);
  // F2 keeps the text of the cell, so "3" is added to "2", where plain typing would replace it.
  await userEvent.keyboard('{F2}3{Enter}');
  expect(texts([1, 0])).toEqual(['23']);
  // Four edits were made, so four steps back lead to the first texts. An edit that took two steps
  // would leave "1" in place.
  await userEvent.keyboard('{Control>}zzzz{/Control}');
  expect(texts([0, 0], [1, 0])).toEqual(['one', 'three']);
});

test('the Tab key leads out of a report, and out of a design after Escape; the field says what is selected', async () => {
  const rows = [
    ['地区', '销售额'],
    ['华东', '560838'],
  ];
  // Follows the stage in the document, so it is the next stop once the report lets go of the Tab
  // key.
  const behind = document.body.appendChild(document.createElement('button'));
  const named = () => document.activeElement?.ariaLabel;
  const reading = open([sheetOf('Sheet', rows)], { mode: 'read' });
  reading.click(1, 0);
  await userEvent.keyboard('{ArrowRight}');
  expect(named()).toBe('B2 560838');
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement).toBe(behind);
  reading.book.destroy();

  const design = open([sheetOf('Sheet', rows)]);
  design.click(0, 0);
  await userEvent.keyboard('{Tab}');
  expect(named()).toBe('B1 销售额');
  // In a design Tab goes to the next cell, which would hold keyboard users inside; Escape frees
  // the next Tab.
  await userEvent.keyboard('{Escape}{Tab}');
  expect(document.activeElement).toBe(behind);
  behind.remove();
});

test('a long text is seen while it is typed, also in the last row of the view', async () => {
  const { sheet, click } = open([sheetOf('Sheet', Array(100).fill(['a', 'b']))]);
  // A height of 470 on a stage of 500 lies near the lower edge, where an editor can't simply grow
  // downwards.
  click(sheet.cellAt({ clientX: 150, clientY: 470 }).ri, 1);
  await userEvent.keyboard('x');
  const field = document.activeElement as HTMLTextAreaElement;
  // Setting `value` raises no event, so the input event is sent by hand to make the editor measure
  // itself. The limit of 501 leaves one pixel beyond the stage.
  const heightOf = (length: number) => {
    field.value = 'word '.repeat(length);
    field.dispatchEvent(new InputEvent('input', { bubbles: true }));
    const { top, bottom, height } = field.getBoundingClientRect();
    expect([top >= 0, bottom <= 501]).toEqual([true, true]);
    return height;
  };
  expect(heightOf(200)).toBeGreaterThan(60);
  // 100,000 characters need far more room than there is: the editor has to use most of the height
  // and still stay within the view.
  expect(heightOf(20_000)).toBeGreaterThan(400);
});

test('what is typed while many cells are selected goes into the first that shows, and the editor covers no other', async () => {
  const { sheet, click, texts } = open([
    sheetOf('Sheet', [[{ text: 'Title', merge: [0, 2] }], [1, 2, 3]], { merges: ['A1:C1'] }),
  ]);
  click(1, 1);
  click(1, 2, { shiftKey: true });
  await userEvent.keyboard('5');
  expect(sheet.editor.textEl.getBoundingClientRect().width).toBeLessThan(110);
  // -1 as the row selects the whole of column B. Its first cell lies under the merged A1:C1, so
  // the text belongs to A1 and B1 stays without any.
  sheet.selectorSet(false, -1, 1);
  // `selectorSet` doesn't move the focus, and the keys would go elsewhere without this.
  sheet.selector.focus();
  await userEvent.keyboard('New{Enter}');
  expect(texts([1, 1], [1, 2], [0, 0], [0, 1])).toEqual(['5', 3, 'New', undefined]);
});

test('what was copied elsewhere since is pasted, not the former cells', async () => {
  const { sheet, click, texts } = open([
    sheetOf('Sheet', [
      ['a', 'b'],
      ['', ''],
      ['', ''],
    ]),
  ]);
  click(0, 0);
  click(0, 1, { shiftKey: true });
  const copied = copy();
  expect(copied).toBe('a\tb\n');
  click(1, 0);
  // The same text with other line ends, as a clipboard may hand it back, still has to count as the
  // sheet's own copy.
  paste(copied.replace('\n', '\r\n'));
  expect(texts([1, 0], [1, 1])).toEqual(['a', 'b']);
  click(2, 0);
  paste('from elsewhere');
  expect(texts([2, 0], [2, 1])).toEqual(['from elsewhere', undefined]);
  // Stands in for the system clipboard, which a page may not read without permission. It holds
  // text without a look, so pasting only the format must leave the cell as it is.
  const system = vi.spyOn(navigator.clipboard, 'readText').mockResolvedValue('without a look');
  await sheet.clipboard.paste('format');
  // Restored before the check, so that a failing one leaves no replaced clipboard to later tests.
  system.mockRestore();
  expect(texts([2, 0])).toEqual(['from elsewhere']);
});

test('a page number is copied as it shows, and a copied look is painted until something else is copied', () => {
  const red = { text: 'red', styleRef: 0 };
  const { sheet, click } = open([
    sheetOf('Sheet', [[red, 'a', 'b', 'Page $$CUR_PAGE()', '=$$CUR_PAGE()&A1']], { styles: [{ color: 'red' }] }),
  ]);
  const color = (ci: number) => sheet.data.getCellStyle(0, ci)?.color;
  click(0, 0);
  sheet.toolbarChange('paintformat', true);
  click(0, 1);
  // The second click shows that the brush stays in hand after its first use.
  click(0, 3);
  click(0, 4, { shiftKey: true });
  // The colours are read before `copy()` runs, as array elements are evaluated in order. The page
  // number is 1 here, so the formula joins it with "red" to "1red". The copy also ends the
  // painting, which the click on C1 confirms.
  expect([color(1), color(3), copy()]).toEqual(['red', 'red', 'Page 1\t1red\n']);
  click(0, 2);
  expect(color(2)).toBeUndefined();
});

test('nothing changes a locked cell of a form, and an open one takes what is typed', async () => {
  const { sheet, click, texts } = open([orderForm], { mode: 'edit' });
  const before = sheet.data.getData();
  // The name of an article is locked, its count is open.
  click(6, 2);
  await userEvent.keyboard('x{Enter}');
  click(6, 2);
  await userEvent.keyboard('{Delete}');
  paste('x');
  copy('cut');
  click(6, 2, { detail: 2 });
  for (const command of ['cut', 'delete-cell-text']) {
    sheet.toolbarChange(command);
  }
  // Compares the object itself, not its content: the cell must not even have been replaced by an
  // equal one.
  expect(sheet.data.getCell(6, 2)).toBe(before.rows[6]!.cells[2]);
  const keyboard = () => (document.activeElement as HTMLElement).inputMode;
  expect(keyboard()).toBe('none'); // no phone covers half of the sheet for it
  click(6, 5);
  expect(keyboard()).toBe('text');
  await userEvent.keyboard('42{Enter}');
  expect(texts([6, 5])).toEqual(['42']);
  // The former count comes back as the number 12, not as text.
  sheet.undo();
  expect(texts([6, 5])).toEqual([12]);
  // A check box takes the space bar, and no text that nobody would see.
  const isChecked = () => Boolean(sheet.data.getCell(6, 7)?.isChecked);
  click(6, 7);
  // Read after the click, since a click may set the box itself. Of the two keys only the space bar
  // then turns it over; the "5" leaves no text.
  const clicked = isChecked();
  await userEvent.keyboard('5 ');
  expect([isChecked(), texts([6, 7])]).toEqual([!clicked, [undefined]]);
});

test('a cut range goes where its border is dragged, and stays where it was dropped on itself', () => {
  const { sheet, click, pointOf, fire, texts } = open([
    sheetOf('Sheet', [
      ['a', 'b'],
      ['', ''],
      ['', ''],
    ]),
  ]);
  click(0, 0);
  copy('cut');
  // There are several such edges on the stage, and only one that is laid out has a width.
  const edge = [...stage.querySelectorAll<HTMLElement>('[data-side="top"].lm-report-clipboard-move-edge')].find(
    (found) => found.offsetWidth > 0,
  )!;
  // Goes by way of B3 even when the target is the start, so the range has really left its place
  // before it is dropped there. The edge is measured each time, as it moves with the range.
  const take = (ri: number, ci: number) => {
    const { left, top } = edge.getBoundingClientRect();
    edge.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, buttons: 1, clientX: left + 5, clientY: top + 1 }));
    fire('mousemove', pointOf(2, 1));
    fire('mousemove', pointOf(ri, ci));
    fire('mouseup', pointOf(ri, ci), { buttons: 0 });
  };
  take(0, 0);
  expect(texts([0, 0], [2, 1])).toEqual(['a', undefined]);
  take(2, 1);
  expect(texts([0, 0], [2, 1])).toEqual([undefined, 'a']);
  // Emptying the old cell and filling the new one are a single step: one undo brings "a" back.
  expect(sheet.data.undo()).toBe(true);
  expect(texts([0, 0])).toEqual(['a']);
});

test('a selection that is dragged over the edge takes the sheet along', async () => {
  const { sheet, pointOf, fire } = open([ledgerSheet(1000)], { mode: 'read' });
  const selected = vi.fn();
  sheet.on('cells-selected', (_cell, range) => selected(range));
  fire('mousedown', pointOf(2, 2));
  // The point lies 140 pixels below the stage, and no further move follows, so the sheet has to go
  // on scrolling by itself. At 25 pixels a row about 20 rows fit in, so row 40 can't be reached
  // without that.
  document.dispatchEvent(new MouseEvent('mousemove', { buttons: 1, clientX: 300, clientY: 640 }));
  await vi.waitFor(() => expect(sheet.selector.range.eri).toBeGreaterThan(40));
  document.dispatchEvent(new MouseEvent('mouseup', { clientX: 300, clientY: 640 }));
  // Listeners hear of the finished selection once, not of every row that it passes.
  expect(selected).toHaveBeenCalledOnce();
  const { y } = sheet.data.scroll;
  await frame();
  await frame();
  expect(sheet.data.scroll.y).toBe(y);
});

test('a cell that the right button selects is told like any other, and its menu opens without telling it again', () => {
  const { sheet, click } = open([orderForm]);
  const told = vi.fn();
  sheet.on('cell-selected', (_cell, ri, ci) => told(ri, ci));
  click(6, 0);
  click(7, 2, { button: 2, buttons: 2 });
  // The cell is selected already, so this click only concerns the menu and adds no third call.
  click(7, 2, { button: 2, buttons: 2 });
  expect(told.mock.calls).toEqual([
    [6, 0],
    [7, 2],
  ]);
});

test('a finger moves the sheet, and at the corner of the selection it takes that on to other cells', async () => {
  const { sheet, click, pointOf } = open([ledgerSheet()], { mode: 'read' });
  click(4, 1);
  const corner = [...stage.querySelectorAll('.lm-report-selection-corner')].find((one) => one.clientWidth > 0)!;
  const swipe = (target: Element, toRow: number, toColumn: number) => {
    const touch = (type: string, ri: number, ci: number) => {
      const { clientX, clientY } = pointOf(ri, ci);
      const touches = [new Touch({ identifier: 1, target, clientX, clientY, pageX: clientX, pageY: clientY })];
      const changedTouches = touches;
      target.dispatchEvent(new TouchEvent(type, { bubbles: true, cancelable: true, touches, changedTouches }));
    };
    touch('touchstart', 4, 1);
    touch('touchmove', toRow, toColumn);
    touch('touchend', toRow, toColumn);
  };
  // From row 4, column 1 to row 2, column 3: the selection spans rows 2 to 4 and columns 1 to 3,
  // and the sheet stays where it is.
  swipe(corner, 2, 3);
  const range = { sri: 2, sci: 1, eri: 4, eci: 3 };
  expect([sheet.data.selector.range, sheet.data.scroll.y]).toMatchObject([range, 0]);
  // The same gesture beside the corner belongs to the sheet. The finger goes up three rows, which
  // brings later rows into view and leaves the selection alone.
  swipe(corner.closest('.lm-report-overlayer')!, 1, 1);
  await expect.poll(() => sheet.data.scroll.y).toBeGreaterThan(0);
  expect(sheet.data.selector.range).toMatchObject(range);
});

test('a sheet that ends while a selection is dragged past its edge goes on no further', async () => {
  const { book, sheet, pointOf } = open([ledgerSheet()], { mode: 'read' });
  const scrolled = vi.spyOn(sheet, 'scrollBy');
  const start = pointOf(4, 1);
  const overlay = stage.querySelector('.lm-report-overlayer')!;
  overlay.dispatchEvent(new MouseEvent('mousedown', { ...start, bubbles: true, buttons: 1 }));
  document.dispatchEvent(new MouseEvent('mousemove', { ...start, clientY: 5000, buttons: 1 }));
  // More than one call after a single move shows that the scrolling repeats by itself before the
  // book is destroyed.
  await expect.poll(() => scrolled.mock.calls.length).toBeGreaterThan(1);
  book.destroy();
  // Takes the number now; the list of calls itself would go on growing with later ones.
  const { length } = scrolled.mock.calls;
  await frame();
  await frame();
  expect(scrolled).toHaveBeenCalledTimes(length);
});

test('a formula that is being typed goes on in another sheet, and is written to its own cell', async () => {
  const { book, sheet, click } = open([sheetOf('A', [['1']]), sheetOf('B', [['2']])]);
  click(0, 0);
  await userEvent.keyboard('=1');
  book.selectSheet(1);
  expect(sheet.data.name).toBe('B');
  await userEvent.keyboard('+2{Enter}');
  // The way back to the first sheet is taken in a later frame when the formula was finished on
  // another one.
  await vi.waitFor(() => expect(sheet.data.name).toBe('A'));
  expect([book.datas[0]!.getCell(0, 0)?.text, book.datas[1]!.getCell(0, 0)?.text]).toEqual(['=1+2', '2']);

  await userEvent.keyboard('=3');
  book.selectSheet(1);
  // Removes the sheet that the formula belongs to. Enter then finds no sheet to return to, so B
  // stays in front and its own A1 keeps "2".
  book.deleteSheet(0);
  await userEvent.keyboard('{Enter}');
  await frame();
  expect([sheet.data.name, sheet.data.getCell(0, 0)?.text]).toEqual(['B', '2']);
});

test('cells that are clicked while a formula misses an operand go into it, also from other sheets', async () => {
  const { book, sheet, click, fire, pointOf, texts } = open([
    sheetOf(
      'A',
      [
        ['1', '2', '', ''],
        ['3', { text: '4', merge: [0, 1] }, '', ''],
        ['', '', '', ''],
      ],
      { merges: ['B2:C2'] },
    ),
    sheetOf('My costs', [['5'], ['6']]),
  ]);
  click(2, 0);
  await userEvent.keyboard('=A1*');
  click(0, 1);
  // The operand is still open to change, so this click replaces B1. Column C in row 2 belongs to
  // the merged B2:C2, which is named by its first cell, B2.
  click(1, 2);
  await userEvent.keyboard('+SUM(');
  fire('mousedown', pointOf(1, 0));
  fire('mousemove', pointOf(0, 0));
  // The drag runs from A2 over A1 to B1, which would span A1:B2. That cuts through the merged
  // B2:C2, so the range is widened to A1:C2. The selection stays on row 2, where the formula is
  // written.
  fire('mousemove', pointOf(0, 1));
  fire('mouseup', pointOf(0, 1), { buttons: 0 });
  expect([sheet.editor.textEl.value, sheet.selector.range.sri]).toEqual(['=A1*B2+SUM(A1:C2', 2]);
  await userEvent.keyboard(',');
  book.selectSheet(1);
  // The name of this sheet has a space, so the reference is put in quotes.
  click(1, 0);
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(sheet.data.name).toBe('A'));
  expect(texts([2, 0])).toEqual(["=A1*B2+SUM(A1:C2,'My costs'!A2)"]);

  // Where none is missing, a click ends the edit.
  click(2, 1);
  await userEvent.keyboard('=A1');
  click(0, 0);
  expect([...texts([2, 1]), sheet.selector.range.sri]).toEqual(['=A1', 0]);
});

test('the watermark moves with the cells at every zoom, and covers no header', async () => {
  const { book, sheet } = open([{ ...ledgerSheet(1000), waterMask: orderForm.waterMask }], { mode: 'read' });
  const mark = stage.querySelector<HTMLElement>('.lm-report-watermark')!;
  // Reads the pixels as numbers: how far the pattern is shifted, how wide it is, and where the
  // layer begins below the header.
  const look = () => {
    const { backgroundPositionY, backgroundSize, top } = getComputedStyle(mark);
    return [backgroundPositionY, backgroundSize, top].map(Number.parseFloat) as [number, number, number];
  };
  const [, width, top] = look();
  sheet.verticalScrollbar.move({ top: 50 });
  await vi.waitFor(() => expect(look()[0]).toBe(-50));
  book.applyZoom(2);
  // Zoom 2 doubles all three: a scroll of 50 sheet pixels becomes a shift of 100 in the window.
  expect(look()).toEqual([-100, width * 2, top * 2]);
  sheet.data.waterMask = { ...orderForm.waterMask!, open: '0' };
  // The setting was changed directly in the data, so the layer has to be told.
  sheet.updateWatermark();
  expect(mark.offsetHeight).toBe(0);
});

test('charts stand in their place on their own sheet, also after scrolling, and once after each load', async () => {
  const { book, sheet } = open([ledgerSheet(1000), orderForm], { mode: 'read' });
  const place = (id: string, sheetName: string) =>
    sheet.initChart(
      { position: { x: 100, y: 200 }, chartOption: {}, group: 'A1-B2', type: '1-1' },
      id,
      false,
      sheetName,
    );
  // Charts of the other sheet stay in the page without a width, so only those in front are listed.
  const places = () =>
    [...stage.querySelectorAll<HTMLElement>('.lm-report-charts-main')]
      .filter(({ offsetWidth }) => offsetWidth > 0)
      .map((element) => [element.id, Math.round(element.getBoundingClientRect().top)]);
  place('one', book.datas[0]!.name);
  place('two', book.datas[1]!.name);
  // The position of a chart counts from the first cell, which begins below the header.
  const top = 200 + sheet.data.headers.height;
  expect(places()).toEqual([['one', top]]);
  sheet.verticalScrollbar.move({ top: 150 });
  await vi.waitFor(() => expect(places()).toEqual([['one', top - 150]]));
  book.selectSheet(1);
  await vi.waitFor(() => expect(places()).toEqual([['two', top]]));
  book.selectSheet(0);
  // The first sheet has kept its scroll position, and its chart comes back 150 pixels higher than
  // at the top.
  await vi.waitFor(() => expect(places()).toEqual([['one', top - 150]]));
  book.loadData([ledgerSheet(1000)]);
  place('one', book.datas[0]!.name);
  expect(places()).toHaveLength(1);
});

test('two workbooks that load again and again leave nothing behind', async () => {
  const ledger = ledgerSheet(5000);
  let running = 0;
  // Counts a row provider up when it is made and down when it is destroyed. A load that forgot to
  // release the former rows would leave `running` above 0.
  const counted = () => {
    running++;
    const provider = ledger.rowProvider!;
    return { ...ledger, rowProvider: { ...provider, destroy: () => void running-- } };
  };
  await expectNoLeaks(async () => {
    const [one, other] = [spreadsheet(stage, { mode: 'read' }), spreadsheet(stage, { mode: 'edit' })];
    one.loadData([counted(), orderForm]);
    one.copySheet(1);
    one.copySheet(1);
    const copied = displayText('_复制');
    // Both copies are made of the sheet at index 1. The second finds the first name taken and gets
    // the suffix twice.
    expect(one.bottombar.dataNames).toEqual(['流水', '订货单', `订货单${copied}`, `订货单${copied}${copied}`]);
    other.loadData(counted());
    one.loadData(orderForm);
    one.loadData([]);
    // An empty list still leaves one sheet, with no cells in it.
    expect([one.datas.length, one.sheet.data.getCell(0, 0)]).toEqual([1, null]);
    one.loadData([orderForm, counted(), orderForm]);
    one.sheet.initChart({ position: {}, chartOption: {}, group: 'A1-B2', type: '1-1' }, 'chart', true);
    await frame();
    one.destroy();
    other.destroy();
  });
  expect([running, stage.childElementCount]).toEqual([0, 0]);
});

test('a sheet in a view of another size looks as if it was painted there', async () => {
  const rows = Object.fromEntries(
    Array.from({ length: 60 }, (_, ri) => [
      ri,
      { cells: Object.fromEntries(Array.from({ length: 20 }, (_unused, ci) => [ci, { text: `${ri}.${ci}` }])) },
    ]),
  );
  // Above half of the view its text leaves the cells, and stays in view.
  const { sheet } = open([
    { name: 'A', styles: [], rows: { len: 60, ...rows }, cols: { len: 20 }, merges: ['C2:C13'], freeze: 'B2' },
  ]);
  // Joins the visible canvases into one picture as they appear on the page, each cut off by its
  // pane. 1400 by 800 holds the largest of the views below.
  const seen = () => {
    const picture = document.createElement('canvas');
    [picture.width, picture.height] = [1400, 800];
    const pen = picture.getContext('2d')!;
    for (const canvas of stage.querySelectorAll<HTMLCanvasElement>('.lm-report-panes canvas')) {
      // `drawImage` throws for a canvas without width or height.
      if (!canvas.width || !canvas.checkVisibility()) continue;
      const [box, place] = [canvas.closest('.lm-report-pane') ?? canvas, canvas].map((el) =>
        el.getBoundingClientRect(),
      );
      pen.save();
      pen.beginPath();
      pen.rect(box!.left, box!.top, box!.width, box!.height);
      pen.clip();
      pen.drawImage(canvas, place!.left, place!.top, place!.width, place!.height);
      pen.restore();
    }
    return picture.toDataURL();
  };
  const before = seen();
  try {
    for (const [width, height] of [
      [1010, 500],
      [1300, 700],
      [1290, 400],
      [700, 400],
    ]) {
      Object.assign(stage.style, { width: `${width}px`, height: `${height}px` });
      await frame();
      await frame();
      // Taken before the full render, which then gives the picture to compare with: what was kept
      // or added on resizing must match it to the pixel.
      const shown = seen();
      sheet.table.render();
      expect(shown).toBe(seen());
      // Makes sure that the resize has changed the picture at all.
      expect(shown).not.toBe(before);
    }
  } finally {
    // The stage is shared, so its size is put back even when a check fails.
    Object.assign(stage.style, { width: '900px', height: '500px' });
  }
});

test('in a dark client only the cells stand on white paper, at each zoom', async () => {
  const { sheet } = open([sheetOf('Sheet', [['a', 'b']])], { mode: 'read' });
  const { rows, cols, headers } = sheet.data;
  const clip = () => getComputedStyle(sheet.tableEl.el).clipPath;
  // What is cut off to the right of and below the cells, less one pixel for the last border. With
  // a view 900 wide and cells that end at 260, that is 639 at zoom 1 and 379 at zoom 2.
  const paper = (zoom: number) => {
    const { width, height } = sheet.getRect();
    const [right, bottom] = [headers.width + cols.axis.total(), headers.height + rows.axis.total()];
    return `inset(0px ${width - right * zoom - 1}px ${height - bottom * zoom - 1}px 0px)`;
  };
  await expect.poll(clip).toBe(paper(1));
  sheet.setSheetScale(2);
  expect(clip()).toBe(paper(2));
  const ground = () => getComputedStyle(sheet.el.el).backgroundColor;
  expect(ground()).toBe('rgb(255, 255, 255)');
  document.documentElement.dataset.theme = 'dark';
  expect(ground()).toBe('rgb(0, 0, 0)');
  // The theme is set on the whole document and would darken the tests that follow.
  delete document.documentElement.dataset.theme;
});
