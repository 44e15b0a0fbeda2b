import { expect, test } from 'vitest';
import { randomFrom, sheetOf, workbookOf } from '../../grid/fixtures';
import { renderFormulaText } from '../index';
import { share } from '../lists';
import { errors, type Value } from '../values';
import { LMFORMULAJS } from './index';

const [sales] = workbookOf(
  sheetOf('Sales', [
    ['Region', 'Amount', 'Date', 'Qty', 'Name', 'Code'],
    ['East', 10, '2024-01-31', 3, 'apple', '007'],
    ['West', 20, '2024-02-29', '', 'Banana', '622202100000000018'],
    ['East', 30, '2024-03-15', 5, 'cherry', '622202100000000017'],
    ['North', '40', '2024-12-31', 0, 'date', 'abc'],
    ['east', 50.5, '2023-06-01', 2, 'egg', ''],
    ['West', -5, '2024-03-01', 1, 'fig', 'x1'],
  ]),
  sheetOf('Data', [
    ['k', 'v'],
    ['a', 1],
    ['b', 2],
    ['x', 3],
    ['x', 4],
  ]),
).datas;

/** Formulas and what they show in J10 of the sales. */
const everyday = `
  =SUM(B2:B7) => 145.5
  =SUM(B2:B7,1) => 146.5
  =AVERAGE(B2:B7) => 24.25
  =COUNT(A1:F7) => 17
  =COUNTA(A2:A7) => 6
  =COUNTBLANK(D2:D7) => 1
  =MAX(B2:B7) => 50.5
  =MIN(B2:B7) => -5
  =MAX(C2:C7) => 2024-12-31
  =MIN(C2:C7) => 2023-06-01
  =SUMIF(A2:A7,"East",B2:B7) => 90.5
  =SUMIFS(B2:B7,A2:A7,"East",B2:B7,">15") => 80.5
  =COUNTIF(A2:A7,"W*") => 2
  =COUNTIF(Data!A2:A5,"x") => 2
  =COUNTIFS(A2:A7,"East",D2:D7,">=3") => 2
  =AVERAGEIF(A2:A7,"West",B2:B7) => 7.5
  =AVERAGEIFS(B2:B7,A2:A7,"West") => 7.5
  =MAXIFS(B2:B7,A2:A7,"East") => 50.5
  =MINIFS(B2:B7,A2:A7,"East") => 10
  =SUMPRODUCT((A2:A7="East")*B2:B7) => 90.5
  =SUMPRODUCT(--(A2:A7="East"),B2:B7) => 90.5
  =SUMPRODUCT(B2:B7,D2:D7) => 276
  =SUMPRODUCT(1/COUNTIF(A2:A7,A2:A7)) => 3
  =SUMPRODUCT((MONTH(C2:C7)=3)*B2:B7) => 25
  =SUMPRODUCT(--ISNUMBER(SEARCH("a",E2:E7)),B2:B7) => 70
  =VLOOKUP("West",A2:D7,2,FALSE) => 20
  =VLOOKUP("N*",A2:D7,2,0) => 40
  =VLOOKUP("zzz",A2:D7,2,FALSE) => #N/A
  =IFERROR(VLOOKUP("zzz",A2:D7,2,FALSE),"-") => -
  =VLOOKUP(20,CHOOSE({2,1},A2:A7,B2:B7),2,0) => West
  =VLOOKUP("West",A2:D7,9,FALSE) => #REF!
  =HLOOKUP("Amount",A1:D7,3,FALSE) => 20
  =INDEX(A2:D7,2,3) => 2024-02-29
  =INDEX(A2:D2,3) => 2024-01-31
  =SUM(INDEX(A2:D7,0,2)) => 145.5
  =INDEX(B2:B7,MATCH("North",A2:A7,0)) => 40
  =MATCH(25,{10,20,30},1) => 2
  =MATCH(25,{30,20,10},-1) => 1
  =LOOKUP(1,0/(A2:A7="West"),B2:B7) => -5
  =LOOKUP(2,1/((A2:A7="East")*(D2:D7>2)),B2:B7) => 30
  =LOOKUP(25,{10,20,30},{"a","b","c"}) => b
  =XLOOKUP("North",A2:A7,B2:B7) => 40
  =XLOOKUP("zz",A2:A7,B2:B7,"none") => none
  =XLOOKUP(25,{10,20,30},{"a","b","c"},,1) => c
  =XLOOKUP("West",A2:A7,B2:B7,,0,-1) => -5
  =ROW() => 10
  =ROW(A5) => 5
  =COLUMN(C1) => 3
  =ROWS(A2:D7) => 6
  =COLUMNS(A2:D7) => 4
  =COLUMNS(A:C) => 3
  =SUM(A:A) => 0
  =SUM(Data!B:B) => 10
  =SUM(B7:B2) => 0
  =SUM(Data!B5:B2) => 10
  =SUM(Sheet9!A1,5) => #REF!
  =IFERROR(Sheet9!A1,0) => 0
  =1/3 => 0.333333
  =0.5 => 0.5
  =10/0 => 0
  =1.1*3 => 3.3
  =100/7 => 14.285714
  =2^3^2 => 512
  =-2^2 => 4
  =50% => 0.5
  =0.1+0.2=0.3 => TRUE
  =0.3-0.1-0.2 => 0
  ="a"&1/4&TRUE => a0.25TRUE
  =A2&"-"&F2 => East-007
  =F3&"" => 622202100000000018
  =F3 => 622202100000000018
  =D3*B3 => 0
  =D3+1 => 1
  =A2+1 => 1
  =A2*1 => #VALUE!
  =C2+1 => 2024-02-01
  =C3-C2 => 29
  =C2-31 => 2023-12-31
  =C2&"" => 2024-01-31
  =C2="2024/1/31" => TRUE
  =C2<C3 => TRUE
  ="abc"="ABC" => TRUE
  =1="1" => TRUE
  =D3="" => TRUE
  =D3=0 => TRUE
  =D3=FALSE => TRUE
  ="a"<"b" => TRUE
  =IF(B2>5,"yes","no") => yes
  =IF(B2>50,"yes") => FALSE
  =IF(D3="","leer",D3) => leer
  =XOR(TRUE,TRUE,TRUE) => TRUE
  =IFS(B2>50,"a",B2>5,"b") => b
  =SWITCH(A2,"West",1,"East",2,3) => 2
  =SWITCH("q","West",1,"East",2,3) => 3
  =CHOOSE(2,"a","b","c") => b
  =ISBLANK(D3) => TRUE
  =ISNUMBER(B2) => TRUE
  =ISERROR(NA()) => TRUE
  =ROUND(2.345,2) => 2.35
  =ROUND(-2.5,0) => -3
  =ROUND(1234,-2) => 1200
  =ROUNDUP(2.301,1) => 2.4
  =ROUNDDOWN(-2.39,1) => -2.3
  =INT(4.35*100) => 435
  =INT(-1.5) => -2
  =TRUNC(-1.5) => -1
  =FLOOR(4.3,0.1) => 4.3
  =CEILING(4.31,0.1) => 4.4
  =CEILING(-2.5,-2) => -4
  =CEILING(-2.5,2) => -2
  =FLOOR(-2.5,2) => -4
  =CEILING.MATH(-5.5,2) => -4
  =CEILING.MATH(-5.5,2,-1) => -6
  =FLOOR.MATH(-5.5,2) => -6
  =MROUND(10,3) => 9
  =MROUND(7.5,5) => 10
  =MOD(10,3) => 1
  =MOD(-3,2) => 1
  =MOD(5.3,0.1) => 0
  =SQRT(16) => 4
  =SQRT(-1) => #NUM!
  =LN(-1) => #NUM!
  =LOG(100) => 2
  =LOG(8,2) => 3
  =LCM(4,6) => 12
  =COMBIN(5,2) => 10
  =EVEN(1.5) => 2
  =SUMSQ(3,4) => 25
  =PRODUCT(B2:B3,2) => 400
  =MEDIAN({1,3,5,7,7}) => 5
  =MEDIAN(D2:D7) => 2
  =MODE(1,2,2,3) => 2
  =LARGE(B2:B7,2) => 40
  =SMALL(B2:B7,2) => 10
  =LARGE(C2:C7,1) => 2024-12-31
  =RANK(B3,B2:B7) => 4
  =RANK(B3,B2:B7,1) => 3
  =RANK(2,{1,2,2,3}) => 2
  =RANK.AVG(2,{1,2,2,3}) => 2.5
  =RANK(9,{1,2}) => #N/A
  =STDEV(2,4,4,4,5,5,7,9) => 2.13809
  =STDEV.P(2,4,4,4,5,5,7,9) => 2
  =VAR(2,4,4,4,5,5,7,9) => 4.571429
  =VAR.P(2,4,4,4,5,5,7,9) => 4
  =PERCENTILE({1,2,3,4},0.3) => 1.9
  =QUARTILE({1,2,4,7,8,9,10,12},1) => 3.5
  =PERCENTRANK({1,2,3,4,5},3) => 0.5
  =CORREL({3,2,4,5,6},{9,7,12,15,17}) => 0.997054
  =SLOPE({2,3,9,1,8,7,5},{6,5,11,7,5,4,4}) => 0.305556
  =FORECAST(30,{6,7,9,15,21},{20,28,31,38,40}) => 10.607253
  =NORMSDIST(1) => 0.841345
  =NORMSDIST(1.333333) => 0.908789
  =TDIST(1.959999998,60,2) => 0.054645
  =BINOMDIST(6,10,0.5,FALSE) => 0.205078
  =LEN("中文ab") => 4
  =LEFT("abc") => a
  =LEFT("abc",2) => ab
  =RIGHT("abc",2) => bc
  =RIGHT("abc",9) => abc
  =MID("abcdef",2,3) => bcd
  =MID("abc",0,1) => #VALUE!
  =PROPER("john SMITH-jones") => John Smith-Jones
  =TRIM("  a   b ") => a b
  =FIND("b","abcb") => 2
  =FIND("b","abcb",3) => 4
  =FIND("B","abc") => #VALUE!
  =SEARCH("B","abc") => 2
  =SEARCH("b?d","abcd") => 2
  =SUBSTITUTE("aaa","a","b",2) => aba
  =SUBSTITUTE("aaa","a","b") => bbb
  =SUBSTITUTE("a-b-c","-","") => abc
  =REPLACE("abcdef",2,3,"X") => aXef
  =REPT("ab",3) => ababab
  =CONCATENATE("a",1,TRUE) => a1TRUE
  =CONCAT(A2:A3,"x") => EastWestx
  =TEXTJOIN(",",TRUE,A2:A4,"") => East,West,East
  =TEXTJOIN(",",FALSE,"a","","b") => a,,b
  =VALUE("12%") => 0.12
  =VALUE("abc") => #VALUE!
  =VALUE("1,234.5") => 1234.5
  =NUMBERVALUE("1.234,5",",",".") => 1234.5
  =FIXED(1234.567,1) => 1,234.6
  =TEXT(C2,"yyyy-mm-dd") => 2024-01-31
  =TEXT(C2,"yyyy-MM-dd") => 2024-01-31
  =TEXT(C2,"yyyy年m月d日") => 2024年1月31日
  =TEXT(C2,"yyyymm") => 202401
  =TEXT(C2,"aaaa") => 星期三
  =TEXT(C2,"ddd, mmm d") => Wed, Jan 31
  =TEXT("2024-03-01 13:05:09","hh:mm:ss") => 13:05:09
  =TEXT("2024-03-01 13:05:09","h:mm AM/PM") => 1:05 PM
  =TEXT("2024-03-01 13:05:09","yyyy-MM-dd HH:mm") => 2024-03-01 13:05
  =TEXT(5,"000") => 005
  =TEXT(1.5,"0.###") => 1.5
  =TEXT(12.3,"¥0.00") => ¥12.30
  =TEXT(1234567.891,"#,##0.00") => 1,234,567.89
  =TEXT(0.256,"0.0%") => 25.6%
  =TEXT(-5,"0.00") => -5.00
  =TEXT(-5,"0;(0)") => (5)
  =TEXT(0,"0;-0;""零""") => 零
  =TEXT(20240301,"0000-00-00") => 2024-03-01
  =TEXT(20240301,"0-00-00") => 2024-03-01
  =TEXT(123456,"0!.0,万") => 12.3万
  =TEXT(1234567,"0.0,,""M""") => 1.2M
  =TEXT(123456,"0.00E+00") => 1.23E+05
  =TEXT("abc","@x") => abcx
  =TEXT(0.5,"#.##") => .5
  =TEXT(1234.5,"#,##0") => 1,235
  =TEXT(B2,"0.00元") => 10.00元
  =DATE(2024,2,30) => 2024-03-01
  =DATE(2024,14,1) => 2025-02-01
  =YEAR(C2) => 2024
  =MONTH(C2) => 1
  =HOUR("13:45:10") => 13
  =SECOND("13:45:10") => 10
  =HOUR("2024-03-01 13:45:10") => 13
  =WEEKDAY(C2) => 4
  =WEEKDAY(C2,2) => 3
  =WEEKNUM("2024-01-07") => 2
  =WEEKNUM("2024-01-07",2) => 1
  =ISOWEEKNUM("2024-12-30") => 1
  =EDATE(C2,1) => 2024-02-29
  =EDATE(C2,-2) => 2023-11-30
  =EOMONTH(C2,1) => 2024-02-29
  =DAYS("2024-03-01","2024-02-01") => 29
  =DAYS360("2024-01-31","2024-02-29") => 29
  =DATEDIF("2023-01-31","2024-03-01","M") => 13
  =DATEDIF("2023-01-31","2024-03-01","Y") => 1
  =DATEDIF("2023-01-31","2024-03-01","D") => 395
  =DATEDIF("2023-01-15","2024-03-20","YM") => 2
  =DATEDIF("2023-01-15","2024-03-20","MD") => 5
  =DATEDIF("2023-01-15","2024-03-20","YD") => 65
  =NETWORKDAYS("2024-03-01","2024-03-31") => 21
  =NETWORKDAYS("2024-03-01","2024-03-31","2024-03-04") => 20
  =WORKDAY("2024-03-01",5) => 2024-03-08
  =WORKDAY("2024-03-01",-1) => 2024-02-29
  =YEARFRAC("2024-01-01","2024-07-01") => 0.5
  =YEARFRAC("2024-01-01","2024-07-01",1) => 0.497268
  =YEARFRAC("2024-01-01","2024-07-01",3) => 0.49863
  =DATEVALUE("2024/3/1") => 2024-03-01
  =C2+TIME(13,45,10) => 2024-01-31 13:45:10
  =PMT(0.08/12,10,10000) => -1037.032089
  =NPV(0.1,-10000,3000,4200,6800) => 1188.443412
  =XIRR({-10000,2750,4250,3250,2750},{"2008-01-01","2008-03-01","2008-10-30","2009-02-15","2009-04-01"}) => 0.373363
  =XNPV(0.09,{-10000,2750,4250,3250,2750},{"2008-01-01","2008-03-01","2008-10-30","2009-02-15","2009-04-01"}) => 2086.647602
  =DEC2HEX(255) => FF
  =HEX2DEC("FF") => 255
  =CONVERT(1,"lbm","kg") => 0.453592
  =SUBTOTAL(9,B2:B7) => 145.5
  =SUBTOTAL(109,B2:B7) => 145.5
  =AGGREGATE(14,6,B2:B7/(A2:A7="East"),1) => 50.5
  =AGGREGATE(9,6,B2:B7/(A2:A7="East")) => 90.5
  =MAX(IF(A2:A7="East",B2:B7)) => 50.5
  =DSUM(A1:D7,"Amount",{"Region";"East"}) => 90.5
  =DGET(A1:D7,2,{"Region";"North"}) => 40
  =SUM(TRANSPOSE(B2:B7)) => 145.5
  =UNIQUE(A2:A7) => East,West,North
  =SORT({3;10;2}) => 2,3,10
  =MONEYSTRING(1234.56) => 壹仟贰佰叁拾肆元伍角陆分
  =NUMBERSTRING(1205,3) => 一二〇五
  =NUMBERSTRING(105,1) => 一百零五
  =DEGREES(ATAN2(-1,1)) => 135
  =N(INT(C2)=C2) => 1
  =COUNTIF(C2:C7,">="&INT(C2))=COUNTIF(C2:C7,">="&C2) => TRUE
  =("2024-01-31 18:30:00"-"2024-01-31 10:00:00")*24 => 8.5
  =SUM("5",TRUE) => 6
  =ERROR.TYPE(NA()) => 7
  =SUM(A2:A7) => 0
  =N(C2)>45000 => TRUE
`;

test('everyday formulas give what a spreadsheet gives', () => {
  const cases = everyday
    .trim()
    .split('\n')
    .map((line) => line.trim().split(' => '));
  const results = cases.map(([formula]) => [formula, String(renderFormulaText(sales!, formula!, { row: 9, col: 9 }))]);
  expect(results).toEqual(cases);
});

const call = (name: string, ...args: Value[]) => (LMFORMULAJS[name] as (...args: Value[]) => Value)(...args);

test.each<[amount: Value, written: Value]>([
  [1234.56, '壹仟贰佰叁拾肆元伍角陆分'],
  [1234.05, '壹仟贰佰叁拾肆元零伍分'],
  [1234.5, '壹仟贰佰叁拾肆元伍角整'],
  [200.1, '贰佰元壹角整'],
  [0.05, '伍分'],
  [0.1 + 0.2, '叁角整'],
  [0.005, '壹分'],
  [0.00499, '零元整'],
  [-0.004, '零元整'],
  [-3, '负叁元整'],
  [10, '壹拾元整'],
  [100010, '壹拾万零壹拾元整'],
  [1e8 + 1, '壹亿零壹元整'],
  ['20000300040005', '贰拾兆零叁亿零肆万零伍元整'],
  [1e16, errors.num],
  ['1e3', '壹仟元整'],
  ['9999999999999999.994', `玖仟玖佰玖拾玖兆玖仟玖佰玖拾玖亿玖仟玖佰玖拾玖万玖仟玖佰玖拾玖元玖角玖分`],
  ['9999999999999999.995', errors.num],
  ['12,345', errors.value],
  ['.5', errors.value],
  [true, errors.value],
  [null, '零元整'],
  ['  ', '零元整'],
])('the amount %s in words', (amount, written) => {
  expect(call('MONEYSTRING', amount)).toBe(written);
});

test.each<[number: Value, type: Value, written: string]>([
  [7, 1, '七'],
  [10, 2, '拾'],
  [11, 1, '一十一'],
  [105, 1, '一百零五'],
  [1205, 1, '一千二百零五'],
  [10010, 1, '一万零一十'],
  [100000, 1, '一十万'],
  ['1234', '2', '壹仟贰佰叁拾肆'],
  [10001, 1, '一万零一'],
  [1234.9, 1, '一千二百三十四'],
  [0, 2, '零'],
  [-5, 1, ''],
  [5, 4, ''],
  [1205, 3, '一二〇五'],
])('NUMBERSTRING(%s, %s)', (number, type, written) => {
  expect(call('NUMBERSTRING', number, type)).toBe(written);
});

const words = ['ABC', 'abc', 'abcd', 'a*', 5, '5', ' 5 ', true, null, '2024-03-01'];
test.each<[criterion: Value, matched: Value[]]>([
  ['abc', ['ABC', 'abc']],
  ['a*', ['ABC', 'abc', 'abcd', 'a*']],
  ['a??', ['ABC', 'abc']],
  ['~a', []],
  ['a~*', ['a*']],
  [5, [5, '5', ' 5 ']],
  ['5', [5, '5', ' 5 ']],
  [' 5', []],
  [true, [true]],
  ['TRUE', []],
  ['', []],
  ['<>abc', ['abcd', 'a*', 5, '5', ' 5 ', true, null, '2024-03-01']],
  ['=', [null]],
  ['<>', words.filter((value) => value !== null)],
  ['>=5', [5, '5', ' 5 ', '2024-03-01']], // a day is the number of its day
  ['>abc', ['abcd']],
  ['>2024/2/29', ['2024-03-01']],
  ['2024/3/1', ['2024-03-01']],
  [45_352, ['2024-03-01']],
])('the criterion %s', (criterion, matched) => {
  expect(call('COUNTIF', words, criterion)).toBe(matched.length);
  expect(words.filter((value) => call('COUNTIFS', [value], criterion) === 1)).toEqual(matched);
});

test('grouped columns give the same sums as a look at every row', () => {
  const random = randomFrom(5);
  const pool: Value[] = [
    1,
    '1',
    ' 1 ',
    'a',
    'A',
    'b*',
    true,
    false,
    null,
    '',
    2.5,
    '007',
    '622202100000000017',
    '2024-03-01',
    45_352,
  ];
  const column = (values: Value[]) => Array.from({ length: 500 }, () => values[random(values.length)]);
  const [amounts, first, second] = [column([1, 2, '3', 'x', null, true]), column(pool), column(pool)];
  const shared = [amounts, first, second].map((list) => share([...list]));
  for (const one of [...pool, 7, '622202100000000018', '2024/3/1', '>1']) {
    for (const other of pool) {
      const [sums, counts] = [shared, [amounts, first, second]].map(([values, ...ranges]) => [
        call('SUMIFS', values, ranges[0], one, ranges[1], other),
        call('COUNTIFS', ranges[0], one, ranges[1], other),
      ]);
      expect([one, other, sums]).toEqual([one, other, counts]);
    }
  }
});

test('patterns fit what they say, and no text takes long', () => {
  const random = randomFrom(9);
  const wordOf = (letters: string) => Array.from({ length: random(7) }, () => letters[random(letters.length)]).join('');
  for (let count = 0; count < 3000; count++) {
    const [text, pattern] = [wordOf('aAb𠮷'), `${wordOf('ab*?')}*`.slice(random(2))];
    const source = pattern.replaceAll('?', '.').replaceAll('*', '.*');
    expect([pattern, text, call('COUNTIF', [text], pattern)]).toEqual([
      pattern,
      text,
      Number(text !== '' && pattern !== '' && new RegExp(`^${source}$`, 'iu').test(text)),
    ]);
    const place = text.search(new RegExp(source, 'iu'));
    expect([pattern, text, call('SEARCH', pattern, text)]).toEqual([
      pattern,
      text,
      place < 0 ? errors.value : place + 1,
    ]);
  }
  expect(call('SEARCH', '*a*a*a*a*a*a*a*b', 'a'.repeat(30_000))).toBe(errors.value);
});

test.each([
  ['=SUM(A1:XFD1048576)', 145.5 + 11],
  ['=CUMIPMT(0.1,1000000000,100,1,1000000000,0)', '#NUM!'],
  ['=DEC2HEX(10,1000000)&DEC2HEX(10,4)', '#NUM!'],
  ['=LCM("1e999",2)', '#NUM!'],
  ['=GCD("1e999",2)', '#NUM!'],
  ['=BESSELI(2,"1e308")', '#NUM!'],
  ['=DEC2HEX(10,4)&BASE(5,2,8)', '000A00000101'],
  ['=ROWS(EXPAND(1,100000,100000))', '#NUM!'],
  ['=ROWS(EXPAND(1,3,2,0))', 3],
  ['=SUBSTITUTE(REPT("a",30000),"a",REPT("b",30000))', '#VALUE!'],
  ['=REPT("x",1000000000)', '#VALUE!'],
])('%s ends at once', (formula, shown) => {
  expect(renderFormulaText(sales!, formula, { row: 9, col: 9 })).toBe(shown);
});

test('a list of criteria gives a list of results', () => {
  const range = ['a', 'b', 'a'];
  expect(call('SUMIFS', [1, 2, 4], range, ['a', 'b', 'c'])).toEqual([5, 2, 0]);
  expect(call('SUMIFS', [1, 2, 4], range, ['a', 'b'], range, ['a', 'b'])).toEqual([
    [5, 0],
    [0, 2],
  ]);
});

test('no function changes the list that it is given, however long', () => {
  const list = share(Array.from({ length: 300_000 }, (_, place) => (place % 3 ? place : `text ${place}`)));
  const copy = [...list];
  for (const [name, compute] of Object.entries(LMFORMULAJS)) {
    if (typeof compute === 'function' && /^(?:MAX|MEDIAN|LCM|COUNT|AVERAGE|STDEV\.S|SUM)$/.test(name)) {
      expect([name, compute(list, 0) instanceof Error]).toEqual([name, false]);
    }
  }
  expect(list).toEqual(copy);
});
