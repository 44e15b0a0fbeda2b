/*
 * Builds its panels once in the constructor and afterwards only switches a class and
 * `aria-expanded` on them. `_openKeys` records what is open, and `_update` brings the panels in
 * line with it. A click, Enter or Space on a header goes through `_toggle`, which changes the keys
 * by `setActiveKey` and then reports them. A call of `setActiveKey` from outside changes the
 * panels without a report.
 */
import './collapse.css';
import type { ClassValue } from '../base/cls';
import { type Content, renderContent } from '../base/content';
import { icon, RIGHT_OUTLINED_SVG } from '../base/icons';
import { KitWidget } from '../base/KitWidget';
import { applyElementStyles, type StyleRecord } from '../base/styles';

export interface CollapseItem {
  key: string;
  label?: Content;
  children?: Content;
  disabled?: boolean;
}

type Keys = string | readonly string[] | null;

export interface CollapseOptions {
  items?: readonly CollapseItem[];
  activeKey?: Keys;
  defaultActiveKey?: Keys;
  /** At most one panel is open. */
  accordion?: boolean;
  bordered?: boolean;
  ghost?: boolean;
  size?: 'small' | 'middle';
  expandIconPosition?: 'start' | 'end';
  className?: ClassValue;
  style?: StyleRecord;
  onChange?: ((openKeys: string[]) => void) | null;
}

/**
 * One string is one key, and null or undefined gives an empty list. Keys become strings because
 * the panels hold theirs as strings and are compared strictly.
 */
const toKeys = (keys: Keys | undefined): string[] =>
  typeof keys === 'string' ? [keys] : (keys ?? []).map((key) => String(key));

/** Sections of which each can be opened and closed by its header. */
export class LmCollapse extends KitWidget<CollapseOptions> {
  private readonly _panels: { key: string; element: HTMLElement; header: HTMLElement }[];
  /**
   * May hold keys that no panel has. They open nothing but are still passed to `onChange`.
   */
  private _openKeys: string[];

  constructor(container: Node, options?: CollapseOptions) {
    super({ bordered: true, expandIconPosition: 'start' }, options);
    const { items, activeKey, defaultActiveKey, accordion, bordered, ghost, size } = this.options;
    const modifiers = {
      '-collapse-borderless': !bordered,
      '-collapse-ghost': ghost,
      '-collapse-small': size === 'small',
      '-collapse-icon-end': this.options.expandIconPosition === 'end',
    };
    // Needed before the panels, which `_renderPanel` appends to the root.
    this._root = this._element('div', ['-collapse', modifiers], this.options.className);
    applyElementStyles(this._root, this.options.style);
    this._panels = (items ?? []).map((item) => this._renderPanel(item));
    const openKeys = toKeys(activeKey ?? defaultActiveKey);
    // Of several starting keys an accordion keeps the first: ['a', 'b'] becomes ['a'].
    this._openKeys = accordion ? openKeys.slice(0, 1) : openKeys;
    this._update();
    container.appendChild(this._root);
  }

  /** Opens the panel of one key beside those that are open, or exactly the panels of a list. */
  setActiveKey(keys: string | readonly string[]): void {
    // A copy, so that later changes to the caller's array do not reach the state.
    if (typeof keys !== 'string') this._openKeys = [...keys];
    else if (!this._openKeys.includes(keys))
      this._openKeys = this.options.accordion ? [keys] : [...this._openKeys, keys];
    this._update();
  }

  private _renderPanel({ key, label, children, disabled }: CollapseItem) {
    const element = this._element('div', ['-collapse-item', { '-collapse-item-disabled': disabled }]);
    const header = this._element('div', '-collapse-header');
    header.setAttribute('role', 'button');
    // A disabled header is out of the tab order and gets no listeners below, yet its panel can
    // still be opened through the keys.
    header.tabIndex = disabled ? -1 : 0;
    if (disabled) header.setAttribute('aria-disabled', 'true');
    const text = this._element('span', '-collapse-header-text');
    renderContent(text, label);
    header.append(icon(RIGHT_OUTLINED_SVG, this._cls('-collapse-expand-icon')), text);

    const content = this._element('div', '-collapse-content');
    const box = this._element('div', '-collapse-content-box');
    renderContent(box, children);
    content.append(box);
    element.append(header, content);
    this.rootElement.append(element);

    if (!disabled) {
      this.listen(header, 'click', () => this._toggle(String(key)));
      this.listen(header, 'keydown', (event) => {
        // Keys pressed in a control within the label bubble up to here and must not toggle the
        // panel.
        if (event.target !== header || (event.key !== 'Enter' && event.key !== ' ')) return;
        // Space would otherwise scroll the page.
        event.preventDefault();
        this._toggle(String(key));
      });
    }
    return { key: String(key), element, header };
  }

  private _toggle(key: string): void {
    // Closing passes a list, which replaces the open keys; opening passes one string, which is
    // added to them. With 'a' and 'b' open, closing 'a' leaves ['b'], and opening 'c' gives all
    // three, or just ['c'] in an accordion.
    if (this._openKeys.includes(key)) this.setActiveKey(this._openKeys.filter((open) => open !== key));
    else this.setActiveKey(key);
    // Reported after the panels have changed, and as a copy that the receiver may alter.
    this.options.onChange?.([...this._openKeys]);
  }

  private _update(): void {
    for (const { key, element, header } of this._panels) {
      const open = this._openKeys.includes(key);
      element.classList.toggle(this._cls('-collapse-item-active'), open);
      header.setAttribute('aria-expanded', String(open));
    }
  }
}
