import type { CleanHtml } from '../../kernel/html/markup';
import './end-icon.css';
import './popup-field.css';
import type { ClassValue } from '../base/cls';
import { Cursor } from '../base/cursor';
import { applyFieldLook, type FieldLook, type FieldStatus } from '../base/field';
import { CLOSE_SVG, icon } from '../base/icons';
import { type GetPopupContainer, Popup, type PopupOptions } from '../base/popup';
import { applyElementStyles, type StyleRecord } from '../base/styles';
import { type ValueOptions, ValueWidget } from '../base/ValueWidget';

export interface PopupFieldOptions extends FieldLook, ValueOptions {
  placeholder?: unknown;
  allowClear?: boolean;
  getPopupContainer?: GetPopupContainer;
  className?: ClassValue;
  style?: StyleRecord | null;
  popupClassName?: ClassValue;
  popupStyle?: StyleRecord | null;
}

/** The ends of the class names that a widget gives its parts. */
interface PartNames {
  /** The widget itself, "-date-picker". The other names follow it. */
  stem: string;
  box: string;
  panel: string;
  icon: string;
}

const OPENING_KEYS = ['Enter', ' ', 'ArrowDown'];

/** A box that shows the chosen value, and a panel below it to choose another one. */
export abstract class PopupField<Value, Options extends PopupFieldOptions> extends ValueWidget<Value, Options> {
  protected readonly _box: HTMLElement;
  protected readonly _panel: HTMLElement;
  protected readonly _cursor: Cursor;
  /** What has the focus while the panel is open. */
  private _focusable: HTMLElement | null = null;
  private readonly _clearIcon: HTMLElement;
  private _isFilled = false;
  private _popup: Popup | null = null;

  protected constructor(
    private readonly _parts: PartNames,
    defaults: Partial<Options>,
    options: Options | undefined,
  ) {
    const look: PopupFieldOptions = { size: 'middle', variant: 'outlined' };
    super({ ...(look as Partial<Options>), ...defaults }, options);
    const { size, variant, className, style, popupClassName, popupStyle } = this.options;
    const { stem, box, panel } = _parts;
    const modifiers = { [`${stem}-sm`]: size === 'small', [`${stem}-lg`]: size === 'large' };
    this._root = this._element('div', ['-popup-field', stem, `${stem}-${variant}`, modifiers], className);
    applyElementStyles(this._root, style);
    this._box = this._element('div', ['-popup-field-box', stem + box]);
    applyFieldLook(this._box, { size, variant });
    this._panel = this._element('div', ['-popup-field-panel', stem + panel], popupClassName);
    applyElementStyles(this._panel, popupStyle);
    this._cursor = new Cursor(this._panel);
    this._clearIcon = icon(CLOSE_SVG, this._cls('-popup-field-clear', '-end-clear', '-field-clear', `${stem}-clear`));
  }

  setDisabled(disabled: boolean): void {
    this.options.disabled = disabled;
    this.rootElement.classList.toggle(this._cls(`${this._parts.stem}-disabled`), disabled);
    applyFieldLook(this._box, { disabled });
    this._panel.toggleAttribute('data-disabled', disabled);
    for (const field of this._box.querySelectorAll('input')) field.disabled = disabled;
    if (this._focusable === this._box) this._box.tabIndex = disabled ? -1 : 0;
    this._setFilled(this._isFilled);
    // The browser takes the focus from a field that is disabled, and the panel would hear no key any more.
    if (!disabled && this._isOpen && document.activeElement === document.body) this.focus();
  }

  override destroy(): void {
    this._popup?.destroy();
    super.destroy();
  }

  protected override _showStatus(status: FieldStatus): void {
    this._markStatus(this.rootElement, `${this._parts.stem}-status`, status);
    applyFieldLook(this._box, { status });
  }

  protected get _isOpen(): boolean {
    return this._popup?.isOpen ?? false;
  }

  /** Puts the finished parts together and into the page. Without a text field, the box itself takes the focus. */
  protected _mount(
    container: Node,
    iconMarkup: CleanHtml,
    rules: PopupOptions['rules'],
    fields: HTMLInputElement[] = [],
  ): void {
    const { stem, panel, icon: iconName } = this._parts;
    const root = this.rootElement;
    if (this.options.allowClear) this._box.append(this._clearIcon);
    this._box.append(icon(iconMarkup, this._cls('-popup-field-icon', stem + iconName)));
    root.append(this._box);
    this._popup = new Popup({
      anchor: this._box,
      owner: root,
      element: this._panel,
      portalClass: this._cls(`${stem}${panel}-portal`),
      getPopupContainer: this.options.getPopupContainer,
      rules,
      onDismiss: () => this._setOpen(false),
      onEscape: () => this._onEscape(),
    });
    container.appendChild(root);
    this._focusable = fields[0] ?? this._box;
    this._focusable.setAttribute('role', 'combobox');
    this._focusable.setAttribute('aria-haspopup', 'dialog');
    this._focusable.setAttribute('aria-expanded', 'false');
    this._setFields(container, ...(fields.length > 0 ? fields : [this._box]));
    this.listen(this._clearIcon, 'click', (event) => {
      event.stopPropagation();
      if (!this.options.disabled) this._onClear();
    });
    this.listen(this._box, 'click', (event) => {
      if (!this.options.disabled) this._onBoxClick(event);
    });
    this.listen(root, 'keydown', (event) => this._onKeyDown(event));
    this._bindPanel();
  }

  /** The last step of building: the widget takes its first state. */
  protected _bindPanel(): void {
    this._guard(this._panel);
    this.listen(this._panel, 'keydown', (event) => this._onKeyDown(event));
    // The focus stays where the keyboard works, unless it goes to another text field.
    this.listen(this._panel, 'mousedown', (event) => {
      if (!(event.target as Element).closest('input[type=text]')) event.preventDefault();
    });
    this.setDisabled(Boolean(this.options.disabled));
    this.setStatus(this.options.status);
  }

  protected _onBoxClick(_event: MouseEvent): void {
    this._setOpen(!this._isOpen);
  }

  protected _setOpen(open: boolean): void {
    if (!this._popup || open === this._isOpen) return;
    this.rootElement.classList.toggle(this._cls(`${this._parts.stem}-open`), open);
    this._box.toggleAttribute('data-open', open);
    this._focusable?.setAttribute('aria-expanded', String(open));
    this._cursor.reset();
    if (open) {
      this._focusable?.focus({ preventScroll: true });
      this._prepare();
      this._popup.open();
    } else {
      const hadFocus = this._panel.contains(document.activeElement);
      this._popup.close();
      if (!this._popup.returnFocus() && hadFocus) this._focusable?.focus({ preventScroll: true });
    }
    this._onOpenChange(open);
  }

  /** What a key does in the open panel. Returns whether it meant something. */
  protected _onPanelKey(event: KeyboardEvent): boolean {
    return this._cursor.press(event.key);
  }

  private _onKeyDown(event: KeyboardEvent): void {
    if (this.options.disabled || event.isComposing || event.defaultPrevented) return;
    const isTyping = event.target instanceof HTMLInputElement && !event.target.readOnly;
    if (this._popup && !this._isOpen) {
      if (!OPENING_KEYS.includes(event.key) || (event.key === ' ' && isTyping)) return;
      event.preventDefault();
      this._setOpen(true);
    } else if (event.key === 'Tab') {
      this._setOpen(false);
    } else if (this._onPanelKey(event)) {
      event.preventDefault();
      this._cursor.restore();
    }
  }

  /** The clear icon is there while it has something to clear. */
  protected _setFilled(isFilled: boolean): void {
    this._isFilled = isFilled;
    this._clearIcon.hidden = !isFilled || Boolean(this.options.disabled);
  }

  /** A read-only text field that shows the value. */
  protected _textField(suffix: string, placeholder: string | undefined): HTMLInputElement {
    const field = this._element('input', ['-field-text', this._parts.stem + suffix]);
    field.type = 'text';
    field.readOnly = true;
    field.placeholder = placeholder ?? '';
    return field;
  }

  /** Shows in an open panel, or in one that stands in the page, what has changed. */
  protected _refreshPanel(): void {
    if (this._popup && !this._popup.isOpen) return;
    this._drawPanel();
    this._cursor.restore();
    this._popup?.update();
  }

  /** Draws the panel that is about to open. */
  protected abstract _prepare(): void;

  /** Draws the panel as it stands. */
  protected abstract _drawPanel(): void;

  protected _onOpenChange(_open: boolean): void {}

  protected _onEscape(): void {}

  protected abstract _onClear(): void;
}
