/*
 * Checks the parser from two sides: plain formulas go through `evaluateNumericFormula`, then
 * `parseExpression` gets rules of its own. Refused text must come back as undefined, never as an
 * exception.
 */
import { expect, test } from 'vitest';
import { evaluateNumericFormula, parseExpression } from './expression';

// Powers group from the right, so 2**3**2 is 2**9 = 512. The long run of brackets must end in the
// parser's own catch.
test.each<[string, number | undefined]>([
  ['(1+2)*3', 9],
  ['2**3**2', 512],
  ['2**-1', 0.5],
  ['(-2)**2', 4],
  ['-2**2', undefined],
  [' .5 + 5. ', 5.5],
  ['8/4/2 - 1 - 1', -1],
  ['1 - -2', 3],
  ['1+-2', -1],
  ['--1', undefined],
  ['1++1', undefined],
  ['010', undefined],
  ['0.5', 0.5],
  ['1/0', Number.POSITIVE_INFINITY],
  ['0/0', undefined],
  ['2*x', undefined],
  ['alert(1)', undefined],
  ['1 2', undefined],
  ['()', undefined],
  ['(1', undefined],
  ['1)', undefined],
  ['1+', undefined],
  ['', undefined],
  ['('.repeat(200_000), undefined],
])('plain arithmetic %#: %.20s', (formula, value) => {
  expect(evaluateNumericFormula(formula)).toBe(value);
});

test('names, functions and comparisons are there only when the rules say so', () => {
  const rules = {
    comparisons: true,
    functions: { abs: Math.abs },
    isName: (name: string) => ['本期', 'a b'].includes(name),
  };
  const expression = parseExpression('abs(本期 - `a b`) * (本期 < 3 == 1)', rules);
  expect(expression?.names).toEqual(['本期', 'a b']);
  // abs(2 - 7) is 5; 2 < 3 counts as 1, which equals 1, so the product is 5 * 1.
  expect(expression?.evaluate((name) => (name === '本期' ? 2 : 7))).toBe(5);
  for (const text of ['同期', 'abs 1', 'constructor(1)', '本期.x', '本期 2', '1; 2'])
    expect(parseExpression(text, rules)).toBeUndefined();
  expect(parseExpression('1 < 2', {})).toBeUndefined();
  // Without `power` no rule takes the `**`, so it is left over before the end.
  expect(parseExpression('2 ** 2', rules)).toBeUndefined();
});
