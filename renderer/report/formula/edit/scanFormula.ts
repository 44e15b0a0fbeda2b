/** A part of a text, from `start` up to `end`. */
export interface Span {
  start: number;
  end: number;
}

export interface ArgumentSpan extends Span {
  raw: string;
}

export interface FormulaCall {
  /** In capital letters. */
  name: string;
  nameStart: number;
  nameEnd: number;
  openIndex: number;
  commas: number[];
  /** Its closing parenthesis; the end of the text while there is none. */
  end: number;
  args: ArgumentSpan[];
}

/** What one look over a formula finds, however unfinished it is. Places that there are none of are -1. */
export interface FormulaScan {
  calls: FormulaCall[];
  inString: boolean;
  stringStart: number;
  inQuotedSheetName: boolean;
  quotedSheetNameStart: number;
  unclosedParen: number;
  unexpectedClosingParen: number;
}

/** The name that ends before a place; blanks may follow it. */
export function identifierBefore(text: string, offset: number): (Span & { name: string }) | undefined {
  const end = text.slice(0, offset).trimEnd().length;
  const [name] = /[\w.$]+$/.exec(text.slice(0, end)) ?? [];
  return name && /^[A-Za-z_$]/.test(name) ? { name: name.toUpperCase(), start: end - name.length, end } : undefined;
}

type OpenCall = Omit<FormulaCall, 'end' | 'args'>;

function trimSpan(text: string, start: number, end: number): ArgumentSpan {
  const raw = text.slice(start, end);
  const trimmed = raw.trim();
  const first = trimmed ? start + raw.length - raw.trimStart().length : end;
  return { raw: trimmed, start: first, end: first + trimmed.length };
}

function finishCall(text: string, call: OpenCall, end: number): FormulaCall {
  const starts = [call.openIndex, ...call.commas];
  const args = starts.map((start, place) => trimSpan(text, start + 1, starts[place + 1] ?? end));
  return { ...call, end, args: args.length === 1 && args[0]!.raw === '' ? [] : args };
}

/** Finds the calls of a formula with their arguments, and what is still open at its end. */
export function scanFormula(text: string): FormulaScan {
  const calls: FormulaCall[] = [];
  const open: OpenCall[] = [];
  let quote = '';
  let braces = 0;
  const scan = { stringStart: -1, quotedSheetNameStart: -1, unexpectedClosingParen: -1 };
  // The first character is the "=".
  for (let at = 1; at < text.length; at++) {
    const sign = text[at]!;
    if (quote) {
      if (sign !== quote) continue;
      if (text[at + 1] === quote) at++;
      else quote = '';
    } else if (sign === '"' || sign === "'") {
      quote = sign;
      scan[sign === '"' ? 'stringStart' : 'quotedSheetNameStart'] = at;
    } else if (sign === '{') {
      braces++;
    } else if (sign === '}') {
      braces = Math.max(0, braces - 1);
    } else if (sign === '(') {
      const { name = '', start = at, end = at } = identifierBefore(text, at) ?? {};
      open.push({ name, nameStart: start, nameEnd: end, openIndex: at, commas: [] });
    } else if (sign === ',' && braces === 0) {
      open.at(-1)?.commas.push(at);
    } else if (sign === ')') {
      const call = open.pop();
      if (call?.name) calls.push(finishCall(text, call, at));
      else if (!call && scan.unexpectedClosingParen < 0) scan.unexpectedClosingParen = at;
    }
  }
  for (const call of open) if (call.name) calls.push(finishCall(text, call, text.length));
  return {
    ...scan,
    calls: calls.sort((one, other) => one.openIndex - other.openIndex),
    inString: quote === '"',
    inQuotedSheetName: quote === "'",
    unclosedParen: open.at(-1)?.openIndex ?? -1,
  };
}

/** A formula with the closing parentheses that its end lacks. */
export function closeParentheses(text: string): string {
  const { inString, inQuotedSheetName, unclosedParen } = scanFormula(text);
  return unclosedParen < 0 || inString || inQuotedSheetName ? text : closeParentheses(`${text})`);
}

/** Puts blanks in the place of quoted texts, so that all else keeps its place. */
export const maskStringContents = (text: string): string =>
  text.slice(0, 1) + text.slice(1).replace(/"(?:[^"]|"")*"?/g, (quoted) => ' '.repeat(quoted.length));

/** A text as formulas write it. */
export const escapeFormulaString = (text: string): string => `"${text.replaceAll('"', '""')}"`;

/** The text that an argument spells; nothing when it is anything but one quoted text. */
export function parseStringArgument(argument: ArgumentSpan | undefined): (Span & { value: string }) | undefined {
  if (!argument || !/^"(?:[^"]|"")*"$/.test(argument.raw)) return undefined;
  return { value: argument.raw.slice(1, -1).replaceAll('""', '"'), start: argument.start, end: argument.end };
}
