/*
 * Keeps a set of choice boxes in step with a group's value. A subclass sets its value and then
 * calls _mount, which leads through setOptions and _build to the subclass's _createBox. Each new
 * box then gets its checked and disabled state from _updateBox, which asks _isChosen. Later
 * changes pass through _update, which visits the boxes in _boxes; in a long list, a row built
 * afterwards picks up the state when it is built.
 */
import type { ClassValue } from '../base/cls';
import { applyElementStyles, type StyleRecord } from '../base/styles';
import { type ValueOptions, ValueWidget } from '../base/ValueWidget';
import { MOST_DRAWN_ROWS, VirtualRows } from '../base/VirtualRows';
import type { ChoiceOptions, LmChoice } from './LmChoice';
import { type ChoiceOption, type ChoiceOptionList, toChoiceOptions } from './options';

export interface ChoiceGroupOptions<Value> extends ValueOptions {
  options?: ChoiceOptionList<Value>;
  className?: ClassValue;
  style?: StyleRecord;
}

/** What groups of check boxes and of radio buttons share: a box for each option. Long groups scroll. */
export abstract class ChoiceGroup<Value, Chosen, Options extends ChoiceGroupOptions<Value>> extends ValueWidget<
  Chosen,
  Options
> {
  protected _choices: readonly ChoiceOption<Value>[] = [];
  /** The boxes that exist, by the places of their options. */
  private readonly _boxes = new Map<number, LmChoice<ChoiceOptions>>();
  private readonly _rows = new VirtualRows({
    listClass: this._cls('-choice-list'),
    holderClass: '',
    // Creating a box appends it to its container, so a row is built in a throwaway fragment and
    // only its root element is handed over.
    render: (place) => this._build(place, document.createDocumentFragment()).rootElement,
    release: (place) => this._boxes.delete(place),
  });

  setOptions(options: ChoiceOptionList<Value>): void {
    // Read before the boxes are destroyed and _choices is replaced, because the getter needs both.
    const focused = this._focusedChoice;
    for (const box of this._boxes.values()) box.destroy();
    this._boxes.clear();
    this.options.options = options;
    this._choices = toChoiceOptions(options);
    // A list of exactly MOST_DRAWN_ROWS options still counts as short and is built straight into
    // the root.
    const isLong = this._choices.length > MOST_DRAWN_ROWS;
    this._rows.setCount(isLong ? this._choices.length : 0);
    if (isLong) {
      this.rootElement.append(this._rows.el);
    } else {
      this._rows.el.remove();
      for (const place of this._choices.keys()) this._build(place, this.rootElement);
    }
    // Focus follows the value, not the place: if value 2 moves from place 1 to place 0, the box at
    // 0 gets it. Nothing is focused when the value is gone or its row has no box.
    if (focused) this._boxes.get(this._choices.findIndex(({ value }) => value === focused.value))?.focus();
  }

  setDisabled(disabled: boolean): void {
    this.options.disabled = disabled;
    this._update();
  }

  override focus(): void {
    const boxes = [...this.rootElement.querySelectorAll<HTMLInputElement>('input:enabled')];
    (boxes.find(({ checked }) => checked) ?? boxes[0])?.focus();
  }

  override destroy(): void {
    for (const box of this._boxes.values()) box.destroy();
    super.destroy();
  }

  /**
   * Needs the subclass's value to be set already, since setOptions calls _isChosen for each box it
   * builds.
   */
  protected _mount(container: Node, role: string, classNames: ClassValue): void {
    const { options, className, style, disabled, status } = this.options;
    this._root = this._element('div', classNames, className);
    this._root.setAttribute('role', role);
    applyElementStyles(this._root, style);
    this._setFields(container, this._root);
    this.setOptions(options ?? []);
    this.setDisabled(Boolean(disabled));
    this.setStatus(status);
    container.appendChild(this._root);
  }

  protected abstract _createBox(container: Node, option: ChoiceOption<Value>): LmChoice<ChoiceOptions>;

  protected abstract _isChosen(value: Value): boolean;

  /** Shows which boxes are checked and which can be. */
  protected _update(): void {
    for (const place of this._boxes.keys()) this._updateBox(place);
  }

  private get _focusedChoice(): ChoiceOption<Value> | undefined {
    const { activeElement } = document;
    const [place] = [...this._boxes].find(([, box]) => box.rootElement.contains(activeElement)) ?? [];
    return place === undefined ? undefined : this._choices[place];
  }

  private _build(place: number, container: Node): LmChoice<ChoiceOptions> {
    const box = this._createBox(container, this._choices[place]!);
    this._boxes.set(place, box);
    this._updateBox(place);
    return box;
  }

  private _updateBox(place: number): void {
    const { value, disabled } = this._choices[place]!;
    const box = this._boxes.get(place)!;
    box.setChecked(this._isChosen(value));
    // Either flag is enough, so enabling the group leaves an option disabled by itself as it was.
    box.setDisabled(Boolean(this.options.disabled || disabled));
  }
}
