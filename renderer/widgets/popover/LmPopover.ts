import './popover.css';
import type { ClassValue } from '../base/cls';
import { type Content, hasContent, replaceContent } from '../base/content';
import { FOCUSABLE } from '../base/focusable';
import { KitWidget } from '../base/KitWidget';
import { holds } from '../base/outside';
import { type Placement, type PlacementRules, Popup } from '../base/popup';
import { applyElementStyles, type StyleRecord } from '../base/styles';

export interface PopoverOptions {
  title?: Content;
  content?: Content;
  /** Any other value binds nothing: the owner calls `show` and `hide`. */
  trigger?: 'hover' | 'click' | (string & {});
  placement?: Placement;
  /** Without the arrow the card touches its trigger. */
  showArrow?: boolean;
  getPopupContainer?: ((host: HTMLElement) => HTMLElement | null | undefined) | null;
  /** Whether the card shows from the start. */
  open?: boolean;
  onOpenChange?: ((open: boolean) => void) | null;
  className?: ClassValue;
  style?: StyleRecord;
}

const ARROW_GAP = 8;

/** A card beside an element of the page. The element itself is the trigger; the card is made on its first showing. */
export class LmPopover extends KitWidget<PopoverOptions> {
  protected readonly _host: HTMLElement;
  protected _card: HTMLElement | null = null;
  private _popup: Popup | null = null;

  constructor(host: HTMLElement, options?: PopoverOptions) {
    super({ trigger: 'hover', placement: 'top', showArrow: true }, options);
    this._host = host;
    // An element that its style sheet has already placed stays where it is.
    if (!host.style.position && getComputedStyle(host).position === 'static') host.style.position = 'relative';
    this._bindEvents();
    if (this.options.open) this.show();
  }

  override get rootElement(): HTMLElement {
    return this._host;
  }

  /** The card, once it has been shown. */
  override get nativeElement(): HTMLElement {
    return this._card!;
  }

  show(): void {
    if (this._popup?.isOpen || this._destroyed) return;
    this._popup ??= this._createPopup();
    this._popup.open();
    this.options.onOpenChange?.(true);
  }

  hide(): void {
    if (!this._popup?.isOpen) return;
    const hadFocus = holds(this._card!, document.activeElement);
    this._popup.close();
    if (!this._popup.returnFocus() && hadFocus) this._host.focus({ preventScroll: true });
    this.options.onOpenChange?.(false);
  }

  updatePosition(): void {
    this._popup?.update();
  }

  override destroy(): void {
    super.destroy();
    this._popup?.destroy();
    this._card = null;
  }

  private _bindEvents(): void {
    const { trigger } = this.options;
    if (trigger === 'hover') {
      this.listen(this._host, 'mouseenter', () => this.show());
      this.listen(this._host, 'mouseleave', () => this.hide());
    } else if (trigger === 'click') {
      this.listen(this._host, 'click', (event) => {
        event.stopPropagation();
        if (this._popup?.isOpen) return this.hide();
        this.show();
        // The card hangs far from here, where the Tab key would come last.
        const isByKeyboard = event.detail === 0 && document.activeElement === this._host;
        if (isByKeyboard) this._card?.querySelector<HTMLElement>(`:is(${FOCUSABLE}):not(:disabled)`)?.focus();
      });
    }
  }

  /** Whether the user can send the card away: not when only the owner shows it. */
  protected get _isDismissable(): boolean {
    return this.options.trigger === 'hover' || this.options.trigger === 'click';
  }

  protected get _rules(): PlacementRules {
    const { placement, showArrow } = this.options;
    return { placement, gap: showArrow ? ARROW_GAP : 0 };
  }

  private _createPopup(): Popup {
    this._card = this._renderCard();
    return new Popup({
      anchor: this._host,
      owner: this._host,
      element: this._card,
      getPopupContainer: this.options.getPopupContainer,
      rules: this._rules,
      onDismiss: this._isDismissable ? () => this.hide() : undefined,
    });
  }

  private _renderCard(): HTMLElement {
    const { placement, className, style, showArrow, title, content } = this.options;
    const card = this._element('div', ['-popover', `-popover-${placement}`], className);
    applyElementStyles(card, style);
    if (showArrow) card.append(this._element('div', '-popover-arrow'));
    const inner = this._element('div', '-popover-inner');
    for (const [suffix, part] of [
      ['-popover-title', title],
      ['-popover-content', content],
    ] as const) {
      if (!hasContent(part)) continue;
      const element = this._element('div', suffix);
      replaceContent(element, part);
      inner.append(element);
    }
    card.append(inner);
    return card;
  }
}
