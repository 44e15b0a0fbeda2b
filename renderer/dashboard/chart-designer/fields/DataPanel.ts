/*
 * Shows the dataset of the edited widget, with its fields, its parameters and a choice of how many
 * rows to read. The session holds the data: the panel passes choices on to it and draws its state
 * whenever `update` is called, for the first time at the end of the constructor. Fields leave the
 * panel in two ways, one at a time through `add`, or alone or together through the drag. Lists are
 * drawn anew only when the session has another dataset object, so the chosen fields last until
 * then.
 */
import type { DataSource } from '../../../contracts/dashboard';
import type { DatasheetColumn } from '../../../contracts/data';
import { FieldType } from '../../../contracts/widget';
import type { CleanHtml } from '../../../kernel/html/markup';
import { openAddress } from '../../../platform/openAddress';
import { listenDrag } from '../../../widgets/base/drag';
import type { Release } from '../../../widgets/base/events';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { CALENDAR_SVG, EDIT_OUTLINED_SVG, icon, lines, STATUS_ICONS } from '../../../widgets/base/icons';
import { displayText } from '../../../widgets/base/texts';
import { iconButton } from '../../../widgets/button/iconButton';
import { LmButton } from '../../../widgets/button/LmButton';
import { LmCheckbox } from '../../../widgets/choice/LmCheckbox';
import { LmInput } from '../../../widgets/input/LmInput';
import { CustomScrollbar } from '../../../widgets/layout/CustomScrollbar';
import { LmTooltip } from '../../../widgets/popover/LmTooltip';
import { LmSelect } from '../../../widgets/select/LmSelect';
import { NUMBER_SVG, TEXT_SVG } from '../../designer-panels/icons';
import { isOnServer } from '../../runtime/data/parameters';
import type { Session } from '../binding/Session';
import { t } from '../texts';
import type { FieldDrag } from './FieldDrag';

const REFRESH_SVG = lines('M13.4 8A5.4 5.4 0 1 1 11.6 4', 'M11.8 1.4v2.8H9');

/**
 * Types without an entry here get the sign for text in `fieldItem`.
 */
const TYPE_ICONS: Partial<Record<FieldType, CleanHtml>> = {
  [FieldType.date]: CALENDAR_SVG,
  [FieldType.number]: NUMBER_SVG,
};

/** In pixels: the least height of the fields, and of what lies below them. */
const LEAST_FIELDS = 30;
const LEAST_PARAMETERS = 150;
/** So many fields are seen at once; of more, somebody looks for a name. */
const FEW_FIELDS = 15;

/** The dataset of the widget, its fields to drag, or to bind with Enter or a double click, and its parameters. */
export class DataPanel {
  readonly el = h('div', 'lmchart-l_data');
  readonly #fields = h('div', 'lmchart-l_fields').attr({ role: 'listbox', 'aria-multiselectable': 'true' });
  readonly #params = h('div', 'lmchart-l_params');
  readonly #search: LmInput;
  readonly #select: LmSelect<DataSource>;
  readonly #open: ElementWrapper;
  readonly #rows: LmCheckbox;
  readonly #hint: LmTooltip;
  readonly #hintText = h('span');
  readonly #releases: Release[];
  /**
   * Holds the column objects themselves, not their names. Those of another dataset are other
   * objects, so the set is emptied whenever the fields are drawn anew.
   */
  readonly #chosen = new Set<DatasheetColumn>();
  /**
   * There only while the fields could not be read, so it is destroyed apart from the lasting
   * widgets.
   */
  #retry?: LmButton;
  /**
   * The dataset object drawn last. It is undefined at first, so that the first update draws the
   * lists.
   */
  #shown?: object;

  constructor(
    private readonly session: Session,
    private readonly drag: FieldDrag,
    isFixed: boolean,
    /** Puts a field where fields of its kind mostly stand. */
    private readonly add: (column: DatasheetColumn) => void,
  ) {
    const { dataSheets } = session.edited;
    this.#open = iconButton(EDIT_OUTLINED_SVG, t('dakaishujuji'), () => this.#openSheet());
    const head = h('div', 'lmchart-l_dataSheet').children(
      h('span', 'lmchart-l_dataSheet_name').innerText(t('shujuji')),
      this.#open,
      iconButton(REFRESH_SVG, t('chongxinduquziduan'), () => session.refresh()),
    );
    const holder = h('div', 'lmchart-l_dataSheet_input');
    this.#select = new LmSelect<DataSource>(holder.el, {
      placeholder: t('xuanzeshujuji'),
      ...(dataSheets.length === 0 && { notFoundContent: t('kanbanmeiyoushujuji') }),
      allowClear: true,
      showSearch: dataSheets.length > 8,
      disabled: isFixed,
      onChange: (source) => session.choose(source),
    });
    this.#search = new LmInput(holder.el, {
      size: 'small',
      allowClear: true,
      label: t('sousuo'),
      placeholder: t('sousuo'),
      onInput: () => this.#find(),
    });
    const splitter = h('div', 'lmchart-l_resize')
      .attr({ role: 'separator', 'aria-orientation': 'horizontal', 'aria-label': t('tiaozhenggaodu'), tabindex: 0 })
      .child(h('span', 'lmchart-l_resize_span'));
    const box = h('div', 'lmchart-l_fpBox').children(this.#fields, splitter, this.#params);
    // The scrollbars are bound to these two elements, so drawing replaces their children and never
    // the elements.
    const bars = [new CustomScrollbar(this.#fields.el), new CustomScrollbar(this.#params.el)];
    const foot = h('div', 'lmchart-l_dc_prow');
    this.#rows = new LmCheckbox(foot.el, {
      children: t('chakansuoyoushuju'),
      onChange: (checked) => session.seeAllRows(checked),
    });
    const hint = h('span', 'lmchart-l_prompt')
      .attr({ tabindex: 0, 'aria-label': t('tishi') })
      .child(icon(STATUS_ICONS.info));
    foot.child(hint);
    this.#hint = new LmTooltip(hint.el, { title: this.#hintText.el, placement: 'top' });
    this.el.children(head, holder, box, foot);
    this.#releases = [this.#split(box.el, splitter.el), ...bars.map((bar) => () => bar.destroy())];
    // Has to come last: it sets the select, the checkbox and the text of the hint, which must
    // exist by then.
    this.update();
  }

  update(): void {
    const { session } = this;
    const { dataset, savedLimit, seesAllRows } = session;
    const { source } = dataset;
    // The options come before the value, so that the value is among them when it is set.
    if (dataset !== this.#shown) this.#offer(source);
    this.#select.setValue(source);
    // The editor of a dataset is opened by its id, so the button shows only for one on the server
    // that has an id.
    this.#open.is_show(source && isOnServer(source) && source.id !== undefined);
    // With a saved limit the box stays unchecked, even if the session sees all rows.
    this.#rows.setValue(seesAllRows && savedLimit === 0);
    this.#hintText.innerText(
      savedLimit > 0 ? t('duzhezhikandao', { count: savedLimit }) : t('quxiaogouxuan', { count: session.previewRows }),
    );
    // Select, checkbox and hint follow each call, the lists only another dataset object. A session
    // that has read new columns must therefore give a new object; drawing at each call would lose
    // the chosen fields and the search text.
    if (dataset === this.#shown) return;
    this.#shown = dataset;
    this.#showFields();
    this.#showParams();
  }

  /** One that the dashboard no longer has is still that of the widget. */
  #offer(source: DataSource | undefined): void {
    const { dataSheets } = this.session.edited;
    // Compared by identity, so an equal copy of a listed source would be offered as a second
    // entry. The list of the session is not changed: a longer one is made.
    const offered = source && !dataSheets.includes(source) ? [...dataSheets, source] : dataSheets;
    this.#select.setOptions(offered.map((one) => ({ value: one, label: one.name || String(one.id) })));
  }

  /**
   * Missing columns mean that they are still being read; an empty list means that there are none,
   * either because the dataset has no fields or because no dataset is chosen. A failed reading is
   * asked for first, as it goes before both.
   */
  #showFields(): void {
    const { source, columns, isLost } = this.session.dataset;
    this.#chosen.clear();
    this.#retry?.destroy();
    this.#retry = undefined;
    const say = (text: string) => this.#fields.el.replaceChildren(h('div', 'lmchart-l_empty').innerText(text).el);
    if (isLost) {
      say(t('ziduanmeiyouduqu'));
      // Made after the message, because `say` replaces everything in the list and would take the
      // button out again.
      this.#retry = new LmButton(this.#fields.el, {
        children: t('zaishiyici'),
        size: 'small',
        onClick: () => this.session.refresh(),
      });
    } else if (!columns) say(t('zhengzaiduqu'));
    else if (columns.length > 0) this.#fields.el.replaceChildren(...columns.map((column) => this.#item(column)));
    else if (source) say(t('meiyouziduan'));
    else say(t(this.session.edited.dataSheets.length > 0 ? 'xianxuanzeshujuji' : 'kanbanmeiyoushujuji'));
    // The search shows from 16 fields on.
    h(this.#search.rootElement).is_show((columns?.length ?? 0) > FEW_FIELDS);
    // The new fields are all visible, so an old search text must not stay above them.
    this.#search.setValue('');
  }

  /**
   * Fields are hidden, not removed: one that is chosen stays so while the search hides it, and
   * still goes along in a drag. Capitals do not matter, and an empty text shows all.
   */
  #find(): void {
    const text = this.#search.getValue().trim().toLowerCase();
    for (const item of this.#fields.el.querySelectorAll<HTMLElement>('[data-id]')) {
      h(item).is_show(item.dataset.id!.toLowerCase().includes(text));
    }
  }

  #item(column: DatasheetColumn): HTMLElement {
    const choose = () => {
      // `delete` tells whether the column was in the set, so this one call both takes it out and
      // decides whether it has to go in. A double click brings two clicks first, which leaves the
      // choice as it was.
      const isChosen = !this.#chosen.delete(column);
      if (isChosen) this.#chosen.add(column);
      item.active(isChosen).attr('aria-selected', isChosen);
    };
    const item = fieldItem(column)
      .attr({
        role: 'option',
        'aria-selected': false,
        tabindex: 0,
        'data-id': column.name,
        'data-type': column.data_type,
      })
      .on('click', choose)
      .on('dblclick', () => this.add(column))
      .on('keydown', (event) => {
        if (event.key !== ' ' && event.key !== 'Enter') return;
        // Otherwise the space bar would also scroll the list.
        event.preventDefault();
        if (event.key === ' ') choose();
        else this.add(column);
      })
      .on('pointerdown', (press) => {
        // All that are chosen go along, unless another one is taken.
        const dragged = () => {
          // The order is that of the dataset, not of the clicks. With fields A, B, C, of which C
          // and then A were chosen, dragging A takes A and C, while dragging B takes B alone.
          const all = this.session.dataset.columns ?? [];
          return { columns: this.#chosen.has(column) ? all.filter((one) => this.#chosen.has(one)) : [column] };
        };
        const label = () =>
          dragged()
            .columns.map(({ name }) => name)
            .join(displayText('、'));
        this.drag.follow(press, label, dragged);
      });
    return item.el;
  }

  /** Fields that were dropped are no longer chosen. */
  unchoose(): void {
    this.#chosen.clear();
    // The marks are taken off the items in place; drawing the list anew would also clear the
    // search.
    for (const item of this.#fields.el.querySelectorAll('.active')) {
      item.classList.remove('active');
      item.setAttribute('aria-selected', 'false');
    }
  }

  #showParams(): void {
    const { params, columns = [] } = this.session.dataset;
    // Keeps the first parameter of each name: of a, b, a the last one finds its name at place 0,
    // not at its own place 2, and is left out.
    const own = params.filter(({ name }, place) => params.findIndex((other) => other.name === name) === place);
    const title = h('div', 'lmchart-l_field_title').innerText(t('canshu'));
    this.#params.el.replaceChildren(
      title.el,
      ...own.map(({ name, column_id }) => {
        // A parameter that stands for a column has its type.
        const column = columns.find((one) => [one.o_name, one.name].some((key) => key === column_id || key === name));
        // Without a matching column the type is text. The item gets no listeners here, so a
        // parameter can be neither chosen nor dragged.
        const item = fieldItem({ name, data_type: column?.data_type ?? FieldType.text });
        return item.addClass('lmchart-l_fields_item_noDrop').el;
      }),
    );
  }

  #openSheet(): void {
    const { source } = this.session.dataset;
    // Only a missing id stops it; an id of 0 would still open.
    if (source?.id === undefined) return;
    const address = `/datasheet-editor?${new URLSearchParams({ id: String(source.id) })}`;
    (this.session.options.openAddress ?? openAddress)(address, '_blank');
  }

  /** The border between fields and parameters follows the pointer, or the arrow keys. */
  #split(box: HTMLElement, splitter: HTMLElement): Release {
    const set = (height: number) => {
      // The height is kept as a share of this room, so the border moves along when the box changes
      // its size. In a room of 400 a wish for 300 is cut to 400 - 150 = 250, which is 62.5%.
      const room = box.clientHeight - splitter.offsetHeight;
      // The upper limit is applied last, so in a small room the parameters win: with 160 the
      // fields get 10, less than their own least height.
      const next = Math.min(Math.max(height, LEAST_FIELDS), room - LEAST_PARAMETERS);
      this.#fields.css('flex', `0 0 ${(next / room) * 100}%`);
    };
    // Each move is reckoned from where the drag began, not from the last step, so the border meets
    // the pointer again after it was held at a limit.
    let from = { y: 0, height: 0 };
    splitter.addEventListener('keydown', (event) => {
      // Other keys find no step here and keep their usual effect.
      const way = { ArrowUp: -16, ArrowDown: 16 }[event.key];
      if (!way) return;
      event.preventDefault();
      set(this.#fields.el.offsetHeight + way);
    });
    return listenDrag(splitter, {
      start: ({ clientY }) => {
        from = { y: clientY, height: this.#fields.el.offsetHeight };
      },
      move: ({ clientY }) => set(from.height + clientY - from.y),
    });
  }

  /**
   * Ends the listeners and the widgets, but does not take `el` out of the document.
   */
  destroy(): void {
    for (const release of this.#releases) release();
    this.#retry?.destroy();
    for (const widget of [this.#select, this.#search, this.#rows, this.#hint]) widget.destroy();
  }
}

/** A field with the sign of its type. */
export const fieldItem = ({ name, data_type }: Pick<DatasheetColumn, 'name' | 'data_type'>) =>
  h('div', 'lmchart-l_fields_item').children(
    icon(TYPE_ICONS[data_type] ?? TEXT_SVG, 'lmchart-l_fields_img'),
    h('span', 'lmchart-l_fields_name').innerText(name).attr('title', name),
  );
