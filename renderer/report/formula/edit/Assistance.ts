/*
 * Helps the author of a formula with a signature hint, a list of completions and the first
 * diagnostic, all in one popup under the field. A changed text comes in through update, a moved
 * caret through followCaret. Diagnostics take a detour: they are stored in the session, whose
 * subscribers are told, and render draws them from the snapshot. Accepted completions and
 * suggested replacements go out through the host's edit, which has to write the field. The caret
 * noted by contextAt is what validate relies on, so the context must be read first.
 */
import { h } from '../../../widgets/base/h';
import { Popup } from '../../../widgets/base/popup';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import { formatFormulaSignature, getFormulaMetadata } from '../catalogue';
import type { FormulaSheet } from '../contracts';
import { LMFORMULAJS } from '../library';
import {
  applyFormulaCompletion,
  type FormulaCompletion,
  type FormulaCursorContext,
  getFormulaCompletions,
  getFormulaCursorContext,
} from './completions';
import { DatasetMetadataProvider } from './datasets';
import { diagnoseFormula, type FormulaDiagnostic, validateWorkbookReference } from './diagnose';
import type { FormulaEditSession, FormulaEditSnapshot } from './FormulaEditSession';
import { FormulaSuggest } from './FormulaSuggest';
import type { Span } from './scanFormula';
import { say } from './texts';

interface Host {
  /** The sheet of the formula, whichever is shown. */
  sheet(): FormulaSheet;
  /**
   * Must bring the field, its selection and the session to the new text; the helper itself never
   * writes to the field.
   */
  edit(text: string, selection: Span): void;
}

const PREFIX = `${REPORT_PREFIX}-cell-formula`;
const MOST_COMPLETIONS = 50;
const DIAGNOSIS_DELAY = 250;

/** What helps with a formula, under the field in which it is written: its function, what is wrong, and what fits. */
export class Assistance {
  private readonly hintEl = h('div', `${PREFIX}-hint`).hide();
  private readonly diagnosticEl = h('div', `${PREFIX}-diagnostic`)
    .attr({ role: 'status', 'aria-live': 'polite' })
    .hide();
  private readonly formulaSuggest = new FormulaSuggest((completion) => this.accept(completion));
  private readonly metadataProvider = new DatasetMetadataProvider();
  private readonly popup: Popup;
  private timer = 0;
  /**
   * Where the context was last read. No real caret is at -1, so the first followCaret isn't
   * skipped.
   */
  private caret = -1;

  constructor(
    private readonly field: HTMLTextAreaElement,
    owner: HTMLElement,
    private readonly session: FormulaEditSession,
    private readonly host: Host,
  ) {
    // Without this a click on an entry or button would take the focus from the text area.
    const element = h('div', `${PREFIX}-assistance`)
      .on('mousedown', (event) => event.preventDefault())
      .children(this.hintEl, this.diagnosticEl, this.formulaSuggest.el).el;
    this.popup = new Popup({ anchor: field, owner, element, rules: { gap: 2, minWidth: 280, flip: 8, clamp: 8 } });
    session.subscribe((snapshot) => this.render(snapshot));
  }

  setDatasets(datasets: unknown): void {
    this.metadataProvider.setDatasets(datasets);
    // Names that were unknown a moment ago may be known now, so an open draft is judged again
    // without delay.
    if (this.session.isActive) this.update(this.field.value, true);
  }

  handleKeydown(event: KeyboardEvent): boolean {
    const isUsed = this.formulaSuggest.handleKeydown(event);
    // The key may have closed the list, and with it the last thing that kept the popup open.
    if (isUsed) this.place();
    return isUsed;
  }

  /** Follows the draft: at once with names and hints, and with what is wrong when its author pauses. */
  update(text: string, isWhole = false): void {
    const context = this.contextAt(text);
    const completions = getFormulaCompletions({
      context,
      source: text,
      functionRegistry: LMFORMULAJS,
      metadataProvider: this.metadataProvider,
    });
    this.formulaSuggest.setItems(completions.slice(0, MOST_COMPLETIONS));
    this.showHint(context);
    // Each letter starts the wait anew, so a diagnosis of an older text can't replace that of a
    // newer one.
    window.clearTimeout(this.timer);
    if (isWhole) this.session.setDiagnostics(this.validate(text));
    else this.timer = window.setTimeout(() => this.session.setDiagnostics(this.validate(text)), DIAGNOSIS_DELAY);
    this.place();
  }

  followCaret(): void {
    // Releasing a key after typing a letter comes here too. By then update has noted the same
    // caret, and going on would hide the completions it has just shown.
    if (this.field.selectionStart === this.caret) return;
    const { value } = this.field;
    this.formulaSuggest.hide();
    this.showHint(this.contextAt(value));
    this.session.setDiagnostics(this.validate(value));
    this.place();
  }

  private contextAt(text: string): FormulaCursorContext {
    this.caret = this.field.selectionStart;
    return getFormulaCursorContext(text, this.caret);
  }

  private validate(text: string): FormulaDiagnostic[] {
    // Closing parentheses stand there already while somebody writes between them.
    const isAtEnd = /^[)\s]*$/.test(text.slice(this.caret));
    const sheet = this.host.sheet();
    const { ri: row = -1, ci: col = -1 } = this.session.getSnapshot().cell ?? {};
    // With the caret before the last parenthesis of "=SUM(A1)" the rest is ")", so "=SUM(A1" is
    // diagnosed, and complaints about its missing end are dropped. With the caret further left the
    // whole text counts.
    const found = diagnoseFormula(isAtEnd ? text.slice(0, this.caret) : text, {
      functionRegistry: LMFORMULAJS,
      metadataProvider: this.metadataProvider,
      validateReference: (reference) => validateWorkbookReference(reference, sheet),
      place: { sheet, row, col },
    });
    // What is missing where its author is still writing isn't wrong yet.
    return isAtEnd ? found.filter(({ isUnfinished }) => !isUnfinished) : found;
  }

  /** "SUMIF(range, criteria, [sum_range]) · now: criteria" */
  private showHint({ functionName, argumentIndex = 0 }: FormulaCursorContext): void {
    const metadata = getFormulaMetadata(functionName);
    // An argument beyond the listed parameters has no name here, and the signature then stands
    // alone.
    const parameter = metadata?.parameters[argumentIndex]?.name;
    const now = parameter ? ` · ${say('当前参数：')}${parameter}` : '';
    this.hintEl.innerText(formatFormulaSignature(metadata) + now).is_show(metadata);
  }

  private accept(completion: FormulaCompletion): void {
    const { text, selection } = applyFormulaCompletion(this.session.getSnapshot().draftText, completion);
    this.host.edit(text, selection);
  }

  private render({ status, diagnostics: [first] }: FormulaEditSnapshot): void {
    if (status === 'idle') {
      // A diagnosis that is still waiting must not reach a session that has ended.
      window.clearTimeout(this.timer);
      this.formulaSuggest.hide();
      this.hintEl.hide();
    }
    this.diagnosticEl.is_show(first).el.replaceChildren(...(first ? [this.drawDiagnostic(first)] : []));
    this.place();
  }

  private drawDiagnostic({ message, severity, suggestions: [fix] }: FormulaDiagnostic): HTMLElement {
    const content = h('div', `${PREFIX}-diagnostic-content ${PREFIX}-diagnostic-${severity}`);
    content.child(h('span', `${PREFIX}-diagnostic-message`).innerText(message || say('公式无效')));
    if (!fix) return content.el;
    // Shaped like a completion, so that both are put into the draft in the same way.
    const { replacement: insertText, replaceRange } = fix;
    const button = h('button', `${PREFIX}-diagnostic-fix`).attr('type', 'button');
    button.innerText(say('替换为“{text}”', { text: fix.label })).on('click', () => {
      const { text, selection } = applyFormulaCompletion(this.session.getSnapshot().draftText, {
        insertText,
        replaceRange,
      });
      this.host.edit(text, selection);
    });
    return content.child(button).el;
  }

  /** The popup is there as long as anything is in it. */
  private place(): void {
    // These two are hidden by their inline style, while the list tells its state itself.
    const isEmpty = [this.hintEl.el, this.diagnosticEl.el].every(({ style }) => style.display === 'none');
    if (isEmpty && !this.formulaSuggest.isOpen) this.popup.close();
    else {
      this.popup.open();
      this.popup.update();
    }
  }

  destroy(): void {
    window.clearTimeout(this.timer);
    this.popup.destroy();
  }
}
