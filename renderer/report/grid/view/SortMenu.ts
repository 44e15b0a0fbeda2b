/*
 * Offers three sort orders in a popup menu and reports the chosen key as the sheet's "icon-click"
 * event, along with the cell, row and column last given to show(). The sorting itself is left to
 * whoever handles that event.
 */
import type { SheetCell } from '../../../contracts/sheet';
import { displayText } from '../../../widgets/base/texts';
import { PopupMenu } from './PopupMenu';
import type { Sheet } from './Sheet';

const ORDERS = [
  ['asc', '升序'],
  ['desc', '降序'],
  ['none', '不排序'],
] as const;

/** Asks in which order a header's column shall stand. */
export class SortMenu {
  private readonly menu: PopupMenu;
  private store: { cell: SheetCell; ri: number; ci: number } | undefined;

  constructor(private readonly sheet: Sheet) {
    this.menu = new PopupMenu(sheet.el.el, (order) => {
      if (this.store) sheet.trigger('icon-click', this.store.cell, this.store.ri, this.store.ci, order);
    });
  }

  show(store: { cell: SheetCell; ri: number; ci: number }, x: number, y: number): void {
    this.store = store;
    // The sheet's rules may bring their own translation; displayText is used when say is
    // undefined.
    const { say = displayText } = this.sheet.rules;
    this.menu.show(
      ORDERS.map(([key, title]) => ({ key, label: say(title) })),
      x,
      y,
    );
  }

  destroy(): void {
    this.menu.destroy();
  }
}
