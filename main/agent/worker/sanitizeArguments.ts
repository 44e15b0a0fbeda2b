import { isRecord, type LocalTool } from '../contracts';
import { cutText } from '../cutText';

const SENSITIVE_ARGUMENT_KEY =
  /pass(?:word|wd|phrase)|secret|token|credential|authorization|cookie|(?:api|access|private)[_-]?key/i;

/** What a tool runs or writes and where it acts: the user says yes to all of it, or to something else than what happens. */
const NEVER_CUT: ReadonlySet<string> = new Set(['command', 'script', 'path', 'url', 'content', 'source']);
const WHOLE_LISTS: ReadonlySet<string> = new Set(['edits', 'sheets', 'table_ids', 'form_ids']);

const DEEPEST_LEVEL = 4;
const MOST_ITEMS = 20;
const MOST_ENTRIES = 40;
const LONGEST_TEXT = 2000;

/**
 * The copy of a call's arguments that the user is shown, without secrets. Those that the tool reads are all there, however
 * many others an agent puts around them.
 */
export function sanitizeConfirmationArguments(
  args: Record<string, unknown> = {},
  parameters: readonly string[] = [],
): Record<string, unknown> {
  const read = parameters.filter((name) => Object.hasOwn(args, name));
  const others = Object.entries(args).filter(([name]) => !parameters.includes(name));
  return {
    ...Object.fromEntries(read.map((name) => [name, sanitizeParameter(name, args[name])])),
    ...sanitizeEntries(others, 0),
  };
}

/** The names of the arguments that a tool reads. */
export function parametersOf({ parameters }: Pick<LocalTool, 'parameters'>): string[] {
  return Object.keys(parameters.properties);
}

function sanitizeParameter(name: string, value: unknown): unknown {
  if (WHOLE_LISTS.has(name)) return value;
  if (!NEVER_CUT.has(name)) return sanitizeValue(value, 1);
  return String(value ?? ''); // as the tools read it: a list would be joined
}

function sanitizeValue(value: unknown, depth: number): unknown {
  if (depth > DEEPEST_LEVEL) return '[内容层级过深]';
  if (Array.isArray(value)) return value.slice(0, MOST_ITEMS).map((item) => sanitizeValue(item, depth + 1));
  if (isRecord(value)) return sanitizeEntries(Object.entries(value), depth);
  if (typeof value === 'string' && value.length > LONGEST_TEXT) return `${cutText(value, LONGEST_TEXT)}...`;
  return value;
}

function sanitizeEntries(entries: [string, unknown][], depth: number): Record<string, unknown> {
  return Object.fromEntries(
    entries
      .slice(0, MOST_ENTRIES)
      .map(([key, value]) => [key, SENSITIVE_ARGUMENT_KEY.test(key) ? '********' : sanitizeValue(value, depth + 1)]),
  );
}
