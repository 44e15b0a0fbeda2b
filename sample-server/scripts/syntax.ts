/*
 * Turns script text into statements, each a tree of expressions with the line it began on.
 * statementsOf cuts the text into tokens and groups them by statement; parseScript then gives each
 * group its own Parser, which descends from the loosest operators to single values. Whatever the
 * grammar does not accept raises a ScriptError with a line, so a script is either read completely
 * or not at all.
 */
import { RefusedRequest } from '../http';

/** A small part of Python: enough for scripts that join and reshape tables. It is read here and never run as code. */
export type Expression =
  | { kind: 'value'; value: string | number | boolean | null }
  | { kind: 'name'; name: string }
  | { kind: 'list'; items: Expression[] }
  | { kind: 'dict'; entries: [Expression, Expression][] }
  | { kind: 'operation'; sign: string; left: Expression; right: Expression }
  | { kind: 'unary'; sign: string; operand: Expression }
  | { kind: 'member'; object: Expression; name: string }
  | { kind: 'item'; object: Expression; key: Expression }
  | { kind: 'slice'; from?: Expression; to?: Expression }
  | { kind: 'call'; callee: Expression; args: Expression[]; named: Map<string, Expression> };

export interface Statement {
  line: number;
  /** A name, or an item of one. */
  target?: Expression;
  value: Expression;
}

interface Token {
  kind: 'number' | 'text' | 'name' | 'sign' | 'end';
  text: string;
  line: number;
}

/**
 * The sticky flag makes a match begin exactly at lastIndex, so an unknown character fails instead
 * of being skipped. Longer signs stand before their parts: `//` must be tried before `/`, and `==`
 * before `=`.
 */
const TOKEN =
  /(?<space>[ \t\r]+|#[^\n]*|\\\n)|(?<line>\n)|(?<number>\d+(?:\.\d+)?)|(?<text>'(?:\\.|[^'\\\n])*'|"(?:\\.|[^"\\\n])*")|(?<name>[\p{L}_][\p{L}\p{N}_]*)|(?<sign>\*\*|\/\/|[<>=!]=|[-+*/%<>=()[\]{}.,:&|~])/uy;

export class ScriptError extends RefusedRequest {
  constructor(line: number, reason: string) {
    super(400, `第 ${line} 行：${reason}`);
  }
}

/** Tokens of each statement; inside brackets it goes on in the next line. */
function statementsOf(code: string): Token[][] {
  const statements: Token[][] = [[]];
  let line = 1;
  let open = 0;
  // The expression object is shared between calls, and a finished run leaves lastIndex at the end
  // of its text.
  TOKEN.lastIndex = 0;
  while (TOKEN.lastIndex < code.length) {
    // Kept because a failed exec sets lastIndex back to 0, and the message quotes the text from
    // this place.
    const from = TOKEN.lastIndex;
    const groups = TOKEN.exec(code)?.groups;
    if (!groups) throw new ScriptError(line, `演示服务器只运行简单的表格脚本，不认识“${code.slice(from, from + 12)}”`);
    // Exactly one named group is filled by a match, and its name serves as the token's kind.
    const [kind, text = ''] = Object.entries(groups).find(([, found]) => found !== undefined)!;
    // Counts plain line ends as well as a backslash that continues the line.
    if (text.includes('\n')) line++;
    if (kind === 'line' && open === 0) statements.push([]);
    if (kind === 'line' || kind === 'space') continue;
    if (kind === 'sign') open += '([{'.includes(text) ? 1 : ')]}'.includes(text) ? -1 : 0;
    statements.at(-1)!.push({ kind: kind as Token['kind'], text, line });
  }
  // Blank and comment lines leave empty groups. Dropping them lets parseScript rely on a first
  // token.
  return statements.filter(({ length }) => length > 0);
}

const CONSTANTS: Record<string, boolean | null> = { True: true, False: false, None: null };
/** By rank, the loosest first. */
const OPERATORS = [
  ['or'],
  ['and'],
  ['==', '!=', '<', '<=', '>', '>='],
  ['|'],
  ['&'],
  ['+', '-'],
  ['*', '/', '//', '%'],
];
/**
 * Limits recursion in #unary, which nested brackets and repeated signs pass through again.
 */
const MOST_DEPTH = 100;

export function parseScript(code: string): Statement[] {
  return statementsOf(code).flatMap((tokens) => {
    const { text, line } = tokens[0]!;
    if (text === 'import' || text === 'from') return []; // what a script may use is there already
    // The end token keeps #next defined after the last real token. It has the line of the
    // statement's first token, so an unfinished statement is reported where it began.
    return [new Parser([...tokens, { kind: 'end', text: '', line }]).statement()];
  });
}

/**
 * Reads one statement from left to right without going back. Each method consumes the tokens of
 * what it returns, or throws.
 */
class Parser {
  #place = 0;
  #depth = 0;

  constructor(readonly tokens: readonly Token[]) {}

  get #next(): Token {
    return this.tokens[this.#place]!;
  }

  #fail(): never {
    const { text, line } = this.#next;
    throw new ScriptError(line, text ? `演示服务器只运行简单的表格脚本，不认识“${text}”` : '语句不完整');
  }

  /**
   * Consumes the next token if it is one of these and otherwise leaves it in place, so callers can
   * use it as a test. Quoted texts never match.
   */
  #take(...texts: string[]): string | undefined {
    const { kind, text } = this.#next;
    if (kind === 'text' || !texts.includes(text)) return undefined;
    this.#place++;
    return text;
  }

  #expect(text: string): void {
    if (!this.#take(text)) this.#fail();
  }

  statement(): Statement {
    const { line } = this.#next;
    const value = this.#expression();
    // The target is read as an ordinary expression; whether it can be assigned to is decided when
    // the script runs.
    const statement = this.#take('=') ? { line, target: value, value: this.#expression() } : { line, value };
    if (this.#next.kind !== 'end') this.#fail();
    return statement;
  }

  /**
   * Each rank reads its operands from the next tighter one, and the loop groups to the left: 10 -
   * 4 - 3 becomes (10 - 4) - 3. Since `&` binds tighter than `>`, conditions joined by it need
   * parentheses.
   */
  #expression = (rank = 0): Expression => {
    const signs = OPERATORS[rank];
    if (!signs) return this.#unary();
    // `not` is read at the rank of the comparisons, so `not a == b` negates the whole comparison.
    if (signs[0] === '==' && this.#take('not')) return { kind: 'unary', sign: 'not', operand: this.#expression(rank) };
    let left = this.#expression(rank + 1);
    for (let sign = this.#take(...signs); sign; sign = this.#take(...signs)) {
      left = { kind: 'operation', sign, left, right: this.#expression(rank + 1) };
    }
    return left;
  };

  #unary(): Expression {
    if (++this.#depth > MOST_DEPTH) throw new ScriptError(this.#next.line, '嵌套过深');
    const sign = this.#take('-', '+', '~');
    const found: Expression = sign ? { kind: 'unary', sign, operand: this.#unary() } : this.#postfix();
    this.#depth--;
    return found;
  }

  /**
   * Wraps the object once per suffix, so `t['a'].head(3)` becomes a call of a member of an item.
   */
  #postfix(): Expression {
    let object = this.#primary();
    for (;;) {
      if (this.#take('.')) {
        if (this.#next.kind !== 'name') this.#fail();
        object = { kind: 'member', object, name: this.#next.text };
        this.#place++;
      } else if (this.#take('[')) object = { kind: 'item', object, key: this.#key() };
      else if (this.#take('(')) object = this.#call(object);
      else return object;
    }
  }

  /**
   * `[:7]` gives a slice without `from`, and `[a]` gives the plain expression. Only a leading
   * colon leaves `from` undefined, and then the slice is set, so the key is never undefined on
   * return.
   */
  #key(): Expression {
    const from = this.#next.text === ':' ? undefined : this.#expression();
    let key = from;
    if (this.#take(':')) {
      key = { kind: 'slice', from, to: this.#next.text === ']' ? undefined : this.#expression() };
    }
    this.#expect(']');
    return key!;
  }

  #call(callee: Expression): Expression {
    const args: Expression[] = [];
    const named = new Map<string, Expression>();
    while (!this.#take(')')) {
      const { kind, text } = this.#next;
      // One token of lookahead tells `name=value` from a positional argument. `==` is a token of
      // its own, so `f(a == 1)` stays positional.
      if (kind === 'name' && this.tokens[this.#place + 1]?.text === '=') {
        this.#place += 2;
        named.set(text, this.#expression());
      } else args.push(this.#expression());
      if (!this.#take(',') && this.#next.text !== ')') this.#fail();
    }
    return { kind: 'call', callee, args, named };
  }

  #items(end: string): Expression[] {
    const items: Expression[] = [];
    while (!this.#take(end)) {
      items.push(this.#expression());
      if (!this.#take(',') && this.#next.text !== end) this.#fail();
    }
    return items;
  }

  #primary(): Expression {
    if (this.#take('[')) return { kind: 'list', items: this.#items(']') };
    if (this.#take('{')) {
      const entries: [Expression, Expression][] = [];
      while (!this.#take('}')) {
        const key = this.#expression();
        this.#expect(':');
        entries.push([key, this.#expression()]);
        if (!this.#take(',') && this.#next.text !== '}') this.#fail();
      }
      return { kind: 'dict', entries };
    }
    if (this.#take('(')) {
      const items = this.#items(')');
      // Parentheses around one item only group it; `(a, b)` becomes a list.
      return items.length === 1 ? items[0]! : { kind: 'list', items };
    }
    const { kind, text } = this.#next;
    if (kind === 'sign' || kind === 'end') this.#fail();
    this.#place++;
    if (kind === 'number') return { kind: 'value', value: Number(text) };
    if (kind === 'text')
      return { kind: 'value', value: text.slice(1, -1).replace(/\\(.)/gs, (_, sign) => (sign === 'n' ? '\n' : sign)) };
    return Object.hasOwn(CONSTANTS, text) ? { kind: 'value', value: CONSTANTS[text]! } : { kind: 'name', name: text };
  }
}
