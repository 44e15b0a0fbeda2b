/*
 * Shows the chosen nodes of a tree in a box and lets the user change them in a popup panel. The
 * caller's items are read once into nodes, and the choice, the open branches and the search text
 * are kept beside them, the first two as keys, so they outlast a change of data. Drawing the panel
 * flattens the nodes that are to be seen into a list, and the virtual rows ask for elements by
 * their place in it. User input changes the keys, redraws and then calls onChange; values set from
 * code are drawn but not reported.
 */
import '../choice/choice.css';
import './tree-select.css';
import { cls } from '../base/cls';
import { listenText } from '../base/events';
import { applyFieldLook } from '../base/field';
import { type ElementWrapper, h } from '../base/h';
import { CARET_DOWN_OUTLINED_SVG, DOWN_OUTLINED_SVG, icon } from '../base/icons';
import { displayText } from '../base/texts';
import { VirtualRows } from '../base/VirtualRows';
import { PopupField, type PopupFieldOptions } from '../picker/PopupField';
import { TagLine } from '../select/TagLine';
import { type CheckState, checkStates, nodesBelow } from '../tree/checkStates';

type TreeKey = string | number;
type TreeSelectValue = TreeKey | readonly TreeKey[] | null | undefined;

interface FieldNames {
  title: string;
  key: string;
  children: string;
}

export interface TreeSelectOptions<Item extends object = object> extends PopupFieldOptions {
  treeData?: readonly Item[] | null;
  /**
   * Null counts as a given, empty choice and keeps defaultValue out; undefined lets defaultValue
   * in. Read at construction, later changes go through setValue.
   */
  value?: TreeSelectValue;
  defaultValue?: TreeSelectValue;
  placeholder?: string;
  multiple?: boolean;
  /** Every row has a check box, and several nodes can be chosen. A branch takes all that lies below it along. */
  treeCheckable?: boolean;
  /**
   * Applies to later trees as well: setTreeData then opens all branches of the new tree, whatever
   * the user had closed.
   */
  treeDefaultExpandAll?: boolean;
  showSearch?: boolean;
  fieldNames?: FieldNames;
  onChange?: ((value: TreeKey | TreeKey[] | undefined) => void) | null;
  onOpenChange?: ((open: boolean) => void) | null;
}

/** A node of the tree, read once through the field names. */
interface TreeNode {
  /**
   * Keys are compared without conversion, so 1 and '1' are different nodes.
   */
  key: TreeKey;
  title: string;
  /**
   * Zero at the top. It sets the indent, and aria-level is one more.
   */
  depth: number;
  children: TreeNode[];
}

const INDENT = 20;

const childrenOf = ({ children }: TreeNode) => children;

/** Chooses one node of a tree, or several. */
export class LmTreeSelect<Item extends object = object> extends PopupField<
  TreeKey | TreeKey[] | undefined,
  TreeSelectOptions<Item>
> {
  private readonly _value = this._element('div', '-tree-select-selection');
  private readonly _tags = new TagLine<TreeKey>({
    className: this._cls('-tree-select-tags'),
    renderTag: (key) => this._renderTag(key).el,
    renderRest: (count) => h('span', this._cls('-tree-select-tag', '-tree-select-tag-rest')).innerText(`+${count}`).el,
  });
  private readonly _rows: VirtualRows;
  private readonly _empty = this._element('div', '-tree-select-empty');
  private _nodes: TreeNode[] = [];
  /**
   * Where a key occurs twice, the first node in reading order is kept, and labels and tags go by
   * that one.
   */
  private readonly _nodeByKey = new Map<TreeKey, TreeNode>();
  /**
   * Holds keys and not nodes, because the nodes are built anew with each setTreeData.
   */
  private _expanded = new Set<TreeKey>();
  private _searchText = '';
  /**
   * Filled when the panel is drawn with treeCheckable on; without that option it stays empty and a
   * row goes by its own key.
   */
  private _checkStates = new Map<TreeNode, CheckState>();
  /** The nodes in the order of their rows. */
  private _shown: TreeNode[] = [];
  /** The node that the arrow keys point at. */
  private _pointed: TreeNode | null = null;
  /** The chosen keys in the order of choice; at most one where there can't be several. */
  private _keys: ReadonlySet<TreeKey>;

  /**
   * The order counts: the options must be merged before _toKeys and _readTree ask for them, and
   * the row list must exist before it is put into the panel. A getPopupContainer that is missing
   * or gives nothing falls back to the root element.
   */
  constructor(container: Node, options?: TreeSelectOptions<Item>) {
    super(
      { stem: '-tree-select', box: '-selector', panel: '-dropdown', icon: '-arrow' },
      { placeholder: displayText('请选择'), fieldNames: { title: 'title', key: 'key', children: 'children' } },
      { ...options, getPopupContainer: (root) => options?.getPopupContainer?.(root) ?? root } as typeof options,
    );
    const { size, value, defaultValue, treeData, showSearch } = this.options;
    if (size && size !== 'middle') this._addClasses(this.rootElement, this._cls(`-tree-select-${size}`));
    this._keys = this._toKeys(value !== undefined ? value : defaultValue || undefined);
    this._readTree(treeData);
    this._rows = new VirtualRows({
      listClass: this._cls('-tree-select-tree'),
      holderClass: this._cls('-tree-select-rows'),
      // The place is valid as long as _shown is filled before setCount announces its length, as
      // _drawPanel does.
      render: (place) => this._renderRow(this._shown[place]!),
    });
    this._box.append(this._value);
    this._empty.textContent = displayText('暂无数据');
    // The search field is built once and stays outside the rows, so redrawing them while the user
    // types leaves the field and its focus alone.
    if (showSearch) this._panel.append(this._renderSearch());
    this._panel.append(this._rows.el, this._empty);
    this._mount(container, DOWN_OUTLINED_SVG, { gap: 4, flip: 8, clamp: 8, shift: true, minWidth: 0 });
    this._renderSelector();
    if (this._isMultiple) {
      // How many tags fit depends on the width, so a change of size draws them again. A single
      // label needs no such count.
      const observer = new ResizeObserver(() => this._renderSelector());
      observer.observe(this.rootElement);
      this.own(() => observer.disconnect());
    }
  }

  getValue(): TreeKey | TreeKey[] | undefined {
    const keys = [...this._keys];
    return this._isMultiple ? keys : keys[0];
  }

  setValue(value: TreeSelectValue): void {
    this._keys = this._toKeys(value);
    this._refresh();
  }

  /** Replaces the tree. The choice stays unless a new one is given. */
  setTreeData(treeData: readonly Item[] | null | undefined, value?: TreeSelectValue): void {
    // The tree is read before anything is drawn, so labels come from the new nodes. A chosen key
    // that the new tree lacks stays chosen and is shown as the key itself.
    this._readTree(treeData);
    if (value !== undefined) this._keys = this._toKeys(value);
    this._refresh();
  }

  protected _prepare(): void {
    this._pointed = null;
    this._drawPanel();
  }

  protected override _onOpenChange(open: boolean): void {
    // The type is part of the selector because the check boxes of the rows are inputs too.
    const field = this._panel.querySelector<HTMLInputElement>('input[type=text]');
    if (open) {
      field?.focus({ preventScroll: true });
      // Finds the topmost chosen row, not the one chosen first. A choice inside a closed branch
      // has no row, gives -1, and nothing is scrolled.
      const chosen = this._shown.findIndex(({ key }) => this._keys.has(key));
      if (chosen >= 0) this._rows.reveal(chosen);
    } else {
      // Setting the field's value from code fires no input event, so the stored text has to be
      // cleared as well, or the next opening would still be filtered.
      this._searchText = '';
      if (field) field.value = '';
    }
    this.options.onOpenChange?.(open);
  }

  /** To the right a branch opens, to the left it closes. */
  protected override _onPanelKey(event: KeyboardEvent): boolean {
    const isAside = event.key === 'ArrowLeft' || event.key === 'ArrowRight';
    // With no row pointed at, a sideways arrow is left unhandled here and the base class isn't
    // asked. Other keys go to the base class.
    if (!this._pointed || !isAside) return !isAside && super._onPanelKey(event);
    const { key, children } = this._pointed;
    const opens = event.key === 'ArrowRight';
    // Toggles only where the state would change: ArrowRight on an open branch finds true on both
    // sides and does nothing. On a leaf the key is used up without effect.
    if (children.length > 0 && opens !== this._expanded.has(key)) this._toggleExpanded(key);
    return true;
  }

  protected _onClear(): void {
    this._change(new Set());
  }

  private get _isMultiple(): boolean {
    return Boolean(this.options.multiple || this.options.treeCheckable);
  }

  /**
   * Null and undefined give an empty set, while 0 stays a key. Duplicates in an array fall
   * together, and in multiple mode anything but an array gives an empty set.
   */
  private _toKeys(value: TreeSelectValue): Set<TreeKey> {
    if (this._isMultiple) return new Set(Array.isArray(value) ? value : []);
    return new Set(value == null ? [] : [value as TreeKey]);
  }

  private _readTree(treeData: readonly Item[] | null | undefined): void {
    const names = this.options.fieldNames!;
    this._nodeByKey.clear();
    const parents = new Set<TreeKey>();
    const read = (items: readonly Item[], depth: number): TreeNode[] =>
      items.map((item) => {
        const record = item as Record<string, unknown>;
        const key = record[names.key] as TreeKey;
        const title = String(record[names.title] ?? '');
        const node: TreeNode = { key, title, depth, children: [] };
        // Entered before the children are read, so a parent wins over a descendant with the same
        // key.
        if (!this._nodeByKey.has(key)) this._nodeByKey.set(key, node);
        node.children = read((record[names.children] as Item[] | null | undefined) ?? [], depth + 1);
        // Judged by the children that were read, so null or an empty array leaves the node a leaf.
        if (node.children.length > 0) parents.add(key);
        return node;
      });
    this._nodes = read(treeData ?? [], 0);
    if (this.options.treeDefaultExpandAll) this._expanded = parents;
  }

  private _refresh(): void {
    this._renderSelector();
    this._refreshPanel();
  }

  /**
   * The new keys are stored and drawn before onChange runs, so a handler that calls getValue gets
   * the new choice.
   */
  private _change(keys: ReadonlySet<TreeKey>): void {
    this._keys = keys;
    this._refresh();
    this.options.onChange?.(this.getValue());
  }

  /** A branch whose box is checked because all below it are is unchecked like one that was chosen itself. */
  private _toggle(node: TreeNode): void {
    const keys = new Set(this._keys);
    // Decided once, before the loop changes the copy. With '1', 'deep' and 's' chosen, key 1 is
    // not in the set, yet all below Group is, so a click on Group takes keys away.
    const isChosen = keys.has(node.key) || this._checkStates.get(node)?.all;
    // Without check boxes a node stands for itself, and its descendants are not touched.
    for (const { key } of this.options.treeCheckable ? nodesBelow([node], childrenOf) : [node]) {
      if (isChosen) keys.delete(key);
      else keys.add(key);
    }
    this._change(keys);
  }

  private _choose(node: TreeNode): void {
    if (this._isMultiple) {
      this._toggle(node);
      return;
    }
    const { key } = node;
    // Does not go through _change: the panel is about to close, so just the box is drawn. Choosing
    // the node that is already chosen is reported again.
    this._keys = new Set([key]);
    this._renderSelector();
    this._setOpen(false);
    this.options.onChange?.(key);
  }

  private _toggleExpanded(key: TreeKey): void {
    // Set.delete tells whether the key was there, so one call both closes an open branch and finds
    // out that a closed one must be opened.
    if (!this._expanded.delete(key)) this._expanded.add(key);
    this._drawPanel();
  }

  private _labelOf(key: TreeKey): string {
    return this._nodeByKey.get(key)?.title ?? String(key);
  }

  private _renderSelector(): void {
    const keys = [...this._keys];
    const [first] = keys;
    // Compared with undefined because 0 is a possible key. Without a choice the multiple mode
    // takes the other path too and shows the placeholder.
    if (this._isMultiple && first !== undefined) {
      this._value.replaceChildren(this._tags.el);
      this._tags.render(keys, 'responsive');
    } else {
      const [name, text] =
        first === undefined ? ['placeholder', this.options.placeholder] : ['value', this._labelOf(first)];
      this._value.replaceChildren(h('span', this._cls(`-tree-select-${name}`)).innerText(text ?? '').el);
    }
    this._setFilled(first !== undefined);
  }

  private _renderTag(key: TreeKey): ElementWrapper {
    const close = h('span', this._cls('-tree-select-tag-close')).innerText('×');
    close.on('click.stop', () => {
      if (this.options.disabled) return;
      // A key with a node is toggled, so under treeCheckable all below it goes along. A key
      // without one can only be filtered out by itself.
      const node = this._nodeByKey.get(key);
      if (node) this._toggle(node);
      else this._change(new Set([...this._keys].filter((chosen) => chosen !== key)));
    });
    const label = h('span', this._cls('-tree-select-tag-label')).innerText(this._labelOf(key));
    return h('span', this._cls('-tree-select-tag')).attr('title', this._labelOf(key)).children(label, close);
  }

  private _renderSearch(): HTMLElement {
    const field = h('input', this._cls('-tree-select-search-input', '-field-text'));
    field.attr({ type: 'text', placeholder: displayText('搜索') });
    listenText(field.el, (text) => {
      this._searchText = text;
      // The rows are about to change, so neither the pointed node nor the cursor may keep its old
      // position.
      this._pointed = null;
      this._cursor.reset();
      this._drawPanel();
    });
    const box = h('div', this._cls('-tree-select-search')).child(field).el;
    applyFieldLook(box, { size: 'small' });
    return box;
  }

  protected _drawPanel(): void {
    // Null means that there is no search; an empty set means that nothing matches and leaves no
    // rows.
    const found = this._searchText ? this._search(this._searchText.toLowerCase()) : null;
    if (this.options.treeCheckable) {
      // Runs over the whole tree and not over the visible rows, so a closed or filtered branch
      // still shows what is chosen inside it.
      this._checkStates = checkStates(this._nodes, childrenOf, ({ key }) => this._keys.has(key));
    }
    this._shown = [];
    const show = (nodes: readonly TreeNode[]) => {
      for (const node of nodes) {
        // Skipping the node skips all below it. No match is lost, since _search also puts in every
        // node above a match.
        if (found && !found.has(node)) continue;
        this._shown.push(node);
        if (this._expanded.has(node.key)) show(node.children);
      }
    };
    show(this._nodes);
    this._rows.setCount(this._shown.length);
    this._empty.hidden = this._shown.length > 0;
  }

  /** The nodes whose title contains the text, and those above them. */
  private _search(text: string): Set<TreeNode> {
    const found = new Set<TreeNode>();
    const search = (node: TreeNode): boolean => {
      // The map visits all children first. Stopping at the first match, as some() would, leaves
      // later matching siblings out of the set.
      const isAbove = node.children.map(search).includes(true);
      if (isAbove || node.title.toLowerCase().includes(text)) found.add(node);
      return found.has(node);
    };
    for (const node of this._nodes) search(node);
    return found;
  }

  private _renderRow(node: TreeNode): HTMLElement {
    const { key, title, depth, children } = node;
    const isChosen = this._keys.has(key);
    const stem = this._cls('-tree-select');
    const row = h('div', cls(`${stem}-treenode`, { [`${stem}-treenode-selected`]: isChosen }))
      .attr({ role: 'treeitem', 'aria-level': depth + 1, 'aria-selected': isChosen })
      .css('paddingLeft', `${depth * INDENT + 8}px`)
      .on('point', () => {
        this._pointed = node;
      })
      .on('click', () => this._choose(node));
    row.child(this._renderSwitcher(key, children.length > 0));
    if (this.options.treeCheckable) {
      const box = h('input', this._cls('-checkbox')).attr({ type: 'checkbox', tabindex: -1 });
      const { all, some } = this._checkStates.get(node) ?? { all: isChosen, some: false };
      box.el.checked = all;
      // Drawn as half checked just when something below is chosen but not everything.
      box.el.indeterminate = some && !all;
      // The box changes the choice through its change event. If its click reached the row as well,
      // _choose would toggle the node a second time and undo it.
      row.child(box.on('click.stop', () => {}).on('change', () => this._toggle(node)));
    }
    return row.child(h('span', `${stem}-treenode-title`).innerText(title).attr('title', title)).el;
  }

  private _renderSwitcher(key: TreeKey, isParent: boolean): ElementWrapper {
    const stem = this._cls('-tree-select-switcher');
    const switcher = h('span', stem);
    // A leaf's switcher has no handler of its own, so a click on it reaches the row and chooses
    // the node.
    if (!isParent) return switcher.addClass(`${stem}-noop`);
    return switcher
      .addClass(this._expanded.has(key) ? `${stem}-open` : `${stem}-close`)
      .child(icon(CARET_DOWN_OUTLINED_SVG))
      .on('click.stop', () => this._toggleExpanded(key));
  }
}
