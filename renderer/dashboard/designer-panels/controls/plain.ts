/*
 * Maps kinds of settings to factories that each turn a schema item into a control. Most factories
 * wrap one widget in a `KitControl`, whose callback receives a holder element and a `report`
 * function and returns an object with `getValue`, `setValue` and `destroy`. The factories differ
 * mainly in how they convert between the stored value and what the widget takes. The same
 * conversion is applied to the item's default at creation and to later calls of `setValue`, so
 * both paths show a value alike.
 */
import type { ControlKind } from '../../../charts/core/definition/Block';
import { LmCheckboxGroup } from '../../../widgets/choice/LmCheckboxGroup';
import { LmRadioGroup } from '../../../widgets/choice/LmRadioGroup';
import { LmDatePicker } from '../../../widgets/dates/LmDatePicker';
import { LmInput } from '../../../widgets/input/LmInput';
import { LmInputNumber } from '../../../widgets/input/LmInputNumber';
import { LmSelect } from '../../../widgets/select/LmSelect';
import { dateText } from '../../runtime/controls/date/dates';
import { choiceOf } from '../choices';
import type { ControlFactory, SchemaItem } from '../contracts';
import { cSwitch } from '../cSwitch';
import { AdaptiveColorSelect } from './AdaptiveColorSelect';
import { FileText } from './FileText';
import { fieldOptions, KitControl } from './KitControl';
import { SizeControl } from './SizeControl';

/** The settings that are one widget of the kit each. */

const boundsOf = ({ min, max }: SchemaItem) => ({
  ...(min !== undefined && { min: Number(min) }),
  ...(max !== undefined && { max: Number(max) }),
});

/** An emptied number is saved as the empty text, which says that the author set none. */
const numberInput: ControlFactory = (item) =>
  new KitControl<unknown>(item, (holder, report) => {
    const input = new LmInputNumber(holder, {
      ...fieldOptions(item),
      ...boundsOf(item),
      value: item.default as number,
      // Only null and undefined become the empty text. A typed 0 is reported as 0.
      onChange: (value) => report(value ?? ''),
    });
    return {
      // Uses the same conversion as `onChange`, so reading the control and listening to it give
      // the same value for an empty input.
      getValue: () => input.getValue() ?? '',
      setValue: (value) => input.setValue(value as number),
      destroy: () => input.destroy(),
    };
  });

/** Half an address would be asked for: addresses count when the author has finished them. */
const textInput: ControlFactory = (item) =>
  new KitControl<string>(
    item,
    (holder, report) =>
      new LmInput(holder, {
        ...fieldOptions(item),
        value: item.default as string,
        [item.type === 'url' ? 'onChange' : 'onInput']: (text: string) => report(text),
      }),
  );

/**
 * A missing `option` list gives no choices instead of an error.
 */
const choicesOf = ({ option = [] }: SchemaItem) => option.map(({ name, value }) => ({ label: name, value }));

/** What a list of choices shows for a stored value: the very value that its choice has. */
const shownValue = (item: SchemaItem, value: unknown) => choiceOf(item, value)?.value ?? value;

/**
 * The part of a choice widget that the wrapper relies on. The select and the radio group both fit
 * it, which lets `choosing` treat them alike.
 */
interface Chooser {
  getValue(): unknown;
  setValue(value: unknown): void;
  destroy(): void;
}

/**
 * Makes a factory from a function that creates a widget. It covers later values by passing them
 * through `shownValue`; the `create` function has to do that itself for the default, as both
 * callers below do.
 */
const choosing =
  (create: (holder: HTMLElement, item: SchemaItem, report: (value: unknown) => void) => Chooser): ControlFactory =>
  (item) =>
    new KitControl<unknown>(item, (holder, report) => {
      const widget = create(holder, item, report);
      return {
        getValue: () => widget.getValue(),
        // A stored value without a matching choice is handed on unchanged, not dropped.
        setValue: (value) => widget.setValue(shownValue(item, value)),
        destroy: () => widget.destroy(),
      };
    });

const select = choosing(
  (holder, item, onChange) =>
    new LmSelect<unknown>(holder, {
      ...fieldOptions(item),
      options: choicesOf(item),
      value: shownValue(item, item.default),
      onChange,
    }),
);

const radio = choosing(
  (holder, item, onChange) =>
    new LmRadioGroup<unknown>(holder, {
      ...fieldOptions(item),
      options: choicesOf(item),
      value: shownValue(item, item.default),
      onChange,
    }),
);

const checkboxes: ControlFactory = (item) => {
  // Converts entry by entry, since the stored value is a list here. Anything that is not an array
  // counts as nothing ticked.
  const shown = (values: unknown) =>
    Array.isArray(values) ? values.map((value: unknown) => shownValue(item, value)) : [];
  return new KitControl<unknown[]>(
    item,
    (holder, onChange) => {
      const group = new LmCheckboxGroup<unknown>(holder, {
        ...fieldOptions(item),
        options: choicesOf(item),
        value: shown(item.default),
        onChange,
      });
      return {
        getValue: () => group.getValue(),
        setValue: (values) => group.setValue(shown(values)),
        destroy: () => group.destroy(),
      };
    },
    true,
  );
};

/** A day, a month or a year, as its text. */
const date: ControlFactory = (item) => {
  // Only `year` and `month` are taken over from the item's type. Any other type, or none, picks a
  // whole day.
  const picker = item.type === 'year' || item.type === 'month' ? item.type : 'date';
  return new KitControl<string>(item, (holder, report) => {
    const field = new LmDatePicker(holder, {
      ...fieldOptions(item),
      picker,
      value: dateText(item.default, picker),
      // Reports the picker's text and leaves the date object aside, so the saved value stays a
      // string.
      onChange: (_date, text) => report(text),
    });
    return {
      // Formats with the same `picker` as the incoming values, so a month is read back as the text
      // of a month and not of a day.
      getValue: () => dateText(field.getValue(), picker),
      setValue: (value) => field.setValue(dateText(value, picker)),
      destroy: () => field.destroy(),
    };
  });
};

const inputs: ControlFactory = (item, ...rest) => {
  // This test comes before the one on `type`: an item with `accept` gets a file control even if
  // its type is `number`.
  if (item.accept) return new FileText(item);
  return (item.type === 'number' ? numberInput : textInput)(item, ...rest);
};

/**
 * The table of factories by kind. `satisfies` checks the keys and signatures but keeps the exact
 * type of the object, so users of it can see which kinds are present.
 */
export const plainControls = {
  input: inputs,
  select,
  // Built without `KitControl`, so the item's fields are mapped by hand: the title becomes the
  // label, and a missing default becomes false.
  switch: ({ key = '', default: value, title: label, disabled }) =>
    new cSwitch({ key, default: Boolean(value), label, disabled: Boolean(disabled) }),
  radio,
  checkboxes,
  date,
  slider: (item) => new SizeControl(item),
  colorPicker: (item) => new AdaptiveColorSelect(item),
} satisfies Partial<Record<ControlKind, ControlFactory>>;
