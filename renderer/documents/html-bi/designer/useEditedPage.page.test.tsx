/*
 * Mounts `useEditedPage` against a fake server that holds one report, and checks what the screen,
 * the server and the save state say once edits overlap. `save` plays the colleague: it changes the
 * stored report without the hook hearing of it, so the hook's next PATCH carries an old hash and
 * is refused. The test is one long story, in which each part starts from the documents, hashes and
 * history that the part before has left.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { expect, test } from 'vitest';
import type { HtmlBiReport } from '../../../services/htmlBi';
import { runSessionSteps } from '../../../shell/core/session';
import { storage } from '../../../shell/core/storage';
import { i18n } from '../../../shell/core/translations';
import { closePages, fakeServer, show } from '../../../shell/ui/testUi';
import { readDocument } from '../readDocument';
import type { HtmlBiReportDocument } from '../types';
import { type EditedPage, useEditedPage } from './useEditedPage';

test('steps keep what a colleague has saved to other components, and wait where both have changed the same', async () => {
  // The first letter is the id and the whole text the kind: `documentOf('a1', 'b')` has component
  // a of kind a1 and component b of kind b.
  const documentOf = (...components: string[]) =>
    readDocument({
      page: { body_html: '<p></p>' },
      components: Object.fromEntries(components.map((text) => [text[0], { kind: text }])),
    })!;
  const stored = { id: 4, name: '简报', type: 30, setting: documentOf('a', 'b'), content_hash: '1' };
  const save = (setting: HtmlBiReportDocument) =>
    Object.assign(stored, { setting, content_hash: String(Number(stored.content_hash) + 1) });
  // Called with the result of `save`, so the server already has the document even when the answer
  // is replaced by a failure.
  let answerOf = (saved: object): object => saved;
  fakeServer({
    'GET /api/yqt/report/4/': () => stored,
    'PATCH /api/yqt/report/4/': ({ body }) => {
      const { setting, expected_content_hash } = body as {
        setting: HtmlBiReportDocument;
        expected_content_hash: string;
      };
      if (expected_content_hash !== stored.content_hash)
        return Response.json({ code: 'content_conflict' }, { status: 409 });
      return answerOf(save(setting));
    },
  });
  let page!: EditedPage;
  function Designer() {
    const [report] = useState({ ...stored } as unknown as HtmlBiReport);
    page = useEditedPage(report);
    return `${page.state} ${useTranslation().i18n.language}`;
  }
  show(<Designer />);
  await expect.poll(() => page?.state).toBe('saved');
  const kinds = ({ components }: HtmlBiReportDocument) =>
    Object.values(components)
      .map(({ kind }) => kind)
      .join(' ');

  // The first PATCH sends hash 1 while the server is at 2. It is refused, b1 and c are joined in,
  // and it is written again; a2, made before that, takes them in as well.
  save(documentOf('a', 'b1', 'c'));
  await Promise.all([page.edit(documentOf('a1', 'b')), page.edit(documentOf('a2', 'b'))]);
  await expect
    .poll(() => [kinds(stored.setting), kinds(page.document), page.state])
    .toEqual(['a2 b1 c', 'a2 b1 c', 'saved']);
  // Gives a1 b1 c and not a1 b, since the join has amended the earlier steps of the history too.
  page.undo();
  await expect.poll(() => kinds(stored.setting)).toBe('a1 b1 c');

  save(documentOf('a3', 'b1', 'c'));
  page.redo();
  await expect.poll(() => page.state).toBe('conflict');
  expect([kinds(stored.setting), kinds(page.document)]).toEqual(['a3 b1 c', 'a2 b1 c']);

  // The step that still waits does so after another login, too.
  storage.setJSON('user', { id: 7 });
  await runSessionSteps('expiry');
  closePages();
  // The closed page was in conflict already, so the poll below has to see a new object before its
  // state counts.
  const before = page;
  show(<Designer />);
  await expect.poll(() => page !== before && page.state).toBe('conflict');
  expect([kinds(stored.setting), kinds(page.document)]).toEqual(['a3 b1 c', 'a2 b1 c']);

  // Once its author has let it go, another language doesn't bring it back.
  await page.load();
  await i18n.changeLanguage('en');
  await expect.poll(() => document.body.textContent).toContain('saved en');
  await page.edit(page.document);
  expect([kinds(page.document), page.state]).toEqual(['a3 b1 c', 'saved']);

  // A save whose answer was lost can be taken back, and one that is answered with nothing is saved.
  answerOf = () => Response.json({}, { status: 504 });
  expect(await page.edit(documentOf('a5'))).toBe(false);
  answerOf = () => new Response('');
  page.undo();
  await expect.poll(() => [kinds(stored.setting), page.state]).toEqual(['a3 b1 c', 'saved']);
  save(documentOf('a3', 'b1', 'c2'));
  expect(await page.edit(documentOf('a6', 'b1', 'c'))).toBe(true);
  await expect.poll(() => [kinds(stored.setting), kinds(page.document)]).toEqual(['a6 b1 c2', 'a6 b1 c2']);
  // The last save was answered with nothing, so the hook's hash is behind. Without this load, the
  // refusal below would look like a colleague's save and be tried a second time.
  await page.load();

  // A server that always refuses is not asked for ever.
  const calls = fakeServer({
    'GET /api/yqt/report/4/': () => stored,
    'PATCH /api/yqt/report/4/': () => Response.json({ code: 'content_conflict' }, { status: 409 }),
  });
  expect(await page.edit(documentOf('a4'))).toBe(false);
  // The GET brings the same hash that was sent, so nothing new can be joined and no second PATCH
  // follows.
  expect(calls.map(({ method }) => method)).toEqual(['PATCH', 'GET']);
});
