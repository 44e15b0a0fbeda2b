/*
 * Draws a query's parameters as a table under a tool bar, and keeps the array of parameters and
 * the set of chosen ones behind it. Edits from the bar, a row or the dialog end in #set, which
 * stores the new array, carries the choice over, redraws the rows and triggers "change". setData
 * redraws too but triggers nothing, so loading data does not count as an edit. The element starts
 * hidden, so an owner has to call show() before anything can be seen.
 */
import type { CleanHtml } from '../../kernel/html/markup';
import './designer.css';
import type { QueryParam } from '../../contracts/query';
import { EventRegistry } from '../../widgets/base/events';
import { h } from '../../widgets/base/h';
import { CLOSE_OUTLINED_SVG, DELETE_OUTLINED_SVG, EDIT_OUTLINED_SVG, icon } from '../../widgets/base/icons';
import { LmButton } from '../../widgets/button/LmButton';
import { LmCheckbox } from '../../widgets/choice/LmCheckbox';
import { isYes, layerOf } from '../records';
import { type TextKey, t } from '../texts';
import { type DesignParamsDialog, kindName } from './dialog';
import { moved, withoutParams, withParam } from './links';

interface ListOptions {
  /** With a title bar over the page, in place of a part of a form. */
  isFloating?: boolean;
}

const name = 'lmparams-list';

/** The parameters of a query in their order. */
export class DesignParamsPanel extends EventRegistry<{ change: () => unknown; close: () => unknown }> {
  readonly el = h('div', name).hide().el;
  #params: QueryParam[] = [];
  /**
   * Holds the very objects of #params, so membership goes by identity. Whatever replaces #params
   * has to refill this set, as setData and #set do through #choose.
   */
  readonly #chosen = new Set<QueryParam>();
  readonly #body = h('tbody');
  readonly #all: LmCheckbox;

  constructor(
    private readonly dialog: DesignParamsDialog,
    private readonly options: ListOptions = {},
  ) {
    super();
    const { isFloating } = options;
    const bar = h('div', `${name}_bar`);
    const button = (sign: string, text: TextKey, onClick: () => void) =>
      new LmButton(bar.el, {
        type: 'text',
        size: 'small',
        icon: h('span').attr('aria-hidden', true).innerText(sign).el,
        children: t(text),
        onClick,
      });
    button('+', 'tianjia', () => this.#edit());
    button('−', 'shanchu', () => this.#remove([...this.#chosen]));
    button('↑', 'shangyi', () => this.#move(-1));
    button('↓', 'xiayi', () => this.#move(1));

    const titles: TextKey[] = [
      'chaxunmingcheng',
      'chaxunyangshi',
      ...(isFloating ? (['bitian'] as const) : []),
      'caozuo',
    ];
    const head = h('tr');
    const first = h('th');
    this.#all = new LmCheckbox(first.el, {
      children: '',
      label: t('quanxuan'),
      // Ticking chooses the whole list as it is at that moment, and unticking chooses nothing.
      // Both redraw the rows, so their boxes follow.
      onChange: (checked) => this.#choose(checked ? this.#params : []),
    });
    head.children(first, ...titles.map((title) => h('th').innerText(t(title))));
    if (isFloating) {
      const close = h('button', `${name}_close`).attr({ type: 'button', 'aria-label': t('quxiao') });
      close.child(icon(CLOSE_OUTLINED_SVG)).on('click', () => {
        this.hide();
        this.trigger('close');
      });
      this.el.classList.add(`${name}-floating`);
      this.el.append(h('div', `${name}_title`).children(t('chaxunmianban'), close).el);
    }
    const table = h('table', `${name}_table`).children(h('thead').child(head), this.#body);
    this.el.append(bar.el, h('div', `${name}_rows`).child(table).el);
  }

  show(): void {
    this.el.style.display = '';
  }

  hide(): void {
    this.el.style.display = 'none';
  }

  setData(params: readonly QueryParam[] | null | undefined): void {
    const started = Date.now();
    // The choice is carried over by id, so a parameter without one gets the current time plus its
    // place: the third entry gets started + 2, which keeps ids from one call apart. An id of 0
    // counts as none. The entry is copied first, so the caller's object stays as it was.
    this.#params = (params ?? []).map((param, place) => (param.id ? param : { ...param, id: started + place }));
    this.#choose([]);
  }

  getData(): QueryParam[] {
    // The array is a copy, so a caller can sort or cut it freely, but the parameters in it are the
    // same objects that the list holds.
    return [...this.#params];
  }

  /** By the author. Whoever is chosen and still there stays chosen. */
  #set(params: QueryParam[]): void {
    // An edited parameter may come back as a new object that the set would not recognise, so ids
    // decide. They are read before #choose clears the set. With 2 and 3 chosen and 3 removed, only
    // 2 stays chosen.
    const ids = new Set([...this.#chosen].map(({ id }) => id));
    this.#params = params;
    this.#choose(params.filter(({ id }) => ids.has(id)));
    this.trigger('change');
  }

  #choose(params: readonly QueryParam[]): void {
    this.#chosen.clear();
    for (const param of params) this.#chosen.add(param);
    // Each new row reads its tick from #chosen, so the set has to be filled before the rows are
    // built.
    this.#body.el.replaceChildren(...this.#params.map((param) => this.#row(param)));
    this.#updateAll();
  }

  #updateAll(): void {
    const { size } = this.#chosen;
    // With 2 of 3 chosen the box is unticked and indeterminate, and with 3 of 3 it is ticked. In
    // an empty list both are false, because 0 of 0 must not look like everything.
    this.#all.setChecked(size > 0 && size === this.#params.length);
    this.#all.setIndeterminate(size > 0 && size < this.#params.length);
  }

  #edit(param?: QueryParam): void {
    // The list is read again when the dialog answers, so the result goes into the parameters as
    // they are then. The "+" button passes no parameter, while a row passes its own.
    this.dialog.show(param, this.#params, (changed) => this.#set(withParam(changed, this.#params)));
  }

  #remove(gone: readonly QueryParam[]): void {
    // With nothing chosen the button does nothing, so no "change" is triggered for an unchanged
    // list.
    if (gone.length > 0) this.#set(withoutParams(gone, this.#params));
  }

  /** A cascade keeps its order. */
  #move(step: 1 | -1): void {
    // One chosen parameter with a layer above 0 stops the move for all the chosen ones, not just
    // for itself.
    if ([...this.#chosen].some((param) => layerOf(param) > 0)) return;
    this.#set(moved(this.#params, this.#chosen, step));
  }

  #row(param: QueryParam): HTMLElement {
    const check = h('td');
    new LmCheckbox(check.el, {
      children: '',
      label: param.name,
      checked: this.#chosen.has(param),
      onChange: (checked) => {
        // A single tick changes the set and the box in the head without redrawing, so the row
        // under the pointer stays the same element.
        if (checked) this.#chosen.add(param);
        else this.#chosen.delete(param);
        this.#updateAll();
      },
    });
    const texts = [
      param.name,
      kindName(param),
      ...(this.options.isFloating ? [t(isYes(param.required) ? 'shi' : 'fou')] : []),
    ];
    const actions = h('td', `${name}_actions`);
    const button = (text: TextKey, markup: CleanHtml, onClick: () => void, danger = false) => {
      const made = new LmButton(actions.el, { type: 'link', size: 'small', icon: icon(markup), danger, onClick });
      h(made.rootElement).attr({ title: t(text), 'aria-label': `${t(text)} ${param.name}` });
    };
    button('bianji', EDIT_OUTLINED_SVG, () => this.#edit(param));
    button('shanchu', DELETE_OUTLINED_SVG, () => this.#remove([param]), true);
    return h('tr')
      .children(check, ...texts.map((text) => h('td').attr('title', text).innerText(text)), actions)
      .on('dblclick', () => this.#edit(param)).el;
  }
}
