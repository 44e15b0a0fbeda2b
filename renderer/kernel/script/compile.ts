/**
 * Templates and scripts that people write into forms: a piece of JavaScript, read here and computed here. It is never run
 * as code, and sees the names that it is given and nothing of the page.
 *
 *   const total = compileExpression('$deps.price * $deps.count');
 *   total({ $deps: { price: 3, count: 2 } });                          // 6
 */
import {
  type AnyNode,
  type Expression,
  type Function as FunctionNode,
  type Pattern,
  parse,
  type SpreadElement,
  type Statement,
} from 'acorn';
import { add as addNumbers, remainder, tidy } from '../numbers';
import { type Budget, begin, checkList, checkRead, newBudget, ScriptError, spend, step } from './limits';
import {
  type Callable,
  joinTexts,
  make,
  readMember,
  toKey,
  toPrimitive,
  toResult,
  toText,
  writeMember,
} from './members';
import { inOrder, isAmount, isSameMeaning, toNumber } from './order';

/**
 * Looked up by own key only, so an inherited "toString" isn't found. A script can read these names
 * but can't assign to them.
 */
export type Names = Readonly<Record<string, unknown>>;
/** May be given fewer steps than the usual, where it is asked for thousands of times. */
export type Script = (names: Names, steps?: number) => unknown;

/**
 * The variables of one block, with a link to the block around it. All scopes of a run share its
 * budget and names. A function keeps the scope it was made in, and so still sees those variables
 * after the block has ended.
 */
class Scope {
  readonly #values = new Map<string, { value: unknown; isConstant: boolean }>();

  constructor(
    readonly budget: Budget,
    readonly names: Names,
    readonly outer?: Scope,
  ) {}

  inner(): Scope {
    return new Scope(this.budget, this.names, this);
  }

  /**
   * Writes to this scope alone: an outer variable of the same name is hidden, not changed.
   */
  declare(name: string, value: unknown, isConstant = false): void {
    this.#values.set(name, { value, isConstant });
  }

  #find(name: string) {
    let scope: Scope | undefined = this;
    while (scope) {
      const entry = scope.#values.get(name);
      if (entry) return entry;
      scope = scope.outer;
    }
    return undefined;
  }

  /**
   * The nearest variable counts first, then what the caller gave, then GIVEN, so a caller's own
   * "String" replaces the built-in one. A given name whose value is undefined still counts as
   * known.
   */
  read(name: string): unknown {
    const entry = this.#find(name);
    if (entry) return entry.value;
    if (Object.hasOwn(this.names, name)) return this.names[name];
    if (Object.hasOwn(GIVEN, name)) return GIVEN[name];
    throw new ScriptError(`"${name}" isn't known here`);
  }

  assign(name: string, value: unknown): void {
    const entry = this.#find(name);
    // Only declared variables are found here, so names from the caller and from GIVEN are refused
    // just like constants.
    if (!entry || entry.isConstant) throw new ScriptError(`"${name}" can't be changed`);
    entry.value = value;
  }
}

/** What every script knows. */
const GIVEN: Names = { undefined: undefined, String: (value: unknown) => toText(value) };

/**
 * The compiled form of an expression. It must hold nothing that belongs to one run, since a kept
 * script is shared by all who ask for the same text.
 */
type Evaluate = (scope: Scope) => unknown;
/** Gives a result only when it ends the function. */
type Execute = (scope: Scope) => { value: unknown } | undefined;

/** What lies behind a `?.` that found nothing. */
const NOTHING = Symbol('nothing');

const MOST_KEPT = 5000;

/**
 * A text that doesn't compile throws before it is kept, so it is read again each time. The key is
 * the text alone: compilers that treat "+" differently each need a map of their own, and get one
 * by calling this separately.
 */
function keepCompiled(compile: (text: string) => Script): (text: string) => Script {
  const kept = new Map<string, Script>();
  return (text) => {
    let script = kept.get(text);
    if (!script) {
      script = compile(text);
      // With 5000 texts kept, the next new one empties the whole map. Scripts that callers already
      // hold go on working.
      if (kept.size >= MOST_KEPT) kept.clear();
      kept.set(text, script);
    }
    return script;
  };
}

const expressionCompiler = (plus?: Operator) =>
  keepCompiled((text) => {
    // The brackets make a leading brace open a record and not a block. The line break keeps a
    // comment at the end of the text from swallowing the closing bracket. A text like "1); (2"
    // still parses, but as two statements, which the next line refuses.
    const [statement, ...others] = read(`(${text}\n)`);
    if (statement?.type !== 'ExpressionStatement' || others.length > 0) throw new ScriptError('This is no expression');
    // The 1 makes up for the bracket put before the text, so that places in the tree fit the
    // author's own text.
    const evaluate = new Compiler(text, 1, plus).expression(statement.expression);
    return (names, steps) => run(names, evaluate, steps);
  });

/** Throws when the text is no expression, or uses what authors may not. */
export const compileExpression = expressionCompiler();

/** One whose result is a number: "+" adds texts that stand for numbers, such as a choice between "5" and "10". */
export const compileSum = expressionCompiler((left, right) => sum(left, right));

/** One that writes a text: "+" joins all texts, also "30%" and "1,250". */
export const compileLabel = expressionCompiler((left, right) =>
  [left, right].some((side) => typeof side === 'string') ? joinTexts([left, right], '') : add(left, right),
);

/** A script of several statements; its value is what it returns. */
export const compileScript = keepCompiled((text) => {
  // The whole text is one block; when no return is reached, the script gives undefined.
  const execute = new Compiler(text).block(read(text));
  return (names) => run(names, (scope) => execute(scope)?.value);
});

/**
 * Each run has a budget of its own. A column [5] times 2 is the computed list [10] and comes out
 * as 10; a computed list of two rows comes out as undefined. A list that no operator made is
 * passed on whole.
 */
function run(names: Names, evaluate: Evaluate, steps?: number): unknown {
  const budget = newBudget(steps);
  return begin(budget, () => toResult(single(evaluate(new Scope(budget, names)))));
}

function read(text: string): Statement[] {
  try {
    // The parser accepts far more than scripts may use; the Compiler refuses the rest. A return
    // must be allowed at the top, since a script has no function around it.
    return parse(text, { ecmaVersion: 2022, allowReturnOutsideFunction: true }).body as Statement[];
  } catch (error) {
    throw new ScriptError(error instanceof Error ? error.message : String(error));
  }
}

/**
 * Texts are read by toNumber, which standsForNumber asks too, so both agree on what is a number.
 */
function asNumber(value: unknown): number {
  const plain = toPrimitive(value);
  return typeof value === 'string' ? toNumber(value) : Number(plain);
}
const isNothing = (value: unknown): boolean => value === null || value === undefined;

/** Lists that operators have made of the rows of a table. */
const computed = new WeakSet<object>();

/** A value that is due where a list was computed: the only one there is, or none. */
const single = (value: unknown): unknown =>
  Array.isArray(value) && computed.has(value) ? (value.length === 1 ? value[0] : undefined) : value;

type Operator = (left: unknown, right: unknown) => unknown;

/** Lists are computed entry by entry; what stands beside them counts for each. */
function perEntry(operate: Operator): Operator {
  // The result is as long as the longest list, and a place missing in a shorter one is undefined,
  // which arithmetic counts as 0: [1, 2, 3] + [10, 20] gives [11, 22, 3]. A single value serves
  // every place: [2, 3] * 10 gives [20, 30].
  return (left, right) => {
    const lists = [left, right].filter((side) => Array.isArray(side));
    if (lists.length === 0) return operate(left, right);
    const length = Math.max(...lists.map((list) => list.length));
    checkList(length);
    const entryOf = (side: unknown, place: number) => (Array.isArray(side) ? side[place] : side);
    const result = make(Array.from({ length }, (_, place) => operate(entryOf(left, place), entryOf(right, place))));
    // By this mark single tells a computed list from one that was given or written out.
    computed.add(result);
    return result;
  };
}

/** Nothing counts as 0 beside numbers, so that a total is there while one of its amounts is missing. */
const arithmetic = (operate: (left: number, right: number) => number): Operator =>
  perEntry((left, right) => {
    // Two empty sides stay empty and don't become 0. With one empty side, null + 5 is 5 and null *
    // 5 is 0.
    if (isNothing(left) && isNothing(right)) return undefined;
    return tidy(operate(asNumber(left ?? 0), asNumber(right ?? 0)));
  });

const addAll = arithmetic(addNumbers);
/** Lists of texts are joined as they read; those of numbers are added up entry by entry. */
const isText = (value: unknown): boolean => {
  // The first entry that isn't empty decides for the whole list.
  const one = Array.isArray(value) ? value.find((entry) => !isNothing(entry)) : value;
  return typeof toPrimitive(one) === 'string' && !isAmount(one);
};

function add(left: unknown, right: unknown): unknown {
  // A written amount beside an empty field stays as it is written: a text shows "35%", not 0.35.
  const isAlone = isNothing(left) ? typeof right === 'string' : isNothing(right) && typeof left === 'string';
  if (!isAlone && !isText(left) && !isText(right)) return addAll(left, right);
  return joinTexts([left, right], '');
}

/**
 * A blank text stands for no number, although a missing value does. Whatever isn't a text passes,
 * lists included, without a look at their entries.
 */
const standsForNumber = (value: unknown): boolean =>
  isNothing(value) || (typeof value === 'string' ? value.trim() !== '' && !Number.isNaN(toNumber(value)) : true);
const sum: Operator = (left, right) => ([left, right].every(standsForNumber) ? addAll : add)(left, right);

const isLooselyEqual = (left: unknown, right: unknown): boolean =>
  typeof left === 'object' && typeof right === 'object' && left !== null && right !== null
    ? left === right
    : // biome-ignore lint/suspicious/noDoubleEquals: the operator of the script
      toPrimitive(left) == toPrimitive(right);

/** Whether it holds for the value, or for any entry of a list: a column of a table has one for each row. */
const inAny = (test: (left: unknown, right: unknown) => boolean) => (left: unknown, right: unknown) => {
  // Only a list on the left is searched. If the right side is a list, the test gets both sides
  // whole.
  if (!Array.isArray(left) || Array.isArray(right)) return test(left, right);
  checkList(left.length);
  return left.some((entry) => test(entry, right));
};

function isIdentical(left: unknown, right: unknown): boolean {
  // Texts of equal length may have to be compared to their last character, so the read is checked
  // first; unequal lengths settle it at once.
  if (typeof left === 'string' && left.length === (right as string)?.length) checkRead(left);
  return left === right;
}

/** A column equals what any of its rows does. Whether there is a column at all asks for the list itself. */
const equality = (test: (left: unknown, right: unknown) => boolean) => {
  const isInAny = inAny((left, right) => test(left, right) || isSameMeaning(left, right));
  // The sides are compared whole first, then by entries. [1, 2] == 2 holds because of the second
  // row, and as != is the plain opposite, [1, 2] != 2 is false. With null on the right, empty rows
  // don't count.
  return (left: unknown, right: unknown): boolean => test(left, right) || (!isNothing(right) && isInAny(left, right));
};
const isEqual = equality(isLooselyEqual);
const isSame = equality(isIdentical);

/** Nothing is neither more nor less than anything. */
const compare = (test: (left: never, right: never) => boolean) =>
  inAny((left, right) => {
    const [one, other] = [toPrimitive(left), toPrimitive(right)];
    // An empty text counts as nothing too. Beside nothing both < and >= are false, so one can't be
    // replaced by the negation of the other.
    if (isNothing(one) || one === '' || isNothing(other) || other === '') return false;
    return test(...(inOrder(one, other) as [never, never]));
  });

const multiply = arithmetic((left, right) => left * right);
/**
 * With undefined on both sides the product of an empty value stays undefined; times -1 it would
 * count as 0.
 */
const negated = (value: unknown): unknown => multiply(value, isNothing(value) ? undefined : -1);

/**
 * Also the list of what is allowed: a binary operator without an entry is refused, and #assignment
 * looks up the sign before "=" here. A new arithmetic entry therefore opens its assigning form as
 * well.
 */
const operators: Readonly<Record<string, Operator>> = {
  '+': add,
  '-': arithmetic((left, right) => addNumbers(left, -right)),
  '*': multiply,
  '/': arithmetic((left, right) => left / right),
  '%': arithmetic((left, right) => remainder(left, right, Math.trunc)),
  '===': isSame,
  '!==': (left, right) => !isSame(left, right),
  '==': isEqual,
  '!=': (left, right) => !isEqual(left, right),
  '<': compare((left, right) => left < right),
  '<=': compare((left, right) => left <= right),
  '>': compare((left, right) => left > right),
  '>=': compare((left, right) => left >= right),
};

/**
 * Turns the syntax tree into closures. A kind of node without a case is refused while compiling,
 * even in a branch that would never run; this keeps new, this, class and while out of scripts.
 * Closures do only what depends on the scope.
 */
class Compiler {
  constructor(
    private readonly text: string,
    /** How far the text is shifted in what was read. */
    private readonly shift = 0,
    private readonly plus: Operator = add,
  ) {}

  #refuse(node: AnyNode, what: string = node.type): never {
    const line = this.text.slice(0, Math.max(node.start - this.shift, 0)).split('\n').length;
    throw new ScriptError(`Line ${line}: ${what} can't be used`);
  }

  /**
   * Destructuring, default values and rest parameters are other kinds of pattern, and so are
   * refused.
   */
  #name(pattern: Pattern): string {
    return pattern.type === 'Identifier' ? pattern.name : this.#refuse(pattern);
  }

  /** Functions are known in their whole block. */
  block(statements: readonly Statement[]): Execute {
    const functions = statements.flatMap((node) =>
      node.type === 'FunctionDeclaration' ? [[node.id.name, this.#function(node)] as const] : [],
    );
    const steps = statements.filter(({ type }) => type !== 'FunctionDeclaration').map((node) => this.#statement(node));
    return (outer) => {
      const scope = outer.inner();
      // Declared before the first step runs, so functions can be called above their own text and
      // can call one another.
      for (const [name, create] of functions) scope.declare(name, create(scope));
      for (const execute of steps) {
        // The first step with a result ends the block, and the blocks and loops around it pass
        // that result on.
        const end = execute(scope);
        if (end) return end;
      }
      return undefined;
    };
  }

  #statement(node: Statement): Execute {
    switch (node.type) {
      case 'EmptyStatement':
        return () => undefined;
      case 'ExpressionStatement': {
        const evaluate = this.expression(node.expression);
        // Without void, the value would be taken for the end of the function.
        return (scope) => void evaluate(scope);
      }
      case 'BlockStatement':
        return this.block(node.body);
      case 'VariableDeclaration': {
        if (node.kind !== 'const' && node.kind !== 'let') this.#refuse(node, node.kind);
        const isConstant = node.kind === 'const';
        const parts = node.declarations.map(({ id, init }) => [this.#name(id), init && this.expression(init)] as const);
        return (scope) => {
          // Each name is declared after its value is computed, and before the next one: in "let a
          // = 1, b = a + 1" b becomes 2.
          for (const [name, evaluate] of parts) scope.declare(name, evaluate?.(scope), isConstant);
          return undefined;
        };
      }
      case 'IfStatement': {
        const test = this.expression(node.test);
        const then = this.#statement(node.consequent);
        const otherwise = node.alternate ? this.#statement(node.alternate) : undefined;
        return (scope) => (test(scope) ? then(scope) : otherwise?.(scope));
      }
      case 'ForOfStatement': {
        if (node.await || node.left.type !== 'VariableDeclaration') this.#refuse(node);
        const name = this.#name(node.left.declarations[0]!.id);
        const isConstant = node.left.kind === 'const';
        const list = this.expression(node.right);
        const body = this.#statement(node.body);
        return (outer) => {
          for (const entry of entriesOf(list(outer))) {
            // Called in each round, so that a loop with an empty body counts too.
            step();
            // With a scope for each round, functions made in the body keep their own entry, and a
            // const can hold a new one every time.
            const scope = outer.inner();
            scope.declare(name, entry, isConstant);
            const end = body(scope);
            if (end) return end;
          }
          return undefined;
        };
      }
      case 'ReturnStatement': {
        const evaluate = node.argument ? this.expression(node.argument) : undefined;
        // A bare return still gives a record, with undefined in it; plain undefined would let the
        // next statement run.
        return (scope) => ({ value: evaluate?.(scope) });
      }
      default:
        return this.#refuse(node);
    }
  }

  expression(node: Expression): Evaluate {
    switch (node.type) {
      case 'Literal': {
        const { value } = node;
        if (node.regex || node.bigint) this.#refuse(node, node.raw);
        return () => value;
      }
      case 'Identifier': {
        const { name } = node;
        return (scope) => scope.read(name);
      }
      case 'ParenthesizedExpression':
        return this.expression(node.expression);
      case 'TemplateLiteral': {
        const texts = node.quasis.map(({ value }) => value.cooked ?? '');
        const values = node.expressions.map((one) => this.expression(one));
        return (scope) =>
          joinTexts(
            texts.flatMap((text, place) => [text, place < values.length ? toText(values[place]!(scope)) : '']),
            '',
          );
      }
      case 'UnaryExpression': {
        const evaluate = this.expression(node.argument);
        if (node.operator === '!') return (scope) => !evaluate(scope);
        if (node.operator === '-') return (scope) => negated(evaluate(scope));
        return this.#refuse(node, node.operator);
      }
      case 'BinaryExpression': {
        if (!Object.hasOwn(operators, node.operator) || node.left.type === 'PrivateIdentifier')
          this.#refuse(node, node.operator);
        // Only "+" differs between the expression compilers; every other operator comes from the
        // table.
        const operate = node.operator === '+' ? this.plus : operators[node.operator]!;
        const left = this.expression(node.left as Expression);
        const right = this.expression(node.right);
        return (scope) => operate(left(scope), right(scope));
      }
      case 'LogicalExpression': {
        const left = this.expression(node.left);
        const right = this.expression(node.right);
        // The right side is computed only when it is needed, and the result is one of the sides,
        // not true or false.
        if (node.operator === '&&') return (scope) => left(scope) && right(scope);
        if (node.operator === '||') return (scope) => left(scope) || right(scope);
        return (scope) => left(scope) ?? right(scope);
      }
      case 'ConditionalExpression': {
        const [test, then, otherwise] = [node.test, node.consequent, node.alternate].map((one) => this.expression(one));
        return (scope) => (test!(scope) ? then!(scope) : otherwise!(scope));
      }
      case 'ArrayExpression': {
        const entries = node.elements.map((one) => (one ? this.#entry(one) : this.#refuse(node, 'an empty place')));
        return (scope) => {
          const list = make(entries.flatMap((entry) => entry(scope)));
          checkList(list.length);
          return list;
        };
      }
      case 'ObjectExpression':
        return this.#record(node);
      case 'ChainExpression': {
        const evaluate = this.expression(node.expression);
        // With a being null, a?.b.c gives NOTHING at "?.b", ".c" hands it on unread, and here, at
        // the end of the chain, it becomes undefined.
        return (scope) => {
          const value = evaluate(scope);
          return value === NOTHING ? undefined : value;
        };
      }
      case 'MemberExpression': {
        const { object, key } = this.#member(node);
        const { optional } = node;
        return (scope) => {
          const value = object(scope);
          // Returns before the key is computed, so a call inside the brackets doesn't happen when
          // there is nothing to read from.
          if (value === NOTHING || (optional && (value === null || value === undefined))) return NOTHING;
          return readMember(value, key(scope));
        };
      }
      case 'CallExpression': {
        if (node.callee.type === 'Super') this.#refuse(node);
        const callee = this.expression(node.callee as Expression);
        const given = node.arguments.map((one) => this.#entry(one));
        const { optional } = node;
        const called = this.text.slice(node.callee.start - this.shift, node.callee.end - this.shift);
        return (scope) => {
          const work = callee(scope);
          if (work === NOTHING || (optional && (work === null || work === undefined))) return NOTHING;
          if (typeof work !== 'function') throw new ScriptError(`"${called}" is no function`);
          step();
          // Arguments are computed only now, after the callee has proved to be a function. No
          // "this" is passed, so a method that readMember hands out must already know its value.
          return (work as Callable)(...given.flatMap((one) => one(scope)));
        };
      }
      case 'AssignmentExpression':
        return this.#assignment(node);
      case 'ArrowFunctionExpression':
      case 'FunctionExpression':
        return this.#function(node);
      default:
        return this.#refuse(node);
    }
  }

  /** As a list, since an entry may stand for several. */
  #entry(node: Expression | SpreadElement): (scope: Scope) => unknown[] {
    // Callers flatten one level. In its list of one, a value that is itself a list stays whole:
    // [[1, 2]] has one entry, [...[1, 2]] has two.
    const evaluate = this.expression(node.type === 'SpreadElement' ? node.argument : node);
    return node.type === 'SpreadElement' ? (scope) => entriesOf(evaluate(scope)) : (scope) => [evaluate(scope)];
  }

  #record(node: Extract<Expression, { type: 'ObjectExpression' }>): Evaluate {
    const parts = node.properties.map((property): ((scope: Scope) => [string, unknown][]) => {
      if (property.type === 'SpreadElement') {
        const evaluate = this.expression(property.argument);
        return (scope) => {
          const value = evaluate(scope);
          // Spreading nothing, a number or a text adds no keys; JavaScript would spread a text
          // into its characters.
          if (value === null || typeof value !== 'object') return [];
          return Object.keys(value).map((key) => [toKey(key), readMember(value, key)]);
        };
      }
      // Getters, setters and short methods are refused; a function written as the value of a key
      // is allowed.
      if (property.kind !== 'init' || property.method) this.#refuse(property);
      const key = this.#key(property.key as Expression, property.computed);
      const value = this.expression(property.value);
      return (scope) => [[toKey(key(scope)), value(scope)]];
    });
    return (scope) => {
      // A later key replaces an equal earlier one, so { ...row, price: 5 } has the price 5.
      const entries = parts.flatMap((part) => part(scope));
      checkList(entries.length);
      return make(Object.fromEntries(entries));
    };
  }

  #key(node: Expression, isComputed: boolean): Evaluate {
    if (isComputed) return this.expression(node);
    // After a dot, or as a plain key, an identifier is its own text and not a variable to look up.
    const name = node.type === 'Identifier' ? node.name : node.type === 'Literal' ? node.value : this.#refuse(node);
    return () => name;
  }

  #member(node: Extract<Expression, { type: 'MemberExpression' }>): { object: Evaluate; key: Evaluate } {
    if (node.object.type === 'Super' || node.property.type === 'PrivateIdentifier') this.#refuse(node);
    return {
      object: this.expression(node.object as Expression),
      key: this.#key(node.property as Expression, node.computed),
    };
  }

  #assignment(node: Extract<Expression, { type: 'AssignmentExpression' }>): Evaluate {
    const sign = node.operator.slice(0, -1);
    const operate = operators[sign];
    // For a plain "=" the sign is empty and the value is taken as it is. "??=", "||=" and "&&="
    // find no operator and are refused.
    if (sign !== '' && !operate) this.#refuse(node, node.operator);
    const evaluate = this.expression(node.right);
    const combine = (scope: Scope, present: () => unknown) => {
      // The present value is read before the right side is computed, so a change made by a call on
      // the right doesn't enter into it. With total at 10, total += 5 is add(10, 5), or 15.
      const value = operate ? operate(present(), evaluate(scope)) : evaluate(scope);
      return value;
    };
    if (node.left.type === 'Identifier') {
      const { name } = node.left;
      return (scope) => {
        const value = combine(scope, () => scope.read(name));
        scope.assign(name, value);
        return value;
      };
    }
    if (node.left.type !== 'MemberExpression') this.#refuse(node.left);
    const { object, key } = this.#member(node.left as Extract<Expression, { type: 'MemberExpression' }>);
    return (scope) => {
      // Target and key are computed once for both reading and writing: in list[next()] += 1, next
      // runs a single time.
      const target = object(scope);
      const name = toKey(key(scope));
      const value = combine(scope, () => readMember(target, name));
      writeMember(target, name, value);
      return value;
    };
  }

  #function(node: FunctionNode): Evaluate {
    if (node.async || node.generator) this.#refuse(node as AnyNode, node.async ? 'async' : 'function*');
    const names = node.params.map((one) => this.#name(one));
    const body = node.body.type === 'BlockStatement' ? this.block(node.body.body) : undefined;
    const value = node.body.type === 'BlockStatement' ? undefined : this.expression(node.body);
    return (outer) =>
      (...given: unknown[]) =>
        // The page may call it when the script has long ended: then it goes on with what that has left.
        spend(outer.budget, () => {
          // Also counts calls that don't pass through CallExpression, such as those by the page.
          step();
          const scope = outer.inner();
          // Every parameter is declared, so a missing one is undefined and isn't looked for in
          // outer scopes. Surplus values are dropped.
          for (const [place, name] of names.entries()) scope.declare(name, given[place]);
          return value ? value(scope) : body!(scope)?.value;
        });
  }
}

/**
 * Serves for-of loops and spreads in lists and calls. A list comes back itself, not as a copy; a
 * text is split by code points. Anything else throws, a record or null included.
 */
function entriesOf(value: unknown): unknown[] {
  if (typeof value === 'string') {
    checkList(value.length);
    return [...value];
  }
  if (!Array.isArray(value)) throw new ScriptError('A list is missing here');
  checkList(value.length);
  return value;
}
