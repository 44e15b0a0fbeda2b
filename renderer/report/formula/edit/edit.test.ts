/*
 * Checks the parts of formula editing that work on plain text, without a page: completion at the
 * caret, diagnosis with its suggested repairs, the scanner, argument counts and the dataset
 * provider. Most tests are tables of formulas run through `complete` or `diagnoseFormula`, against
 * the real function library and one shared `metadataProvider`. No test changes that provider; the
 * one that replaces datasets makes its own. Small workbooks supply the sheets against which
 * references are judged.
 */
import { beforeAll, expect, test } from 'vitest';
import { parseCell } from '../../../kernel/cells/addresses';
import { setConfig } from '../../../widgets/base/config';
import { sheetOf, workbookOf } from '../../grid/fixtures';
import { getFormulaMetadata } from '../catalogue';
import { LMFORMULAJS } from '../library';
import { applyFormulaCompletion, getFormulaCompletions, getFormulaCursorContext } from './completions';
import { DatasetMetadataProvider } from './datasets';
import { diagnoseFormula, hasValidArgumentCount, validateWorkbookReference } from './diagnose';
import { closeParentheses, maskStringContents, scanFormula } from './scanFormula';

// Messages are compared in Chinese. No test changes the language, so setting it once is enough.
beforeAll(() => setConfig({ language: 'zh' }));

/**
 * Datasets come in several shapes: named by `name` or `value`, with a second name, with listed
 * columns or only sample rows. In the samples the kind of a field follows from its value, so
 * `since` counts as a date. Entries with an empty name are never offered.
 */
const metadataProvider = new DatasetMetadataProvider([
  {
    name: 'Sales',
    oname: '销售订单',
    columns: [
      { name: 'amount', data_type: 2 },
      { name: 'region', data_type: '3' },
      { value: 'day', dataType: 'date' },
      { name: '' },
    ],
  },
  { value: 'stock', label: 'Stock', response_data: [{ 'say "hi"': 5, since: '2024-03-01', note: 'x' }] },
  { name: '' },
]);

/** The choices at the "|", and the text after the first of them. */
function complete(marked: string) {
  // The bar is the only one in the text, so its index is also the caret's place once it is
  // removed.
  const caret = marked.indexOf('|');
  const source = marked.replace('|', '');
  const context = getFormulaCursorContext(source, caret);
  const found = getFormulaCompletions({ context, source, functionRegistry: LMFORMULAJS, metadataProvider });
  // Only the first choice is applied. Without one an empty completion keeps the call valid, and
  // the caller then ignores the result.
  const { text, selection } = applyFormulaCompletion(source, found[0] ?? {});
  return {
    labels: found.map(({ label }) => label),
    after: `${text.slice(0, selection.start)}|${text.slice(selection.end)}`,
  };
}

// Each row gives the text with its caret, the labels on offer and the text after the first is
// taken. A dataset name brings the comma for the field that must follow, unless one is there
// already; a field name ends the string and stops. "订单" finds Sales by its other name, and quotes
// within a name are doubled. Inside a string, a quoted sheet name or an empty formula nothing is
// offered.
test.each<[string, string[], string]>([
  ['=sumi|', ['SUMIF', 'SUMIFS'], '=SUMIF(|)'],
  ['=A1+roundd|+2', ['ROUNDDOWN'], '=A1+ROUNDDOWN(|)+2'],
  ['=STDEV.|', ['STDEV.P', 'STDEV.S'], '=STDEV.P(|)'],
  ['=SU|(A1)', [], ''],
  ['="su|"', [], ''],
  ["='su|'!A1", [], ''],
  ['=|', [], ''],
  ['=GETFIELD(|)', ['Sales', 'stock'], '=GETFIELD("Sales",|)'],
  ['=GETFIELD("sto|")', ['stock'], '=GETFIELD("stock",|)'],
  ['=GETFIELD("sa| , "amount")', ['Sales'], '=GETFIELD("Sales"| , "amount")'],
  ['=SUM(GETFIELD(订单|', ['Sales'], '=SUM(GETFIELD("Sales",|'],
  ['=GETFIELD("销售订单",|)', ['amount', 'region', 'day'], '=GETFIELD("销售订单","amount"|)'],
  ['=IF(A1>0,SUM(GETFIELD("sales","o|")),1)', ['amount', 'region'], '=IF(A1>0,SUM(GETFIELD("sales","amount"|)),1)'],
  ['=GETFIELD("stock",say|)', ['say "hi"'], '=GETFIELD("stock","say ""hi"""|)'],
  ['=GETFIELD("nothing",|)', [], ''],
])('%s is completed', (text, labels, after) => {
  const completed = complete(text);
  expect(completed.labels).toEqual(labels);
  // Where nothing is offered there is no text to compare, so those rows leave it empty.
  if (labels.length > 0) expect(completed.after).toBe(after);
});

test('the caret knows the calls around it', () => {
  // The caret stands behind the 2. The comma in braces does not count, so SUM is the third
  // argument of IF, index 2. The bare parenthesis is no call and leaves the caret in the second
  // argument of SUM, index 1.
  const { parentFunctions } = getFormulaCursorContext('=IF(A1,{1,2},SUM(1,(2+', 21);
  expect(parentFunctions).toEqual([
    { name: 'IF', argumentIndex: 2 },
    { name: 'SUM', argumentIndex: 1 },
  ]);
});

/**
 * Sheet1 ends at C3, which is why D1 and A1:C4 do not exist below. The order of the sheets matters
 * too: "Other:Last" is a span, "Last:Other" is not.
 */
const { datas } = workbookOf(
  sheetOf('Sheet1', [['', '', ''], [], []]),
  sheetOf('Other', [['']]),
  sheetOf('Last', [['']]),
);
const diagnose = (text: string) =>
  diagnoseFormula(text, {
    functionRegistry: LMFORMULAJS,
    metadataProvider,
    // References without a sheet name are looked up in the first sheet.
    validateReference: (reference) => validateWorkbookReference(reference, datas[0]),
  });

/** A formula with its first fault, the part that it marks, and how to mend it; and one without. */
test.each<[wrong: string, right: string, message: string, part: string, fixes?: string[]]>([
  ['=1+"abc', '=1+"abc"', '文本缺少右引号。', '"abc'],
  ["='My sheet!A1", '=Other!A1', '工作表名称缺少右引号。', "'My sheet!A1"],
  ['=(1+2', '=(1+2)', '缺少右括号。', '(1+2'],
  ['=1)', '=(1)', '多余的右括号。', ')'],
  ['=', '=1', '公式等号后缺少表达式。', '='],
  ['=A1+ ', '=A1&"+"', '公式末尾存在不完整的运算符或参数。', '+'],
  ['=SUM(A1，B1）', '=SUM(A1,"，")', '“，”是全角符号，公式中请使用半角符号。', '，B1）', [',B1)']],
  ['=1 2', '=1*2', '公式无法识别。', '=1 2'],
  ['=SUMM(A1)', '=SUM(A1)', '函数“SUMM”不存在。', 'SUMM', ['SUM']],
  ['=OFFSET(A1,1,1)', '=INDEX(A1,1,1)', '函数“OFFSET”不存在。', 'OFFSET'],
  ['=SUM()', '=SUM(1,2,3)', '函数 SUM 至少需要 1 个参数。', 'SUM()'],
  ['=IF(1,2,3,4)', '=IF(1,2)', '函数 IF 最多接受 3 个参数。', 'IF(1,2,3,4)'],
  ['=COUNTIFS(A1,B1,C1)', '=COUNTIFS(A1,1,B1,2)', '函数 COUNTIFS 的参数必须成组出现。', 'COUNTIFS(A1,B1,C1)'],
  ['=GETFIELD("sale","amount")', '=GETFIELD("sales","amount")', '数据集“sale”不存在。', '"sale"'],
  [
    '=GETFIELD("sales","amout")',
    '=GETFIELD("sales",A1)',
    '数据集 Sales 中未找到字段“amout”。',
    '"amout"',
    ['"amount"'],
  ],
  [
    '=GETFIELD("Sales","amout,day")',
    '=GETFIELD("Sales","amount, day")',
    '数据集 Sales 中未找到字段“amout”。',
    '"amout,day"',
  ],
  ['=D1', '=$C$3', '引用“D1”不存在。', 'D1'],
  ['=SUM(A1:C4)', '=SUM(A1:C3)', '引用“A1:C4”不存在。', 'A1:C4'],
  ['=Nowhere!A1', "='other'!A1", '工作表“Nowhere”不存在。', 'Nowhere!A1'],
  ['=SUM(Last:Other!A1)', '=SUM(Other:Last!A1)', '工作表“Last:Other”不存在。', 'Last:Other!A1'],
  ['=#REF!*2', '=A1*2', '引用“#REF!”不存在。', '#REF!'],
  ['=A0', '=$PARAM(A0)', '引用“A0”不存在。', 'A0'],
  ['=Rate*2', '=TRUE', '引用“Rate”不存在。', 'Rate'],
  ['=SUM(A:B)', '=SUM(Other!A:B)', '本工作表的整列或整行引用按 0 计算。', 'A:B'],
  ['=1:2', '=COLUMNS(A:B)', '本工作表的整列或整行引用按 0 计算。', '1:2'],
  [
    '=SUMIF(A1,1,GETFIELD("Sales","region"))',
    '=SUMIF(A1,1,GETFIELD("Sales","amount"))',
    '参数 sum_range 需要数值字段，但“region”是文本字段。',
    '"region"',
  ],
  [
    '=SUMIFS(GETFIELD("stock","since"),A1,1)',
    '=SUMIFS(GETFIELD("stock","since")+0,A1,1)',
    '参数 sum_range 需要数值字段，但“since”是日期字段。',
    '"since"',
  ],
])('%s is told what is wrong, %s is not', (wrong, right, message, part, fixes = []) => {
  // A broken formula may have several faults; the table is about the one reported first.
  const [first] = diagnose(wrong);
  expect([first?.message, wrong.slice(first?.start, first?.end)]).toEqual([message, part]);
  // Only the best suggestion is compared. A row without fixes demands that there are none at all.
  expect(first!.suggestions.map(({ replacement }) => replacement).slice(0, 1)).toEqual(fixes);
  for (const { replaceRange } of first!.suggestions) {
    // A repair replaces exactly the part that is marked, no more and no less.
    expect(replaceRange).toEqual({ start: first!.start, end: first!.end });
  }
  // The right formula must bring no diagnosis of any kind, warnings included.
  expect(diagnose(right)).toEqual([]);
});

/**
 * A cell filled from a dataset field, which repeats downwards with the records.
 */
const field = (name: string, role: string) => ({ expandDown: true, binding: { source: 'pay', field: name, role } });
/**
 * A cell that repeats with the list but has no field of its own.
 */
const list = (text: string) => ({ expandDown: true, text });
/**
 * Row 2 of Pay is the list and row 3 its total, which moves down as records come in. "Total" in
 * column A is the word by which it can still be found.
 */
const payroll = workbookOf(
  sheetOf('Pay', [
    ['Department', 'Name', 'Pay', 'Share', ''],
    [field('dept', 'dimension'), field('name', 'dimension'), field('pay', 'measure'), list('=C2/2'), ''],
    ['Total', '', '=SUM(C2)'],
  ]),
  sheetOf('Sum up', [['', ''], ['']]),
).datas;

/** What else a formula may have meant, from a cell of the sheet with the list or of the other one. */
test.each<[text: string, name: string, fix: string | undefined]>([
  ['=Pay!C3*2', 'B1', '=SUMIF(Pay!A:A,"Total",Pay!C:C)*2'],
  ['=SUM(Pay!C2)', 'B1', '=SUM(SUMIF(Pay!A:A,"Total",Pay!C:C))'],
  ['=Pay!C1&SUM(Pay!C:C)', 'B1', undefined],
  ["='Sum up'!A2", 'E1', undefined],
  ['=C2/SUM(C2)', 'E2', '=C2/SUM(C2[A2])'],
  ['=RANK(C2,C2)', 'E2', '=RANK(C2,C2[A2])'],
  ['=MAX(C2,0)+SUM(C2[A2])', 'E2', undefined],
  ['=C2/SUM(C2)', 'E4', undefined],
  ['=SUM(C:C)', 'E1', '=SUM(C1:C3)'],
  ['=SUM(C:C)', 'C3', '=SUM(C1:C2)'],
])('%s in %s is better written %s', (text, name, fix) => {
  const { row, col } = parseCell(name)!;
  // Formulas that name Pay are read from the other sheet, the rest from Pay itself, where the list
  // row is their own.
  const sheet = text.includes('Pay!') ? payroll[1]! : payroll[0]!;
  // With a place given, the meaning is checked too. "=Pay!C3*2" points at the total, so it is to
  // be looked up by its label. In E2, "C2/SUM(C2)" would divide a row by itself, so the sum gets
  // "[A2]" for all rows. A whole column in C3 is cut to C1:C2, which leaves out the formula's own
  // cell.
  const [found] = diagnoseFormula(text, {
    functionRegistry: LMFORMULAJS,
    metadataProvider,
    place: { sheet, row, col },
  });
  const [mend] = found?.suggestions ?? [];
  expect(mend && applyFormulaCompletion(text, { insertText: mend.replacement, ...mend }).text).toBe(fix);
  // Without a fix the severity must be undefined as well, so a warning that offers no repair fails
  // the row.
  expect(found?.severity).toBe(fix && 'warning');
});

test('the scanner takes apart what is in strings, braces and parentheses', () => {
  const [call] = scanFormula('=IF(A1>0,"a,b" , {1,2})').calls;
  // Commas in strings and braces do not separate arguments, and the blank behind the string is
  // trimmed off.
  expect(call!.args.map(({ raw }) => raw)).toEqual(['A1>0', '"a,b"', '{1,2}']);
  // Blanks alone make no argument, but a comma makes two, even if both are empty.
  expect(['=F( )', '=F(,)'].map((text) => scanFormula(text).calls[0]!.args.length)).toEqual([0, 2]);
  expect(scanFormula('=(1+2')).toMatchObject({ calls: [], unclosedParen: 1 });
  // The string with its doubled quote is six characters long and becomes six blanks, so positions
  // behind it stay the same.
  expect(maskStringContents('="a""b"&A1')).toBe('=      &A1');
  // Both open parentheses are closed. The one inside an unfinished string is only text and gets no
  // partner.
  expect(['=SUM((1+2', '="(', '=1'].map(closeParentheses)).toEqual(['=SUM((1+2))', '="(', '=1']);
});

test.each<[string, number[]]>([
  ['SUMIF', [2, 3]],
  ['SUMIFS', [3, 5, 7]],
  ['COUNTIFS', [2, 4, 6]],
  ['VLOOKUP', [3, 4]],
  ['MONEYSTRING', [1]],
])('%s takes %s arguments', (name, counts) => {
  // Tries counts from 0 to 7. SUMIFS takes one range and then pairs, hence 3, 5 and 7; COUNTIFS
  // takes pairs alone, hence 2, 4 and 6.
  const valid = [0, 1, 2, 3, 4, 5, 6, 7].filter((count) => hasValidArgumentCount(getFormulaMetadata(name), count));
  expect(valid).toEqual(counts);
});

test('datasets are handed out as copies, and listeners hear of new ones', () => {
  const provider = new DatasetMetadataProvider([{ name: 'a', columns: [{ name: 'x' }] }]);
  // Finds "a" although asked for "A", then changes the copy it was given. The provider's own field
  // must keep its name.
  provider.resolveDataset('A')!.fields[0]!.name = 'changed';
  expect(provider.getDatasets()[0]!.fields[0]!.name).toBe('x');
  const heard: unknown[] = [];
  const stop = provider.subscribe((datasets) => heard.push(datasets.length));
  provider.setDatasets([{ name: 'b' }, { name: 'c' }]);
  stop();
  // By now nobody listens, so the list of what was heard stays at one entry. Setting `undefined`
  // empties the provider.
  provider.setDatasets(undefined);
  expect([heard, provider.getDatasets(), provider.resolveDataset('')]).toEqual([[2], [], undefined]);
});
