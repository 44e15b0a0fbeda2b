/*
 * A check box that hands its new checked state and the event to onChange, and can also show the
 * native indeterminate mark.
 */
import { type ChoiceOptions, LmChoice } from './LmChoice';

export interface CheckboxOptions extends ChoiceOptions {
  value?: unknown;
  /** Some, but not all, of what the box stands for is checked. */
  indeterminate?: boolean;
  onChange?: ((checked: boolean, event: Event) => void) | null;
}

export class LmCheckbox extends LmChoice<CheckboxOptions> {
  constructor(container: Node, options?: CheckboxOptions) {
    super(container, options, '-checkbox', 'checkbox');
    this._box.indeterminate = Boolean(this.options.indeterminate);
  }

  /**
   * Leaves the checked state alone; the browser clears the mark when the user clicks the box.
   */
  setIndeterminate(indeterminate: boolean): void {
    this._box.indeterminate = indeterminate;
  }

  protected override _onChange(event: Event): void {
    this.options.onChange?.(this._box.checked, event);
  }
}
