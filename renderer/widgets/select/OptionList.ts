import { nameActiveEntry } from '../base/activeEntry';
import { type ClassValue, cls } from '../base/cls';
import { type Content, replaceContent } from '../base/content';
import { h } from '../base/h';
import { CHECK_OUTLINED_SVG, icon, loadingOutlined } from '../base/icons';
import { displayText } from '../base/texts';
import { MOST_DRAWN_ROWS, VirtualRows } from '../base/VirtualRows';
import { arrangeOptions, type FilterSettings, isGrouped, type SelectEntry, type SelectOption } from './options';

export interface OptionListSettings<Value> extends FilterSettings<Value> {
  options?: readonly SelectEntry<Value>[];
  /** False draws all rows of a long list. */
  virtual?: boolean;
  /** Chosen rows end with a check mark. */
  showCheckIcon?: boolean;
  notFoundContent?: string;
  /** The list says that more options are on their way. */
  loading?: boolean;
  optionRender?: ((option: SelectOption<Value>, info: { index: number }) => Content) | null;
  /** May put something around the finished list. */
  dropdownRender?: ((list: HTMLElement) => unknown) | null;
}

interface OptionListOptions<Value> {
  /** The class names' beginning, "lm-select". */
  prefix: string;
  className?: ClassValue;
  settings: OptionListSettings<Value>;
  onChoose: (value: Value) => void;
}

/** The list of a select, with the row that the keyboard points at. */
export class OptionList<Value> {
  readonly el: HTMLElement;
  private chosen: ReadonlySet<Value> = new Set();
  /** The options in the order of their rows. */
  private shown: readonly SelectOption<Value>[] = [];
  private activeIndex = -1;
  /** Whether the next rendering of the same options stays at its place. */
  private keepsPlace = false;
  private rows: HTMLElement[] = [];
  private virtualRows: VirtualRows | null = null;

  constructor(private readonly options: OptionListOptions<Value>) {
    this.el = h('div', cls(`${options.prefix}-dropdown`, options.className))
      .attr('role', 'listbox')
      .on('mousedown', (event) => {
        // The focus stays where the keyboard works, unless it goes to a field that a caller put into the list.
        if (!(event.target as Element).closest('input, textarea, select, button, a')) event.preventDefault();
      }).el;
  }

  get activeOption(): SelectOption<Value> | undefined {
    return this.shown[this.activeIndex];
  }

  /** Forgets the place in the list, so that the next rendering begins at the top. */
  reset(): void {
    this.keepsPlace = false;
    this.activeIndex = -1;
  }

  /** Draws the list. While it shows the same options, it stays where it is. */
  render(searchText: string, chosen: readonly Value[]): void {
    const { keepsPlace, shown, activeIndex } = this;
    const { scrollTop } = this.scroller;
    this.keepsPlace = true;
    this.draw(searchText, new Set(chosen));
    const isSame =
      shown.length === this.shown.length && shown.every(({ value }, at) => value === this.shown[at]!.value);
    if (!keepsPlace || !isSame) return;
    this.scroller.scrollTop = scrollTop;
    this.setActive(activeIndex);
  }

  /** Moves to the next enabled row, and round the end of the list to its other end. */
  moveActive(step: 1 | -1): void {
    if (this.shown.every(({ disabled }) => disabled)) return;
    let place = this.activeIndex + step;
    while (this.shown[place]?.disabled) place += step;
    const last = this.shown.length - 1;
    this.setActive(place < 0 ? last : place > last ? 0 : place);
    this.reveal(this.activeIndex);
  }

  revealChosen(): void {
    this.reveal(this.shown.findIndex(({ value }) => this.chosen.has(value)));
  }

  private get scroller(): HTMLElement {
    return this.virtualRows?.el ?? this.el;
  }

  private draw(searchText: string, chosen: ReadonlySet<Value>): void {
    const { settings, prefix } = this.options;
    const { options = [], virtual, dropdownRender } = settings;
    const sections = arrangeOptions(options, searchText, settings, chosen);
    this.chosen = chosen;
    this.shown = sections.length === 1 ? sections[0]!.options : sections.flatMap((section) => section.options);
    this.activeIndex = -1;
    this.rows = [];
    // A list that is gone may still report that it was scrolled.
    this.virtualRows?.setCount(0);
    this.virtualRows = null;

    const list: HTMLElement[] = [];
    if (settings.loading) {
      const text = displayText('加载中');
      list.push(h('div', `${prefix}-item-loading`).attr('role', 'status').children(loadingOutlined(), text).el);
    }
    if (this.shown.length === 0) {
      const empty = h('div', `${prefix}-item-empty`).innerText(settings.notFoundContent ?? '').el;
      if (!settings.loading) list.push(empty);
    } else if (virtual !== false && this.shown.length > MOST_DRAWN_ROWS && !isGrouped(options)) {
      this.virtualRows = new VirtualRows({
        listClass: `${prefix}-virtual-list`,
        holderClass: `${prefix}-virtual-holder`,
        render: (place) => this.renderRow(place),
      });
      this.virtualRows.setCount(this.shown.length);
      list.push(this.virtualRows.el);
    } else {
      for (const { header, options } of sections) {
        if (header !== undefined) list.push(h('div', `${prefix}-item-group`).innerText(header).el);
        for (const _option of options) {
          const row = this.renderRow(this.rows.length);
          this.rows.push(row);
          list.push(row);
        }
      }
    }
    this.el.classList.toggle(`${prefix}-dropdown-virtual`, this.virtualRows !== null);
    this.el.replaceChildren(...(dropdownRender ? [wrap(list, dropdownRender)] : list));
  }

  private renderRow(place: number): HTMLElement {
    const { prefix, settings, onChoose } = this.options;
    const option = this.shown[place]!;
    const isChosen = this.chosen.has(option.value);
    const label = String(option.label ?? '');
    const content = h('div', `${prefix}-item-content`);
    replaceContent(content.el, settings.optionRender?.(option, { index: 0 }) ?? label);
    const modifiers = {
      [`${prefix}-item-selected`]: isChosen,
      [`${prefix}-item-disabled`]: option.disabled,
      [`${prefix}-item-active`]: place === this.activeIndex,
    };
    const row = h('div', cls(`${prefix}-item`, modifiers))
      .attr({ role: 'option', 'aria-selected': isChosen, 'aria-disabled': option.disabled || null, title: label })
      .child(content);
    if (isChosen && settings.showCheckIcon) {
      row.child(icon(CHECK_OUTLINED_SVG, `${prefix}-item-state ${prefix}-item-check`));
    }
    return option.disabled ? row.el : row.on('click.stop', () => onChoose(option.value)).el;
  }

  private rowAt(place: number): Element | undefined {
    return this.virtualRows ? this.virtualRows.rowAt(place) : this.rows[place];
  }

  private setActive(place: number): void {
    const active = `${this.options.prefix}-item-active`;
    this.rowAt(this.activeIndex)?.classList.remove(active);
    this.activeIndex = place;
    const row = this.rowAt(place);
    row?.classList.add(active);
    nameActiveEntry(row);
  }

  private reveal(place: number): void {
    if (this.virtualRows && place >= 0) this.virtualRows.reveal(place);
    else this.rows[place]?.scrollIntoView({ block: 'nearest' });
  }
}

function wrap(list: HTMLElement[], render: (list: HTMLElement) => unknown): Element {
  const wrapper = h('div').children(...list).el;
  const shown = render(wrapper);
  return shown instanceof Element ? shown : wrapper;
}
