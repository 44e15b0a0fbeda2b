/*
 * Checks how catalogue names become shown groups, and how connections and ticked templates become
 * an import's request.
 */
import { expect, test } from 'vitest';
import { connectionsFor, importInfo, templateGroups } from './templates';

test('groups and templates are named in any form, and empty ones are left out', () => {
  const groups = templateGroups([
    { name: ['用友', '', 8], files: [{ a: '订单' }, '', 12], update_time: '2026-01-01' },
    { name: '空', files: [''] },
    { name: null, files: ['x'] },
  ]);
  // The empty part of the array name drops out before joining, and the number 12 becomes text. The
  // second group has no named file and the third no title, so both are gone.
  expect(groups.map(({ title, items }) => [title, items.map(({ name }) => name)])).toEqual([
    ['用友 8', ['订单', '12']],
  ]);
});

test('a group takes the connections of its software, and may go without one', () => {
  const connections = [
    { id: 1, name: 'A', soft_version: ' mysql ' },
    { id: 2, name: 'B', soft_version: 'K3' },
    { id: 3, name: '', soft_version: 'MySQL' },
  ];
  // Case and outer spaces don't count, so ` mysql ` matches; the third connection matches as well
  // but has no name to show.
  expect(connectionsFor('MySQL', connections)).toEqual([{ label: 'A', value: 1 }]);
  expect(connectionsFor(' ', connections)).toEqual([]);
  const groups = templateGroups([
    { name: 'MySQL', files: ['a', 'b'] },
    { name: 'K3', files: ['c'] },
  ]);
  const chosen = new Set([groups[0]!.items[1]!.id, groups[1]!.items[0]!.id]);
  expect(importInfo(groups, chosen, { [groups[1]!.id]: 2 })).toEqual([
    { datasource: '', soft: 'MySQL', templates: ['b'] },
    { datasource: 2, soft: 'K3', templates: ['c'] },
  ]);
});
