/*
 * Draws nested items as a flat list of rows and keeps the expanded, checked and selected keys in
 * three sets. A click or key press is traced to its row, changes a set, redraws and then calls the
 * matching callback with the keys; the setters redraw without a callback. A redraw collects the
 * visible rows afresh, works out the check states and hands the row count to the virtual list,
 * which asks for elements by place. Scroll position and focus are carried over, since the elements
 * are replaced.
 */
import './tree.css';
import type { ClassValue } from '../base/cls';
import { type Content, renderContent } from '../base/content';
import { CARET_DOWN_OUTLINED_SVG, FILE_OUTLINED_SVG, FOLDER_OUTLINED_SVG, icon } from '../base/icons';
import { KitWidget } from '../base/KitWidget';
import { applyElementStyles, type StyleRecord } from '../base/styles';
import { MOST_DRAWN_ROWS, VirtualRows } from '../base/VirtualRows';
import { type CheckState, checkStates, nodesBelow } from './checkStates';

export type TreeKey = string | number;

interface FieldNames {
  title: string;
  key: string;
  children: string;
}

export interface TreeOptions<Item extends object> {
  treeData?: readonly Item[];
  defaultExpandAll?: boolean;
  /**
   * A starting point that defaultExpandAll adds to.
   */
  defaultExpandedKeys?: readonly TreeKey[];
  checkable?: boolean;
  selectable?: boolean;
  checkedKeys?: readonly TreeKey[];
  selectedKeys?: readonly TreeKey[];
  showLine?: boolean;
  showIcon?: boolean;
  /** Titles are as wide as the tree. */
  blockNode?: boolean;
  expandOnClickNode?: boolean;
  /**
   * Clicks and keys are ignored and no row can be reached with Tab; the setters still work.
   */
  disabled?: boolean;
  fieldNames?: FieldNames;
  onSelect?: ((keys: TreeKey[]) => void) | null;
  /**
   * Gets all the checked keys, not just those that changed.
   */
  onCheck?: ((keys: TreeKey[]) => void) | null;
  onExpand?: ((keys: TreeKey[]) => void) | null;
  className?: ClassValue;
  style?: StyleRecord | null;
}

interface Row<Item> {
  node: Item;
  key: TreeKey;
  children: readonly Item[];
  level: number;
}

const ROW_HEIGHT = 28;

/** Nested nodes to expand, check and choose. Checking a node checks all that lies below it. */
export class LmTree<Item extends object = object> extends KitWidget<TreeOptions<Item>> {
  private _expanded: Set<TreeKey>;
  /**
   * The keys as they were set or clicked. A parent's key can be here while its box is half
   * checked, and can be absent while its box is checked, so boxes are drawn from _checkStates.
   */
  private _checked: Set<TreeKey>;
  private _selected: Set<TreeKey>;
  private readonly _list: VirtualRows;
  /** The visible rows, in the order in which they are drawn. */
  private _rows: Row<Item>[] = [];
  /**
   * Keyed by the item objects themselves and rebuilt at each draw of a checkable tree.
   */
  private _checkStates = new Map<Item, CheckState>();
  /** The place of the row that the Tab key reaches. */
  private _current = 0;
  /**
   * An arrow function in a field, because it is passed on as a plain function and must keep its
   * this.
   */
  private readonly _childrenOf = (node: Item): readonly Item[] =>
    ((node as Record<string, unknown>)[this.options.fieldNames!.children] as Item[] | undefined) ?? [];

  constructor(container: HTMLElement | DocumentFragment, options?: TreeOptions<Item>) {
    super(
      { treeData: [], selectable: true, fieldNames: { title: 'title', key: 'key', children: 'children' } },
      options,
    );
    const { treeData, defaultExpandedKeys, defaultExpandAll, checkedKeys, selectedKeys } = this.options;
    this._expanded = new Set(defaultExpandedKeys);
    if (defaultExpandAll) {
      for (const node of nodesBelow(treeData ?? [], this._childrenOf)) {
        // Leaves are left out, so onExpand doesn't report keys that can't be opened.
        if (this._childrenOf(node).length > 0) this._expanded.add(this._keyOf(node));
      }
    }
    this._checked = new Set(checkedKeys);
    this._selected = new Set(selectedKeys);
    // The root must exist before the list, which scrolls in it, and the rows are drawn before the
    // root enters the container.
    this._root = this._render();
    this._list = new VirtualRows({
      scroller: this._root,
      holderClass: this._cls('-tree-list'),
      rowHeight: ROW_HEIGHT,
      render: (place) => this._renderRow(this._rows[place]!, place),
    });
    this._draw();
    container.append(this._root);
  }

  getCheckedKeys(): TreeKey[] {
    return [...this._checked];
  }

  getSelectedKeys(): TreeKey[] {
    return [...this._selected];
  }

  setCheckedKeys(keys: readonly TreeKey[]): void {
    // Taken as given: the keys below a parent are not added. The parent's own box follows from the
    // check states.
    this._checked = new Set(keys);
    this._redraw();
  }

  setExpandedKeys(keys: readonly TreeKey[]): void {
    this._expanded = new Set(keys);
    this._redraw();
  }

  /** Nodes whose keys were expanded stay so; others start closed. */
  setTreeData(treeData: readonly Item[]): void {
    this.options.treeData = treeData;
    this._redraw();
  }

  private _keyOf(node: Item): TreeKey {
    return (node as Record<string, unknown>)[this.options.fieldNames!.key] as TreeKey;
  }

  private _render(): HTMLElement {
    const { showLine, blockNode, disabled, className, style, checkable } = this.options;
    const modifiers = { '-tree-show-line': showLine, '-tree-block-node': blockNode, '-tree-disabled': disabled };
    const root = this._element('div', ['-tree', modifiers], className);
    applyElementStyles(root, style);
    root.setAttribute('role', 'tree');
    if (checkable) root.setAttribute('aria-multiselectable', 'true');
    // The listeners sit on the root and serve all rows, so rows can be replaced without binding
    // anything again.
    this.listen(root, 'click', (event) => this._onClick(event));
    this.listen(root, 'keydown', (event) => this._onKeyDown(event));
    return root;
  }

  private _draw(): void {
    const { treeData, checkable } = this.options;
    const nodes = treeData ?? [];
    this._rows = [];
    this._collectRows(nodes, 0);
    if (checkable) {
      // Covers closed branches too, so a closed parent shows what is checked inside it.
      this._checkStates = checkStates(nodes, this._childrenOf, (node) => this._checked.has(this._keyOf(node)));
    }
    // Tab reaches the first visible selected row. If there is none, findIndex gives -1 and the
    // first row takes its place.
    this._current = Math.max(
      0,
      this._rows.findIndex(({ key }) => this._selected.has(key)),
    );
    this.rootElement.classList.toggle(this._cls('-tree-long'), this._rows.length > MOST_DRAWN_ROWS);
    // Comes last, because drawing a row reads _rows, _checkStates and _current.
    this._list.setCount(this._rows.length);
  }

  private _collectRows(nodes: readonly Item[], level: number): void {
    for (const node of nodes) {
      const [key, children] = [this._keyOf(node), this._childrenOf(node)];
      this._rows.push({ node, key, children, level });
      // Children follow their parent directly, one level deeper; the keyboard handling relies on
      // this order.
      if (this._expanded.has(key)) this._collectRows(children, level + 1);
    }
  }

  private _renderRow({ node, key, children, level }: Row<Item>, place: number): HTMLElement {
    const { checkable, showIcon, disabled, fieldNames } = this.options;
    const isParent = children.length > 0;
    const isOpen = this._expanded.has(key);
    const isSelected = this._selected.has(key);
    const row = this._element('div', ['-tree-node', { '-tree-node-selected': isSelected }]);
    row.setAttribute('role', 'treeitem');
    row.setAttribute('aria-level', String(level + 1));
    row.setAttribute('aria-selected', String(isSelected));
    // One row at most can be reached with Tab; the arrow keys move on from there.
    row.tabIndex = place === this._current && !disabled ? 0 : -1;

    for (let depth = 0; depth < level; depth++) row.append(this._element('span', '-tree-indent'));
    const switcher = this._element('span', ['-tree-switcher', { '-tree-switcher-open': isOpen }]);
    if (isParent) {
      row.setAttribute('aria-expanded', String(isOpen));
      switcher.append(icon(CARET_DOWN_OUTLINED_SVG));
    }
    row.append(switcher);

    if (checkable) {
      const box = this._element('input', ['-checkbox', '-tree-checkbox']);
      const { all, some } = this._checkStates.get(node) ?? { all: this._checked.has(key), some: false };
      box.type = 'checkbox';
      // Keeps Tab from stopping at the boxes; Space on the row does their work.
      box.tabIndex = -1;
      box.checked = all;
      // The half state is set just when something below is checked but not all of it, and
      // aria-checked reports it as mixed.
      box.indeterminate = some && !all;
      box.disabled = Boolean(disabled);
      row.setAttribute('aria-checked', box.indeterminate ? 'mixed' : String(all));
      row.append(box);
    }
    if (showIcon) row.append(icon(isParent ? FOLDER_OUTLINED_SVG : FILE_OUTLINED_SVG, this._cls('-tree-icon')));
    const title = this._element('span', '-tree-title');
    renderContent(title, (node as Record<string, unknown>)[fieldNames!.title] as Content);
    row.append(title);
    return row;
  }

  /** The tree goes to the end of its container, and the focus stays on its row. */
  private _redraw(): void {
    const root = this.rootElement;
    const container = root.parentNode;
    // A root without a parent is not drawn. Its sets and options have changed by then, and the
    // next redraw picks them up.
    if (!container) return;
    // Has to be read before _draw, which replaces both the rows and their elements.
    const focused = this._rows[this._list.placeOf(document.activeElement)];
    const { scrollTop } = root;
    this._draw();
    if (root !== container.lastChild) container.append(root);
    // Moving the root to the end of its container can lose the scroll position, so it is put back
    // after the move.
    root.scrollTop = scrollTop;
    // Looked up by key, since the place may have shifted. If the row is gone, the place is -1 and
    // no row is focused.
    if (focused) this._focusRow(this._rows.findIndex((row) => row.key === focused.key));
  }

  private _focusRow(place: number): void {
    // Lets callers pass a place one step too far at either end, or the -1 of a failed search.
    if (!this._rows[place]) return;
    const before = this._list.rowAt(this._current);
    if (before) before.tabIndex = -1;
    this._current = place;
    // In a long list the target may not be drawn yet, so it is brought into view before its
    // element is asked for.
    if (this._list.isLong) this._list.reveal(place);
    const row = this._list.rowAt(place)!;
    row.tabIndex = 0;
    row.focus();
  }

  private _onClick(event: MouseEvent): void {
    const target = event.target as Element;
    const row = this._rows[this._list.placeOf(target)];
    if (!row || this.options.disabled) return;
    if (target.closest(`.${this._cls('-tree-switcher')}`)) {
      // A click on a leaf's switcher ends here without effect and doesn't count as one on the
      // title.
      if (row.children.length > 0) this._toggleExpanded(row);
    } else if (target.matches('input')) {
      this._toggleChecked(row);
    } else if (target.closest(`.${this._cls('-tree-title')}`)) {
      this._onTitleClick(row);
    }
  }

  private _onTitleClick(row: Row<Item>): void {
    const { selectable, expandOnClickNode, onSelect } = this.options;
    if (selectable) {
      // Replaces the selection, so one key is selected at most after a click, and a second click
      // on the same title doesn't clear it.
      this._selected = new Set([row.key]);
      this._redraw();
      onSelect?.([row.key]);
    }
    // Comes after the selection, so onSelect is called before onExpand.
    if (expandOnClickNode && row.children.length > 0) this._toggleExpanded(row);
  }

  private _toggleExpanded({ key }: Row<Item>): void {
    if (!this._expanded.delete(key)) this._expanded.add(key);
    this._redraw();
    this.options.onExpand?.([...this._expanded]);
  }

  /** A parent whose box is checked because all below it are is unchecked like one that was checked itself. */
  private _toggleChecked({ node, key }: Row<Item>): void {
    // With 1 and 2 checked, 'east' is not in the set, but all below it is, so a click on East
    // clears the branch. Settled before the loop starts to change the set.
    const isChecked = this._checked.has(key) || this._checkStates.get(node)?.all;
    for (const member of nodesBelow([node], this._childrenOf)) {
      if (isChecked) this._checked.delete(this._keyOf(member));
      else this._checked.add(this._keyOf(member));
    }
    this._redraw();
    this.options.onCheck?.([...this._checked]);
  }

  private _onKeyDown(event: KeyboardEvent): void {
    const index = this._list.placeOf(event.target as Element);
    const row = this._rows[index];
    if (!row || this.options.disabled) return;
    const isOpen = this._expanded.has(row.key);
    const isParent = row.children.length > 0;
    // The row after an open parent is its first child, so ArrowRight steps one down. ArrowLeft on
    // a leaf or closed branch looks back for the nearest row of a lower level: from Zhejiang,
    // level 2 at place 3, it passes Shanghai and stops at East, level 1 at place 1. A top row
    // finds none and stays put.
    if (event.key === 'ArrowDown') this._focusRow(index + 1);
    else if (event.key === 'ArrowUp') this._focusRow(index - 1);
    else if (event.key === 'ArrowRight' && isParent && !isOpen) this._toggleExpanded(row);
    else if (event.key === 'ArrowRight' && isParent) this._focusRow(index + 1);
    else if (event.key === 'ArrowLeft' && isParent && isOpen) this._toggleExpanded(row);
    else if (event.key === 'ArrowLeft')
      this._focusRow(this._rows.findLastIndex((up, i) => i < index && up.level < row.level));
    else if (event.key === ' ' && this.options.checkable) this._toggleChecked(row);
    else if (event.key === 'Enter' || event.key === ' ') this._onTitleClick(row);
    else return;
    // Reached for the keys handled above, so that arrows and Space don't scroll the page as well.
    // Other keys keep their normal effect.
    event.preventDefault();
  }
}
