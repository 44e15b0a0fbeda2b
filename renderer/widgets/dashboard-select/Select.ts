/*
 * Shows a box with a read-only text field and opens a list of items below it, of which one can be
 * chosen. The chosen value and the text in the field are kept separately: `setValue` looks up the
 * text for a value, while a click takes both from the clicked item and alone triggers `change`.
 * The rows are drawn virtually from `data`, so whatever changes the items or the choice of an open
 * list has to set the row count again. Opening, closing and focus go through the popup, and the
 * cursor handles keys while the list is open.
 */
import '../theme.css';
import '../base/base.css';
import './dashboard-select.css';
import { getPrefix } from '../base/config';
import { Cursor } from '../base/cursor';
import { EventRegistry } from '../base/events';
import { h } from '../base/h';
import { DOWN_OUTLINED_SVG, icon } from '../base/icons';
import { Popup } from '../base/popup';
import { scaleOf } from '../base/scale';
import type { StyleRecord } from '../base/styles';
import { displayText } from '../base/texts';
import { VirtualRows } from '../base/VirtualRows';

export interface SelectItem {
  name: string | number | null | undefined;
  value: unknown;
}

interface SelectOption {
  placeholder?: string;
  /** The title above the box. */
  columnName?: string;
}

interface SelectFormat {
  /**
   * Not drawn by the select itself, which only hands it out through `isShow`.
   */
  show: unknown;
  /** The items begin with one that stands for all values. */
  allShow: unknown;
  allName: string;
}

/**
 * Set on the input as well as on the box, because browsers give form fields a font and colour of
 * their own instead of the inherited ones.
 */
const TEXT_STYLES = [
  'color',
  'fontSize',
  'fontFamily',
  'fontWeight',
  'fontStyle',
  'textDecoration',
  'lineHeight',
] as const;

/** A number and its text are the same value here, since saved choices come back as texts. */
const isSameValue = (a: unknown, b: unknown) => a === b || (a != null && b != null && String(a) === String(b));

const nameOf = ({ name }: SelectItem) => String(name ?? '');

/** In pixels. Below a box that is narrower on the screen, names would have one letter in a line. */
const READABLE_WIDTH = 60;

const POINTER_MOVES = ['pointerdown', 'pointerup', 'pointermove'] as const;

/**
 * The single choice of dashboards: a title, a box, and a list below it that keeps the box's width on the screen. Who
 * creates one destroys it, since its list hangs in the page body.
 */
export class Select extends EventRegistry<{ change: (item: SelectItem) => void }> {
  readonly option: Required<SelectOption>;
  selectValue: unknown = null;
  scalen = 1;
  private format: SelectFormat = { show: 1, allShow: 0, allName: displayText('全部') };

  /**
   * Fields are initialised from top to bottom and those below read the prefix, so it has to stay
   * above them. In the same way `ulEl` has to come before `cursor`.
   */
  private readonly prefix = getPrefix();
  readonly titleEl = h('div');
  readonly inputEl = h('input', `${this.prefix}-select-input`);
  readonly arrowEl = h(icon(DOWN_OUTLINED_SVG, `${this.prefix}-select__caret-icon`));
  readonly wrapperEl = h('div', `${this.prefix}-input__wrapper`);
  readonly el = h('div', `${this.prefix}-select-box`);
  readonly ulEl = h('ul', `${this.prefix}-options-box ${this.prefix}-hide`).attr('role', 'listbox');
  private readonly rows = new VirtualRows({
    listClass: `${this.prefix}-options-list`,
    holderClass: '',
    // Reads `data` at the moment of drawing, so the row count must never be larger than the
    // current array.
    render: (place) => this.createItem(this.data[place]!),
  });
  private readonly popper: Popup;
  private readonly cursor = new Cursor(this.ulEl.el);

  constructor(
    option: SelectOption = {},
    public data: readonly SelectItem[] = [],
    readonly $parent?: unknown,
    readonly zIndex?: unknown,
  ) {
    super();
    this.option = { placeholder: '', columnName: '', ...option };
    this.titleEl.innerText(this.option.columnName);
    this.inputEl.attr({ type: 'text', readonly: '', placeholder: this.option.placeholder });
    const suffix = h('span', `${this.prefix}-input__suffix-inner`).child(this.arrowEl);
    this.wrapperEl.children(this.inputEl, h('span', `${this.prefix}-input__suffix`).child(suffix));
    this.el
      .children(this.titleEl, this.wrapperEl)
      .on('click', () => this.showUl())
      .on('keydown', (event) => this.onKeyDown(event));
    this.ulEl.child(this.rows.el);
    if (!zIndex) this.el.addClass(`${this.prefix}-high_z-index`);
    this.popper = new Popup({
      anchor: this.el.el,
      owner: this.el.el,
      element: this.ulEl.el,
      rules: { gap: 5, flip: 5, shift: true, minWidth: READABLE_WIDTH },
      // Lets a dismissal by the popup take the same way as a choice, so the hiding class is set
      // again too.
      onDismiss: () => this.hide(),
    });
    // The list stays with the box while its widget is dragged.
    for (const type of POINTER_MOVES) this.el.on(type, () => this.popper.update());
    // Runs while `allShow` is still 0, so the very first item is chosen, whatever format is set
    // afterwards.
    this.chooseFirst();
  }

  getValue(): unknown {
    return this.selectValue;
  }

  /**
   * Does not trigger `change`, so code that sets a value does not hear itself. Undefined is stored
   * as null, and a value without an item is kept and shown as it is.
   */
  setValue(value: unknown): void {
    this.selectValue = value ?? null;
    this.showText(value);
    if (!this.popper.isOpen) return;
    // Draws the rows again, since the marks in an open list were made for the earlier choice.
    this.rows.setCount(this.data.length);
    this.cursor.restore();
  }

  /** Replaces the items and chooses the first value among them. */
  update(items?: readonly SelectItem[] | null): void {
    if (!items) return;
    this.data = items;
    // A list that is just fading may still scroll.
    this.rows.setCount(0);
    // Empties the choice first, because `chooseFirst` sets nothing when the list is empty or its
    // first value is null.
    this.setValue(null);
    this.chooseFirst();
  }

  /**
   * Merges into the current format and leaves the choice alone. A new `allShow` counts from the
   * next `update` on.
   */
  setFormatConfig(format?: Partial<SelectFormat> | null): void {
    this.format = { ...this.format, ...format };
  }

  isShow(): unknown {
    return this.format.show;
  }

  isFormatAllShow(): unknown {
    return this.format.allShow;
  }

  getFormatAllName(): string {
    return this.format.allName;
  }

  /** Sets attributes of the text field, or reads one. */
  attr(attributes: Record<string, string | number | boolean | null | undefined>): this;
  attr(name: string): string | null;
  attr(attributes: Record<string, string | number | boolean | null | undefined> | string): this | string | null {
    if (typeof attributes === 'string') return this.inputEl.attr(attributes);
    this.inputEl.attr(attributes);
    return this;
  }

  setStyle(style: StyleRecord): void {
    for (const name of TEXT_STYLES) {
      const value = style[name];
      // Empty entries are left out, so the input keeps the style it had.
      if (value != null && value !== '') this.inputEl.css(name, value);
    }
    this.el.css(style);
  }

  /**
   * A second call closes the list, so a click on the box toggles it.
   */
  showUl(): void {
    if (this.popper.isOpen) {
      this.hide();
      return;
    }
    this.ulEl.removeClass(`${this.prefix}-hide`);
    // As wide as a box that was made smaller, the list needs smaller letters.
    this.ulEl.css('fontSize', `max(11px, calc(var(--lm-font-size) * ${Math.min(this.getScalen(), 1)}))`);
    // The rows are filled before the popup opens, so that it has content to place.
    this.rows.setCount(this.data.length);
    this.popper.open();
    const current = this.data.findIndex((item) => this.isCurrent(item));
    // Brings the chosen row into view. In a long list it would otherwise not be drawn at all.
    if (current >= 0) this.rows.reveal(current);
    this.cursor.reset();
    // Keeps the page from jumping when the field is focused.
    this.inputEl.el.focus({ preventScroll: true });
  }

  hide(): void {
    this.ulEl.addClass(`${this.prefix}-hide`);
    this.popper.close();
    this.popper.returnFocus();
  }

  selectShow(): void {
    this.el.css('display', 'inline-block');
  }

  selectHide(): void {
    this.el.hide();
  }

  getScalen(): number {
    return scaleOf(this.el.el);
  }

  setScalen(scale: number): void {
    this.scalen = scale;
  }

  destroy(): void {
    this.popper.destroy();
    this.el.el.remove();
  }

  private onKeyDown(event: KeyboardEvent): void {
    // While closed, Enter, space and the down arrow open the list. While open, the cursor takes
    // the keys it knows. Tab closes the list but keeps its default, so the focus moves on to the
    // next field.
    if (!this.popper.isOpen && ['Enter', ' ', 'ArrowDown'].includes(event.key)) this.showUl();
    else if (!this.popper.isOpen || !this.cursor.press(event.key)) {
      if (event.key === 'Tab') this.hide();
      return;
    }
    event.preventDefault();
  }

  private chooseFirst(): void {
    // With `allShow` set, the first item stands for all values and is passed over: of All, East
    // and West, East is chosen.
    const first = this.data[this.format.allShow ? 1 : 0];
    if (first?.value != null) this.setValue(first.value);
  }

  private createItem(item: SelectItem): HTMLElement {
    const row = h('li').innerText(nameOf(item));
    // Fixed when the row is drawn, and used again when the pointer leaves, so the chosen row keeps
    // its mark after a hover.
    const isCurrent = this.isCurrent(item);
    return row
      .attr({ value: String(item.value ?? ''), title: nameOf(item), role: 'option', 'aria-selected': isCurrent })
      .active(isCurrent)
      .on('mouseenter', () => row.addClass('active'))
      .on('mouseleave', () => row.active(isCurrent))
      .on('click', () => {
        // Takes the name from the clicked item and not from a lookup by value, which would show
        // the first of two items with the same value.
        this.selectValue = item.value;
        this.inputEl.val(nameOf(item));
        // Closes before `change` is triggered, so a listener finds the list hidden and the new
        // value already set.
        this.hide();
        this.trigger('change', item);
      }).el;
  }

  private showText(value: unknown): void {
    const item = this.data.find((entry) => isSameValue(entry.value, value));
    this.inputEl.val(String(item?.name ?? value ?? ''));
  }

  private isCurrent(item: SelectItem): boolean {
    // Compares the name with the text in the field and not the values, so items of the same name
    // are marked together.
    return nameOf(item) === this.inputEl.val();
  }
}
