/*
 * Draws a field for choosing one or several values and keeps it in step with a list in a popup.
 * The chosen values, the options indexed by value and the search text are the shared state, from
 * which _updateDisplay draws the field and _renderDropdown the list. Choices by mouse or key
 * change the values and report through onChange, while setValue and setOptions redraw without
 * reporting. Whether there are tags and a search field is settled in the constructor.
 */
import '../picker/end-icon.css';
import './select.css';
import type { ClassValue } from '../base/cls';
import { type Content, replaceContent } from '../base/content';
import { listenText } from '../base/events';
import { applyFieldLook, type FieldLook, type FieldStatus } from '../base/field';
import { h } from '../base/h';
import { CLOSE_OUTLINED_SVG, CLOSE_SVG, DOWN_OUTLINED_SVG, drawing, icon } from '../base/icons';
import { type GetPopupContainer, Popup } from '../base/popup';
import { applyElementStyles, type StyleRecord } from '../base/styles';
import { displayText } from '../base/texts';
import { type ValueOptions, ValueWidget } from '../base/ValueWidget';
import { OptionList, type OptionListSettings } from './OptionList';
import { flatOptions, type SelectEntry, type SelectOption } from './options';
import { type MaxTagCount, TagLine } from './TagLine';

export type { SelectEntry, SelectOption } from './options';

export type SelectMode = string | null | undefined;

/** A list of values when the select has a mode, else one value or none. */
export type SelectValue<Value, Mode extends SelectMode> = Mode extends string ? Value[] : Value | undefined;

export interface SelectOptions<Value = unknown, Mode extends SelectMode = undefined>
  extends FieldLook,
    ValueOptions,
    OptionListSettings<Value> {
  /**
   * Null or undefined gives way to defaultValue; 0, an empty string and false count as values.
   */
  value?: SelectValue<Value, Mode> | null;
  defaultValue?: SelectValue<Value, Mode> | null;
  /** "multiple" chooses several values. */
  mode?: Mode;
  /** The most values that can be chosen; 0 sets no limit. */
  maxCount?: number | null;
  /**
   * Without a number, all tags are shown until there are more than MOST_DRAWN_ROWS values; from
   * then on the line behaves as "responsive".
   */
  maxTagCount?: MaxTagCount;
  showSearch?: boolean;
  /** Without several values: the field for the search text is only there while the list is open. */
  hideSearchWhenClosed?: boolean;
  allowClear?: boolean;
  placeholder?: string;
  labelRender?: ((option: SelectOption<Value>) => Content) | null;
  /** In place of the arrow: an element, a text or the markup of an icon. */
  suffixIcon?: Content;
  getPopupContainer?: GetPopupContainer;
  className?: ClassValue;
  classNames?: { popup?: ClassValue };
  style?: StyleRecord | null;
  styles?: { popup?: StyleRecord | null };
  onChange?: ((value: SelectValue<Value, Mode>) => void) | null;
  onSearch?: ((searchText: string) => void) | null;
  onDropdownVisibleChange?: ((open: boolean) => void) | null;
}

/** In pixels. */
const READABLE_WIDTH = 160;

/**
 * These keys open a closed list. Other keys can open it too, through the text they put into the
 * search field.
 */
const OPENING_KEYS = ['Enter', ' ', 'ArrowDown'];

/** Chooses one value of a list, or several when it has a mode. */
export class LmSelect<Value = unknown, Mode extends SelectMode = undefined> extends ValueWidget<
  SelectValue<Value, Mode>,
  SelectOptions<Value, Mode>
> {
  /** The chosen values in the order of choice; at most one without a mode. */
  private _values: readonly Value[];
  /**
   * Looked up by identity, so an object as a value has to be the same object in the options and in
   * the chosen values.
   */
  private _optionByValue = new Map<Value, SelectOption<Value>>();
  /**
   * The text the list is filtered by. _setSearchText writes it together with the field, so that
   * both agree.
   */
  private _searchText = '';

  private readonly _selection: HTMLElement;
  private readonly _placeholder: HTMLElement;
  private readonly _search: HTMLInputElement | null;
  /**
   * Null without a mode; the drawing code tests this field to tell the two kinds of select apart.
   */
  private readonly _tags: TagLine<Value> | null;
  private readonly _clearIcon: HTMLElement;
  private readonly _list: OptionList<Value>;
  private readonly _popup: Popup;

  /**
   * The order matters: the tag line takes the search field into itself, the root takes both, and
   * the popup needs the root and the list. setDisabled and _updateDisplay read the popup's state,
   * so they come after it.
   */
  constructor(container: Node & { _lmSelect?: unknown }, options?: SelectOptions<Value, Mode>) {
    const defaults: SelectOptions<Value, Mode> = {
      size: 'middle',
      variant: 'outlined',
      showSearch: Boolean(options?.mode),
      showCheckIcon: Boolean(options?.mode),
      notFoundContent: displayText('暂无数据'),
    };
    super(defaults, options);
    const { value, defaultValue, placeholder, classNames, styles, getPopupContainer } = this.options;
    // A width such as "200px" gives 200; a missing or unreadable one gives NaN and so 0.
    const minWidth = Number.parseFloat(String(styles?.popup?.minWidth)) || 0;
    this._values = this._toValues(value ?? defaultValue);
    this._indexOptions();

    this._selection = this._element('span', '-select-selection-item');
    this._placeholder = this._element('span', '-select-selection-placeholder');
    this._placeholder.textContent = placeholder ?? '';
    this._search = this.options.showSearch ? this._renderSearch() : null;
    this._tags = this._isMultiple ? this._renderTags() : null;
    this._clearIcon = icon(CLOSE_SVG, this._cls('-select-clear-icon', '-end-clear', '-field-clear'));
    this._root = this._render();
    container.appendChild(this._root);
    // Other parts of a designer refill the select through the element that holds it.
    container._lmSelect = this;
    // The container may hold a newer select by then, whose entry must stay.
    this.own(() => {
      if (container._lmSelect === this) delete container._lmSelect;
    });

    this._list = new OptionList({
      prefix: this._cls('-select'),
      className: classNames?.popup,
      settings: this.options,
      onChoose: (chosen) => this._onSelectItem(chosen),
    });
    applyElementStyles(this._list.el, styles?.popup);
    this._popup = new Popup({
      anchor: this._root,
      owner: this._root,
      element: this._list.el,
      getPopupContainer,
      // A narrow select in a canvas that was made smaller gets a wider list, whose text keeps its size.
      rules: () => {
        // A field 80 wide asks for 80 and one 300 wide for 160, unless the popup's own minWidth is
        // larger. offsetWidth ignores transforms, so a field that is merely painted smaller still
        // gets its readable width.
        const readable = Math.min(this.rootElement.offsetWidth, READABLE_WIDTH);
        return { gap: 4, flip: 4, clamp: 4, shift: true, minWidth: Math.max(minWidth, readable) };
      },
      onDismiss: () => this._setOpen(false),
    });
    this._bindEvents();
    this._setFields(container, this._root, ...(this._search ? [this._search] : []));
    this.setDisabled(Boolean(this.options.disabled));
    this.setStatus(this.options.status);
    this._updateDisplay();
  }

  getValue(): SelectValue<Value, Mode> {
    // The list is a copy, so a caller that changes it does not change the selection. Without a
    // mode an empty selection gives undefined.
    return (this._isMultiple ? [...this._values] : this._values[0]) as SelectValue<Value, Mode>;
  }

  /**
   * Does not call onChange, so a handler may call it without starting a loop. Null and undefined
   * empty the selection.
   */
  setValue(value: SelectValue<Value, Mode> | null | undefined): void {
    this._values = this._toValues(value);
    this._refresh();
  }

  setOptions(options: readonly SelectEntry<Value>[]): void {
    // The list holds this same object as its settings and reads the new options at its next
    // rendering. Chosen values stay even when no option has them any more; they then show as their
    // own text.
    this.options.options = options;
    this._indexOptions();
    this._refresh();
  }

  /** While it loads, the list says so and keeps what it has. */
  setLoading(loading: boolean): void {
    this.options.loading = loading;
    this._refresh();
  }

  /**
   * Leaves an open list open and marks it as disabled. Tags are not redrawn here, which is why
   * their remove icons ask for the state at the click.
   */
  setDisabled(disabled: boolean): void {
    this.options.disabled = disabled;
    this._list.el.toggleAttribute('data-disabled', disabled);
    this.rootElement.classList.toggle(this._cls('-select-disabled'), disabled);
    this.rootElement.setAttribute('aria-disabled', String(disabled));
    applyFieldLook(this.rootElement, { disabled });
    if (this._search) this._search.disabled = disabled;
    this._updateSearch();
    // The browser takes the focus from a field that is disabled, and the list would hear no key any more.
    if (!disabled && this._popup.isOpen && document.activeElement === document.body) this.focus();
  }

  override focus(): void {
    // A hidden field cannot take the focus, so the root stands in for it, as it does when there is
    // no field.
    (this._search?.hidden === false ? this._search : this.rootElement).focus();
  }

  override destroy(): void {
    this._popup.destroy();
    super.destroy();
  }

  protected override _showStatus(status: FieldStatus): void {
    this._markStatus(this.rootElement, '-select-status', status);
    applyFieldLook(this.rootElement, { status });
  }

  private get _isMultiple(): boolean {
    return Boolean(this.options.mode);
  }

  private _toValues(value: SelectValue<Value, Mode> | null | undefined): Value[] {
    if (value == null) return [];
    // With a mode, a lone value becomes a list of one. Without a mode an array is itself one
    // value, so [1, 2] gives [[1, 2]].
    return this._isMultiple && Array.isArray(value) ? [...value] : [value as Value];
  }

  private _indexOptions(): void {
    // Of options with the same value the first one gives the label.
    const options = flatOptions(this.options.options ?? []).reverse();
    // A Map keeps the last entry of a key, hence the reversed order: of A and B with the same
    // value, B goes in first and A replaces it. flatOptions returns a new array, so the caller's
    // order is untouched.
    this._optionByValue = new Map(options.map((option) => [option.value, option]));
  }

  private _labelOf(value: Value): string {
    // A missing or null label gives way to the value; a label of 0 or an empty string is kept.
    return String(this._optionByValue.get(value)?.label ?? value);
  }

  private _render(): HTMLElement {
    const { size, variant, className, style, suffixIcon } = this.options;
    const root = this._element(
      'div',
      [
        '-select',
        `-select-${variant}`,
        {
          '-select-multiple': this._isMultiple,
          '-select-sm': size === 'small',
          '-select-lg': size === 'large',
        },
      ],
      className,
    );
    applyFieldLook(root, { size, variant });
    applyElementStyles(root, style);
    root.setAttribute('role', 'combobox');
    root.setAttribute('aria-haspopup', 'listbox');
    root.setAttribute('aria-expanded', 'false');

    // With tags the search field already stands inside the tag line, so it is added to the
    // selector only without them.
    const selector = this._element('div', '-select-selector');
    if (this._tags) selector.append(this._tags.el, this._placeholder);
    else selector.append(...(this._search ? [this._search] : []), this._selection, this._placeholder);

    const arrow = icon(DOWN_OUTLINED_SVG, this._cls('-select-arrow-icon'));
    // A clone leaves the caller's element where it is and lets several selects be given the same
    // one; appending the element itself would move it.
    if (suffixIcon instanceof Node) replaceContent(arrow, suffixIcon.cloneNode(true) as Element);
    else if (suffixIcon) replaceContent(arrow, drawing(String(suffixIcon)) ?? suffixIcon);
    root.append(selector, this._clearIcon, arrow);
    return root;
  }

  private _renderSearch(): HTMLInputElement {
    const search = this._element('input', ['-select-selection-search-input', '-select-search-input']);
    search.type = 'text';
    search.autocomplete = 'off';
    return search;
  }

  private _renderTags(): TagLine<Value> {
    const stem = this._cls('-select-selection');
    return new TagLine<Value>({
      className: `${stem}-tags`,
      responsiveClass: `${stem}-tags-responsive`,
      search: this._search,
      renderTag: (value) => this._renderTag(value, `${stem}-item`),
      renderRest: (count) => h('span', `${stem}-item-tag ${stem}-item-rest`).innerText(`+${count}`).el,
    });
  }

  private _renderTag(value: Value, stem: string): HTMLElement {
    const label = this._labelOf(value);
    // The click must not reach the root, where _onClick would open or close the list.
    const remove = h(icon(CLOSE_OUTLINED_SVG, `${stem}-remove`)).on('click.stop', () => {
      if (!this.options.disabled) this._removeValue(value);
    });
    return h('span', `${stem}-tag`)
      .attr('title', label)
      .children(h('span', `${stem}-tag-content`).innerText(label), remove).el;
  }

  private _bindEvents(): void {
    this._guard(this._list.el);
    this.listen(this.rootElement, 'click', (event) => this._onClick(event));
    this.listen(this.rootElement, 'keydown', (event) => this._onKeyDown(event));
    this.listen(this._clearIcon, 'click', (event) => this._onClear(event));
    if (this._search) {
      this.listen(this._search, 'input', () => this._updateSearch());
      this.own(listenText(this._search, (text) => this._onSearchInput(text)));
    }
    const { maxTagCount } = this.options;
    // With a fixed number of tags the width does not matter. Otherwise each new width can change
    // how many fit, and the observer's first report also covers a select that had no size when it
    // was built.
    if (this._tags && (maxTagCount === 'responsive' || maxTagCount == null)) {
      const observer = new ResizeObserver(() => this._updateDisplay());
      observer.observe(this.rootElement);
      this.own(() => observer.disconnect());
    }
  }

  /** Shows the value and, while it is open, the list as they are now. */
  private _refresh(): void {
    this._updateDisplay();
    if (this._popup.isOpen) this._renderDropdown();
  }

  private _renderDropdown(): void {
    this._list.render(this._searchText, this._values);
  }

  private _updateDisplay(): void {
    if (this._tags) {
      this._tags.render(this._values, this.options.maxTagCount);
    } else {
      const [value] = this._values;
      // A value without an option gets a makeshift one, so that labelRender still receives an
      // option to draw.
      const option =
        value === undefined ? undefined : (this._optionByValue.get(value) ?? { label: this._labelOf(value), value });
      replaceContent(this._selection, option && (this.options.labelRender?.(option) ?? this._labelOf(option.value)));
    }
    // Has to follow the drawing, since it looks at whether the selection has any content.
    this._updateSearch();
  }

  /** While the list is open, the text field stands in the place of the chosen value and shows it as a hint. */
  private _updateSearch(): void {
    const { allowClear, disabled, hideSearchWhenClosed } = this.options;
    const { isOpen } = this._popup;
    // Reads the field itself, so the placeholder gives way on the input event, before the text has
    // become the search text.
    const isSearching = Boolean(this._search?.value);
    const isEmpty = this._values.length === 0;
    const showsText = this._tags ? !isEmpty : this._selection.hasChildNodes();
    this._placeholder.hidden = isSearching || showsText;
    this._clearIcon.hidden = !allowClear || isEmpty || Boolean(disabled);
    if (this._search) {
      // An example: with "Berlin" chosen, the open and empty field shows "Berlin" as its hint, and
      // the first letter typed replaces it.
      const hint = isOpen && !isSearching && !this._tags && !isEmpty ? this._labelOf(this._values[0]!) : '';
      this._search.placeholder = hint;
      this._search.hidden = Boolean(hideSearchWhenClosed) && !this._tags && !isOpen;
      // Hidden by visibility, the chosen value keeps its box in the layout while the field is
      // used.
      this._selection.style.visibility = isOpen ? 'hidden' : '';
    }
    // Without a text field, the select itself is what the keyboard reaches.
    this.rootElement.tabIndex = disabled || (this._search && !this._search.hidden) ? -1 : 0;
  }

  /**
   * Setting the value from code fires no input event, so this does not come back as typing.
   */
  private _setSearchText(text: string): void {
    this._searchText = text;
    if (this._search) this._search.value = text;
  }

  /**
   * Does nothing when the state is already right, so callers need not ask first. Text and place
   * are cleared before the drawing, so that each opening begins with the unfiltered list. The
   * display is updated before the focus moves, because that is what brings a hidden search field
   * back.
   */
  private _setOpen(open: boolean): void {
    if (open === this._popup.isOpen) return;
    // Read before closing, which can hide the element that has the focus.
    const hadFocus = this.rootElement.contains(document.activeElement);
    this.rootElement.classList.toggle(this._cls('-select-open'), open);
    this.rootElement.toggleAttribute('data-open', open);
    this.rootElement.setAttribute('aria-expanded', String(open));
    this._setSearchText('');
    this._list.reset();
    if (open) {
      this._renderDropdown();
      this._popup.open();
      // Rows can only be scrolled into view once the list is laid out, so this follows the
      // opening.
      if (!this._tags) this._list.revealChosen();
    } else {
      this._popup.close();
    }
    this._updateDisplay();
    if (open || (!this._popup.returnFocus() && hadFocus)) this.focus();
    this.options.onDropdownVisibleChange?.(open);
  }

  private _onClick(event: MouseEvent): void {
    const target = event.target as Node;
    if (this.options.disabled || this._list.el.contains(target)) return;
    // A click into the search field of an open list places the caret and must not close it.
    if (!(this._popup.isOpen && target === this._search)) this._setOpen(!this._popup.isOpen);
  }

  private _onClear(event: MouseEvent): void {
    // Otherwise the click would go on to the root and toggle the list.
    event.stopPropagation();
    this._setSearchText('');
    this._changeValues([]);
  }

  private _onSearchInput(text: string): void {
    // Whoever comes by keyboard may type at once.
    this._setOpen(true);
    // Opening has just emptied the field, so the text is put back: a first "a" typed into a closed
    // select would be lost without this.
    this._setSearchText(text);
    this._updateSearch();
    // Called before the list is drawn, so options that a handler sets at once are already in it.
    this.options.onSearch?.(text);
    this._renderDropdown();
  }

  private _onSelectItem(value: Value): void {
    if (!this._isMultiple) {
      // Set before closing, since closing redraws the field. onDropdownVisibleChange therefore
      // runs before onChange, and choosing the same value again is reported too.
      this._values = [value];
      this._setOpen(false);
      this._reportChange();
      return;
    }
    const { maxCount } = this.options;
    const isChosen = this._values.includes(value);
    // With a maxCount of 3 and three chosen values, a fourth is ignored and the search text stays,
    // but a chosen one can still be taken away.
    if (!isChosen && maxCount && this._values.length >= maxCount) return;
    this._setSearchText('');
    if (isChosen) this._removeValue(value);
    else this._changeValues([...this._values, value]);
  }

  private _removeValue(value: Value): void {
    // A value that setValue was given twice goes away entirely.
    this._changeValues(this._values.filter((chosen) => chosen !== value));
  }

  /** By the user. */
  private _changeValues(values: readonly Value[]): void {
    this._values = values;
    this._refresh();
    // Comes last, so that a handler finds the new value in getValue and may replace it with
    // setValue.
    this._reportChange();
  }

  private _reportChange(): void {
    this.options.onChange?.(this.getValue());
  }

  private _onKeyDown(event: KeyboardEvent): void {
    // While an input method composes text, Enter and the arrows belong to it and must not choose
    // an option.
    if (this.options.disabled || event.isComposing) return;
    const { key } = event;
    if (!this._popup.isOpen) {
      if (!OPENING_KEYS.includes(key)) return;
      // Keeps the space from being typed or from scrolling the page.
      event.preventDefault();
      this._setOpen(true);
    } else if (key === 'ArrowDown' || key === 'ArrowUp') {
      event.preventDefault();
      this._list.moveActive(key === 'ArrowDown' ? 1 : -1);
    } else if (key === 'Enter') {
      event.preventDefault();
      const option = this._list.activeOption;
      // The arrows pass over disabled rows, but a redraw with the same values keeps its place even
      // if that row has been disabled since.
      if (option && !option.disabled) this._onSelectItem(option.value);
    } else if (key === 'Backspace' && this._tags && !this._searchText && this._values.length > 0) {
      // The key arrives before the text changes: with "a" typed, the first Backspace deletes the
      // letter and the next one removes the last tag.
      this._removeValue(this._values.at(-1)!);
    } else if (key === 'Tab') {
      // The default is not prevented, so the browser still moves the focus on, starting from the
      // select.
      this._setOpen(false);
    }
  }
}
