/*
 * Chooses the control for a compared value by the kind of the field: a select where there are
 * choices or several values are wanted, else a number, percent, date or time control, and a text
 * input for the rest. Each control turns the stored value into what it can show and reports
 * changes through `onChange` in the stored form.
 */
import { DatePicker, Input, Select, TimePicker } from 'antd';
import { type CSSProperties, type ReactNode, useMemo } from 'react';
import { listOf } from '../../../kernel/records';
import { NumberInput } from '../../../shell/ui/form/NumberInput';
import { useChosenDate } from '../../../shell/ui/form/useChosenDate';
import { displayValue } from '../displayValue';
import type { DisplayNames } from '../registry';
import type { FieldOption } from '../schema/options';
import { pickerSettings } from '../widgets/dateSettings';
import { comparedFormatOf, isPercent, isTimeOfDay, isYesOrNo, peopleOf, percentText, type ValueKind } from './kind';
import { readStoredDate, storedPattern, writeStoredDate } from './storedDates';
import { readTypedDate } from './storedValue';

export interface ComparedValueProps {
  kind: ValueKind;
  value: unknown;
  names: DisplayNames;
  /** A list of choices, for "one of". */
  isSeveral?: boolean;
  /** What the empty control says. */
  placeholders: { choose: string; type: string };
  'aria-label': string;
  style?: CSSProperties;
  /** Null for nothing. */
  onChange(value: unknown): void;
  /**
   * Called by the text and number inputs only; the select and the date controls don't get it.
   */
  onEnter?(): void;
}

/** In which somebody says what a rule or a filter compares a field with: what its values are typed or chosen in, one at a time. */
export function ComparedValueInput(props: ComparedValueProps): ReactNode {
  const { kind, value, names, isSeveral, placeholders, onChange, onEnter, ...common } = props;
  // `kindOf` keeps one kind per field, so the list, which may hold a whole organisation, is
  // rebuilt only when the field or the names change.
  const choices = useMemo(() => choicesOf(kind, names), [kind, names]);
  // Comes before the checks of the data type, so a number field with choices gets a select as
  // well. For several values the select stays even when there is nothing to choose. Clearing a
  // single choice reports null.
  if (choices.length > 0 || isSeveral) {
    return (
      <Select
        {...common}
        showSearch={{ optionFilterProp: 'label' }}
        mode={isSeveral ? 'multiple' : undefined}
        maxTagCount={1}
        maxTagPlaceholder={(hidden) => `+${hidden.length}`}
        allowClear
        placeholder={placeholders.choose}
        value={isSeveral ? listOf(value) : (listOf(value)[0] ?? undefined)}
        options={choices as { value: string; label: string }[]}
        onChange={(next) => onChange(next ?? null)}
      />
    );
  }
  if (kind.dataType === 'number') {
    return (
      <NumberInput
        {...common}
        placeholder={placeholders.type}
        value={typeof value === 'number' ? value : null}
        onChange={onChange}
        onPressEnter={onEnter}
      />
    );
  }
  // The stored text "35%" is shown as 35, and typing 40 reports "40%".
  if (isPercent(kind)) {
    return (
      <NumberInput
        {...common}
        isPercent
        placeholder={placeholders.type}
        value={typeof value === 'string' ? Number.parseFloat(value) : null}
        onChange={(next) => onChange(next === null ? null : percentText(next))}
        onPressEnter={onEnter}
      />
    );
  }
  if (kind.dataType === 'date') return <ComparedDate {...common} {...{ kind, value, names, placeholders, onChange }} />;
  return (
    <Input
      {...common}
      placeholder={placeholders.type}
      value={typeof value === 'string' ? value : ''}
      onChange={({ target }) => onChange(target.value)}
      onPressEnter={onEnter}
    />
  );
}

function ComparedDate(props: Omit<ComparedValueProps, 'isSeveral' | 'onEnter'>): ReactNode {
  const { kind, value, names, placeholders, onChange, ...common } = props;
  // For a date with a time this is the plain day format, so nobody is asked for a time that the
  // comparison ignores.
  const format = comparedFormatOf(kind);
  const date = useMemo(() => readStoredDate(value, format) ?? null, [value, format]);
  // An emptied control passes its null on, and a chosen date is written as text in the same format
  // in which `value` is read.
  const chosen = useChosenDate(date, (next) => onChange(next && writeStoredDate(next, format)), {
    read: (text) => readTypedDate(text, format),
    write: (next) => writeStoredDate(next, format),
  });
  const picker = { ...common, ...chosen, placeholder: placeholders.choose };
  if (isTimeOfDay(kind)) return <TimePicker {...picker} format={storedPattern(format)} />;
  // The settings of the format come first, so that the control's own value, handlers and
  // placeholder win over them.
  return <DatePicker {...pickerSettings(format, names.locale)} {...picker} />;
}

type Choice = { value: unknown; label: string };

/** Of a tree every entry, by the way that leads to it. */
const entriesOf = (options: readonly FieldOption[], above = ''): Choice[] =>
  options.flatMap(({ value, label, children }) => {
    // An entry "France" below "Europe" becomes "Europe / France", which tells equal names in
    // different branches apart and lets a search find the parent's name too. An entry without a
    // label goes by its value.
    const path = above + String(label ?? value);
    return [{ value, label: path }, ...entriesOf(listOf(children), `${path} / `)];
  });

/** People and departments are chosen among all that the organisation has. */
function choicesOf(kind: ValueKind, names: DisplayNames): Choice[] {
  // Names that are not there yet come as an empty map, which still ends the search here with no
  // choices.
  const people = peopleOf(kind, names);
  if (people) return Object.entries(people).map(([value, label]) => ({ value, label }));
  // Options that the field names win even for a yes-or-no field; a field with neither gets an
  // empty list, and so a control by its data type.
  if (kind.options.length > 0 || !isYesOrNo(kind)) return entriesOf(kind.options);
  // The values stay real booleans, and only the labels are texts.
  return [true, false].map((value) => ({ value, label: displayValue(kind.field, value, names).text }));
}
