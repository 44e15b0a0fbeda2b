/*
 * Edits one cell in a text area laid over the grid. setCell opens it and setOffset places it; from
 * then on plain text is reported through change with each input, while a text that begins with "="
 * becomes the draft of a formula session and is reported when that is committed. Completions and
 * pointed cells alter the draft through applyFormulaEdit, which keeps field, session and hints in
 * step. A draft can also move between editors: activateFormulaHost takes one over,
 * releaseFormulaSession gives it away. close forgets the cell, so whoever still needs it must read
 * it before.
 */
import './editor.css';
import type { CellArea, SheetCell } from '../../../contracts/sheet';
import { listen, type Release } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';
import { Popup } from '../../../widgets/base/popup';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import type { CellEditor, Direction, EditedCell, EditorView } from '../../grid/contracts';
import type { DataProxy, SheetRect } from '../../grid/model/DataProxy';
import { MOVES } from '../../grid/view/moves';
import { Assistance } from './Assistance';
import { FormulaEditSession, type FormulaEditSnapshot } from './FormulaEditSession';
import { addressOf, Pointing } from './pointing';
import { isOffered, type OfferedText, Suggest, type Suggestion } from './Suggest';
import { closeParentheses, type Span } from './scanFormula';

/** A key that an input method takes. */
const COMPOSING = 229;

/** What stands for the page and the query in a cell's text. */
const VARIABLES = [
  { key: 'TOTAL_PAGE', title: '总页数' },
  { key: 'CUR_PAGE', title: '当前页码' },
  { key: 'PARAM', title: '查询参数' },
];

interface ListValidator {
  type?: string;
  values?: readonly Suggestion[];
}

/** A draft that another editor has begun. */
type Handoff = Pick<FormulaEditSnapshot, 'cell' | 'draftText' | 'originalText'> & { selection?: Span };

const layer = (name: string) => h('div', `${REPORT_PREFIX}-${name}`);

/** The text area over a cell. A text goes to the sheet with every letter, a formula when it is done. */
export class Editor implements CellEditor {
  readonly textEl = h('textarea').attr({ spellcheck: false, autocomplete: 'off' }).el;
  /** Has the same text as the text area, and is as wide as its longest line. */
  private readonly lineEl = h('div', 'textline').attr('aria-hidden', true);
  private readonly areaEl = layer('editor-area').children(this.textEl, this.lineEl);
  readonly el = layer('editor').child(this.areaEl).hide().el;
  /**
   * Does nothing until the owner of the editor puts its own function here.
   */
  change: CellEditor['change'] = () => undefined;

  private editCell: EditedCell | undefined;
  private validator: ListValidator | undefined;
  private originalText = '';
  /**
   * Decides whether clear reports a plain text; a cell that was opened and left alone is not
   * written.
   */
  private isChanged = false;
  /**
   * Unknown until the first setOffset, and until then the text area is not measured.
   */
  private areaOffset: SheetRect | undefined;
  private freeze = { width: 0, height: 0 };

  private readonly suggest = new Suggest((item) => this.suggestItemClick(item));
  private readonly suggestPopup: Popup;
  private readonly assistance: Assistance;
  private readonly formulaSession: FormulaEditSession;
  private readonly pointing = new Pointing();
  private readonly releases: Release[];

  constructor(private readonly view: EditorView) {
    this.suggestPopup = new Popup({
      anchor: this.textEl,
      owner: this.el,
      element: layer('suggest-popup').child(this.suggest.el).el,
      rules: { gap: 2, minWidth: 160, flip: 8 },
      onDismiss: () => this.hideSuggest(),
    });
    // Has to exist before the assistance, which subscribes to it in its constructor.
    this.formulaSession = new FormulaEditSession({
      onCommit: (value, { snapshot, move }) => {
        this.close();
        // The cell comes from the snapshot, because close has already cleared editCell.
        this.change('formula-finished', closeParentheses(value), { cell: snapshot.cell, move });
      },
      onCancel: (value) => this.setText(value),
    });
    this.assistance = new Assistance(this.textEl, this.el, this.formulaSession, {
      // A formula is judged by the sheet it belongs to, even while another one is shown.
      sheet: () => this.editCell?.dataProxy ?? this.view.data,
      edit: (text, selection) => this.applyFormulaEdit(text, selection),
    });
    // Kept for destroy. Mouse and clipboard events stop at the text area, so that handlers further
    // out don't take them for actions on the grid.
    this.releases = [
      listen(this.textEl, 'input', () => this.onInput()),
      listen(this.textEl, 'focus', () => void this.activateFormulaHost()),
      listen(this.textEl, 'compositionstart', () => this.formulaSession.setCompositionState(true)),
      listen(this.textEl, 'compositionend', () => this.formulaSession.setCompositionState(false)),
      listen(this.textEl, 'keydown', (event) => this.onKeyDown(event)),
      ...(['keyup', 'click'] as const).map((type) => listen(this.textEl, type, () => this.followCaret())),
      ...(['mousedown', 'mousemove', 'paste', 'copy', 'cut'] as const).map((type) =>
        listen(this.textEl, type, (event) => event.stopPropagation()),
      ),
    ];
  }

  // ---- opening and placing

  setCell(cell: SheetCell | null, validator: unknown, editCell: EditedCell, text?: string): void {
    // Comes first, because a hidden element can neither be focused nor measured.
    this.el.style.display = '';
    this.editCell = editCell;
    this.validator = (validator as ListValidator | null | undefined) ?? undefined;
    this.originalText = String(cell?.text ?? '');
    // A text that is handed in, such as a first typed letter, is a change already, even if nothing
    // follows.
    this.isChanged = text !== undefined;
    this.setText(text ?? this.originalText);
    // The focus listener may take over another editor's draft and replace the text, so the lines
    // below read the field and not the argument.
    this.textEl.focus({ preventScroll: true });
    const { length } = this.textEl.value;
    this.textEl.setSelectionRange(length, length);
    if (this.textEl.value.startsWith('=')) this.beginFormulaSession(this.textEl.value);
    else if (this.validator?.type === 'list') this.showSuggest(this.validator.values ?? [], text ?? '');
  }

  /** Lies over the cell, and never over the frozen rows and columns that the cell is scrolled under. */
  setOffset(rect: SheetRect): void {
    const former = this.areaOffset;
    this.areaOffset = rect;
    const { freeze } = this;
    // The outer layer starts where the cell's pane starts, and the area takes up the rest. With
    // 100 of frozen columns, a scrolled cell at left 60 gives 100 for the layer and -40 for the
    // area, which is 60 again.
    const pane = { left: rect.l < freeze.width ? 0 : freeze.width, top: rect.t < freeze.height ? 0 : freeze.height };
    h(this.el).offset(pane);
    this.areaEl.offset({ left: rect.left - pane.left, top: rect.top - pane.top });
    const isMoved = former && (former.left !== rect.left || former.top !== rect.top);
    if (isMoved) this.hideSuggest();
    // On the first call there is no former rectangle, so its width differs and the size is set.
    // Later an unchanged rectangle costs no new measuring.
    if (isMoved || former?.width !== rect.width || former.height !== rect.height) this.resetTextareaSize();
  }

  setFreezeLengths(width: number, height: number): void {
    // setOffset reads these, so new lengths take effect with its next call.
    this.freeze = { width, height };
  }

  /** A formula goes on while its author looks at another sheet. */
  setDataProxy(_data: DataProxy): void {}

  private setText(text: string): void {
    // Setting the value raises no input event: the size has to be renewed here, and the sheet
    // hears nothing of it.
    this.textEl.value = text;
    this.resetTextareaSize();
  }

  /** At least as large as the cell; a longer text grows to the right as far as there is room, and then in height. */
  private resetTextareaSize(): void {
    const { areaOffset: cell, textEl, lineEl } = this;
    if (!cell) return;
    lineEl.innerText(`${textEl.value}\n`);
    const view = this.view.getTableOffset();
    // Never less than the cell. In a view 800 wide, a cell at left 700 and 60 wide has room for
    // 100, and a line of 250 is held to that.
    const room = Math.max(cell.width, view.width - cell.left);
    const width = Math.min(Math.max(cell.width, lineEl.el.offsetWidth), room);
    // The height goes back to that of the cell before scrollHeight is read; that is never below
    // the present height, so the field could otherwise grow but not shrink.
    Object.assign(textEl.style, { width: `${width}px`, height: `${cell.height}px` });
    // The caret stays in sight: at the lower end of the view the text grows upwards, and what is longer is scrolled.
    const most = view.height - (cell.t < this.freeze.height ? 0 : this.freeze.height);
    const height = Math.max(cell.height, Math.min(textEl.scrollHeight + 4, most));
    // In a view 400 high, a field of 75 for a cell at top 370 gives 400 - 370 - 75 = -45, and so
    // ends at the lower edge. With enough room below the result is 0.
    const rise = height > cell.height ? Math.min(view.height - cell.top - height, 0) : 0;
    Object.assign(textEl.style, { height: `${height}px`, marginTop: `${rise}px` });
  }

  // ---- typing

  private onInput(): void {
    const text = this.textEl.value;
    this.isChanged = true;
    this.resetTextareaSize();
    // A running session keeps its text even when the "=" is deleted; it doesn't turn into plain
    // input halfway.
    if (this.isFormulaEditing() || text.startsWith('=')) {
      this.updateFormulaDraft(text);
      return;
    }
    this.searchSuggest(text);
    this.change('input', text);
  }

  private searchSuggest(text: string): void {
    // For "a$PA" this is "PA". A bare "$" gives an empty word, which still offers the variables,
    // hence the test for undefined below.
    const variable = /\$([A-Z_]*)$/i.exec(text.slice(0, this.textEl.selectionStart))?.[1];
    if (this.validator?.type === 'list') this.showSuggest(this.validator.values ?? [], text);
    // Readers who fill in a report write amounts with it.
    else if (!this.validator && variable !== undefined && this.view.data.settings.mode !== 'edit') {
      this.showSuggest(VARIABLES, variable);
    } else this.hideSuggest();
  }

  private showSuggest(items: readonly Suggestion[], word: string): void {
    this.suggest.setItems(items);
    this.suggest.search(word);
    // The search decides whether anything is left to show, and the popup follows it.
    if (!this.suggest.isOpen) this.suggestPopup.close();
    else {
      this.suggestPopup.open();
      this.suggestPopup.update();
    }
  }

  private hideSuggest(): void {
    this.suggest.hide();
    this.suggestPopup.close();
  }

  /** A value takes the place of the text, a variable that of what is typed behind the last "$". */
  private suggestItemClick(item: Suggestion): void {
    this.hideSuggest();
    const { textEl } = this;
    // Must be asked before the test for an object, since an offered text would otherwise be taken
    // for a variable and its key be read.
    if (isOffered(item)) {
      this.takeOffered(item);
      return;
    }
    if (typeof item === 'object' && item) {
      const caret = textEl.selectionStart;
      // With the caret at the end of "a$PA" the start is 2, behind the "$", which stays. The text
      // becomes "a$PARAM()", and the caret goes from 9 back to 8.
      const start = textEl.value.lastIndexOf('$', caret - 1) + 1;
      textEl.setRangeText(`${item.key}()`, start, caret, 'end');
      // Between the parentheses stands the name of the parameter.
      const end = textEl.selectionEnd - (item.key === 'PARAM' ? 1 : 0);
      textEl.setSelectionRange(end, end);
    } else {
      textEl.value = String(item ?? '');
    }
    this.isChanged = true;
    this.resetTextareaSize();
    textEl.focus();
    // Neither way of changing the field raises an input event, so the change is reported by hand.
    this.change('input', textEl.value);
  }

  /** Shows what the page around the sheet offers for the cell that is edited. */
  offer(texts: readonly OfferedText[]): void {
    this.showSuggest(texts, '');
  }

  private takeOffered({ name, isJMTOneKey }: OfferedText): void {
    // The number behind a full-width colon is what counts: "余额：12.50" gives "12.50". A name
    // without one is taken whole.
    const text = /：\s*(-?\d+(?:\.\d+)?)/.exec(name)?.[1] ?? name;
    // Closing also resets isChanged, so a later clear doesn't report the text a second time.
    this.close();
    this.change(isJMTOneKey ? 'placeholder' : 'finished', text);
  }

  private onKeyDown(event: KeyboardEvent): void {
    // These keys belong to the input method. They are kept from the sheet, but their default
    // stays, or the composition would break off.
    if (event.isComposing || event.keyCode === COMPOSING || this.formulaSession.getSnapshot().composing) {
      event.stopPropagation();
      return;
    }
    // With Alt no key moves on, which leaves Alt+Enter free for a line break.
    const move = event.altKey ? undefined : MOVES[`${event.shiftKey ? 'Shift+' : ''}${event.key}`];
    if (this.isFormulaEditing()) {
      if (this.handleFormulaKeydown(event, move)) event.preventDefault();
    } else if (this.handleListKeydown(event)) {
      event.preventDefault();
    } else if (move) {
      // The sheet ends the edit, and goes on to the next cell.
      return;
    }
    // All keys but the moves above end here, so the sheet doesn't act on what is being typed.
    event.stopPropagation();
    if (event.key === 'Enter' && event.altKey) {
      event.preventDefault();
      this.insertText('\n');
    }
  }

  private handleFormulaKeydown(event: KeyboardEvent, move: Direction | undefined): boolean {
    // The completion list is asked first; a key it uses neither cancels nor commits the formula.
    if (this.assistance.handleKeydown(event)) return true;
    if (event.key === 'Escape') this.cancelFormula();
    else if (move) this.formulaSession.commit(move);
    else return false;
    return true;
  }

  private handleListKeydown({ key }: KeyboardEvent): boolean {
    if (!this.suggest.isOpen) return false;
    if (key === 'ArrowUp' || key === 'ArrowDown') {
      this.suggest.move(key === 'ArrowUp' ? -1 : 1);
      return true;
    }
    const { marked } = this.suggest;
    // The answer is false even after a choice, so the same Enter or Tab goes on to the sheet as a
    // move.
    if ((key === 'Enter' || key === 'Tab') && marked !== undefined) this.suggestItemClick(marked);
    return false;
  }

  private insertText(text: string): void {
    const { selectionStart, selectionEnd } = this.textEl;
    this.textEl.setRangeText(text, selectionStart, selectionEnd, 'end');
    // Inserting by script raises no input event, so the usual handling is called directly.
    this.onInput();
  }

  // ---- formulas

  isFormulaEditing(): boolean {
    return this.formulaSession.isActive;
  }

  hasActiveEditSession(): boolean {
    return this.isFormulaEditing();
  }

  commitForExternalSelection(): boolean {
    return this.clear();
  }

  pointAt(data: DataProxy, area: CellArea): boolean {
    const address = addressOf(this.editCell?.dataProxy, data, area);
    // Outside a formula nothing is taken, and the answer false tells the caller that the area was
    // not used.
    const pointed = this.isFormulaEditing()
      ? this.pointing.take(this.textEl.value, this.getTextSelection(), address)
      : undefined;
    if (pointed) this.applyFormulaEdit(pointed.text, pointed.selection);
    return pointed !== undefined;
  }

  setFormulaDatasets(datasets: unknown): void {
    this.assistance.setDatasets(datasets);
  }

  private getTextSelection(): Span {
    return { start: this.textEl.selectionStart, end: this.textEl.selectionEnd };
  }

  /** Takes over the draft that another editor holds. */
  private activateFormulaHost(): Handoff | undefined {
    const handoff = this.view.setActiveFormulaEditHost(this) as Handoff | undefined;
    if (!handoff) return undefined;
    this.editCell = handoff.cell ?? this.editCell;
    this.originalText = handoff.originalText;
    // Text, then selection, then session: a selection is cut to the text that is there, and
    // startSession reads it from the field.
    this.setText(handoff.draftText);
    const { start, end } = handoff.selection ?? this.getTextSelection();
    this.textEl.setSelectionRange(start, end);
    this.startSession(handoff.draftText);
    return handoff;
  }

  private beginFormulaSession(text: string): void {
    // A draft that was taken over has started its session already, and a second begin would
    // replace it.
    if (this.activateFormulaHost()) return;
    this.hideSuggest();
    this.startSession(text);
  }

  private startSession(text: string): void {
    const { editCell: cell, originalText } = this;
    const selection = this.getTextSelection();
    // Begins before the assistance is told, which reads the cell from the session and stores its
    // findings there.
    this.formulaSession.begin({ cell, text, originalText, source: 'cell-editor', selection });
    this.assistance.update(text);
  }

  private updateFormulaDraft(text: string): void {
    if (!this.isFormulaEditing()) this.beginFormulaSession(text);
    this.formulaSession.updateDraft(text, this.getTextSelection(), 'cell-editor');
    this.assistance.update(text);
  }

  /** The hint follows the caret, wherever arrows and mouse take it. */
  private followCaret(): void {
    if (this.isFormulaEditing()) this.assistance.followCaret();
  }

  private applyFormulaEdit(text: string, selection: Span): void {
    this.setText(text);
    this.isChanged = true;
    this.textEl.focus();
    this.textEl.setSelectionRange(selection.start, selection.end);
    this.formulaSession.updateDraft(text, selection);
    // An inserted piece is complete in itself, so it is diagnosed at once and not after a pause.
    this.assistance.update(text, true);
  }

  private cancelFormula(): void {
    // Read now, since close clears it and the report below still has to name the cell.
    const { editCell: cell } = this;
    this.formulaSession.cancel();
    this.close();
    this.change('formula-cancelled', this.originalText, { cell });
  }

  /** Gives the draft to another editor, with its caret. */
  releaseFormulaSession(): FormulaEditSnapshot | undefined {
    // The caret may have moved without any input, so the draft is brought up to date before it is
    // given away.
    this.formulaSession.updateDraft(this.textEl.value, this.getTextSelection());
    const snapshot = this.formulaSession.release();
    // Closes without a report, as the draft lives on elsewhere. Without a session nothing is
    // closed.
    if (snapshot) this.close();
    return snapshot;
  }

  // ---- ending

  clear(): boolean {
    if (this.isFormulaEditing()) {
      // A changed formula is closed by onCommit, and the result of the commit is passed on, so
      // false reaches the caller. An unchanged one is cancelled and not reported.
      if (this.formulaSession.getSnapshot().dirty) return this.formulaSession.commit();
      this.formulaSession.cancel();
    } else if (this.editCell && this.isChanged) {
      // Reset before the report, so that a handler which calls clear again doesn't send the text
      // twice.
      this.isChanged = false;
      this.change('finished', this.textEl.value);
    }
    this.close();
    return true;
  }

  private close(): void {
    // Leaves the formula session alone; callers must have ended or released it themselves.
    this.editCell = undefined;
    this.isChanged = false;
    this.hideSuggest();
    this.el.style.display = 'none';
  }

  destroy(): void {
    for (const release of this.releases) release();
    this.assistance.destroy();
    this.suggestPopup.destroy();
    this.el.remove();
  }
}
