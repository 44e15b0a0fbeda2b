/*
 * Serves an in-memory sample of knowledge bases: their folders, documents, text pieces, pictures
 * and a search. Documents live in one map, while pieces and pictures are built on first need and
 * then kept, because later requests edit those same objects. Routes that add or remove a document
 * must therefore keep the list of pieces in step with the map of documents. Progress is not run by
 * a timer: a start time is stored and the stage is worked out whenever a document is told to a
 * client. The returned search gives agents the same results as the search route, in a plainer
 * form.
 */
import countBy from 'lodash/countBy';
import type { ActionId } from '../../renderer/contracts/permissions';
import { type Catalog, type Item, isOthers, pageOf, path } from '../agent/Catalog';
import { cutText, pagesOf } from '../agent/documentText';
import { searchTexts } from '../agent/passages';
import { knowledgeBases, knowledgeFolders } from '../data/agentCatalog';
import { documentIdOf, findDocument } from '../data/agentDocuments';
import { notFound, reply, type SampleRequest } from '../http';
import { pdfOf } from '../pdf';
import { repeatable } from '../random';

/**
 * The order matters, since the time elapsed is turned into an index here. An index past the end
 * means that processing is over.
 */
const STAGES = ['parsing', 'splitting', 'embedding'];
/** How long an upload stays in each of its stages. */
const STAGE_MS = 2500;
const PICTURES = 30;
const IMAGE = /\.(png|jpe?g|gif|webp|bmp)$/i;

const subjects = ['安装', '启动', '停机', '保养', '润滑', '密封', '振动', '轴承', '电机', '备件', '安全', '故障排查'];
const kinds = ['检查表', '作业指导书', '维修记录', '培训教材', '技术通知'];
/** Status codes: queued, parsing, splitting, embedding, ready, failed, cancelled. */
const READY = 4;

/**
 * Seeded documents have neither uploadedAt nor pages. Without uploadedAt the stored status is told
 * as it stands; a rebuild or a reprocess sets it and so starts the stages for them too.
 */
interface Document extends Item {
  knowledge_base: string;
  file_name: string;
  uploadedAt?: number;
  /** The text of an upload. */
  pages?: string[];
}

/** A piece of a document that answers a question. */
export interface Passage {
  content: string;
  score: number;
  document: string;
  source_name: string;
  page: number;
}

export interface Knowledge {
  /** The best pieces of these bases, as their search finds them. */
  search(bases: readonly string[], question: string): Passage[];
}

/** Knowledge bases in their folders, with documents, what was taken from them, and a search. */
export function knowledgeRoutes(catalog: Catalog): Knowledge {
  const { server } = catalog;
  const bases = catalog.collection('knowledge-bases', knowledgeBases);
  // A folder goes with all that lies in it.
  const folders = catalog.collection('knowledge-base-folders', knowledgeFolders, {
    // The arrow puts off the lookup of removeFolder, a const that gets its value further down and
    // must not be touched while this call runs.
    remove: ({ id }) => removeFolder(id),
  });
  const documents = new Map<string, Document>();
  const chunks = new Map<string, Item[]>();
  const assets = new Map<string, Item[]>();

  if (server.seed === 'demo') for (const document of seedDocuments(server.now)) documents.set(document.id, document);

  /** The pieces of a base, each a few sentences; the large one has thousands. */
  const chunksOf = (base: string): Item[] => {
    // The same array is handed out each time, and the routes for pieces change it in place.
    // Returning a copy would lose their changes.
    const known = chunks.get(base);
    if (known) return known;
    // A missing, zero or unreadable chunk_size becomes undefined, so that the default size of
    // piecesOf applies.
    const size = Number(bases.get(base)?.chunk_size) || undefined;
    const own = [...documents.values()].filter((one) => one.knowledge_base === base);
    const made = own.flatMap((one) => piecesOf(one, size));
    chunks.set(base, made);
    return made;
  };
  const assetsOf = (document: Document): Item[] => {
    const known = assets.get(document.id);
    if (known) return known;
    // The failed case is tested first, so index 22, which fits both patterns (22 % 9 is 4 and 22 %
    // 5 is 2), is failed and not pending. Of 30 pictures 3 fail, 5 are pending and 22 are ready.
    // With two to a page they fill pages 1 to 15.
    const made = Array.from({ length: Number(document.asset_count ?? 0) }, (_, index) => ({
      id: `${document.id}-asset-${index + 1}`,
      name: `图 ${index + 1}`,
      mime_type: 'image/svg+xml',
      source_page: Math.floor(index / 2) + 1,
      status: index % 9 === 4 ? 'failed' : index % 5 === 2 ? 'pending' : 'ready',
      error_message: index % 9 === 4 ? '图片过于模糊，无法识别' : '',
      description: index % 9 === 4 || index % 5 === 2 ? '' : `YL-300 工业泵第 ${index + 1} 步的装配示意图。`,
    }));
    // Kept because an analysis writes its start time and its result on these objects.
    assets.set(document.id, made);
    return made;
  };

  // Turns the stored record into what a client sees, without uploadedAt and the page texts, and
  // leaves the record unchanged.
  const tell = ({ uploadedAt, ...document }: Document) => {
    const { pages, ...told } = document;
    if (uploadedAt === undefined) return told;
    // 6000 ms after the start the index is 2, which is embedding; from 7500 ms on there is no
    // stage and the final state below is told.
    const stage = STAGES[Math.floor((Date.now() - uploadedAt) / STAGE_MS)];
    if (stage) return { ...told, status: 0, processing_job_status: 'running', processing_stage: stage };
    // Only an empty list means failure. Seeded documents have no list at all and end as ready.
    if (pages?.length === 0) {
      return { ...told, processing_job_status: 'failed', processing_error_message: '文件中没有可以读取的文字' };
    }
    return { ...told, status: READY, processing_job_status: null };
  };

  /** The documents of a base that somebody else keeps for himself are as hidden as the base. */
  const isHidden = (base: unknown, { account }: SampleRequest) => isOthers(bases.get(String(base)), account);

  /** What is everybody's is changed by those who have the right to. */
  const checkChange = (item: Item | undefined, request: SampleRequest, right: ActionId = 'f_ai_knowledge_edit') => {
    // A missing item or one without a scope counts as everybody's and needs the right. The result
    // of the check is not used, so a refusal can stop the caller only by throwing.
    if (item?.scope !== 'user') server.areas.permissions.check(request, right);
  };

  // Gives an empty string both for a folder at the top and for an unknown one, which is the value
  // the tree starts from.
  const parentOf = (folder: string | undefined) => String(folders.get(folder ?? '')?.parent ?? '');
  server.get(path('knowledge-bases/usable/'), (request) =>
    catalog.usable(request, 'knowledge-bases').filter((base) => base.enabled),
  );
  server.get(path('knowledge-bases/tree/'), (request) => {
    const { query } = request;
    const usable = catalog.usable(request, 'knowledge-bases');
    // Without a scope in the query an item is compared with its own scope and so passes. With one,
    // an item that has no scope counts as org.
    const inScope = (item: Item) => (item.scope ?? 'org') === (query.scope || item.scope || 'org');
    // Calls itself for each folder, listing folders before bases. Whatever lies below a folder
    // that is not usable or not in scope is never reached and stays out of the tree.
    const inFolder = (parent: string): object[] => [
      ...catalog
        .usable(request, 'knowledge-base-folders')
        .filter((folder) => inScope(folder) && parentOf(folder.id) === parent)
        .map(({ id, name }) => ({ id, name, type: 'folder', children: inFolder(id) })),
      ...usable
        .filter((base) => inScope(base) && String(base.folder ?? '') === parent)
        .filter((base) => query.enabled !== 'true' || base.enabled)
        .map(({ id, name, icon, color }) => ({ id, name, icon, color, type: 'knowledge_base' })),
    ];
    return inFolder('');
  });
  const removeFolder = (id: string): void => {
    // Goes down before it deletes, and walks over a copy because the calls below take entries out
    // of the same map.
    for (const folder of [...folders.values()]) if (parentOf(folder.id) === id) removeFolder(folder.id);
    for (const base of [...bases.values()]) if (base.folder === id) bases.delete(base.id);
    folders.delete(id);
  };
  // Makes the handler for both move routes; member names the field that holds the place, folder
  // for bases and parent for folders.
  const move = (items: Map<string, Item>, member: string) => (request: SampleRequest) => {
    for (const id of (request.body.ids as string[]) ?? []) {
      const item = items.get(String(id));
      // Unknown ids and items of others are passed over without an error, so the rest of the list
      // is still moved.
      if (!item || isOthers(item, request.account)) continue;
      checkChange(item, request);
      // No target gives null, which the tree reads as an empty string: the item goes to the top
      // level.
      item[member] = request.body[member] ?? null;
    }
    return {};
  };
  server.post(path('knowledge-bases/move/'), move(bases, 'folder'));
  server.post(path('knowledge-base-folders/move/'), move(folders, 'parent'));
  server.post(path('knowledge-bases/:id/rebuild/'), (request) => {
    const { id = '' } = request.params;
    if (isHidden(id, request)) return notFound();
    // Must come before chunksOf, which would otherwise return the kept list. The new one follows
    // the current chunk_size, and pieces added or edited by hand are gone.
    chunks.delete(id);
    const pieces = countBy(chunksOf(id), 'document');
    for (const document of documents.values()) {
      if (document.knowledge_base !== id) continue;
      // Restarts the stages, so clients see the documents of the base being processed again.
      document.uploadedAt = Date.now();
      // countBy has no entry for a document without pieces; it keeps the count it had.
      document.chunk_count = pieces[document.id] ?? document.chunk_count;
    }
    return {};
  });
  // Disabled pieces are dropped before the search, so they take none of the ten places. The
  // parameter hides the outer map of the same name: here bases are ids.
  const search = (bases: readonly string[], question: string) =>
    searchTexts(
      bases.flatMap(chunksOf).filter((chunk) => chunk.enabled),
      ({ content }) => String(content),
      question,
    ).slice(0, 10);
  // A hidden base is searched as an empty list and gives no hits, where other routes answer that
  // it was not found.
  server.post(path('knowledge-bases/:id/search/'), (request) =>
    search(isHidden(request.params.id, request) ? [] : [request.params.id ?? ''], String(request.body.query ?? '')).map(
      ({ found: { content, document, ...chunk }, score }) => ({
        ...{ content, score, document },
        source_name: chunk.source_name,
        citation: citationOf({ ...chunk, document }),
      }),
    ),
  );

  // Wraps a handler so that it receives a document the account may see; a hidden one gets the same
  // answer as a missing one. Requests other than GET also need the right to edit, or to delete for
  // DELETE, unless the base has the scope user.
  const forDocument = (act: (document: Document, request: SampleRequest) => unknown) => (request: SampleRequest) => {
    const document = documents.get(request.params.id ?? '');
    if (!document || isHidden(document.knowledge_base, request)) return notFound();
    const right = request.method === 'DELETE' ? 'f_ai_knowledge_delete' : 'f_ai_knowledge_edit';
    if (request.method !== 'GET') checkChange(bases.get(document.knowledge_base), request, right);
    return act(document, request);
  };
  // A Map keeps the order of insertion, so after reversing, the latest upload comes first.
  server.get(path('documents/'), (request) =>
    pageOf(
      [...documents.values()]
        .filter(({ knowledge_base: base }) => base === request.query.knowledge_base && !isHidden(base, request))
        .map(tell)
        .reverse(),
      request.query,
    ),
  );
  server.post(path('documents/upload/'), async (request) => {
    const { body, files: uploads } = request;
    const [file] = uploads;
    if (!file) return reply(400, { error: '没有收到文件' });
    const base = bases.get(String(body.knowledge_base));
    if (!base || isHidden(base.id, request)) return notFound('知识库不存在');
    checkChange(base, request, 'f_ai_knowledge_upload');
    if (IMAGE.test(file.name) && !base.vision_enabled) return reply(400, { error: '该知识库不能识别图片' });
    const isPicture = IMAGE.test(file.name);
    // The only text of a picture is its file name. A file that cannot be read gives no pages
    // instead of failing the request.
    const read = isPicture ? [file.name] : await pagesOf(file.name, file.content).catch(() => []);
    // Pages with nothing but white space count as none. The upload still succeeds, and tell
    // reports the failure once the stages have passed.
    const pages = read.some((page) => page.trim()) ? read : [];
    const document: Document = {
      id: catalog.newId('doc'),
      knowledge_base: base.id,
      file_name: file.name,
      file_type: file.name.split('.').at(-1) ?? '',
      file_size: file.content.length,
      content: file.content.toString('base64'),
      created_at: new Date().toISOString(),
      vision_status: 'not_required',
      uploadedAt: Date.now(),
      pages,
      char_count: pages.join('').length,
    };
    const pieces = piecesOf(document, Number(base.chunk_size) || undefined);
    document.chunk_count = pieces.length;
    // The document must not be in the map yet. If the list is first built by this call, chunksOf
    // would cut the new document too, and the push would add its pieces a second time.
    chunksOf(base.id).push(...pieces);
    documents.set(document.id, document);
    return tell(document);
  });
  server.route(
    'DELETE',
    path('documents/:id/'),
    forDocument((document) => {
      // Filters the kept list instead of dropping it, so that changes made by hand to the pieces
      // of other documents survive.
      chunks.set(
        document.knowledge_base,
        chunksOf(document.knowledge_base).filter((chunk) => chunk.document !== document.id),
      );
      documents.delete(document.id);
      return reply(204);
    }),
  );
  // Only the clock and the old error are reset; the pieces stay as they are. The seeded
  // manual-296, which starts as failed, runs through the stages and is then told as ready.
  server.post(
    path('documents/:id/reprocess/'),
    forDocument((document) =>
      tell(
        Object.assign(document, { uploadedAt: Date.now(), processing_error_message: '', processing_job_status: null }),
      ),
    ),
  );
  server.get(path('documents/:id/content/'), (request) => {
    const { params } = request;
    const uploaded = documents.get(params.id ?? '');
    if (uploaded && isHidden(uploaded.knowledge_base, request)) return notFound('文档不存在');
    // An upload is given back byte for byte from its base64 text.
    if (uploaded?.content) {
      return reply(200, Buffer.from(String(uploaded.content), 'base64'), {
        'content-type': 'application/octet-stream',
      });
    }
    const found = findDocument(params.id);
    // Pages known to findDocument come first. Failing that, a document with a record gets a PDF of
    // three made-up pages, its file name and two sections. An id with neither is not found.
    const pages = found?.pages ?? (uploaded && [uploaded.file_name, textOf(uploaded, 1), textOf(uploaded, 2)]);
    return pages ? reply(200, pdfOf(pages), { 'content-type': 'application/pdf' }) : notFound('文档不存在');
  });
  server.get(
    path('documents/:id/assets/'),
    forDocument((document, { query }) => {
      // Pages count from 1: with 30 pictures and a size of 10, page 3 covers indexes 20 to 29.
      const [page, size] = [Number(query.page ?? 1), Number(query.page_size ?? 10)];
      const all = assetsOf(document);
      return { count: all.length, results: all.slice((page - 1) * size, page * size) };
    }),
  );
  // Builds on forDocument, so hiding and rights apply to pictures as well: starting an analysis is
  // a POST and needs the right to edit.
  const forAsset = (act: (asset: Item) => unknown) =>
    forDocument((document, { params }) => {
      const asset = assetsOf(document).find(({ id }) => id === params.asset);
      return asset ? act(asset) : notFound();
    });
  server.get(
    path('documents/:id/assets/:asset/content/'),
    forAsset(({ name }) => reply(200, pictureOf(String(name)), { 'content-type': 'image/svg+xml' })),
  );
  server.post(
    path('documents/:id/assets/:asset/analyze/'),
    forAsset((asset) => {
      asset.startedAt = Date.now();
      return { job_status: 'queued' };
    }),
  );
  server.get(
    path('documents/:id/assets/:asset/analysis/'),
    forAsset((asset) => {
      // Without a start the difference is NaN and the comparison is false, so the result is given
      // at once.
      if (Date.now() - Number(asset.startedAt) < STAGE_MS) return { job_status: 'running' };
      // Tested before the assignment below, so a picture that starts with an error fails again at
      // each analysis.
      if (asset.error_message) return { job_status: 'failed', error_message: asset.error_message };
      // Changes the kept picture itself, so later lists show it as ready with this description.
      // The start time is left out of the answer only.
      const { startedAt: _at, ...told } = Object.assign(asset, {
        status: 'ready',
        description: `${asset.name}：泵体与电机的连接，箭头指向联轴器护罩。`,
      });
      return { job_status: 'succeeded', asset: told };
    }),
  );

  server.get(path('document-chunks/'), (request) => {
    const { query } = request;
    // The query holds strings, hence the comparison of enabled as text. Leaving it out lists
    // enabled and disabled pieces alike.
    const found = chunksOf(query.knowledge_base ?? '').filter(
      (chunk) =>
        !isHidden(query.knowledge_base, request) &&
        (!query.document || chunk.document === query.document) &&
        (query.enabled === undefined || String(chunk.enabled) === query.enabled) &&
        (!query.search || String(chunk.content).includes(query.search)),
    );
    return pageOf(found, { p: '1', ...query });
  });
  server.post(path('document-chunks/'), (request) => {
    const { body } = request;
    const document = documents.get(String(body.document));
    if (!document || isHidden(document.knowledge_base, request)) return notFound();
    checkChange(bases.get(document.knowledge_base), request);
    const own = chunksOf(document.knowledge_base);
    // The number follows the highest one of this document: 18 after 17 pieces. The leading 0 makes
    // it 1 when there are none, where Math.max alone would give -Infinity.
    const last = Math.max(
      0,
      ...own.filter((one) => one.document === document.id).map((one) => Number(one.chunk_index)),
    );
    const chunk = {
      id: catalog.newId('chunk'),
      document: document.id,
      source_name: document.file_name,
      content: body.content,
      chunk_index: last + 1,
      metadata: {},
      enabled: true,
    };
    // Goes to the front of the kept list, so the new piece is the first in the next listing.
    own.unshift(chunk);
    return chunk;
  });
  // Finds a piece by its id alone and passes on the list that holds it, for handlers that have to
  // remove it. Only lists built so far are looked through; listing or adding pieces builds the
  // list of their base.
  const forChunk = (act: (chunk: Item, all: Item[], request: SampleRequest) => unknown) => (request: SampleRequest) => {
    for (const [base, all] of chunks) {
      const chunk = all.find(({ id }) => id === request.params.id);
      if (!chunk || isHidden(base, request)) continue;
      checkChange(bases.get(base), request);
      return act(chunk, all, request);
    }
    return notFound();
  };
  server.route(
    'PATCH',
    path('document-chunks/:id/'),
    forChunk((chunk, _all, { body }) => Object.assign(chunk, body)),
  );
  server.route(
    'DELETE',
    path('document-chunks/:id/'),
    forChunk((chunk, all) => {
      // Works in place because this array is the one in the map. The piece was just found in it,
      // so indexOf cannot give -1, which would remove the last piece.
      all.splice(all.indexOf(chunk), 1);
      return reply(204);
    }),
  );

  // An agent may still have been given one that is deleted by now.
  const isForAgents = (id: string) => bases.has(id) && bases.get(id)?.enabled !== false;
  return {
    // Takes no request and tests no account: the caller has to pass bases that its user may read.
    // Pieces added by hand have no source_page and count as page 1.
    search: (given, question) =>
      search(given.filter(isForAgents), question).map(
        ({ found: { content, document, source_name, metadata }, score }) => ({
          ...{ content: String(content), score, document: String(document), source_name: String(source_name) },
          page: (metadata as { source_page?: number }).source_page ?? 1,
        }),
      ),
  };
}

function seedDocuments(now: Date): Document[] {
  // One generator serves both lists in turn, so a further draw shifts the values of the documents
  // after it.
  const random = repeatable(26);
  const at = (hours: number) => new Date(now.getTime() - hours * 3600_000).toISOString();
  const named = knowledgeBases.flatMap(({ id: base, documents }) =>
    documents.map((file_name, index): Document => {
      // The id is derived from the file name, so that findDocument can supply the pages and the
      // counts below.
      const found = documentIdOf(file_name);
      const pictures = file_name.startsWith('YL-300 使用') ? PICTURES : 0;
      return {
        id: found,
        knowledge_base: base,
        file_name,
        file_type: file_name.split('.').at(-1) ?? '',
        file_size: Math.round(random() * 4e6) + 20_000,
        status: READY,
        chunk_count: findDocument(found)?.pages.length ?? 0,
        char_count: findDocument(found)?.pages.join('').length ?? 0,
        created_at: at(200 + index * 30),
        vision_status: pictures ? 'partial' : 'not_required',
        asset_count: pictures,
        vision_asset_count: pictures ? 20 : 0,
      };
    }),
  );
  // Laid over the last six manuals, indexes 292 to 297, so each unusual state has an example. The
  // undefined counts replace the usual 17, which leaves the first two without pieces.
  const states: Partial<Document>[] = [
    { status: 0, chunk_count: undefined, char_count: undefined },
    { status: 1, chunk_count: undefined, char_count: undefined },
    { processing_job_status: 'running', processing_stage: 'embedding' },
    { processing_job_status: 'failed', processing_error_message: '文件已加密，无法读取。请上传没有密码的版本。' },
    { processing_job_status: 'cancelled' },
    { vision_status: 'failed', asset_count: 3, vision_asset_count: 0 },
  ];
  const manuals = Array.from({ length: 298 }, (_, index): Document => {
    // The subject changes with each manual and the kind after every 12. Index 13 gives 014
    // 启动作业指导书.pdf. After 60 manuals the pairs repeat, and only the number tells the names apart.
    const subject = subjects[index % subjects.length];
    const kind = kinds[Math.floor(index / subjects.length) % kinds.length];
    return {
      id: `manual-${index + 1}`,
      knowledge_base: 'kb-3',
      file_name: `${String(index + 1).padStart(3, '0')} ${subject}${kind}.${index % 3 ? 'pdf' : 'docx'}`,
      file_type: index % 3 ? 'pdf' : 'docx',
      file_size: Math.round(random() * 9e6) + 8000,
      status: READY,
      chunk_count: 17,
      char_count: 6000 + Math.round(random() * 3000),
      created_at: at(900 - index * 3),
      vision_status: 'not_required',
      ...(index >= 292 && states[index - 292]),
    };
  });
  return [...named, ...manuals];
}

/**
 * The text depends only on the name and the number, so building the pieces again gives the same
 * sentences.
 */
const textOf = ({ file_name }: Document, number: number) =>
  `${file_name.replace(/\.\w+$/, '')}第 ${number} 节：操作前确认电源已断开，按${subjects[number % subjects.length]}要求逐项检查并记录结果。发现异常时停止操作，联系设备管理员。`;

const USUAL_PIECE = 800;

function piecesOf(document: Document, size = USUAL_PIECE): Item[] {
  // An upload's own pages win, even an empty list, which gives no pieces. Then come the pages
  // findDocument knows; without either, text is made up from chunk_count.
  const pages = document.pages ?? findDocument(document.id)?.pages;
  const count = Number(document.chunk_count ?? 0);
  // Each page is cut by itself, so no piece runs over a page break and its page number is exact.
  // Made-up pieces lie three to a page: 17 of them reach page 6.
  const pieces = pages
    ? pages.flatMap((page, index) => cutText(page, size).map((content) => ({ content, page: index + 1 })))
    : Array.from({ length: count }, (_, index) => ({
        content: textOf(document, index + 1),
        page: Math.floor(index / 3) + 1,
      }));
  // Ids follow the position, so the same text gets the same ids after a rebuild. Only made-up
  // pieces carry a keyword, the subject named in their text, and some are disabled: index 7, the
  // eighth, is the only one among 17.
  return pieces.map(({ content, page }, index) => ({
    id: `${document.id}-${index + 1}`,
    document: document.id,
    source_name: document.file_name,
    chunk_index: index + 1,
    content,
    metadata: { source_page: page, ...(!pages && { keywords: [subjects[(index + 1) % subjects.length]] }) },
    enabled: pages !== undefined || index % 11 !== 7,
  }));
}

/**
 * A PDF is cited by page, other files by headings made from page and number: piece 7 of a made-up
 * docx lies on page 3 and is cited as 第 3 章, 第 7 节.
 */
function citationOf({ source_name, metadata, chunk_index }: Item) {
  const page = (metadata as { source_page?: number }).source_page;
  return String(source_name).endsWith('.pdf')
    ? { page_number: page }
    : { heading_path: [`第 ${page ?? 1} 章`, `第 ${chunk_index} 节`] };
}

const pictureOf = (text: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="320" height="200"><rect width="320" height="200" fill="#e6f4ff"/><circle cx="110" cy="100" r="52" fill="none" stroke="#1677ff" stroke-width="10"/><path d="M162 84h90v32h-90z" fill="#1677ff"/><text x="16" y="32" font-size="18" fill="#003a8c">${text}</text></svg>`;
