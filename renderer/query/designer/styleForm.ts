/*
 * Builds a form from a schema and keeps its values in one record by key. The constructor walks the
 * schema once and makes a row and a widget for each item, with children directly below their
 * parent. Afterwards setData pushes values into the widgets, while an edit goes the other way:
 * into the record, then to the visibility of the rows, then to the owner's callback. Rows are only
 * hidden, never removed, so getData also returns the values of settings that are not on show.
 */
import type { PanelStyles } from '../../contracts/query';
import { h } from '../../widgets/base/h';
import type { ValueWidget } from '../../widgets/base/ValueWidget';
import { LmSegmented } from '../../widgets/choice/LmSegmented';
import { LmSwitch } from '../../widgets/choice/LmSwitch';
import { LmColorPicker } from '../../widgets/colour-picker/LmColorPicker';
import { LmFormItem } from '../../widgets/form/LmFormItem';
import { LmInput } from '../../widgets/input/LmInput';
import { LmSelect } from '../../widgets/select/LmSelect';
import { type SchemaItem, WIDGET } from '../schema';

type Change = (value: unknown) => void;
type Widget = Pick<ValueWidget<unknown, object>, 'setValue' | 'destroy'>;

/**
 * One maker for each kind of widget, all with the same signature, so #add needs no cases. A schema
 * item whose kind has no entry here would throw when the form is built.
 */
const build: Readonly<Record<number, (place: HTMLElement, item: SchemaItem, onChange: Change) => Widget>> = {
  [WIDGET.TEXT]: (place, _item, onChange) => new LmInput(place, { onInput: onChange }) as Widget,
  [WIDGET.SELECT]: (place, { option = [] }, onChange) =>
    new LmSelect<unknown>(place, { options: option.map(({ name: label, value }) => ({ label, value })), onChange }),
  [WIDGET.SWITCH]: (place, _item, onChange) => new LmSwitch(place, { size: 'small', onChange }) as Widget,
  // The picker reports a colour object and its CSS text; the record keeps the text.
  [WIDGET.COLOUR]: (place, _item, onChange) =>
    new LmColorPicker(place, { onChange: (_colour, css) => onChange(css) }) as Widget,
  [WIDGET.GROUP]: (place, { option = [], size }, onChange) =>
    new LmSegmented<unknown>(place, {
      size,
      options: option.map(({ name: label, value }) => ({ label, value })),
      onChange,
    }),
};

/** Whether an item shows for the value of the one that it belongs to. */
export const showsFor = ({ show }: SchemaItem, value: unknown): boolean =>
  [show].flat().some((wanted) => String(wanted) === String(value));

/** The settings of a schema, each with the settings below it that its value asks for. */
export class StyleForm {
  readonly el = h('div', 'lmparams-style').el;
  #styles: PanelStyles = {};
  readonly #rows: { item: SchemaItem; parents: SchemaItem[]; row: LmFormItem; widget: Widget }[] = [];

  /** `changed` hears each edit of the author. */
  constructor(
    items: readonly SchemaItem[],
    private readonly changed: () => void = () => {},
  ) {
    this.#add(items, []);
    this.setData({});
  }

  /** What a record lacks has its usual value. */
  setData(styles: PanelStyles | null | undefined): void {
    // Defaults come first, so what the record brings wins, and keys that no row knows survive
    // until getData. A key that is present with the value undefined still replaces the default.
    this.#styles = { ...Object.fromEntries(this.#rows.map(({ item }) => [item.key, item.default])), ...styles };
    for (const { item, widget } of this.#rows) widget.setValue(this.#styles[item.key]);
    this.#update();
  }

  getData(): PanelStyles {
    return { ...this.#styles };
  }

  destroy(): void {
    for (const { widget } of this.#rows) widget.destroy();
    this.el.remove();
  }

  #add(items: readonly SchemaItem[], parents: SchemaItem[]): void {
    for (const item of items) {
      const row = new LmFormItem(this.el, { label: item.title, labelWidth: 110, labelAlign: 'left', colon: false });
      const widget = build[item.widget]!(row.controlContainer, item, (value) => {
        // The record is replaced before the other two steps, since #update reads it and the owner
        // may call getData from its callback.
        this.#styles = { ...this.#styles, [item.key]: value };
        this.#update();
        this.changed();
      });
      this.#rows.push({ item, parents, row, widget });
      // Depth first: a child's row is appended before the next sibling of its parent. Its list of
      // parents runs from the outermost to the nearest, and #update relies on that order.
      this.#add(item.children ?? [], [...parents, item]);
    }
  }

  #update(): void {
    for (const { item, parents, row } of this.#rows) {
      const line = [...parents, item];
      // Each parent's value has to ask for the next item in the line. For A > B > C the line is
      // [A, B, C]: A's value is checked against B's `show`, and B's value against C's. So C
      // disappears when A hides B, even if B's own value would show C. A top item has no parents,
      // and `every` on an empty list is true.
      row.rootElement.hidden = !parents.every((parent, at) => showsFor(line[at + 1]!, this.#styles[parent.key]));
    }
  }
}
