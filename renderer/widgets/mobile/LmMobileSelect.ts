/*
 * Keeps the values that count in one set and the taps of an open sheet in another, the draft.
 * Opening copies the values into the draft and builds a virtual list; a tap, a search text, new
 * options or a loading state then go through `_drawList`, which works out the rows to show.
 * Confirming turns the draft into the value, writes its labels into the row and calls onChange.
 * With one value a tap confirms and closes the sheet; with several the sheet's confirm button does
 * it.
 */
import './mobile-select.css';
import { Cursor } from '../base/cursor';
import { listenText } from '../base/events';
import { h } from '../base/h';
import { CHECK_OUTLINED_SVG, icon, loadingOutlined } from '../base/icons';
import { displayText } from '../base/texts';
import { VirtualRows } from '../base/VirtualRows';
import type { SelectMode, SelectValue } from '../select/LmSelect';
import { flatOptions, type SelectEntry, type SelectOption, searchOptions } from '../select/options';
import type { LmMobilePopup } from './LmMobilePopup';
import { SheetField, type SheetFieldOptions } from './SheetField';

export interface MobileSelectOptions<Value = unknown, Mode extends SelectMode = undefined> extends SheetFieldOptions {
  options?: readonly SelectEntry<Value>[];
  value?: SelectValue<Value, Mode> | null;
  defaultValue?: SelectValue<Value, Mode> | null;
  /** "multiple" chooses several values, which count when they are confirmed. Without it a tap chooses. */
  mode?: Mode;
  showSearch?: boolean;
  /** With one value: the list begins with a row for none. */
  allowClear?: boolean;
  /** The list says that more options are on their way. */
  loading?: boolean;
  onChange?: ((value: SelectValue<Value, Mode>) => void) | null;
  onDropdownVisibleChange?: ((open: boolean) => void) | null;
}

/** As high as a finger needs it, in pixels. */
const ROW_HEIGHT = 44;

/** Chooses one value of a list on a touch screen, or several. */
export class LmMobileSelect<Value = unknown, Mode extends SelectMode = undefined> extends SheetField<
  SelectValue<Value, Mode>,
  MobileSelectOptions<Value, Mode>
> {
  private _options: readonly SelectOption<Value>[] = [];
  private _values: ReadonlySet<Value>;
  /** What is chosen in the open sheet. */
  private _draft = new Set<Value>();
  /**
   * Null while no sheet is open, which tells `_drawList` that there is nothing to draw.
   */
  private _rows: VirtualRows | null = null;
  /**
   * The rows by their place in the list, where null is the row for none. With that row in front,
   * option 0 is at place 1.
   */
  private _shown: readonly (SelectOption<Value> | null)[] = [];
  private _searchText = '';
  private readonly _state = h('div');

  constructor(container: Node, options?: MobileSelectOptions<Value, Mode>) {
    // Taken from the argument, because `this.options` does not exist before super() has returned.
    const confirmText = options?.mode ? displayText('确定') : null;
    super('-select', { placeholder: displayText('请选择'), confirmText }, options);
    this._state.addClass(`${this._stem}-state`);
    // `_toValues` reads the mode from `this.options`. A value of null falls back to the default
    // just as an absent one does.
    this._values = this._toValues(this.options.value ?? this.options.defaultValue);
    this._options = flatOptions(this.options.options ?? []);
    this._mount(container);
    this._updateText();
  }

  /**
   * With one value and nothing chosen this is undefined. With several it is a new array in the
   * order of choosing, which the caller may change without touching the set.
   */
  getValue(): SelectValue<Value, Mode> {
    const values = [...this._values];
    return (this._isMultiple ? values : values[0]) as SelectValue<Value, Mode>;
  }

  /**
   * Does not call onChange. Null and undefined clear the choice.
   */
  setValue(value: SelectValue<Value, Mode> | null | undefined): void {
    this._values = this._toValues(value);
    this._updateText();
    // Several values are on their way to be confirmed: those stay.
    if (!this._isMultiple) this._draft = new Set(this._values);
    this._drawList();
  }

  /**
   * Chosen values stay even if the new options lack them; the row then shows the bare value.
   * Options that arrive late replace it by their label here.
   */
  setOptions(options: readonly SelectEntry<Value>[]): void {
    this.options.options = options;
    this._options = flatOptions(options);
    this._updateText();
    this._drawList();
  }

  setLoading(loading: boolean): void {
    this.options.loading = loading;
    this._drawList();
  }

  protected _fillSheet(sheet: LmMobilePopup): HTMLElement | undefined {
    // A copy, so that a sheet closed without confirming leaves the values as they were.
    this._draft = new Set(this._values);
    this._searchText = '';
    const content = h('div', `${this._stem}-content`);
    if (this.options.showSearch) {
      const search = h('input', `${this._stem}-search`);
      search.attr({ type: 'search', placeholder: displayText('搜索'), 'aria-label': displayText('搜索') });
      listenText(search.el, (text) => {
        this._searchText = text;
        this._drawList();
      });
      content.child(search);
    }
    this._rows = new VirtualRows({
      listClass: `${this._stem}-list`,
      holderClass: '',
      rowHeight: ROW_HEIGHT,
      // The row is looked up when the list asks for it, so `_shown` must be up to date before
      // setCount() is called.
      render: (place) => this._renderRow(this._shown[place]!),
    });
    this._rows.el.setAttribute('role', 'listbox');
    this._rows.el.tabIndex = 0;
    const cursor = new Cursor(this._rows.el);
    // Listens on the content around both, so that keys pressed in the search field can move
    // through the list too.
    content.on('keydown', (event) => {
      if (cursor.press(event.key)) event.preventDefault();
    });
    sheet.contentElement.append(content.children(this._state, this._rows.el).el);
    // Has to come before the search for the chosen row, as it fills `_shown`.
    this._drawList();
    const chosen = this._shown.findIndex((option) => option && this._draft.has(option.value));
    // Waits a frame because the sheet is shown only after this method has returned. It may have
    // closed by then, hence the `?.`. If nothing chosen is in the list, findIndex gives -1 and the
    // list starts at place 0.
    requestAnimationFrame(() => this._rows?.reveal(Math.max(0, chosen)));
    this.options.onDropdownVisibleChange?.(true);
    return this._rows.el;
  }

  /**
   * Called by the sheet's confirm button and, with one value, by `_choose`. It does not compare
   * with the old values: choosing the same one again calls onChange too.
   */
  protected _confirm(): void {
    this._values = this._draft;
    this._updateText();
    this.options.onChange?.(this.getValue());
  }

  protected override _onClosed(): void {
    this._rows = null;
    this.options.onDropdownVisibleChange?.(false);
  }

  private get _isMultiple(): boolean {
    return Boolean(this.options.mode);
  }

  /**
   * Only null and undefined mean no choice; 0, false and an empty text are values. With several, a
   * value that is no array becomes a set of one, and duplicates collapse. With one value an array
   * is itself the value.
   */
  private _toValues(value: SelectValue<Value, Mode> | null | undefined): Set<Value> {
    if (value == null) return new Set();
    return new Set(this._isMultiple && Array.isArray(value) ? (value as Value[]) : [value as Value]);
  }

  private _updateText(): void {
    const labels = new Map(this._options.map(({ value, label }) => [value, label]));
    // A value without an option, or whose label is null, is shown as itself. For 1 and 299 the
    // test expects "Customer 1、Customer 299".
    const texts = Array.from(this._values, (value) => String(labels.get(value) ?? value));
    this._showText(texts.length > 0 ? texts.join(displayText('、')) : null);
  }

  private _drawList(): void {
    if (!this._rows) return;
    const found = searchOptions(this._options, this._searchText, null);
    // A search hides the row for none, so that an empty result can be told from a list.
    const hasNone = !this._isMultiple && this.options.allowClear && !this._searchText;
    this._shown = hasNone ? [null, ...found] : found;
    // Loading goes before "no data", and shows above options that are already there. An empty text
    // hides the line.
    const text = this.options.loading ? displayText('加载中') : found.length === 0 ? displayText('暂无数据') : '';
    this._state.el.replaceChildren(...(this.options.loading ? [loadingOutlined()] : []), text);
    this._state.is_show(text);
    // Needed also when the count is the same: after a tap only the marks of the rows differ.
    this._rows.setCount(this._shown.length);
  }

  /** A row for an option, or the one for no choice. */
  private _renderRow(option: SelectOption<Value> | null): HTMLElement {
    // The row for none carries the mark while the draft is empty.
    const isChosen = option ? this._draft.has(option.value) : this._draft.size === 0;
    const label = option ? String(option.label ?? option.value) : this.options.placeholder;
    const row = h('div', `${this._stem}-item`)
      .active(isChosen, `${this._stem}-item-selected`)
      .attr({ role: 'option', 'aria-selected': isChosen, 'aria-disabled': option?.disabled || null })
      .child(h('span', `${this._stem}-item-label`).innerText(label ?? ''));
    if (isChosen) row.child(icon(CHECK_OUTLINED_SVG, `${this._stem}-item-check`));
    return option?.disabled ? row.el : row.on('click', () => this._choose(option)).el;
  }

  private _choose(option: SelectOption<Value> | null): void {
    // Confirms before closing, so that onChange comes ahead of the report that the sheet has
    // closed.
    if (!this._isMultiple) {
      this._draft = new Set(option ? [option.value] : []);
      this._confirm();
      this._sheet?.close();
    } else if (option && !this._draft.delete(option.value)) {
      // Reached only if delete() found nothing to remove, so a second tap on a row takes its value
      // back.
      this._draft.add(option.value);
    }
    this._drawList();
  }
}
