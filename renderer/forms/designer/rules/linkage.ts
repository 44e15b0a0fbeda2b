/** Plain rules such as "show this while the kind is 其他", written as templates that the form evaluates, and read back. */
import type { ReactionRule } from '../../../contracts/form';
import type { PlainRecord } from '../../../kernel/records';
import { toComparedValue } from '../../render/values/storedValue';
import { type Dependency, dependencyNamer, type FieldOption, referenceTo } from './fields';

export const LINKAGE_OPERATORS = [
  'eq',
  'ne',
  'gt',
  'lt',
  'gte',
  'lte',
  'contains',
  'empty',
  'notEmpty',
  'true',
  'false',
] as const;
export type LinkageOperator = (typeof LINKAGE_OPERATORS)[number];

export interface LinkageCondition {
  /** The field, as rules name it. */
  source?: string;
  operator: LinkageOperator;
  operand?: string;
  negate?: boolean;
}

/** What each does to the field while the conditions hold; otherwise the opposite. */
export const LINKAGE_EFFECTS = {
  show: { key: 'visible', value: true },
  hide: { key: 'visible', value: false },
  disabled: { key: 'disabled', value: true },
  enabled: { key: 'disabled', value: false },
  readOnly: { key: 'readOnly', value: true },
  editable: { key: 'readOnly', value: false },
  required: { key: 'required', value: true },
  notRequired: { key: 'required', value: false },
} as const;
export type LinkageEffect = keyof typeof LINKAGE_EFFECTS;

export interface LinkageRule {
  conditions: LinkageCondition[];
  conditionLogic: 'and' | 'or';
  effect?: LinkageEffect;
}

const COMPARISONS = { eq: '===', ne: '!==', gte: '>=', lte: '<=', gt: '>', lt: '<' } as const;
/** Fields that hold lists can't be equal to a text or larger than one, and files and linked records are there or not. */
export const operatorsFor = ({
  type,
  widget = '',
}: Pick<FieldOption, 'type' | 'widget'> = {}): readonly LinkageOperator[] => {
  if (/upload|linkedform/i.test(widget)) return ['empty', 'notEmpty'];
  if (isList(type)) return ['contains', 'empty', 'notEmpty'];
  return type === 'boolean' ? ['true', 'false'] : LINKAGE_OPERATORS;
};
const isList = (type: string | undefined) => type === 'array' || type === 'range';

export const takesOperand = (operator: LinkageOperator) => operator in COMPARISONS || operator === 'contains';

const quoted = (text: string) => `'${text.replace(/[\\']/g, '\\$&').replaceAll('\n', '\\n')}'`;

/** Numbers stand for themselves, except beside a field that holds text: there "12" and "007" are texts. */
function literal(operand: string | undefined, fieldType?: string): string {
  const text = operand ?? '';
  if (fieldType === 'boolean' && /^(true|false)$/.test(text)) return text;
  if (fieldType === 'string' || text.trim() === '' || !Number.isFinite(Number(text))) return quoted(text);
  return /^-?(0|[1-9]\d*)(\.\d+)?$/.test(text) ? text : String(Number(text));
}

const listed = (operand = '') => `,${operand},`;

/** `fieldType` is the type of the field that the condition tests. */
export function printLinkageCondition(
  name: string,
  operator: LinkageOperator,
  operand?: string,
  fieldType?: string,
): string {
  const field = referenceTo(name);
  if (isList(fieldType)) {
    // One whole entry: "1" isn't in a list of "10". And a list that was emptied is still there.
    if (operator === 'contains')
      return `String(['', ${field}, '']).indexOf(${literal(listed(operand), 'string')}) >= 0`;
    if (operator === 'empty') return `!String(${field} || '')`;
    if (operator === 'notEmpty') return `!!String(${field} || '')`;
  }
  if (operator in COMPARISONS) {
    return `${field} ${COMPARISONS[operator as keyof typeof COMPARISONS]} ${literal(operand, fieldType)}`;
  }
  switch (operator) {
    case 'empty':
      return `!${field} && ${field} !== 0`;
    case 'notEmpty':
      return `!!${field} || ${field} === 0`;
    case 'contains':
      return `String(${field}).indexOf(${literal(operand, 'string')}) >= 0`;
    case 'false':
      return `!${field}`;
    default:
      return `!!${field}`;
  }
}

/** What the field holds when it holds what its author has typed here, and of which type it is. */
function storedOperand(field: FieldOption | undefined, operator: LinkageOperator, operand = ''): [string, string?] {
  const { type, kind } = field ?? {};
  // A part of a text may be anything.
  const isPart = operator === 'contains' && !isList(type);
  const read = kind && operand.trim() && !isPart ? toComparedValue(kind, operand) : undefined;
  if (!read || read.problem) return [operand, type];
  return [String(read.value), isList(type) ? type : typeof read.value];
}

/** `fields` tells the types of the fields; `known` are names that the field's rule gives already. */
export function buildLinkageReaction(
  rules: readonly LinkageRule[],
  { fields = [], known = [] }: { fields?: readonly FieldOption[]; known?: readonly Dependency[] } = {},
): ReactionRule | undefined {
  const nameOf = dependencyNamer(known);
  const dependencies = new Map<string, Dependency>();
  const state: PlainRecord = {};
  for (const { conditions, conditionLogic, effect } of rules) {
    const printed = conditions.flatMap(({ source, operator, operand, negate }) => {
      if (!source) return [];
      const name = nameOf(source);
      dependencies.set(source, { source, property: 'value', name });
      const field = fields.find(({ value }) => value === source);
      const text = printLinkageCondition(name, operator, ...storedOperand(field, operator, operand));
      if (negate) return [`!(${text})`];
      // "&&" binds tighter than the "||" in it.
      return [operator === 'notEmpty' && conditionLogic !== 'or' && conditions.length > 1 ? `(${text})` : text];
    });
    if (!printed.length || !effect || !Object.hasOwn(LINKAGE_EFFECTS, effect)) continue;
    const { key, value } = LINKAGE_EFFECTS[effect];
    const joined = printed.join(conditionLogic === 'or' ? ' || ' : ' && ');
    state[key] = `{{ ${printed.length > 1 ? `(${joined})` : joined} ? ${value} : ${!value} }}`;
  }
  if (!dependencies.size) return undefined;
  return {
    dependencies: [...dependencies.values()],
    ...(Object.keys(state).length > 0 && { fulfill: { state } }),
  };
}

const STATE_TEMPLATE = /^\{\{\s*([\s\S]+?)\s*\?\s*(true|false)\s*:\s*(?:true|false)\s*\}\}$/;

/** The rules that a reaction stands for. What was written by hand in another form is left out. */
export function parseLinkageReaction(reaction: ReactionRule | undefined): LinkageRule[] {
  const dependencies = reaction?.dependencies ?? [];
  if (!dependencies.length) return [];
  return Object.entries(reaction?.fulfill?.state ?? {}).flatMap(([key, value]) => {
    const [, condition, first] = (typeof value === 'string' && STATE_TEMPLATE.exec(value.trim())) || [];
    const effect = (Object.keys(LINKAGE_EFFECTS) as LinkageEffect[]).find(
      (name) => LINKAGE_EFFECTS[name].key === key && String(LINKAGE_EFFECTS[name].value) === first,
    );
    if (!condition || !effect) return [];
    const { parts, conditionLogic } = readConditions(condition);
    const read = parts.map((part) => readCondition(part, dependencies)).filter((one) => one !== undefined);
    const conditions = joinTestsOfEmptiness(read, conditionLogic);
    return conditions.length
      ? [{ conditions, conditionLogic: conditions.length > 1 ? conditionLogic : 'and', effect }]
      : [];
  });
}

/** The part of a reaction that `parseLinkageReaction` understands. */
export function linkagePartOf(reaction: ReactionRule | undefined): ReactionRule | undefined {
  const state = Object.entries(reaction?.fulfill?.state ?? {}).filter(
    ([key, value]) => parseLinkageReaction({ ...reaction, fulfill: { state: { [key]: value } } }).length > 0,
  );
  return state.length ? { fulfill: { state: Object.fromEntries(state) } } : undefined;
}

function readConditions(text: string): { parts: string[]; conditionLogic: 'and' | 'or' } {
  const inner = unwrap(text);
  const choices = splitOutside(inner, '||');
  if (choices.length > 1) return { parts: choices, conditionLogic: 'or' };
  return { parts: splitOutside(inner, '&&'), conditionLogic: 'and' };
}

interface ReadCondition extends LinkageCondition {
  /** The operand stood there without quotes. */
  isBare?: boolean;
}

/** "empty" and "notEmpty" are themselves two tests with a sign between them, at which they were split. */
function joinTestsOfEmptiness(read: readonly ReadCondition[], logic: 'and' | 'or'): LinkageCondition[] {
  const [first, second, whole] =
    logic === 'and' ? (['false', 'ne', 'empty'] as const) : (['true', 'eq', 'notEmpty'] as const);
  const joined: LinkageCondition[] = [];
  for (let place = 0; place < read.length; place += 1) {
    const { isBare, ...condition } = read[place]!;
    const next = read[place + 1];
    const isPair =
      condition.operator === first &&
      next?.operator === second &&
      next.isBare &&
      next.operand === '0' &&
      next.source === condition.source &&
      !condition.negate &&
      !next.negate;
    joined.push(isPair ? { ...condition, operator: whole } : condition);
    if (isPair) place += 1;
  }
  return joined;
}

function readCondition(part: string, dependencies: readonly Dependency[]): ReadCondition | undefined {
  const negate = part.startsWith('!(') && isEnclosed(part.slice(1));
  const text = negate ? part.slice(2, -1).trim() : unwrap(part);
  for (const { source, name } of dependencies) {
    const found = matchCondition(text, name);
    if (found) return { source, ...found, negate };
  }
  return undefined;
}

const escaped = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

function matchCondition(text: string, name: string): Omit<ReadCondition, 'source'> | undefined {
  const field = `(?:\\$deps\\.${escaped(name)}|\\$deps\\["${escaped(name)}"\\])`;
  const match = (shape: string) => new RegExp(`^${shape}$`).exec(text);
  for (const [operator, sign] of Object.entries(COMPARISONS)) {
    const operand = match(`${field}\\s*${sign}\\s*([\\s\\S]+)`)?.[1];
    if (operand) return { operator: operator as LinkageOperator, ...readOperand(operand) };
  }
  const contained = match(`String\\(${field}\\)\\.indexOf\\(([\\s\\S]+)\\)\\s*>=\\s*0`)?.[1];
  if (contained) return { operator: 'contains', ...readOperand(contained) };
  const entry = match(`String\\(\\['', ${field}, ''\\]\\)\\.indexOf\\(([\\s\\S]+)\\) >= 0`)?.[1];
  if (entry) return { operator: 'contains', operand: readOperand(entry).operand.slice(1, -1) };
  if (match(`!String\\(${field} \\|\\| ''\\)`)) return { operator: 'empty' };
  if (match(`!!String\\(${field} \\|\\| ''\\)`)) return { operator: 'notEmpty' };
  if (match(`!${field}\\s*&&\\s*${field}\\s*!==\\s*0`)) return { operator: 'empty' };
  if (match(`!!${field}\\s*\\|\\|\\s*${field}\\s*===\\s*0`)) return { operator: 'notEmpty' };
  if (match(`!!${field}`)) return { operator: 'true' };
  return match(`!${field}`) ? { operator: 'false' } : undefined;
}

function readOperand(written: string): { operand: string; isBare: boolean } {
  const text = written.trim();
  const [, , inner] = /^(['"])([\s\S]*)\1$/.exec(text) ?? [];
  if (inner === undefined) return { operand: text, isBare: true };
  return { operand: inner.replace(/\\([\s\S])/g, (_sign, sign) => (sign === 'n' ? '\n' : sign)), isBare: false };
}

/** Calls back for each sign that stands in no quoted text, with the number of brackets open behind it. */
function scan(text: string, visit: (place: number, depth: number) => boolean | undefined): void {
  let quote = '';
  let depth = 0;
  for (let place = 0; place < text.length; place += 1) {
    const sign = text[place]!;
    if (quote) {
      if (sign === '\\') place += 1;
      else if (sign === quote) quote = '';
      continue;
    }
    if (sign === "'" || sign === '"') quote = sign;
    if (sign === '(') depth += 1;
    if (sign === ')') depth -= 1;
    if (visit(place, depth)) return;
  }
}

/** Whether one pair of brackets is around the whole text. */
function isEnclosed(text: string): boolean {
  let closesAt = -1;
  if (text.startsWith('(')) {
    scan(text, (place, depth) => {
      if (depth === 0) closesAt = place;
      return depth === 0;
    });
  }
  return closesAt === text.length - 1 && closesAt > 0;
}

const unwrap = (text: string): string => (isEnclosed(text.trim()) ? text.trim().slice(1, -1).trim() : text.trim());

function splitOutside(text: string, separator: string): string[] {
  const parts: string[] = [];
  let start = 0;
  scan(text, (place, depth) => {
    if (depth === 0 && place >= start && text.startsWith(separator, place)) {
      parts.push(text.slice(start, place).trim());
      start = place + separator.length;
    }
    return false;
  });
  return [...parts, text.slice(start).trim()];
}
