import './choice.css';
import type { ClassValue } from '../base/cls';
import { getConfigValue } from '../base/config';
import { type Content, replaceContent } from '../base/content';
import { KitWidget } from '../base/KitWidget';
import { applyElementStyles, type StyleRecord } from '../base/styles';

export interface ChoiceOptions {
  /** The label. */
  children?: Content;
  label?: Content;
  checked?: boolean;
  defaultChecked?: boolean;
  disabled?: boolean;
  className?: ClassValue;
  style?: StyleRecord;
}

/** What a check box and a radio button share: a native box and, as the last child, its label. */
export abstract class LmChoice<Options extends ChoiceOptions> extends KitWidget<Options> {
  protected readonly _box = document.createElement('input');
  private readonly _label = document.createElement('span');

  protected constructor(
    container: Node,
    options: Options | undefined,
    private readonly _stem: string,
    type: 'checkbox' | 'radio',
  ) {
    super({ disabled: getConfigValue('disabled') ?? false } as Partial<Options>, options);
    const { children, label, checked, defaultChecked, disabled, className, style } = this.options;
    this._root = this._element('label', `${_stem}-wrapper`, className);
    applyElementStyles(this._root, style);
    this._box.type = type;
    this._box.className = this._cls(_stem);
    this._root.append(this._box, this._label);
    replaceContent(this._label, children ?? label);
    this.setChecked(Boolean(checked ?? defaultChecked));
    this.setDisabled(Boolean(disabled));
    container.appendChild(this._root);
    this.listen(this._box, 'change', (event) => {
      this.setChecked(this._box.checked);
      this._onChange(event);
    });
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
