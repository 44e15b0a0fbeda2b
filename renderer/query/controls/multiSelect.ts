/*
 * Builds a field with a panel for choosing several values from a long list. The choice lives in
 * one map, from which the tags, the count and the ticks are drawn. What the reader does goes
 * through _choose or _toggle, which change the map, redraw and then call onMSelect; setValue
 * changes it without that call. _drawPanel works out the options to show from the search text and
 * either the whole list or the choice, and the virtual rows fetch them by index. Options should
 * come before values, which are matched against them.
 */
import './multiSelect.css';
import type { QueryOption } from '../../contracts/query';
import { listenText } from '../../widgets/base/events';
import { h } from '../../widgets/base/h';
import { CLOSE_OUTLINED_SVG, DOWN_OUTLINED_SVG, icon, loadingOutlined } from '../../widgets/base/icons';
import { applyElementStyles, type StyleRecord } from '../../widgets/base/styles';
import { displayText } from '../../widgets/base/texts';
import { VirtualRows } from '../../widgets/base/VirtualRows';
import { LmCheckbox } from '../../widgets/choice/LmCheckbox';
import { PopupField, type PopupFieldOptions } from '../../widgets/picker/PopupField';
import { TagLine } from '../../widgets/select/TagLine';
import { optionOf } from '../form/options';
import { type TextKey, t } from '../texts';

export interface LMSelectOptions extends PopupFieldOptions {
  options?: readonly QueryOption[];
  /** Of the field. */
  inputWrapperCss?: StyleRecord;
  /** The reader has changed the choice. */
  onMSelect?: (() => void) | null;
  /** The list has opened. */
  onMShow?: (() => void) | null;
}

const ROW_HEIGHT = 30;
const name = 'lmparams-select';

/** Chooses several values of a list that may be very long. The field shows the first one, and how many others there are. */
export class LMSelect extends PopupField<unknown[], LMSelectOptions> {
  private _options: readonly QueryOption[];
  /** By the texts of their values, in the order in which they were chosen. */
  private _chosen = new Map<string, QueryOption>();
  /** The options that the list shows. */
  private _shown: readonly QueryOption[] = [];
  /**
   * Kept in lower case, as _drawPanel lowers only the names.
   */
  private _searchText = '';
  private _isLoading = false;
  /** The list shows nothing but what was chosen when it was asked for. */
  private _showsChosen = false;

  private readonly _tags: TagLine<QueryOption>;
  private readonly _placeholder = h('span', `${name}_placeholder`).innerText(t('qingxuanze2'));
  private readonly _search = h('input', `${name}_search lm-field`);
  private readonly _count = h('span', `${name}_count`);
  private readonly _actions: HTMLButtonElement[];
  private readonly _chosenSwitch: HTMLButtonElement;
  private readonly _state = h('div', `${name}_state`).attr('role', 'status');
  private readonly _rows = new VirtualRows({
    listClass: `${name}_list`,
    holderClass: '',
    rowHeight: ROW_HEIGHT,
    // The index is within range because _drawPanel sets _shown before it gives its length to the
    // rows.
    render: (place) => this._renderRow(this._shown[place]!),
  });

  constructor(container: Node, options?: LMSelectOptions) {
    super({ stem: 'params-select', box: '_field', panel: '_panel', icon: '_arrow' }, { allowClear: true }, options);
    this._options = this.options.options ?? [];
    this._tags = new TagLine<QueryOption>({
      className: `${name}_tags`,
      renderTag: (option) => this._renderTag(option),
      renderRest: (count) => h('span', `${name}_tag`).innerText(`+${count}`).el,
    });
    applyElementStyles(this._box, this.options.inputWrapperCss);
    this._box.append(this._tags.el, this._placeholder.el);

    // The lists are worked out on the click, since options and choice change later. All three act
    // on the whole list, whatever the search shows: with 10,000 options and one chosen, inverting
    // leaves 9,999.
    this._actions = [
      this._button('quanxuan', () => this._options),
      this._button('quanbuxuan', () => []),
      this._button('fanxuan', () => this._options.filter(({ value }) => !this._chosen.has(String(value)))),
    ];
    this._chosenSwitch = this._action('zhikanyixuan', () => this._setShowsChosen(!this._showsChosen));
    this._search.attr({ type: 'text', placeholder: t('qingshurusousuoguanjianci'), autocomplete: 'off' });
    this._search.attr('aria-label', t('qingshurusousuoguanjianci'));
    this.own(
      listenText(this._search.el, (text) => {
        this._searchText = text.toLowerCase();
        this._refreshPanel();
      }),
    );
    const bar = h('div', `${name}_bar`).children(...this._actions, this._count, this._chosenSwitch);
    // The arrow keys begin in the list, above which the bar stands.
    this._panel.append(this._search.el, this._state.el, this._rows.el, bar.el);
    this._rows.el.setAttribute('role', 'listbox');
    this._rows.el.ariaMultiSelectable = 'true';
    this._mount(container, DOWN_OUTLINED_SVG, { gap: 4, flip: 4, clamp: 4, shift: true, minWidth: 260 });
    // Nothing is chosen yet, so this brings up the placeholder.
    this._update();
  }

  getValue(): unknown[] {
    // A map keeps the order of insertion, so the values come in the order of choosing.
    return Array.from(this._chosen.values(), ({ value }) => value);
  }

  /** Values that no option has are left out, unless the options are still to come. */
  setValue(values: unknown): void {
    // An empty text, null and undefined mean no choice. Any other single value becomes a list of
    // one, 0 and false included.
    const list = Array.isArray(values) ? values : values === '' || values == null ? [] : [values];
    const isPending = this._options.length === 0;
    // With options present, ['3', 1, 'gone'] keeps the options 3 and 1. With none, all three stay,
    // named by their own texts until a later setValue finds their options.
    const options = list.flatMap(
      (value) => optionOf(this._options, value) ?? (isPending ? { name: String(value), value } : []),
    );
    this._setChosen(options);
    this._refreshPanel();
  }

  /** The choice stays. */
  setOptions(options: readonly QueryOption[]): void {
    // The chosen entries keep the names they had, even if the new options name them otherwise.
    this._options = options;
    this._refreshPanel();
    this._update();
  }

  nUpdateIptions(options: readonly QueryOption[]): void {
    this.setOptions(options);
  }

  /** The choice ends. */
  updateOptions(options: readonly QueryOption[]): void {
    // In this order, setValue redraws the panel with the new options. onMSelect is not called, as
    // the reader did nothing.
    this.setOptions(options);
    this.setValue([]);
  }

  /** The list says that more options are on their way, and keeps what it has. */
  setLoading(loading: boolean): void {
    if (loading === this._isLoading) return;
    this._isLoading = loading;
    this._refreshPanel();
  }

  getCurrentOptions(): QueryOption[] {
    // Before any options have come, the chosen ones stand in for them. Values are given as texts,
    // except null.
    const options = this._options.length > 0 ? this._options : [...this._chosen.values()];
    return options.map((option) => ({ name: option.name, value: option.value === null ? null : String(option.value) }));
  }

  protected _prepare(): void {
    this._searchText = '';
    // Setting the value from code raises no input event, so _searchText is emptied separately.
    this._search.val('');
    this._showsChosen = false;
    this._rows.el.scrollTop = 0;
    this._drawPanel();
  }

  protected override _onOpenChange(open: boolean): void {
    if (!open) return;
    // Without preventScroll the browser could scroll the page to bring the search field into view.
    this._search.el.focus({ preventScroll: true });
    this.options.onMShow?.();
  }

  protected _drawPanel(): void {
    const { _searchText: text, _chosen: chosen } = this;
    // A copy of the choice, so an option unticked in this view stays in the list until the next
    // redraw and can be ticked again.
    const source = this._showsChosen ? [...chosen.values()] : this._options;
    // The search text is taken literally, and an empty one keeps the whole source.
    this._shown = text ? source.filter((option) => option.name.toLowerCase().includes(text)) : source;
    // Loading goes before emptiness: while options are on their way, an empty list is not reported
    // as having no data.
    const state = this._isLoading ? displayText('加载中') : this._shown.length === 0 ? displayText('暂无数据') : '';
    this._state.el.replaceChildren(...(this._isLoading ? [loadingOutlined()] : []), state);
    this._state.is_show(state);
    this._rows.setCount(this._shown.length);
    this._updateBar();
  }

  protected _onClear(): void {
    this._choose([]);
  }

  private _setShowsChosen(shows: boolean): void {
    this._showsChosen = shows;
    // The two views differ in length, so the old scroll position means nothing in the new one.
    this._rows.el.scrollTop = 0;
    this._refreshPanel();
  }

  private _setChosen(options: readonly QueryOption[]): void {
    // Values with the same text, such as 1 and '1', count as one: the later option replaces the
    // earlier but keeps its place.
    this._chosen = new Map(options.map((option) => [String(option.value), option]));
    this._update();
  }

  /** By the reader, for the whole list. */
  private _choose(options: readonly QueryOption[]): void {
    this._setChosen(options);
    this._refreshPanel();
    // Comes last, so that getValue already returns the new choice when it is called from there.
    this.options.onMSelect?.();
  }

  private _toggle(option: QueryOption, isChosen: boolean): void {
    const key = String(option.value);
    // Ticking an option again puts it at the end: of 3 and 1, taking 3 out and back gives 1, 3.
    if (isChosen) this._chosen.set(key, option);
    else this._chosen.delete(key);
    this._update();
    // Only the bar is redrawn, not the rows, which keeps the list still under the reader's
    // pointer. The row that was clicked updates itself.
    this._updateBar();
    this.options.onMSelect?.();
  }

  /** The field itself. */
  private _update(): void {
    const chosen = [...this._chosen.values()];
    // At most one tag; the others are summed up, so five chosen options show the first and "+4".
    this._tags.render(chosen, 1);
    this._placeholder.is_show(chosen.length === 0);
    this._setFilled(chosen.length > 0);
  }

  private _updateBar(): void {
    this._count.innerText(`${this._chosen.size} / ${this._options.length}`);
    // Off while only the choice is on view, as these actions reach options that are not listed
    // then.
    for (const button of this._actions) button.disabled = this._showsChosen;
    this._chosenSwitch.ariaPressed = String(this._showsChosen);
  }

  private _action(text: TextKey, run: () => void): HTMLButtonElement {
    // The arrow keys lead here too, as the Tab key leaves the list.
    const button = h('button', `${name}_action`).attr({ type: 'button', 'aria-selected': 'false' }).innerText(t(text));
    return button.on('click', run).el;
  }

  private _button(text: TextKey, chosen: () => readonly QueryOption[]): HTMLButtonElement {
    return this._action(text, () => this._choose(chosen()));
  }

  private _renderTag(option: QueryOption): HTMLElement {
    // The click stops here, so the field around the tag does not take it as its own.
    const remove = h(icon(CLOSE_OUTLINED_SVG, `${name}_remove`)).on('click.stop', () => {
      if (this.options.disabled) return;
      // The list closes first because _toggle leaves the rows alone, and an open one would go on
      // showing the tick.
      this._setOpen(false);
      this._toggle(option, false);
    });
    return h('span', `${name}_tag`)
      .attr('title', option.name)
      .children(h('span', `${name}_tag-text`).innerText(option.name), remove).el;
  }

  private _renderRow(option: QueryOption): HTMLElement {
    // Read from the map at each rendering, so a row that is scrolled away and drawn again has the
    // right tick.
    const isChosen = this._chosen.has(String(option.value));
    const row = h('div', `${name}_row`).attr({ role: 'option', title: option.name, 'aria-selected': isChosen });
    new LmCheckbox(row.el, {
      children: option.name,
      checked: isChosen,
      onChange: (checked) => {
        row.attr('aria-selected', checked);
        this._toggle(option, checked);
        // The reader goes on typing.
        this._search.el.focus({ preventScroll: true });
      },
    });
    return row.el;
  }
}
