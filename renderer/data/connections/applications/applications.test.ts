/*
 * Checks the pure helpers behind the contacts dialog and the details panel, without rendering
 * anything. Trees are flattened to one line of text so that a case can state type, title and
 * nesting at once.
 */
import { expect, test } from 'vitest';
import type { ExternalConnection } from '../../../services/externalConnection';
import { type ContactNode, contactsTree, countContacts } from './contacts';
import { getDetailFieldValue } from './details';

/**
 * Writes a node as `type:title`, with its children in brackets. A department without members still
 * gives `B()`, since its `children` is an empty array and not absent.
 */
const text = ({ title, contactType, children }: ContactNode): string =>
  `${contactType}:${title}${children ? `(${children.map(text).join()})` : ''}`;

// In the second case the nameless department has no node of its own, yet it counts: two
// departments, though just `B` is shown.
test.each([
  [
    'a named root',
    { name: '公司', departments: [{ name: 'A', users: [{ id: 1, name: '甲' }] }], users: [{ id: 2 }] },
    'root:公司(department:A(user:甲),user:2)',
    [1, 2],
  ],
  [
    'no names',
    {
      departments: [
        { users: [{}], departments: null },
        { name: 'B', users: null },
      ],
      users: [{ title: '乙' }],
    },
    'user:-,department:B(),user:乙',
    [2, 2],
  ],
  ['nothing', undefined, '', [0, 0]],
])('contacts with %s', (_name, answer, tree, counts) => {
  expect(contactsTree(answer).map(text).join()).toBe(tree);
  expect(Object.values(countContacts(answer))).toEqual(counts);
});

// Both departments share a name and lack an id, so their places 0 and 1 must tell them apart.
test('departments without ids still have keys of their own', () => {
  const keys = contactsTree({ departments: [{ name: 'A' }, { name: 'A' }] }).map(({ key }) => key);
  expect(new Set(keys).size).toBe(2);
});

test('details show secrets masked only, and every value as text', () => {
  const detail = {
    credentials: { token: 'secret' },
    masked_credentials: { token: '****' },
    config: { on: true, list: [1], none: null },
  } as unknown as ExternalConnection;
  // The translator returns its key, which is why `true` is expected as `yes`.
  const value = (key: string, path?: string[]) =>
    getDetailFieldValue(detail, 'config', { key, label: '', path }, (text) => text);
  expect(['on', 'list', 'none', 'gone'].map((key) => value(key))).toEqual(['yes', '[1]', '-', '-']);
  expect(value('token', ['credentials', 'token'])).toBe('****');
  expect(getDetailFieldValue(undefined, 'config', { key: 'on', label: '' }, String)).toBe('-');
});
