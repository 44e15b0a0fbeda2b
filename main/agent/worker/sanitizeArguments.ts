import { isRecord } from '../contracts';
import { cutText } from '../cutText';

const SENSITIVE_ARGUMENT_KEY =
  /pass(?:word|wd|phrase)|secret|token|credential|authorization|cookie|(?:api|access|private)[_-]?key/i;

const DEEPEST_LEVEL = 4;
const MOST_ITEMS = 20;
const MOST_ENTRIES = 40;
const LONGEST_TEXT = 2000;

/** The copy of a call's arguments that the user is shown: bounded, and without secrets. */
export function sanitizeConfirmationArguments(args: Record<string, unknown> = {}): Record<string, unknown> {
  return sanitizeEntries(args, 0);
}

function sanitizeValue(value: unknown, depth: number): unknown {
  if (depth > DEEPEST_LEVEL) return '[内容层级过深]';
  if (Array.isArray(value)) return value.slice(0, MOST_ITEMS).map((item) => sanitizeValue(item, depth + 1));
  if (isRecord(value)) return sanitizeEntries(value, depth);
  if (typeof value === 'string' && value.length > LONGEST_TEXT) return `${cutText(value, LONGEST_TEXT)}...`;
  return value;
}

function sanitizeEntries(record: Record<string, unknown>, depth: number): Record<string, unknown> {
  const entries = Object.entries(record).slice(0, MOST_ENTRIES);
  return Object.fromEntries(
    entries.map(([key, value]) => [
      key,
      SENSITIVE_ARGUMENT_KEY.test(key) ? '********' : sanitizeValue(value, depth + 1),
    ]),
  );
}
