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
    pattern = new RegExp(`${open}([^{}\\r\\n]+)${close}`, 'g');
    patterns.set(markers, pattern);
  }
  return pattern;
}

/** The references in a text, with their places. Blanks around a path don't belong to it. */
export const findReferences = (text: string, markers = FLOW_MARKERS) =>
  Array.from(text.matchAll(patternOf(markers)), (match) => ({
    path: match[1]!.trim(),
    start: match.index,
    end: match.index + match[0].length,
  })).filter(({ path }) => path !== '');

export function parseText(text: string, markers = FLOW_MARKERS): TextPart[] {
  const parts: TextPart[] = [];
  let done = 0;
  for (const { path, start, end } of findReferences(text, markers)) {
    if (start > done) parts.push(text.slice(done, start));
    parts.push({ path });
    done = end;
  }
  if (done < text.length) parts.push(text.slice(done));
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
  return typeof value === 'string' ? findReferences(value)[0]?.path : undefined;
}
