import './tree.css';
import type { ClassValue } from '../base/cls';
import { type Content, renderContent } from '../base/content';
import { CARET_DOWN_OUTLINED_SVG, FILE_OUTLINED_SVG, FOLDER_OUTLINED_SVG, icon } from '../base/icons';
import { KitWidget } from '../base/KitWidget';
import { applyElementStyles, type StyleRecord } from '../base/styles';

export type TreeKey = string | number;

interface FieldNames {
  title: string;
  key: string;
  children: string;
}

export interface TreeOptions<Item extends object> {
  treeData?: readonly Item[];
  defaultExpandAll?: boolean;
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
  disabled?: boolean;
  fieldNames?: FieldNames;
  onSelect?: ((keys: TreeKey[]) => void) | null;
  onCheck?: ((keys: TreeKey[]) => void) | null;
  onExpand?: ((keys: TreeKey[]) => void) | null;
  className?: ClassValue;
  style?: StyleRecord | null;
}

interface Row<Item> {
  key: TreeKey;
  children: readonly Item[];
  level: number;
}

/** Nested nodes to expand, check and choose. Checking a node checks all that lies below it. */
export class LmTree<Item extends object = object> extends KitWidget<TreeOptions<Item>> {
  private _expanded: Set<TreeKey>;
  private _checked: Set<TreeKey>;
  private _selected: Set<TreeKey>;
  /** The visible rows, in the order in which they are drawn. */
  private _rows: Row<Item>[] = [];

  constructor(container: HTMLElement | DocumentFragment, options?: TreeOptions<Item>) {
    super(
      { treeData: [], selectable: true, fieldNames: { title: 'title', key: 'key', children: 'children' } },
      options,
    );
    const { treeData, defaultExpandedKeys, defaultExpandAll, checkedKeys, selectedKeys } = this.options;
    this._expanded = new Set(defaultExpandedKeys);
    if (defaultExpandAll) {
      for (const node of this._below(treeData ?? [])) {
        if (this._childrenOf(node).length > 0) this._expanded.add(this._keyOf(node));
      }
    }
    this._checked = new Set(checkedKeys);
    this._selected = new Set(selectedKeys);
    this._root = this._render();
    container.append(this._root);
  }

  getCheckedKeys(): TreeKey[] {
    return [...this._checked];
  }

  getSelectedKeys(): TreeKey[] {
    return [...this._selected];
  }

  setCheckedKeys(keys: readonly TreeKey[]): void {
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

  private _childrenOf(node: Item): readonly Item[] {
    return ((node as Record<string, unknown>)[this.options.fieldNames!.children] as Item[] | undefined) ?? [];
  }

  /** All nodes of a list and below, depth first. */
  private *_below(nodes: readonly Item[]): Generator<Item> {
    for (const node of nodes) {
      yield node;
      yield* this._below(this._childrenOf(node));
    }
  }

  private _childrenState(nodes: readonly Item[]): { all: boolean; some: boolean } {
    let all = nodes.length > 0;
    let some = false;
    for (const node of this._below(nodes)) {
      if (this._checked.has(this._keyOf(node))) some = true;
      else all = false;
    }
    return { all, some };
  }

  private _render(): HTMLElement {
    const { showLine, blockNode, disabled, className, style, treeData, checkable } = this.options;
    const modifiers = { '-tree-show-line': showLine, '-tree-block-node': blockNode, '-tree-disabled': disabled };
    const root = this._element('div', ['-tree', modifiers], className);
    applyElementStyles(root, style);
    const list = this._element('div', '-tree-list');
    list.setAttribute('role', 'tree');
    if (checkable) list.setAttribute('aria-multiselectable', 'true');
    this._rows = [];
    this._renderNodes(list, treeData ?? [], 0);
    const rows = [...list.children] as HTMLElement[];
    const current = rows.find((row) => row.getAttribute('aria-selected') === 'true') ?? rows[0];
    if (current && !disabled) current.tabIndex = 0;
    list.addEventListener('click', (event) => this._onClick(event));
    list.addEventListener('keydown', (event) => this._onKeyDown(event));
    root.append(list);
    return root;
  }

  private _renderNodes(list: HTMLElement, nodes: readonly Item[], level: number): void {
    for (const node of nodes) {
      const key = this._keyOf(node);
      const children = this._childrenOf(node);
      this._rows.push({ key, children, level });
      list.append(this._renderRow(node, key, children, level));
      if (this._expanded.has(key)) this._renderNodes(list, children, level + 1);
    }
  }

  private _renderRow(node: Item, key: TreeKey, children: readonly Item[], level: number): HTMLElement {
    const { checkable, showIcon, disabled, fieldNames } = this.options;
    const isParent = children.length > 0;
    const isOpen = this._expanded.has(key);
    const isSelected = this._selected.has(key);
    const row = this._element('div', ['-tree-node', { '-tree-node-selected': isSelected }]);
    row.setAttribute('role', 'treeitem');
    row.setAttribute('aria-level', String(level + 1));
    row.setAttribute('aria-selected', String(isSelected));
    row.tabIndex = -1;

    for (let depth = 0; depth < level; depth++) row.append(this._element('span', '-tree-indent'));
    const switcher = this._element('span', ['-tree-switcher', { '-tree-switcher-open': isOpen }]);
    if (isParent) {
      row.setAttribute('aria-expanded', String(isOpen));
      switcher.append(icon(CARET_DOWN_OUTLINED_SVG));
    }
    row.append(switcher);

    if (checkable) {
      const box = this._element('input', ['-checkbox', '-tree-checkbox']);
      const { all, some } = isParent ? this._childrenState(children) : { all: this._checked.has(key), some: false };
      box.type = 'checkbox';
      box.tabIndex = -1;
      box.checked = all;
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

  /** The new root goes to the end of the container, and the focus stays on its row. */
  private _redraw(): void {
    const old = this._root;
    const container = old?.parentNode;
    if (!container) return;
    const focused = this._rows[this._rowIndex(document.activeElement)];
    const { scrollTop } = old;
    this._root = this._render();
    old.remove();
    container.append(this._root);
    this._root.scrollTop = scrollTop;
    if (focused) this._focusRow(this._rows.findIndex((row) => row.key === focused.key));
  }

  private _rowIndex(element: Element | null): number {
    const row = element?.closest('[role=treeitem]');
    const list = this._root?.firstElementChild;
    return row && row.parentElement === list ? [...list!.children].indexOf(row) : -1;
  }

  private _focusRow(index: number): void {
    const rows = [...this.rootElement.firstElementChild!.children] as HTMLElement[];
    const row = rows[index];
    if (!row) return;
    for (const other of rows) other.tabIndex = other === row ? 0 : -1;
    row.focus({ preventScroll: false });
  }

  private _onClick(event: MouseEvent): void {
    const target = event.target as Element;
    const row = this._rows[this._rowIndex(target)];
    if (!row || this.options.disabled) return;
    if (target.closest(`.${this._cls('-tree-switcher')}`)) {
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
      this._selected = new Set([row.key]);
      this._redraw();
      onSelect?.([row.key]);
    }
    if (expandOnClickNode && row.children.length > 0) this._toggleExpanded(row);
  }

  private _toggleExpanded({ key }: Row<Item>): void {
    if (!this._expanded.delete(key)) this._expanded.add(key);
    this._redraw();
    this.options.onExpand?.([...this._expanded]);
  }

  /** A parent whose box is checked because all below it are is unchecked like one that was checked itself. */
  private _toggleChecked({ key, children }: Row<Item>): void {
    const isChecked = this._checked.has(key) || this._childrenState(children).all;
    for (const member of [key, ...[...this._below(children)].map((node) => this._keyOf(node))]) {
      if (isChecked) this._checked.delete(member);
      else this._checked.add(member);
    }
    this._redraw();
    this.options.onCheck?.([...this._checked]);
  }

  private _onKeyDown(event: KeyboardEvent): void {
    const index = this._rowIndex(event.target as Element);
    const row = this._rows[index];
    if (!row || this.options.disabled) return;
    const isOpen = this._expanded.has(row.key);
    const isParent = row.children.length > 0;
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
    event.preventDefault();
  }
}
