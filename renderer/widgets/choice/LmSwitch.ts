/*
 * An on/off switch made from a button. A button has no checked state of its own, so _checked holds
 * it and setChecked copies it to a class and to aria-checked. A click flips the state and then
 * calls onChange; setChecked and setValue change it without reporting.
 */
import './switch.css';
import type { ClassValue } from '../base/cls';
import { loadingOutlined } from '../base/icons';
import { applyElementStyles, type StyleRecord } from '../base/styles';
import { type ValueOptions, ValueWidget } from '../base/ValueWidget';

export interface SwitchOptions extends ValueOptions {
  checked?: boolean;
  defaultChecked?: boolean;
  size?: 'small' | 'default';
  loading?: boolean;
  className?: ClassValue;
  style?: StyleRecord;
  onChange?: ((checked: boolean) => void) | null;
}

export class LmSwitch extends ValueWidget<boolean, SwitchOptions> {
  private _checked = false;
  private readonly _button: HTMLButtonElement;

  constructor(container: Node, options?: SwitchOptions) {
    super({}, options);
    const { checked, defaultChecked, size, disabled, loading, className, style } = this.options;
    const modifiers = { '-switch-small': size === 'small', '-switch-loading': loading };
    this._button = this._element('button', ['-switch', modifiers], className);
    this._root = this._button;
    // Without this, a button inside a form would submit it when clicked.
    this._button.type = 'button';
    this._button.setAttribute('role', 'switch');
    applyElementStyles(this._root, style);
    const handle = this._element('span', '-switch-handle');
    if (loading) handle.append(loadingOutlined());
    this._root.append(handle);
    this.setChecked(Boolean(checked ?? defaultChecked));
    this._setFields(container, this._button);
    this.setDisabled(Boolean(disabled));
    this.setStatus(this.options.status);
    container.appendChild(this._root);
    this.listen(this._root, 'click', () => this._onClick());
  }

  getValue(): boolean {
    return this._checked;
  }

  setValue(checked: boolean | null | undefined): void {
    this.setChecked(Boolean(checked));
  }

  get checked(): boolean {
    return this._checked;
  }

  getChecked(): boolean {
    return this._checked;
  }

  setChecked(checked: boolean): void {
    this._checked = Boolean(checked);
    this.rootElement.classList.toggle(this._cls('-switch-checked'), this._checked);
    // Tells assistive technology the state, which role switch requires; it must be the text "true"
    // or "false".
    this.rootElement.setAttribute('aria-checked', String(this._checked));
  }

  setDisabled(disabled: boolean): void {
    this.options.disabled = disabled;
    // Loading blocks the button too, but the disabled class follows the argument alone. With
    // loading on, setDisabled(false) leaves the button disabled without that class.
    this._button.disabled = disabled || Boolean(this.options.loading);
    this._button.classList.toggle(this._cls('-switch-disabled'), disabled);
  }

  /**
   * Needs no check for disabled or loading, as a disabled button gets no click events from the
   * user. The state is set first, so a callback that calls getValue sees the new one.
   */
  private _onClick(): void {
    this.setChecked(!this._checked);
    this.options.onChange?.(this._checked);
  }
}
