interface Truncation {
  maxLines?: number;
  /** No further line is shown once this many characters are. */
  maxChars?: number;
  maxLengthPerLine?: number;
  ellipsis?: string;
}

/** The first lines of a value, for a small view. */
export function truncateContent(value: unknown, options: Truncation = {}): string {
  const { maxLines = 50, maxChars = 5000, maxLengthPerLine = 200 } = options;
  const { ellipsis = '...内容过大，请使用右上角放大功能查看完整数据' } = options;
  if (value === null || value === undefined) return '无内容';
  const text = textOf(value);
  let shown = '';
  let lines = 0;
  let characters = 0;
  let start = 0;
  // Line by line, so that a text of many megabytes costs no more than what is shown of it.
  while (start < text.length && lines < maxLines && characters < maxChars) {
    const end = endOfLine(text, start);
    if (end > start) {
      const isLong = end - start > maxLengthPerLine;
      const line = isLong ? `${text.slice(start, start + maxLengthPerLine)}...` : text.slice(start, end);
      shown += `${line}\n`;
      lines += 1;
      characters += line.length;
    }
    start = end + 1;
  }
  const isCut = hasText(text, start) || characters >= maxChars || (lines > 0 && shown.length < text.length);
  return isCut ? shown + ellipsis : shown;
}

function textOf(value: unknown): string {
  if (typeof value !== 'object') return String(value);
  try {
    return JSON.stringify(value, null, 2);
  } catch {
    return '[Object]';
  }
}

function endOfLine(text: string, start: number): number {
  const end = text.indexOf('\n', start);
  return end < 0 ? text.length : end;
}

function hasText(text: string, start: number): boolean {
  const anything = /[^\n]/g;
  anything.lastIndex = start;
  return anything.test(text);
}
