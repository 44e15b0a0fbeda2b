/** A value as the viewer writes it: its first lines for the small view, all of it for the large one. */
import { formatJSON, prettyJson } from './formatJson';
import { truncateContent } from './truncateContent';
import { formatInWorker, LARGE_TEXT } from './workerPool';

const isLargeJson = (value: unknown, language: string): value is string =>
  language === 'json' && typeof value === 'string' && value.length > LARGE_TEXT;

interface ExcerptTexts {
  nothing: string;
  /** Ends an excerpt that leaves something out. */
  tooLarge: string;
}

export function excerptOf(value: unknown, language: string, { nothing, tooLarge }: ExcerptTexts): string {
  if (value === null || value === undefined) return nothing;
  const text = isLargeJson(value, language) ? formattedStart(value) : readable(value, language);
  return truncateContent(text, { ellipsis: tooLarge });
}

/** A promise where it takes a while. */
export function wholeText(value: unknown, language: string, signal: AbortSignal): string | Promise<string> {
  if (isLargeJson(value, language)) return formatInWorker(value, signal).catch(() => value);
  if (value === null || value === undefined) return '';
  const shown = readable(value, language);
  if (typeof shown !== 'object') return String(shown);
  try {
    return JSON.stringify(shown, null, 2);
  } catch {
    return '[Object]';
  }
}

/** JSON with its lines set; any other value, and a text with mistakes, as it is. */
function readable(value: unknown, language: string): unknown {
  if (typeof value !== 'string' || language !== 'json') return value;
  try {
    return prettyJson(value);
  } catch {
    return value;
  }
}

/** More than the small view has room for. Its end is cut off, so only its brackets can be gone by. */
function formattedStart(text: string): string {
  const start = text.slice(0, LARGE_TEXT).replaceAll('\r', '');
  try {
    return /^\s*[[{]/.test(start) ? formatJSON(start, 2) : text;
  } catch {
    return text;
  }
}
