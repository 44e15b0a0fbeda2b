/** The pieces of documents, as agents find them. */
import type { ChunkQuery, DocumentChunk } from '../../../services/agent/knowledge';
import type { Id } from '../../../services/agent/request';

export interface SegmentRow {
  id: Id;
  index: number;
  content: string;
  source_name?: string;
  source_doc_id?: Id;
  source_page?: number;
  keywords: string[];
  char_count: number;
  enabled: boolean;
}

/**
 * The page and keywords come out of metadata, which may be absent: the page then stays undefined
 * and the keywords become an empty list. Only an explicit false disables a piece, so a chunk
 * without the flag counts as enabled.
 */
export const toSegment = ({
  id,
  chunk_index,
  content,
  source_name,
  document,
  metadata,
  enabled,
}: DocumentChunk): SegmentRow => ({
  id,
  index: chunk_index,
  content,
  source_name,
  source_doc_id: document,
  source_page: metadata?.source_page,
  keywords: metadata?.keywords ?? [],
  char_count: content.length,
  enabled: enabled !== false,
});

export interface SegmentFilter {
  document?: Id;
  status?: string;
  search?: string;
}

/** Only what was chosen. */
export function segmentQuery(base: Id, { document, status, search }: SegmentFilter): Omit<ChunkQuery, 'p' | 'count'> {
  // Trimmed first, so blanks alone add no search. Status becomes a flag: 'enabled' gives true,
  // another non-empty status false.
  const text = search?.trim();
  return {
    knowledge_base: base,
    ...(document !== undefined && document !== '' && { document }),
    ...(status && { enabled: status === 'enabled' }),
    ...(text && { search: text }),
  };
}
