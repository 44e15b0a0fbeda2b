/*
 * Builds two property controls that report edits through a `config_update` event carrying the
 * item's key and the new value. One edits the first two places of a stored list with a number
 * input for each place. The other edits a text and offers buttons that append placeholder tokens
 * to it. In both, `setValue` writes from outside into the inputs, while edits by the user travel
 * from an input's callback to `trigger`.
 */
import { h } from '../../../widgets/base/h';
import { LmButton } from '../../../widgets/button/LmButton';
import { LmInput } from '../../../widgets/input/LmInput';
import { LmInputNumber } from '../../../widgets/input/LmInputNumber';
import type { SchemaItem } from '../contracts';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix, t } from '../toolkit';
import { fieldOptions } from './KitControl';

/** Controls that only settings of whole pages have. */

const listIn = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** The first two entries of a list. What stands behind them belongs to others. */
export class widthHeight extends PropertyControl<unknown[]> {
  readonly el = h('div', `${cssPrefix}-widthHeight`).el;
  /**
   * The whole stored list, including entries past the second that have no input here. Edits start
   * from this list rather than from the two inputs, so those further entries survive.
   */
  private sizes: unknown[];
  private readonly inputs: readonly LmInputNumber[];

  constructor(item: SchemaItem) {
    const { key = '' } = item;
    super({ key, default: listIn(item.default) });
    this.sizes = listIn(item.default);
    this.inputs = (['kuandu', 'gaodu'] as const).map((name, place) => {
      const input = new LmInputNumber(this.el, {
        ...fieldOptions(item),
        label: t(name),
        placeholder: t(name),
        prefix: t(name),
        min: 0,
        controls: false,
        onChange: (size) => {
          // Pads a list that is too short, because `with` throws a RangeError for an index outside
          // the array. With an empty list and an edit at place 1, two empty texts are added, and
          // the result of entering 300 is `['', '300']`.
          const value =
            this.sizes.length > place
              ? this.sizes
              : [...this.sizes, ...new Array(place - this.sizes.length + 1).fill('')];
          // Readers take texts too, and older clients know nothing else.
          this.sizes = value.with(place, String(size ?? ''));
          // `with` returned a new array, so a list that was handed in or reported earlier is not
          // changed by this edit.
          this.trigger('config_update', { key, value: this.sizes });
        },
      });
      return input;
    });
    this.setValue(this.sizes);
  }

  getValue(): unknown[] {
    return this.sizes;
  }

  setValue(sizes: unknown[] | undefined): void {
    this.sizes = listIn(sizes);
    // A place that the list lacks gives undefined, which is passed on so that the input does not
    // go on showing the previous list's number.
    for (const [place, input] of this.inputs.entries()) input.setValue(this.sizes[place] as number);
  }

  destroy(): void {
    for (const input of this.inputs) input.destroy();
    this.el.remove();
  }
}

/** What a text can say of whoever reads it. The places are those that the watermark fills. */
const TOKENS = [
  ['yonghuming', 'username'],
  ['zhenshixingming', 'realName'],
  ['youxiang', 'email'],
  ['shoujihao', 'phone'],
] as const;

export class TextContent extends PropertyControl<string> {
  readonly el = h('div', `${cssPrefix}-textContent`).el;
  override readonly isWide = true;
  private readonly input: LmInput;
  private readonly buttons: readonly LmButton[];

  constructor(item: SchemaItem) {
    const { key = '', disabled } = item;
    super({ key, default: String(item.default ?? '') });
    const report = (value: string) => this.trigger('config_update', { key, value });
    this.input = new LmInput(this.el, { ...fieldOptions(item), value: String(item.default ?? ''), onInput: report });
    const tokens = h('div', `${cssPrefix}-textContent_tokens`);
    this.buttons = TOKENS.map(
      ([name, token]) =>
        new LmButton(tokens.el, {
          size: 'small',
          disabled: Boolean(disabled),
          children: t(name),
          onClick: () => {
            // The token goes to the end of the text, not to the caret. With `Hi ` in the input,
            // the first button leaves `Hi ${username}`; the backslash keeps the outer dollar sign
            // literal.
            this.input.setValue(`${this.input.getValue()}\${${token}}`);
            // Reads the text back from the input, so the reported value is the one that the input
            // now holds.
            report(this.input.getValue());
          },
        }),
    );
    this.el.append(tokens.el);
  }

  getValue(): string {
    return this.input.getValue();
  }

  setValue(text: string | undefined): void {
    this.input.setValue(text);
  }

  destroy(): void {
    this.input.destroy();
    for (const button of this.buttons) button.destroy();
    this.el.remove();
  }
}
