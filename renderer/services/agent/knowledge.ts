/*
 * Builds the calls for knowledge bases, their folders, documents, chunks and assets, and turns the
 * tree of bases into nodes for the transfer picker. Ids lead from one level to the next: a base's
 * id finds its documents, and a document's id finds its chunks and assets. Small helpers put an id
 * behind the name of its collection, and the calls send the resulting path through the given
 * `http`. Long work such as processing or picture analysis is asked for with a post, and its state
 * is read by separate calls.
 */
import { reading } from '../../shell/core/service';
import { type AgentHttp, agentPath, formOf, given, type Id, type Page, type ServerRecord, unwrapList } from './request';

export interface KnowledgeBaseValues {
  name: string;
  description?: string;
  folder?: Id | null;
  /** "org", or "user" for the user's own. */
  scope?: string;
  enabled?: boolean;
  icon?: string;
  color?: string;
  vision_enabled?: boolean;
  vision_strategy?: string;
  vision_model?: Id | null;
  chunk_size?: number;
  chunk_overlap?: number;
}

export interface KnowledgeBase extends KnowledgeBaseValues {
  id: Id;
}

/**
 * `status` may come as a number or as text, so a comparison has to allow for both.
 */
export interface KnowledgeDocument {
  id: Id;
  name?: string;
  file_name?: string;
  file_type?: string;
  file_size?: number;
  chunk_count?: number;
  char_count?: number;
  status?: number | string;
  processing_job_status?: string | null;
  processing_stage?: string | null;
  processing_error_message?: string | null;
  error_message?: string | null;
  created_at?: string;
  create_time?: string;
  vision_status?: string | null;
  asset_count?: number;
  vision_asset_count?: number;
}

/** Something taken from a document, such as a picture. */
export interface DocumentAsset {
  id: Id;
  name?: string;
  mime_type?: string;
  status?: string;
  error_message?: string | null;
  /** What the vision model has seen. */
  description?: string;
  source_page?: number;
}

/**
 * The post that asks for an analysis and the get that looks it up both answer in this form, so the
 * same code can read either.
 */
export interface AssetAnalysis {
  job_status: string;
  error_message?: string | null;
  asset?: DocumentAsset;
}

/** A piece of a document, as agents find it. */
export interface DocumentChunk {
  id: Id;
  chunk_index: number;
  content: string;
  source_name?: string;
  document?: Id;
  metadata?: { source_page?: number; keywords?: string[] };
  enabled?: boolean;
}

/**
 * The page is called `p` here, whereas `getDocumentAssets` takes `page` and `page_size`; a query
 * for one list doesn't fit the other.
 */
export interface ChunkQuery {
  knowledge_base: Id;
  p: number;
  count: number;
  document?: Id;
  enabled?: boolean;
  search?: string;
}

export interface Citation {
  page_number?: number;
  slide_number?: number;
  sheet_name?: string;
  heading_path?: string[];
}

export interface KnowledgeHit {
  content: string;
  score?: number;
  document?: Id;
  source_name?: string;
  citation?: Citation;
}

/**
 * A node may carry its id in `id` or `key` and its label in `title` or `name`.
 * `knowledgeTreeToTransferNodes` settles both.
 */
export interface KnowledgeTreeNode {
  id?: Id;
  key?: Id;
  name?: string;
  title?: string;
  /** "folder", or a knowledge base. */
  type?: string;
  children?: KnowledgeTreeNode[];
  [field: string]: unknown;
}

/** A node of the transfer picker. */
export type KnowledgeTransferNode = {
  /**
   * The same text as `key`. A folder's begins with "folder:", so it can't be used as the folder's
   * id in a call until that is taken off.
   */
  id: string;
  key: string;
  title: string;
  type: 'folder' | 'knowledge_base';
  children?: KnowledgeTransferNode[];
};

/**
 * Passed with the document upload alone, and twice what an upload to a conversation is given.
 */
const UPLOAD_TIMEOUT = 120_000;

/** The file of a document as it was uploaded. */
export const documentContentPath = (id: Id): string => agentPath('documents', id, 'content');

export function knowledgeCalls(http: AgentHttp) {
  // `base(7, 'rebuild')` hands `agentPath` the pieces "knowledge-bases", 7 and "rebuild"; the next
  // three helpers do the same for their own collections.
  const base = (id: Id, ...rest: Id[]) => agentPath('knowledge-bases', id, ...rest);
  const folder = (id: Id, ...rest: Id[]) => agentPath('knowledge-base-folders', id, ...rest);
  const document = (id: Id, ...rest: Id[]) => agentPath('documents', id, ...rest);
  const chunk = (id: Id, ...rest: Id[]) => agentPath('document-chunks', id, ...rest);
  const getUsableKnowledgeBases = async () =>
    unwrapList(await http.get<KnowledgeBase[] | Page<KnowledgeBase>>(agentPath('knowledge-bases', 'usable')));

  return {
    getKnowledgeBaseTree: (query: { scope?: 'org' | 'user'; capability?: string; enabled?: boolean } = {}) =>
      http.get<KnowledgeTreeNode[]>(agentPath('knowledge-bases', 'tree'), { params: given(query) }),
    getUsableKnowledgeBases,
    getKnowledgeBases: async () =>
      unwrapList(await http.get<KnowledgeBase[] | Page<KnowledgeBase>>(agentPath('knowledge-bases'))),
    getKnowledgeBase: (id: Id) => http.get<KnowledgeBase>(base(id)),
    getKnowledgeBasePage: (query: ServerRecord) =>
      http.get<Page<KnowledgeBase>>(agentPath('knowledge-bases'), { params: query }),
    createKnowledgeBase: (values: KnowledgeBaseValues) =>
      http.post<KnowledgeBase>(agentPath('knowledge-bases'), values, { listedAt: agentPath('knowledge-bases') }),
    updateKnowledgeBase: (id: Id, patch: Partial<KnowledgeBaseValues>) => http.patch<KnowledgeBase>(base(id), patch),
    deleteKnowledgeBase: (id: Id) => http.delete<void>(base(id)),
    rebuildKnowledgeBase: (id: Id) => http.post<ServerRecord>(base(id, 'rebuild')),
    searchKnowledgeBase: (id: Id, query: string) => http.post<KnowledgeHit[]>(base(id, 'search'), { query }, reading),
    moveKnowledgeBases: (ids: Id[], folderId: Id | null) =>
      http.post<void>(agentPath('knowledge-bases', 'move'), { ids, folder: folderId }),

    // `listedAt` names the tree and not the folder collection, as folders are read through the
    // tree here. It carries the scope of the new folder, so "user" gives `?scope=user`.
    createKnowledgeBaseFolder: (values: { name: string; parent: Id | null; scope: string }) =>
      http.post<{ id: Id }>(agentPath('knowledge-base-folders'), values, {
        listedAt: `${agentPath('knowledge-bases', 'tree')}?scope=${values.scope}`,
      }),
    updateKnowledgeBaseFolder: (id: Id, patch: { name: string }) => http.patch<ServerRecord>(folder(id), patch),
    deleteKnowledgeBaseFolder: (id: Id) => http.delete<void>(folder(id)),
    // The target is sent as `parent`, while `moveKnowledgeBases` sends it as `folder`; the two
    // bodies are not interchangeable.
    moveKnowledgeBaseFolders: (ids: Id[], parentId: Id | null) =>
      http.post<void>(agentPath('knowledge-base-folders', 'move'), { ids, parent: parentId }),

    // Hands the answer on without `unwrapList`, so the caller keeps whatever else a page holds but
    // has to expect a bare list as well.
    getDocuments: (query: { knowledge_base: Id; [member: string]: unknown }) =>
      http.get<KnowledgeDocument[] | Page<KnowledgeDocument>>(agentPath('documents'), { params: query }),
    uploadDocument: (knowledgeBaseId: Id, file: File) =>
      http.post<KnowledgeDocument>(
        agentPath('documents', 'upload'),
        formOf([
          ['file', file],
          ['knowledge_base', knowledgeBaseId],
        ]),
        { timeout: UPLOAD_TIMEOUT },
      ),
    getDocumentContent: (id: Id) => http.get<Blob>(documentContentPath(id), { responseType: 'blob' }),
    deleteDocument: (id: Id) => http.delete<void>(document(id)),
    reprocessDocument: (id: Id) => http.post<ServerRecord>(document(id, 'reprocess')),
    getDocumentAssets: (id: Id, query: { page?: number; page_size?: number } = {}) =>
      http.get<Page<DocumentAsset>>(document(id, 'assets'), { params: query }),
    /** An object address; the caller releases it. */
    getDocumentAssetBlobUrl: async (id: Id, assetId: Id) =>
      URL.createObjectURL(await http.get<Blob>(document(id, 'assets', assetId, 'content'), { responseType: 'blob' })),
    // The answer may still lack its `asset`. `getDocumentAssetAnalysis` then asks how the analysis
    // stands without posting again.
    analyzeDocumentAsset: (id: Id, assetId: Id) => http.post<AssetAnalysis>(document(id, 'assets', assetId, 'analyze')),
    getDocumentAssetAnalysis: (id: Id, assetId: Id) =>
      http.get<AssetAnalysis>(document(id, 'assets', assetId, 'analysis')),

    getDocumentChunkList: (query: ChunkQuery) =>
      http.get<Page<DocumentChunk>>(agentPath('document-chunks'), { params: { ...query } }),
    // `listedAt` is narrowed to the chunk's own document: for document 12 it ends in
    // `?document=12`.
    addDocumentChunk: (values: { document: Id; content: string }) =>
      http.post<ServerRecord>(agentPath('document-chunks'), values, {
        listedAt: `${agentPath('document-chunks')}?document=${values.document}`,
      }),
    updateDocumentChunk: (id: Id, patch: { content: string }) => http.patch<ServerRecord>(chunk(id), patch),
    // Nothing is flipped here: the caller passes the state it wants, and the patch leaves the
    // content out.
    toggleDocumentChunk: (id: Id, enabled: boolean) => http.patch<ServerRecord>(chunk(id), { enabled }),
    deleteDocumentChunk: (id: Id) => http.delete<void>(chunk(id)),
  };
}

/** The tree of knowledge bases as the transfer picker takes it. */
export function knowledgeTreeToTransferNodes(tree: unknown): KnowledgeTransferNode[] {
  // Also meets the `children` of a node, which may be undefined. Anything but an array gives an
  // empty list, and that ends the recursion.
  const nodes: KnowledgeTreeNode[] = Array.isArray(tree) ? tree : [];
  // `flatMap` lets one node yield none, one or several: a node without an id, an ordinary one, or
  // an "all" node with its children.
  return nodes.flatMap((node) => {
    // `??` keeps an id of 0 as "0"; only a missing or null `id` gives way to `key`.
    const id = String(node.id ?? node.key ?? '');
    // `||` passes over empty labels too, so a node without a usable one shows its id.
    const title = node.title || node.name || id;
    // The "all" node itself disappears, and its children move up to take its place.
    if (node.type === 'all') return knowledgeTreeToTransferNodes(node.children);
    // Whatever is neither "all" nor "folder" counts as a knowledge base. Without an id it is left
    // out, since a choice of it could not be told from others.
    if (node.type !== 'folder') return id ? [{ id, key: id, title, type: 'knowledge_base' as const }] : [];
    // A folder and a knowledge base may have the same number.
    const key = `folder:${id}`;
    // Folder 3 holding knowledge base 3 becomes "folder:3" with a child "3", so the picker keeps
    // them apart. An empty folder stays, with an empty list of children.
    return [{ id: key, key, title, type: 'folder' as const, children: knowledgeTreeToTransferNodes(node.children) }];
  });
}
