import './mobile-popup.css';
import { getMobileConfigValue } from '../base/config';
import { type Content, renderContent } from '../base/content';
import { listen, type Release } from '../base/events';
import { h } from '../base/h';
import { KitWidget } from '../base/KitWidget';
import { overlayPlace } from '../base/layers';
import { lockScroll } from '../base/scrollLock';
import { displayText } from '../base/texts';

export interface MobilePopupOptions {
  position?: 'bottom';
  closeOnMaskClick?: boolean;
  title?: Content;
  cancelText?: string;
  /** Null leaves the button out: a choice in the sheet closes it. */
  confirmText?: string | null;
  onConfirm?: (() => void) | null;
  /** The sheet was closed by the cancel button, the mask or Escape. */
  onClose?: (() => void) | null;
  afterClose?: (() => void) | null;
}

const MOTION_TIME = 300;

/** A sheet that rises from the bottom of a touch screen. The caller fills its `contentElement`. */
export class LmMobilePopup extends KitWidget<MobilePopupOptions> {
  readonly contentElement: HTMLElement;
  private _visible = false;
  private _timer = 0;
  private _releases: Release[] = [];

  constructor(options?: MobilePopupOptions) {
    super(
      { position: 'bottom', closeOnMaskClick: true, cancelText: displayText('取消'), confirmText: displayText('确定') },
      options,
    );
    const prefix = `${getMobileConfigValue('prefixCls')}-popup`;
    const button = (suffix: string, text: string | null | undefined, onClick: () => void) =>
      h('button', `${prefix}-${suffix}`)
        .attr('type', 'button')
        .innerText(text ?? '')
        .active(text === null, `${prefix}-none`)
        .on('click', onClick);

    const title = h('div', `${prefix}-title`);
    renderContent(title.el, this.options.title);
    const header = h('div', `${prefix}-header`).children(
      button('cancel', this.options.cancelText, () => this._leave(this.options.onClose)),
      title,
      button('confirm', this.options.confirmText, () => this._leave(this.options.onConfirm)),
    );
    const content = h('div', `${prefix}-content`);
    this.contentElement = content.el;
    const mask = h('div', `${prefix}-mask`).on('click', () => {
      if (this.options.closeOnMaskClick) this._leave(this.options.onClose);
    });
    const sheet = h('div', `${prefix}-sheet`).attr({ role: 'dialog', 'aria-modal': 'true' }).children(header, content);
    this._root = h('div', prefix).children(mask, sheet).el;
  }

  show(): void {
    if (this._visible || this._destroyed) return;
    this._visible = true;
    window.clearTimeout(this._timer);
    overlayPlace().append(this.rootElement);
    this.rootElement.getBoundingClientRect();
    this.rootElement.dataset.open = '';
    this._releases = [lockScroll(), listen(document, 'keydown', (event) => this._onKeyDown(event), { capture: true })];
  }

  close(): void {
    if (!this._visible) return;
    this._release();
    this._timer = window.setTimeout(() => {
      this._root?.remove();
      this.options.afterClose?.();
    }, MOTION_TIME);
  }

  override destroy(): void {
    this._release();
    window.clearTimeout(this._timer);
    super.destroy();
  }

  /** Before a dialog below sees the key, which would close too. */
  private _onKeyDown(event: KeyboardEvent): void {
    if (event.key !== 'Escape') return;
    event.stopPropagation();
    this._leave(this.options.onClose);
  }

  /** Closes by a choice of the user, of which there can be only one: the buttons stay in reach until the sheet is gone. */
  private _leave(report: (() => void) | null | undefined): void {
    if (!this._visible) return;
    this.close();
    report?.();
  }

  private _release(): void {
    this._visible = false;
    delete this._root?.dataset.open;
    for (const release of this._releases.splice(0)) release();
  }
}
