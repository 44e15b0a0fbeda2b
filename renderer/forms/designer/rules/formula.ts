/** A formula as the pieces that an author puts together, and as the template that the form evaluates. */
import type { ReactionRule } from '../../../contracts/form';
import { compileExpression } from '../../../kernel/script/compile';
import { type Dependency, type FormulaFieldOption, referenceTo } from './fields';

export interface FormulaToken {
  type: 'field' | 'func' | 'op' | 'paren' | 'literal';
  /** What the author sees. */
  label: string;
  /** What stands in the expression. */
  value: string;
}

const PIECES = new RegExp(
  [
    /\$deps\["(?<quoted>[^"]+)"\]/,
    /\$deps\.(?<dotted>\w+)/,
    /\$fn\.(?<func>\w+)\(/,
    /(?<op>[+\-*/><]=?|[!=]==?|&&|\|\||!|,)/,
    /(?<paren>[()])/,
    /(?<literal>'[^']*'|\d+(?:\.\d+)?|true|false)/,
  ]
    .map(({ source }) => source)
    .join('|'),
  'g',
);

const OPERATOR_LABELS: Record<string, string> = {
  ...{ '+': '+', '-': '-', '*': '×', '/': '÷', ',': ',' },
  ...{ '>': '>', '<': '<', '>=': '≥', '<=': '≤', '===': '=', '!==': '≠' },
  ...{ '&&': '&&', '||': '||', '!': '!' },
};

/** `labels` names fields by the names under which the formula reads them. */
export function tokenizeFormula(
  text: string | undefined,
  labels: Readonly<Record<string, string>> = {},
): FormulaToken[] {
  const formula = /^\s*\{\{([\s\S]*)\}\}\s*$/.exec(text ?? '')?.[1] ?? text ?? '';
  return [...formula.matchAll(PIECES)].map(({ 0: value, groups = {} }) => {
    const { quoted, dotted, func, op, paren } = groups as Record<string, string | undefined>;
    const name = quoted ?? dotted;
    if (name !== undefined) return { type: 'field', label: Object.hasOwn(labels, name) ? labels[name]! : name, value };
    if (func) return { type: 'func', label: `${func}(`, value };
    if (paren) return { type: 'paren', label: paren, value };
    if (op && Object.hasOwn(OPERATOR_LABELS, op)) return { type: 'op', label: OPERATOR_LABELS[op]!, value };
    return { type: 'literal', label: value, value };
  });
}

/** A formula that may have been written by hand, so that nothing of it may get lost: what no piece stands for is kept as it is. */
export function readFormula(text: string, labels: Readonly<Record<string, string>> = {}): FormulaToken[] {
  const formula = /^\s*\{\{([\s\S]*)\}\}\s*$/.exec(text)?.[1] ?? text;
  return [...formula.matchAll(WORDS)].map(({ 0: value, groups = {} }) => {
    const name = groups.name ?? groups.key;
    const [token, ...more] = tokenizeFormula(name === undefined ? value : referenceTo(name), labels);
    if (token && !more.length && (name !== undefined || token.value === value)) return token;
    return { type: 'literal', label: value, value };
  });
}

const WORDS = new RegExp(
  [
    /\$deps\.(?<name>[\p{L}_$][\p{L}\w$]*)|\$deps\[(?<quote>["'])(?<key>[^"']+)\k<quote>\]/u,
    /\$fn\.\w+\(/,
    /"(?:[^"\\]|\\.)*"|'(?:[^'\\]|\\.)*'|`(?:[^`\\]|\\.)*`/,
    /[\p{L}_$][\p{L}\w$]*(?:\[\]|\??\.[\p{L}_$][\p{L}\w$]*)*/u,
    /\d*\.?\d+(?:e[+-]?\d+)?/,
    /=>|\?\?|\?\.|\.{3}|\*\*|[=!]==?|&&|\|\||[<>]=?|\S/,
  ]
    .map(({ source }) => source)
    .join('|'),
  'gu',
);

export const printFormula = (tokens: readonly FormulaToken[]): string | undefined =>
  tokens.length ? `{{ ${tokens.map(({ value }) => value).join(' ')} }}` : undefined;

/** The formula with the brackets closed that are still open at its end; nothing when it can't be computed even so. */
export function completeFormula(tokens: readonly FormulaToken[]): FormulaToken[] | undefined {
  const open = tokens.filter(({ value, type }) => type !== 'literal' && value.endsWith('(')).length;
  const closed = tokens.filter(({ value }) => value === ')').length;
  const whole = [...tokens, ...Array.from({ length: Math.max(0, open - closed) }, () => tokenizeFormula(')')).flat()];
  if (!whole.length) return whole;
  try {
    // "lines[].price" stands for the field in the same row.
    compileExpression(whole.map(({ value }) => value.replaceAll('[]', '')).join(' '));
    return whole;
  } catch {
    return undefined;
  }
}

export const fieldToken = ({ label, depName }: FormulaFieldOption): FormulaToken => ({
  type: 'field',
  label: label.replace(/ \([^()]*\)$/, ''),
  value: referenceTo(depName),
});

const nameIn = (reference: string) => /^\$deps(?:\["([^"]+)"\]|\.(\w+))$/.exec(reference)?.slice(1).find(Boolean);

export function buildFormulaReaction(
  tokens: readonly FormulaToken[],
  fields: readonly FormulaFieldOption[],
): ReactionRule | undefined {
  const value = printFormula(tokens);
  if (!value) return undefined;
  const dependencies = new Map<string, Dependency>();
  for (const token of tokens) {
    const name = token.type === 'field' ? nameIn(token.value) : undefined;
    if (!name || dependencies.has(name)) continue;
    const source = fields.find(({ depName }) => depName === name)?.value ?? name;
    dependencies.set(name, { source, property: 'value', name });
  }
  return {
    ...(dependencies.size > 0 && { dependencies: [...dependencies.values()] }),
    fulfill: { state: { value } },
  };
}

const escaped = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

/** The text with the titles of fields written as references, but for those between quotes. */
function withReferences(text: string, names: ReadonlyMap<string, string>): string {
  const titles = [...names.keys()].filter((title) => /[^\d.\s]/.test(title));
  if (!titles.length) return text;
  const longestFirst = titles.toSorted((one, other) => other.length - one.length).map(escaped);
  const title = new RegExp(`'[^']*'|(?<![\\p{L}\\w.$])(?:${longestFirst.join('|')})(?![\\p{L}\\w])`, 'gu');
  return text.replace(title, (found) => (names.has(found) ? referenceTo(names.get(found)!) : found));
}

/** What the author types between the pieces: numbers, signs, titles of fields and names of functions, or else a text. */
export function tokensOfTyping(
  typed: string,
  functions: readonly string[],
  fields: readonly FormulaFieldOption[] = [],
): FormulaToken[] {
  const text = typed.trim();
  const known = (name: string) => functions.includes(name.toUpperCase());
  // Of two fields with one title the first is meant; the other one can be chosen from the list.
  const names = new Map(fields.toReversed().map((field) => [fieldToken(field).label, field.depName]));
  if (known(text)) return tokenizeFormula(`$fn.${text.toUpperCase()}(`);
  const written = withReferences(text, names)
    .replace(/[×÷≥≤≠]/g, (sign) => TYPED_SIGNS[sign]!)
    .replace(/(?<![=!<>])=(?!=)/g, '===')
    .replace(/([a-z]\w*)\(/gi, (call, name) => (known(name) ? `$fn.${name.toUpperCase()}(` : call));
  const read = tokenizeFormula(written, Object.fromEntries([...names].map(([label, name]) => [name, label])));
  if (read.map(({ value }) => value).join('') === written.replace(/\s+/g, '')) return read;
  const plain = text.replace(/^'([^']*)'$/, '$1');
  // A quote inside would end the text early, so it is written by its number.
  const value = `'${plain.replaceAll('\\', '\\\\').replaceAll("'", '\\u0027')}'`;
  return [{ type: 'literal', label: `'${plain}'`, value }];
}

const TYPED_SIGNS: Record<string, string> = { '×': '*', '÷': '/', '≥': '>=', '≤': '<=', '≠': '!==' };
