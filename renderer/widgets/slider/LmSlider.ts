/*
 * Draws a slider with one handle, or two for a range, and turns pointer, keyboard and typed input
 * into values on a scale. Each gesture first keeps a copy of the values, then changes them through
 * _setEnd(), redraws with _updateUI() and reports to onChange. _complete() compares the result
 * with that copy and calls onChangeComplete if something has changed. Calls from the owner, such
 * as setValue() and setScale(), redraw without either callback. The rounding and the step
 * arithmetic are left to the scale functions.
 */
import './slider.css';
import type { ClassValue } from '../base/cls';
import { listenDrag } from '../base/drag';
import { applyElementStyles, type StyleRecord } from '../base/styles';
import { type ValueOptions, ValueWidget } from '../base/ValueWidget';
import { type InputNumberOptions, LmInputNumber } from '../input/LmInputNumber';
import { type Scale, stepOnScale, toPercent, toScale } from './scale';

type Pair = [low: number, high: number];
export type SliderValue = number | Pair;

export interface SliderOptions extends ValueOptions {
  min?: number;
  max?: number;
  step?: number;
  /** In range mode a pair. */
  value?: number | readonly number[] | null;
  /**
   * Used at the start when `value` is null or undefined, and not looked at later.
   */
  defaultValue?: number | readonly number[] | null;
  /**
   * Decides in the constructor how many values and handles there are, so it has to stay the same
   * for the life of the slider.
   */
  range?: boolean;
  vertical?: boolean;
  /** Labels by the numbers at which they stand. */
  marks?: Record<string, string | { label?: string }> | null;
  /** Adds a number input for the same value; not in range mode. */
  inputNumber?: boolean | InputNumberOptions | null;
  tooltip?: boolean;
  className?: ClassValue;
  style?: StyleRecord | null;
  /** Every change by the user, and every move of a drag. */
  onChange?: ((value: SliderValue) => void) | null;
  /** Once, when the user has let go of a changed value. */
  onChangeComplete?: ((value: SliderValue) => void) | null;
}

/**
 * How many steps a key goes. The infinite ones are cut to the bounds by stepOnScale(), so Home and
 * End need no case of their own.
 */
const KEY_STEPS: Record<string, number> = {
  ArrowRight: 1,
  ArrowUp: 1,
  ArrowLeft: -1,
  ArrowDown: -1,
  PageUp: 10,
  PageDown: -10,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};

/** Saved ranges and those of an address may begin with their end. */
const ascending = (pair: readonly number[]) => pair.slice(0, 2).sort((one, other) => one - other);

export class LmSlider extends ValueWidget<SliderValue, SliderOptions> {
  /** One value, or in range mode two in ascending order. */
  private _values: number[];
  private _scale: Scale;
  /** The end that is being dragged. */
  private _dragged = 0;
  /**
   * The values when the current gesture began. Drag, rail press and key press each set it before
   * they change anything.
   */
  private _valuesBefore: number[] = [];
  private _slider!: HTMLElement;
  private _rail!: HTMLElement;
  private _track!: HTMLElement;
  /**
   * In the same order as the values: the handle at an index shows the value at that index.
   */
  private _handles: HTMLElement[] = [];
  /**
   * The dots and the row of labels, kept so that they can be removed when the marks are drawn
   * again.
   */
  private _marks: HTMLElement[] = [];
  private _tooltip: HTMLElement | null = null;
  private _inputNumber: LmInputNumber | null = null;

  constructor(container: Node, options?: SliderOptions) {
    super({ min: 0, max: 100, step: 1, tooltip: true }, options);
    const { min = 0, max = 100, step = 1, value, defaultValue, range } = this.options;
    this._scale = { min, max, step };
    const start = value ?? defaultValue;
    if (range) this._values = Array.isArray(start) ? ascending(start) : [0, 100];
    else this._values = [Number(start ?? 0)];
    // Rendering reads the values and the scale, so both must be set before it. The events are
    // bound last, when the handles exist.
    this._render();
    this._setFields(container, ...this._handles);
    this.setStatus(this.options.status);
    container.appendChild(this.rootElement);
    this._bindEvents();
  }

  getValue(): SliderValue {
    // The pair is copied, so a caller who changes it does not change the slider.
    return this.options.range ? ([...this._values] as Pair) : this._values[0]!;
  }

  /** Nothing is the whole scale, or without a range its beginning. */
  setValue(value: number | readonly number[] | null | undefined): void {
    const { min, max } = this._scale;
    if (value == null) this._values = this.options.range ? [min, max] : [min];
    else this._values = typeof value === 'number' ? [value] : ascending(value);
    // The value is taken as given, without rounding to a step. Only its drawn place is held
    // between the bounds.
    this._updateUI();
  }

  /** Takes other bounds, as new data ask for. The value stays as it is. */
  setScale(scale: Partial<Scale>): void {
    // Bounds that are not given stay as they were. With a value of 30 and a new maximum of 20,
    // getValue() still gives 30 while the handle stands at 100%.
    this._scale = { ...this._scale, ...scale };
    this._inputNumber?.setBounds(this._scale);
    this._renderMarks();
    this._updateUI();
  }

  /**
   * The listeners stay bound and read options.disabled at each event, so this can be switched at
   * any time. The owner can still set values on a disabled slider.
   */
  setDisabled(disabled: boolean): void {
    this.options.disabled = disabled;
    this._slider.classList.toggle(this._cls('-slider-disabled'), disabled);
    for (const handle of this._handles) handle.tabIndex = disabled ? -1 : 0;
    this._inputNumber?.setDisabled(disabled);
  }

  override destroy(): void {
    // The number input is a widget of its own that is not registered with own(), so it has to be
    // destroyed here.
    this._inputNumber?.destroy();
    super.destroy();
  }

  private get _hasInput(): boolean {
    // One field can hold one value, so a range gets none.
    return Boolean(this.options.inputNumber) && !this.options.range;
  }

  private _render(): void {
    const { className, style, vertical, tooltip, disabled } = this.options;
    this._slider = this._element('div', ['-slider', { '-slider-vertical': vertical }]);
    this._rail = this._element('div', '-slider-rail');
    this._track = this._element('div', '-slider-track');
    this._handles = this._values.map(() => this._renderHandle());
    this._slider.append(this._rail, this._track, ...this._handles);
    if (tooltip) {
      this._tooltip = this._element('div', '-slider-tooltip');
      this._tooltip.hidden = true;
      this._slider.append(this._tooltip);
    }
    // The marks go into the slider element, which must exist by now.
    this._renderMarks();

    if (this._hasInput) {
      // With a number input the root is a wrapper around slider and field, and the owner's class
      // and style apply to both together. It must be set before _renderInputNumber(), which
      // appends to it.
      this._root = this._element('div', ['-slider-with-input', { '-slider-with-input-vertical': vertical }]);
      const holder = this._element('div', '-slider-input-wrap');
      holder.append(this._slider);
      this._root.append(holder);
      this._renderInputNumber();
    } else {
      this._root = this._slider;
    }
    this._addClasses(this._root, className);
    applyElementStyles(this._root, style);
    // Comes after both branches, because it also reaches the number input.
    this.setDisabled(Boolean(disabled));
    this._updateUI();
  }

  private _renderHandle(): HTMLElement {
    const handle = this._element('div', '-slider-handle');
    handle.setAttribute('role', 'slider');
    handle.setAttribute('aria-orientation', this.options.vertical ? 'vertical' : 'horizontal');
    return handle;
  }

  private _renderMarks(): void {
    const { marks } = this.options;
    // Places depend on the bounds, so after a change of scale the old marks go and new ones are
    // made.
    for (const mark of this._marks) mark.remove();
    if (!marks) return;
    this._marks = [];
    // The labels have a row of their own, by which _onRailClick() tells a press on a label from
    // one on the rail. A dot lies directly in the slider and counts as rail.
    const labels = this._element('div', '-slider-marks');
    for (const [key, mark] of Object.entries(marks)) {
      const place = toPercent(Number.parseFloat(key), this._scale);
      const dot = this._element('span', '-slider-dot');
      const label = this._element('span', '-slider-mark-text');
      label.textContent = typeof mark === 'string' ? mark : (mark?.label ?? key);
      for (const element of [dot, label]) this._place(element, place);
      this._slider.append(dot);
      this._marks.push(dot);
      labels.append(label);
    }
    this._slider.append(labels);
    this._marks.push(labels);
  }

  private _renderInputNumber(): void {
    const { inputNumber, disabled } = this.options;
    // The two callbacks are taken out of the owner's options: onChange is wrapped below, and the
    // rest is spread as it is.
    const { onChange, onInput, ...look } = typeof inputNumber === 'object' ? (inputNumber ?? {}) : {};
    const holder = this._element('div', '-slider-input-number');
    this.rootElement.append(holder);
    // The order of the spreads matters. The owner's options may replace the first three settings,
    // but scale and value come after them and win.
    this._inputNumber = new LmInputNumber(holder, {
      controls: true,
      size: 'small',
      lazy: true,
      ...look,
      ...this._scale,
      value: this._values[0],
      defaultValue: undefined,
      disabled,
      onInput,
      onChange: (typed) => {
        // An emptied field is reported to the field's own callback alone, and the slider keeps its
        // value.
        if (typed === null) {
          onChange?.(null);
          return;
        }
        const value = toScale(typed, this._scale);
        // Must be compared before setValue(), which overwrites the old value.
        const changed = value !== this._values[0];
        // Also called when nothing has changed, so that the field gets the rounded number: with
        // steps of 10 and a value of 30, a typed 34 becomes 30 again.
        this.setValue(value);
        if (changed) {
          this.options.onChange?.(value);
          this.options.onChangeComplete?.(value);
        }
        onChange?.(value);
      },
    });
  }

  private _place(element: HTMLElement, percent: number): void {
    // A vertical slider counts from the bottom, so greater values stand higher.
    element.style[this.options.vertical ? 'bottom' : 'left'] = `${percent}%`;
  }

  private _updateUI(): void {
    const places = this._values.map((value) => toPercent(value, this._scale));
    // The track lies between the two handles, or runs from the beginning to the one handle. For
    // [20, 60] on 0 to 100 it starts at 20% and is 40% long.
    const [start, end] = this.options.range ? [places[0]!, places[1]!] : [0, places[0]!];
    this._place(this._track, start);
    this._track.style[this.options.vertical ? 'height' : 'width'] = `${end - start}%`;
    this._handles.forEach((handle, index) => {
      this._place(handle, places[index]!);
      handle.ariaValueMin = String(this._scale.min);
      handle.ariaValueMax = String(this._scale.max);
      handle.ariaValueNow = String(this._values[index]);
    });
    this._inputNumber?.setValue(this._values[0]);
  }

  private _bindEvents(): void {
    for (const [index, handle] of this._handles.entries()) {
      this.listen(handle, 'keydown', (event) => this._onKeyDown(event, index));
      this.own(
        listenDrag(handle, {
          start: () => this._startDrag(index),
          move: (event) => this._doDrag(event),
          end: () => this._endDrag(),
        }),
      );
    }
    this.listen(this._slider, 'pointerdown', (event) => this._onRailClick(event));
    // Keeps the browser from selecting text and from moving the focus by itself. For this reason
    // the drag focuses its handle in code.
    this.listen(this._slider, 'mousedown', (event) => event.preventDefault());
  }

  private _startDrag(index: number): boolean {
    // False refuses the drag.
    if (this.options.disabled) return false;
    this._dragged = index;
    this._valuesBefore = [...this._values];
    this._handles[index]!.focus({ preventScroll: true });
    return true;
  }

  /** Above and below the rail too, which is thin. */
  private _onRailClick(event: PointerEvent): void {
    const aside = `.${this._cls('-slider-marks')}, .${this._cls('-slider-handle')}`;
    // A press on a handle bubbles up to here too. It belongs to the drag and would otherwise move
    // the value a second time.
    if (this.options.disabled || event.button !== 0 || (event.target as Element).closest(aside)) return;
    this._valuesBefore = [...this._values];
    const value = this._valueAt(event);
    const [low, high] = this._values as Pair;
    // At equal distance the low end moves. For [20, 60] a press at 40 gives [40, 60].
    const nearest = this.options.range && Math.abs(value - high) < Math.abs(value - low) ? 1 : 0;
    this._setEnd(nearest, value);
    this._updateUI();
    this.options.onChange?.(this.getValue());
    this._complete();
  }

  private _doDrag(event: PointerEvent): void {
    // The index is stored again, because the drag may have passed the other end. From [20, 60]
    // with index 0, a move to 80 gives [60, 80] and index 1, and the next move changes the 80.
    this._dragged = this._setEnd(this._dragged, this._valueAt(event));
    this._updateUI();
    this._showTooltip(this._dragged);
    this.options.onChange?.(this.getValue());
  }

  private _endDrag(): void {
    if (this._tooltip) this._tooltip.hidden = true;
    this._complete();
  }

  private _complete(): void {
    // A drag that returns to where it began completes nothing, although its moves were reported to
    // onChange.
    if (this._values.some((value, index) => value !== this._valuesBefore[index])) {
      this.options.onChangeComplete?.(this.getValue());
    }
  }

  /** Sets one end. An end that passes the other becomes that one: the index it now has is returned. */
  private _setEnd(index: number, value: number): number {
    // `with` makes a new array, so the reversal below does not touch the one that was there
    // before.
    this._values = this._values.with(index, value);
    const [low, high] = this._values;
    // A slider with one value ends here, and so do two equal values, which need no exchange.
    if (high === undefined || low! <= high) return index;
    this._values.reverse();
    // The focus goes along with the moved value, so that further keys reach the handle that now
    // shows it.
    this._handles[1 - index]!.focus({ preventScroll: true });
    return 1 - index;
  }

  /** In viewport pixels on both sides, so that a scaled canvas makes no difference. */
  private _valueAt(event: PointerEvent): number {
    const { left, bottom, width, height } = this._rail.getBoundingClientRect();
    // A pointer 60 px from the left of a rail 200 px wide has a share of 0.3. Beyond the rail the
    // share is cut to 0 or 1, so a drag can run past the ends.
    const share = this.options.vertical ? (bottom - event.clientY) / height : (event.clientX - left) / width;
    const { min, max } = this._scale;
    return toScale(min + Math.min(Math.max(share, 0), 1) * (max - min), this._scale);
  }

  private _showTooltip(index: number): void {
    if (!this._tooltip) return;
    this._tooltip.textContent = String(this._values[index]);
    this._tooltip.hidden = false;
    this._place(this._tooltip, toPercent(this._values[index]!, this._scale));
  }

  private _onKeyDown(event: KeyboardEvent, index: number): void {
    const steps = KEY_STEPS[event.key];
    if (steps === undefined || this.options.disabled) return;
    // Keeps the page from scrolling with the same keys. Keys that are not in the table keep their
    // usual effect.
    event.preventDefault();
    this._valuesBefore = [...this._values];
    // The new index is not needed, since _setEnd() has moved the focus: from [50, 50] a step up on
    // the first handle gives [50, 51] with the second one focused.
    this._setEnd(index, stepOnScale(this._values[index]!, steps, this._scale));
    this._updateUI();
    this.options.onChange?.(this.getValue());
    this._complete();
  }
}
