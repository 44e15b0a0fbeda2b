import { type ElementWrapper, h } from '../base/h';
import type { Cascader } from './Cascader';
import type { OptionItem } from './config';
import { createIcon, setIcon } from './icons';

/** How far a node is checked: not at all, wholly, or in part. */
type CheckState = 0 | 1 | 2;

/**
 * One entry of a panel cascader, with its row in a menu. What is chosen stands in the cascader; the node turns clicks
 * into changes of it. The cascader's `multiple` and `checkStrictly` make four ways to choose: one leaf, one node of any
 * level, several leaves (a parent stands for all of its own), or several nodes each on its own.
 */
export class Node {
  readonly nodeId: number;
  childrenNode: Node[] = [];
  _checked: CheckState = 0;
  private _loading = false;
  private $li: ElementWrapper | null = null;
  /** The radio button or check box in the row. */
  private $control: ElementWrapper | null = null;
  private $input: ElementWrapper | null = null;
  private $arrow: ElementWrapper | null = null;
  private $suggestionLi: ElementWrapper | null = null;

  constructor(
    readonly data: OptionItem,
    readonly cascader: Cascader,
    readonly level: number,
    readonly parentNode: Node | null,
  ) {
    this.nodeId = cascader.data.nodeId++;
  }

  get label(): string {
    return String(this.data[this.props.label] ?? '');
  }

  get value(): unknown {
    return this.data[this.props.value];
  }

  get children(): readonly OptionItem[] {
    const items = this.data[this.props.children];
    return Array.isArray(items) ? items : [];
  }

  set children(items: readonly OptionItem[]) {
    this.data[this.props.children] = items;
  }

  /** Without children an item is a leaf, unless they have yet to be asked for. */
  get leaf(): boolean {
    return this.children.length === 0 && (!this.props.lazy || Boolean(this.data[this.props.leaf]));
  }

  /** The nodes from the first menu down to this one. */
  get path(): Node[] {
    return [...(this.parentNode?.path ?? []), this];
  }

  get disabled(): boolean {
    const { multiple, checkStrictly } = this.props;
    if (multiple && this.cascader.isFull && !this.isChecked) {
      if (checkStrictly || !this.getAllLeafChildren(false).some((leaf) => leaf.isChecked)) return true;
    }
    return this.isItemDisabled;
  }

  get $tag(): ElementWrapper {
    const { showAllLevels, disabled, disabledFixed } = this.cascader.config;
    const isClosable = !disabled && (!disabledFixed || !this.disabled);
    return this.cascader.get$tag(this.getPathLabel(showAllLevels), isClosable ? () => this.selectedValue() : null);
  }

  getPathLabel(showAllLevels: boolean): string {
    if (!showAllLevels) return this.label;
    return this.path.map(({ label }) => label).join(this.cascader.config.separator);
  }

  /** The leaf itself, or the leaves below that are loaded. */
  getAllLeafChildren(withDisabled: boolean): Node[] {
    const leaves: Node[] = [];
    this.transferChildren((node) => {
      if (node.leaf && (withDisabled || !node.isItemDisabled)) leaves.push(node);
    }, true);
    return leaves;
  }

  /** Calls back for the nodes below, a parent before its children. False leaves out what lies below a node. */
  transferChildren(callback: (node: Node) => unknown, withSelf: boolean): void {
    if (withSelf && callback(this) === false) return;
    for (const child of this.childrenNode) child.transferChildren(callback, true);
  }

  /** Chooses the node, or toggles it where there can be several. */
  selectedValue(): void {
    const { multiple, checkStrictly } = this.props;
    if (!multiple) {
      if (this.leaf || checkStrictly) this.cascader._setActiveValue(this);
      return;
    }
    const { checkedNodes } = this.cascader.data;
    const members: Node[] = checkStrictly ? [this] : this.getAllLeafChildren(false);
    const unchecks = checkStrictly ? this.isChecked : this.isWhole(members);
    const unchecked = new Set(members);
    const nodes = unchecks
      ? checkedNodes.filter((node) => !unchecked.has(node))
      : [...checkedNodes, ...members.filter((node) => !node.isChecked)];
    this.cascader._setCheckedValue(nodes);
  }

  /** Builds the row of the node in a menu. */
  bind($list: ElementWrapper): void {
    const { multiple, checkStrictly } = this.props;
    const isPlain = !multiple && !checkStrictly;
    this.$li = h('li', 'el-cascader-node').attr({ role: 'menuitem', tabindex: -1 });
    this.$control = isPlain ? null : this.createControl();
    this.$arrow = this.leaf ? null : createIcon(this._loading ? 'loading' : 'right');
    this.$li.children(
      this.$control,
      h('span', 'el-cascader-node__label').innerText(this.label).attr('title', this.label),
      this.$arrow,
    );
    this._liClick((event) => {
      const isEnabled = !this.disabled;
      if (this.leaf && isEnabled && event.type === 'click') {
        this.selectedValue();
        if (isPlain) this.cascader.close();
      }
      if (isEnabled || !isPlain) this.openMenu();
    });
    this.$li.on('point', () => {
      if (this.childrenNode.length > 0) this.openMenu();
    });
    this.syncStyle();
    this.syncDisabled();
    $list.child(this.$li);
  }

  /** Builds the entry of the node in the list of search results. */
  bindSuggestion($list: ElementWrapper): void {
    const label = this.getPathLabel(true);
    this.$suggestionLi = h('li', 'el-cascader__suggestion-item')
      .child(h('span').innerText(label).attr('title', label))
      .on('click.stop', () => {
        this.selectedValue();
        this.syncSuggestion();
        if (!this.props.multiple) this.cascader.close();
      });
    this.syncSuggestion();
    $list.child(this.$suggestionLi);
  }

  /** Brings the menus of the way to this node into the panel. */
  expandPanel(): void {
    for (const node of this.path) if (!node.leaf) node.openMenu();
  }

  /** Marks the row of the node whose menu stands beside its own. */
  markOpen(isOpen: boolean): void {
    this.$li?.active(isOpen, 'in-active-path');
  }

  /** Shows whether the node is chosen, after the choice has changed. */
  syncStyle(): void {
    const { multiple, checkStrictly } = this.props;
    const { activeNode, checkedNodes } = this.cascader.data;
    if (multiple && !checkStrictly) {
      this._checked = this._getMultipleChecked(this.getAllLeafChildren(this.cascader.config.disabledFixed));
    }
    if (!this.$li) return;
    if (!multiple) {
      const isOnPath = this.isAbove(activeNode);
      this.$li.active(isOnPath, 'is-active').active(isOnPath, 'in-checked-path');
      this.$li.attr('aria-current', activeNode === this || null);
      if (checkStrictly) this.$input?.active(activeNode === this, 'is-checked');
      else this.showCheckMark(activeNode === this);
    } else if (checkStrictly) {
      this.$input?.active(this.isChecked, 'is-checked');
      this.$li.active(
        checkedNodes.some((node) => this.isAbove(node)),
        'in-checked-path',
      );
    } else {
      this.$input?.active(this._checked === 1, 'is-checked').active(this._checked === 2, 'is-indeterminate');
    }
  }

  /** Shows whether the node can be chosen, which changes when the limit of checked nodes is reached. */
  syncDisabled(): void {
    const { multiple, checkStrictly } = this.props;
    const isDisabled = this.disabled;
    this.$li?.active(isDisabled && !checkStrictly, 'is-disabled');
    this.$li?.active(checkStrictly || (!multiple && !isDisabled), 'is-selectable');
    this.$control?.active(isDisabled, 'is-disabled');
    this.$input?.active(isDisabled, 'is-disabled');
  }

  private get props() {
    return this.cascader.config.props;
  }

  private get isChecked(): boolean {
    return this.cascader.isChecked(this);
  }

  /** By the items alone, whatever the limit of checked nodes says. */
  private get isItemDisabled(): boolean {
    const nodes = this.props.checkStrictly ? [this] : this.path;
    return nodes.some(({ data }) => Boolean(data[this.props.disabled]));
  }

  private set loading(isLoading: boolean) {
    this._loading = isLoading;
    if (this.$arrow) setIcon(this.$arrow, isLoading ? 'loading' : 'right');
  }

  private isAbove(other: Node | null): boolean {
    for (let node = other; node; node = node.parentNode) if (node === this) return true;
    return false;
  }

  /** Whether all that can be unchecked is checked. Disabled leaves that stay as they are don't count. */
  private isWhole(leaves: readonly Node[]): boolean {
    if (this._checked === 1) return true;
    return this.cascader.config.disabledFixed && this._getMultipleChecked(leaves) === 1;
  }

  private _getMultipleChecked(leaves: readonly Node[]): CheckState {
    const first = leaves[0]?.isChecked ?? false;
    if (leaves.some((leaf) => leaf.isChecked !== first)) return 2;
    return first ? 1 : 0;
  }

  private createControl(): ElementWrapper {
    const kind = this.props.multiple ? 'checkbox' : 'radio';
    const original = h('input', `el-${kind}__original`).attr({ type: kind, tabindex: -1, 'aria-hidden': 'true' });
    if (kind === 'radio') original.attr('value', this.nodeId);
    this.$input = h('span', `el-${kind}__input`).children(h('span', `el-${kind}__inner`), original);
    return h('label', `el-${kind}`)
      .attr(kind === 'radio' ? { role: 'radio', tabindex: 0 } : {})
      .children(this.$input, kind === 'radio' ? h('span', 'el-radio__label') : null)
      .on('click', (event) => {
        // The look follows the choice, not the hidden field. The row, which the click reaches next, chooses a leaf.
        event.preventDefault();
        if (!this.leaf && !this.disabled) this.selectedValue();
      });
  }

  private showCheckMark(isShown: boolean): void {
    const mark = this.$li!.el.querySelector(':scope > .el-cascader-node__prefix');
    if (isShown && !mark) this.$li!.el.prepend(createIcon('ok', 'el-cascader-node__prefix').el);
    else if (!isShown) mark?.remove();
  }

  private syncSuggestion(): void {
    const isChosen = this.props.multiple ? this.isChecked : this.cascader.data.activeNode === this;
    const entry = this.$suggestionLi!;
    const mark = entry.el.querySelector('i');
    entry.active(isChosen, 'is-checked');
    if (isChosen && !mark) entry.child(createIcon('ok'));
    else if (!isChosen) mark?.remove();
  }

  /** Binds the gesture that expands the node. A leaf reacts to clicks too when menus open under the pointer. */
  private _liClick(callback: (event: Event) => void): void {
    const isHover = this.props.expandTrigger === 'hover';
    if (!isHover || this.leaf) this.$li!.on('click', (event) => this._liLoad(event, callback));
    if (isHover) this.$li!.on('mouseenter', (event) => this._liLoad(event, callback));
  }

  private _liLoad(event: Event, callback: (event: Event) => void): void {
    if (this.leaf || this.children.length > 0 || !this.props.lazy) {
      callback(event);
      return;
    }
    if (this._loading) return;
    this.loading = true;
    const { config } = this.cascader;
    config.props.lazyLoad(this, (items) => {
      // The options were replaced in the meantime.
      if (config !== this.cascader.config) return;
      this.loading = false;
      this.childrenNode = this.cascader.initNodes(items, this.level + 1, this);
      this.children = items;
      callback(event);
      for (const node of this.path) node.syncStyle();
    });
  }

  private openMenu(): void {
    this.cascader._appendMenu(this.childrenNode, this.level + 1, this);
  }
}
