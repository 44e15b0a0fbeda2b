/*
 * Shows a bar of tabs with one pane for each, and switches between them by click, key or method
 * call. The active key is the state that decides everything: whatever changes it calls _update(),
 * which marks the tabs, makes or removes panes and ends with _markActive() for scrolling and ink
 * bar. Clicks and keys are heard on the bar as a whole, and Enter or Space becomes a click, so a
 * switch by the user takes one path. Adding and removing are only requested through onEdit; the
 * owner answers with setItems().
 */
import './tabs.css';
import type { ClassValue } from '../base/cls';
import { type Content, hasContent, renderContent } from '../base/content';
import { scrollSideways } from '../base/events';
import { CLOSE_OUTLINED_SVG, drawing, icon, PLUS_OUTLINED_SVG } from '../base/icons';
import { KitWidget } from '../base/KitWidget';
import { revealWithin } from '../base/revealWithin';
import { keepMarked } from '../base/slide';
import { applyElementStyles, type StyleRecord } from '../base/styles';

export interface TabItem {
  key: string;
  label?: Content;
  children?: Content;
  icon?: Content;
  disabled?: boolean;
  /** False leaves the remove button of an editable card out. */
  closable?: boolean;
  /** The pane exists also while the tab is inactive and the others are destroyed. */
  forceRender?: boolean;
}

export interface TabsOptions {
  activeKey?: string | null;
  defaultActiveKey?: string | null;
  type?: 'line' | 'card' | 'editable-card';
  tabPosition?: 'top' | 'bottom' | 'left' | 'right';
  size?: 'small' | 'middle' | 'large';
  centered?: boolean;
  /** Only the active pane is in the page. */
  destroyInactiveTabPane?: boolean;
  items?: readonly TabItem[];
  onChange?: ((activeKey: string) => void) | null;
  onTabClick?: ((key: string, event: MouseEvent) => void) | null;
  /** The owner adds or removes the tab. The key is empty for "add". */
  onEdit?: ((key: string, action: 'add' | 'remove') => void) | null;
  tabBarExtraContent?: Content;
  tabBarGutter?: number | null;
  className?: ClassValue;
  style?: StyleRecord | null;
}

export class LmTabs extends KitWidget<TabsOptions> {
  private _activeKey = '';
  private _list!: HTMLElement;
  private _content!: HTMLElement;
  /**
   * Exists for the type "line" and is null for cards.
   */
  private _inkBar: HTMLElement | null = null;

  constructor(container: Node, options?: TabsOptions) {
    super({ type: 'line', tabPosition: 'top', size: 'middle', items: [] }, options);
    const { activeKey, defaultActiveKey, items } = this.options;
    // An empty string counts as not given here, so the search goes on to the first item.
    this._activeKey = activeKey || defaultActiveKey || items?.[0]?.key || '';
    this._render();
    container.appendChild(this.rootElement);
    // _render() has marked the active tab before the root was in the page, where all offsets are
    // 0. So the marking is handed to keepMarked() once the root is attached.
    this.own(keepMarked(this._list, () => this._markActive()));
  }

  getActiveKey(): string {
    return this._activeKey;
  }

  setActiveKey(key: string): void {
    // Neither callback is called. The key is not compared with the items: with an unknown one no
    // tab is active and the ink bar gets no width.
    this._activeKey = key;
    this._update();
  }

  /** Replaces the tabs, for instance after an add or remove request. An active tab that is gone gives way to the first. */
  setItems(items: readonly TabItem[], activeKey = this._activeKey): void {
    this.options.items = items;
    this._activeKey = items.some(({ key }) => key === activeKey) ? activeKey : (items[0]?.key ?? '');
    this._renderTabs();
    // _update() keeps panes whose key it finds, so without this the new items would show the old
    // contents.
    this._content.replaceChildren();
    this._update();
  }

  private get _isVertical(): boolean {
    return this.options.tabPosition === 'left' || this.options.tabPosition === 'right';
  }

  private get _isEditable(): boolean {
    return this.options.type === 'editable-card';
  }

  private _render(): void {
    const { type, tabPosition, size, centered, className, style, tabBarExtraContent } = this.options;
    this._root = this._element(
      'div',
      [
        '-tabs',
        `-tabs-${tabPosition}`,
        `-tabs-${this._isEditable ? 'card' : type}`,
        {
          '-tabs-small': size === 'small',
          '-tabs-large': size === 'large',
          '-tabs-centered': centered,
          '-tabs-editable': this._isEditable,
          '-tabs-vertical': this._isVertical,
        },
      ],
      className,
    );
    applyElementStyles(this._root, style);

    const bar = this._element('div', '-tabs-nav');
    bar.setAttribute('role', 'tablist');
    if (this._isVertical) bar.setAttribute('aria-orientation', 'vertical');
    const wrap = this._element('div', '-tabs-nav-wrap');
    this._list = this._element('div', '-tabs-nav-list');
    // Must be made before _renderTabs(), which puts it into the list.
    if (type === 'line') this._inkBar = this._element('div', '-tabs-ink-bar');
    this._renderTabs();
    wrap.append(this._list);
    bar.append(wrap);
    if (this._isEditable) bar.append(this._renderAddButton());
    if (hasContent(tabBarExtraContent)) {
      const extra = this._element('div', '-tabs-extra-content');
      renderContent(extra, tabBarExtraContent);
      bar.append(extra);
    }
    // Bound to the bar and not to the tabs, so setItems() can replace the tabs without binding
    // anything again.
    this.listen(bar, 'click', (event) => this._onBarClick(event));
    this.listen(bar, 'keydown', (event) => this._onKeyDown(event));
    if (!this._isVertical) this.listen(wrap, 'wheel', scrollSideways);

    this._content = this._element('div', '-tabs-content');
    this._root.append(bar, this._content);
    // Needs both the list and the content element, so it comes last.
    this._update();
  }

  private _renderTabs(): void {
    const { items = [], tabBarGutter } = this.options;
    this._list.replaceChildren(...items.map((item) => this._renderTab(item)));
    // Compared with null so that a gutter of 0 is applied too.
    if (tabBarGutter != null) {
      // The first tab is left out, so n tabs get n - 1 gaps. The ink bar is not in the list yet
      // and gets no margin.
      for (const tab of [...this._list.children].slice(1) as HTMLElement[]) {
        tab.style[this._isVertical ? 'marginTop' : 'marginInlineStart'] = `${tabBarGutter}px`;
      }
    }
    // replaceChildren() has taken the bar out, so it is put back behind the tabs.
    if (this._inkBar) this._list.append(this._inkBar);
  }

  private _renderTab(item: TabItem): HTMLElement {
    const tab = this._element('div', ['-tabs-tab', { '-tabs-tab-disabled': item.disabled }]);
    tab.setAttribute('role', 'tab');
    tab.setAttribute('aria-disabled', String(Boolean(item.disabled)));
    // The link between tab, pane and active key: click handling and _update() read it from the
    // element.
    tab.dataset.key = item.key;
    const button = this._element('div', '-tabs-tab-btn');
    if (hasContent(item.icon)) {
      const holder = this._element('span', '-tabs-tab-icon');
      // A string is first tried as the name of a drawing. If there is none, the string itself is
      // the content.
      renderContent(holder, (typeof item.icon === 'string' && drawing(item.icon)) || item.icon);
      button.append(holder);
    }
    renderContent(button, item.label);
    tab.append(button);
    // A tab without `closable` can be removed; an explicit false is needed to prevent it.
    if (this._isEditable && item.closable !== false) {
      const remove = this._element('button', '-tabs-tab-remove');
      remove.type = 'button';
      // Not a stop for the Tab key. The keyboard reaches it with Delete on the focused tab.
      remove.tabIndex = -1;
      remove.setAttribute('aria-label', 'Remove');
      remove.dataset.key = item.key;
      remove.append(icon(CLOSE_OUTLINED_SVG));
      tab.append(remove);
    }
    return tab;
  }

  private _renderAddButton(): HTMLElement {
    const button = this._element('button', '-tabs-nav-add');
    button.type = 'button';
    button.setAttribute('aria-label', 'Add tab');
    button.append(icon(PLUS_OUTLINED_SVG));
    return button;
  }

  /** Brings tabs and panes up to date with the active key. Existing panes are kept. */
  private _update(): void {
    const { items = [], destroyInactiveTabPane } = this.options;
    for (const tab of this._list.querySelectorAll<HTMLElement>('[role=tab]')) {
      const active = tab.dataset.key === this._activeKey;
      tab.classList.toggle(this._cls('-tabs-tab-active'), active);
      tab.setAttribute('aria-selected', String(active));
      // The active tab is the one stop for the Tab key, and the arrow keys reach the others. A
      // disabled tab gets no tabIndex and so takes no focus.
      if (tab.getAttribute('aria-disabled') !== 'true') tab.tabIndex = active ? 0 : -1;
    }

    const shown = new Map([...this._content.children].map((pane) => [(pane as HTMLElement).dataset.key, pane]));
    const panes: Element[] = [];
    for (const item of items) {
      const active = item.key === this._activeKey;
      // By default no pane is left out, and the inactive ones are merely hidden.
      if (destroyInactiveTabPane && !active && !item.forceRender) continue;
      // An existing pane is used again, so what the user has typed or opened in it survives the
      // switch.
      const pane = shown.get(item.key) ?? this._renderPane(item);
      pane.classList.toggle(this._cls('-tabs-tabpane-active'), active);
      pane.classList.toggle(this._cls('-tabs-tabpane-hidden'), !active);
      if (active) pane.removeAttribute('aria-hidden');
      else pane.setAttribute('aria-hidden', 'true');
      panes.push(pane);
    }
    // Goes before the sorting, so that panes on their way out do not shift the places compared
    // below.
    for (const pane of shown.values()) if (!panes.includes(pane)) pane.remove();
    panes.forEach((pane, index) => {
      // A pane already in its place is not touched, since inserting it again could lose its focus
      // or scroll position. With "d" left and "b" new, "b" goes in before "d" and "d" stays put.
      if (this._content.children[index] !== pane)
        this._content.insertBefore(pane, this._content.children[index] ?? null);
    });
    this._markActive();
  }

  private _renderPane({ key, children }: TabItem): HTMLElement {
    const pane = this._element('div', '-tabs-tabpane');
    pane.setAttribute('role', 'tabpanel');
    pane.dataset.key = key;
    renderContent(pane, children);
    return pane;
  }

  /** Brings the active tab into view and the ink bar to it, in the measures of the layout, which no scaling changes. */
  private _markActive(): void {
    const tab = this._tab(this._activeKey);
    if (tab) revealWithin(this._list.parentElement!, tab);
    if (!this._inkBar) return;
    const { style } = this._inkBar;
    if (!tab) {
      // Hides the bar when no tab has the active key, for instance with an empty list.
      style.width = '0';
    } else if (this._isVertical) {
      // The width is cleared because the case above may have set it to 0, which would keep a
      // vertical bar hidden.
      Object.assign(style, { width: '', top: `${tab.offsetTop}px`, height: `${tab.offsetHeight}px` });
    } else {
      Object.assign(style, { left: `${tab.offsetLeft}px`, width: `${tab.offsetWidth}px` });
    }
  }

  private _tab(key: string): HTMLElement | undefined {
    // Compares the keys as strings instead of building a selector, so a key may contain quotes or
    // brackets.
    return [...this._list.querySelectorAll<HTMLElement>('[role=tab]')].find((tab) => tab.dataset.key === key);
  }

  private _onBarClick(event: MouseEvent): void {
    const target = event.target as Element;
    if (target.closest(`.${this._cls('-tabs-nav-add')}`)) {
      this.options.onEdit?.('', 'add');
      return;
    }
    // Asked before the tab, because the button lies inside it and the click would otherwise switch
    // to the tab that is to be removed.
    const remove = target.closest<HTMLElement>(`.${this._cls('-tabs-tab-remove')}`);
    if (remove) {
      event.stopPropagation();
      if (remove.dataset.key) this.options.onEdit?.(remove.dataset.key, 'remove');
      return;
    }
    const tab = target.closest<HTMLElement>('[role=tab]');
    const key = tab?.dataset.key;
    // The extra content of the bar may hold tabs of its own, so the tab found must belong to this
    // list.
    if (!key || !this._list.contains(tab) || tab.getAttribute('aria-disabled') === 'true') return;
    this.options.onTabClick?.(key, event);
    // A click on the active tab has been reported as a click and changes nothing further.
    if (key === this._activeKey) return;
    // Set before onChange, so that getActiveKey() gives the new key inside the callback.
    this.setActiveKey(key);
    this.options.onChange?.(key);
  }

  private _onKeyDown(event: KeyboardEvent): void {
    // Disabled tabs are missing from this list, so each step below passes over them.
    const tabs = [...this._list.querySelectorAll<HTMLElement>('[role=tab][aria-disabled=false]')];
    const place = tabs.indexOf(event.target as HTMLElement);
    // A key pressed on the add button or within the extra content is not meant for the tabs and
    // keeps its usual effect.
    if (place < 0) return;
    const [back, forward] = this._isVertical ? ['ArrowUp', 'ArrowDown'] : ['ArrowLeft', 'ArrowRight'];
    // Both directions run in a circle: from place 0, at(-1) is the last tab, and from the last of
    // three, (2 + 1) % 3 is the first. The arrows move the focus and leave the active tab as it
    // is.
    if (event.key === back) tabs.at(place - 1)!.focus();
    else if (event.key === forward) tabs[(place + 1) % tabs.length]!.focus();
    else if (event.key === 'Home') tabs[0]!.focus();
    else if (event.key === 'End') tabs.at(-1)!.focus();
    else if (event.key === 'Enter' || event.key === ' ') tabs[place]!.click();
    else if (event.key === 'Delete') tabs[place]!.querySelector<HTMLElement>('button')?.click();
    else return;
    // Reached for the handled keys alone, so that arrows, Home, End and Space do not scroll the
    // page as well.
    event.preventDefault();
  }
}
