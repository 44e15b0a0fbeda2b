import { Choices } from './Choices';
import type { FormulaCompletion } from './completions';

const FIELD_TYPES: Record<string, string> = { number: '数值', text: '文本', date: '日期' };

/** What fits at the caret of a formula. Its editor places the element and hands it the keys. */
export class FormulaSuggest {
  private readonly choices: Choices<FormulaCompletion>;
  readonly el: HTMLElement;

  constructor(private readonly accept: (completion: FormulaCompletion) => void) {
    this.choices = new Choices('lm-report-formula-suggest', accept);
    this.el = this.choices.el;
  }

  get isOpen(): boolean {
    return this.choices.isOpen;
  }

  setItems(completions: readonly FormulaCompletion[]): void {
    this.choices.show(
      completions.map((item) => ({
        item,
        label: item.label,
        detail: item.kind === 'field' ? FIELD_TYPES[item.detail] : item.detail,
      })),
    );
  }

  hide(): void {
    this.choices.hide();
  }

  /** True when the list has used the key. Enter takes only what was chosen with the arrows. */
  handleKeydown({ key, altKey, ctrlKey, metaKey, shiftKey }: KeyboardEvent): boolean {
    if (!this.isOpen || altKey || ctrlKey || metaKey) return false;
    if (key === 'ArrowDown' || key === 'ArrowUp') this.choices.move(key === 'ArrowDown' ? 1 : -1);
    else if (key === 'Escape') this.hide();
    else {
      const chosen = shiftKey
        ? undefined
        : key === 'Enter'
          ? this.choices.marked
          : key === 'Tab'
            ? (this.choices.marked ?? this.choices.first)
            : undefined;
      if (!chosen) return false;
      this.accept(chosen);
    }
    return true;
  }
}
