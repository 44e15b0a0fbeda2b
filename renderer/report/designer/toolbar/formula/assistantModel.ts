/*
 * Turns the text of a formula into a model for the form and back. Reading finds the one supported
 * call, splits its arguments and deals them out by the schema; building joins them in the same
 * order. Arguments stay raw formula text throughout, and undefined means that the text is no match
 * for the form. Functions that change a model return a new one and leave the given one alone.
 */
import { escapeFormulaString } from '../../../formula/edit/scanFormula';

/** Formulas that are a single call, as a form edits them: fixed arguments, and conditions that repeat. */

export interface AssistantParameter {
  label: string;
  type: 'dataset' | 'field' | 'range' | 'text';
  /**
   * Left out of the built formula when it is empty, at the end, and no conditions follow.
   */
  optional?: boolean;
}

/**
 * Fixed parameters come first in the call; the group describes one condition, which may repeat.
 */
interface Schema {
  description: string;
  fixedParameters: readonly AssistantParameter[];
  groupParameters: readonly AssistantParameter[];
}

const CONDITION: readonly AssistantParameter[] = [
  { label: '条件区域', type: 'range' },
  { label: '条件', type: 'text' },
];

/**
 * Keys are in capitals, because names are put in capitals before they are looked up.
 */
export const FUNCTION_ASSISTANT_SCHEMAS: Readonly<Record<string, Schema>> = {
  SUMIFS: {
    description: '对满足全部条件的单元格求和',
    fixedParameters: [{ label: '求和区域', type: 'range' }],
    groupParameters: CONDITION,
  },
  COUNTIFS: { description: '统计满足全部条件的单元格个数', fixedParameters: [], groupParameters: CONDITION },
  AVERAGEIFS: {
    description: '对满足全部条件的单元格求平均值',
    fixedParameters: [{ label: '平均值区域', type: 'range' }],
    groupParameters: CONDITION,
  },
  GETFIELD: {
    description: '读取数据集中字段的全部值',
    fixedParameters: [
      { label: '数据集', type: 'dataset' },
      { label: '字段', type: 'field' },
      { label: '行', type: 'text', optional: true },
    ],
    groupParameters: [],
  },
};

/** In the order of their tabs. */
export const SUPPORTED_FUNCTIONS = Object.keys(FUNCTION_ASSISTANT_SCHEMAS);

export interface AssistantModel {
  name: string;
  /** As they stand in the formula, texts with their quotes. */
  fixedArgs: string[];
  /**
   * One entry for each condition, as long as the schema's groupParameters; no entries for
   * GETFIELD.
   */
  groups: string[][];
}

/**
 * Own keys only, so that inherited names such as constructor are no functions.
 */
const schemaOf = (name: string): Schema | undefined =>
  Object.hasOwn(FUNCTION_ASSISTANT_SCHEMAS, name) ? FUNCTION_ASSISTANT_SCHEMAS[name] : undefined;

/** Walks over a text; `visit` hears of each sign outside strings, and ends the walk with true. Nothing in an open string. */
function scan(text: string, start: number, visit: (sign: string, index: number) => boolean): number | undefined {
  // The walk has three results: the index at which `visit` ended it, the length of the text when
  // it ran through, and undefined when a string is still open at the end.
  let isString = false;
  for (let index = start; index < text.length; index++) {
    const sign = text[index]!;
    if (sign === '"') {
      // Two quotes in a string are one that belongs to it.
      if (isString && text[index + 1] === '"') index++;
      else isString = !isString;
    } else if (!isString && visit(sign, index)) {
      return index;
    }
  }
  return isString ? undefined : text.length;
}

/** The arguments between the parentheses of a call; nothing where these are not balanced. */
export function splitTopLevelArguments(text: string): string[] | undefined {
  // Nothing between the parentheses means no arguments, not one empty argument.
  if (!text.trim()) return [];
  const found: string[] = [];
  let [depth, begin] = [0, 0];
  const end = scan(text, 0, (sign, index) => {
    if (sign === '(') depth++;
    if (sign === ')') depth--;
    if (sign === ',' && depth === 0) {
      found.push(text.slice(begin, index).trim());
      begin = index + 1;
    }
    // A closing parenthesis without its opening one ends the walk early, and the check below then
    // fails.
    return depth < 0;
  });
  // From `INDEX(A1:C9,0,2),A1:A9,` come three arguments: the INDEX call whole, as its commas are
  // at depth 1, then A1:A9, then an empty one after the last comma.
  return end === text.length && depth === 0 ? [...found, text.slice(begin).trim()] : undefined;
}

/** The one call that a formula consists of. */
export function readTopLevelCall(formula: string): { name: string; args: string[] } | undefined {
  const text = formula.trim();
  // The match includes the opening parenthesis, so the walk starts right after it, at depth 1.
  const [start, called = ''] = /^=\s*([a-z_][\w.]*)\s*\(/i.exec(text) ?? [];
  const name = called.toUpperCase();
  if (!start || !schemaOf(name)) return undefined;
  let depth = 1;
  const end = scan(text, start.length, (sign) => {
    if (sign === '(') depth++;
    if (sign === ')') depth--;
    return depth === 0;
  });
  // The parenthesis that closes the call must be the last sign. In =SUMIFS(A1:A3,B1:B3,1)+1 it
  // comes two signs too early; if it is missing, the walk runs to the length or finds an open
  // string.
  if (end !== text.length - 1) return undefined;
  const args = splitTopLevelArguments(text.slice(start.length, end));
  return args && { name, args };
}

export function createFunctionAssistantModel(called: string): AssistantModel | undefined {
  const name = called.toUpperCase();
  const schema = schemaOf(name);
  if (!schema) return undefined;
  const { fixedParameters, groupParameters } = schema;
  // A function with conditions starts with one empty condition.
  const groups = groupParameters.length > 0 ? [groupParameters.map(() => '')] : [];
  return { name, fixedArgs: fixedParameters.map(() => ''), groups };
}

export function parseFunctionAssistantFormula(formula: string): AssistantModel | undefined {
  const call = readTopLevelCall(formula);
  const empty = call && createFunctionAssistantModel(call.name);
  if (!empty) return undefined;
  const { args } = call;
  const { fixedParameters, groupParameters } = schemaOf(call.name)!;
  const [fixed, size] = [fixedParameters.length, groupParameters.length];
  if (size === 0) {
    const required = fixedParameters.filter(({ optional }) => !optional).length;
    // GETFIELD needs two arguments and takes three; a missing third becomes an empty text in the
    // model.
    if (args.length < required || args.length > fixed) return undefined;
    return { ...empty, fixedArgs: empty.fixedArgs.map((_, index) => args[index] ?? '') };
  }
  const rest = args.slice(fixed);
  // Conditions have to be complete: =SUMIFS(A1:A3,B1:B3) leaves one argument after the fixed one,
  // and 1 isn't a multiple of 2.
  if (rest.length === 0 || rest.length % size !== 0) return undefined;
  const groups = Array.from({ length: rest.length / size }, (_, place) => rest.slice(place * size, (place + 1) * size));
  return { ...empty, fixedArgs: args.slice(0, fixed), groups };
}

export function buildFunctionAssistantFormula({ name, fixedArgs, groups }: AssistantModel): string {
  const schema = schemaOf(name);
  if (!schema) return '';
  const args = schema.fixedParameters.map((_, index) => (fixedArgs[index] ?? '').trim());
  const isLeftOut = () => schema.groupParameters.length === 0 && schema.fixedParameters[args.length - 1]?.optional;
  // GETFIELD with an empty row becomes =GETFIELD("a","b"). Empty required arguments keep their
  // commas, and before conditions nothing is dropped, as that would shift the positions.
  while (args.at(-1) === '' && isLeftOut()) args.pop();
  const conditions = groups.flatMap((group) => schema.groupParameters.map((_, index) => (group[index] ?? '').trim()));
  return `=${name}(${[...args, ...conditions].join(',')})`;
}

export function addFunctionAssistantGroup(model: AssistantModel): AssistantModel {
  const { groupParameters } = schemaOf(model.name) ?? { groupParameters: [] };
  if (groupParameters.length === 0) return model;
  return { ...model, groups: [...model.groups, groupParameters.map(() => '')] };
}

export const removeFunctionAssistantGroup = (model: AssistantModel, place: number): AssistantModel =>
  model.groups.length > 1 ? { ...model, groups: model.groups.filter((_, index) => index !== place) } : model;

/** An empty value is an empty argument. */
export const quoteFormulaString = (value: string): string => (value ? escapeFormulaString(value) : '');

export function unquoteFormulaString(argument: string): string {
  const text = argument.trim();
  // Only a single complete string loses its quotes. In "a"&"b" there are lone quotes inside, so it
  // comes back unchanged, as does a reference.
  return /^"([^"]|"")*"$/.test(text) ? text.slice(1, -1).replaceAll('""', '"') : text;
}
