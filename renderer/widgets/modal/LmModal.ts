/*
 * Shows a dialog whose elements are built once, when first needed, and kept for later openings.
 * `open` puts them into the page, locks scrolling, joins the stack `openModals` and binds the
 * keys. `close` and `destroy` both give these back at once through `_release`; after `close` the
 * element leaves the page when the fade is over. A single timer carries the step after the motion,
 * so opening again cancels a pending removal. OK runs through `_ok`, which may wait for a promise,
 * while the cross, the mask, the cancel button and Escape meet in `_cancel`.
 */
import './modal.css';
import type { ClassValue } from '../base/cls';
import { getPrefix } from '../base/config';
import { type Content, replaceContent } from '../base/content';
import { listen, type Release } from '../base/events';
import { FOCUSABLE } from '../base/focusable';
import { CLOSE_OUTLINED_SVG, icon } from '../base/icons';
import { uniqueId } from '../base/ids';
import { KitWidget } from '../base/KitWidget';
import { DIALOG_LAYER, layerOf, overlayPlace } from '../base/layers';
import { holds } from '../base/outside';
import { lockScroll } from '../base/scrollLock';
import { applyElementStyles, type StyleRecord } from '../base/styles';
import { displayText } from '../base/texts';
import type { ButtonType } from '../button/LmButton';
import { LmButton } from '../button/LmButton';
import { type ConfirmConfig, renderConfirmBody } from './confirm';

type Part = 'root' | 'header' | 'body' | 'footer';

export interface ModalOptions {
  title?: string;
  content?: Content;
  /** The cross in the corner. */
  closable?: boolean;
  mask?: boolean;
  /**
   * Read at each press on the mask, so it can be changed later.
   */
  maskClosable?: boolean;
  /**
   * Read on opening. False binds no key listener at all, so Tab is not kept inside the dialog
   * either.
   */
  keyboard?: boolean;
  /** Pixels, or a CSS width. */
  width?: number | string;
  centered?: boolean;
  okText?: string;
  /** Null leaves the cancel button out. */
  cancelText?: string | null;
  okType?: ButtonType;
  /**
   * Read once by the constructor; afterwards setConfirmLoading() changes the state.
   */
  confirmLoading?: boolean;
  /** Absent: cancel and OK. Null: none. */
  footer?: Element | null;
  open?: boolean;
  /**
   * Builds the elements in the constructor. Otherwise that waits for the first opening or the
   * first use of an element getter.
   */
  forceRender?: boolean;
  /** False keeps the dialog open, and so does a promise until it is fulfilled. */
  onOk?: (() => unknown) | null;
  /**
   * Called when the user cancels, not by close(). Its answer is ignored, so it cannot keep the
   * dialog open.
   */
  onCancel?: (() => unknown) | null;
  /**
   * Runs after the fade, when the element has left the page. destroy() drops a call that is still
   * due.
   */
  afterClose?: (() => void) | null;
  /**
   * Runs when the motion is over, on closing after `afterClose`. A dialog closed within the 300 ms
   * of its opening never reports true for that opening.
   */
  afterOpenChange?: ((open: boolean) => void) | null;
  className?: ClassValue;
  style?: StyleRecord | null;
  classNames?: Partial<Record<Part, ClassValue>>;
  styles?: { body?: StyleRecord | null; footer?: StyleRecord | null };
  titleClassName?: ClassValue;
  bodyClassName?: ClassValue;
  footerClassName?: ClassValue;
  titleStyle?: StyleRecord | null;
  bodyStyle?: StyleRecord | null;
  footerStyle?: StyleRecord | null;
}

/** How long opening and closing take to show. */
const MOTION_TIME = 300;

/** The open dialogs, the one on top last: keys go to that one alone. */
const openModals: LmModal[] = [];

/** A dialog over the page. It takes no container: it hangs in the page body while it is open. */
export class LmModal extends KitWidget<ModalOptions> {
  _modalEl: HTMLElement | null = null;
  /**
   * True from open() until closing begins, not until the element is gone. That is how presses
   * during the fade are told apart.
   */
  _visible = false;
  private _title: HTMLElement | null = null;
  private _body: HTMLElement | null = null;
  private _footer: HTMLElement | null = null;
  private _okButton: LmButton | null = null;
  /**
   * Shared by opening and closing, so that at most one step is due.
   */
  private _timer = 0;
  private _loading: boolean;
  /** What `onOk` has promised and the dialog waits for. */
  private _awaited: unknown = null;
  private _unlockScroll: Release | null = null;
  private _unbindKeys: Release | null = null;
  private _focusBefore: Element | null = null;

  constructor(options?: ModalOptions) {
    super(
      {
        title: '',
        closable: true,
        mask: true,
        maskClosable: true,
        keyboard: true,
        width: 520,
        okText: displayText('确定'),
        cancelText: displayText('取消'),
        okType: 'primary',
      },
      options,
    );
    // Must be set before anything is rendered, because the OK button is made with it.
    this._loading = Boolean(this.options.confirmLoading);
    if (this.options.forceRender) this._render();
    if (this.options.open) this.open();
  }

  /** A question or notice with an icon, open at once. */
  static confirm(config: ConfirmConfig): LmModal {
    // The config is spread first so that the values after it win. The title is emptied because the
    // body shows it. With `||` an empty text or a width of 0 takes the default too, while a
    // cancelText of null is kept, as it means no button.
    return new LmModal({
      ...config,
      title: '',
      content: renderConfirmBody(config),
      closable: false,
      width: config.width || 416,
      okText: config.okText || displayText('确定'),
      cancelText: config.cancelText === null ? null : config.cancelText || displayText('取消'),
      okType: config.okType || 'primary',
      className: [`${getPrefix()}-modal-confirm`, config.className],
      open: true,
    });
  }

  /** A warning that can only be acknowledged. */
  static warning(config: ConfirmConfig): LmModal {
    // The type stands after the spread and is fixed; cancelText stands before it, so a config that
    // names one decides itself.
    return LmModal.confirm({ cancelText: null, ...config, type: 'warning' });
  }

  override get rootElement(): HTMLElement {
    if (!this._root) this._render();
    return this._root!;
  }

  override get nativeElement(): HTMLElement {
    return this.rootElement;
  }

  get titleElement(): HTMLElement {
    if (!this._root) this._render();
    return this._title!;
  }

  get bodyElement(): HTMLElement {
    if (!this._root) this._render();
    return this._body!;
  }

  get footerElement(): HTMLElement | null {
    if (!this._root) this._render();
    return this._footer;
  }

  open(): void {
    // Opening twice would put the dialog on the stack twice and lock the scrolling twice.
    if (this._visible || this._destroyed) return;
    this._visible = true;
    // The user cancelled while it waited, and has now opened it for something else.
    this._endWaiting(this._awaited);
    const root = this.rootElement;
    // Read before `_focusFirst` moves the focus, since `_release` gives it back to this element.
    this._focusBefore = document.activeElement;
    // Looks at the stack before this dialog joins it. Sharing the layer of the one on top is
    // enough: among equals, what is appended later is painted above.
    const below = Math.max(layerOf(openModals.at(-1)?._root ?? null), layerOf(this._focusBefore));
    root.style.zIndex = String(Math.max(DIALOG_LAYER, below));
    overlayPlace().append(root);
    // Makes the browser work out the layout without the open class. Otherwise both states would
    // fall into one frame and no transition would run.
    root.getBoundingClientRect();
    root.classList.add(this._cls('-modal-open'));
    this._unlockScroll = lockScroll();
    openModals.push(this);
    if (this.options.keyboard) this._unbindKeys = listen(document, 'keydown', (event) => this._onKeyDown(event));
    // Comes after the append, as an element outside the document cannot take the focus.
    this._focusFirst();
    this._after(() => this.options.afterOpenChange?.(true));
  }

  /**
   * Does not end a wait for a promise: that lasts until the promise settles or the dialog is
   * opened again.
   */
  close(): void {
    if (!this._visible) return;
    this._release();
    this._after(() => {
      this._root?.remove();
      this.options.afterClose?.();
      this.options.afterOpenChange?.(false);
    });
  }

  setTitle(title: string): void {
    this.options.title = title;
    this.titleElement.textContent = title;
  }

  setContent(content: Content): void {
    this.options.content = content;
    replaceContent(this.bodyElement, content);
  }

  /** While it waits, nothing in the dialog can be changed. */
  setConfirmLoading(loading: boolean): void {
    // Kept also when nothing is rendered yet; `_renderFooter` then hands it to the button.
    this._loading = loading;
    // Only the body becomes inert. The cross and the cancel button stay usable, so the user can
    // leave while the answer is pending.
    if (this._body) this._body.inert = loading;
    this._okButton?.setLoading(loading);
  }

  override destroy(): void {
    if (this._visible) this._release();
    window.clearTimeout(this._timer);
    // A promise that settles later finds no match in `_endWaiting` and does nothing.
    this._awaited = null;
    super.destroy();
  }

  private _release(): void {
    this._visible = false;
    this._root?.classList.remove(this._cls('-modal-open'));
    // Both callers check `_visible` first. Without that, indexOf would give -1 for a dialog
    // already off the stack, and splice(-1, 1) would remove another one from the top.
    openModals.splice(openModals.indexOf(this), 1);
    this._unlockScroll?.();
    this._unbindKeys?.();
    const { activeElement } = document;
    // Focus that has gone to something outside this dialog stays there, for example in a dialog
    // above when this one is closed by code.
    if (activeElement && activeElement !== document.body && !this._root?.contains(activeElement)) return;
    if (this._focusBefore instanceof HTMLElement) this._focusBefore.focus({ preventScroll: true });
  }

  private _after(step: () => void): void {
    // Drops the step still due: opening during the fade thus cancels the removal, and closing soon
    // after opening cancels the report of the opening.
    window.clearTimeout(this._timer);
    this._timer = window.setTimeout(step, MOTION_TIME);
  }

  /**
   * Runs once, as the callers check `_root`. Options such as width, mask or the class names are
   * read here, so changing them later has no effect on the elements.
   */
  private _render(): void {
    const { title, content, width, mask, closable, centered, className, classNames, style, styles } = this.options;
    const root = this._element('div', ['-modal-root', { '-modal-centered': centered }], classNames?.root);
    this._root = root;
    if (mask) {
      const cover = this._element('div', '-modal-mask');
      this.listen(cover, 'click', () => {
        if (this.options.maskClosable) this._cancel();
      });
      root.append(cover);
    }

    const dialog = this._element('div', '-modal', className);
    // Lets code focus the dialog, as `_focusFirst` does, without making it a stop for Tab.
    dialog.tabIndex = -1;
    dialog.setAttribute('role', 'dialog');
    // Without a mask the page behind stays in use, so the dialog does not claim to be modal;
    // `_onKeyDown` leaves Tab alone in that case too.
    dialog.setAttribute('aria-modal', String(Boolean(mask)));
    // A number means pixels, 520 becoming "520px"; a text such as "50%" is used as it is.
    dialog.style.width = typeof width === 'number' ? `${width}px` : (width ?? '');
    applyElementStyles(dialog, style);
    this._modalEl = dialog;

    const box = this._element('div', '-modal-content');
    if (closable) {
      const cross = this._element('button', '-modal-close');
      cross.type = 'button';
      cross.setAttribute('aria-label', displayText('关闭'));
      cross.append(icon(CLOSE_OUTLINED_SVG));
      this.listen(cross, 'click', () => this._cancel());
      box.append(cross);
    }
    const header = this._element('div', '-modal-header', classNames?.header);
    this._title = this._element('div', '-modal-title', this.options.titleClassName);
    this._title.textContent = title ?? '';
    // Unique because several dialogs can be in the page, and aria-labelledby must find the title
    // of its own.
    this._title.id = uniqueId('title');
    dialog.setAttribute('aria-labelledby', this._title.id);
    applyElementStyles(this._title, this.options.titleStyle);
    header.append(this._title);

    this._body = this._element('div', '-modal-body', [classNames?.body, this.options.bodyClassName]);
    applyElementStyles(this._body, styles?.body);
    applyElementStyles(this._body, this.options.bodyStyle);
    replaceContent(this._body, content);

    box.append(header, this._body);
    this._footer = this._renderFooter();
    if (this._footer) box.append(this._footer);
    dialog.append(box);
    root.append(dialog);
  }

  private _renderFooter(): HTMLElement | null {
    const { footer, classNames, styles, okText, okType, cancelText } = this.options;
    if (footer === null) return null;
    const element = this._element('div', '-modal-footer', [classNames?.footer, this.options.footerClassName]);
    applyElementStyles(element, styles?.footer);
    applyElementStyles(element, this.options.footerStyle);
    // An element given by the caller replaces both buttons. `_okButton` then stays null, and
    // `onOk` is not called by the dialog.
    if (footer) {
      element.append(footer);
      return element;
    }
    if (cancelText !== null) {
      const cancel = new LmButton(element, { children: cancelText, onClick: () => this._cancel() });
      this.own(() => cancel.destroy());
    }
    this._okButton = new LmButton(element, {
      children: okText,
      type: okType,
      loading: this._loading,
      onClick: () => this._ok(),
    });
    this.own(() => this._okButton?.destroy());
    return element;
  }

  /** The buttons stay in reach while the dialog fades: a second press must not do it all again. */
  private _ok(): void {
    // Loading set by the caller blocks OK just as a pending promise does.
    if (this._loading || !this._visible) return;
    const result = this.options.onOk?.();
    if (result === false) return;
    // Anything with a `then` counts as a promise. The instanceof test has to come first, because
    // `in` throws on a plain value such as 0 or undefined.
    if (!(result instanceof Object && 'then' in result)) {
      this.close();
      return;
    }
    // Marks the current round. After cancelling, reopening and pressing OK again, another promise
    // stands here, so the answer to the first no longer matches.
    this._awaited = result;
    this.setConfirmLoading(true);
    // A rejection ends the loading state and leaves the dialog open. Its reason goes no further
    // than here.
    Promise.resolve(result).then(
      () => {
        if (this._endWaiting(result)) this.close();
      },
      () => this._endWaiting(result),
    );
  }

  /** Returns whether the dialog still waited for that. */
  private _endWaiting(answer: unknown): boolean {
    // The first test matters for open(), which passes null when nothing was awaited. Null would
    // equal `_awaited`, and the call would switch off a loading state that the caller had set.
    if (!answer || answer !== this._awaited) return false;
    this._awaited = null;
    this.setConfirmLoading(false);
    return true;
  }

  private _cancel(): void {
    // Also covers an `onCancel` that calls close() itself: the close() after it finds the dialog
    // no longer visible and returns.
    if (!this._visible) return;
    this.options.onCancel?.();
    this.close();
  }

  /** Whether the user has a way to cancel: a dialog that fills the window as a page of its own has none. */
  private get _isCancellable(): boolean {
    const { closable, mask, maskClosable, footer, cancelText } = this.options;
    // One way is enough: closable false with the standard footer still gives true through its
    // cancel button. A footer of the caller's own does not count as a way.
    return Boolean(closable || (mask && maskClosable) || (footer === undefined && cancelText !== null));
  }

  /** Escape cancels, unless something inside has used it, and Tab stays within the dialog. */
  private _onKeyDown(event: KeyboardEvent): void {
    // Each open dialog with `keyboard` has its own listener on the document, and stopPropagation()
    // does not hold back others on the same node, so the lower ones must step aside here. While
    // text is being composed, the keys belong to the input method.
    if (openModals.at(-1) !== this || event.isComposing) return;
    // The page itself may have a dialog above this one, which then has the focus.
    if (event.target !== document.body && !holds(this.rootElement, event.target as Node)) return;
    // Or one below, which would close too.
    if (event.key === 'Escape') event.stopPropagation();
    // Stands after stopPropagation(), so an Escape used by a field inside does not travel on to
    // the window either.
    if (event.defaultPrevented) return;
    if (event.key === 'Escape') {
      if (!this._isCancellable) return;
      event.preventDefault();
      this._cancel();
    } else if (event.key === 'Tab' && this.options.mask && this._modalEl?.contains(document.activeElement)) {
      // Collected anew at each Tab, because the content may have changed. Hidden and disabled
      // fields cannot take the focus and would break the circle.
      const fields = [...this._modalEl.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
        (field) => field.checkVisibility({ visibilityProperty: true }) && !field.matches(':disabled'),
      );
      // With cross, cancel and OK, Tab on OK goes to the cross and Shift+Tab on the cross goes to
      // OK. Between the ends the browser moves the focus itself.
      const [edge, next] = event.shiftKey ? [fields[0], fields.at(-1)] : [fields.at(-1), fields[0]];
      // Right after opening, the dialog element itself may have the focus. Shift+Tab from there
      // would leave for the page, so it goes to the last field instead.
      if (document.activeElement !== edge && !(event.shiftKey && document.activeElement === this._modalEl)) return;
      event.preventDefault();
      // Undefined when the dialog has no field to focus; the focus then stays where it is.
      next?.focus();
    }
  }

  private _focusFirst(): void {
    // In a confirm box OK takes the focus, so that Enter answers it. One without a standard footer
    // has no such button, and the dialog element takes it.
    const ask = this._modalEl?.classList.contains(this._cls('-modal-confirm'));
    // Of a dialog that is higher than the window, the title comes first.
    const first = ask && this._okButton ? this._okButton.rootElement : this._modalEl;
    first?.focus({ preventScroll: true });
  }
}
