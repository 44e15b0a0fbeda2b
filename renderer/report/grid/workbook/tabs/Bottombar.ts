/*
 * Draws the sheet tabs, the add and list buttons and the zoom control below a workbook. Clicks,
 * menus, drags and renames don't change the tabs here: they call TabActions, and the owner answers
 * with setTabs, which replaces the list and the active index. Tab buttons find their place by
 * looking themselves up in that list, so an index always refers to the latest setTabs. Some
 * actions are also announced as events, after the action was called.
 */
import { isSameName } from '../../../../kernel/cells/references';
import type { CleanHtml } from '../../../../kernel/html/markup';
import './bottombar.css';
import type { Release } from '../../../../widgets/base/events';
import { type ElementWrapper, h } from '../../../../widgets/base/h';
import { icon, lines, PLUS_OUTLINED_SVG } from '../../../../widgets/base/icons';
import { displayText } from '../../../../widgets/base/texts';
import { LmMessage } from '../../../../widgets/message/LmMessage';
import { REPORT_PREFIX } from '../../../../widgets/report/dom';
import { EventMap } from '../../view/EventMap';
import { followPointer } from '../../view/followPointer';
import { PopupMenu } from '../../view/PopupMenu';
import { validateSheetName } from '../sheetNames';
import { ZoomControl } from './ZoomControl';

/**
 * Prefix of the class names in this bar, which the style sheet imported above has to match.
 */
const NAME = `${REPORT_PREFIX}-bottombar`;
const MORE_SVG = lines('M3 8h.01', 'M8 8h.01', 'M13 8h.01');
/** A press that moves no farther is a click. */
const DRAG_START = 5;
/**
 * Half of this is taken off the marker's left, which centres a marker of this width on the edge
 * where the tab would go.
 */
const MARKER = 10;

export interface TabActions {
  add(): void;
  select(index: number): void;
  rename(index: number, name: string): void;
  /**
   * The target counts places with the dragged tab taken out: the first of three tabs, dropped at
   * the end, moves from 0 to 2.
   */
  move(from: number, to: number): void;
  /** "delete", "copy", "merge" or "hide", for the tab at a place. */
  menu(key: string, index: number): void;
}

export interface SheetTab {
  name: string;
  /** Only authors see it. */
  isHidden: boolean;
}

interface BarEvents {
  addSheet: [];
  /**
   * Comes after select, also for a sheet picked from the list of all sheets.
   */
  clickSheet: [name: string, index: number];
  zoomChange: [scale: number];
}

interface BarOptions {
  /** Offers to add, delete, copy and merge sheets, and to give them other names. */
  hasMenu: boolean;
  /**
   * Has an effect on double clicks only together with hasMenu, because createTab returns early
   * without it.
   */
  canRename: boolean;
}

/** The tabs of a workbook. It shows what the workbook tells it, and asks the workbook for every change. */
export class Bottombar {
  /**
   * Must stay above the two menus, whose initialisers already use this element.
   */
  readonly el = h('div', NAME);
  private readonly list = h('div', `${NAME}-menu`).attr('role', 'tablist');
  private readonly marker = h('div', `${REPORT_PREFIX}-dragflag`).hide();
  /**
   * The arrow looks up trigger when the zoom changes, not now: that field is initialised further
   * down.
   */
  private readonly zoom = new ZoomControl((scale) => this.trigger('zoomChange', scale));
  /**
   * The menu reports only a key, so the tab it was opened for is kept in menuIndex.
   */
  private readonly tabMenu = new PopupMenu(this.el.el, (key) => this.actions.menu(key, this.menuIndex));
  /**
   * The keys of this menu are indexes of tabs, as the constructor makes them.
   */
  private readonly moreMenu = new PopupMenu(this.el.el, (key) => this.choose(Number(key)));
  private readonly events = new EventMap<BarEvents>();
  /** By their names. */
  private readonly buttons: Record<string, ElementWrapper>;
  /**
   * Holds hidden sheets too, in the order that setTabs was given, so indexes agree with the
   * owner's.
   */
  private tabs: (SheetTab & { el: ElementWrapper })[] = [];
  private active = 0;
  private menuIndex = 0;
  /**
   * Does nothing until a drag begins, so destroy can call it at any time.
   */
  private stopDrag: Release = () => undefined;

  constructor(
    private readonly actions: TabActions,
    private readonly options: BarOptions,
  ) {
    const button = (svg: CleanHtml) => h('button', `${NAME}-button`).attr('type', 'button').child(icon(svg));
    const add = button(PLUS_OUTLINED_SVG).on('click', () => {
      this.actions.add();
      this.trigger('addSheet');
    });
    const more = button(MORE_SVG);
    // The keys are the untranslated texts, which setNames looks up again after a change of
    // language.
    this.buttons = { 新增工作表: add, 全部工作表: more };
    this.setNames();
    more.on('click', () => {
      const { left, top } = more.box();
      // The key is taken before hidden sheets are filtered out. With A, a hidden B and C, a
      // reader's entry for C still has key 2.
      const entries = this.tabs.map(({ name: label, isHidden }, key) => ({ key, label, isHidden }));
      const listed = entries.filter(({ isHidden }) => options.hasMenu || !isHidden);
      this.moreMenu.show(listed, left, top);
    });
    this.el.children(
      options.hasMenu ? add : null,
      more,
      this.list,
      this.marker,
      h('div', `${NAME}-right`).child(this.zoom.el),
    );
  }

  /** In the language that the page speaks by now. */
  setNames(): void {
    for (const [name, button] of Object.entries(this.buttons)) button.attr('title', displayText(name));
    this.zoom.setNames();
  }

  on: EventMap<BarEvents>['on'] = (name: string, listener: (...values: never[]) => unknown) =>
    this.events.on(name, listener);

  private trigger: EventMap<BarEvents>['trigger'] = (name: string, ...values: unknown[]) =>
    this.events.trigger(name, ...values);

  get dataNames(): string[] {
    return this.tabs.map(({ name }) => name);
  }

  getSheetIndex(): number {
    return this.active;
  }

  getSheetName(): string {
    // Empty when there are no tabs.
    return this.tabs[this.active]?.name ?? '';
  }

  show(): void {
    this.el.show();
  }

  hide(): void {
    this.el.hide();
  }

  setZoomValue(scale: number): void {
    this.zoom.setValue(scale);
  }

  /** Shows these tabs, and which of them is chosen. */
  setTabs(tabs: readonly SheetTab[], active: number): void {
    const before = this.tabs;
    this.tabs = tabs.map((tab, index) => {
      const known = before[index];
      // A button is reused if the same place had the same name and isn't being renamed. From A, B,
      // C to A, C, the button of A stays and C gets a new one, since place 1 was B. Reuse matters
      // because drags and listeners hold on to their button, and indexOf gives -1 for one that was
      // replaced.
      const isKnown = known?.name === tab.name && !known.el.el.querySelector('input');
      return { ...tab, el: isKnown ? known.el : this.createTab(tab.name) };
    });
    this.active = active;
    this.list.el.replaceChildren(...this.tabs.map(({ el }) => el.el));
    for (const [index, { el, isHidden }] of this.tabs.entries()) {
      el.active(index === active).attr('aria-selected', String(index === active));
      el.el.classList.toggle(`${NAME}-tab-hidden`, isHidden);
      // For readers a hidden tab stays in the list but isn't displayed, so the places of the
      // others don't shift.
      el.is_show(this.options.hasMenu || !isHidden);
    }
    this.revealTab(active);
  }

  /** Scrolls the list alone: the page around the workbook stays where it is. */
  private revealTab(index: number): void {
    const list = this.list.el;
    const tab = this.tabs[index]?.el.el;
    if (!tab) return;
    // The tab's distance from the start of the list, given that both offsets count from the same
    // ancestor. With a list 300 wide scrolled to 100, a tab of 80 that starts at 380 ends at 460,
    // beyond 400, so the list scrolls to 460 - 300 = 160.
    const start = tab.offsetLeft - list.offsetLeft;
    if (start < list.scrollLeft) list.scrollLeft = start;
    else if (start + tab.offsetWidth > list.scrollLeft + list.clientWidth) {
      list.scrollLeft = start + tab.offsetWidth - list.clientWidth;
    }
  }

  private indexOf(el: ElementWrapper): number {
    return this.tabs.findIndex((tab) => tab.el === el);
  }

  private choose(index: number): void {
    this.actions.select(index);
    // The name is read after select, when the owner may already have called setTabs.
    this.trigger('clickSheet', this.tabs[index]?.name ?? '', index);
  }

  private createTab(name: string): ElementWrapper {
    const tab = h('button', `${NAME}-tab`).attr({ type: 'button', role: 'tab', title: name }).innerText(name);
    // The place is looked up at the click, since it may differ from the one the button was made
    // for. The active tab ignores clicks.
    tab.on('click', () => this.indexOf(tab) !== this.active && this.choose(this.indexOf(tab)));
    // Readers get a tab that can only be chosen; the menu, dragging and renaming follow below.
    if (!this.options.hasMenu) return tab;
    tab.on('contextmenu', (event) => {
      event.preventDefault();
      this.menuIndex = this.indexOf(tab);
      const { left, top } = tab.box();
      const isOnly = this.tabs.length === 1;
      const { isHidden } = this.tabs[this.menuIndex]!;
      // The last visible sheet can't be hidden. With A shown and B hidden, the entry is disabled
      // for A but still brings B back.
      const isLastShown = !isHidden && this.tabs.filter((other) => !other.isHidden).length === 1;
      const items = [
        { key: 'copy', label: displayText('复制工作表') },
        { key: 'merge', label: displayText('合并到左侧工作表'), disabled: this.menuIndex === 0 },
        { key: 'hide', label: displayText(isHidden ? '取消隐藏工作表' : '隐藏工作表'), disabled: isLastShown },
        { key: 'delete', label: displayText('删除工作表'), disabled: isOnly },
      ];
      this.tabMenu.show(items, left, top);
    });
    tab.on('mousedown', (event) => event.button === 0 && this.startDrag(tab, event));
    if (this.options.canRename) tab.on('dblclick', () => this.startRenaming(tab));
    return tab;
  }

  // ---- dragging

  /** The place that a dragged tab would take: between the tabs whose middles are on both sides of the pointer. */
  private slotAt(x: number, from: number): { index: number; left: number } {
    const others = this.tabs.filter((_, index) => index !== from).map(({ el }) => el.box());
    // The first tab whose middle lies right of the pointer. With others at 0 to 100 and 100 to
    // 200, x = 120 gives index 1 and the marker goes to 100; x = 180 finds none, so the index is 2
    // and the marker goes to the right edge, 200.
    const index = others.findIndex(({ left, width }) => x < left + width / 2);
    const place = index < 0 ? others.length : index;
    return { index: place, left: others[place]?.left ?? others.at(-1)?.right ?? 0 };
  }

  private startDrag(tab: ElementWrapper, { clientX: start }: MouseEvent): void {
    let slot: ReturnType<Bottombar['slotAt']> | undefined;
    this.stopDrag = followPointer(
      ({ clientX }) => {
        // The distance counts only until the first slot is found. After that the marker follows
        // the pointer even back to where the press began.
        if (!slot && Math.abs(clientX - start) < DRAG_START) return;
        slot = this.slotAt(clientX, this.indexOf(tab));
        this.marker.show().offset({ left: slot.left - this.el.box().left - MARKER / 2 });
      },
      () => {
        this.marker.hide();
        // Looked up again on release, as the tabs may have been replaced during the drag. Without
        // a slot the press was a click, and nothing moves.
        const from = this.indexOf(tab);
        if (slot && slot.index !== from) this.actions.move(from, slot.index);
      },
    );
  }

  // ---- other names

  private startRenaming(tab: ElementWrapper): void {
    const index = this.indexOf(tab);
    const { name } = this.tabs[index]!;
    const field = h('input', `${REPORT_PREFIX}-form-input`).val(name);
    let isDone = false;
    const end = (next: string) => {
      if (isDone) return;
      // Set before the text is replaced: that removes the field, which can fire blur and bring
      // control back in here.
      isDone = true;
      // The old name returns first. The new one appears when the owner accepts it and calls
      // setTabs.
      tab.innerText(name);
      if (next !== name) this.renameItem(index, next);
    };
    field.on('blur', () => end(field.val()));
    // Otherwise a press in the field would start a drag of the tab, a click would choose it, and a
    // double click would start another renaming.
    for (const type of ['mousedown', 'click', 'dblclick'] as const) field.on(type, (event) => event.stopPropagation());
    field.on('keydown', (event) => {
      event.stopPropagation();
      // While an input method is composing, Enter confirms its text and must not end the renaming.
      if (event.isComposing) return;
      if (event.key !== 'Enter' && event.key !== 'Escape') return;
      // Escape hands over the old name, which end takes as no change.
      end(event.key === 'Enter' ? field.val() : name);
      // The field is gone, and the keys with it.
      this.tabs[index]?.el.el.focus();
    });
    tab.innerText('').child(field);
    field.el.focus();
    field.el.select();
  }

  /** Asks for another name, and says why it can't be. */
  renameItem(index: number, name: string): void {
    // The tab itself is left out, so a name that counts as the same as its present one is not
    // refused as taken.
    const isTaken = this.tabs.some((tab, other) => other !== index && isSameName(tab.name, name));
    const check = isTaken ? { ok: false as const, reason: '已存在相同名称' } : validateSheetName(name);
    if (check.ok) this.actions.rename(index, name);
    else LmMessage.warning(displayText(check.reason));
  }

  destroy(): void {
    this.stopDrag();
    this.tabMenu.destroy();
    this.moreMenu.destroy();
    this.events.clear();
    this.el.el.remove();
  }
}
