/** What the values of a field are like: defaults, rules, filters, imports and exports all go by this. */
import type { FormField } from '../../../contracts/form';
import { type FormValueType, inferRegularValidationFieldType } from '../../../kernel/formParameters';
import { listOf, ownValue, recordOf } from '../../../kernel/records';
import type { OrganisationKind } from '../../../shell/ui/organisation/OrganisationNames';
import type { DisplayNames } from '../registry';
import { type FieldOption, optionsOf } from '../schema/options';
import { resolveWidgetName } from '../schema/widgetName';
import { pickerSettings } from '../widgets/dateSettings';
import { optionsKey } from './remoteOptions';

export interface ValueKind {
  field: FormField;
  widget: string;
  /** How its values compare. */
  dataType: FormValueType;
  /** What can be chosen, as far as it is known without a record. */
  options: FieldOption[];
}

const known = new WeakMap<FormField, ValueKind>();

export function kindOf(field: FormField): ValueKind {
  let kind = known.get(field);
  if (!kind) {
    const widget = resolveWidgetName({ ...field, readOnly: undefined }) ?? 'input';
    const dataType = inferRegularValidationFieldType({ ...field, widget });
    kind = { field, widget, dataType, options: isKnownLater(field) ? [] : optionsOf(field) };
    known.set(field, kind);
  }
  return kind;
}

/** A script that writes choices, and not one that only reads a field called "options". */
const WRITES_CHOICES =
  /\$self\W+(?:dataSource|enum)\b|\b(?:props|componentProps|setSchemaByPath)\b[^;]*\b(?:enum|options)\b/;

/** Whether a rule says what can be chosen: then each record has choices of its own. */
export const hasRuledChoices = ({ reactions }: FormField): boolean =>
  listOf(reactions).some((rule) => {
    const { state, run } = recordOf(recordOf(rule).fulfill);
    const { dataSource, enum: values, props, componentProps } = recordOf(state);
    const isGiven = dataSource !== undefined || values !== undefined;
    return isGiven || /\boptions\b/.test(JSON.stringify([props, componentProps])) || WRITES_CHOICES.test(String(run));
  });

/** The choices that the field itself names are none of those that come from elsewhere. */
const isKnownLater = (field: FormField): boolean =>
  hasRuledChoices(field) || (optionsKey(field, {}) !== '' && !Array.isArray(field.props?.options));

/** Whether its value is either true or false. */
export const isYesOrNo = ({ field, widget }: Pick<ValueKind, 'field' | 'widget'>): boolean =>
  field.type === 'boolean' || /^(switch|checkbox)$/i.test(widget);

const ORGANISATION = { employeepicker: 'member', departmentpicker: 'department' } as const;

/** Whether it holds ids of people or of departments. */
export const organisationKindOf = ({ widget = '' }: { widget?: string }): OrganisationKind | undefined =>
  ownValue(ORGANISATION, widget.toLowerCase());

/** Their names by id. */
export function peopleOf(kind: Pick<ValueKind, 'widget'>, names: DisplayNames): DisplayNames['userMap'] {
  const organisation = organisationKindOf(kind);
  return organisation && ((organisation === 'member' ? names.userMap : names.deptNameMap) ?? {});
}

/**
 * Whether an empty text in a computed field is what somebody had to leave there, since he doesn't see all that it is computed
 * from. Where people type a text, or can choose none, they may have emptied it.
 */
export function hadToStayEmpty(field: FormField): boolean {
  if (field.readOnly === true && field.othersWrite !== true) return true;
  const { dataType, widget, options } = kindOf(field);
  const isTyped = dataType === 'text' && /input|text/i.test(widget);
  return !isTyped && !options.some(({ value }) => value === '');
}

/** It holds texts such as "35%". */
export const isPercent = ({ widget }: Pick<ValueKind, 'widget'>): boolean => /^percentslider$/i.test(widget);

export const percentText = (value: unknown): string => (String(value).endsWith('%') ? String(value) : `${value}%`);

/** A period has a start and an end. */
export const isPeriod = ({ field, widget }: Pick<ValueKind, 'field' | 'widget'>): boolean =>
  field.type === 'range' || /range$/i.test(widget);

/** A time has no day. */
export const isTimeOfDay = ({ widget }: Pick<ValueKind, 'widget'>): boolean => /^time/i.test(widget);

/** In which format dates and times are stored. */
export const storedFormatOf = (kind: ValueKind): string => {
  const { props, format } = kind.field;
  return String(isTimeOfDay(kind) ? (props?.format ?? format ?? 'time') : (format ?? 'date'));
};

/** In which format they are compared: of a date with a time the day counts. */
export function comparedFormatOf(kind: ValueKind): string {
  const format = storedFormatOf(kind);
  return !isTimeOfDay(kind) && pickerSettings(format).showTime ? 'date' : format;
}
