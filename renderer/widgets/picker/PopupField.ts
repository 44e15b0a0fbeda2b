import './end-icon.css';
import './popup-field.css';
import type { ClassValue } from '../base/cls';
import { getConfigValue } from '../base/config';
import { Cursor } from '../base/cursor';
import { applyFieldLook, type FieldLook } from '../base/field';
import { CLOSE_SVG, icon } from '../base/icons';
import { KitWidget } from '../base/KitWidget';
import { type GetPopupContainer, type PlacementRules, Popup } from '../base/popup';
import { applyElementStyles, type StyleRecord } from '../base/styles';

export interface PopupFieldOptions extends FieldLook {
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
export abstract class PopupField<Options extends PopupFieldOptions> extends KitWidget<Options> {
  protected readonly _box: HTMLElement;
  protected readonly _panel: HTMLElement;
  protected readonly _cursor: Cursor;
  /** What has the focus while the panel is open. */
  private _focusable: HTMLElement | null = null;
  private readonly _clearIcon: HTMLElement;
  private _popup: Popup | null = null;

  protected constructor(
    private readonly _parts: PartNames,
    defaults: Partial<Options>,
    options: Options | undefined,
  ) {
    const look: PopupFieldOptions = {
      size: 'middle',
      variant: 'outlined',
      disabled: getConfigValue('disabled') ?? false,
    };
    super({ ...(look as Partial<Options>), ...defaults }, options);
    const { size, variant, status, disabled, className, style, popupClassName, popupStyle } = this.options;
    const { stem, box, panel } = _parts;
    const modifiers = {
      [`${stem}-sm`]: size === 'small',
      [`${stem}-lg`]: size === 'large',
      [`${stem}-disabled`]: disabled,
      [`${stem}-status-${status}`]: status,
    };
    this._root = this._element('div', ['-popup-field', stem, `${stem}-${variant}`, modifiers], className);
    applyElementStyles(this._root, style);
    this._box = this._element('div', ['-popup-field-box', stem + box]);
    applyFieldLook(this._box, { size, variant, status, disabled });
    this._panel = this._element('div', ['-popup-field-panel', stem + panel], popupClassName);
    applyElementStyles(this._panel, popupStyle);
    this._cursor = new Cursor(this._panel);
    this._clearIcon = icon(CLOSE_SVG, this._cls('-popup-field-clear', '-end-clear', '-field-clear', `${stem}-clear`));
  }

  override destroy(): void {
    this._popup?.destroy();
    super.destroy();
  }

  protected get _isOpen(): boolean {
    return this._popup?.isOpen ?? false;
  }

  /** Puts the finished parts together and into the page. Without a text field, the box itself takes the focus. */
  protected _mount(container: Node, iconMarkup: string, rules: PlacementRules, field?: HTMLInputElement | null): void {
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
    });
    container.appendChild(root);
    this._focusable = field ?? this._box;
    if (!field && !this.options.disabled) this._box.tabIndex = 0;
    this._focusable.setAttribute('role', 'combobox');
    this._focusable.setAttribute('aria-haspopup', 'dialog');
    this._focusable.setAttribute('aria-expanded', 'false');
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

  protected _bindPanel(): void {
    this.listen(this._panel, 'keydown', (event) => this._onKeyDown(event));
    // The focus stays where the keyboard works, unless it goes to another text field.
    this.listen(this._panel, 'mousedown', (event) => {
      if (!(event.target as Element).closest('input[type=text]')) event.preventDefault();
    });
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
    if (open || this._panel.contains(document.activeElement)) this._focusable?.focus({ preventScroll: true });
    if (open) {
      this._prepare();
      this._popup.open();
    } else {
      this._popup.close();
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
    this._clearIcon.hidden = !isFilled || Boolean(this.options.disabled);
  }

  /** A read-only text field that shows the value. */
  protected _textField(suffix: string, placeholder: string | undefined): HTMLInputElement {
    const field = this._element('input', ['-field-text', this._parts.stem + suffix]);
    field.type = 'text';
    field.readOnly = true;
    field.placeholder = placeholder ?? '';
    field.disabled = Boolean(this.options.disabled);
    return field;
  }

  /** Draws the panel that is about to open. */
  protected abstract _prepare(): void;

  protected _onOpenChange(_open: boolean): void {}

  protected abstract _onClear(): void;
}
