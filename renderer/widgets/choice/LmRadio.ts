import { type ChoiceOptions, LmChoice } from './LmChoice';

export interface RadioOptions<Value = unknown> extends ChoiceOptions {
  value?: Value;
  /** Radios of one name belong together: the arrow keys go from one to the next. */
  name?: string;
  /** Called with the radio's value when the user chooses it. */
  onChange?: ((value: Value, event: Event) => void) | null;
}

export class LmRadio<Value = unknown> extends LmChoice<RadioOptions<Value>> {
  constructor(container: Node, options?: RadioOptions<Value>, stem = '-radio') {
    super(container, options, stem, 'radio');
    this._box.name = this.options.name ?? '';
  }

  protected override _onChange(event: Event): void {
    this.options.onChange?.(this.options.value as Value, event);
  }
}
