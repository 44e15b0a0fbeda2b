/*
 * Checks the logic behind the knowledge pages without drawing them: document states, uploads,
 * reading around a change, pictures, the tree, segment queries and citations. Where timing
 * matters, the tests collect resolvers in arrays and release them by hand, which fixes the order
 * in which answers arrive. Only the test of the lost answer starts a sample server; the others
 * work on plain values and fake calls.
 */
import { expect, test, vi } from 'vitest';
import { reply } from '../../../sample-server/http';
import { createSampleServer } from '../../../sample-server/server';
import type { AssetAnalysis } from '../../services/agent/knowledge';
import { quietAgentApi } from '../../services/agent/quietApi';
import { updateServiceBaseUrl } from '../../shell/core/service';
import { storage } from '../../shell/core/storage';
import { fakeHost } from '../../shell/core/testPage';
import { AssetPages } from './documents/AssetPages';
import { getProcessingStatus, hasVision, isImageDocument, normalizeDoc } from './documents/documents';
import { freshReader } from './documents/freshReader';
import { readDocuments } from './documents/readDocuments';
import { sendDocument } from './documents/sendDocument';
import { UploadQueue } from './documents/UploadQueue';
import { citationLocation } from './search/citation';
import { segmentQuery } from './segments/segments';
import { removeNodes, toKnowledgeTree, topmost } from './tree/knowledgeTree';

// The job's state wins over the code: 4 alone means ready, yet with a failed job the document is
// failed. A running job with a stage that is not known counts as queued, and so does the code 99,
// which lies past the end of the status list. A job that succeeded leaves the decision to the
// code.
test.each([
  [{ processing_job_status: 'running', processing_stage: 'embedding' }, 4, 'embedding'],
  [{ processing_job_status: 'running', processing_stage: 'new' }, 4, 'queued'],
  [{ processing_job_status: 'failed' }, 4, 'failed'],
  [{}, 4, 'ready'],
  [{ processing_job_status: 'succeeded' }, 6, 'cancelled'],
  [{}, 99, 'queued'],
])('a document with %j and the code %d is %s', (document, code, expected) => {
  expect(getProcessingStatus(document, code)).toBe(expected);
});

test('a document row says what the server said', () => {
  // The status comes as text and is turned into a number before the lookup. The time is cut from
  // the text and never parsed, so 23:59 stays 23:59 in whatever time zone the test runs.
  const row = normalizeDoc({ id: 1, name: 'a.pdf', status: '4', created_at: '2026-05-01T23:59:10+08:00' });
  expect(row).toMatchObject({ name: 'a.pdf', status: 'ready', upload_time: '2026-05-01 23:59', progress: 100 });
  // A count that the server left out stays undefined and does not become 0.
  expect(row.char_count).toBeUndefined();
  expect([isImageDocument('a.PNG'), isImageDocument('a.pdf')]).toEqual([true, false]);
  const vision = { vision_enabled: true, vision_strategy: 'auto', vision_model: 1 };
  expect([hasVision(vision), hasVision({ ...vision, vision_strategy: 'off' }), hasVision(undefined)]).toEqual([
    true,
    false,
    false,
  ]);
});

/**
 * A timer fires after the promise callbacks that are already due, so one tick lets the queue clear
 * finished files and start the next ones.
 */
const tick = () => new Promise((resolve) => setTimeout(resolve));

test('fifty files go four at a time, each once, and a failed one waits for another try', async () => {
  const sent: string[] = [];
  // One resolver for each upload that is under way; its length is therefore the number of files
  // being sent at once.
  const open: (() => void)[] = [];
  let most = 0;
  const queue = new UploadQueue(async ({ name }) => {
    sent.push(name);
    await new Promise<void>((resolve) => open.push(resolve));
    // Only the first sending of f7 is refused, so that a second try can succeed.
    const isRefused = name === 'f7' && sent.filter((one) => one === name).length === 1;
    return isRefused ? { status: 'failed', reason: '上传失败：文件太大' } : undefined;
  });
  const files = Array.from({ length: 50 }, (_, number) => new File(['x'], `f${number}`, { lastModified: 1 }));
  // Each file is added twice. The second time its key is still in flight, so it makes neither a
  // row nor another upload.
  for (const file of [...files, ...files]) queue.add(file);
  expect(queue.getSnapshot()).toHaveLength(50);
  // Each round finishes what is open and lets up to four more start. Fifty files need 13 rounds,
  // twelve of four and one of two, so 20 are enough.
  for (let round = 0; round < 20; round += 1) {
    most = Math.max(most, open.length);
    for (const finish of open.splice(0)) finish();
    await tick();
  }
  expect([sent.length, most]).toEqual([50, 4]);
  expect(queue.getSnapshot()).toMatchObject([{ name: 'f7', status: 'failed', error_msg: '上传失败：文件太大' }]);
  // The failed file is no longer in flight, so it may be added again. It has the same key, so its
  // new row replaces the failed one and goes once the upload succeeds.
  queue.add(files[7]!);
  await tick();
  for (const finish of open.splice(0)) finish();
  await tick();
  expect(queue.getSnapshot()).toEqual([]);
});

test('a document whose answer was lost is the one that has come, and no older one of its name', async () => {
  const server = createSampleServer();
  fakeHost();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  updateServiceBaseUrl(await server.listen());
  storage.set('token', server.loginByName('demo'));
  const { id: base } = await quietAgentApi.createKnowledgeBase({ name: '制度', scope: 'user' } as never);
  const file = new File(['出差'], '制度.txt');
  const known = [await sendDocument(base, file, [])];
  // The dropped request leaves no new document behind. The only one of that name is already known,
  // so it is not taken for the upload and the failure is passed on.
  server.control.next(/upload/, { drop: true });
  await expect(sendDocument(base, file, known)).rejects.toThrow();
  // Here the server does make the document and only its answer is replaced by a 504. The document
  // is then found in the list by its name and by an id that is not among the known ones.
  server.control.next(/upload/, { edit: () => reply(504) });
  const { id, name } = await sendDocument(base, file, known);
  expect([name, id === known[0]!.id, (await readDocuments(base)).length]).toEqual(['制度.txt', false, 2]);
  await server.close();
});

/**
 * Fake calls for AssetPages. `reads` records each page that was asked for as document/page, and
 * `answer` sets what the next look at an analysis gives.
 */
function assetServer() {
  const release = vi.spyOn(URL, 'revokeObjectURL').mockImplementation(() => {});
  const reads: string[] = [];
  let job: AssetAnalysis = { job_status: 'succeeded', asset: { id: 'a1-1', status: 'ready', description: '泵' } };
  const answer = (next: AssetAnalysis) => {
    job = next;
  };
  const calls = {
    async getDocumentAssets(id: unknown, { page }: { page: number }) {
      reads.push(`${id}/${page}`);
      return { results: [{ id: `${id}-${page}`, mime_type: 'image/png', status: 'pending' }], count: 20 };
    },
    getDocumentAssetBlobUrl: async (id: unknown, asset: unknown) => `blob:${id}/${asset}`,
    analyzeDocumentAsset: async () => ({ job_status: 'running' }),
    getDocumentAssetAnalysis: async () => job,
  };
  return { calls, reads, release, answer };
}

test('what is known of a picture goes to its own page, whatever is on show by then', async () => {
  const { calls, reads, answer, release } = assetServer();
  const waits: (() => void)[] = [];
  // The second argument gives the promise that an analysis waits on, so the test decides when the
  // waiting is over.
  const pages = new AssetPages(calls, () => new Promise((resolve) => waits.push(resolve)));
  await pages.show('a1');
  const analysis = pages.analyse(pages.getSnapshot().records[0]!);
  expect(pages.getSnapshot().records[0]).toMatchObject({ status: 'processing' });
  await tick();
  await pages.show('a1', 2);
  // The analysis of a picture on page 1 goes on while page 2 is on show. Its result must leave
  // page 2 alone and be there when page 1 is shown again.
  waits.shift()?.();
  expect(await analysis).toBe(true);
  expect(pages.getSnapshot().records).toMatchObject([{ id: 'a1-2', status: 'pending' }]);
  await pages.show('a1', 1);
  expect(pages.getSnapshot().records).toMatchObject([{ description: '泵', previewUrl: 'blob:a1/a1-1' }]);
  // Going back to page 1 caused no third read: its records were kept, with the result of the
  // analysis in them.
  expect(reads).toEqual(['a1/1', 'a1/2']);

  answer({ job_status: 'failed' });
  const failed = pages.analyse(pages.getSnapshot().records[0]!);
  await tick();
  waits.shift()?.();
  expect(await failed).toBe(false);
  // After a failed analysis the page of the picture is read once more.
  expect(reads).toEqual(['a1/1', 'a1/2', 'a1/1']);
  pages.close();
  expect(release).toHaveBeenCalledTimes(2);
});

/**
 * Folder 1 and the base inside folder 2 have the same id. Their keys, sub_1 and 1, keep them
 * apart.
 */
const tree = toKnowledgeTree([
  {
    type: 'all',
    children: [
      { type: 'folder', id: 1, name: 'A', children: [{ type: 'folder', id: 2, name: 'B', children: [{ id: 1 }] }] },
      { id: 5, name: 'c' },
    ],
  },
]);

test('of a folder with all in it, only the folder is deleted, and what is left is known', async () => {
  // Base 1 and folder 2 lie within folder 1, which is chosen too, so they drop out and are not
  // deleted one by one.
  const chosen = topmost([tree], ['1', 'sub_2', 'sub_1', '5']);
  expect(chosen.map(({ key }) => key)).toEqual(['sub_1', '5']);
  const calls: string[] = [];
  const left = await removeNodes(chosen, {
    removeFolder: async (id) => calls.push(`folder ${id}`),
    removeBase: (id) => {
      calls.push(`base ${id}`);
      return Promise.reject(new Error('in use'));
    },
  });
  expect(calls).toEqual(['folder 1', 'base 5']);
  // The base that could not be removed is given back, while the folder that went is not.
  expect(left.map(({ title }) => title)).toEqual(['c']);
});

test('segments are asked for with what was chosen', () => {
  // The status becomes a boolean, the search is trimmed, and an empty document is left out of the
  // query.
  expect(segmentQuery(1, { status: 'disabled', search: ' 泵 ', document: '' })).toEqual({
    knowledge_base: 1,
    enabled: false,
    search: '泵',
  });
  expect(segmentQuery(1, { status: 'enabled', search: ' ' })).toEqual({ knowledge_base: 1, enabled: true });
});

test.each([
  [{ page_number: 3, slide_number: 2 }, 'citationPage 3'],
  [{ sheet_name: 'S' }, 'citationSheet S'],
  [{ heading_path: ['一', '二'] }, '一 / 二'],
  [undefined, ''],
])('a passage at %j stands at "%s"', (citation, text) => {
  // This translation gives the key and its first value, so the expected text shows which kind of
  // place was chosen.
  expect(citationLocation(citation, (key, values = {}) => `${key} ${Object.values(values)[0]}`)).toBe(text);
});

test('an answer from before a change is dropped, however often it is asked', async () => {
  const answers: ((value: string) => void)[] = [];
  const taken: string[] = [];
  const { poll, readAfterChange } = freshReader(
    () => new Promise<string>((resolve) => answers.push(resolve)),
    (value) => taken.push(value),
  );
  // The first read starts at once. The two changes and the second poll join it instead of starting
  // reads of their own.
  const first = poll();
  void readAfterChange();
  void readAfterChange();
  void poll();
  answers[0]?.('before');
  // The answer 'before' is dropped because changes came after its read began. One further read
  // covers both changes, so there are two reads in all.
  await vi.waitFor(() => expect(answers).toHaveLength(2));
  answers[1]?.('after');
  await first;
  expect(taken).toEqual(['after']);
});
