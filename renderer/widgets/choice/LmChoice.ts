/*
 * Builds a label element around a native input, so a click on the text also toggles the box. The
 * input holds the checked state, and setChecked mirrors it in a class on the wrapper. A user's
 * change goes through the listener to setChecked and then to the subclass's _onChange; calls from
 * the program stop at setChecked.
 */
import './choice.css';
import type { ClassValue } from '../base/cls';
import { type Content, hasContent, replaceContent } from '../base/content';
import { applyElementStyles, type StyleRecord } from '../base/styles';
import { type ValueOptions, ValueWidget } from '../base/ValueWidget';

export interface ChoiceOptions extends ValueOptions {
  /** What stands beside the box, as `label` does. */
  children?: Content;
  checked?: boolean;
  defaultChecked?: boolean;
  className?: ClassValue;
  style?: StyleRecord;
}

/** What a check box and a radio button share: a native box and, as the last child, its label. */
export abstract class LmChoice<Options extends ChoiceOptions> extends ValueWidget<boolean, Options> {
  protected readonly _box = document.createElement('input');
  private readonly _label = document.createElement('span');

  protected constructor(
    container: Node,
    options: Options | undefined,
    private readonly _stem: string,
    type: 'checkbox' | 'radio',
  ) {
    super({}, options);
    const { children, label, checked, defaultChecked, disabled, className, style } = this.options;
    // The root comes first, because setChecked and setDisabled below toggle classes on it.
    this._root = this._element('label', `${_stem}-wrapper`, className);
    applyElementStyles(this._root, style);
    this._box.type = type;
    this._box.className = this._cls(_stem);
    this._root.append(this._box, this._label);
    replaceContent(this._label, children ?? label);
    // An explicit false in checked wins over defaultChecked true, since ?? passes over only null
    // and undefined.
    this.setChecked(Boolean(checked ?? defaultChecked));
    this._setFields(hasContent(children ?? label) ? null : container, this._box);
    this.setDisabled(Boolean(disabled));
    this.setStatus(this.options.status);
    container.appendChild(this._root);
    this.listen(this._box, 'change', (event) => {
      // The browser has already flipped the input, so this brings the wrapper class into line
      // before _onChange reports. Assigning checked from code fires no change event, so there is
      // no loop.
      this.setChecked(this._box.checked);
      this._onChange(event);
    });
  }

  /** Whether it is checked. What it stands for in a group is its option `value`. */
  getValue(): boolean {
    return this.getChecked();
  }

  setValue(checked: boolean | null | undefined): void {
    this.setChecked(Boolean(checked));
  }

  getChecked(): boolean {
    return this._box.checked;
  }

  setChecked(checked: boolean): void {
    this._box.checked = checked;
    this.rootElement.classList.toggle(this._cls(`${this._stem}-wrapper-checked`), checked);
  }

  setDisabled(disabled: boolean): void {
    this.options.disabled = disabled;
    this._box.disabled = disabled;
    this.rootElement.classList.toggle(this._cls(`${this._stem}-wrapper-disabled`), disabled);
  }

  protected abstract _onChange(event: Event): void;
}
