/** Arithmetic written by people. It is parsed and computed here and never run as code. */

export interface ExpressionRules {
  /** Allows `**`, which binds to the right. */
  power?: boolean;
  /** Allows comparisons; their result counts as 1 or 0 in arithmetic. */
  comparisons?: boolean;
  /** Functions of one argument. */
  functions?: Readonly<Record<string, (value: number) => number>>;
  /** Whether a name stands for a value. Between backquotes a name may hold any character. */
  isName?: (name: string) => boolean;
}

export interface Expression {
  /** The names that occur, each once. */
  readonly names: readonly string[];
  evaluate(read: (name: string) => number): number | boolean;
}

type Node = (read: (name: string) => number) => number | boolean;

const TOKEN =
  /\s*(?:(?<number>\d+\.?\d*|\.\d+)|(?<name>[\p{L}_][\p{L}\p{N}_]*)|`(?<quoted>[^`]+)`|(?<sign>\*\*|[<>=!]=|\+\+|--|[-+*/()<>]))/uy;

type Kind = 'number' | 'name' | 'quoted' | 'sign' | 'end';

interface Token {
  kind: Kind;
  text: string;
}

const operators: Record<string, (left: number, right: number) => number | boolean> = {
  '**': (left, right) => left ** right,
  '*': (left, right) => left * right,
  '/': (left, right) => left / right,
  '+': (left, right) => left + right,
  '-': (left, right) => left - right,
  '<': (left, right) => left < right,
  '<=': (left, right) => left <= right,
  '>': (left, right) => left > right,
  '>=': (left, right) => left >= right,
  '==': (left, right) => left === right,
  '!=': (left, right) => left !== right,
};

function operation(sign: string, left: Node, right: Node): Node {
  const operate = operators[sign]!;
  return (read) => operate(Number(left(read)), Number(right(read)));
}

/** Gives nothing for a text that is no expression under these rules. */
export function parseExpression(text: string, rules: ExpressionRules): Expression | undefined {
  const tokens = tokenize(text);
  return tokens && new Parser(tokens, rules).parse();
}

function tokenize(text: string): Token[] | undefined {
  const source = text.trimEnd();
  const tokens: Token[] = [];
  TOKEN.lastIndex = 0;
  while (TOKEN.lastIndex < source.length) {
    const groups = TOKEN.exec(source)?.groups;
    if (!groups) return undefined;
    const [kind, token] = Object.entries(groups).find(([, value]) => value !== undefined)!;
    tokens.push({ kind: kind as Kind, text: token });
  }
  return [...tokens, { kind: 'end', text: '' }];
}

class Parser {
  #position = 0;
  #names = new Set<string>();

  constructor(
    private readonly tokens: readonly Token[],
    private readonly rules: ExpressionRules,
  ) {}

  parse(): Expression | undefined {
    try {
      const evaluate = this.#comparison();
      return this.#next.kind === 'end' ? { names: [...this.#names], evaluate } : undefined;
    } catch {
      // No expression, or one nested deeper than anybody writes.
      return undefined;
    }
  }

  get #next(): Token {
    return this.tokens[this.#position]!;
  }

  /** Takes the next token when it is one of these signs. */
  #take(...signs: string[]): string | undefined {
    const { kind, text } = this.#next;
    if (kind !== 'sign' || !signs.includes(text)) return undefined;
    this.#position++;
    return text;
  }

  /** Operators of one rank, from left to right. */
  #chain(operand: () => Node, ...signs: string[]): Node {
    let node = operand();
    for (let sign = this.#take(...signs); sign; sign = this.#take(...signs)) node = operation(sign, node, operand());
    return node;
  }

  #comparison(): Node {
    if (!this.rules.comparisons) return this.#sum();
    return this.#chain(() => this.#chain(this.#sum, '<', '<=', '>', '>='), '==', '!=');
  }

  #sum = (): Node => this.#chain(this.#product, '+', '-');

  #product = (): Node => this.#chain(this.#factor, '*', '/');

  #factor = (): Node => {
    const sign = this.#take('+', '-');
    const base = sign ? this.#signed(sign) : this.#operand();
    if (!this.rules.power || !this.#take('**')) return base;
    // "-2**2" leaves open what is squared.
    if (sign) throw new SyntaxError('No expression');
    return operation('**', base, this.#factor());
  };

  #signed(sign: string): Node {
    const next = this.#take('+', '-');
    const operand = next ? this.#signed(next) : this.#operand();
    return sign === '-' ? (read) => -Number(operand(read)) : (read) => Number(operand(read));
  }

  #operand(): Node {
    if (this.#take('(')) return this.#enclosed();
    const { kind, text } = this.#next;
    this.#position++;
    if (kind === 'number') {
      // "010" is ten to some and eight to others.
      if (/^0\d/.test(text)) throw new SyntaxError('No expression');
      const number = Number(text);
      return () => number;
    }
    const { functions, isName } = this.rules;
    if (kind === 'name' && functions && Object.hasOwn(functions, text) && this.#take('(')) {
      const apply = functions[text]!;
      const argument = this.#enclosed();
      return (read) => apply(Number(argument(read)));
    }
    if ((kind === 'name' || kind === 'quoted') && isName?.(text)) {
      this.#names.add(text);
      return (read) => read(text);
    }
    throw new SyntaxError('No expression');
  }

  #enclosed(): Node {
    const inner = this.#comparison();
    if (!this.#take(')')) throw new SyntaxError('No expression');
    return inner;
  }
}

const PLAIN_ARITHMETIC = /^[\d+\-*/().\s]+$/;

/** The value of plain arithmetic, infinite ones included; nothing for any other text. */
export function evaluateNumericFormula(formula: unknown): number | undefined {
  const text = String(formula).trim();
  const value = PLAIN_ARITHMETIC.test(text) ? parseExpression(text, { power: true })?.evaluate(Number) : undefined;
  return typeof value === 'number' && !Number.isNaN(value) ? value : undefined;
}
