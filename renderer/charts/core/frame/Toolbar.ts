/*
 * Turns a widget's toolbar settings into a row of icon buttons, some with a drop-down menu, beside
 * a tab that folds the row away. Settings are matched with actions by their type, and a press or a
 * menu choice leads to the run function of the action, called with the widget. Both a press and a
 * refresh end by marking the buttons again, through a list of functions that is filled while the
 * buttons are built. That list and the list of menus belong to the present row, so both are
 * emptied before another row takes its place.
 */
import { isRecord } from '../../../kernel/records';
import { EventRegistry } from '../../../widgets/base/events';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { DOUBLE_LEFT_OUTLINED_SVG, DOUBLE_RIGHT_OUTLINED_SVG, icon } from '../../../widgets/base/icons';
import { type Placement, Popup } from '../../../widgets/base/popup';
import type { Interactions } from '../../contracts';
import { chartshow } from '../base/chartshow';
import { cssPrefix } from '../base/cssPrefix';
import type { FrameHost } from './host';
import { applyThemeCSS } from './themeCss';
import { TOOLBAR_ACTIONS, type ToolbarAction, type ToolbarButton } from './toolbarActions';

export const TOOLBAR_HEIGHT = 30;

const ROW = `${cssPrefix}-chart_ejectEl`;
const MENU = `${ROW}_menu`;

export interface MenuItem {
  key: string;
  label: string | ElementWrapper;
}

/** The buttons of a widget, with a tab that folds them away. */
export class Toolbar extends EventRegistry {
  readonly el: ElementWrapper = h('div', `${cssPrefix}-chart_toolbar`);
  /** Folded away. */
  isTab = false;
  needShow: boolean;
  private readonly widget: FrameHost;
  private readonly row = h('div', ROW);
  private readonly tab = h('button', `${cssPrefix}-chart_TabEl`).attr('type', 'button');
  private dropdowns: Popup[] = [];
  /** The buttons as they were built last. */
  private shown = '';
  /**
   * One function for each button, added in createButton; it marks its own element from what the
   * widget says at that moment.
   */
  private states: (() => void)[] = [];

  constructor({ that }: { that: FrameHost }) {
    super();
    this.widget = that;
    // Has to follow the assignment of widget, because the isOffered of an action is asked with it.
    this.needShow = this.showToolbar(that.interactions);
    this.tab
      .children(
        icon(DOUBLE_RIGHT_OUTLINED_SVG, `${cssPrefix}-chart_expand`),
        icon(DOUBLE_LEFT_OUTLINED_SVG, `${cssPrefix}-chart_collapse`),
      )
      .on('click.stop', () => this.fold(!this.isTab));
    this.el.css('height', `${TOOLBAR_HEIGHT}px`);
    this.el.child(h('div', `${cssPrefix}-chart_tabToolbar`).children(this.row, this.tab));
    this.updateItems(that.interactions);
    this.fold(false);
  }

  /** Authors may have a chart begin with so many points. A limit of its own, or what readers have chosen, counts more. */
  private limitAtFirst({ toolbar }: Interactions): void {
    const { extensions, TRUNCATION_PARMAS } = this.widget;
    // Searches all buttons with a known action, also those that isOffered would leave out of the
    // row.
    const limit = buttonsOf(toolbar).find(({ button }) => button.type === 4 && button.CTL?.init);
    if (!limit || extensions.dataLimit?.show || TRUNCATION_PARMAS.use !== undefined) return;
    // The number is at least 1: 50 stays 50, while 0, -5 or a text that is no number gives 1.
    this.widget.OUT_EXEC_TRUNCATION?.({ use: true, num: Math.max(1, Number(limit.button.CTL!.initNum) || 1) });
  }

  showToolbar({ toolbar }: Interactions): boolean {
    this.needShow = buttonsOf(toolbar).some(({ action }) => isOffered(action, this.widget));
    return this.needShow;
  }

  /** Shows the toolbar also when the settings name no button. */
  showTabEl(): void {
    this.needShow = true;
    this.tab.show();
  }

  ToolbarDisplay(): void {
    this.el.css('display', this.needShow ? 'block' : 'none');
  }

  /** Builds the buttons anew when they have changed: a refresh must not close a menu that a user has open. */
  updateItems(interactions: Interactions): void {
    this.showToolbar(interactions);
    const buttons = buttonsOf(interactions.toolbar).filter(({ action }) => isOffered(action, this.widget));
    // The language belongs to the comparison, since a title is translated while its button is
    // built and would otherwise stay in the former language.
    const shown = JSON.stringify([chartshow.getLang(), buttons.map(({ button }) => button)]);
    if (shown !== this.shown) {
      this.destroyDropdowns();
      this.states = [];
      this.row.el.replaceChildren(...buttons.map(({ button, action }) => this.createButton(button, action).el));
    }
    this.shown = shown;
    this.limitAtFirst(interactions);
    this.showStates();
    this.ToolbarDisplay();
  }

  /**
   * Gives 0 while the toolbar is folded, since fold takes the row out of the layout.
   */
  getEjectElWidth(): number {
    return this.row.el.offsetWidth;
  }

  /** Opens a menu at a press on the trigger. One menu of the toolbar is open at most. */
  setupDropdownMenu(
    container: ElementWrapper,
    trigger: ElementWrapper,
    items: readonly MenuItem[],
    callback: (key: string) => void,
    placement: Placement = 'bottomLeft',
  ): void {
    const menu = h('div', MENU).attr('role', 'menu');
    const close = () => {
      // Comes before closing: focus inside a menu that disappears would be lost, and a keyboard
      // user could not go on from the trigger.
      if (menu.el.contains(document.activeElement)) trigger.el.focus();
      dropdown.close();
    };
    const dropdown = new Popup({
      anchor: trigger.el,
      element: menu.el,
      owner: container.el,
      rules: { placement, gap: 4, clamp: 4, flip: 4 },
      onDismiss: close,
    });
    const entries = items.map(({ key, label }) =>
      h('button', `${MENU}_item`)
        .attr({ type: 'button', role: 'menuitem', 'data-key': key })
        .child(typeof label === 'string' ? createDropdownLabel(label) : label)
        .on('click.stop', () => {
          callback(key);
          close();
        }),
    );
    menu.children(...entries);
    const move = (event: KeyboardEvent) => {
      if (!dropdown.isOpen || !(event.key === 'ArrowDown' || event.key === 'ArrowUp')) return;
      event.preventDefault();
      // Is -1 while the focus is still on the trigger, so that Down begins at the first entry and
      // Up at the last.
      const place = entries.findIndex(({ el }) => el === document.activeElement);
      const next = event.key === 'ArrowDown' ? place + 1 : Math.max(place, 0) - 1;
      // Goes round at both ends. With three entries, Down from the last gives 3 % 3 = 0, and Up
      // from the first gives -1, which at() reads as the last.
      entries.at(next % entries.length)?.el.focus();
    };
    menu.on('keydown', move);
    // From here on the menu is closed when another one opens and destroyed when the row is
    // rebuilt, whoever asked for it.
    this.dropdowns.push(dropdown);
    trigger
      .attr({ 'aria-haspopup': 'menu' })
      .on('keydown', move)
      .on('click.stop', () => {
        // Read before the loop, which closes this menu too; read later, it would be false and a
        // second press would open the menu again.
        const wasOpen = dropdown.isOpen;
        for (const one of this.dropdowns) one.close();
        if (wasOpen) return;
        // Done at opening and not at building, so that a theme changed in between is taken up.
        applyThemeCSS(this.widget, menu.el);
        dropdown.open();
      });
  }

  /** Takes the menus off the page. */
  destroyDropdowns(): void {
    for (const dropdown of this.dropdowns) dropdown.destroy();
    this.dropdowns = [];
  }

  private fold(isFolded: boolean): void {
    this.isTab = isFolded;
    this.tab.attr({ 'aria-label': chartshow.t('gongjulan'), 'aria-expanded': !isFolded }).active(isFolded, 'folded');
    this.row.css(isFolded ? { opacity: 0, display: 'none' } : { opacity: 1, display: 'flex' });
  }

  /** Marks the buttons of what is switched on. */
  private showStates(): void {
    for (const show of this.states) show();
  }

  private createButton(button: ToolbarButton, action: ToolbarAction): ElementWrapper {
    const name = button.text || chartshow.t(action.name);
    const element = h('button', `${ROW}_btn`)
      .attr({ type: 'button', title: name, 'aria-label': name })
      .child(icon(action.icon));
    // An action without isActive leaves its button unmarked.
    this.states.push(() => element.active(action.isActive?.(this.widget) ?? false));
    const run = (choice = '') => {
      action.run(this.widget, button, choice);
      // Marks all buttons again and not just this one, since one action can change the state that
      // another button shows.
      this.showStates();
    };
    // Asked once, while the button is built; the menu keeps these choices until updateItems builds
    // the row anew.
    const choices = action.choices?.(button, this.widget) ?? [];
    // With choices, a press opens the menu and run receives the key of the entry; without them, a
    // press runs the action directly.
    if (choices.length > 0) this.setupDropdownMenu(this.el, element, choices, run, 'bottomRight');
    else element.on('click.stop', () => run());
    return element;
  }
}

/** The plain label of a menu's entry. */
export const createDropdownLabel = (text: string): ElementWrapper => h('span').innerText(text);

const isOffered = (action: ToolbarAction, widget: FrameHost) => action.isOffered?.(widget) ?? true;

/**
 * Pairs buttons with actions in the order of the settings. Anything but an array gives no buttons,
 * and entries that are no records or have a type without an action drop out. The type goes through
 * Number, so 4 and "4" find the same action.
 */
function buttonsOf(toolbar: unknown): { button: ToolbarButton; action: ToolbarAction }[] {
  const buttons = (Array.isArray(toolbar) ? toolbar : []).filter(isRecord) as unknown as ToolbarButton[];
  return buttons.flatMap((button) => {
    const action = TOOLBAR_ACTIONS[Number(button.type)];
    return action ? [{ button, action }] : [];
  });
}
