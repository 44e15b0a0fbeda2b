// biome-ignore-all lint/suspicious/noTemplateCurlyInString: the placeholders of SQL texts
import { expect, test } from 'vitest';

import { extractAndFormatParams, mergeSqlParams } from './sqlParams';

const summary = (sql: string) =>
  extractAndFormatParams(sql).map((param) => [param.name, param.value_type, param.default]);

// Only the first comma parts name from default, so `c` gets `1,2 ,3`, and the commas left in it
// make type 2. A placeholder without a name gives nothing.
test.each<[string, [string, number, string][]]>([
  ['where a = ${ 大区 , 华东 } or b = ${大区}', [['大区', 1, '华东']]],
  [
    '${a} ${b,} ${c, 1,2 ,3}',
    [
      ['a', 1, ''],
      ['b', 1, ''],
      ['c', 2, '1,2 ,3'],
    ],
  ],
  ['${ } ${,x} ${} ${{a}}', [['{a', 1, '']]],
  ['$a {b} ${open', []],
])('%s', (sql, params) => expect(summary(sql)).toEqual(params));

test('a known parameter keeps what the user set, and one that left the text is gone', () => {
  const known = [
    { key: '7', name: 'a', value_type: 2 as const, default: 'x', note: '大区' },
    { key: '8', name: 'gone', value_type: 1 as const, default: '', note: '' },
  ];
  // `a` keeps its default `x` and its list type, though the text now says 1. `b` takes its place 0
  // as key, since only 7 is in use.
  expect(mergeSqlParams('${b} ${a,1}', known)).toEqual([
    { key: '0', name: 'b', value_type: 1, default: '', note: '' },
    known[0],
  ]);
});

test('after the first parameter was removed, a new one gets a key of its own', () => {
  // Leaves `b` with key 1, which is also the place of `c` in the new text: `c` moves on to 2, and
  // `d` from there to 3.
  const known = extractAndFormatParams('${a} ${b}').slice(1);
  expect(mergeSqlParams('${b} ${c} ${d}', known).map(({ name, key }) => [name, key])).toEqual([
    ['b', '1'],
    ['c', '2'],
    ['d', '3'],
  ]);
});
