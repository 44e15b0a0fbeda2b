import type { FormField } from '../../contracts/form';
import { tidyText } from '../../kernel/numbers';
import { type DisplayNames, type DisplayValue, widgetDefinition } from './registry';
import { type FieldOption, optionsOf } from './schema/options';
import { resolveWidgetName } from './schema/widgetName';

const ENTITIES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

export const escapeHtml = (text: string): string => text.replace(/[&<>"']/g, (character) => ENTITIES[character]!);

export const plainDisplay = (text: string): DisplayValue => ({
  text,
  html: escapeHtml(text).replaceAll('\n', '<br>'),
});

/** Null, nothing, the empty text and the empty list. */
export const isEmptyValue = (value: unknown): boolean =>
  value === undefined || value === null || value === '' || (Array.isArray(value) && value.length === 0);

/**
 * The readable form of a stored value, for the print, the records table, its export and its groups. An empty value is the
 * empty text; what has no readable form stays JSON text.
 */
export function displayValue(field: FormField, value: unknown, names: DisplayNames = {}): DisplayValue {
  if (isEmptyValue(value)) return plainDisplay('');
  const display = widgetDefinition(resolveWidgetName({ ...field, readOnly: undefined }))?.display;
  try {
    if (display) return display(value, field, names);
  } catch {
    return plainDisplay(JSON.stringify(value)); // one odd record never takes the others from the list
  }
  const options = optionsOf(field);
  if (Array.isArray(value) && value.every((entry) => typeof entry !== 'object')) {
    return plainDisplay(value.map((entry) => labelOf(options, entry)).join(names.locale === 'en-US' ? ', ' : '、'));
  }
  return plainDisplay(typeof value === 'object' ? JSON.stringify(value) : labelOf(options, value));
}

/** A picture or the like among words. */
const OBJECT = '\ufffc';

export const isRichText = (field: FormField): boolean => /^richtext$/i.test(resolveWidgetName(field) ?? '');

/** A value as conditions compare it: of a rich text what people read, which may be a picture alone. */
export const comparedValue = (field: FormField, value: unknown): unknown =>
  isRichText(field) && !isEmptyValue(value) ? displayValue(field, value).text || OBJECT : value;

/** The label of a value among options of all levels; a value without an option shows as itself. */
export function labelOf(options: readonly FieldOption[], value: unknown): string {
  const find = (level: readonly FieldOption[]): FieldOption | undefined => {
    for (const option of level) {
      if (option.value === value || String(option.value) === String(value)) return option;
      const inside = Array.isArray(option.children) ? find(option.children) : undefined;
      if (inside) return inside;
    }
    return undefined;
  };
  const label = find(options)?.label;
  if (typeof label === 'string') return label.startsWith('<') ? label.replace(/<[^>]*>/g, '') : label;
  return tidyText(label ?? value);
}
