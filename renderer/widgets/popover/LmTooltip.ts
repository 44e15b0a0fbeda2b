import './tooltip.css';
import { cls } from '../base/cls';
import { getPrefix } from '../base/config';
import type { Content } from '../base/content';
import { uniqueId } from '../base/ids';
import type { PlacementRules } from '../base/popup';
import { LmPopover, type PopoverOptions } from './LmPopover';

export interface TooltipOptions extends Omit<PopoverOptions, 'title' | 'content'> {
  title?: Content;
}

/** A short text that explains an element while the pointer or the keyboard is on it. */
export class LmTooltip extends LmPopover {
  constructor(host: HTMLElement, { title, className, ...options }: TooltipOptions = {}) {
    super(host, { ...options, content: title, className: cls(`${getPrefix()}-tooltip`, className) });
    if (this.options.trigger !== 'hover') return;
    this.listen(host, 'focusin', (event) => {
      if ((event.target as Element).matches(':focus-visible')) this.show();
    });
    this.listen(host, 'focusout', () => this.hide());
  }

  override show(): void {
    if (this.options.content === '' || this.options.content == null) return;
    super.show();
    this._card!.id ||= uniqueId('tooltip');
    this._card!.setAttribute('role', 'tooltip');
    this._host.setAttribute('aria-describedby', this._card!.id);
  }

  override hide(): void {
    super.hide();
    this._host.removeAttribute('aria-describedby');
  }

  /** Escape goes to the dialog below. */
  protected override get _isDismissable(): boolean {
    return false;
  }

  /** Unlike a popover, which stands exactly where its owner wants it, a tooltip keeps within the window. */
  protected override get _rules(): PlacementRules {
    return { ...super._rules, flip: 4, clamp: 4 };
  }

  override destroy(): void {
    super.destroy();
    this._host.removeAttribute('aria-describedby');
  }
}
