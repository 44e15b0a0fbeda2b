/*
 * Turns descriptions of rows into a form of controls and can ask for such settings in a dialog. A
 * control of whatever kind is wrapped as a `Field`, so the form can show a value and destroy the
 * widget without knowing what it is. Values go down through `load` and `show`; edits of the user
 * come up through `change`, which renews the form's value, lets the row set others and tells the
 * owner. The form keeps the loaded value beside the present one, and `changed` compares the two.
 * The dialog loads a deep copy, so a cancelled edit leaves the caller's object as it was.
 */
import './settings.css';
import { isEqual } from 'lodash';
import type { Id } from '../../contracts/widget';
import { uploadPictures } from '../../dashboard/designer-panels/pictures/uploadPictures';
import { deepCopy } from '../../kernel/records';
import { uploadImage } from '../../services/datasheet';
import { listenText } from '../../widgets/base/events';
import { applyFieldLook } from '../../widgets/base/field';
import { h } from '../../widgets/base/h';
import { displayText } from '../../widgets/base/texts';
import { labelPlace } from '../../widgets/base/ValueWidget';
import { LmCheckbox } from '../../widgets/choice/LmCheckbox';
import { LmCheckboxGroup } from '../../widgets/choice/LmCheckboxGroup';
import { LmRadioGroup } from '../../widgets/choice/LmRadioGroup';
import { LmSwitch } from '../../widgets/choice/LmSwitch';
import { LmColorPicker } from '../../widgets/colour-picker/LmColorPicker';
import { LmInput } from '../../widgets/input/LmInput';
import { LmInputNumber } from '../../widgets/input/LmInputNumber';
import { LmMessage } from '../../widgets/message/LmMessage';
import { LmSelect } from '../../widgets/report/LmSelect';
import type { Control, OwnControl, Row, SettingsForm } from './contracts';
import { openDialog } from './openDialog';

interface Field {
  show(value: unknown): void;
  destroy(): void;
}

type Change = (value: unknown) => void;

const NAME = 'lm-report-settings';

type ChoiceControl = Extract<Control, { options: unknown }>;
/** Longer lists can be searched. */
const MANY = 10;

/** Codes are stored as numbers and as texts. What is chosen shows, also when it is no longer among the choices. */
const known = (options: readonly { value: Id }[], value: unknown): unknown =>
  options.find((option) => String(option.value) === String(value))?.value ?? value;

function choiceField(place: HTMLElement, { kind, options }: ChoiceControl, change: Change): Field {
  // The first list is asked for without a value. `show` asks again with the value, so the choices
  // may depend on it.
  let entries = options();
  const labelled = () => entries.map(({ name, value }) => ({ label: displayText(name), value }));
  const given = { options: labelled(), onChange: change };
  const choice =
    kind === 'checks'
      ? new LmCheckboxGroup<Id>(place, given)
      : kind === 'radio'
        ? new LmRadioGroup<Id>(place, given)
        : kind === 'many'
          ? new LmSelect<Id, 'multiple'>(place, { ...given, mode: 'multiple', placeholder: '请选择', showSearch: true })
          : new LmSelect<Id>(place, { ...given, placeholder: '请选择', showSearch: entries.length > MANY });
  // Gives the widget the value as the option has it, entry by entry for lists. With the options 1
  // and 2, a stored ['2', 9] becomes [2, 9]: the text finds its number and the unknown 9 stays.
  const chosen = (value: unknown) =>
    Array.isArray(value) ? value.map((each) => known(entries, each)) : known(entries, value);
  return {
    show: (value) => {
      const next = options(value);
      // Compared by content, since `options` may build a new list at each call. The entries are
      // renewed before `chosen` looks into them below; the other way round a value would be
      // matched against the old list.
      if (!isEqual(next, entries)) {
        entries = next;
        choice.setOptions(labelled());
      }
      choice.setValue(chosen(value) as never);
    },
    destroy: () => choice.destroy(),
  };
}

function textArea(place: HTMLElement, placeholder: string, change: Change): Field {
  const area = h('textarea', `${NAME}-text`).attr({ placeholder });
  applyFieldLook(area.el, { variant: 'outlined' });
  place.append(area.el);
  const release = listenText(area.el, () => change(area.el.value));
  return {
    show: (value) => {
      const text = String(value ?? '');
      // Null and undefined show as empty text, 0 as "0". Text that already stands there is not
      // written again, so a value that comes back from the user's typing leaves the field alone.
      if (area.el.value !== text) area.val(text);
    },
    destroy: release,
  };
}

function fieldFor(place: HTMLElement, control: Control, change: Change): Field {
  switch (control.kind) {
    case 'select':
    case 'many':
    case 'radio':
    case 'checks':
      return choiceField(place, control, change);
    case 'number': {
      const { min, max, unit } = control;
      const input = new LmInputNumber(place, { min, max, onChange: change });
      if (unit) place.append(displayText(unit));
      return { show: (value) => input.setValue(value as number), destroy: () => input.destroy() };
    }
    case 'own': {
      // The value that the control stands for now, from outside or from its own last edit.
      let shown: unknown;
      let own: OwnControl | undefined;
      return {
        // The look at the child nodes is for the first call: `shown` begins as undefined, so a
        // first value of undefined would count as already shown and no control would be made.
        show: (value) => {
          // Its own edits come back here, too, and must not take the focus away.
          if (place.hasChildNodes() && isEqual(value, shown)) return;
          shown = value;
          own?.destroy?.();
          // There is no setter for such a control: another value from outside destroys it and
          // creates a new one in its place.
          own = control.create(value, (next) => {
            // Set before `change`, because that can lead back into `show` within the same call.
            // With the old value still here the control would be rebuilt in the middle of the
            // edit.
            shown = next;
            change(next);
          });
          place.replaceChildren(own.el);
        },
        destroy: () => own?.destroy?.(),
      };
    }
    case 'textarea':
      return textArea(place, displayText(control.placeholder ?? '请输入'), change);
    case 'switch': {
      // Flags are stored as 1 and 0, too.
      let isNumber = false;
      const toggle = new LmSwitch(place, {
        size: 'small',
        // The flag goes back in the form it came in: 1 switched off gives 0, while true switched
        // off gives false.
        onChange: (checked) => change(isNumber ? Number(checked) : checked),
      });
      return {
        show: (value) => {
          isNumber = typeof value === 'number';
          // `Number` makes '1' on and '0' off, which `Boolean` alone would not: any text that
          // isn't empty is true for it.
          toggle.setValue(Boolean(Number(value)) || value === true);
        },
        destroy: () => toggle.destroy(),
      };
    }
    case 'colour': {
      const picker = new LmColorPicker(place, {
        showText: true,
        allowClear: true,
        onChange: (_, css) => change(css),
        // Clearing is an edit as well and stores an empty text, which is also what `show` gives
        // the picker for anything that isn't a text.
        onClear: () => change(''),
      });
      return {
        show: (value) => picker.setValue(typeof value === 'string' ? value : ''),
        destroy: () => picker.destroy(),
      };
    }
    case 'picture': {
      // Only the `image` of the server's answer is handed on to the picture control.
      const send = async (file: File) => (await uploadImage(file)).image;
      const picture = new uploadPictures({ key: 'picture' }, { uploadImage: send });
      picture.on('config_update', ({ value }) => change(value));
      place.append(picture.el);
      return { show: (value) => picture.setValue(value as string), destroy: () => picture.destroy() };
    }
    case 'text': {
      const placeholder = displayText(control.placeholder ?? '请输入');
      const input = new LmInput(place, { placeholder, onInput: change });
      return { show: (value) => input.setValue(value as string), destroy: () => input.destroy() };
    }
  }
}

/** Its label is a box. Switched on again it has the value of before. */
function optionalField(
  { label, first, control }: Pick<Row<never>, 'label' | 'first' | 'control'>,
  head: HTMLElement,
  place: HTMLElement,
  change: Change,
): Field {
  // Outlives switching off: the owner hears undefined then, but the value stays here. With 5
  // entered, off and on again gives 5, not `first`.
  let latest = first;
  const name = displayText(label);
  // A click on the box's own label is for the box.
  const title = h('span').attr('hidden', '').innerText(name).el;
  head.append(title);
  labelPlace(place, title);
  // A switch gets no control of its own, as the box already is one: on gives `latest`, off gives
  // undefined.
  const field =
    control.kind === 'switch'
      ? undefined
      : fieldFor(place, control, (next) => {
          latest = next;
          change(next);
        });
  const box = new LmCheckbox(head, {
    children: name,
    onChange: (isOn) => {
      place.hidden = !isOn;
      // A field that was loaded as off has not been shown any value yet, so it is filled at the
      // moment it appears.
      if (isOn) field?.show(latest);
      change(isOn ? latest : undefined);
    },
  });
  return {
    show(value) {
      // Only undefined means off. Null, 0 and false are values and leave the box on.
      const isOn = value !== undefined;
      // Loading a value that is off goes back to `first`, so nothing remembered from an earlier
      // load comes up when the box is switched on.
      latest = isOn ? value : first;
      box.setValue(isOn);
      place.hidden = !isOn;
      if (isOn) field?.show(value);
    },
    destroy() {
      box.destroy();
      field?.destroy();
    },
  };
}

/** The controls of some rows. `change` hears of each edit of the user. */
export function settingsForm<Value extends object>(
  rows: readonly Row<Value>[],
  change?: (part: Partial<Value>) => void,
): SettingsForm<Value> {
  const el = h('div', NAME).el;
  let loaded = {} as Value;
  let value = {} as Value;
  const fields = rows.map((row) => {
    // Having the key `first` is what makes a row optional, even if its value is undefined.
    const isOptional = 'first' in row;
    const label = h('span', `${NAME}-label`).el;
    const place = h('div', `${NAME}-control`).el;
    const line = h('div', `${NAME}-row`).children(label, place).el;
    el.append(line);
    // Runs for an edit of the user. It reads `fields` and `showRows`, which are set only after all
    // rows are built, so no control may call it while it is being created.
    const edit = (next: unknown) => {
      const before = value;
      value = { ...value, [row.key]: next };
      // `also` sees the value with the edit already in it and the one before. What it returns is
      // laid over the edit and wins where both name the same key.
      const others = row.also?.(value, before) ?? {};
      value = { ...value, ...others };
      // Only the rows that `also` named are shown again. The test is for the key and not the
      // value, so a row set to undefined is refreshed, too.
      for (const { row: other, field } of fields) if (other.key in others) field.show(value[other.key]);
      showRows();
      change?.({ [row.key]: next, ...others } as Partial<Value>);
    };
    // The box brings the label with it, so `label` serves as the place for the box and gets no
    // text here.
    if (isOptional) return { row, line, field: optionalField(row, label, place, edit) };
    label.textContent = displayText(row.label);
    labelPlace(place, label);
    return { row, line, field: fieldFor(place, row.control, edit) };
  });
  const showRows = () => {
    // Only an exact false hides a row; one without `shown` stays. A hidden row keeps its value,
    // which still counts in `value` and `changed`.
    for (const { row, line } of fields) line.hidden = row.shown?.(value) === false;
  };
  return {
    el,
    load(next) {
      // Kept as it is and not copied, for `changed` to compare with. Whoever loads an object must
      // not alter it afterwards. Edits replace `value` and don't touch this one.
      loaded = next;
      value = { ...next };
      for (const { row, field } of fields) field.show(value[row.key]);
      showRows();
    },
    value: () => ({ ...value }),
    // Goes by the rows, so a key without a row is never reported. A setting that was edited and
    // put back is left out, and one that was switched off is in it as undefined.
    changed: () =>
      Object.fromEntries(
        rows.flatMap(({ key }) => (isEqual(value[key], loaded[key]) ? [] : [[key, value[key]]])),
      ) as Partial<Value>,
    destroy() {
      for (const { field } of fields) field.destroy();
      el.remove();
    },
  };
}

export interface SettingsDialog<Value extends object> {
  title: string;
  width?: number;
  /** What the settings are for, above them. */
  note?: string;
  /** Many short settings stand in two columns. */
  isWide?: boolean;
  rows: readonly Row<Value>[];
  /** What keeps the dialog open, as the user reads it. */
  refuse?(value: Value): string | undefined;
}

/** Asks for settings. It works on a copy; `changed` holds what the user changed, and null means cancelled. */
export function openSettings<Value extends object>(
  { title, width, note, isWide, rows, refuse }: SettingsDialog<Value>,
  value: Value,
): Promise<{ value: Value; changed: Partial<Value> } | null> {
  const form = settingsForm(rows);
  // The copy keeps nested objects apart from the caller's, which the shallow copy in `load` would
  // not do.
  form.load(deepCopy(value));
  if (isWide) form.el.classList.add(`${NAME}-wide-form`);
  if (note) form.el.prepend(h('p', `${NAME}-intro`).innerText(displayText(note)).el);
  return new Promise((resolve) => {
    openDialog({
      title,
      width,
      content: form.el,
      onOk: () => {
        const refusal = refuse?.(form.value());
        if (refusal) LmMessage.warning(displayText(refusal));
        else resolve({ value: form.value(), changed: form.changed() });
        // False goes back while there is a refusal, and the promise stays open for another try. An
        // empty text counts as no refusal.
        return !refusal;
      },
      onCancel: () => resolve(null),
      // The form is destroyed here and not in `onOk`, since a refused attempt still needs it.
      closed: () => form.destroy(),
    });
  });
}
