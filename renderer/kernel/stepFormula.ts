/** What the steps of a visual table share with the server that runs them: codes, and the syntax of formulas. */
import type zh from '../locales/zh/pages/visualTable.json';

/** In place of a field that holds a time: the present. */
export const VISUAL_CURRENT_TIME_FIELD = '__now__';

export const AGGREGATIONS = [
  { value: 'sum', label: '求和' },
  { value: 'count', label: '计数' },
  { value: 'dcount', label: '去重计数' },
  { value: 'avg', label: '平均值' },
  { value: 'min', label: '最小值' },
  { value: 'max', label: '最大值' },
] as const;
export type Aggregation = (typeof AGGREGATIONS)[number]['value'];

export const FORMULA_FUNCTIONS = [
  ...(['IF', 'AND', 'OR', 'NOT', 'IFNULL', 'ABS', 'ROUND', 'CEIL', 'FLOOR', 'MOD', 'CONCAT', 'LEFT'] as const),
  ...(['RIGHT', 'MID', 'LEN', 'UPPER', 'LOWER', 'TRIM', 'REPLACE', 'YEAR', 'MONTH', 'DAY', 'DATEDIFF'] as const),
  'TODAY',
] as const;
export type FormulaFunction = (typeof FORMULA_FUNCTIONS)[number];

const FIELD = /`([^`]*)`/g;
const QUOTED = /(["'])(?:\\.|(?!\1)[^\\\r\n])*\1/g;

/** The fields that a formula names, in their order. */
export const getFormulaFields = (expression: unknown): string[] =>
  [...String(expression ?? '').matchAll(FIELD)].map(([, name = '']) => name);

type FormulaCode = Extract<keyof typeof zh.problems, `formula_${string}`>;

export interface FormulaCheck {
  valid: boolean;
  message: string;
  /** For pages in another language: what the message says, and of which fields or functions. */
  code: FormulaCode;
  names?: string;
}

/** What is wrong with a formula at first sight; the server checks it in full. */
export function validateVisualFormulaExpression(expression: unknown, fieldKeys: Iterable<string> = []): FormulaCheck {
  const wrong = (code: FormulaCode, message: string, names = '') => ({
    ...{ valid: false, code, message: message + names },
    ...(names && { names }),
  });
  const text = String(expression ?? '').trim();
  if (!text) return wrong('formula_required', '请输入公式表达式');
  const named = getFormulaFields(text);
  if (text.split('`').length - 1 > 2 * named.length) return wrong('formula_marks', '字段标记不完整');
  const known = new Set(fieldKeys);
  const missing = named.filter((name) => !known.has(name));
  if (missing.length) return wrong('formula_fields', '字段不存在：', missing.join('、'));

  const plain = text.replace(FIELD, 'field').replace(QUOTED, 'value');
  let open = 0;
  for (const sign of plain) {
    if (sign === '(') open++;
    else if (sign === ')') open--;
    if (open < 0) break;
  }
  if (open !== 0) return wrong('formula_brackets', '括号不匹配');
  const names: readonly string[] = FORMULA_FUNCTIONS;
  const unknown = [...plain.matchAll(/\b([a-z_]\w*)\s*\(/gi)].find(([, name = '']) => !names.includes(name));
  if (unknown) return wrong('formula_function', '函数不受支持：', unknown[1]);
  if (/[-+*/%<>=!]$/.test(plain.trimEnd())) return wrong('formula_operator', '公式不能以运算符结尾');
  return { valid: true, code: 'formula_valid', message: '基础语法合法，应用时将由后端完整校验' };
}
