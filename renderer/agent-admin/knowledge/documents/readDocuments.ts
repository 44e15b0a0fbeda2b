/*
 * Collects the documents of a base into one list, asking for page after page until no further one
 * is named; an answer that is a plain array is given back at once.
 */
import { agentApi } from '../../../services/agent';
import type { KnowledgeDocument } from '../../../services/agent/knowledge';
import { quietAgentApi } from '../../../services/agent/quietApi';
import type { Id, Page } from '../../../services/agent/request';

/** All documents of a base, also where the server sends them page by page. */
export async function readDocuments(base: Id, { isQuiet = false } = {}): Promise<KnowledgeDocument[]> {
  const { getDocuments } = isQuiet ? quietAgentApi : agentApi;
  const found: KnowledgeDocument[] = [];
  for (let p: number | undefined = 1; p; ) {
    const answer: KnowledgeDocument[] | Page<KnowledgeDocument> = await getDocuments({
      knowledge_base: base,
      ...(p > 1 && { p }),
    });
    if (Array.isArray(answer)) return answer;
    found.push(...answer.results);
    // An empty page ends the loop, even if it names a next one.
    p = answer.results.length ? (answer.next_page ?? undefined) : undefined;
  }
  return found;
}
