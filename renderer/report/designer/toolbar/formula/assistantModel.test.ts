/*
 * Pins down which formulas the form may edit and that reading and writing them loses nothing.
 * Accepted formulas go through parse, build and parse again; rejected ones must give undefined.
 */
import { expect, test } from 'vitest';
import {
  buildFunctionAssistantFormula,
  parseFunctionAssistantFormula,
  quoteFormulaString,
  unquoteFormulaString,
} from './assistantModel';

test.each([
  ['=SUMIFS(B3:B9,A3:A9,"华东")', ['B3:B9'], [['A3:A9', '"华东"']]],
  [
    ' = sumifs ( B3:B9 , A3:A9 , "a,)b""c" , C3:C9, ">="&D1 ) ',
    ['B3:B9'],
    [
      ['A3:A9', '"a,)b""c"'],
      ['C3:C9', '">="&D1'],
    ],
  ],
  ['=AVERAGEIFS(INDEX(A1:C9,0,2),A1:A9,)', ['INDEX(A1:C9,0,2)'], [['A1:A9', '']]],
  ['=COUNTIFS(A:A,1)', [], [['A:A', '1']]],
  ['=GETFIELD("订单","金额")', ['"订单"', '"金额"', ''], []],
  ['=GETFIELD("订单","金额",2)', ['"订单"', '"金额"', '2'], []],
])('%s is read, and written again', (formula, fixedArgs, groups) => {
  const model = parseFunctionAssistantFormula(formula)!;
  expect(model).toMatchObject({ fixedArgs, groups });
  const built = buildFunctionAssistantFormula(model);
  expect(parseFunctionAssistantFormula(built)).toEqual(model);
  // Capitals and spaces don't count, since building writes the name in capitals and trims the
  // arguments.
  expect(built.toUpperCase().replaceAll(' ', '')).toBe(formula.toUpperCase().replaceAll(' ', ''));
});

// Among these are a missing =, an unsupported name, text after the call, incomplete conditions, an
// open string, open parentheses and a name that objects inherit.
test.each([
  ...['SUMIFS(A1,B1,1)', '=SUM(A1)', '=SUMIFS(A1:A3,B1:B3,1)+1', '=SUMIFS(A1:A3,B1:B3,1)*SUMIFS(A1,B1,2)'],
  ...['=SUMIFS(A1:A3)', '=SUMIFS(A1:A3,B1:B3)', '=SUMIFS(A1:A3,B1:B3,"x)', '=SUMIFS(A1:A3,(B1:B3,1)', '=COUNTIFS()'],
  ...['=GETFIELD("a")', '=GETFIELD("a","b",1,2)', '=constructor(1,2)'],
])('%s is left to the text', (formula) => {
  expect(parseFunctionAssistantFormula(formula)).toBeUndefined();
});

test('a name with quotes survives the choice, and joined texts are no name', () => {
  expect(unquoteFormulaString(quoteFormulaString('他的"订单"'))).toBe('他的"订单"');
  expect(quoteFormulaString('')).toBe('');
  expect(unquoteFormulaString('"a"&"b"')).toBe('"a"&"b"');
});
