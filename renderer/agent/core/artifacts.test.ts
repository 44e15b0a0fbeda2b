/*
 * Pins down how artifacts and file links are gathered, merged and placed on messages. The two
 * helpers fill in the basic fields, so a case spells out only what its rule depends on. Several
 * expectations sit right on a boundary, such as equal dates or a distance of exactly fifteen
 * minutes, so a changed comparison shows up here.
 */
import { expect, test } from 'vitest';
import {
  attachHtmlBiArtifactsToMessages,
  findArtifactMessageIndex,
  findArtifactsByMessage,
  getHtmlBiArtifactsFromMessage,
  getLatestHtmlBiArtifact,
  mergeConversationHtmlBiArtifacts,
} from './artifacts';
import { mergeFileLinks } from './fileLinks';
import type { HtmlBiArtifact, Message } from './types';

const artifact = (id: string, more = {}) => ({ type: 'html_bi_artifact', artifact_id: id, ...more }) as HtmlBiArtifact;
const message = (id: string, more = {}): Message => ({ id, role: 'assistant', content: '', ...more });

test('a message shows each artifact once, the metadata’s copy first of all', () => {
  // The null part and the number 7 are no tool records; collecting has to pass over them without
  // throwing.
  const tools = [{ name: 'x', sub_tools: [{ artifacts: [artifact('a', { name: 'tool' }), artifact('b')] }, null] }, 7];
  const metadata = { html_bi_artifacts: [artifact('a', { name: 'metadata' }), { type: 'other', id: 'c' }] };
  const found = getHtmlBiArtifactsFromMessage(
    message('m', { tools, metadata, suppressed_html_bi_artifact_ids: ['b'] }),
  );
  expect(found).toMatchObject([{ id: 'a', artifact_id: 'a', name: 'metadata' }]);
});

test('of two copies the newer one’s fields win, and discarded ones leave on demand', () => {
  const old = artifact('a', { updated_at: '2026-01-01', name: 'old', kept: 1 });
  const equal = artifact('a', { updated_at: '2026-01-01', name: 'new' });
  const gone = artifact('b', { status: 'discarded' });
  // Equal dates favour the incoming copy, so its name wins, while `kept`, which only the stored
  // copy has, survives.
  expect(mergeConversationHtmlBiArtifacts([old, gone], [equal])).toMatchObject([{ name: 'new', kept: 1 }]);
  expect(mergeConversationHtmlBiArtifacts([equal], [{ ...old, updated_at: '2025-01-01' }])).toMatchObject([
    { name: 'new' },
  ]);
  expect(mergeConversationHtmlBiArtifacts([old, gone], null, { includeDiscarded: true })).toHaveLength(2);
});

test('an artifact belongs to its holder, else to the answer nearest in time, else to its creator', () => {
  const at = (minute: string) => ({ created_at: `2026-01-01T10:${minute}Z` });
  const messages = [
    message('1', at('00:00')),
    message('2', { ...at('10:00'), role: 'user' }),
    message('3', at('20:00')),
  ];
  const find = (more: object) => findArtifactMessageIndex(messages, artifact('a', more));
  // Messages 1 and 3 are both ten minutes away and the earlier one wins the tie; message 2 matches
  // exactly but is the user's.
  expect(find({ updated_at: '2026-01-01T10:10:00Z' })).toBe(0);
  expect(find({ updated_at: '2026-01-01T10:35:00Z' })).toBe(2);
  // One millisecond more than fifteen minutes from message 3 is too far.
  expect(find({ updated_at: '2026-01-01T10:35:00.001Z' })).toBe(-1);
  expect(find({ creation_message_id: 3 })).toBe(2);
  const attached = attachHtmlBiArtifactsToMessages(messages, [
    artifact('a', { creation_message_id: 3 }),
    artifact('z'),
  ]);
  expect(getLatestHtmlBiArtifact(attached[2])?.id).toBe('a');
  // The very same object, since a message that gains nothing isn't copied; `z` finds no message at
  // all.
  expect(attached[0]).toBe(messages[0]);
  const own = message('5', { html_bi_artifacts: [artifact('b', { status: 'draft' })] });
  const known = findArtifactsByMessage([...messages, own], [artifact('b', { status: 'discarded' })]);
  expect([...known]).toMatchObject([['5', [{ id: 'b', status: 'discarded' }]]]);
});

test('files are told apart by artifact, path and name, and the newer link stays', () => {
  const merged = mergeFileLinks(
    [{ filename: 'A.csv ' }, { relative_path: 'x', size: 1 }, {}],
    [{ filename: 'a.csv', size: 2 }, { download_url: 'x', size: 3 }, { storage: 'local_device', artifact_id: 'x' }, {}],
  );
  // Entry 0 is matched by its trimmed lower-case name, entry 1 by path, be it relative or
  // download; the empty links have no key, so both remain.
  expect(merged.map(({ size }) => size)).toEqual([2, 3, undefined, undefined, undefined]);
});
