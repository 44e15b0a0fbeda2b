import '../../../widgets/dropdown/dropdown.css';
import { getPrefix } from '../../../widgets/base/config';
import { h } from '../../../widgets/base/h';
import { Popup } from '../../../widgets/base/popup';
import { type DropdownItem, MENU_MARGIN, MenuList } from '../../../widgets/dropdown/MenuList';

/** A menu at a point of the page: of cells, of header icons, of sheet tabs. */
export class PopupMenu {
  private readonly popup: Popup;
  private readonly menu: MenuList;
  private point = { x: 0, y: 0 };

  /** `onChoose` may answer false: the menu stays open. */
  constructor(owner: HTMLElement, onChoose: (key: string) => unknown) {
    const prefix = `${getPrefix()}-dropdown`;
    this.menu = new MenuList({
      prefix,
      container: () => this.popup.container,
      onChoose: (key) => {
        if (onChoose(key) !== false) this.hide();
      },
    });
    this.popup = new Popup({
      anchor: { getBoundingClientRect: () => new DOMRect(this.point.x, this.point.y, 0, 0) },
      owner,
      element: h('div', prefix).child(this.menu.el).el,
      rules: { gap: 0, shift: true, flip: MENU_MARGIN, clamp: MENU_MARGIN },
      onDismiss: () => this.hide(),
    });
  }

  /** Opens at a point of the window. */
  show(items: readonly DropdownItem[], x: number, y: number): void {
    if (items.length === 0) return;
    this.menu.render(items);
    this.point = { x, y };
    this.popup.open();
    this.popup.update();
  }

  get isOpen(): boolean {
    return this.popup.isOpen;
  }

  hide(): void {
    this.menu.closeChild();
    this.popup.close();
  }

  destroy(): void {
    this.menu.closeChild();
    this.popup.destroy();
  }
}
