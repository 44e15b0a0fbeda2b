/** Formats JSON as text, never through its values: large numbers, doubled keys and the way a number is written stay. */

/** Fails for a text that isn't JSON. */
export function prettyJson(text: string, indentSpaces = 2): string {
  JSON.parse(text);
  return formatJSON(withoutBlanks(text), indentSpaces);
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
  const breaks: string[] = [];
  const last = text.length - 1;
  let output = '';
  let copied = 0;
  let level = 0;
  const insert = (place: number, blanks: string) => {
    output += text.slice(copied, place) + blanks;
    copied = place;
  };
  const lineBreak = (place: number) => {
    breaks[level] ??= `\n${unit.repeat(level)}`;
    insert(place, breaks[level]!);
  };
  for (let index = 0; index <= last; index++) {
    const character = text[index];
    const next = text[index + 1];
    if (character === '"') index = endOfString(text, index) - 1;
    else if (opens(character)) {
      level += 1;
      if (index < last && !closes(next)) lineBreak(index + 1);
    } else if (closes(character)) {
      level -= 1;
      if (level < 0) throw new Error(`Unexpected "${character}" at ${index}`);
      if (!opens(text[index - 1])) lineBreak(index);
      if (next === ',') {
        index += 1;
        const following = text[index + 1];
        if (index < last && following !== ' ' && following !== '\n') lineBreak(index + 1);
      } else if (index < last && !closes(next)) lineBreak(index + 1);
    } else if (character === ':') insert(index + 1, ' ');
    else if (character === ',') lineBreak(index + 1);
    else if (character === ' ' || character === '\n' || character === '\t') {
      insert(index, '');
      copied = index + 1;
    }
  }
  return output + text.slice(copied);
}

/** Leaves out what stands between the values. Not by a pattern: those fail on texts of many megabytes. */
function withoutBlanks(text: string): string {
  let output = '';
  let copied = 0;
  for (let index = 0; index < text.length; index++) {
    const character = text[index]!;
    if (character === '"') index = endOfString(text, index) - 1;
    else if (' \t\n\r'.includes(character)) {
      if (copied < index) output += text.slice(copied, index);
      copied = index + 1;
    }
  }
  return output + text.slice(copied);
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
