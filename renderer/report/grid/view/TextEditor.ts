/*
 * Lets the user type into one cell through a text area laid over it, and hands the text on through
 * the `change` callback. `setCell` opens an edit and `end` closes it; in between `editCell` is
 * set, which marks the edit as running. Text that starts with `=` is a formula: it reports no
 * `input` and ends as `formula-finished` with its cell and the next move. Other text ends as
 * `finished`, and only if it was changed. Keys that are not stopped here bubble on to the sheet.
 */
import type { SheetCell } from '../../../contracts/sheet';
import { listen, type Release } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import type { CellEditor, Direction, EditedCell } from '../contracts';
import type { EditorView } from '../formulas';
import type { DataProxy, SheetRect } from '../model/DataProxy';

/** Where the selection goes with the key that ends an edit. */
export const MOVES: Record<string, Direction> = {
  Enter: 'down',
  'Shift+Enter': 'up',
  Tab: 'right',
  'Shift+Tab': 'left',
};

/** A plain text area over a cell. */
export class TextEditor implements CellEditor {
  readonly textEl = h('textarea').attr({ spellcheck: false }).el;
  readonly el = h('div', `${REPORT_PREFIX}-editor`).child(this.textEl).hide().el;
  change: CellEditor['change'] = () => undefined;
  private editCell: EditedCell | undefined;
  private isChanged = false;
  private readonly releases: Release[];

  constructor(private readonly view: EditorView) {
    this.releases = [
      listen(this.textEl, 'input', () => {
        this.isChanged = true;
        this.grow();
        if (!this.isFormulaEditing()) this.change('input', this.textEl.value);
      }),
      listen(this.textEl, 'focus', () => void this.view.setActiveFormulaEditHost(this)),
      ...(['mousedown', 'mousemove', 'paste', 'copy', 'cut'] as const).map((type) =>
        listen(this.textEl, type, (event) => event.stopPropagation()),
      ),
      listen(this.textEl, 'keydown', (event) => this.onKeyDown(event)),
    ];
  }

  /** Enter and Tab are the sheet's, unless a formula ends with them. With Alt, Enter is a new line. */
  private onKeyDown(event: KeyboardEvent): void {
    // Enter or Tab may belong to the input method while it composes; if they bubbled, the sheet
    // would end the edit.
    if (event.isComposing) {
      event.stopPropagation();
      return;
    }
    const move = MOVES[`${event.shiftKey ? 'Shift+' : ''}${event.key}`];
    if (move && !event.altKey && !this.isFormulaEditing()) return;
    event.stopPropagation();
    if (move && !event.altKey) {
      event.preventDefault();
      this.end(move);
    } else if (event.key === 'Enter') {
      event.preventDefault();
      this.textEl.setRangeText('\n', this.textEl.selectionStart, this.textEl.selectionEnd, 'end');
      // `setRangeText` fires no event of its own. Without this one the new line would neither
      // count as a change nor make the area grow.
      this.textEl.dispatchEvent(new InputEvent('input'));
    }
  }

  setCell(cell: SheetCell | null, _validator: unknown, editCell: EditedCell, text?: string): void {
    this.el.style.display = '';
    this.editCell = editCell;
    // A given text, even an empty one, replaces the cell's own and counts as a change at once.
    // Without it, plain text left untouched reports nothing at the end.
    this.isChanged = text !== undefined;
    this.textEl.value = text ?? String(cell?.text ?? '');
    this.textEl.focus({ preventScroll: true });
    this.textEl.setSelectionRange(this.textEl.value.length, this.textEl.value.length);
    this.grow();
  }

  setOffset({ left, top, width, height }: SheetRect): void {
    Object.assign(this.el.style, { left: `${left}px`, top: `${top}px` });
    Object.assign(this.textEl.style, { width: `${width}px`, height: `${height}px` });
    // `grow` caps the size at the room left in the table, which can be less than the cell. These
    // minimums keep the cell covered.
    Object.assign(this.textEl.style, { minWidth: `${width}px`, minHeight: `${height}px` });
  }

  /** Text that has no room in its cell shows whole while it is written. */
  private grow(): void {
    const { style, scrollWidth, scrollHeight, clientWidth, clientHeight } = this.textEl;
    const room = this.view.getTableOffset();
    // With a text 150 wide in a cell of 100, a table of 800 and the editor at 500, the width
    // becomes min(160, 300) = 160.
    if (scrollWidth > clientWidth) style.width = `${Math.min(scrollWidth + 10, room.width - this.el.offsetLeft)}px`;
    if (scrollHeight > clientHeight) style.height = `${Math.min(scrollHeight + 2, room.height - this.el.offsetTop)}px`;
  }

  clear(): boolean {
    this.end();
    return true;
  }

  private end(move?: Direction): void {
    const { editCell: cell, isChanged, textEl } = this;
    if (!cell) return;
    // Must be read before `editCell` is cleared, as `isFormulaEditing` needs it. Clearing it
    // before `change` runs makes a nested call of `end` return at once.
    const isFormula = this.isFormulaEditing();
    this.editCell = undefined;
    this.el.style.display = 'none';
    if (isFormula) this.change('formula-finished', textEl.value, { cell, move });
    else if (isChanged) this.change('finished', textEl.value);
  }

  isFormulaEditing(): boolean {
    return this.editCell !== undefined && this.textEl.value.startsWith('=');
  }

  hasActiveEditSession(): boolean {
    return this.isFormulaEditing();
  }

  commitForExternalSelection(): boolean {
    return this.clear();
  }

  setDataProxy(_data: DataProxy): void {}

  setFreezeLengths(_width: number, _height: number): void {}

  destroy(): void {
    for (const release of this.releases) release();
    this.el.remove();
  }
}
