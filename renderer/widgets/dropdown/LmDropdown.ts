/*
 * Builds a menu beside a trigger or at the pointer from three parts: a root with the trigger, a
 * `MenuList` that draws the entries, and a `Popup` that places the overlay around that list.
 * Clicks, hovering, right-clicks and keys all end in `setOpen`, which keeps classes, ARIA state,
 * popup, focus and the owner's callback in step. A choice comes back from the list as a text key,
 * is matched to the owner's record, reported, and then closes the menu. The height is fitted after
 * each opening and each change of the items.
 */
import './dropdown.css';
import type { ClassValue } from '../base/cls';
import { getConfigValue } from '../base/config';
import { type Content, hasContent, renderContent } from '../base/content';
import type { Release } from '../base/events';
import { FOCUSABLE } from '../base/focusable';
import { KitWidget } from '../base/KitWidget';
import { holds, whenPointerLeaves } from '../base/outside';
import { type GetPopupContainer, type Placement, Popup } from '../base/popup';
import { applyElementStyles, type StyleRecord } from '../base/styles';
import { type DropdownItem, MENU_MARGIN, MenuList } from './MenuList';

export interface DropdownOptions<Item extends DropdownItem = DropdownItem> {
  trigger?: 'click' | 'hover' | 'contextMenu';
  /** Begins with "top" or "bottom" and ends with "Left", "Center" or "Right". */
  placement?: string;
  items?: readonly Item[];
  /** What opens the menu. Without it, what the container already holds. */
  children?: Content;
  /**
   * Keeps the user from opening the menu. The owner's `setOpen(true)` still works.
   */
  disabled?: boolean;
  arrow?: boolean;
  /** Any value lets the menu scroll within the room that the window leaves it. */
  menuMaxHeight?: string | number | null;
  overlayStyle?: StyleRecord | null;
  className?: ClassValue;
  style?: StyleRecord | null;
  getPopupContainer?: GetPopupContainer;
  /**
   * `key` is text even where the item has a number, and `item` is undefined when no item has that
   * key.
   */
  onClick?: ((choice: { key: string; item: Item | undefined; domEvent: Event }) => void) | null;
  /**
   * Called for real changes only, including those the owner makes through `setOpen`.
   */
  onOpenChange?: ((open: boolean) => void) | null;
}

/**
 * Endings of the overlay's placement class. A name that is not listed here gets "bottom-start".
 */
const PLACEMENT_SUFFIXES: Record<string, string> = {
  top: 'top',
  topLeft: 'top-start',
  topCenter: 'top',
  topRight: 'top-end',
  bottom: 'bottom',
  bottomLeft: 'bottom-start',
  bottomCenter: 'bottom',
  bottomRight: 'bottom-end',
};

/** A scrolling menu keeps this distance from the window's edge, and is never lower than this. */
const SCROLL_MARGIN = 8;
const LEAST_HEIGHT = 80;

/** A menu beside its trigger, or at the pointer. */
export class LmDropdown<Item extends DropdownItem = DropdownItem> extends KitWidget<DropdownOptions<Item>> {
  private readonly _trigger: HTMLElement;
  private readonly _overlay: HTMLElement;
  private readonly _menu: MenuList;
  private readonly _popup: Popup;
  /**
   * In page coordinates, not those of the window. Used only for a context menu.
   */
  private _pointer = { x: 0, y: 0 };
  /**
   * Set only while a hover menu is open, or after one has been.
   */
  private _unwatchPointer: Release | null = null;

  constructor(container: HTMLElement, options?: DropdownOptions<Item>) {
    super({ trigger: 'click', placement: 'bottomLeft', disabled: getConfigValue('disabled') ?? false }, options);
    const { trigger, placement = '', arrow, className, style, overlayStyle } = this.options;
    const atPointer = trigger === 'contextMenu';
    this._root = this._element('div', ['-dropdown-wrapper', { '-dropdown-wrapper-bare': atPointer }], className);
    applyElementStyles(this._root, style);
    // Has to run before the root is put into the container, because it may move all the
    // container's child elements into the trigger, and the root must not be among them.
    this._trigger = this._renderTrigger(container);
    // For a context menu the container itself is the area to click, so the trigger stays out of
    // the page.
    if (!atPointer) this._root.append(this._trigger);

    const suffix = PLACEMENT_SUFFIXES[placement] ?? 'bottom-start';
    this._overlay = this._element('div', ['-dropdown', `-dropdown-placement-${suffix}`, '-dropdown-hidden']);
    applyElementStyles(this._overlay, overlayStyle);
    if (arrow) this._overlay.append(this._element('div', '-dropdown-arrow'));
    this._menu = new MenuList({
      prefix: this._cls('-dropdown'),
      // A function, because `_popup` is created only further down. It is first needed when a
      // submenu opens.
      container: () => this._popup.container,
      onChoose: (key, event) => this._choose(key, event),
    });
    this._menu.render(this.options.items ?? []);
    this._overlay.append(this._menu.el);

    this._popup = new Popup({
      anchor: atPointer ? { getBoundingClientRect: () => this._pointerBox() } : this._trigger,
      owner: this._root,
      element: this._overlay,
      getPopupContainer: this.options.getPopupContainer,
      rules: {
        ...(atPointer ? { gap: 0, shift: true } : { placement: this._side(), gap: 4 }),
        flip: MENU_MARGIN,
        clamp: MENU_MARGIN,
      },
      // Goes through `setOpen`, so that a dismissal also resets the classes and ARIA state and is
      // reported.
      onDismiss: () => this.setOpen(false),
    });
    container.append(this._root);
    this._bindEvents(container);
  }

  /**
   * Works on an open menu too: an open submenu closes, and the height is fitted to the new
   * entries.
   */
  setItems(items: readonly Item[]): void {
    this.options.items = items;
    this._menu.render(items);
    this._fitHeight();
  }

  /**
   * Asking for the present state does nothing and reports nothing, and neither does a call after
   * `destroy`.
   */
  setOpen(open: boolean): void {
    if (open === this._popup.isOpen || this._destroyed) return;
    this._overlay.classList.toggle(this._cls('-dropdown-hidden'), !open);
    this._overlay.classList.toggle(this._cls('-dropdown-show'), open);
    buttonOf(this._trigger).setAttribute('aria-expanded', String(open));
    if (open) {
      this._popup.open();
      // Comes after `open`, since `_fitHeight` does nothing while the popup is closed.
      this._fitHeight();
      if (this.options.trigger === 'hover') {
        this._unwatchPointer = whenPointerLeaves(this.rootElement, () => this.setOpen(false));
      }
    } else {
      // Read before the submenu and the popup go, because the focus may not survive their closing.
      const hadFocus = holds(this._overlay, document.activeElement);
      this._release();
      this._popup.close();
      if (!this._popup.returnFocus() && hadFocus) this._focusTrigger();
    }
    // Comes last, so the owner's callback already finds the new state.
    this.options.onOpenChange?.(open);
  }

  override destroy(): void {
    this._release();
    this._popup.destroy();
    super.destroy();
  }

  /**
   * Ends what belongs to an open menu: the watch on the pointer and the submenu, which has a popup
   * of its own.
   */
  private _release(): void {
    this._unwatchPointer?.();
    this._menu.closeChild();
  }

  /**
   * `children` wins over what the container holds. Otherwise the container's elements are moved
   * in, not copied, and bare text in it stays where it is.
   */
  private _renderTrigger(container: HTMLElement): HTMLElement {
    const { trigger, children, disabled } = this.options;
    const element = this._element('div', ['-dropdown-trigger', { '-dropdown-trigger-disabled': disabled }]);
    if (hasContent(children)) renderContent(element, children);
    else if (trigger !== 'contextMenu') element.append(...container.children);
    // A button inside opens the menu by keyboard as it does by mouse; anything else needs help.
    const button = buttonOf(element);
    // With nothing focusable inside, the trigger itself plays the button. While disabled it is out
    // of the Tab order.
    if (button === element) {
      element.tabIndex = disabled ? -1 : 0;
      element.setAttribute('role', 'button');
    }
    button.setAttribute('aria-haspopup', 'menu');
    button.setAttribute('aria-expanded', 'false');
    return element;
  }

  private _bindEvents(container: HTMLElement): void {
    const { trigger } = this.options;
    if (trigger === 'contextMenu') {
      this.listen(container, 'contextmenu', (event) => this._onContextMenu(event));
    } else if (trigger === 'hover') {
      this.listen(this._trigger, 'mouseenter', () => this._openByUser());
    } else {
      this.listen(this._trigger, 'click', () => {
        if (this._popup.isOpen) this.setOpen(false);
        else this._openByUser();
      });
    }
    // Listens on the document, since the focus may be on the body while the menu is open.
    this.listen(document, 'keydown', (event) => this._onKeyDown(event));
  }

  private _openByUser(): void {
    if (!this.options.disabled) this.setOpen(true);
  }

  private _onContextMenu(event: MouseEvent): void {
    // Returns before `preventDefault`, so a disabled widget leaves the browser's own context menu
    // alone.
    if (this.options.disabled) return;
    event.preventDefault();
    this._pointer = { x: event.pageX, y: event.pageY };
    this.setOpen(true);
    // When the menu is already open, `setOpen` does nothing, and this call alone moves it to the
    // new place.
    this._popup.update();
  }

  /**
   * The owner hears of the choice first and of the closing after it.
   */
  private _choose(key: string, domEvent: Event): void {
    this.options.onClick?.({ key, item: findItem(this.options.items ?? [], key), domEvent });
    this.setOpen(false);
  }

  private _onKeyDown(event: KeyboardEvent): void {
    const { activeElement } = document;
    if (!this._popup.isOpen) {
      // Only for a trigger that has the focus itself. A button inside turns Enter and Space into a
      // click, which opens the menu already.
      if (activeElement !== this._trigger || !['Enter', ' ', 'ArrowDown'].includes(event.key)) return;
      event.preventDefault();
      this._openByUser();
      this._menu.focusEntry(0);
    } else if (activeElement === document.body || holds(this.rootElement, activeElement)) {
      // Tab keeps its default action, so the focus moves on as the menu closes.
      if (event.key === 'Tab') this.setOpen(false);
      else if (this._menu.handleKey(event.key)) event.preventDefault();
    }
  }

  private _focusTrigger(): void {
    buttonOf(this._trigger).focus();
  }

  /**
   * "topCenter" gives "top" and "bottomRight" stays as it is. Anything that ends otherwise is
   * aligned left.
   */
  private _side(): Placement {
    const { placement = '' } = this.options;
    const side = placement.startsWith('top') ? 'top' : 'bottom';
    if (placement.endsWith('Center')) return side;
    return placement.endsWith('Right') ? `${side}Right` : `${side}Left`;
  }

  /** The pointer's place moves along when the page scrolls. */
  private _pointerBox(): DOMRect {
    // Turns page into window coordinates: page y 900 with the page scrolled by 300 gives 600. The
    // box has no size, so the menu starts right at the point.
    return new DOMRect(this._pointer.x - window.scrollX, this._pointer.y - window.scrollY, 0, 0);
  }

  /**
   * The old limit goes first, so that the menu is placed and measured at its natural height, and
   * the last update places it again at the new one. With a window 600 high, a menu below its
   * trigger at top 124, scale 1 and no offset, the limit is 600 - 124 - 8 = 468 px.
   */
  private _fitHeight(): void {
    if (!this._popup.isOpen) return;
    this._menu.el.style.maxHeight = '';
    this._popup.update();
    if (this.options.menuMaxHeight == null) return;
    const { top, bottom } = this._overlay.getBoundingClientRect();
    const room = this._side().startsWith('top') ? bottom - SCROLL_MARGIN : window.innerHeight - top - SCROLL_MARGIN;
    // The measured box is in scaled pixels and `maxHeight` is not, hence the division. The list's
    // offset, such as room for an arrow, is not available to it.
    const height = room / this._popup.scale - this._menu.el.offsetTop;
    this._menu.el.style.maxHeight = `${Math.max(height, LEAST_HEIGHT)}px`;
    this._popup.update();
  }
}

/** What has the focus there, and says that it opens a menu. */
const buttonOf = (trigger: HTMLElement) => trigger.querySelector<HTMLElement>(FOCUSABLE) ?? trigger;

/** The first item whose key reads the same, depth first. */
function findItem<Item extends DropdownItem>(items: readonly Item[], key: string): Item | undefined {
  // Looking for "3" in 1, 2 and "more" with 3 inside passes the first two, then "more" itself,
  // then finds it among the children. An item without a key cannot match, but its children are
  // still searched.
  for (const item of items) {
    if (item.key != null && String(item.key) === key) return item;
    const inside = findItem((item.children ?? []) as readonly Item[], key);
    if (inside) return inside;
  }
  return undefined;
}
