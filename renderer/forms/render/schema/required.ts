import type { FormField } from '../../../contracts/form';
import { isRecord, recordsIn } from '../../../kernel/records';
import { type Limits, limitRule } from './limits';
import { namedWidget } from './widgetName';

/** A rule of the component library. */
export type FieldRule = Record<string, unknown>;

type Sentence =
  | ('required' | 'required_choice' | 'required_field' | 'required_content')
  | ('wrong_number' | 'number_between' | 'number_least' | 'number_most' | 'most_choices');

/** What fields say of wrong values: `title` is the field's label. */
export type RuleText = (key: Sentence, title?: string, limits?: Limits) => string;

const DATE_KINDS = ['year', 'quarter', 'month', 'week', 'date', 'dateTime', 'time'];
const END = { type: 'string', required: true };

/** Whether the user could fill it in at all; otherwise nobody could ever save the form. */
const hasControl = (field: FormField): boolean =>
  field.readOnly !== true && field.disabled !== true && namedWidget(field) !== 'html';

/** What measures a value, such as `min`, needs to know what it measures: without a type it would take only texts. */
const MEASURES = ['min', 'max', 'len', 'enum'];

function typed(rule: FieldRule, { type }: FormField): FieldRule {
  const isMissing = rule.type === undefined && MEASURES.some((key) => key in rule);
  return isMissing && (type === 'number' || type === 'array') ? { ...rule, type } : rule;
}

/** A typed text that is no number has the value NaN. */
const IS_NUMBER = /^(?!NaN%?$)/;

/** The field's own rules, and the one that a required field gets unless it has one. */
export function fieldRules(field: FormField, text: RuleText): FieldRule[] {
  const own = recordsIn(field.rules).map((rule) => typed(rule, field));
  const limits = hasControl(field) ? limitRule(field, text) : undefined;
  if (field.type === 'number' || namedWidget(field) === 'percentSlider') {
    own.push({ pattern: IS_NUMBER, message: text('wrong_number') });
  }
  if (limits) own.push(limits);
  if (field.required !== true || !hasControl(field) || own.some((rule) => rule.required === true)) return own;
  return [buildRequiredRule(field, text), ...own];
}

export function buildRequiredRule(field: FormField, text: RuleText): FieldRule {
  const { type, title } = field;
  const widget = namedWidget(field);
  const own = isRecord(field.message) && field.message.required;
  const message = typeof own === 'string' && own ? own : undefined;
  const label = typeof title === 'string' && title ? title : undefined;

  if (type === 'range' && DATE_KINDS.includes(String(field.format))) {
    return { type: 'array', required: true, len: 2, fields: { 0: END, 1: END }, ...(message && { message }) };
  }
  if (widget === 'checkbox') {
    const missing = label ? text('required_field', label) : text('required_content');
    // Taking the tick away again is no answer either.
    return {
      required: true,
      validator: async (_rule: unknown, value: unknown) => {
        if (value !== true) throw new Error(missing);
      },
    };
  }
  if (type === 'string' && !isChosen(field)) {
    return {
      type,
      required: true,
      whitespace: true,
      message: message ?? (label ? undefined : text('required_content')),
    };
  }
  const isChoice = type === 'array' && (widget === 'multiSelect' || widget === 'checkboxes');
  const choice = isChoice ? (label ? text('required_choice', label) : text('required')) : undefined;
  return {
    required: true,
    message: message ?? choice ?? (type === 'string' && !label ? text('required_content') : undefined),
  };
}

const PICKERS = ['select', 'radio', 'treeSelect', 'departmentPicker', 'employeePicker', 'linkedFormPicker'];

/** What is chosen may be a number, an id or a record, also where the field says that it holds text. */
const isChosen = (field: FormField): boolean =>
  PICKERS.includes(namedWidget(field) ?? '') ||
  Array.isArray(field.enum) ||
  (isRecord(field.props) && Array.isArray(field.props.options));
