import { quietAgentApi } from '../../../services/agent/quietApi';
import type { Id } from '../../../services/agent/request';
import { isUnanswered } from '../../../shell/core/failures';
import { type DocumentRow, normalizeDoc } from './documents';
import { readDocuments } from './readDocuments';

/** Gives the document that the server has made of a file, also when its answer was lost. Those that are `known` are others. */
export async function sendDocument(
  base: Id,
  file: File,
  known: readonly DocumentRow[] | undefined,
): Promise<DocumentRow> {
  try {
    return normalizeDoc(await quietAgentApi.uploadDocument(base, file));
  } catch (failure) {
    const found = known && isUnanswered(failure) ? await readDocuments(base, { isQuiet: true }).catch(() => []) : [];
    const arrived = found
      .map(normalizeDoc)
      .find(({ id, name }) => name === file.name && !known?.some((document) => document.id === id));
    if (!arrived) throw failure;
    return arrived;
  }
}
