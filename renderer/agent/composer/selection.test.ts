import { expect, test } from 'vitest';
import { formatTreeData } from '../../shell/ui/data/dataNodes';
import type { Message, MessageMetadata } from '../core/types';
import { getDatasheetsFromMetadata, getLastUserDatasheets } from './dataSelection';
import {
  enrichKnowledgeBaseMetadata,
  filterAvailableKnowledgeBaseSelection,
  getKnowledgeBasesFromMetadata,
  getLastUserKnowledgeBases,
} from './knowledgeSelection';
import { getDefaultModelId } from './models';
import { enrichSelectionMetadata, getLastUserWorkModes, SKILL_KEYS } from './workModes';

const user = (metadata?: MessageMetadata): Message => ({ id: 'u', role: 'user', content: '', metadata });
const assistant: Message = { id: 'a', role: 'assistant', content: '' };

test('the data of a conversation are those of the last message that recorded a choice, also an empty one', () => {
  const resources = [
    { type: 'datasheet' as const, id: 12 },
    { type: 'datasheet' as const, id: '12', name: '又一次' },
    { type: 'form' as const, id: 12, name: '报销单' },
    { type: 'view', id: 3 } as never,
  ];
  const chosen = getLastUserDatasheets([user({ resources }), user({}), assistant], new Map([['12', '销售明细']]));
  expect(chosen.nodes.map(({ title, type }) => [title, type])).toEqual([
    ['销售明细', 'datasheet'],
    ['报销单', 'form'],
  ]);
  expect(getLastUserDatasheets([user({ resources }), user({ resource_refs: [] })]).keys).toEqual([]);
  // The server's own form wins over the one of this device.
  expect(getDatasheetsFromMetadata({ resource_refs: [], resources }).keys).toEqual([]);
});

test('folders and sheets stand in the order that the user gave them', () => {
  const root = {
    id: 1,
    name: '数据中心',
    subs: [
      { id: 11, name: '销售', subs: [] },
      { id: 12, name: '库存', subs: [] },
    ],
    datasheets: [{ id: 11, name: '同号的表' }],
    subs_sort: ['sub_12', '11', 'sub_11'],
  };
  const [folder] = formatTreeData([root]);
  expect(folder?.children?.map(({ title }) => title)).toEqual(['库存', '同号的表', '销售']);
  expect(formatTreeData(undefined)).toEqual([]);
});

test('ids and entries of knowledge bases complete each other', () => {
  const metadata = { knowledge_bases: [{ id: 1 }, { id: 1, name: 'B' }], knowledge_base_ids: [1, 2] };
  const names = new Map([['1', '制度']]);
  expect(enrichKnowledgeBaseMetadata(metadata, names)).toMatchObject({
    knowledge_base_ids: ['1', '2'],
    knowledge_bases: [
      { id: '1', name: 'B' },
      { id: '2', name: '2' },
    ],
  });
  expect(getKnowledgeBasesFromMetadata(metadata, names).nodes.map(({ title }) => title)).toEqual(['制度', '2']);
});

test('an opened conversation has its last knowledge bases, as far as they can still be used', () => {
  const restored = getLastUserKnowledgeBases([user({ knowledge_base_ids: [1, 2] }), user({}), assistant]);
  const usable = filterAvailableKnowledgeBaseSelection(restored, [{ id: 2, name: '新名称' }]);
  expect(usable).toEqual({ ids: ['2'], nodes: [{ id: '2', key: '2', title: '新名称', type: 'knowledge_base' }] });
});

test('skills get their names with one question', () => {
  const asked: string[][] = [];
  const resolve = (ids: string[]) => {
    asked.push(ids);
    return new Map([['a', { id: 'a', display_name: '周报' }]]);
  };
  expect(enrichSelectionMetadata({ skill_ids: ['a', ' a ', 'b'] }, SKILL_KEYS, resolve)).toEqual({
    skill_ids: ['a', 'b'],
    skills: [
      { id: 'a', display_name: '周报' },
      { id: 'b', name: '' },
    ],
  });
  expect(asked).toEqual([['a', 'b']]);
  const kept = { skills: [{ id: 7, name: 'weekly' }], connector_ids: [8] };
  expect(getLastUserWorkModes([user(kept), assistant])).toEqual(['a:7', 'c:8']);
});

const provider = (...children: object[]) => ({ title: '', children: children as never[] });

test.each([
  [[provider({ value: 1 }), provider({ value: 2, isDefault: true })], 2, 2],
  [[provider({ value: 1 }, { isDefault: true })], 1, null],
  [[provider(), provider({ value: 3 })], 3, null],
  [[], null, null],
])('the model that %j begins with', (tree, chat, panel) => {
  expect([getDefaultModelId(tree), getDefaultModelId(tree, 'panel')]).toEqual([chat, panel]);
});
