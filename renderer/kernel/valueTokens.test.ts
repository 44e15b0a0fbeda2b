// biome-ignore-all lint/suspicious/noTemplateCurlyInString: the tokens of message texts
import { expect, test } from 'vitest';
import { CHINESE_WORDS, unfilledIn, withMachineTokens, withWordTokens } from './valueTokens';

const ENGLISH = { dates: { 1: 'Today', 21: 'Start of last month' }, data: 'data' };

// Each row must survive both directions. In the last one nothing changes: a date in another
// format, a code without a word and a column with a brace have no worded form.
test.each([
  [CHINESE_WORDS, '${今日} 的销售：${数据.客户}', '${date[1,%Y-%m-%d]} 的销售：${column[客户]}'],
  [CHINESE_WORDS, '${上月初}${上月初}', '${date[21,%Y-%m-%d]}${date[21,%Y-%m-%d]}'],
  [CHINESE_WORDS, '${数据.金额[元]}', '${column[金额[元]]}'],
  [CHINESE_WORDS, '没有值 $今日 {今日} ${某日} ${}', '没有值 $今日 {今日} ${某日} ${}'],
  [ENGLISH, '${data.Customer} since ${Start of last month}', '${column[Customer]} since ${date[21,%Y-%m-%d]}'],
  [
    CHINESE_WORDS,
    '${date[1,%d.%m.%Y]} ${date[999,%Y-%m-%d]} ${column[a}b]}',
    '${date[1,%d.%m.%Y]} ${date[999,%Y-%m-%d]} ${column[a}b]}',
  ],
])('in the words of %j "%s" for the server and back', (words, written, machine) => {
  expect(withMachineTokens(written, words)).toBe(machine);
  expect(withWordTokens(machine, words)).toBe(written);
});

// Known columns and machine dates are emptied first, and an unknown column is put back as a plain
// token; what still reads as a token is then collected. `${}` holds no name and is passed over.
test.each([
  ['${column[客户]}（${column[大区]}）${date[1,%Y-%m-%d]}', ['大区']],
  ['${今天} ${column[客户]}，共 ${} 元 {客户}', ['今天']],
  ['${date[1,%d.%m.]}', []],
])('of "%s" %j stays as it is written, where the data have customers alone', (text, names) =>
  expect(unfilledIn(text, ['客户'])).toEqual(names),
);

// One way only: going back with these words would give `${Today}`, not 今日.
test('a text that a colleague has written in Chinese is read in English too', () =>
  expect(withMachineTokens('${今日}: ${数据.客户}', ENGLISH)).toBe('${date[1,%Y-%m-%d]}: ${column[客户]}'));
