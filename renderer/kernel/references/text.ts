/** Texts in which references to the outputs of earlier steps stand between the words: "已收到 {{12.order.no}}". */
export interface Markers {
  open: string;
  close: string;
}

export const FLOW_MARKERS: Markers = { open: '{{', close: '}}' };
/** Of older widgets. */
export const SINGLE_MARKERS: Markers = { open: '${', close: '}' };

/** A reference is its path. */
export type TextPart = string | { path: string };

const patterns = new Map<Markers, RegExp>();

function patternOf(markers: Markers): RegExp {
  let pattern = patterns.get(markers);
  if (!pattern) {
    const [open, close] = [markers.open, markers.close].map((mark) => mark.replace(/[${}]/g, '\\$&'));
    pattern = new RegExp(`${open}\\s*([^{}\\r\\n]*[^{}\\s])[^\\S\\r\\n]*${close}`, 'g');
    patterns.set(markers, pattern);
  }
  return pattern;
}

export function parseText(text: string, markers = FLOW_MARKERS): TextPart[] {
  const parts: TextPart[] = [];
  let end = 0;
  for (const match of text.matchAll(patternOf(markers))) {
    if (match.index > end) parts.push(text.slice(end, match.index));
    parts.push({ path: match[1]! });
    end = match.index + match[0].length;
  }
  if (end < text.length) parts.push(text.slice(end));
  return parts;
}

export const referenceText = (path: string, { open, close } = FLOW_MARKERS) => `${open}${path}${close}`;

/** The path of a text that is one reference and nothing else. */
export function soleReference(value: unknown): string | undefined {
  const parts = typeof value === 'string' ? parseText(value.trim()) : [];
  const [only] = parts;
  return parts.length === 1 && typeof only === 'object' ? only.path : undefined;
}

/** The path of the first reference in a text. */
export function firstReference(value: unknown): string | undefined {
  const parts = typeof value === 'string' ? parseText(value) : [];
  return parts.find((part) => typeof part === 'object')?.path;
}
