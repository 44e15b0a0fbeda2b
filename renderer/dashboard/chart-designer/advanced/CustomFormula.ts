/*
 * Builds a text field for a formula, with buttons that insert words and a note that tells the
 * outcome of a check. Typing and inserting both clear the mark, and check() alone sets one, so a
 * verdict does not outlive the text that it was about. Whoever creates the field puts el in place
 * and calls destroy() when done.
 */
import { expressionNumeric } from '../../../charts/core/data/advanced/formula';
import { h } from '../../../widgets/base/h';
import { LmButton } from '../../../widgets/button/LmButton';
import { t } from '../texts';

const DEFAULT = '(本期 * 1)';

const FUNCTIONS = ['abs', 'floor', 'ceil', 'round', 'sqrt'];

/** Whether a formula gives a number for two periods of which each has a value. */
export const isExpressionNumeric = (formula: string): boolean =>
  expressionNumeric(formula, { 本期: 1, 同期: 2 }) !== '';

/** The field for a formula over the values of this period and the one that it is compared with. */
export class CustomFormula {
  readonly el = h('div', 'lmchart-customFormula-conatiner');
  readonly #text = h('textarea', 'lmchart-customFormula-textarea').attr({ rows: 3, spellcheck: 'false' });
  readonly #note = h('div', 'lmchart-customFormula-note').attr('role', 'status');
  readonly #buttons: LmButton[];

  constructor(formula = DEFAULT) {
    this.#text
      .val(formula)
      .attr('aria-label', t('zidingyigongshi'))
      .on('input', () => this.#mark());
    // The periods are labelled in the current language, but the word inserted is the fixed
    // variable name that the evaluation is given.
    const words: [label: string, word: string][] = [
      [t('benqi'), '本期'],
      [t('tongqi'), '同期'],
      ...FUNCTIONS.map((name): [string, string] => [name, name]),
    ];
    const row = h('div', 'lmchart-customFormula-btn_group');
    this.#buttons = words.map(
      ([children, word]) => new LmButton(row.el, { children, size: 'small', onClick: () => this.#insert(word) }),
    );
    this.#buttons.push(
      new LmButton(row.el, { children: t('gongshixiaoyan'), size: 'small', type: 'link', onClick: () => this.check() }),
    );
    this.el.children(this.#text, this.#note, row);
  }

  get value(): string {
    return this.#text.val();
  }

  /** Says beside the field whether the formula makes sense. */
  check(): boolean {
    const isValid = isExpressionNumeric(this.value);
    this.#mark(isValid);
    if (!isValid) this.#text.el.focus();
    return isValid;
  }

  #mark(isValid?: boolean): void {
    // Undefined matches neither comparison, so it takes away both classes and empties the note.
    this.#text.active(isValid === true, 'lmchart-customFormula-success');
    this.#text.active(isValid === false, 'lmchart-customFormula-error').attr('aria-invalid', isValid === false);
    this.#note.innerText(isValid === undefined ? '' : t(isValid ? 'gongshizhengque' : 'gongshicuowu'));
  }

  #insert(word: string): void {
    const { el } = this.#text;
    el.focus();
    // With "xx" selected in "1+xx+2", from 2 to 4, "abs" gives "1+abs+2" and the caret lands at 5.
    el.setRangeText(word, el.selectionStart, el.selectionEnd, 'end');
    // setRangeText fires no input event, so the old verdict has to be cleared here.
    this.#mark();
  }

  destroy(): void {
    for (const button of this.#buttons) button.destroy();
  }
}
