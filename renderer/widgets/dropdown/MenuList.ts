/*
 * Draws menu entries as a list and opens the children of an entry as another such list in its own
 * popup. A list has at most one submenu open, so open lists form a chain, and closing one closes
 * those below it. Pointer events are caught on the list element, while keys are handed in by the
 * owner. Submenus share the options of their parent, so a choice at any depth reaches the same
 * `onChoose`. Entries and items are matched by place and must stay in the same order.
 */
import { type Content, replaceContent } from '../base/content';
import { h } from '../base/h';
import { icon, RIGHT_OUTLINED_SVG } from '../base/icons';
import { Popup } from '../base/popup';

export interface DropdownItem {
  key?: string | number;
  label?: Content;
  disabled?: boolean;
  /** The entries of a submenu. */
  children?: readonly DropdownItem[];
}

interface MenuListOptions {
  /** The class names' beginning, "lm-dropdown". */
  prefix: string;
  /** Where submenus hang. */
  container: () => HTMLElement;
  onChoose: (key: string, event: Event) => void;
}

/** What stays free between a menu and the window's edge. */
export const MENU_MARGIN = 4;

/** One list of entries. Entries with children open a list of their own beside them. */
export class MenuList {
  readonly el: HTMLElement;
  private readonly prefix: string;
  private items: readonly DropdownItem[] = [];
  /**
   * The open submenu and the entry it hangs on; null when none is open.
   */
  private child: { entry: HTMLElement; list: MenuList; popup: Popup } | null = null;

  constructor(private readonly options: MenuListOptions) {
    this.prefix = `${options.prefix}-menu`;
    this.el = h('ul', this.prefix)
      .attr('role', 'menu')
      .on('click', (event) => this.onClick(event))
      .on('mouseover', (event) => {
        // Mouseover bubbles, so one listener serves all entries. Reaching another entry also
        // closes the submenu of the one before.
        const entry = this.entryOf(event);
        if (entry) this.openChild(entry);
      }).el;
  }

  render(items: readonly DropdownItem[]): void {
    // Comes first, because the entry that an open submenu hangs on is about to be replaced.
    this.closeChild();
    this.items = items;
    this.el.replaceChildren(...items.map((item) => this.renderEntry(item)));
  }

  closeChild(): void {
    // Deeper submenus go first, while this one still knows them.
    this.child?.list.closeChild();
    this.child?.entry.classList.remove(`${this.prefix}-item-open`);
    this.child?.popup.destroy();
    this.child = null;
  }

  /** Gives the focus to the entry at a place, or to the next one that is not disabled, round the end of the list. */
  focusEntry(place: number, step = 1): void {
    const entries = [...this.el.children] as HTMLElement[];
    for (let tried = 0; tried < entries.length; tried++) {
      // With three entries, place 3 wraps to 0, and -1 means the last, since `at` counts negative
      // places from the end. If all are disabled, the loop runs out and the focus stays.
      const entry = entries.at((place + tried * step) % entries.length)!;
      if (entry.hasAttribute('aria-disabled')) continue;
      entry.focus();
      return;
    }
  }

  /** Moves the focus by a key. Returns whether the key meant something to the list. */
  handleKey(key: string): boolean {
    if (this.child?.list.el.contains(document.activeElement)) {
      if (key !== 'ArrowLeft' || this.child.list.child) return this.child.list.handleKey(key);
      // The focus moves before the submenu closes, or it would be left in a list that is going
      // away.
      this.child.entry.focus();
      this.closeChild();
      return true;
    }
    const entries = [...this.el.children] as HTMLElement[];
    // This is -1 when no entry has the focus. ArrowDown then starts at place 0 and ArrowUp at the
    // last entry.
    const place = entries.indexOf(document.activeElement as HTMLElement);
    const entry = entries[place];
    if (key === 'ArrowDown') this.focusEntry(place + 1);
    else if (key === 'ArrowUp') this.focusEntry(entry ? place - 1 : -1, -1);
    else if (!entry) return false;
    else if (key === 'ArrowRight' || (entry.hasAttribute('aria-haspopup') && (key === 'Enter' || key === ' '))) {
      // Does nothing to a submenu that hovering has already opened. On an entry without one,
      // `child` is null afterwards and the focus stays.
      this.openChild(entry);
      this.child?.list.focusEntry(0);
    } else if (key === 'Enter' || key === ' ') entry.click();
    else return false;
    return true;
  }

  private renderEntry({ key, label, disabled, children }: DropdownItem): HTMLElement {
    const text = h('span', `${this.prefix}-item-label`).attr('title', typeof label === 'string' ? label : null);
    replaceContent(text.el, label);
    // A tabindex of -1 lets scripts focus the entry but keeps it out of the Tab order.
    const entry = h('li', `${this.prefix}-item`).attr({ role: 'menuitem', tabindex: -1, 'data-key': key }).child(text);
    if (disabled) entry.addClass(`${this.prefix}-item-disabled`).attr('aria-disabled', 'true');
    if (children?.length) {
      entry.addClass(`${this.prefix}-item-has-submenu`).attr('aria-haspopup', 'menu');
      entry.child(icon(RIGHT_OUTLINED_SVG, `${this.prefix}-item-arrow`));
    }
    return entry.el;
  }

  private entryOf(event: Event): HTMLElement | null {
    return (event.target as Element).closest<HTMLElement>(`.${this.prefix}-item`);
  }

  private onClick(event: Event): void {
    const entry = this.entryOf(event);
    // Disabled entries and those that lead to a submenu are no choices.
    if (!entry || entry.matches('[aria-disabled], [aria-haspopup]')) return;
    this.options.onChoose(entry.dataset.key ?? '', event);
  }

  private openChild(entry: HTMLElement): void {
    // Mouseover fires again as the pointer moves within an entry, and must not rebuild the open
    // submenu.
    if (this.child?.entry === entry) return;
    this.closeChild();
    if (!entry.matches('[aria-haspopup]:not([aria-disabled])')) return;
    const list = new MenuList(this.options);
    list.render(this.items[[...this.el.children].indexOf(entry)]?.children ?? []);
    const popup = new Popup({
      anchor: entry,
      owner: entry,
      element: h('div', this.options.prefix).child(list.el).el,
      getPopupContainer: this.options.container,
      rules: { placement: 'rightTop', gap: 4, flip: MENU_MARGIN, clamp: MENU_MARGIN },
    });
    entry.classList.add(`${this.prefix}-item-open`);
    this.child = { entry, list, popup };
    popup.open();
  }
}
