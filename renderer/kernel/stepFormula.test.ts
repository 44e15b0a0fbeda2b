/*
 * Runs formulas through the first check, with 金额 as the only known field, and compares verdict and
 * message.
 */
import { expect, test } from 'vitest';
import { validateVisualFormulaExpression } from './stepFormula';

const VALID = '基础语法合法，应用时将由后端完整校验';

// The first failing check decides: the row with `x` also ends in an operator, but its missing
// fields are reported.
test.each([
  ['  ', '请输入公式表达式'],
  ['`金额` * 2', VALID],
  ['`金额', '字段标记不完整'],
  ['`x` + `金额` + `x` +', '字段不存在：x、x'],
  ["CONCAT(`金额`, ')`')", '字段标记不完整'],
  ["CONCAT(`金额`, ')')", VALID],
  ["CONCAT(`金额`, 'it\\'s (')", VALID],
  ['ABS(`金额`))', '括号不匹配'],
  ['(ABS(`金额`)', '括号不匹配'],
  [')(', '括号不匹配'],
  ['SQRT(`金额`) + EXP (1)', '函数不受支持：SQRT'],
  ['abs(`金额`)', '函数不受支持：abs'],
  ['`金额` +', '公式不能以运算符结尾'],
  ['`金额` >=  ', '公式不能以运算符结尾'],
])('%s: %s', (formula, message) => {
  expect(validateVisualFormulaExpression(formula, ['金额'])).toMatchObject({
    ...{ valid: message === VALID, message },
  });
});
