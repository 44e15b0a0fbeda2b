import { listen, type Release } from '../../../widgets/base/events';
import type { Direction } from '../contracts';
import { isForReading } from '../model/settings';
import { refuse } from './bindClipboard';
import { MOVES } from './moves';
import type { Sheet } from './Sheet';

const ARROWS: Record<string, Direction> = { ArrowUp: 'up', ArrowDown: 'down', ArrowLeft: 'left', ArrowRight: 'right' };
/** A key that an input method takes. */
const COMPOSING = 229;

/** What keys do while the sheet has them, and those that the cell editor leaves to it. */
export function bindKeys(sheet: Sheet, input: HTMLTextAreaElement): Release {
  const turnPage = (direction: 1 | -1) => {
    const { data } = sheet;
    const height = sheet.getTableOffset().height - data.freezeTotalHeight();
    const { ri, ci } = data.selector;
    const row = data.rows.axis.at(Math.max(data.rows.axis.start(ri) + direction * height, 0)).index;
    sheet.scrollBy(0, direction * height);
    sheet.selectorSet(false, row, ci);
    sheet.scrollIntoView(row, ci);
    sheet.triggerSelectEvent(row, ci);
  };

  /** To the first or last cell of the row; `isWhole`: of the sheet. */
  const goToEnd = (isLast: boolean, isWhole: boolean, isExtending: boolean) => {
    const { data } = sheet;
    const { eri, eci } = data.contentRange();
    const row = isWhole ? (isLast ? Math.max(eri - 1, 0) : 0) : data.selector.ri;
    const column = isLast ? Math.max(eci - 1, 0) : 0;
    sheet.selectorSet(isExtending, row, column);
    sheet.scrollIntoView(row, column);
    // Frozen cells are always in view, whatever stands beside them.
    if (!isLast) sheet.horizontalScrollbar.move({ left: 0 });
    if (!isLast && isWhole) sheet.verticalScrollbar.move({ top: 0 });
    sheet.triggerSelectEvent(data.selector.ri, data.selector.ci);
  };

  const withCommand = (event: KeyboardEvent): boolean => {
    const { data } = sheet;
    const key = event.key.toLowerCase();
    if (key === 'z') event.shiftKey ? sheet.redo() : sheet.undo();
    else if (key === 'y') sheet.redo();
    else if (key === 'a') {
      sheet.selectorSet(false, 0, 0);
      sheet.selectorSet(true, data.rows.len - 1, data.cols.len - 1);
    } else return false;
    return true;
  };

  /** Escape alone hands the next Tab to the page. */
  let isLeaving = false;

  const onKeyDown = (event: KeyboardEvent): boolean => {
    const { key, shiftKey, ctrlKey, metaKey, altKey } = event;
    if (key === 'Tab' && (isLeaving || isForReading(sheet.data.settings))) return false;
    if (key !== 'Shift') isLeaving = key === 'Escape';
    if (key === 'Home' || key === 'End') {
      goToEnd(key === 'End', ctrlKey || metaKey, shiftKey);
      return true;
    }
    if (ctrlKey || metaKey) return withCommand(event);
    const move = ARROWS[key] ?? MOVES[`${shiftKey ? 'Shift+' : ''}${key}`];
    if (move) sheet.moveSelection(move, shiftKey && key in ARROWS);
    else if (key === 'PageDown') turnPage(1);
    else if (key === 'PageUp') turnPage(-1);
    else if (key === 'F2') sheet.editorSet();
    else if (key === ' ' && sheet.toggleCheckbox(sheet.data.selector.ri, sheet.data.selector.ci)) return true;
    else if (key === 'Escape') sheet.clipboard.clear();
    else if (key === 'Delete' || key === 'Backspace') {
      sheet.data.deleteCell('text', refuse);
      sheet.sheetReset();
    } else {
      // The key goes to the editor, which has the focus by now.
      if (!altKey && (key.length === 1 || event.keyCode === COMPOSING)) sheet.editorSet('');
      return false;
    }
    return true;
  };

  const showSelection = () => {
    const { isChosen, ri, ci } = sheet.data.selector;
    if (!isChosen) sheet.selectorSet(false, ri, ci);
  };

  /** What came without a key, from a panel of emoji, by voice or by hand, opens the editor too. */
  const takeText = () => {
    const text = input.value;
    input.value = '';
    if (text) sheet.editorSet(text);
  };

  const releases = [
    // Whoever comes from elsewhere with Tab only lets go of the key here.
    listen(input, 'keyup', showSelection),
    listen(input, 'keydown', (event) => {
      if (event.key !== 'Tab') showSelection();
      if (onKeyDown(event)) event.preventDefault();
    }),
    listen(input, 'input', (event) => {
      if (!(event as InputEvent).isComposing) takeText();
    }),
    listen(input, 'compositionend', takeText),
    listen(sheet.overlayerCEl.el, 'keydown', (event) => {
      const move = MOVES[`${event.shiftKey ? 'Shift+' : ''}${event.key}`];
      if (event.target === input || !move) return;
      event.preventDefault();
      if (!sheet.editor.clear()) return;
      sheet.selector.focus();
      sheet.moveSelection(move);
    }),
  ];
  return () => {
    for (const release of releases) release();
  };
}
