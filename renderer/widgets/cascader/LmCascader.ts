/*
 * Lets a reader choose a path through a tree, in lists side by side or by searching all leaves.
 * `_value` is the chosen path and `_activePath` the one being browsed: `_expand` moves only the
 * second, `_change` makes a path the value and reports it, and `_prepare` sets the browsed path
 * back to the value. `_nodesOf` turns either into nodes, from which `_levels` and `_updateDisplay`
 * get lists and labels. `_drawPanel` builds the whole panel, `_expand` only what lies below an
 * item. Both paths are replaced and never altered in place, so they may share one array.
 */
import './cascader.css';
import { cls } from '../base/cls';
import { listenText } from '../base/events';
import { type ElementWrapper, h } from '../base/h';
import { DOWN_OUTLINED_SVG, icon, RIGHT_OUTLINED_SVG } from '../base/icons';
import { displayText } from '../base/texts';
import { VirtualRows } from '../base/VirtualRows';
import { PopupField, type PopupFieldOptions } from '../picker/PopupField';

interface FieldNames {
  label: string;
  value: string;
  children: string;
}

export interface CascaderOptions<Item extends object = object> extends PopupFieldOptions {
  options?: readonly Item[];
  /** The values from the root down. */
  value?: readonly unknown[] | null;
  defaultValue?: readonly unknown[] | null;
  placeholder?: string;
  showSearch?: boolean;
  expandTrigger?: 'click' | 'hover';
  /** A branch can be chosen too. */
  changeOnSelect?: boolean;
  fieldNames?: Partial<FieldNames>;
  /**
   * The nodes end at the first value that the options lack, so there may be fewer of them than
   * labels.
   */
  displayRender?: ((labels: string[], selectedOptions: Item[]) => string) | null;
  onChange?: ((valuePath: unknown[], selectedOptions: Item[]) => void) | null;
  onDropdownVisibleChange?: ((open: boolean) => void) | null;
}

interface FoundPath {
  labels: string[];
  values: unknown[];
  isDisabled: boolean;
}

const SEPARATOR = ' / ';

/** Chooses a path through a tree, level by level. */
export class LmCascader<Item extends object = object> extends PopupField<unknown[], CascaderOptions<Item>> {
  private readonly _search: HTMLInputElement | null;
  private readonly _selection = this._element('span', '-cascader-selection-item');
  private readonly _placeholder = this._element('span', '-cascader-selection-placeholder');
  private readonly _fieldNames: FieldNames;
  private _value: readonly unknown[];
  /** The values of the levels that the panel shows. */
  private _activePath: readonly unknown[] = [];
  /** One list for each of these levels. */
  private _menus: VirtualRows[] = [];

  constructor(container: Node, options?: CascaderOptions<Item>) {
    super(
      { stem: '-cascader', box: '-selector', panel: '-dropdown', icon: '-arrow' },
      { options: [], placeholder: displayText('请选择'), allowClear: true, expandTrigger: 'click' },
      options,
    );
    const { value, defaultValue, placeholder, showSearch, fieldNames } = this.options;
    this._fieldNames = { label: 'label', value: 'value', children: 'children', ...fieldNames };
    // A copy, so that an owner who changes his array later does not change the choice unseen.
    this._value = [...(value ?? defaultValue ?? [])];
    this._search = showSearch ? this._renderSearch() : null;
    if (this._search) this._box.append(this._search);
    this._placeholder.textContent = placeholder ?? '';
    this._box.append(this._selection, this._placeholder);
    const search = this._search ? [this._search] : [];
    this._mount(container, DOWN_OUTLINED_SVG, { gap: 4, flip: 4, clamp: 4, shift: true, minWidth: 0 }, search);
    this._updateDisplay();
  }

  getValue(): unknown[] {
    return [...this._value];
  }

  setValue(valuePath: readonly unknown[] | null | undefined): void {
    const path = valuePath ?? [];
    // Who goes through the menus goes on doing so when the owner repeats itself.
    if (path.length === this._value.length && path.every((value, level) => value === this._value[level])) return;
    this._value = [...path];
    this._activePath = this._value;
    this._updateDisplay();
    this._refreshPanel();
  }

  /**
   * The value stays even if the new tree lacks it: `_updateDisplay` then shows the raw values, and
   * `_levels` stops where the browsed path breaks off.
   */
  setOptions(options: readonly Item[]): void {
    this.options.options = options;
    this._updateDisplay();
    this._refreshPanel();
  }

  protected _prepare(): void {
    this._activePath = this._value;
    this._drawPanel();
  }

  protected override _onOpenChange(open: boolean): void {
    if (this._search) {
      // Emptied on opening and on closing. Setting it from a script fires no `input` event, hence
      // the display is renewed by hand.
      this._search.value = '';
      if (open) this._search.focus();
      this._updateDisplay();
    }
    this._levels().forEach((nodes, depth) => {
      const active = nodes.findIndex((node) => this._valueOf(node) === this._activePath[depth]);
      if (active >= 0) this._menus[depth]?.reveal(active);
    });
    this.options.onDropdownVisibleChange?.(open);
  }

  /**
   * While open, a click into the search text is meant for the caret and does not reach the base
   * class.
   */
  protected override _onBoxClick(event: MouseEvent): void {
    if (!(this._isOpen && event.target === this._search)) super._onBoxClick(event);
  }

  /** In a search text, left and right go through the text. */
  protected override _onPanelKey(event: KeyboardEvent): boolean {
    const isInText = this._search?.value && (event.key === 'ArrowLeft' || event.key === 'ArrowRight');
    return !isInText && super._onPanelKey(event);
  }

  protected _onClear(): void {
    this._activePath = [];
    this._refreshPanel();
    this._change([]);
  }

  private _labelOf(node: Item): string {
    return String((node as Record<string, unknown>)[this._fieldNames.label] ?? '');
  }

  private _valueOf(node: Item): unknown {
    return (node as Record<string, unknown>)[this._fieldNames.value];
  }

  /**
   * Missing, null and empty children come to the same, so a branch without children counts as a
   * leaf.
   */
  private _childrenOf(node: Item): readonly Item[] {
    return ((node as Record<string, unknown>)[this._fieldNames.children] as Item[] | null | undefined) ?? [];
  }

  /** The nodes along a path, up to the first value that isn't there. */
  private _nodesOf(path: readonly unknown[]): Item[] {
    const nodes: Item[] = [];
    let level = this.options.options ?? [];
    for (const value of path) {
      // Compared with `===`: the value '2' does not find a node with 2.
      const node = level.find((entry) => this._valueOf(entry) === value);
      if (!node) break;
      nodes.push(node);
      level = this._childrenOf(node);
    }
    return nodes;
  }

  /**
   * The owner is told last, when value, display and popup are already settled: he can read
   * `getValue`, and a `setValue` with the same path returns at once. He gets a copy.
   */
  private _change(value: readonly unknown[], closes = false): void {
    this._value = value;
    this._updateDisplay();
    if (closes) this._setOpen(false);
    this.options.onChange?.([...value], this._nodesOf(value));
  }

  private _updateDisplay(): void {
    const nodes = this._nodesOf(this._value);
    // With East known and `gone` not, the path `['east', 'gone']` reads `East / gone`.
    const labels = this._value.map((value, level) => (nodes[level] ? this._labelOf(nodes[level]) : String(value)));
    const text = labels.length > 0 ? (this.options.displayRender?.(labels, nodes) ?? labels.join(SEPARATOR)) : '';
    const isSearching = Boolean(this._search?.value);
    this._selection.textContent = text;
    this._selection.title = text;
    this._selection.hidden = !text || isSearching;
    this._placeholder.hidden = Boolean(text) || isSearching;
    this._setFilled(Boolean(text));
  }

  private _renderSearch(): HTMLInputElement {
    const search = this._element('input', '-cascader-search-input');
    search.type = 'text';
    search.autocomplete = 'off';
    this.listen(search, 'input', () => this._updateDisplay());
    this.own(
      listenText(search, (text) => {
        this._setOpen(true);
        // `_onOpenChange` empties the field on opening, so the typed text is put back before the
        // display and the panel read it.
        search.value = text;
        this._updateDisplay();
        this._drawPanel();
      }),
    );
    return search;
  }

  protected _drawPanel(): void {
    const keyword = this._search?.value.toLowerCase();
    if (keyword) {
      this._panel.replaceChildren(this._renderSearchResults(this._searchOptions(keyword)));
      return;
    }
    // Read while the old lists are still in the page, and written back when the new ones are: an
    // element outside it has no scroll position.
    const places = this._menus.map(({ el }) => el.scrollTop);
    this._menus = this._levels().map((nodes, depth) => this._renderMenu(nodes, depth));
    this._panel.replaceChildren(h('div', this._cls('-cascader-menus')).children(...this._menus.map(({ el }) => el)).el);
    // A reader who is looking through them stays where he is.
    this._menus.forEach(({ el }, depth) => {
      el.scrollTop = places[depth] ?? 0;
    });
  }

  /** The nodes of the root, and of each level that is open. */
  private _levels(): (readonly Item[])[] {
    const below = this._nodesOf(this._activePath).map((node) => this._childrenOf(node));
    // Only the last list can be empty, below a leaf or in an empty tree, so dropping it leaves
    // each list's place equal to its depth.
    return [this.options.options ?? [], ...below].filter((nodes) => nodes.length > 0);
  }

  private _renderMenu(nodes: readonly Item[], depth: number): VirtualRows {
    const menu = new VirtualRows({
      listClass: this._cls('-cascader-menu'),
      holderClass: '',
      // Active and disabled are looked up when a row is drawn, so a row drawn after `_expand`
      // follows the path of that moment.
      render: (place) => this._renderItem(nodes[place]!, depth).el,
    });
    menu.setCount(nodes.length);
    return menu;
  }

  private _renderItem(node: Item, depth: number): ElementWrapper {
    const value = this._valueOf(node);
    const isBranch = this._childrenOf(node).length > 0;
    const isDisabled = isDisabledNode(node);
    const isActive = this._activePath[depth] === value;
    const item = this._item(this._labelOf(node), { '-active': isActive, '-disabled': isDisabled });
    if (isActive && depth === this._activePath.length - 1) item.attr('aria-selected', true);
    if (isBranch) item.child(icon(RIGHT_OUTLINED_SVG, this._cls('-cascader-menu-item-expand')));
    // No listeners at all: a disabled branch cannot be opened either, which keeps all below it out
    // of reach in the lists.
    if (isDisabled) return item;
    if (isBranch) {
      item.on('point', () => this._expand(depth, node, item.el));
      if (this.options.expandTrigger === 'hover') item.on('mouseenter', () => this._expand(depth, node, item.el));
    }
    return item.on('click.stop', () => this._onSelectItem(depth, node, item.el));
  }

  /**
   * Makes a row for the lists, the search results and the note that nothing was found. The keys of
   * `states` are endings of the class name: a true `-active` adds the stem with `-active`.
   */
  private _item(label: string, states: Record<string, unknown>): ElementWrapper {
    const stem = this._cls('-cascader-menu-item');
    const names = Object.keys(states).filter((name) => states[name]);
    const text = h('span', `${stem}-label`).innerText(label).attr('title', label);
    return h(
      'div',
      cls(
        stem,
        names.map((name) => stem + name),
      ),
    )
      .attr({
        role: 'option',
        'aria-selected': false,
        'aria-disabled': states['-disabled'] || states['-empty'] ? true : null,
      })
      .child(text);
  }

  /** Shows the next level. The menus before it stay where they were scrolled to. */
  private _expand(depth: number, node: Item, item: HTMLElement): void {
    // On `['east', 'zj', 'hz']`, Shanghai at depth 1 gives `['east', 'sh']`.
    this._activePath = [...this._activePath.slice(0, depth), this._valueOf(node)];
    for (const sibling of item.parentElement!.children) {
      sibling.classList.toggle(this._cls('-cascader-menu-item-active'), sibling === item);
    }
    // What hung below the former item goes, from `_menus` as from the page, so that the next list
    // takes place `depth + 1`.
    for (const { el } of this._menus.splice(depth + 1)) el.remove();
    const children = this._childrenOf(node);
    if (children.length === 0) return;
    const next = this._renderMenu(children, depth + 1);
    this._menus[depth]!.el.after(next.el);
    this._menus.push(next);
    // In a narrow window the levels don't stand side by side.
    next.el.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }

  /**
   * `_expand` has to come first, as it sets the `_activePath` that becomes the value. A leaf is
   * reported and closes the popup; a branch is reported only with `changeOnSelect`, and the popup
   * stays open for going deeper.
   */
  private _onSelectItem(depth: number, node: Item, item: HTMLElement): void {
    const isBranch = this._childrenOf(node).length > 0;
    this._expand(depth, node, item);
    if (!isBranch || this.options.changeOnSelect) this._change(this._activePath, !isBranch);
  }

  /** The paths to all leaves that have the keyword in one of their labels. */
  private _searchOptions(keyword: string): FoundPath[] {
    const found: FoundPath[] = [];
    // Goes depth first, so results stand in the order of the tree. The keyword comes in lower case
    // from `_drawPanel`; `zhej` finds Hangzhou through its parent Zhejiang. Branches are no
    // results themselves, even with `changeOnSelect`.
    const walk = (nodes: readonly Item[], above: FoundPath) => {
      for (const node of nodes) {
        const path = {
          labels: [...above.labels, this._labelOf(node)],
          values: [...above.values, this._valueOf(node)],
          isDisabled: above.isDisabled || isDisabledNode(node),
        };
        const children = this._childrenOf(node);
        if (children.length > 0) walk(children, path);
        else if (path.labels.some((label) => label.toLowerCase().includes(keyword))) found.push(path);
      }
    };
    walk(this.options.options ?? [], { labels: [], values: [], isDisabled: false });
    return found;
  }

  private _renderSearchResults(results: readonly FoundPath[]): HTMLElement {
    const menus = h('div', this._cls('-cascader-menus'));
    const names = { listClass: this._cls('-cascader-menu', '-cascader-menu-search'), holderClass: '' };
    if (results.length === 0) {
      return menus.child(h('div', names.listClass).child(this._item(displayText('无匹配结果'), { '-empty': true }))).el;
    }
    const rows = new VirtualRows({ ...names, render: (place) => this._renderResult(results[place]!) });
    rows.setCount(results.length);
    return menus.child(rows.el).el;
  }

  private _renderResult({ labels, values, isDisabled }: FoundPath): HTMLElement {
    const item = this._item(labels.join(SEPARATOR), { '-disabled': isDisabled });
    // A result is a leaf, so choosing it closes the popup. `_activePath` is left alone here and
    // follows in `_prepare`.
    return isDisabled ? item.el : item.on('click.stop', () => this._change(values, true)).el;
  }
}

/**
 * Read under this fixed name, whatever `fieldNames` says.
 */
const isDisabledNode = (node: object) => Boolean((node as { disabled?: unknown }).disabled);
