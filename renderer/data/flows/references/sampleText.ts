/**
 * Builds JSON text by walking a value depth first, with write and writeAll calling each other and
 * appending to one shared string until it outgrows the limit.
 */
const MOST_CHARACTERS = 1000;

/** The beginning of a value's JSON text. No more of it is read than is shown: samples may be large. */
export function sampleText(value: unknown, most = MOST_CHARACTERS): string {
  let text = '';
  const write = (part: unknown): void => {
    if (text.length > most) return;
    // A longer string is cut before it is quoted. The two quotes still bring the text to at least
    // most + 2 characters, so the cut shows as "…" at the end.
    if (typeof part === 'string') text += JSON.stringify(part.slice(0, most));
    else if (Array.isArray(part)) writeAll('[', part, ']', write);
    else if (typeof part === 'object' && part !== null) {
      const entries = Object.keys(part).filter((key) => key !== '_sample_data_id');
      writeAll('{', entries, '}', (key) => {
        text += `${JSON.stringify(key)}:`;
        write((part as Record<string, unknown>)[key]);
      });
    } else text += JSON.stringify(part) ?? 'null';
  };
  const writeAll = <Part>(open: string, parts: readonly Part[], close: string, writePart: (part: Part) => void) => {
    text += open;
    for (const [place, part] of parts.entries()) {
      if (text.length > most) return;
      if (place > 0) text += ',';
      writePart(part);
    }
    text += close;
  };
  write(value);
  return text.length > most ? `${text.slice(0, most)}…` : text;
}
