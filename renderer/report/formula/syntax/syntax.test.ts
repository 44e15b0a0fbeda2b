/*
 * Checks the formula reader through its public entry, mostly by writing the tree back as text with
 * a pair of brackets around each binary operation. Tables of formulas cover both dialects and the
 * reading with and without recovery. Two more tests check the places of references and the
 * behaviour on random and very deep input.
 */
import { expect, test } from 'vitest';
import { cellName } from '../../../kernel/cells/addresses';
import { type CellRef, type FormulaNode, LEGACY, parseFormulaText, REPORT } from './index';

/** A tree as text, every operator with its brackets. */
function write(node: FormulaNode | null): string {
  // Whole rows and columns have an infinite end that no cell name can show, so "B:C" ends in
  // "Infinity/2": row infinity, column 2.
  const name = ({ row, col }: CellRef) =>
    Number.isFinite(row) && Number.isFinite(col) ? cellName(row, col) : `${row}/${col}`;
  const sheet = (names: { sheetName?: string; lastSheetName?: string }) =>
    names.sheetName ? `${[names.sheetName, names.lastSheetName].filter(Boolean).join('..')}!` : '';
  switch (node?.kind) {
    case undefined:
      return 'none';
    case 'literal':
      // Keeps texts and numbers apart: the text ".5" is written with quotes, the number 0.5
      // without.
      return JSON.stringify(node.value);
    case 'reference':
      return [sheet(node), node.mark, name(node.ref), ...node.qualifiers].join('');
    case 'range':
      return `${sheet(node)}${name(node.first)}:${name(node.last)}`;
    case 'array':
      return `{${node.rows.map((row) => row.map(write).join()).join(';')}}`;
    case 'function':
      return `${node.name}(${node.args.map(write).join()})`;
    case 'binary':
      return `(${write(node.left)}${node.operator}${write(node.right)})`;
    case 'unary':
      // Signs get no brackets of their own: "(-2^2%)" stands for -2 raised to 2%, not for the
      // negative of a power.
      return node.operator === '%' ? `${write(node.argument)}%` : `${node.operator}${write(node.argument)}`;
    case 'name':
      return `name ${node.name}`;
    case 'error':
      return node.value;
    case 'invalid':
      return `<${node.message}>`;
    case 'empty':
      return '';
  }
}

test.each([
  ['=1-2-3*4', '((1-2)-(3*4))'],
  ['=2^3^2', '(2^(3^2))'],
  ['-2^2%', '(-2^2%)'],
  ['=1=2<>3', '((1=2)<>3)'],
  ['=1&2+3>="a""b"', '((1&(2+3))>="a\\"b")'],
  ['=A3&" total"&&B3', '((A3&" total")&&B3)'],
  ['=&a3+$B2-$C$4+D$5', '(((&A3+$B2)-C4)+D5)'],
  ['=SUM (A1:$b3, )', 'SUM(A1:B3,)'],
  ['=LOG10(A1)+STDEV.S(B:C)+$PAGE(A1)', '((LOG10(A1)+STDEV.S(B1:Infinity/2))+$PAGE(A1))'],
  ["='My ''Q'' Sheet'!B2+Sheet_2!$A$1+销售!A1", "((My 'Q' Sheet!B2+Sheet_2!A1)+销售!A1)"],
  ['=SUM(Jan:Mar!A1)', 'SUM(Jan..Mar!A1)'],
  ["='Q1 a':Mar!A1+'Jan:Mar'!A1:B2", '(Q1 a..Mar!A1+Jan..Mar!A1:B2)'],
  ['=A1[B1:!1]{C1="x]" && D1>=$E1}*2', '(A1[B1:!1]{C1="x]" && D1>=$E1}*2)'],
  ['=A1[2]:B3', 'A1:B3'],
  ['=F()+F(,)+F(1,,2)', '((F()+F(,))+F(1,,2))'],
  ['={1, -2.5E3;"a""b",TRUE}', '{1,-2500;"a\\"b",true}'],
  ['={1,,A1;.5,true}', '{1,,"A1";".5","true"}'],
  ['=1.5e3+.5', '(1500+0.5)'],
  ['=#REF!+foo', '(#REF!+name foo)'],
  ['=A1B+ABCDE1', '(name A1B+name ABCDE1)'],
])('%s', (text, expected) => {
  expect(write(parseFormulaText(text, REPORT))).toBe(expected);
});

test.each([
  ['', '0'],
  ['=', '0'],
  ['=1+', '(1+0)'],
  ['=1 2', '<Unexpected trailing token in formula.>'],
  ['=)', '<Unexpected token in formula.>'],
  ['=F(1 2', 'F(1,2)'],
  ['=(1+2', '(1+2)'],
  ['="open, text', '"open, text"'],
  ['=A1[2', '<Unclosed reference part in formula.>'],
  ['=A1{B1="}', '<Unclosed reference part in formula.>'],
])('%s has a fault, which whoever recovers reads as %s', (text, expected) => {
  // Each text is read twice: strictly it must have no tree at all, and with recovery the tree
  // given in the table.
  expect(write(parseFormulaText(text, REPORT))).toBe('none');
  expect(write(parseFormulaText(text, REPORT, true))).toBe(expected);
});

// What only one dialect knows shows here: "!=" and folded signs work, while exponents, "^" and
// sheets leave text over and so give no tree.
test.each([
  ['=1--2+-+3', '((1--2)+-3)'],
  ['=1!=2=3', '((1!=2)=3)'],
  [String.raw`='it\'s'+"b"`, `("it's"+"b")`],
  [String.raw`="a\nb\\n"`, String.raw`"a\nb\\n"`],
  ['=SUM(A1:b2)', 'SUM(A1:B2)'],
  ['=1e5', 'none'],
  ['=2^3', 'none'],
  ['=Sales!A1', 'none'],
])('older tables read %s', (text, expected) => {
  expect(write(parseFormulaText(text, LEGACY))).toBe(expected);
});

test('each reference knows where it stands', () => {
  const text = '=SUM(A1:B3) + $C4[A1]';
  const found: string[] = [];
  const visit = (node: FormulaNode) => {
    // Places count from the start of the whole text, its "=" included, so they cut the reference
    // out directly. Qualifiers belong to the piece.
    if (node.kind === 'reference' || node.kind === 'range') found.push(text.slice(node.start, node.end));
    // Goes down only into the kinds of nodes that this formula has.
    if (node.kind === 'function') node.args.forEach(visit);
    if (node.kind === 'binary') [node.left, node.right].forEach(visit);
  };
  visit(parseFormulaText(text, REPORT)!);
  expect(found).toEqual(['A1:B3', '$C4[A1]']);
});

test('no text makes the reader fail, however odd or deep', () => {
  const pieces = [
    'A1',
    '$',
    '&',
    ':',
    '[',
    ']',
    '{',
    '}',
    '"',
    "'",
    '!',
    '(',
    ')',
    ',',
    ';',
    '+',
    '%',
    '1.2.3',
    'F(',
    '#',
    ' ',
    '销',
  ];
  // A fixed start makes every run check the same texts, so a failure can be repeated. The first
  // step gives 48271, and 48271 % 12 is 7 pieces. The products stay below 2^53 and are therefore
  // exact.
  let seed = 1;
  const next = (count: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % count;
  };
  for (let run = 0; run < 10_000; run++) {
    const text = `=${Array.from({ length: next(12) }, () => pieces[next(pieces.length)]).join('')}`;
    // The result doesn't matter here, only that nothing is thrown; with recovery there must always
    // be a node.
    parseFormulaText(text, REPORT);
    expect(parseFormulaText(text, REPORT, true)).not.toBeNull();
  }
  // Each piece runs into a limit: "(", "F(" and "1^" nest calls, "-" piles up signs, and "1+" adds
  // terms in the loop. Without the limits the stack could overflow, and parseFormulaText would
  // pass that error on.
  for (const piece of ['(', '-', '1+', 'F(', '1^']) {
    const deep = `=${piece.repeat(100_000)}1`;
    expect(write(parseFormulaText(deep, REPORT, true))).toBe('<Unexpected token in formula.>');
  }
});
