/** Formats JSON as text, never through its values: large numbers, doubled keys and the way a number is written stay. */

const STRING_OR_BLANKS = /"[^"\\]*(?:\\[\s\S][^"\\]*)*"|[ \t\n\r]+/g;

/** Fails for a text that isn't JSON. */
export function prettyJson(text: string, indentSpaces = 2): string {
  JSON.parse(text);
  const compact = text.replace(STRING_OR_BLANKS, (piece) => (piece[0] === '"' ? piece : ''));
  return formatJSON(compact, indentSpaces);
}

/** Formats whatever it is given: text that isn't JSON too, as far as its brackets allow. */
export function checkJsonCode(text: string, indentSpaces = 4): string {
  try {
    return prettyJson(text, indentSpaces);
  } catch (error) {
    console.warn('Invalid JSON:', error instanceof Error ? error.message : error);
  }
  try {
    return formatJSON(text, indentSpaces);
  } catch {
    return text;
  }
}

const opens = (character: string | undefined) => character === '{' || character === '[';
const closes = (character: string | undefined) => character === '}' || character === ']';

/** Sets the line breaks and blanks of a text by its brackets, commas and colons. Fails when a bracket was never opened. */
export function formatJSON(text: string, indentSpaces = 4): string {
  const unit = ' '.repeat(indentSpaces);
  const breaks = ['\n'];
  const last = text.length - 1;
  const output: string[] = [];
  let level = 0;
  const lineBreak = () => {
    breaks[level] ??= `\n${unit.repeat(level)}`;
    output.push(breaks[level]!);
  };
  for (let index = 0; index <= last; index++) {
    const character = text[index]!;
    const next = text[index + 1];
    if (character === '"') {
      const end = endOfString(text, index);
      output.push(text.slice(index, end));
      index = end - 1;
    } else if (opens(character)) {
      output.push(character);
      level += 1;
      if (index < last && !closes(next)) lineBreak();
    } else if (closes(character)) {
      level -= 1;
      if (level < 0) throw new Error(`Unexpected "${character}" at ${index}`);
      if (!opens(text[index - 1])) lineBreak();
      output.push(character);
      if (next === ',') {
        index += 1;
        output.push(',');
        const following = text[index + 1];
        if (index < last && following !== ' ' && following !== '\n') lineBreak();
      } else if (index < last && !closes(next)) lineBreak();
    } else if (character === ':') output.push(': ');
    else if (character === ',') {
      output.push(',');
      lineBreak();
    } else if (character !== ' ' && character !== '\n' && character !== '\t') output.push(character);
  }
  return output.join('');
}

/** The place behind the closing quote, or the end of a text in which it is missing. */
function endOfString(text: string, start: number): number {
  for (let index = start + 1; index < text.length; index++) {
    const code = text.charCodeAt(index);
    if (code === 92) index += 1;
    else if (code === 34) return index + 1;
  }
  return text.length;
}
