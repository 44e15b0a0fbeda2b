import { parseExpression } from '../../../../kernel/expression';
import { roundTo } from '../../../../kernel/numbers';

const rules = {
  comparisons: true,
  functions: { abs: Math.abs, floor: Math.floor, ceil: Math.ceil, round: Math.round, sqrt: Math.sqrt },
  isName: (name: string) => name === '本期' || name === '同期',
};

/** What an author's comparison gives for the values of this period ("本期") and the one before ("同期"). */
export function expressionNumeric(formula: string, periods: { 本期: number; 同期: number }): number | '' {
  const value = parseExpression(formula, rules)?.evaluate((name) => periods[name as keyof typeof periods]);
  return typeof value === 'number' && !Number.isNaN(value) ? roundTo(value, 6) : '';
}
