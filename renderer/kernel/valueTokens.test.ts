// biome-ignore-all lint/suspicious/noTemplateCurlyInString: the tokens of message texts
import { expect, test } from 'vitest';
import { convertValueTokens } from './valueTokens';

test.each([
  ['${今日} 的销售：${数据.客户}', '${date[1,%Y-%m-%d]} 的销售：${column[客户]}'],
  ['${上月初}${上月初}', '${date[21,%Y-%m-%d]}${date[21,%Y-%m-%d]}'],
  ['${数据.金额[元]}', '${column[金额[元]]}'],
  ['没有值 $今日 {今日} ${某日} ${}', '没有值 $今日 {今日} ${某日} ${}'],
  [
    '${date[1,%d.%m.%Y]} ${date[999,%Y-%m-%d]} ${column[a}b]}',
    '${date[1,%d.%m.%Y]} ${date[999,%Y-%m-%d]} ${column[a}b]}',
  ],
])('"%s" for the server and back', (words, machine) => {
  expect(convertValueTokens(words, 'machine')).toBe(machine);
  expect(convertValueTokens(machine, 'words')).toBe(words);
});
