import './sheet-field.css';
import { getMobileConfigValue } from '../base/config';
import { h } from '../base/h';
import { downOutlined } from '../base/icons';
import { displayText } from '../base/texts';
import { type ValueOptions, ValueWidget } from '../base/ValueWidget';
import { LmMobilePopup } from './LmMobilePopup';

export interface SheetFieldOptions extends ValueOptions {
  placeholder?: string;
  /** Of the sheet. */
  title?: string;
  confirmText?: string | null;
  cancelText?: string;
}

/** On a touch screen: a row that shows its value, and a sheet from below to choose another one. */
export abstract class SheetField<Value, Options extends SheetFieldOptions> extends ValueWidget<Value, Options> {
  /** The class names' beginning, "lm-mobile-date-picker". */
  protected readonly _stem: string;
  protected _sheet: LmMobilePopup | null = null;
  private readonly _text = h('span');

  protected constructor(stem: string, defaults: Partial<Options>, options: Options | undefined) {
    const texts: SheetFieldOptions = { confirmText: displayText('确定'), cancelText: displayText('取消') };
    super({ ...(texts as Partial<Options>), ...defaults }, options);
    this._stem = `${getMobileConfigValue('prefixCls')}${stem}`;
  }

  setDisabled(disabled: boolean): void {
    this.options.disabled = disabled;
    this._mark(this.rootElement, '-disabled', disabled);
    this.rootElement.setAttribute('aria-disabled', String(disabled));
  }

  override destroy(): void {
    this._sheet?.destroy();
    this._sheet = null;
    super.destroy();
  }

  protected _mount(container: Node): void {
    const arrow = h('span').child(downOutlined());
    this._mark(this._text.el, '-value', true);
    this._mark(arrow.el, '-arrow', true);
    this._root = h('div')
      .attr({ role: 'button', tabindex: 0, 'aria-haspopup': 'dialog' })
      .children(this._text, arrow)
      .on('click', () => this._open())
      .on('keydown', (event) => {
        if (event.key !== 'Enter' && event.key !== ' ') return;
        event.preventDefault();
        this._open();
      }).el;
    this._mark(this._root, '', true);
    container.appendChild(this._root);
    this._setFields(container, this._root);
    this.setDisabled(Boolean(this.options.disabled));
    this.setStatus(this.options.status);
  }

  /** Shows a text in the row; without one the placeholder. */
  protected _showText(text: string | null): void {
    this._text.innerText(text ?? this.options.placeholder ?? '');
    this._mark(this._text.el, '-placeholder', text === null);
  }

  /** Sets a class that all such rows share, and the widget's own. */
  private _mark(element: HTMLElement, suffix: string, isSet: boolean): void {
    for (const stem of [getMobileConfigValue('prefixCls'), this._stem]) {
      element.classList.toggle(`${stem}-trigger${suffix}`, isSet);
    }
  }

  /** Fills the sheet that is about to show, and returns what takes the focus. */
  protected abstract _fillSheet(sheet: LmMobilePopup): HTMLElement | undefined;

  /** The choice in the sheet counts. */
  protected abstract _confirm(): void;

  protected _onClosed(): void {}

  private _open(): void {
    if (this._sheet || this.options.disabled) return;
    const { title, cancelText, confirmText } = this.options;
    this._sheet = new LmMobilePopup({
      position: 'bottom',
      closeOnMaskClick: true,
      title,
      cancelText,
      confirmText,
      onConfirm: () => this._confirm(),
      afterClose: () => {
        if (document.activeElement === document.body) this.rootElement.focus({ preventScroll: true });
        this._sheet?.destroy();
        this._sheet = null;
        this._onClosed();
      },
    });
    // The sheet hangs in the page, and takes the theme of the canvas that its row stands on.
    this._sheet.rootElement.dataset.theme = this.rootElement.closest<HTMLElement>('[data-theme]')?.dataset.theme;
    const focused = this._fillSheet(this._sheet);
    this._sheet.show();
    focused?.focus({ preventScroll: true });
  }
}
