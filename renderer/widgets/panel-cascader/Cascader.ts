/*
 * Holds the choice of a cascader and joins its parts: the box that shows it, the panel of menus,
 * the cursor for the keys and the hidden carrier. Options become a tree of nodes, whose roots fill
 * the first menu. A new choice passes through `_setActiveValue` or, with `multiple`,
 * `_setCheckedValue`; both restyle the paths concerned and end in `change`, which writes the
 * carrier, redraws the box and calls the listeners. Box, panel and cursor exist only after
 * `_init`, which may wait for the page to load, so methods that use them must not be called
 * earlier.
 */
import '../theme.css';
import '../base/base.css';
import './panel-cascader.css';
import { Cursor } from '../base/cursor';
import { listen, listenText, type Release } from '../base/events';
import { type ElementWrapper, h } from '../base/h';
import { clickOutside, setPopupOwner } from '../base/outside';
import {
  type CascaderConfig,
  type CascaderOptions,
  checkConfig,
  findElement,
  mergeConfig,
  type OptionItem,
  t,
} from './config';
import { InputBox } from './InputBox';
import { createIcon } from './icons';
import { Node } from './Node';
import { Panel } from './Panel';

/** What the arrow keys can reach. */
const CHOICES = '.el-cascader-node:not(.is-disabled), .el-cascader__suggestion-item';

/**
 * With `multiple` both arguments are lists in the same order; otherwise they are one value and its
 * node, or null for both when nothing is chosen.
 */
type ChangeListener = (value: unknown, node: Node | readonly Node[] | null) => void;

/**
 * Chooses one or several entries of a tree in menus that open beside each other. It takes the place of a page element
 * and leaves a hidden field there that carries the value.
 */
export class Cascader {
  /**
   * `setConfig` puts a new object here, and `setOptions` tells by its identity whether a late
   * answer still belongs to it.
   */
  config: CascaderConfig;
  /**
   * `activeNode` is the choice in single mode, `checkedNodes` the choice with `multiple`. The
   * other one stays empty.
   */
  readonly data = {
    /** The id of the next node. */
    nodeId: 1,
    nodes: [] as Node[],
    activeNode: null as Node | null,
    /** In the order of checking. */
    checkedNodes: [] as readonly Node[],
  };
  private readonly event = {
    change: [] as ChangeListener[],
    open: [] as (() => void)[],
    close: [] as (() => void)[],
    destroy: [] as Release[],
  };
  /**
   * The same nodes as `data.checkedNodes`, for a quick `isChecked`. Both are replaced together in
   * `_setCheckedValue`.
   */
  private checked: ReadonlySet<Node> = new Set();
  /**
   * Written through the setter `isFiltering`, which also brings the menus back when a search ends.
   */
  private filtering = false;
  private filterTimer = 0;
  private stopWatching: Release | null = null;
  private $carrier: ElementWrapper | null = null;
  private box!: InputBox;
  private panel!: Panel;
  private cursor!: Cursor;

  constructor(options: CascaderOptions) {
    this.config = mergeConfig(options);
    // While the page is still loading, the set-up waits for `load`. That listener is kept among
    // the releases, so `destroy` can call it off.
    if (document.readyState === 'complete') this._init();
    else this.event.destroy.push(listen(window, 'load', () => this._init()));
  }

  get showPanel(): boolean {
    return this.panel.isOpen;
  }

  /** No more nodes can be checked. */
  get isFull(): boolean {
    // A `maxSize` of 0 means no limit. With 2, the second checked node makes it full.
    const { maxSize } = this.config;
    return maxSize > 0 && this.data.checkedNodes.length >= maxSize;
  }

  isChecked(node: Node): boolean {
    return this.checked.has(node);
  }

  changeEvent(listener: ChangeListener): void {
    this.event.change.push(listener);
  }

  openEvent(listener: () => void): void {
    this.event.open.push(listener);
  }

  closeEvent(listener: () => void): void {
    this.event.close.push(listener);
  }

  open(): void {
    if (this.showPanel) return;
    const { el } = this.box.$container;
    // Clicks outside are watched only while the panel is open; `close` ends the watch.
    this.stopWatching = clickOutside(el, () => this.close());
    this.cursor.reset();
    this.panel.setOpen(true);
    this.box.setOpen(true);
    // The focus has to be inside the container, where the key listener sits. The page must not
    // scroll because of it.
    this.box.$field.el.focus({ preventScroll: true });
    for (const listener of this.event.open) listener();
  }

  close(): void {
    if (!this.showPanel) return;
    this.stopWatching?.();
    this.panel.setOpen(false);
    this.box.setOpen(false);
    // Puts the chosen path back in place of a search text before the listeners are called.
    if (this.config.filterable) this._endSearch();
    for (const listener of this.event.close) listener();
  }

  /** Replaces configuration and options. Nothing stays chosen but the new value. */
  setConfig(options: CascaderOptions): void {
    // Comes first, so that refused options leave the present state as it was.
    checkConfig(options);
    // Has to run under the old configuration: its `multiple` decides which of the two stores is
    // emptied. Listeners are told of the clearing as well.
    this.clearCheckedNodes(true);
    this.config = mergeConfig(options);
    this.box.setMultiple(this.config.props.multiple);
    this.setOptions();
  }

  disabled(isDisabled: boolean): void {
    this.config.disabled = isDisabled;
    this.box.setDisabled(isDisabled);
    this._setClear();
    // Disabling hides the search input among the tags, so the box is filled and measured again.
    this._fillingPath();
  }

  /** All nodes, each before those below it. */
  getNodes(): Node[] {
    const nodes: Node[] = [];
    for (const node of this.data.nodes) node.transferChildren((each) => nodes.push(each), true);
    return nodes;
  }

  setValue(value: unknown): void {
    const { activeNode, checkedNodes } = this.data;
    const { multiple, strictMode, checkStrictly } = this.config.props;
    // The old choice goes before the value is looked at. So null, or a value refused below, leaves
    // nothing chosen except fixed disabled nodes.
    if (activeNode || checkedNodes.length > 0) this.clearCheckedNodes();
    if (!value) return;
    if (strictMode && !Array.isArray(value)) {
      throw new Error(t('yangemoshixiavaluebixushiyigebaohanfuzijiedianshuzujiegou'));
    }
    // From here on there is a list in either mode: a single `a2` becomes `['a2']`, and the single
    // path `['b', 'b2']` becomes `[['b', 'b2']]`.
    const wanted: readonly unknown[] = multiple && Array.isArray(value) ? value : [value];
    if (strictMode && !wanted.every(Array.isArray)) {
      throw new Error(t('duoxuanyangemoshixiavaluebixushiyigeerweishuzujiegou'));
    }
    // Without `checkStrictly` only leaves match, so the value of a parent chooses nothing. With
    // `strictMode` the whole path has to agree, which tells apart nodes with equal values in
    // different branches.
    const isWanted = (node: Node) =>
      (node.leaf || checkStrictly) &&
      (strictMode ? wanted.some((path) => isPathOf(node, path as unknown[])) : wanted.includes(node.value));

    if (multiple) {
      // The result is in tree order, not in the order of the value, and that decides what a limit
      // cuts off. Disabled nodes are taken only with `disabledFixed`.
      const nodes = this.getNodes().filter((node) => (this.config.disabledFixed || !node.disabled) && isWanted(node));
      this._setCheckedValue(nodes);
      nodes[0]?.expandPanel();
    } else {
      // If several nodes match, the first in tree order is taken. Without a match the choice stays
      // cleared.
      const node = this.getNodes().find(isWanted);
      if (!node) return;
      this._setActiveValue(node);
      node.expandPanel();
    }
  }

  /**
   * With `strictMode` each node is read as the values along its path, so `b2` gives `['b', 'b2']`.
   * Nothing chosen is an empty list with `multiple`, else null.
   */
  getCheckedValues(): unknown {
    const read = (node: Node) => (this.config.props.strictMode ? node.path.map(({ value }) => value) : node.value);
    const { activeNode, checkedNodes } = this.data;
    if (this.config.props.multiple) return checkedNodes.map(read);
    return activeNode && read(activeNode);
  }

  /** The chosen nodes; with `strictMode` each as its path. */
  getCheckedNodes(): Node | (Node | Node[])[] | null {
    const { multiple, strictMode } = this.config.props;
    const { activeNode, checkedNodes } = this.data;
    if (multiple) return checkedNodes.map((node) => (strictMode ? node.path : node));
    return strictMode ? (activeNode?.path ?? null) : activeNode;
  }

  /** Chooses nothing. Disabled nodes that are fixed stay, unless they are forced to go. */
  clearCheckedNodes(force = false): void {
    // A single choice goes in any case; `force` and `disabledFixed` matter only with `multiple`.
    if (!this.config.props.multiple) {
      this._setActiveValue(null);
      return;
    }
    const isKept = (node: Node) => !force && this.config.disabledFixed && node.disabled;
    this._setCheckedValue(this.data.checkedNodes.filter(isKept));
  }

  /**
   * May run before `_init`, hence the optional calls, and more than once, as the list of releases
   * is emptied on the way. The replaced page element isn't put back.
   */
  destroy(): void {
    window.clearTimeout(this.filterTimer);
    this.stopWatching?.();
    for (const release of this.event.destroy.splice(0)) release();
    this.panel?.destroy();
    this.box?.$container.el.remove();
    this.$carrier?.el.remove();
  }

  initNodes(items: readonly OptionItem[], level: number, parentNode: Node | null): Node[] {
    return items
      .map((item) => {
        const node = new Node(item, this, level, parentNode);
        // The parent is made first because each child is given it. This goes down the whole tree;
        // an item whose value is null or undefined is then dropped together with all below it,
        // while 0 and an empty string stay.
        node.childrenNode = this.initNodes(node.children, level + 1, node);
        return node;
      })
      .filter(({ value }) => value != null);
  }

  _appendMenu(nodes: readonly Node[], level: number, parentNode: Node | null): void {
    this.panel.appendMenu(nodes, level, parentNode);
  }

  _setActiveValue(node: Node | null): void {
    const before = this.data.activeNode;
    // Choosing the same node again tells no listener.
    if (node === before) return;
    this.data.activeNode = node;
    // Restyles the old and the new path, each node once. From `a1` to `a2` these are `a`, `a1` and
    // `a2`.
    for (const each of new Set([...(before?.path ?? []), ...(node?.path ?? [])])) each.syncStyle();
    this.change(node?.value ?? null, node);
  }

  /** Beyond the limit the latest additions are dropped. */
  _setCheckedValue(nodes: readonly Node[]): void {
    const before = this.data.checkedNodes;
    const { maxSize } = this.config;
    // Keeps the first `maxSize` nodes, so with a limit of 2 the list a1, b1, c becomes a1, b1.
    const checked = maxSize > 0 ? nodes.slice(0, maxSize) : nodes;
    this.data.checkedNodes = checked;
    // Must be renewed before the styles are synced, as `isChecked` answers from it.
    this.checked = new Set(checked);
    for (const node of new Set([...before, ...checked].flatMap(({ path }) => path))) node.syncStyle();
    // Reaching or leaving the limit locks or frees nodes on any path, not just those restyled
    // above.
    if (maxSize > 0) this.panel.syncDisabled();
    this.change(
      checked.map(({ value }) => value),
      checked,
    );
  }

  get$tag(label: string, onClose: (() => void) | null): ElementWrapper {
    const $tag = h('span', 'el-tag el-tag--info el-tag--small el-tag--light').child(h('span').innerText(label));
    // Without `onClose` the tag has no cross, as with the one that counts hidden tags.
    if (onClose) $tag.child(createIcon('close', 'el-tag__close').on('click.stop', onClose));
    return $tag;
  }

  private _init(): void {
    checkConfig(this.config);
    const element = findElement(this.config.elem)!;
    const { popperClass, empty, filterable } = this.config;
    this.box = new InputBox({ config: this.config, onClear: () => this._onClear() });
    const { $container } = this.box;
    if (this.config.extendClass) $container.addClass(element.className);
    if (this.config.extendStyle) $container.attr('style', element.getAttribute('style'));
    // The `value` attribute of the page element serves when the configuration has neither a value
    // nor an empty string.
    this.config.value ??= element.getAttribute('value');
    // The carrier has to stand in the page before the container can be put after it.
    this.$carrier = this._initHideElement(element);
    this.$carrier.el.after($container.el);
    this.panel = new Panel({ anchor: $container.el, className: `lm-popper${popperClass}`, empty });
    setPopupOwner(this.panel.$el.el, $container.el);

    $container.on('click', () => {
      if (this.config.disabled) return;
      if (this.showPanel) {
        this.close();
        return;
      }
      this.open();
      // A search begins anew, not behind the text of what is chosen.
      if (filterable) this.box.$field.el.select();
    });
    this.cursor = new Cursor(this.panel.$el.el, CHOICES);
    this.event.destroy.push(listen($container.el, 'keydown', (event) => this._onKeyDown(event)));
    if (filterable) this._initFilterableInputEvent();
    const place = () => this.panel.place();
    // Scroll events of inner elements don't bubble, but capturing on the window sees them too, so
    // the panel can follow its anchor.
    this.event.destroy.push(
      listen(window, 'scroll', place, { capture: true, passive: true }),
      listen(window, 'resize', place),
    );
    // Comes last, since it fills both box and panel. When the constructor gets here directly, no
    // listener can have been added yet, so the initial value is announced to nobody.
    this.setOptions();
  }

  private _onKeyDown(event: KeyboardEvent): void {
    // While an input method composes text, Enter and the arrows belong to it.
    if (this.config.disabled || event.isComposing) return;
    // During a search these two keys move the caret in the text and not the cursor in the panel.
    const isInText = this.filtering && (event.key === 'ArrowLeft' || event.key === 'ArrowRight');
    if (!this.showPanel && (event.key === 'Enter' || event.key === 'ArrowDown')) this.open();
    else if (!this.showPanel || isInText) return;
    else if (event.key === 'Escape') this.close();
    else if (!this.cursor.press(event.key)) {
      // Tab closes the panel but keeps its default, so the focus moves on.
      if (event.key === 'Tab') this.close();
      return;
    }
    // Reached only for keys that were used here; their default, such as scrolling or submitting a
    // form, is dropped.
    event.preventDefault();
  }

  /** An input carries the value itself; any other element gives way to one with its attributes. */
  private _initHideElement(element: HTMLElement): ElementWrapper {
    const carrier = element instanceof HTMLInputElement ? element : document.createElement('input');
    if (carrier !== element) {
      // Takes over `id`, `name` and the rest, so that forms and selectors find the carrier where
      // the element was.
      for (const { name, value } of element.attributes) carrier.setAttribute(name, value);
      element.replaceWith(carrier);
    }
    // Set after the copying, so that a copied `type` can't win.
    carrier.type = 'hidden';
    return h(carrier).hide();
  }

  private setOptions(): void {
    const { config } = this;
    this.disabled(config.disabled);
    this._initRoot(config.options);
    // The root is asked for only if the options gave no nodes.
    if (this.data.nodes.length > 0 || !config.props.lazy) return;
    config.props.lazyLoad({ root: true, level: 0 }, (items) => {
      // An answer that arrives after `setConfig` belongs to an older configuration and is ignored.
      if (config === this.config) this._initRoot(items);
    });
  }

  private _initRoot(items: readonly OptionItem[]): void {
    // The nodes must be stored before `setValue`, which searches them, and the first menu must
    // stand before a chosen node opens further ones.
    this.data.nodes = this.initNodes(items, 0, null);
    this._appendMenu(this.data.nodes, 0, null);
    this.setValue(this.config.value);
  }

  private change(value: unknown, node: Node | readonly Node[] | null): void {
    const isList = Array.isArray(value);
    // A list is written as JSON, such as `["a1","a2"]`, and an empty one removes the attribute. A
    // single value is written as text, with an empty string for null.
    this.$carrier?.attr('value', isList ? (value.length > 0 ? JSON.stringify(value) : null) : String(value ?? ''));
    this._setClear();
    this._fillingPath();
    // Listeners come last, when carrier and box already show the new choice.
    for (const listener of this.event.change) listener(value, node);
  }

  /** Shows what is chosen. */
  private _fillingPath(): void {
    const { props, showAllLevels, collapseTags, minCollapseTagsNumber, placeholder } = this.config;
    const { activeNode, checkedNodes } = this.data;
    if (props.multiple) {
      // At least one tag is shown. With three chosen and a minimum of 0 that is one tag and `+ 2`.
      const shown = collapseTags ? checkedNodes.slice(0, Math.max(minCollapseTagsNumber, 1)) : checkedNodes;
      const $tags = shown.map(({ $tag }) => $tag);
      const hidden = checkedNodes.length - shown.length;
      if (hidden > 0) $tags.push(this.get$tag(`+ ${hidden}`, null));
      this.box.setTags($tags, placeholder);
    } else {
      this.box.setText(activeNode?.getPathLabel(showAllLevels) ?? '');
    }
    // Tags can change the height of the field, and with it the place of the panel.
    this.panel.place();
  }

  private _setClear(): void {
    const { clearable, disabled } = this.config;
    const isEmpty = !this.data.activeNode && this.data.checkedNodes.length === 0;
    this.box.setClearable(clearable && !disabled && !isEmpty);
  }

  private _onClear(): void {
    this.close();
    this.clearCheckedNodes();
  }

  private set isFiltering(isFiltering: boolean) {
    if (isFiltering === this.filtering) return;
    this.filtering = isFiltering;
    // Null ends the list of results. The start of a search shows nothing yet; `_filter` does that.
    if (!isFiltering) this.panel.showFound(null);
  }

  /** Forgets the search text, and a search that was about to begin. */
  private _endSearch(): void {
    window.clearTimeout(this.filterTimer);
    this.isFiltering = false;
    // With `multiple` the search has an input of its own to empty. Otherwise it shares the field
    // with the chosen path, which is written over it next.
    if (this.config.props.multiple) this.box.$field.val('');
    this._fillingPath();
  }

  private _initFilterableInputEvent(): void {
    const { $field } = this.box;
    listenText($field.el, (text) => {
      window.clearTimeout(this.filterTimer);
      // Each input restarts the wait, so only the last text within `debounce` milliseconds is
      // searched for.
      this.filterTimer = window.setTimeout(() => this._filter(text), this.config.debounce);
    });
    $field.on('blur', () => {
      // While the panel is open the search outlives the loss of focus. Once it is closed, a
      // pending one must not open it again.
      if (!this.showPanel) this._endSearch();
    });
    // While a search goes on, a click in its text doesn't close the panel.
    $field.on('click', (event) => {
      if (this.filtering) event.stopPropagation();
    });
  }

  private _filter(text: string): void {
    // An emptied text brings the menus back and leaves the panel open.
    if (!text) {
      this.isFiltering = false;
      return;
    }
    this.open();
    const { beforeFilter, filterMethod, props } = this.config;
    // A refusal leaves the panel open with what it showed before.
    if (!beforeFilter(text)) return;
    this.isFiltering = true;
    const isChoosable = (node: Node) => (node.leaf || props.checkStrictly) && !node.disabled;
    this.panel.showFound(this.getNodes().filter((node) => isChoosable(node) && filterMethod(node, text)));
  }
}

/**
 * Equal length is needed as well, so `['b']` doesn't stand for `b2`, whose path is `['b', 'b2']`.
 */
const isPathOf = ({ path }: Node, values: readonly unknown[]) =>
  path.length === values.length && path.every(({ value }, level) => value === values[level]);
