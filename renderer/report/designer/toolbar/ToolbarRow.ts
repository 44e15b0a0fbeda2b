/*
 * Measures the row whenever its size changes, and moves the items that don't fit into the
 * popover's card, or back once there is room. Items are only moved, never destroyed: that is left
 * to whoever made them.
 */
import { h } from '../../../widgets/base/h';
import { icon } from '../../../widgets/base/icons';
import { displayText } from '../../../widgets/base/texts';
import { LmPopover } from '../../../widgets/popover/LmPopover';
import { observeSize } from '../../grid/view/observeSize';
import { ICONS } from './icons';

const NAME = 'lm-report-tools';
const GAP = 4;

/** One line of items. Those that don't fit stand in a card behind its last button. */
export class ToolbarRow {
  readonly el = h('div', `${NAME}-row`).attr('role', 'toolbar').el;
  private readonly card = h('div', `${NAME}-card`).el;
  private readonly more = h('button', `${NAME}-button`).attr({ type: 'button', title: displayText('更多') }).el;
  private readonly popover: LmPopover;
  private readonly release: () => void;
  /** An item is as wide as when it was last in the line. */
  private readonly widths = new Map<HTMLElement, number>();
  /**
   * Empty until the first layout, though the constructor has already put all items in the line.
   */
  private shown: readonly HTMLElement[] = [];

  constructor(private readonly items: readonly HTMLElement[]) {
    this.more.append(icon(ICONS.more));
    this.el.append(...items);
    this.popover = new LmPopover(this.more, { trigger: 'click', placement: 'bottomRight', content: this.card });
    this.release = observeSize(this.el, () => this.layOut());
  }

  private layOut(): void {
    const room = this.el.clientWidth;
    // A row that isn't displayed has no width, and laying it out would send every item to the
    // card.
    if (room === 0) return;
    for (const item of this.items) if (item.parentElement === this.el) this.widths.set(item, item.offsetWidth);
    const widthOf = (items: readonly HTMLElement[]) =>
      items.reduce((sum, item) => sum + (this.widths.get(item) ?? 0) + GAP, 0);
    let count = this.items.length;
    // Three items of 100 take 312 with their gaps. In a room of 300 the last one goes, if the
    // other two, at 208, leave enough for the button and 30 more.
    if (widthOf(this.items) > room) {
      while (count > 0 && widthOf(this.items.slice(0, count)) + this.more.offsetWidth + 30 > room) count--;
    }
    const shown = this.items.slice(0, count);
    // The line is always the beginning of `items`, so an equal count means the same items.
    if (shown.length === this.shown.length && shown.length > 0) return;
    this.shown = shown;
    this.el.replaceChildren(...shown);
    this.card.replaceChildren(...this.items.slice(count));
    if (count < this.items.length) this.el.append(this.more);
  }

  destroy(): void {
    this.release();
    this.popover.destroy();
    this.el.remove();
  }
}
