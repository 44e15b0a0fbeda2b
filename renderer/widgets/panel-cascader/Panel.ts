import { type ElementWrapper, h } from '../base/h';
import { CustomScrollbar } from '../layout/CustomScrollbar';
import { t } from './config';
import type { Node } from './Node';
import { placePanel } from './placePanel';

interface PanelOptions {
  /** The field that the panel belongs to. */
  anchor: HTMLElement;
  className: string;
  /** What a menu without nodes says. */
  empty: string;
}

interface MenuRecord {
  nodes: readonly Node[];
  parentNode: Node | null;
  $menu: ElementWrapper;
}

/** The floating part of a panel cascader: menus side by side, or the nodes that a search has found. */
export class Panel {
  readonly $el: ElementWrapper;
  private readonly $menus = h('div', 'el-cascader-panel');
  private readonly $found = h('ul', 'el-scrollbar__view el-cascader__suggestion-list').css('minWidth', '222px');
  private readonly $search = scrollbar('el-cascader__suggestion-panel', this.$found).hide();
  private readonly $pointer = h('div', 'popper__arrow');
  private menus: MenuRecord[] = [];

  constructor(private readonly options: PanelOptions) {
    this.$el = h('div', options.className)
      .css({ position: 'absolute', zIndex: 109891015 })
      .attr('x-placement', 'bottom-start')
      .on('click.stop', () => {})
      // The focus stays in the field, where the keyboard works.
      .on('mousedown', (event) => event.preventDefault())
      .children(this.$menus, this.$search, this.$pointer);
    this.$el.el.hidden = true;
    document.body.append(this.$el.el);
  }

  get isOpen(): boolean {
    return !this.$el.el.hidden;
  }

  setOpen(isOpen: boolean): void {
    this.$el.el.hidden = !isOpen;
    this.place();
  }

  /** Shows nodes in the menu of a level. The menus behind it go; a leaf opens none. */
  appendMenu(nodes: readonly Node[], level: number, parentNode: Node | null): void {
    for (const { $menu, parentNode: closed } of this.menus.splice(level)) {
      $menu.el.remove();
      closed?.markOpen(false);
    }
    if (!parentNode?.leaf) {
      const $list = h('ul', 'el-scrollbar__view el-cascader-menu__list');
      const $menu = scrollbar('el-cascader-menu', $list).attr('role', 'menu');
      for (const node of nodes) node.bind($list);
      if (nodes.length === 0) $list.child(h('div', 'el-cascader-menu__empty-text').innerText(this.options.empty));
      this.menus.push({ nodes, parentNode, $menu });
      this.$menus.child($menu);
      parentNode?.markOpen(true);
    }
    this.place();
  }

  /** Shows the nodes that a search has found in place of the menus; null brings the menus back. */
  showFound(nodes: readonly Node[] | null): void {
    this.$menus.is_show(!nodes);
    this.$search.is_show(nodes);
    this.$found.el.replaceChildren();
    for (const node of nodes ?? []) node.bindSuggestion(this.$found);
    if (nodes?.length === 0) {
      this.$found.child(h('li', 'el-cascader__empty-text').innerText(t('liclasselcascaderemptytextwupipeishujuli')));
    }
    this.place();
  }

  /** Shows anew which of the visible nodes can be chosen. */
  syncDisabled(): void {
    for (const { nodes } of this.menus) for (const node of nodes) node.syncDisabled();
  }

  place(): void {
    if (!this.isOpen) return;
    const panel = { width: this.$el.el.offsetWidth, height: this.$el.el.offsetHeight };
    const view = { width: window.innerWidth, height: window.innerHeight };
    const { left, top, side, pointer } = placePanel(this.options.anchor.getBoundingClientRect(), panel, view);
    this.$el.attr('x-placement', side);
    this.$el.css({ left: `${left + window.scrollX}px`, top: `${top + window.scrollY}px` });
    this.$pointer.css('left', `${pointer}px`);
  }

  destroy(): void {
    this.$el.el.remove();
  }
}

/** A list that scrolls with the kit's own bars. */
function scrollbar(className: string, $list: ElementWrapper): ElementWrapper {
  const $wrap = h('div', `${className}__wrap el-scrollbar__wrap`).child($list);
  new CustomScrollbar($wrap.el);
  return h('div', `el-scrollbar ${className}`).child($wrap);
}
