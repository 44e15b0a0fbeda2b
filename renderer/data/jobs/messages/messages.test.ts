// biome-ignore-all lint/suspicious/noTemplateCurlyInString: the tokens of message texts
import { expect, test } from 'vitest';
import type { PushTaskRecord } from '../../../contracts/jobs';
import { getLogBasePath } from './PushTaskList';
import { chosenPeople } from './receivers';
import { isAddress, messageForm, missingIn, newMessage, transformPushTaskFormToApi } from './record';

/**
 * What all channels share. The title and text hold tokens, which have to come through the form
 * unchanged.
 */
const common = {
  name: '日报',
  refresh_type: 3,
  refresh_interval: 0,
  refresh_cron: '0 9 * * 1',
  title: '${date[1,%Y-%m-%d]}',
  content: '${column[客户]}',
  data_sheet: 101,
  params: [{ name: '大区', value: '华东' }],
};
const receivers = { users: [{ id: 102, name: '王芳' }], departments: [{ id: 14, name: '销售中心' }] };

// One case for mail with all its address lists, and one for each of the three application channels
// with an app and receivers.
test.each<Omit<PushTaskRecord, 'id'>>([
  { ...common, type: 1, email_from: 6, email_to: ['a@b.example'], email_cc: [], email_bcc: [] },
  ...[3, 4, 5].map((type) => ({ ...common, type, app: 4, receivers })),
])('a message of channel $type that nobody has changed is saved as it was', (record) => {
  // The record goes into the form and back without an edit. The id is added for the form only, and
  // does not come back.
  const form = messageForm({ id: 1, ...record });
  expect(transformPushTaskFormToApi(form, record.type)).toEqual(record);
  // The translator returns its key, so a mistake would show up here by its key instead of an empty
  // list.
  expect(missingIn(form, record.type, (key) => key)).toEqual([]);
});

test('a new message lacks a name, a sender, a receiver and a text', () => {
  // Keeps the last part of a key: "pages/datapush:missing.name" becomes "name".
  const missing = (type: number) =>
    missingIn(newMessage(), type, (key) => key.split('.').at(-1)!).map(({ text }) => text);
  // No entry for the schedule, as a new message starts with a valid time. The order is that of the
  // checks in missingIn.
  expect(missing(1)).toEqual(['name', 'sender', 'recipient', 'text']);
  expect(missing(4)).toEqual(['name', 'application', 'receiver', 'text']);
});

// The space at the end is allowed because isAddress trims; two addresses in one text are not one
// address.
test.each([
  ['a@b.example', true],
  ['a.b+c@mail.b.example ', true],
  ['a@b', false],
  ['a b@c.example', false],
  ['a@b.example;c@d.example', false],
])('"%s" is an address: %s', (text, isOne) => expect(isAddress(text)).toBe(isOne));

test('one person in two departments is chosen once, and an empty department is nobody', () => {
  const person = (key: string) => ({ key, id: 7, title: '王芳', isUser: true, isLeaf: true });
  // The same id under two keys, as the tree holds a person once for each department.
  const tree = [
    { key: 'd1', id: 1, title: '总部', isUser: false, children: [person('1 7')] },
    { key: 'd2', id: 12, title: '空部门', isUser: false, children: [] },
    { key: 'd3', id: 3, title: '分部', isUser: false, children: [person('3 7')] },
    { key: 'old', id: 9, title: '无标记' },
  ];
  // d2 is ticked and has no children, but isUser is false, so it is no person. The node "old" says
  // nothing about itself and counts as one, since it holds no others.
  expect(chosenPeople(tree, ['1 7', 'd2', '3 7', 'old'])).toEqual([
    { id: 7, name: '王芳', nodeKeys: ['1 7', '3 7'] },
    { id: 9, name: '无标记', nodeKeys: ['old'] },
  ]);
});

// The first two paths decide by themselves, whatever the type. Elsewhere the type does: 4 leads to
// dingding, and none leads to wechat.
test.each([
  ['/dataspace/subscription/tasks', 4, '/dataspace/subscription/logs'],
  ['/apps/email/pushtask', 3, '/apps/email/pushlog'],
  ['/elsewhere', 4, '/dataCollaboration/dingding/pushlog'],
  ['/elsewhere', undefined, '/dataCollaboration/wechat/pushlog'],
])('the list at %s has its log at %s', (path, type, log) => expect(getLogBasePath(path, type)).toBe(log));
