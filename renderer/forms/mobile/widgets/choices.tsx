/*
 * Shows choices as tappable boxes by translating between the form's values and TapSelector, which
 * works with lists of values. The radio variant wraps its single value in a list and hands back
 * the last one tapped. The checkbox variant keeps the whole list, adds stored values that are no
 * longer offered and enforces the maximum count.
 */
import type { WidgetProps } from '../../render/registry';
import type { FieldOption } from '../../render/schema/options';
import { type TapOption, TapSelector } from '../TapSelector';

const toTapOptions = (options: readonly FieldOption[] = []): TapOption[] =>
  options.map(({ label, value, disabled }) => ({ label: label as TapOption['label'], value, disabled }));

/** A choice can be changed, not taken back. */
export function MobileRadioSelector({ value, onChange, options, disabled, readOnly, id }: WidgetProps) {
  return (
    <TapSelector
      id={id}
      className="mobile-radio-selector"
      options={toTapOptions(options)}
      value={value === undefined || value === null ? [] : [value]}
      disabled={disabled || readOnly}
      onChange={(next) => next.length > 0 && onChange?.(next.at(-1))}
    />
  );
}

export function MobileCheckboxesSelector({
  value,
  onChange,
  options,
  maxCount,
  disabled,
  readOnly,
  id,
  schema,
  loading,
}: WidgetProps<unknown[]> & { loading?: boolean }) {
  // Any value that isn't an array counts as nothing chosen.
  const chosen = Array.isArray(value) ? value : [];
  const offered = toTapOptions(options);
  const placeOf = (one: unknown) => offered.findIndex((option) => option.value === one);
  // What is stored and no longer offered can be seen, and taken away.
  const gone: TapOption[] = loading ? [] : chosen.filter((one) => placeOf(one) < 0).map((one) => ({ value: one }));
  /** Boxes have the order of the form on a desktop, all others that of the choice. */
  const inOrder = (next: unknown[]) =>
    schema.widget === 'checkboxes' ? next.toSorted((one, other) => placeOf(one) - placeOf(other)) : next;
  // A missing, zero or unreadable maxCount means no limit. With a limit of 3 and three chosen, the
  // other boxes are disabled while the chosen ones can still be tapped off. If five are stored,
  // going down to four passes too, because four is fewer than before though still above 3.
  const most = Number(maxCount) > 0 ? Number(maxCount) : Number.POSITIVE_INFINITY;
  const isFull = chosen.length >= most;
  return (
    <TapSelector
      id={id}
      multiple
      className="mobile-checkboxes-selector"
      options={[...offered, ...gone].map((option) => ({
        ...option,
        disabled: option.disabled || (isFull && !chosen.includes(option.value)),
      }))}
      value={chosen}
      disabled={disabled || readOnly}
      onChange={(next) => (next.length <= most || next.length < chosen.length) && onChange?.(inOrder(next))}
    />
  );
}
