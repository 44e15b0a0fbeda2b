/*
 * Builds the control for the parameters of a link: a list of rows, each with a name, a kind and a
 * value, and a button that adds one. `EntryList` holds the rows and reports each change, which is
 * shown again and passed on to the settings dialog through `change`. The value control depends on
 * the kind and is replaced when the kind changes, so its owner has to be tracked apart from the
 * other two.
 */
import '../../groups/groups.css';
import { h } from '../../../../widgets/base/h';
import { icon, PLUS_OUTLINED_SVG } from '../../../../widgets/base/icons';
import { displayText } from '../../../../widgets/base/texts';
import { LmButton } from '../../../../widgets/button/LmButton';
import { LmInput } from '../../../../widgets/input/LmInput';
import { LmSelect } from '../../../../widgets/report/LmSelect';
import type { NamedField, OwnControl } from '../../contracts';
import { EntryList } from '../../groups/EntryList';

/**
 * `value` holds the key of a field or a literal text, depending on `type`. Stored data is cast to
 * this shape unchecked, which is why `type` goes through `Number` before it is compared.
 */
interface Parameter {
  key: string;
  type: number;
  value: string;
}

const FIELD = 1;
const FIXED = 2;
const KINDS = [
  { label: '字段', value: FIELD },
  { label: '固定值', value: FIXED },
];

/** What an address takes along: names, and for each a field of the clicked row or a fixed value. */
export const parameterRows =
  (fields: readonly NamedField[]) =>
  (stored: unknown, change: (value: unknown) => void): OwnControl => {
    const options = fields.map(({ name, value }) => ({ label: name, value }));
    const build = (row: HTMLElement, { key, type, value }: Parameter, write: (part: Partial<Parameter>) => void) => {
      const name = new LmInput(row, {
        placeholder: displayText('参数key'),
        value: key,
        onInput: (text) => write({ key: text }),
      });
      const kind = new LmSelect<number>(row, {
        options: KINDS.map((entry) => ({ ...entry, label: displayText(entry.label) })),
        label: displayText('类型'),
        value: Number(type),
        // Changing the kind empties the value, because the key of a field means nothing as fixed
        // text, nor the reverse. The old control is destroyed before its successor is made in the
        // same place.
        onChange: (next) => {
          write({ type: next, value: '' });
          valueControl.destroy();
          valueControl = createValue(next ?? FIXED, '');
        },
      });
      // A holder of its own keeps the value control in its position in the row when it is
      // replaced.
      const place = h('span').el;
      row.append(place);
      const createValue = (of: number, current: string) =>
        of === FIELD
          ? new LmSelect<string>(place, {
              options,
              placeholder: displayText('请选择'),
              value: current || undefined,
              // Clearing the choice stores an empty string, so `value` stays a string.
              onChange: (next) => write({ value: next ?? '' }),
            })
          : new LmInput(place, {
              placeholder: displayText('参数value'),
              value: current,
              onInput: (text) => write({ value: text }),
            });
      let valueControl = createValue(Number(type), value);
      // The wrapper looks up `valueControl` only when the row is destroyed. Returning the control
      // itself would destroy the first one and leak the one that replaced it.
      return [name, kind, { destroy: () => valueControl.destroy() }];
    };
    const el = h('div', 'lm-report-parameters').el;
    const list = new EntryList<Parameter>(build, (entries) => {
      list.show(entries, null);
      change(entries);
    });
    // A link without stored parameters starts with an empty list.
    list.show((stored ?? []) as Parameter[], null);
    el.append(list.el);
    const add = new LmButton(el, {
      type: 'dashed',
      size: 'small',
      icon: icon(PLUS_OUTLINED_SVG),
      children: displayText('添加参数'),
      // A new parameter starts as a field with none chosen yet.
      onClick: () => list.add({ key: '', type: FIELD, value: '' }),
    });
    const destroy = () => {
      list.destroy();
      add.destroy();
    };
    return { el, destroy };
  };
