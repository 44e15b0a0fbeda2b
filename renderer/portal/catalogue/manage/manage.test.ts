/*
 * Checks, without a server, what would be deleted and what would be saved when the catalogue is
 * edited. One small tree goes through the choice of what to delete. Forms are turned into records
 * and back, so that opening and saving an entry is shown to lose nothing. The last two tests cover
 * updates of stored entries whose content is not among the published records.
 */
import { expect, test } from 'vitest';
import type { PortalEntry } from '../../../services/portal';
import { toDelete } from './deletion';
import type { PublishRecord } from './published';
import {
  type EntryForm,
  type EntryKind,
  entryOfForm,
  formOfEntry,
  kindOfEntry,
  NEW_ENTRY,
  storedParts,
} from './records';

const entry = (id: number) => ({ key: String(id), id, title: `e${id}`, type: 'entry' });
const folder = (id: number, children: object[]) => ({
  key: `sub_${id}`,
  id,
  title: `f${id}`,
  type: 'folder',
  children,
});
/**
 * Folder 7 holds an entry 7, so only the prefix "sub_" in the key tells them apart.
 */
const tree = [folder(0, [folder(7, [entry(7), folder(8, [entry(9)])]), entry(12)])] as never;

test('what lies in a ticked folder is not asked for again, and counts', () => {
  // Entry 9 goes with folder 7 and is not listed, yet it makes the count 3; the root and the
  // unknown key add nothing.
  expect(toDelete(tree, ['sub_0', '9', 'sub_7', '12', 'gone'])).toEqual({ folders: [7], entries: [12], count: 3 });
  expect(toDelete(tree, ['7', 'sub_8'])).toEqual({ folders: [8], entries: [7], count: 2 });
});

/**
 * Both have the id 12, so a lookup by id alone could pick the wrong one.
 */
const records: PublishRecord[] = [
  { key: 'report:12', id: 12, name: '月报', type: 20, entryType: 2 },
  { key: 'form:12', id: 12, name: '报销单', type: 1, entryType: 3 },
];

test.each<[EntryKind, Partial<EntryForm>, Partial<PortalEntry>]>([
  ['content', { pcContent: 'form:12' }, { type: 3, pc_src: 12, pc_name: '报销单', pc_show: true, mobile_show: true }],
  ['content', { pcContent: 'report:12', terminals: ['pc'] }, { type: 2, pc_name: '月报', mobile_show: false }],
  ['homepage', { pcContent: 'report:12' }, { type: 2, pc_show: true, mobile_show: false, is_homepage: true }],
  [
    'homepage',
    { source: 'link', pcLink: ' http://a.cn ', mobileLink: ' ' },
    { type: 4, pc_src: 'http://a.cn', mobile_src: undefined, pc_show: true, mobile_show: false },
  ],
])('%s %j', (kind, form, expected) => {
  const made = entryOfForm({ ...NEW_ENTRY, name: ' x ', ...form }, kind, records);
  expect(made).toMatchObject({ name: 'x', ...expected });
  // Whoever opens and saves it again changes nothing.
  const stored = { ...made, id: 1 };
  expect(entryOfForm(formOfEntry(stored), kindOfEntry(stored), records)).toEqual(made);
});

test('the page of an analysis goes with it, and stays with the same one', () => {
  const page = { name: 'ad_hoc_page_id', source: 'fixed', value: 'p2' } as const;
  const form = formOfEntry({ id: 1, name: 'x', type: 1, pc_src: 5, link_parameters: [page] });
  // "report:5" is not in the records; its id is then cut from the key and its type comes from the
  // form.
  const savedWith = (pcContent: string) => storedParts({ ...form, pcContent }, 'content', records).link_parameters;
  expect(savedWith('report:5')).toEqual([page]);
  expect(savedWith('report:12')).toEqual([]);
});

test('a home page can become a form, and its content need not be published any more', () => {
  const form = formOfEntry({ id: 1, name: 'x', is_homepage: true, type: 2, pc_src: 5, mobile_src: 6 });
  const saved = (change: Partial<EntryForm>) => storedParts({ ...form, ...change }, 'homepage', records);
  // The ids return as strings because they are cut from "report:5" and "report:6".
  expect(saved({}).page).toMatchObject({ type: 2, pc_src: '5', mobile_src: '6' });
  expect(saved({ pcContent: 'form:12', mobileContent: undefined }).page).toMatchObject({
    ...{ type: 3, pc_src: 12, mobile_src: null, mobile_show: false },
  });
});
