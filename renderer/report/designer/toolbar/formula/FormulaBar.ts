/*
 * Ties one text field to the sheet's formula editing. Typing, accepted suggestions, addresses
 * pointed at in the grid and the function form all end as drafts in one FormulaEditSession, whose
 * snapshot holds the edited cell, the draft and the status. A session has to be open before a
 * draft can be updated, so the paths that may start an edit go through `begin` or `activate`
 * first. Commit and cancel run through the session too, and its callbacks write the field and hand
 * the text to the sheet. The methods at the end are the other direction: there the sheet asks
 * about the edit, ends it or takes it over.
 */
import './formula.css';
import type { CellArea } from '../../../../contracts/sheet';
import { listen, type Release } from '../../../../widgets/base/events';
import { h } from '../../../../widgets/base/h';
import { CHECK_OUTLINED_SVG, CLOSE_OUTLINED_SVG, DOWN_OUTLINED_SVG, lines } from '../../../../widgets/base/icons';
import { displayText } from '../../../../widgets/base/texts';
import { Assistance } from '../../../formula/edit/Assistance';
import { DatasetMetadataProvider } from '../../../formula/edit/datasets';
import { FormulaEditSession, type FormulaEditSnapshot } from '../../../formula/edit/FormulaEditSession';
import { addressOf, Pointing } from '../../../formula/edit/pointing';
import { closeParentheses, type Span } from '../../../formula/edit/scanFormula';
import type { Direction, EditedCell, FormulaEditHost } from '../../../grid/contracts';
import type { DataProxy } from '../../../grid/model/DataProxy';
import { MOVES } from '../../../grid/view/moves';
import type { Design } from '../../engine/Design';
import { button, type Item } from '../items/items';
import { FunctionAssistant } from './FunctionAssistant';

const NAME = 'lm-report-formula-bar';
/** A key that an input method takes. */
const COMPOSING = 229;
const FUNCTION_SVG = lines(
  'M10.4 2.8c-1.6-.4-2.6.4-2.9 2L6 12c-.3 1.4-1.2 1.8-2.4 1.4',
  'M4.8 6.8h5',
  'M9.8 9.2l3.6 4',
  'M13.4 9.2l-3.6 4',
);

/**
 * What was drafted elsewhere. Without a selection the caret goes to the end of the draft.
 */
type Handoff = Pick<FormulaEditSnapshot, 'cell' | 'draftText' | 'originalText'> & { selection?: Span };

/** The text of the selected cell, in one line or in several. A formula may be begun here and go on in the cell, or the other way. */
export class FormulaBar implements FormulaEditHost {
  readonly el = h('div', NAME).el;
  private readonly field = h('textarea', `${NAME}-text`).attr({ rows: 1, spellcheck: 'false' }).el;
  private readonly metadataProvider = new DatasetMetadataProvider();
  private readonly session: FormulaEditSession;
  private readonly pointing = new Pointing();
  private readonly assistance: Assistance;
  private readonly functionAssistant: FunctionAssistant;
  /**
   * Cancel and accept, enabled only while an edit is open.
   */
  private readonly actions: Item<boolean>[];
  private readonly releases: Release[];

  constructor(private readonly design: Design) {
    const { sheet } = design.spreadSheet;
    this.field.setAttribute('aria-label', displayText('单元格内容'));
    this.session = new FormulaEditSession({
      onCommit: (value, { snapshot, move }) => {
        // Only a text that starts with = goes through closeParentheses; a plain text such as "(a"
        // is submitted as typed.
        const text = value.startsWith('=') ? closeParentheses(value) : value;
        this.field.value = text;
        // The cell comes from the snapshot and not from the selection, which may be on another
        // sheet by now.
        sheet.submitFormulaInput(text, { cell: snapshot.cell, move });
      },
      onCancel: (value) => {
        this.field.value = value;
      },
    });
    this.assistance = new Assistance(this.field, this.el, this.session, {
      // During an edit the lists work with the sheet of the edited cell, otherwise with the one in
      // view.
      sheet: () => this.session.getSnapshot().cell?.dataProxy ?? sheet.data,
      edit: (text, selection) => this.takeDraft(text, selection, true),
    });
    this.functionAssistant = new FunctionAssistant({
      metadataProvider: this.metadataProvider,
      // The author stays in the form.
      onChange: (text) => this.takeDraft(text, { start: text.length, end: text.length }, false),
      onClose: () => undefined,
    });
    const cancel = button('取消', CLOSE_OUTLINED_SVG, () => this.cancel());
    const accept = button('确定', CHECK_OUTLINED_SVG, () => this.commit());
    const assist = button('函数助手', FUNCTION_SVG, () => this.toggleFunctionAssistant());
    // The toggle returns whether the class is now set, so the button shows the same state as the
    // bar.
    const expand = button('展开编辑栏', DOWN_OUTLINED_SVG, () =>
      expand.show(this.el.classList.toggle(`${NAME}-expanded`)),
    );
    this.actions = [cancel, accept];
    this.el.append(assist.el, cancel.el, accept.el, this.field, expand.el, this.functionAssistant.el);
    this.session.subscribe((snapshot) => this.render(snapshot));
    // Called once by hand, so that the buttons fit the state before a first change is reported.
    this.render(this.session.getSnapshot());
    this.releases = [
      design.on('selection', () => this.show()),
      design.on('datasets', () => this.setDatasets()),
      listen(this.field, 'focus', () => void this.activate()),
      listen(this.field, 'input', () => this.updateDraft()),
      listen(this.field, 'compositionstart', () => this.session.setCompositionState(true)),
      listen(this.field, 'compositionend', () => this.session.setCompositionState(false)),
      listen(this.field, 'keydown', (event) => this.onKeyDown(event)),
      ...(['keyup', 'click'] as const).map((type) =>
        listen(this.field, type, () => {
          // Arrow keys and clicks move the caret without an input event, so the lists are told of
          // it here.
          if (this.session.isActive && this.isFormula) this.assistance.followCaret();
        }),
      ),
    ];
  }

  private get isFormula(): boolean {
    return this.field.value.startsWith('=');
  }

  private get selection(): Span {
    return { start: this.field.selectionStart, end: this.field.selectionEnd };
  }

  /** Where an edit that begins now belongs. */
  private editCell(): EditedCell {
    // An edit belongs to a single cell, even where a larger range is selected. The proxy is kept
    // with it because `show` tells sheets apart by it.
    const { data } = this.design.spreadSheet.sheet;
    const { sri: ri, sci: ci } = data.selector.range;
    return { ri, ci, sheetName: data.name, dataProxy: data };
  }

  /** Another cell is selected, or says something else. An edit goes on while its author looks at another sheet. */
  private show(): void {
    const { cell } = this.session.getSnapshot();
    if (this.session.isActive) {
      const { dataProxy, ri, ci } = this.editCell();
      // Two cases leave the edit open: another sheet is in view, or the selection is still on the
      // edited cell. Otherwise another cell of the same sheet was chosen; the draft is dropped and
      // the field takes that cell's text below.
      if (dataProxy !== cell?.dataProxy || (ri === cell.ri && ci === cell.ci)) return;
      this.session.cancel();
    }
    const selected = this.design.selected();
    const text = String(selected?.cell?.text ?? '');
    // `toggleFunctionAssistant` relies on this flag as well, so the form can't open without a
    // cell.
    this.field.disabled = !selected;
    if (this.field.value !== text) this.field.value = text;
  }

  private setDatasets(): void {
    const { datasets } = this.design.report;
    // The provider comes before the refresh, because the form reads its lists from it while it is
    // drawn.
    this.metadataProvider.setDatasets(datasets);
    this.assistance.setDatasets(datasets);
    this.functionAssistant.refresh();
  }

  private render({ status }: FormulaEditSnapshot): void {
    const isEditing = status !== 'idle';
    this.el.classList.toggle(`${NAME}-editing`, isEditing);
    for (const action of this.actions) action.enable(isEditing);
    // The form goes with the edit: without a session `takeDraft` would drop what it sends.
    if (!isEditing) this.functionAssistant?.close();
  }

  // ---- editing

  /** Goes on with the draft that the cell's own editor holds. */
  private activate(): boolean {
    const { sheet } = this.design.spreadSheet;
    // Makes this bar the host of the formula edit and gets the draft so far, if there is one. The
    // result tells `begin` whether a session is open now: true after a handoff, false when it has
    // to open one itself.
    const handoff = sheet.setActiveFormulaEditHost(this) as Handoff | undefined;
    if (!handoff) {
      // A plain text is in its cell already.
      sheet.editor.clear();
      return false;
    }
    const { cell, draftText, originalText, selection = { start: draftText.length, end: draftText.length } } = handoff;
    this.field.value = draftText;
    // The original text travels apart from the draft, which may have been changed in the cell
    // already.
    this.session.begin({ cell, text: draftText, originalText, source: 'formula-bar', selection });
    // The browser puts the caret where the field was clicked, after this.
    requestAnimationFrame(() => this.field.setSelectionRange(selection.start, selection.end));
    this.assist(draftText);
    return true;
  }

  private begin(originalText: string): void {
    // `activate` runs only when no session is open, and may open one with the draft of the cell.
    if (this.session.isActive || this.activate()) return;
    const { selection } = this;
    this.session.begin({ cell: this.editCell(), text: originalText, source: 'formula-bar', selection });
  }

  private updateDraft(): void {
    // Read before `begin`, which may write a draft from the cell into the field; the session is to
    // get what was typed.
    const text = this.field.value;
    // At the first input event the field already holds the change, so the original comes from the
    // cell: with 5 in the cell and 57 in the field, it is 5.
    this.begin(String(this.design.selected()?.cell?.text ?? ''));
    this.session.updateDraft(text, this.selection, 'formula-bar');
    this.assist(text);
  }

  /**
   * The lists are for formulas only, but the form hears of a plain text too and then shows that it
   * can't edit it.
   */
  private assist(text: string, isWhole = false): void {
    if (text.startsWith('=')) this.assistance.update(text, isWhole);
    this.functionAssistant.setFormula(text);
  }

  /** What was accepted from the lists, mended, or built by the form. */
  private takeDraft(text: string, selection: Span, takesFocus: boolean): void {
    // Without an open edit there is no cell that the text could go to.
    if (!this.session.isActive) return;
    this.field.value = text;
    this.session.updateDraft(text, selection, 'formula-bar');
    if (takesFocus) this.field.focus();
    this.field.setSelectionRange(selection.start, selection.end);
    // This reaches the form as well, even if the text came from there; `setFormula` ignores a text
    // that it knows.
    this.assist(text, true);
  }

  private onKeyDown(event: KeyboardEvent): void {
    // While an input method composes, Enter, Escape and the arrows belong to it and must neither
    // commit nor cancel.
    if (event.isComposing || event.keyCode === COMPOSING || this.session.getSnapshot().composing) return;
    const { key, altKey, shiftKey } = event;
    const use = () => {
      event.preventDefault();
      event.stopPropagation();
    };
    if (key === 'Enter' && altKey) {
      use();
      // setRangeText fires no input event, so the draft is updated by hand.
      this.field.setRangeText('\n', this.field.selectionStart, this.field.selectionEnd, 'end');
      this.updateDraft();
      return;
    }
    // Enter is for the whole text, whatever the list below offers.
    if (key !== 'Enter' && this.session.isActive && this.isFormula && this.assistance.handleKeydown(event)) {
      use();
      return;
    }
    // Tab with Shift is looked up as "Shift+Tab". A key that MOVES doesn't have stays with the
    // field, and Alt turns the lookup off.
    const move = altKey ? undefined : MOVES[`${shiftKey ? 'Shift+' : ''}${key}`];
    if (move) {
      use();
      this.commit(move);
    } else if (key === 'Escape' && this.session.isActive) {
      use();
      this.cancel();
    }
  }

  private commit(move?: Direction): boolean {
    const { sheet } = this.design.spreadSheet;
    // With nothing to commit, the key still leaves the field and moves the selection.
    if (!this.session.isActive) {
      sheet.selector.focus();
      if (move) sheet.moveSelection(move);
      return true;
    }
    const isDone = this.session.commit(move);
    // After a refused commit the author goes back to the field, in the next frame, when the
    // current event has been handled.
    if (!isDone) requestAnimationFrame(() => this.field.focus());
    return isDone;
  }

  private cancel(): void {
    // Read before the cancel, which ends the session that knows the cell.
    const { cell } = this.session.getSnapshot();
    this.session.cancel();
    if (cell) this.design.spreadSheet.sheet.returnToFormulaOrigin(cell);
  }

  private toggleFunctionAssistant(): void {
    if (this.field.disabled) return;
    if (this.functionAssistant.isVisible()) {
      this.functionAssistant.close();
      return;
    }
    // Opening the form changes no text, so what the field shows is the original, unless `activate`
    // brings a draft along. That is why the form then reads the snapshot and not the field.
    this.begin(this.field.value);
    this.functionAssistant.open(this.session.getSnapshot().draftText);
  }

  // ---- as the sheet sees it

  hasActiveEditSession(): boolean {
    return this.session.isActive;
  }

  commitForExternalSelection(): boolean {
    // An unchanged draft is cancelled, so that a mere click into the bar submits nothing. The
    // result is false only when a commit was refused.
    if (this.session.getSnapshot().dirty) return this.commit();
    this.session.cancel();
    return true;
  }

  pointAt(data: DataProxy, area: CellArea): boolean {
    const { cell } = this.session.getSnapshot();
    // The edited cell and the area may be on different sheets, so both go into the address.
    const address = addressOf(cell?.dataProxy, data, area);
    // An argument that has the focus in the form comes first, then the draft at its selection.
    // False when neither takes the address.
    if (this.functionAssistant.takeReference(address)) return true;
    const pointed = this.session.isActive ? this.pointing.take(this.field.value, this.selection, address) : undefined;
    if (pointed) this.takeDraft(pointed.text, pointed.selection, true);
    return pointed !== undefined;
  }

  releaseFormulaSession(): FormulaEditSnapshot | undefined {
    // The field is written to the session once more, with its caret, so that the snapshot handed
    // over is up to date.
    this.session.updateDraft(this.field.value, this.selection);
    return this.session.release();
  }

  destroy(): void {
    for (const release of this.releases) release();
    this.assistance.destroy();
    this.functionAssistant.destroy();
    this.el.remove();
  }
}
