/*
 * Lists widgets in foldable groups under a search field. Typing rebuilds the whole list from the
 * given groups, so whatever must outlast a search is kept in the object and not in the elements.
 * An entry leaves the palette either by click, through the add callback, or by drag, as JSON under
 * the key DRAGGED.
 */
import type { PaletteEntry } from '../../../contracts/designer';
import { h } from '../../../widgets/base/h';
import { icon, SEARCH_OUTLINED_SVG } from '../../../widgets/base/icons';
import { LmInput } from '../../../widgets/input/LmInput';
import { CustomScrollbar } from '../../../widgets/layout/CustomScrollbar';
import { DRAGGED } from '../../canvas/gestures/PaletteDrop';
import { entryPicture, type KeyedGroup } from '../../palette';
import { t } from '../texts';

/** The widgets that can be placed: they are dragged to their place, or come with a click. */
export class Palette {
  readonly el = h('div', 'lmchart-td_leftTab');
  readonly #list = h('div', 't_accordion');
  readonly #search: LmInput;
  readonly #bar: CustomScrollbar;
  /** Groups that were folded stay so during a search. */
  readonly #folded = new Set<string>();

  constructor(
    private readonly groups: readonly KeyedGroup[],
    private readonly add: (entry: PaletteEntry) => void,
    /** Hosts with a heading of their own leave this one out. */
    title: string | null = t('rongqikongjian'),
  ) {
    const field = h('div', 'l_t_input');
    this.#search = new LmInput(field.el, {
      placeholder: t('sousuo'),
      allowClear: true,
      prefix: icon(SEARCH_OUTLINED_SVG),
      onInput: () => this.#show(),
    });
    this.#bar = new CustomScrollbar(this.#list.el);
    this.el.children(title === null ? null : h('div', 'l_t_head').innerText(title), field, this.#list);
    this.#show();
  }

  #show(): void {
    // Case is ignored on both sides, and 'bar' also finds 'Stacked Bar'. An empty field matches
    // every entry, so all groups that have entries are shown.
    const text = String(this.#search.getValue() ?? '').toLowerCase();
    const found = this.groups
      .map((group) => ({
        ...group,
        childArr: group.childArr.filter((entry) => entry.text.toLowerCase().includes(text)),
      }))
      .filter(({ childArr }) => childArr.length > 0);
    const empty = h('div', 'lmchart-l_empty').innerText(t('meiyouzhaodao'));
    // The old elements are thrown away here, and with them their listeners and the fold state they
    // displayed.
    this.#list.el.replaceChildren(...(found.length > 0 ? found.map((group) => this.#group(group)) : [empty.el]));
  }

  #group({ key, text, childArr }: KeyedGroup): HTMLElement {
    const content = h('div', 'content').children(...childArr.map((entry) => this.#item(entry)));
    const title = h('button', 'title t_title').attr('type', 'button').innerText(text);
    const show = () => {
      const isOpen = !this.#folded.has(key);
      title.attr('aria-expanded', isOpen);
      content.is_show(isOpen);
    };
    title.on('click', () => {
      // delete tells whether the key was there: the first click finds nothing and adds it, which
      // folds the group, and the second removes it, which opens the group again.
      if (!this.#folded.delete(key)) this.#folded.add(key);
      show();
    });
    show();
    return h('section').children(title, content).el;
  }

  #item(entry: PaletteEntry): HTMLElement {
    const { type, text } = entry;
    // The picture is not draggable itself. Otherwise the browser would drag the image in place of
    // the button, without the entry's data.
    return h('button', 'c_item')
      .attr({ type: 'button', title: text, draggable: true, 'data-type': type })
      .children(
        h('img', 'c_i_img').attr({ src: entryPicture(entry), alt: '', draggable: false }),
        h('span', 'c_i_title').innerText(text),
      )
      .on('click', () => this.add(entry))
      .on('dragstart', ({ dataTransfer }) => dataTransfer?.setData(DRAGGED, JSON.stringify(entry))).el;
  }

  destroy(): void {
    this.#bar.destroy();
    this.#search.destroy();
  }
}
