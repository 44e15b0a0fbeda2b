/*
 * Checks, without any page, how stored dataset records become a choice and how a choice becomes
 * records again. The cases follow that round trip: `normalizeSource` reads the origin,
 * `splitKnown` parts what can be picked from the rest, `nextChoice` applies the ticked keys, and
 * `toPicked` writes the result.
 */
import { expect, test } from 'vitest';
import type { DataNode } from './dataNodes';
import { type KnownData, nextChoice, normalizeSource, splitKnown, toPicked } from './picked';

// An empty `source` falls through to `source_type`. Type 5 names no source, so `public` decides,
// and without `public` the answer is empty.
test.each<[Parameters<typeof normalizeSource>[0], string]>([
  ['publicsheet', 'table'],
  [{ source: '', source_type: 'my_data' }, 'datasheet'],
  [{ type: 5, public: true }, 'table'],
  [{ type: 5, public: false }, 'datasheet'],
  [{ type: 5 }, ''],
])('%j comes from "%s"', (record, source) => expect(normalizeSource(record)).toBe(source));

const entry = (id: number, source: string, name: string, oname?: string): KnownData => ({
  id,
  type: 5,
  source,
  name,
  oname,
});
const all = ['table', 'datasheet', 'form'] as const;

test('datasets that were there keep their names, and new ones get one that nobody has', () => {
  const select = [entry(701, 'form', '报销单'), entry(101, 'table', 'ab12', '销售订单')];
  const { chosen } = splitKnown(select, all);
  // Only the new sheet is listed. `form:701` and `datasheet:101` have no node here and must come
  // from `known`.
  const nodes = new Map<string, DataNode>([
    ['datasheet:701', { key: 'datasheet:701', id: 701, title: '同号的表', type: 'datasheet' }],
  ]);
  const known = new Map(chosen.map((one) => [one.key, one]));
  // Sheet 701 and form 701 share an id but not a key. The new sheet takes its source from the last
  // argument, `table`, although its node says `datasheet`.
  const next = nextChoice(['datasheet:701', 'form:701', 'datasheet:101'], nodes, known, 'table');
  const common = { type: 5, fields: [], params: [] };
  // Sorted by source, so the form moves from second to last place, while the two sheets keep the
  // order of their keys.
  expect(toPicked(next, () => 'xy34')).toEqual([
    { ...common, id: 701, source: 'table', name: 'xy34', oname: '同号的表' },
    { ...common, id: 101, source: 'table', name: 'ab12', oname: '销售订单' },
    { ...common, id: 701, source: 'form', name: '报销单' },
  ]);
  // Without a name generator the title becomes the name, and even `ab12` gives way to it.
  expect(toPicked(next).map(({ name, oname }) => [name, oname])).toEqual([
    ['同号的表', undefined],
    ['销售订单', undefined],
    ['报销单', undefined],
  ]);
});

test('what the picker does not offer comes back as it was', () => {
  const sheet = { ...entry(101, 'table', 'ab12'), fields: ['大区'] };
  const { chosen, others } = splitKnown([sheet, entry(701, 'form', '报销单')], ['form']);
  expect(chosen.map(({ key }) => key)).toEqual(['form:701']);
  expect(others).toEqual([sheet]);

  // Typed rows have no id and are of type 1; either is enough to put them among the others.
  const typed = { name: '目标', type: 1, response_data: [{ 大区: '华东' }] };
  expect(splitKnown([typed, sheet], all)).toMatchObject({ chosen: [{ id: 101 }], others: [typed] });

  // A different source doesn't make a different sheet: both records have the key `datasheet:101`,
  // so the first is chosen and the second is handed back.
  const again = entry(101, 'datasheet', 'cd34', '销售订单');
  expect(splitKnown([sheet, again], all)).toMatchObject({ chosen: [{ name: 'ab12' }], others: [again] });
});
