/*
 * Turns a user's formula into an SQL expression with bound values. The text is cut into tokens
 * once, then read from left to right by functions that call each other from the loosest binding to
 * the tightest: comparison, sum, product, operand. They share one position in the tokens and one
 * depth counter, and join the pieces so that values stay in the order of their question marks.
 * Calls go through a table of rules, built for each formula because TODAY depends on the time
 * given.
 */
import type { FormulaFunction } from '../../../renderer/kernel/stepFormula';
import { FORMULA_FUNCTIONS } from '../../../renderer/kernel/stepFormula';
import type { Select } from '../Database';
import { timeText } from '../tables';
import { quoted, wholeNumber } from '../where';
import { list, sql, value } from './compose';
import { difference, partOf, timeOf } from './times';

/** A formula that can't be read. */
export class FormulaError extends Error {}

/**
 * Promises a first argument, so that rules can use it unchecked. TODAY gets none and reads none.
 */
type Args = [Select, ...Select[]];

interface FunctionRule {
  /** How many arguments it takes. */
  takes: [least: number, most: number];
  sql(...args: Args): Select;
}

/**
 * Null becomes an empty text, since `||` with a null would make the whole of CONCAT null.
 */
const text = (operand: Select) => sql`coalesce(cast(${operand} as text), '')`;
const whole = (operand: Select, isAbove: boolean) =>
  sql`(select cast(v as integer) ${isAbove ? '+ (v > cast(v as integer))' : '- (v < cast(v as integer))'} from (select ${operand} as v))`;

const functions = (now: Date): Record<FormulaFunction, FunctionRule> => ({
  IF: { takes: [3, 3], sql: (test, yes, no) => sql`case when ${test} then ${yes!} else ${no!} end` },
  AND: { takes: [1, 99], sql: (...tests) => sql`(${list(tests, ' and ')})` },
  OR: { takes: [1, 99], sql: (...tests) => sql`(${list(tests, ' or ')})` },
  NOT: { takes: [1, 1], sql: (test) => sql`(not ${test})` },
  IFNULL: { takes: [2, 2], sql: (first, other) => sql`coalesce(${first}, ${other!})` },
  ABS: { takes: [1, 1], sql: (number) => sql`abs(${number})` },
  ROUND: { takes: [1, 2], sql: (number, places = value(0)) => sql`round(${number}, ${places})` },
  CEIL: { takes: [1, 1], sql: (number) => whole(number, true) },
  FLOOR: { takes: [1, 1], sql: (number) => whole(number, false) },
  MOD: { takes: [2, 2], sql: (number, by) => sql`(${number} % ${by!})` },
  CONCAT: { takes: [1, 99], sql: (...texts) => sql`(${list(texts.map(text), ' || ')})` },
  LEFT: { takes: [2, 2], sql: (from, length) => sql`substr(${text(from)}, 1, ${length!})` },
  RIGHT: {
    takes: [2, 2],
    // The inner select names both operands, so each is bound once though v is used twice. For
    // 'abc' and 5 the start would be -1, which substr counts from the end; max makes it 1 and
    // gives the whole text.
    sql: (from, length) =>
      sql`(select substr(v, max(1, length(v) + 1 - n)) from (select ${text(from)} as v, ${length!} as n))`,
  },
  MID: { takes: [3, 3], sql: (from, start, length) => sql`substr(${text(from)}, ${start!}, ${length!})` },
  LEN: { takes: [1, 1], sql: (from) => sql`length(${text(from)})` },
  UPPER: { takes: [1, 1], sql: (from) => sql`upper(${text(from)})` },
  LOWER: { takes: [1, 1], sql: (from) => sql`lower(${text(from)})` },
  TRIM: { takes: [1, 1], sql: (from) => sql`trim(${text(from)})` },
  REPLACE: { takes: [3, 3], sql: (from, old, by) => sql`replace(${text(from)}, ${text(old!)}, ${text(by!)})` },
  YEAR: { takes: [1, 1], sql: (time) => partOf(time, 'year') },
  MONTH: { takes: [1, 1], sql: (time) => partOf(time, 'month') },
  DAY: { takes: [1, 1], sql: (time) => partOf(time, 'day') },
  DATEDIFF: {
    takes: [2, 2],
    // Both sides are cut to their dates first, so the time of day doesn't count.
    sql: (later, earlier) => difference(sql`date(${timeOf(later)})`, sql`date(${timeOf(earlier!)})`, 'day'),
  },
  TODAY: { takes: [0, 0], sql: () => value(timeText(now).slice(0, 10)) },
});

/**
 * Sticky, so a match must begin where the last one ended and nothing unreadable is skipped. Signs
 * of two characters stand before single ones, or `<=` would be read as `<` and `=`.
 */
const TOKEN =
  /\s*(?:(?<number>\d+\.?\d*|\.\d+)|(?<name>[A-Za-z_]\w*)|`(?<field>[^`]*)`|(?<text>"(?:\\.|[^"\\\r\n])*"|'(?:\\.|[^'\\\r\n])*')|(?<sign>[<>!=]=|<>|[-+*/%<>=(),]))/suy;

interface Token {
  kind: string;
  text: string;
}

function tokenize(formula: string): Token[] {
  const source = formula.trimEnd();
  const tokens: Token[] = [];
  // The pattern is shared by all formulas and still holds the end of the last one read.
  TOKEN.lastIndex = 0;
  while (TOKEN.lastIndex < source.length) {
    // Kept for the message, as a failed match sets lastIndex back to 0.
    const from = TOKEN.lastIndex;
    const groups = TOKEN.exec(source)?.groups;
    if (!groups) throw new FormulaError(`无法识别：${source.slice(from).trim().slice(0, 20)}`);
    const [kind, text] = Object.entries(groups).find(([, found]) => found !== undefined)!;
    tokens.push({ kind, text: text! });
  }
  // The end token lets the parser look at the current token without checking bounds; take never
  // moves past it.
  return [...tokens, { kind: 'end', text: '' }];
}

/** Whoever computes with a field wants the amounts in it, also where they came as texts. */
const counted = (operand: Select): Select =>
  /^`(?:[^`]|``)*`$/.test(operand.sql) ? { ...operand, sql: `(${wholeNumber(operand.sql)})` } : operand;

const COMPARISONS = ['=', '==', '!=', '<>', '<', '<=', '>', '>='];
const SAME: Record<string, string> = { '==': '=', '!=': '<>' };
/**
 * Counts operands within operands: brackets, arguments and signs. A long flat sum stays shallow,
 * as depth falls again after each operand.
 */
const MOST_DEPTH = 200;

/** A formula of a user as SQL. Its text never becomes a part of the query: names are looked up, constants are values. */
export function formulaSql(formula: string, fields: ReadonlySet<string>, now: Date): Select {
  const tokens = tokenize(formula);
  const rules = functions(now);
  let place = 0;
  let depth = 0;
  const take = (...signs: string[]): string | undefined => {
    const token = tokens[place]!;
    if (token.kind !== 'sign' || !signs.includes(token.text)) return undefined;
    place++;
    return token.text;
  };
  const expect = (sign: string) => {
    if (!take(sign)) throw new FormulaError(`缺少“${sign}”`);
  };

  function comparison(): Select {
    let left = sum();
    for (let sign = take(...COMPARISONS); sign; sign = take(...COMPARISONS)) {
      left = sql`(${left} ${SAME[sign] ?? sign} ${sum()})`;
    }
    return left;
  }

  function sum(): Select {
    let left = product();
    for (let sign = take('+', '-'); sign; sign = take('+', '-')) {
      // The brackets keep the grouping from the left: 10 - 4 - 3 becomes ((10 - 4) - 3), which is
      // 3.
      left = sql`(${counted(left)} ${sign} ${counted(product())})`;
    }
    return left;
  }

  function product(): Select {
    let left = operand();
    for (let sign = take('*', '/', '%'); sign; sign = take('*', '/', '%')) {
      // Whole numbers divide into fractions here, as people expect.
      const [one, other] = [counted(left), counted(operand())];
      left = sign === '/' ? sql`(${one} * 1.0 / ${other})` : sql`(${one} ${sign} ${other})`;
    }
    return left;
  }

  function operand(): Select {
    if (++depth > MOST_DEPTH) throw new FormulaError('公式嵌套过深');
    const found = nested();
    depth--;
    return found;
  }

  function nested(): Select {
    // Binds tighter than any sign between two operands, and the brackets keep `--5` from starting
    // an SQL comment.
    if (take('-')) return sql`(- ${counted(operand())})`;
    if (take('+')) return operand();
    if (take('(')) {
      const inner = comparison();
      expect(')');
      return inner;
    }
    const { kind, text } = tokens[place]!;
    place++;
    if (kind === 'number') return value(Number(text));
    // A backslash only protects the next character: `\'` gives a quote, and `\n` the letter n.
    if (kind === 'text') return value(text.slice(1, -1).replace(/\\(.)/gs, '$1'));
    if (kind === 'field') {
      if (!fields.has(text)) throw new FormulaError(`字段不存在：${text}`);
      return { sql: quoted(text), values: [] };
    }
    if (kind !== 'name') throw new FormulaError(kind === 'end' ? '公式不完整' : `不应出现“${text}”`);
    // A bare name can only be a function; fields need backquotes.
    if (!take('(')) throw new FormulaError(`无法识别：${text}`);
    return call(text);
  }

  function call(name: string): Select {
    // Looked up in the list first, or a name such as `constructor` would find what every object
    // inherits.
    const rule = FORMULA_FUNCTIONS.includes(name as FormulaFunction) ? rules[name as FormulaFunction] : undefined;
    if (!rule) throw new FormulaError(`函数不受支持：${name}`);
    const args: Select[] = [];
    if (!take(')')) {
      do args.push(comparison());
      while (take(','));
      expect(')');
    }
    const [least, most] = rule.takes;
    if (args.length < least || args.length > most) throw new FormulaError(`${name} 的参数个数不正确`);
    return rule.sql(...(args as Args));
  }

  const result = comparison();
  // In `1 2` the comparison stops after 1; without this test the rest would be dropped silently.
  if (tokens[place]!.kind !== 'end') throw new FormulaError(`不应出现“${tokens[place]!.text}”`);
  return result;
}
