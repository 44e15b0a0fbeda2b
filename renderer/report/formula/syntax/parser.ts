/*
 * Turns the text of a formula into a tree in one pass from left to right, with no list of tokens
 * in between. The state of a reading is a position in the text and a depth counter; a method that
 * takes something leaves the position behind it. Expressions climb through the operator levels
 * down to operands, and operands call back for what stands in brackets or between commas. The
 * dialect supplies the patterns, operators and switches. A fault leaves the nested calls as an
 * exception that ends at the entry function, unless the caller recovers and the fault can stand as
 * a node.
 */
import { columnIndex } from '../../../kernel/cells/addresses';
import type { Dialect } from './dialects';
import type { CellRef, FormulaNode, Qualifier } from './nodes';

/**
 * These words reach the caller as the `message` of an invalid node, and the tests compare them
 * literally.
 */
export const UNEXPECTED_TOKEN = 'Unexpected token in formula.';
export const TRAILING_TOKEN = 'Unexpected trailing token in formula.';
export const UNCLOSED_PART = 'Unclosed reference part in formula.';

/** Formulas nest in brackets, and each level takes some of the stack. */
const MAX_DEPTH = 500;
/** Each term of a sum lies one level deeper than the next. */
const MAX_TERMS = 2000;

/**
 * Thrown directly, and not through #fault, by the limits, by unclosed qualifiers and by broken
 * arrays: these give up the whole formula even when the caller recovers.
 */
class FormulaFault extends Error {}

/**
 * The tree of a formula, whose leading "=" may be there. Without `recover` a text with a fault has none; with it the fault
 * becomes a node of its own, and what is missing at the end is 0.
 */
export function parseFormulaText(text: string, dialect: Dialect, recover = false): FormulaNode | null {
  try {
    return new Parser(text, dialect, recover).parse();
  } catch (fault) {
    // Anything else is a failure of the program and must not pass for a faulty formula.
    if (!(fault instanceof FormulaFault)) throw fault;
    return recover ? { kind: 'invalid', message: fault.message, start: 0, end: text.length } : null;
  }
}

const BLANK = /\s/;
/** What a letter behind a backslash stands for. */
const ESCAPES: Readonly<Record<string, string>> = { n: '\n', t: '\t', r: '\r' };
const ERRORS = /#(?:REF!|VALUE!|DIV\/0!|NUM!|NULL!|NAME\?|N\/A)/iy;
/** Not the beginning of a longer name, nor a function such as LOG10. */
const END = String.raw`(?![\p{L}\p{N}_.]|\s*\()`;
/**
 * The groups are the "$" of the column, its letters, the "$" of the row and its digits. Rows are
 * written from 1, so "A0" is no address.
 */
const ADDRESS = /(\$?)([A-Za-z]{1,4})(\$?)([1-9]\d{0,8})/y;
const ENDS = new RegExp(END, 'uy');
const COLUMNS = new RegExp(String.raw`\$?([A-Z]{1,4}):\$?([A-Z]{1,4})${END}`, 'iuy');
const ROWS = new RegExp(String.raw`\$?([1-9]\d{0,8}):\$?([1-9]\d{0,8})${END}`, 'uy');

const ELEMENT = /[^,;{}"]+/y;
/**
 * Narrower than the numbers of formulas: ".5" and "+1" don't fit and stay texts within an array.
 */
const PLAIN_NUMBER = /^-?\d+(?:\.\d+)?(?:e[+-]?\d+)?$/i;

/**
 * Built once for each dialect object, so an operator added to a dialect after its first formula
 * would not be found.
 */
const operatorPatterns = new WeakMap<Dialect, RegExp>();

function operatorsOf(dialect: Dialect): RegExp {
  let pattern = operatorPatterns.get(dialect);
  if (!pattern) {
    // "<=" must be looked for before "<".
    const signs = Object.keys(dialect.binary).sort((left, right) => right.length - left.length);
    // Of the signs in the dialects only these three mean something else in a pattern. A new
    // operator with a character such as "|" or "?" needs it escaped here, too.
    pattern = new RegExp(signs.map((sign) => sign.replace(/[*+^]/g, '\\$&')).join('|'), 'y');
    operatorPatterns.set(dialect, pattern);
  }
  return pattern;
}

const CLOSING: Record<string, string> = { '[': ']', '{': '}' };

type Place = Pick<FormulaNode, 'start' | 'end'>;

/**
 * Reads one text once: neither the position nor the depth is ever reset.
 */
class Parser {
  #at: number;
  #depth = 0;
  readonly #operators: RegExp;
  /** Most formulas name no other sheet, and many no range: nobody looks for them there. */
  readonly #hasSheets: boolean;
  readonly #hasRanges: boolean;

  constructor(
    readonly text: string,
    readonly dialect: Dialect,
    readonly recover: boolean,
  ) {
    this.#at = text.startsWith('=') ? 1 : 0;
    this.#operators = operatorsOf(dialect);
    // Only a quick look: the "!" of "#REF!" counts as well, and then the sheet pattern is tried in
    // vain.
    this.#hasSheets = text.includes('!');
    this.#hasRanges = text.includes(':');
  }

  parse(): FormulaNode {
    const root = this.#expression(1);
    this.#skipBlanks();
    // Text left over spoils the whole tree: when recovering, the invalid node replaces the root
    // and covers everything from 0.
    return this.#at < this.text.length ? this.#fault(TRAILING_TOKEN, 0) : root;
  }

  #match(pattern: RegExp): RegExpExecArray | undefined {
    // The patterns are shared by all parsers and remember where they last stopped, so the position
    // is set before each use.
    pattern.lastIndex = this.#at;
    const match = pattern.exec(this.text);
    // An empty match counts as none, so whatever #match returns has moved the reader.
    if (!match || match[0] === '') return undefined;
    this.#at = pattern.lastIndex;
    return match;
  }

  #skipBlanks(): void {
    while (this.#at < this.text.length) {
      const code = this.text.charCodeAt(this.#at);
      // Characters up to 32 are blanks without a further look, and those from 33 to 159 are none.
      // The slower pattern is asked only from 160 on, where the no-break space is.
      if (code > 32 && (code < 160 || !BLANK.test(this.text[this.#at]!))) return;
      this.#at++;
    }
  }

  /** Takes a piece of text, also behind blanks. */
  #take(piece: string): boolean {
    this.#skipBlanks();
    if (!this.text.startsWith(piece, this.#at)) return false;
    this.#at += piece.length;
    return true;
  }

  #placeFrom(start: number): Place {
    return { start, end: this.#at };
  }

  /**
   * Throws, or when recovering returns a node that reaches to the end of the text. It doesn't move
   * the reader, so a caller that goes on must have taken something itself.
   */
  #fault(message: string, start = this.#at): FormulaNode {
    if (!this.recover) throw new FormulaFault(message);
    return { kind: 'invalid', message, start, end: this.text.length };
  }

  /**
   * Reads operands joined by operators of this level or a higher one. In "1-2*3" the call for
   * level 1 takes "-" (3) and asks for level 4 on its right; that call takes "*" (4) and returns
   * 2*3 as the right side.
   */
  #expression(level: number): FormulaNode {
    if (++this.#depth > MAX_DEPTH) throw new FormulaFault(UNEXPECTED_TOKEN);
    let left = this.#signed();
    for (let terms = 1; ; terms++) {
      if (terms > MAX_TERMS) throw new FormulaFault(UNEXPECTED_TOKEN);
      this.#skipBlanks();
      const start = this.#at;
      const operator = this.#match(this.#operators)?.[0];
      const [own, toTheRight] = operator ? this.dialect.binary[operator]! : [0];
      if (!operator || own < level) {
        // A looser operator is put back for the caller. In "1-2-3" the right side of the first "-"
        // asks for level 4, leaves the second "-" alone, and the outer loop builds (1-2)-3.
        this.#at = start;
        break;
      }
      // The same level again lets the right side take the next equal operator: "2^3^2" becomes
      // 2^(3^2).
      const right = this.#expression(toTheRight ? own : own + 1);
      left = { kind: 'binary', operator, left, right, start: left.start, end: right.end };
    }
    this.#depth--;
    return left;
  }

  #signed(): FormulaNode {
    this.#skipBlanks();
    const start = this.#at;
    const sign = this.#takeOne(this.dialect.prefix);
    if (sign) return this.#behindSign(sign, start);
    const node = this.#operand();
    // The postfix belongs to the operand and is read before any sign in front is applied: "-2%" is
    // -(2%). At most one is taken.
    const postfix = this.dialect.postfix && this.#takeOne(this.dialect.postfix);
    return postfix ? { kind: 'unary', operator: postfix, argument: node, ...this.#placeFrom(node.start) } : node;
  }

  #behindSign(first: string, start: number): FormulaNode {
    const signs = [first];
    for (let next = this.#takeOne(this.dialect.prefix); next; next = this.#takeOne(this.dialect.prefix)) {
      // Equal signs make "+", different ones "-": "---" goes from "-" to "+" and back to "-". A
      // folded run still leaves one unary node.
      if (this.dialect.foldSigns) signs[0] = signs[0] === next ? '+' : '-';
      else if (signs.push(next) > MAX_DEPTH) throw new FormulaFault(UNEXPECTED_TOKEN);
    }
    // The last sign is the innermost. The operand is read here without operators, so "-2^2" is
    // (-2)^2.
    return signs.reduceRight<FormulaNode>(
      (argument, operator) => ({ kind: 'unary', operator, argument, start, end: argument.end }),
      this.#signed(),
    );
  }

  /** Takes one of these characters. */
  #takeOne(signs: readonly string[]): string | undefined {
    this.#skipBlanks();
    const next = this.text[this.#at];
    // Compares a single character, so prefix and postfix signs of a dialect can't be longer.
    if (next === undefined || !signs.includes(next)) return undefined;
    this.#at++;
    return next;
  }

  #operand(): FormulaNode {
    this.#skipBlanks();
    const start = this.#at;
    const next = this.text[start];
    if (next === undefined) {
      return this.recover ? { kind: 'literal', value: 0, start, end: start } : this.#fault(UNEXPECTED_TOKEN);
    }
    if (this.dialect.quotes.includes(next)) return this.#textLiteral(next);
    if (next === '(') return this.#parentheses();
    if (next === '{' && this.dialect.arrays) return this.#array();
    // Before numbers and names, because "2:5" begins like a number and "A1" like a name. Where no
    // address begins, #reference puts the reader back.
    const reference = this.dialect.references && this.#reference();
    if (reference) return reference;
    // Digits and "." sort before ":", so words don't try the number pattern.
    const number = next < ':' ? this.#match(this.dialect.number) : undefined;
    if (number) return { kind: 'literal', value: Number(number[0]), ...this.#placeFrom(start) };
    const error = next === '#' ? this.#match(ERRORS) : undefined;
    if (error) return { kind: 'error', value: error[0].toUpperCase(), ...this.#placeFrom(start) };
    const name = this.#match(this.dialect.names)?.[0];
    if (name) return this.#named(name, start);
    // Takes the odd character even when recovering; otherwise the loop in #arguments would meet it
    // again and never end.
    this.#at++;
    return this.#fault(UNEXPECTED_TOKEN, start);
  }

  #textLiteral(quote: string): FormulaNode {
    const start = this.#at++;
    const { doubledQuotes, backslash } = this.dialect;
    let value = '';
    for (; this.#at < this.text.length; this.#at++) {
      const character = this.text[this.#at]!;
      const isDoubled = doubledQuotes && character === quote && this.text[this.#at + 1] === quote;
      const isEscaped = backslash && character === '\\';
      // Steps onto the second quote, or onto the character behind the backslash, which is then
      // added below.
      if (isDoubled || isEscaped) this.#at++;
      else if (character === quote) {
        this.#at++;
        return { kind: 'literal', value, ...this.#placeFrom(start) };
      }
      const own = this.text[this.#at] ?? '';
      value += isEscaped ? (ESCAPES[own] ?? own) : own;
    }
    // A backslash as the last character has moved the reader one place too far.
    this.#at = this.text.length;
    return this.recover ? { kind: 'literal', value, ...this.#placeFrom(start) } : this.#fault(UNEXPECTED_TOKEN);
  }

  #parentheses(): FormulaNode {
    this.#at++;
    const inner = this.#expression(1);
    if (!this.#take(')') && !this.recover) this.#fault(UNEXPECTED_TOKEN);
    return inner;
  }

  #named(name: string, start: number): FormulaNode {
    // Blanks before the bracket are allowed. The arguments must come before the place in this
    // object, because reading them moves the end behind the ")". Since the bracket is looked for
    // first, "TRUE()" is a function and "TRUE" a flag.
    if (this.#take('(')) return { kind: 'function', name, args: this.#arguments(), ...this.#placeFrom(start) };
    const place = this.#placeFrom(start);
    const flag = name.toUpperCase();
    if (flag === 'TRUE' || flag === 'FALSE') return { kind: 'literal', value: flag === 'TRUE', ...place };
    return { kind: 'name', name, ...place };
  }

  /** "F()" has none, "F(,)" two that are empty. */
  #arguments(): FormulaNode[] {
    const args: FormulaNode[] = [];
    if (this.#take(')')) return args;
    for (;;) {
      this.#skipBlanks();
      const isEmpty = this.text[this.#at] === ',' || this.text[this.#at] === ')';
      args.push(isEmpty ? { kind: 'empty', ...this.#placeFrom(this.#at) } : this.#expression(1));
      // When recovering, the end of the text closes the list: "F(1 2" has the arguments 1 and 2,
      // and "F(" has a single 0.
      if (this.#take(')') || (this.recover && this.#at >= this.text.length)) return args;
      // Whoever recovers takes two arguments for two, also without a comma.
      if (!this.#take(',') && !this.recover) this.#fault(UNEXPECTED_TOKEN);
    }
  }

  /** Between braces stand values only: no formula is computed there. */
  #array(): FormulaNode {
    const start = this.#at++;
    const rows: FormulaNode[][] = [[]];
    for (;;) {
      this.#skipBlanks();
      rows.at(-1)!.push(this.text[this.#at] === '"' ? this.#textLiteral('"') : this.#element());
      if (this.#take('}')) return { kind: 'array', rows, ...this.#placeFrom(start) };
      if (this.#take(';')) rows.push([]);
      else if (!this.#take(',')) throw new FormulaFault(UNEXPECTED_TOKEN);
    }
  }

  /** A number or a flag; anything else is a text as it is written. */
  #element(): FormulaNode {
    const start = this.#at;
    const text = this.#match(ELEMENT)?.[0].trim() ?? '';
    // Blanks in front were skipped by #array, so the trimmed length leaves out just those behind.
    const place = { start, end: start + text.length };
    if (text === '') return { kind: 'empty', ...place };
    const isFlag = text === 'TRUE' || text === 'FALSE';
    return {
      kind: 'literal',
      value: isFlag ? text === 'TRUE' : PLAIN_NUMBER.test(text) ? Number(text) : text,
      ...place,
    };
  }

  /** An address with all that belongs to it, or nothing where none begins. */
  #reference(): FormulaNode | undefined {
    const { marks, sheets, qualifiers } = this.dialect.references!;
    const start = this.#at;
    const sheet = sheets && this.#hasSheets ? this.#match(sheets)?.[0] : undefined;
    const names = sheet ? sheetNames(sheet) : undefined;
    const lines = this.#hasRanges ? this.#wholeLines() : undefined;
    // Whole lines come before single addresses: "B:C" holds no row number that #address could
    // read.
    if (lines) return { kind: 'range', ...lines, ...names, ...this.#placeFrom(start) };
    // A "$" belongs to the address; another mark stands before it.
    const sign = this.text[this.#at]!;
    const mark = !sheet && sign !== '$' && marks.includes(sign) ? sign : undefined;
    if (mark) this.#at++;
    const first = this.#address();
    if (!first) {
      // Also gives back a sheet or mark already taken, so that #operand can try the same text as
      // something else.
      this.#at = start;
      return undefined;
    }
    const chosen = qualifiers ? this.#qualifiers() : [];
    // Qualifiers of the first address are dropped in a range: "A1[2]:B3" is A1:B3. Behind a mark
    // such as "&" no range is read.
    if (!mark && this.text[this.#at] === ':') {
      const colon = this.#at++;
      const last = this.#address();
      if (last) return { kind: 'range', first: first.ref, last: last.ref, ...names, ...this.#placeFrom(start) };
      // No address follows, so the ":" is left for whoever reads on.
      this.#at = colon;
    }
    const ownMark = mark ?? (first.isMarked && marks.includes('$') ? '$' : undefined);
    return { kind: 'reference', ref: first.ref, mark: ownMark, ...names, qualifiers: chosen, start, end: this.#at };
  }

  #address(): { ref: CellRef; isMarked: boolean } | undefined {
    const start = this.#at;
    const match = this.#match(ADDRESS);
    if (!match || !this.#isEnd()) {
      this.#at = start;
      return undefined;
    }
    const [, column, letters, row, digits] = match;
    // "$B2" is marked, "$C$4" and "D$5" are not. "C4" gives row 3 and column 2.
    return { ref: { row: Number(digits) - 1, col: columnIndex(letters!) }, isMarked: column === '$' && row === '' };
  }

  /** Whether an address ends here: "A1" is none in "A1B" and "LOG10(". */
  #isEnd(): boolean {
    const next = this.text[this.#at];
    if (next === ',' || next === ')' || next === undefined) return true;
    // Not through #match: this pattern only looks ahead, and its empty match would count as none.
    ENDS.lastIndex = this.#at;
    return ENDS.test(this.text);
  }

  #wholeLines(): { first: CellRef; last: CellRef } | undefined {
    const columns = this.#match(COLUMNS);
    const rows = columns ? undefined : this.#match(ROWS);
    const [first, last] = columns
      ? [columnIndex(columns[1]!), columnIndex(columns[2]!)]
      : [Number(rows?.[1]) - 1, Number(rows?.[2]) - 1];
    // The ends stay in the order in which they are written. "B:C" runs from row 0, column 1 to row
    // infinity, column 2; the rows "2:5" run from row 1 to row 4.
    if (columns) return { first: { row: 0, col: first }, last: { row: Number.POSITIVE_INFINITY, col: last } };
    return rows && { first: { row: first, col: 0 }, last: { row: last, col: Number.POSITIVE_INFINITY } };
  }

  #qualifiers(): Qualifier[] {
    const found: Qualifier[] = [];
    // Several may follow each other, but without blanks before or between them. At the end of the
    // text `open` is undefined, which is no key of CLOSING.
    for (let open = this.text[this.#at]!; open in CLOSING; open = this.text[this.#at]!) {
      const start = this.#at;
      this.#at = balancedEnd(this.text, start, open);
      if (this.#at < 0) throw new FormulaFault(UNCLOSED_PART);
      found.push(this.text.slice(start, this.#at));
    }
    return found;
  }
}

/** The place behind the bracket that closes the one at `start`; -1 when there is none. Quoted text doesn't count. */
function balancedEnd(text: string, start: number, open: string): number {
  let depth = 0;
  let isQuoted = false;
  for (let at = start; at < text.length; at++) {
    const character = text[at];
    // A doubled quote switches twice and so changes nothing. Only brackets of the opening kind are
    // counted: a "]" within braces closes nothing.
    if (character === '"') isQuoted = !isQuoted;
    else if (isQuoted) continue;
    else if (character === open) depth++;
    else if (character === CLOSING[open] && --depth === 0) return at + 1;
  }
  return -1;
}

/** "'My ''Q'' Sheet'!" or "First:Last!" */
function sheetNames(prefix: string): { sheetName: string; lastSheetName?: string } {
  // The ":" may stand between two names or within one pair of quotes: "'Q1 a':Mar!" and
  // "'Jan:Mar'!" both give two names.
  const [sheetName = '', lastSheetName] = [...prefix.matchAll(/'((?:[^']|'')+)'|[^':!]+/g)].flatMap(([name, quoted]) =>
    (quoted?.replaceAll("''", "'") ?? name).split(':'),
  );
  return lastSheetName === undefined ? { sheetName } : { sheetName, lastSheetName };
}
