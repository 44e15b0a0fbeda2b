import { type Expression, parseExpression } from '../../../kernel/expression';

/** From the name of a calculated field to its formula over other columns of the dataset. */
export type FormulaColumns = Readonly<Record<string, string>>;

/** The calculated columns among the columns of a dataset. */
export function getFormulaColumns(columns: readonly { name: string; formula?: string }[]): FormulaColumns {
  return Object.fromEntries(columns.flatMap(({ name, formula }) => (formula ? [[name, formula]] : [])));
}

/** A formula names columns as they are or, with other characters in the name, between backquotes. */
export const parseColumnFormula = (formula: string): Expression | undefined =>
  parseExpression(formula, { isName: () => true });

/**
 * Whether a calculated column is a share of others, or a mean, such as a margin. Its values don't add up, but its formula holds
 * for sums. Numbers tell: it stays the same when all of them double.
 */
export function isRatio(formula: string | undefined): boolean {
  const expression = formula ? parseColumnFormula(formula) : undefined;
  if (!expression?.names.length) return false;
  const compute = (factor: number) =>
    Number(expression.evaluate((name) => factor * Math.sqrt(expression.names.indexOf(name) + 2)));
  const value = compute(1);
  return Math.abs(compute(2) - value) <= 1e-9 * (1 + Math.abs(value));
}
