/*
 * Evaluates small table scripts against in-memory frames and gives back the frame left in `result`
 * as columns and rows. runScript keeps one map of names and walks each parsed expression
 * recursively: operators go to operate, attributes to memberOf and subscripts to itemOf. A method
 * name yields a function already bound to its object, and the call node supplies the arguments
 * afterwards. Refusals raised while a statement runs are wrapped with its line, so the operators
 * and methods themselves need no knowledge of lines.
 */
import { RefusedRequest } from '../http';
import type { Cell, QueryResult } from '../store';
import { Frame, Series, totals } from './Frame';
import { type Expression, parseScript, ScriptError } from './syntax';

/** Rows by the columns of a group, of which one or several are to be totalled. */
class Grouped {
  constructor(
    readonly frame: Frame,
    readonly by: string[],
    readonly columns: readonly string[],
  ) {}
}

/**
 * Both the positional and the keyword values are computed before a method runs. A missing
 * positional argument is undefined, and the methods that use `??` treat None, which is null, as
 * missing too.
 */
type Method = (args: unknown[], named: Map<string, unknown>) => unknown;

/** The texts of a column: `.str` */
class Texts {
  constructor(readonly series: Series) {}
}

/**
 * A lone value counts as a list of one, so 'a' and ['a', 'b'] both name columns. Undefined would
 * become the text 'undefined', which is why drop_duplicates tests for it before calling this.
 */
const texts = (value: unknown): string[] => (Array.isArray(value) ? value : [value]).map(String);
const unknown = (what: string): never => {
  throw new RefusedRequest(400, `演示服务器只运行简单的表格脚本，不支持 ${what}`);
};

function frameIn(value: unknown): Frame {
  return value instanceof Frame ? value : unknown('这里的参数');
}

/**
 * Each entry takes the frame first and returns the method, because `frame.head` and the call `(3)`
 * are separate nodes of the tree.
 */
const frameMethods: Record<string, (frame: Frame) => Method> = {
  merge:
    (frame) =>
    ([other, how], named) => {
      const right = frameIn(other ?? named.get('right'));
      const shared = frame.columns.filter((name) => right.columns.includes(name));
      // Without `on`, the join uses the column names both frames have. left_on and right_on fall
      // back to it independently, so either may be given alone.
      const on = named.get('on') ?? shared;
      const [left, others] = [texts(named.get('left_on') ?? on), texts(named.get('right_on') ?? on)];
      return frame.merge(right, left, others, String(named.get('how') ?? how ?? 'inner'));
    },
  groupby:
    (frame) =>
    ([by], named) => {
      const keys = texts(by ?? named.get('by'));
      return new Grouped(
        frame,
        keys,
        frame.columns.filter((name) => !keys.includes(name)),
      );
    },
  sort_values:
    (frame) =>
    ([by], named) => {
      const keys = texts(by ?? named.get('by'));
      const ascending = named.get('ascending') ?? true;
      // A list in `ascending` gives one direction per key. Keys beyond its end get undefined,
      // which is not false, so they ascend: two keys with [False] sort as [false, true].
      return frame.sort(
        keys,
        keys.map((_key, place) => (Array.isArray(ascending) ? ascending[place] : ascending) !== false),
      );
    },
  rename: (frame) => (_args, named) => frame.rename((named.get('columns') as Map<unknown, unknown>) ?? new Map()),
  head:
    (frame) =>
    ([count = 5]) =>
      new Frame(frame.columns, frame.rows.slice(0, Number(count))),
  drop:
    (frame) =>
    ([columns], named) => {
      const gone = texts(named.get('columns') ?? columns);
      return frame.select(frame.columns.filter((name) => !gone.includes(name)));
    },
  drop_duplicates:
    (frame) =>
    ([subset], named) => {
      const keys = subset ?? named.get('subset');
      return frame.distinct(keys === undefined ? undefined : texts(keys));
    },
  // `??` replaces only null, so cells holding 0, False or an empty text keep their value.
  fillna:
    (frame) =>
    ([value]) =>
      new Frame(
        frame.columns,
        frame.rows.map((row) => row.map((cell) => cell ?? (value as Cell))),
      ),
  // Columns are added in the order the keywords are written. Their values were all computed before
  // the call, so none of them can read a column added by an earlier keyword.
  assign: (frame) => (_args, named) =>
    [...named].reduce((found, [name, value]) => found.with(name, value as Series), frame),
  reset_index: (frame) => () => frame,
  copy: (frame) => () => frame,
};

/**
 * The totals reduce a column to a single value, whereas the entries written out below return a new
 * series. Those come after the spread and would win over a total of the same name.
 */
const seriesMethods: Record<string, (series: Series) => Method> = {
  ...Object.fromEntries(
    Object.entries(totals).map(([name, total]) => [name, (series: Series) => () => total(series.cells)]),
  ),
  round:
    (series) =>
    ([places = 0]) => {
      // With places = 2 the factor is 100: 2.346 becomes 234.6, rounds to 235 and ends as 2.35.
      // Math.round sends halves upwards, so -2.5 becomes -2.
      const factor = 10 ** Number(places);
      return series.map((cell) => (cell === null ? null : Math.round(Number(cell) * factor) / factor));
    },
  fillna:
    (series) =>
    ([value]) =>
      series.map((cell) => cell ?? (value as Cell)),
  // Null is kept apart because String(null) would give the text 'null' and Number(null) would give
  // 0.
  astype:
    (series) =>
    ([type]) =>
      series.map((cell) => (cell === null ? null : type === 'str' ? String(cell) : Number(cell))),
  isin:
    (series) =>
    ([values]) =>
      series.map((cell) => Number((values as unknown[]).includes(cell))),
  map:
    (series) =>
    ([values]) =>
      series.map((cell) => (values as Map<unknown, Cell>).get(cell) ?? null),
};

/**
 * The `cell &&` guard passes null and empty texts through unchanged. `contains` has no such guard
 * and reads null as an empty text, so its result is always 0 or 1.
 */
const textMethods: Record<string, (series: Series) => Method> = {
  contains:
    (series) =>
    ([part]) =>
      series.map((cell) => Number(String(cell ?? '').includes(String(part)))),
  slice:
    (series) =>
    ([from, to]) =>
      series.map((cell) => cell && String(cell).slice(Number(from ?? 0), to === undefined ? undefined : Number(to))),
  replace:
    (series) =>
    ([old, by]) =>
      series.map((cell) => cell && String(cell).replaceAll(String(old), String(by))),
  strip: (series) => () => series.map((cell) => cell && String(cell).trim()),
};

/**
 * Comparisons give 0 or 1 rather than booleans, so they can be totalled and combined with `&`, `|`
 * and `~`. Division by zero gives null instead of Infinity. `and` and `or` return one of their
 * operands, as Python does.
 */
const operations: Record<string, (left: Cell, right: Cell) => Cell> = {
  '+': (left, right) => (typeof left === 'string' ? left + right : Number(left) + Number(right)),
  '-': (left, right) => Number(left) - Number(right),
  '*': (left, right) => Number(left) * Number(right),
  '/': (left, right) => (Number(right) === 0 ? null : Number(left) / Number(right)),
  '//': (left, right) => (Number(right) === 0 ? null : Math.floor(Number(left) / Number(right))),
  '%': (left, right) => (Number(right) === 0 ? null : Number(left) % Number(right)),
  '==': (left, right) => Number(left === right),
  '!=': (left, right) => Number(left !== right),
  '<': (left, right) => Number(left! < right!),
  '<=': (left, right) => Number(left! <= right!),
  '>': (left, right) => Number(left! > right!),
  '>=': (left, right) => Number(left! >= right!),
  '&': (left, right) => Number(Boolean(left) && Boolean(right)),
  '|': (left, right) => Number(Boolean(left) || Boolean(right)),
  and: (left, right) => (left ? right : left),
  or: (left, right) => (left ? left : right),
};
/**
 * These signs receive null as an operand; with any other sign a null on either side makes the
 * result null. So null == null gives 1, while null > 3 stays null.
 */
const KNOWS_EMPTY = ['==', '!=', '&', '|', 'and', 'or'];

/**
 * Applies a sign cell by cell as soon as one side is a series, repeating a plain value on the
 * other side: [3, 4, 5] > 3 gives [0, 1, 1]. Two series are paired by position, and a right one
 * that is too short supplies null.
 */
function operate(sign: string, left: unknown, right: unknown): unknown {
  const apply = (one: Cell, other: Cell) =>
    (one === null || other === null) && !KNOWS_EMPTY.includes(sign) ? null : operations[sign]!(one, other);
  if (left instanceof Series) {
    return left.map((cell, place) =>
      apply(cell, right instanceof Series ? (right.cells[place] ?? null) : (right as Cell)),
    );
  }
  if (right instanceof Series) return right.map((cell) => apply(left as Cell, cell));
  return apply(left as Cell, right as Cell);
}

function memberOf(object: unknown, name: string): unknown {
  // Object.hasOwn keeps inherited names such as `constructor` from being found as methods.
  const methodOf = (methods: object): unknown =>
    Object.hasOwn(methods, name) ? (methods as Record<string, (target: unknown) => Method>)[name]!(object) : undefined;
  if (object instanceof Frame) {
    if (name === 'columns') return [...object.columns];
    // Methods win over columns, so a column named 'head' can be reached only with brackets.
    return methodOf(frameMethods) ?? object.column(name);
  }
  if (object instanceof Series) return name === 'str' ? new Texts(object) : (methodOf(seriesMethods) ?? unknown(name));
  if (object instanceof Texts) {
    return Object.hasOwn(textMethods, name) ? textMethods[name]!(object.series) : unknown(name);
  }
  if (object instanceof Grouped) {
    const { frame, by, columns } = object;
    if (Object.hasOwn(totals, name))
      return () =>
        frame.group(
          by,
          columns.map((column) => ({ column, total: name })),
        );
    if (name !== 'agg') return unknown(name);
    // A dict totals just the columns it names, so {'金额': 'sum'} gives one pair; a single name is
    // applied to every column of the group.
    return ([rules]: unknown[]) =>
      frame.group(
        by,
        rules instanceof Map
          ? [...rules].map(([column, total]) => ({ column: String(column), total: String(total) }))
          : columns.map((column) => ({ column, total: String(rules) })),
      );
  }
  if (object === LIBRARY && name === 'concat') {
    return ([frames]: unknown[]) => (frames as unknown[]).map(frameIn).reduce((all, frame) => all.below(frame));
  }
  return unknown(name);
}

function itemOf(object: unknown, key: unknown): unknown {
  if (object instanceof Frame) {
    // The key's type decides: a series filters rows, a list gives a frame, and anything else gives
    // one column.
    if (key instanceof Series) return object.where(key);
    return Array.isArray(key) ? object.select(key) : object.column(key);
  }
  if (object instanceof Grouped) return new Grouped(object.frame, object.by, texts(key));
  // `.str[:7]` turns '2026-01-05' into '2026-01'.
  if (object instanceof Texts && key instanceof Slice) {
    return object.series.map((cell) => cell && String(cell).slice(key.from, key.to));
  }
  if (object instanceof Map) {
    if (!object.has(key)) throw new RefusedRequest(400, `KeyError: '${key}'`);
    return object.get(key);
  }
  return Array.isArray(object) ? object.at(Number(key)) : unknown('这里的下标');
}

class Slice {
  constructor(
    readonly from?: number,
    readonly to?: number,
  ) {}
}

/**
 * A symbol is equal only to itself, so memberOf can recognise the library by identity.
 */
const LIBRARY = Symbol('pd');
const TYPES = { str: 'str', float: 'float', int: 'int' };

/** Runs a script with these names and gives what it leaves in `result`. */
export function runScript(code: string, given: Record<string, unknown>): QueryResult {
  // Later entries win, so a given name may replace `pd` or a type. The map belongs to this run,
  // and assignments vanish with it.
  const names = new Map<string, unknown>(Object.entries({ pd: LIBRARY, ...TYPES, ...given }));

  const compute = (expression: Expression): unknown => {
    switch (expression.kind) {
      case 'value':
        return expression.value;
      case 'name':
        if (!names.has(expression.name)) throw new RefusedRequest(400, `NameError: '${expression.name}'`);
        return names.get(expression.name);
      case 'list':
        return expression.items.map(compute);
      case 'dict':
        return new Map(expression.entries.map(([key, value]) => [compute(key), compute(value)]));
      case 'slice': {
        const { from, to } = expression;
        return new Slice(from && Number(compute(from)), to && Number(compute(to)));
      }
      case 'operation':
        // Both sides are computed first, so `and` and `or` do not stop early: an unknown name on
        // the right is refused even when the left decides.
        return operate(expression.sign, compute(expression.left), compute(expression.right));
      case 'unary': {
        const operand = compute(expression.operand);
        // `-x` is computed as 0 - x, and `~` as a comparison with 0, which turns the flags [0, 1]
        // into [1, 0].
        return expression.sign === '-' || expression.sign === '+'
          ? operate(expression.sign, 0, operand)
          : operate('==', operand, 0);
      }
      case 'member':
        return memberOf(compute(expression.object), expression.name);
      case 'item':
        return itemOf(compute(expression.object), compute(expression.key));
      case 'call': {
        const callee = compute(expression.callee);
        if (typeof callee !== 'function') return unknown('这里的调用');
        const named = new Map([...expression.named].map(([name, value]) => [name, compute(value)]));
        return (callee as Method)(expression.args.map(compute), named);
      }
    }
  };

  const assign = (target: Expression, value: unknown): void => {
    if (target.kind === 'name') names.set(target.name, value);
    else if (target.kind === 'item' && target.object.kind === 'name') {
      const { object, key } = target;
      // Setting a column rebinds the name to the frame that `with` returns, which is why the
      // target's object must be a plain name.
      names.set(object.name, frameIn(compute(object)).with(String(compute(key)), value as Series));
    } else unknown('这里的赋值');
  };

  for (const { line, target, value } of parseScript(code)) {
    try {
      const computed = compute(value);
      if (target) assign(target, computed);
    } catch (error) {
      // A ScriptError already carries its line and would get a second prefix here. Errors that are
      // not refusals pass through unchanged.
      if (error instanceof ScriptError || !(error instanceof RefusedRequest)) throw error;
      throw new ScriptError(line, error.message);
    }
  }
  const result = names.get('result');
  if (!(result instanceof Frame)) throw new RefusedRequest(400, '脚本没有把结果数据表赋给 result');
  return { columns: [...result.columns], data: result.rows.map((row) => [...row]) };
}

export const frameOf = ({ columns, data }: QueryResult): Frame => new Frame(columns, data);
