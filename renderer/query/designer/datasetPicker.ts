/*
 * Offers datasets in a searchable list of checkboxes beside a list of those already chosen. The
 * map of chosen datasets is the one source of truth: ticking, removing, clearing and new data
 * change it, and then both sides are drawn from it. A search changes only what is listed, so a
 * chosen dataset stays chosen while it is filtered out. Listeners hear of a confirmed choice, a
 * wish for fresh data, or an update.
 */
import './picker.css';
import type { Id, Json } from '../../contracts/widget';
import { EventRegistry, listenText } from '../../widgets/base/events';
import { h } from '../../widgets/base/h';
import { CLOSE_OUTLINED_SVG, icon } from '../../widgets/base/icons';
import { LmButton } from '../../widgets/button/LmButton';
import { LmCheckboxGroup } from '../../widgets/choice/LmCheckboxGroup';
import { LmModal } from '../../widgets/modal/LmModal';
import { t } from '../texts';

export interface DatasetRecord extends Json {
  id: Id;
  name: string;
  /** A second name, which people know better. */
  oname?: string;
}

interface PickerOptions {
  dataList?: readonly DatasetRecord[];
  /** The names of those that are chosen at first. */
  select?: readonly string[];
}

const name = 'lmparams-picker';

/**
 * An empty second name counts as none, so the first name is shown.
 */
const shownName = (dataset: DatasetRecord) => dataset.oname || dataset.name;

/** Chooses datasets for a report from a list that can be searched. */
export class CustomDatasetDialog extends EventRegistry<{
  /** The reader wants the list anew. */
  refresh: (chosen: DatasetRecord[]) => unknown;
  submit: (chosen: DatasetRecord[]) => unknown;
  /**
   * Triggered only if `setDatasetList` is called with `isUpdate`; `update` doesn't do so.
   */
  updated: (chosen: DatasetRecord[]) => unknown;
}> {
  #datasets: readonly DatasetRecord[] = [];
  /**
   * What callers asked for, not what is ticked now. It is kept so that a later list can be matched
   * against the same names.
   */
  #selectedNames: readonly string[] = [];
  /** By their ids, in the order in which they were chosen. */
  readonly #chosen = new Map<string, DatasetRecord>();
  readonly #search = h('input', `${name}_search me_input lm-field`);
  readonly #found: LmCheckboxGroup<string>;
  readonly #count = h('span', `${name}_count`);
  readonly #list = h('div', `${name}_chosen`);
  readonly #modal: LmModal;

  constructor(options: PickerOptions = {}) {
    super();
    const hint = t('shurusousuoguanjianci');
    this.#search.attr({ type: 'text', placeholder: hint, 'aria-label': hint, autocomplete: 'off' });
    listenText(this.#search.el, (text) => this.search(text));
    const tools = h('div', `${name}_bar`).child(this.#search);
    new LmButton(tools.el, { children: t('shuaxin'), onClick: () => this.trigger('refresh', this.getSelectData()) });
    const left = h('div', `${name}_left`).child(tools);
    this.#found = new LmCheckboxGroup<string>(left.el, {
      label: this.getTitle(),
      className: `${name}_found`,
      onChange: (ids) => this.#check(ids),
    });
    const bar = h('div', `${name}_bar`).children(h('span').innerText(t('yixuan')), this.#count);
    new LmButton(bar.el, {
      type: 'link',
      size: 'small',
      children: t('qingkong'),
      onClick: () => this.clearSelectListEl(),
    });
    this.#modal = new LmModal({
      title: this.getTitle(),
      content: h('div', name).children(left, h('div', `${name}_right`).children(bar, this.#list)).el,
      width: 700,
      centered: true,
      okText: t('queding2'),
      cancelText: t('quxiao2'),
      // `void` drops what the listeners return, so the modal gets no result to act on.
      onOk: () => void this.trigger('submit', this.getSelectData()),
    });
    // Needs the widgets above, since it ends in a search and a redraw.
    this.update(options);
  }

  getTitle(): string {
    return t('tianjiashujuji');
  }

  show(): void {
    this.#modal.open();
  }

  hide(): void {
    this.#modal.close();
  }

  destroy(): void {
    this.#found.destroy();
    this.#modal.destroy();
  }

  /**
   * A part that is left out keeps its last value, but the choice is started over from the wanted
   * names in any case; ticks made by the reader are lost.
   */
  update({ dataList = this.#datasets, select = this.#selectedNames }: PickerOptions): void {
    this.#selectedNames = select;
    this.setDatasetList(dataList);
  }

  /** Lists other datasets. Those that the options name are chosen, and no others. */
  setDatasetList(datasets: readonly DatasetRecord[], isUpdate = false): void {
    this.#datasets = datasets;
    this.#chosen.clear();
    for (const wanted of this.#selectedNames) {
      // The first match wins. With ids 12 and 3 both named '订单', the wanted name '订单' chooses 12
      // alone. A name that no dataset has is passed over.
      const dataset = datasets.find((one) => one.oname === wanted || one.name === wanted);
      if (dataset) this.#chosen.set(String(dataset.id), dataset);
    }
    // Applies the text still in the search box to the new list, and redraws the choice as well.
    this.search(this.#search.val());
    if (isUpdate) this.trigger('updated', this.getSelectData());
  }

  getDatasetList(): readonly DatasetRecord[] {
    return this.#datasets;
  }

  /** Those with whole numbers as ids come first, by their ids. */
  getSelectData(): DatasetRecord[] {
    // Object keys that are whole numbers are put in ascending order: choosing 12 and then 3 gives
    // 3, 12. Other ids follow in the order in which they were chosen.
    return Object.values(Object.fromEntries(this.#chosen));
  }

  emptyInput(): void {
    this.#search.val('');
  }

  search(text: string): void {
    // Either name may contain the text, with upper and lower case told apart. The empty text is
    // part of each name, so it lists everything.
    const found = this.#datasets.filter((dataset) => [dataset.oname, dataset.name].some((one) => one?.includes(text)));
    this.#found.setOptions(found.map((dataset) => ({ value: String(dataset.id), label: shownName(dataset) })));
    this.#draw();
  }

  clearSelectListEl(): void {
    this.#chosen.clear();
    this.#draw();
  }

  /** Of the found datasets exactly these are chosen. The others stay as they are. */
  #check(ids: readonly string[]): void {
    const checked = new Set(ids);
    // Only listed datasets can have been unticked. If 5 is chosen but the search shows just 12 and
    // 3, its absence from the list says nothing, and it stays.
    for (const { value } of this.#found.options.options as { value: string }[])
      if (!checked.has(value)) this.#chosen.delete(value);
    // Newly ticked datasets join the end of the map; those already there keep their place.
    for (const dataset of this.#datasets) {
      const id = String(dataset.id);
      if (checked.has(id) && !this.#chosen.has(id)) this.#chosen.set(id, dataset);
    }
    this.#draw();
  }

  #draw(): void {
    // Passes on the filtered-out ids too, so that their boxes are ticked when a wider search lists
    // them again.
    this.#found.setValue([...this.#chosen.keys()]);
    // Chosen out of all datasets, not out of those found: one of three reads 1/3 during a search
    // as well.
    this.#count.innerText(`${this.#chosen.size}/${this.#datasets.length}`);
    this.#list.el.replaceChildren(
      ...Array.from(this.#chosen, ([id, dataset]) => {
        const text = shownName(dataset);
        const remove = () => {
          this.#chosen.delete(id);
          this.#draw();
        };
        return h('button', `${name}_dataset`)
          .attr({ type: 'button', title: text })
          .children(h('span').innerText(text), icon(CLOSE_OUTLINED_SVG))
          .on('click', remove).el;
      }),
    );
  }
}
