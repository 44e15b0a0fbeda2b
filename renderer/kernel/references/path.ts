/**
 * Reads a path over the outputs of steps: "12.items[0].name", "12.[*].name". Names, "[n]" and "[*]", and nothing more: a
 * text that anyone may have written holds no code. A key may have dots or brackets in it; the longest one that exists
 * counts. With "[*]" the answer is the list of all that fit, else the one value.
 */
export function readPath(outputs: unknown, path: string): unknown {
  const found: unknown[] = [];
  collect(outputs, path.trim(), found);
  return hasStar(path) ? found : found[0];
}

export const hasStar = (path: string) => path.includes('[*]');

/** The names on the way of a path, without their indexes; the first one is the step. */
export const pathKeys = (path: string): string[] =>
  path
    .split('.')
    .map((segment) => segment.replace(/\[.*$/, ''))
    .filter(Boolean);

const INDEX = /^\[(\*|\d+)\]/;

function collect(value: unknown, path: string, found: unknown[]): void {
  if (path === '') return void found.push(value);
  const rest = path.startsWith('.') ? path.slice(1) : path;
  if (typeof value !== 'object' || value === null) return;
  if (Array.isArray(value)) {
    const [mark, index] = INDEX.exec(rest) ?? [];
    if (!mark) return;
    const after = rest.slice(mark.length);
    if (index === '*') for (const entry of value) collect(entry, after, found);
    else if (Number(index) < value.length) collect(value[Number(index)], after, found);
    return;
  }
  for (let end = rest.length; end > 0; end--) {
    const isEnd = end === rest.length || rest[end] === '.' || rest[end] === '[';
    const key = rest.slice(0, end);
    if (isEnd && Object.hasOwn(value, key)) {
      collect((value as Record<string, unknown>)[key], rest.slice(end), found);
      return;
    }
  }
}
