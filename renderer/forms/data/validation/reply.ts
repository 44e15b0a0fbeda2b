/** What a model says about a record: one JSON object, with whatever it writes around it. */
import { isRecord } from '../../../kernel/records';
import type { RecordValidationError } from './regular';

const parsed = (text: string): { value: unknown } | undefined => {
  try {
    return { value: JSON.parse(text) };
  } catch {
    return undefined;
  }
};

/** The first whole object in a text, or the empty text. */
export function extractFirstJsonObject(text: string): string {
  const start = text.indexOf('{');
  let depth = 0;
  let isText = false;
  for (let place = start; place >= 0 && place < text.length; place++) {
    const sign = text[place];
    if (sign === '\\') place += 1;
    else if (sign === '"') isText = !isText;
    else if (!isText && sign === '{') depth += 1;
    else if (!isText && sign === '}') {
      depth -= 1;
      if (depth === 0) return text.slice(start, place + 1);
    }
  }
  return '';
}

/** Nothing when there is no JSON in it. */
export function parseValidationOutput(output: string): { value: unknown } | undefined {
  const text = output.trim();
  const fenced = /```(?:json)?\s*([\s\S]*?)```/i.exec(text)?.[1]?.trim();
  const found = parsed(text) ?? (fenced ? parsed(fenced) : undefined);
  if (found) return found;
  const object = extractFirstJsonObject(text);
  return object ? { value: JSON.parse(object) } : undefined;
}

const textOf = (...values: unknown[]): string =>
  values.map((value) => (typeof value === 'string' ? value.trim() : '')).find(Boolean) ?? '';

/** Whoever names no field or says nothing about it can't be shown. */
export function normalizeValidationErrors(errors: unknown): RecordValidationError[] {
  if (!Array.isArray(errors)) return [];
  return errors.filter(isRecord).flatMap((error) => {
    const [field, message, label] = [
      textOf(error.field, error.name),
      textOf(error.message, error.error),
      textOf(error.label),
    ];
    return field && message ? { field, message, ...(label && { label }) } : [];
  });
}
