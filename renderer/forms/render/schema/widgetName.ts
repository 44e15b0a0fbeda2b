/*
 * Picks the name of the widget that draws a field. A usable name on the field itself wins.
 * Otherwise the field is turned into lookup keys, the most particular first, and the first key
 * found in the default table, with the caller's mapping laid over it, decides. A group without a
 * match falls back on its theme.
 */
import type { FormField } from '../../../contracts/form';
import { isRecord } from '../../../kernel/records';
import { registeredName } from '../registry';

/** Which widget draws a field that names none, by the keys of `lookupKeys`. */
export const DEFAULT_WIDGETS: Readonly<Record<string, string>> = {
  string: 'input',
  number: 'inputNumber',
  boolean: 'switch',
  array: 'multiSelect',
  object: 'collapse',
  'string:textarea': 'textArea',
  'string:url': 'urlInput',
  'string:image': 'imageInput',
  'string:color': 'color',
  'string:time': 'time',
  'range:time': 'timeRange',
  range: 'dateRange',
  ...Object.fromEntries(
    ['date', 'dateTime', 'week', 'month', 'quarter', 'year'].flatMap((kind) => [
      [`string:${kind}`, 'date'],
      [`range:${kind}`, 'dateRange'],
    ]),
  ),
  '*?readOnly': 'html',
  '*?enum': 'radio',
  '*?enum_long': 'select',
  'array?enum': 'checkboxes',
  'array?enum_long': 'multiSelect',
  collapse: 'collapse',
  lineTitle: 'lineTitle',
};

/** Formats whose widget also shows a value that nobody may change. */
const KEEP_THEIR_WIDGET = ['image', 'color', 'date', 'dateTime', 'time', 'week', 'month', 'quarter', 'year'];

/**
 * The longest list that still counts as short: six choices of an array give checkboxes and seven a
 * multiSelect; for other types two give a radio and three a select.
 */
const MOST_SHOWN_AT_ONCE = { array: 6, other: 2 };

function optionKeys(type: string, options: unknown): string[] {
  const most = type === 'array' ? MOST_SHOWN_AT_ONCE.array : MOST_SHOWN_AT_ONCE.other;
  const kind = Array.isArray(options) && options.length > most ? 'enum_long' : 'enum';
  return [`${type}?${kind}`, `*?${kind}`];
}

/**
 * Order is priority, since the first key with an entry wins: a string with both an enum and a
 * format is drawn by its choices.
 */
function lookupKeys(field: FormField): string[] {
  const { type = '', format, props, theme } = field;
  const keys: string[] = [];
  if (field.readOnly === true && type !== 'object' && !KEEP_THEIR_WIDGET.includes(String(format))) {
    keys.push(`${type}?readOnly`, '*?readOnly');
  }
  if (field.enum) keys.push(...optionKeys(type, field.enum));
  if (isRecord(props) && props.options) keys.push(...optionKeys(type, props.options));
  if (format) keys.push(`${type}:${format}`);
  // The type or theme has to stay last: `resolveWidgetName` takes the last key of a group as the
  // widget's name.
  if (type !== 'object') keys.push(type);
  else keys.push(theme === 'tile' ? 'lineTitle' : String(theme || 'collapse'));
  return keys;
}

export function namedWidget(field: FormField): string | undefined {
  const named = field['ui:widget'] || field.widget;
  return typeof named === 'string' && named ? registeredName(named) : undefined;
}

/** The name of the widget that draws a field; nothing for a field that can't be drawn. */
export function resolveWidgetName(field: FormField, mapping?: Readonly<Record<string, string>>): string | undefined {
  const named = namedWidget(field);
  if (named) return named;
  const table: Readonly<Record<string, string>> = mapping ? { ...DEFAULT_WIDGETS, ...mapping } : DEFAULT_WIDGETS;
  const keys = lookupKeys(field);
  // An own-property check keeps a type or theme such as "constructor" from matching what objects
  // inherit.
  const key = keys.find((one) => Object.hasOwn(table, one));
  // Any other theme of a group is the widget's own name.
  return key ? table[key] : field.type === 'object' ? keys.at(-1) : undefined;
}
