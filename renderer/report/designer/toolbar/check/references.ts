/** How texts of a template name fields: "orders.amount", and GETFIELD in formulas. */

export interface FieldReference {
  source: string;
  field: string;
}

const ENDING = /^(.+)_[a-z\d]+$/i;

/**
 * The readings of a text, the likeliest first. The name of a field may end like that of a cell ("amount_q1"), and sources
 * and fields may have points in their names.
 */
export function parseRef(text: unknown, isSource: (name: string) => boolean): FieldReference[] {
  if (typeof text !== 'string' || text === '') return [];
  const places: number[] = [];
  for (let point = text.lastIndexOf('.'); point > 0; point = text.lastIndexOf('.', point - 1)) places.push(point);
  const known = places.find((point) => isSource(text.slice(0, point)));
  const point = known ?? places[0];
  if (point === undefined) return [{ source: '', field: text }];
  const [source, field] = [text.slice(0, point), text.slice(point + 1)];
  const [, bare] = ENDING.exec(field) ?? [];
  return bare
    ? [
        { source, field },
        { source, field: bare },
      ]
    : [{ source, field }];
}

/** Everything that rules compare with: the members "column" and "col", at any depth. */
export function collectColumns(value: unknown, found: string[] = []): string[] {
  if (Array.isArray(value)) for (const entry of value) collectColumns(entry, found);
  else if (typeof value === 'object' && value !== null) {
    for (const [key, member] of Object.entries(value)) {
      const isColumn = (key === 'column' || key === 'col') && typeof member === 'string' && member !== '';
      if (isColumn) found.push(member);
      else if (typeof member === 'object') collectColumns(member, found);
    }
  }
  return found;
}

const isQuote = (sign: string | undefined): sign is string => sign === '"' || sign === "'";

/** The content of an argument that is one string and nothing else. */
export function readStaticString(argument: string): string | undefined {
  const text = argument.trim();
  const quote = text[0];
  if (text.length < 2 || !isQuote(quote) || text.at(-1) !== quote) return undefined;
  let content = '';
  for (let index = 1; index < text.length - 1; index++) {
    const sign = text[index]!;
    const isLast = index + 1 === text.length - 1;
    if (sign === '\\' && text[index + 1] === quote && !isLast) content += text[++index];
    else if (sign !== quote) content += sign;
    else if (text[index + 1] === quote && !isLast) content += text[++index];
    // A quote of its own ends the string before the end: this is an expression.
    else return undefined;
  }
  return content;
}

/** The place behind a string that begins at `start`. */
function skipString(text: string, start: number): number {
  const quote = text[start];
  for (let index = start + 1; index < text.length; index++) {
    if (text[index] === '\\') index++;
    else if (text[index] === quote && text[index + 1] === quote) index++;
    else if (text[index] === quote) return index + 1;
  }
  return text.length + 1;
}

/** The arguments behind an opening parenthesis; nothing where the call isn't closed. */
export function readFormulaCallArgs(formula: string, open: number): string[] | undefined {
  const args: string[] = [];
  let [depth, begin] = [0, open + 1];
  for (let index = open + 1; index < formula.length; index++) {
    const sign = formula[index]!;
    if (isQuote(sign)) index = skipString(formula, index) - 1;
    else if ('([{'.includes(sign)) depth++;
    else if (sign === ')' && depth === 0) return [...args, formula.slice(begin, index)];
    else if (')]}'.includes(sign)) depth = Math.max(depth - 1, 0);
    else if (sign === ',' && depth === 0) {
      args.push(formula.slice(begin, index));
      begin = index + 1;
    }
  }
  return undefined;
}

const NAME = /getfield/i;
/** Whole strings, which are passed over, and the beginnings of calls. */
const PARTS = /"(?:[^"\\]|\\[\s\S]|"")*(?:"|$)|'(?:[^'\\]|\\[\s\S]|'')*(?:'|$)|getfield\s*\(/gi;

export interface GetfieldReference {
  source: string;
  fields: string[];
}

/** The datasets and fields that a formula names literally. Those that it works out are its own business. */
export function extractGetfieldRefs(formula: string): GetfieldReference[] {
  // Most formulas have none.
  if (!NAME.test(formula)) return [];
  const found: GetfieldReference[] = [];
  for (const { 0: part, index } of formula.matchAll(PARTS)) {
    if (isQuote(part[0]) || /\w/.test(formula[index - 1] ?? '')) continue;
    const [first, second] = readFormulaCallArgs(formula, index + part.length - 1) ?? [];
    const source = first && readStaticString(first);
    const fields = second === undefined ? undefined : readStaticString(second);
    const names = fields?.split(',').flatMap((name) => name.trim() || []) ?? [];
    if (source && names.length > 0) found.push({ source, fields: names });
  }
  return found;
}
