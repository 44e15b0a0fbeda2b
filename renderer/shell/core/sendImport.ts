/**
 * Imports that make several records at once, when an answer may get lost: the server may have made them, or still be at it.
 * Nobody says then that the import has failed; the user hears what is new in the list, and looks before he imports again.
 */
import { isRecord } from '../../kernel/records';
import { nameIn } from './createOnce';
import { hasEndedInFault, isCalledOff, isUnanswered, leadToLogin } from './failures';
import { feedback } from './feedback';
import { i18n, listText } from './translations';

const MOST_NAMED = 10;

/** The names of all records of a list or a tree, by what tells them apart. */
function namesIn(listed: unknown, names = new Map<string, string>()): Map<string, string> {
  if (typeof listed !== 'object' || listed === null) return names;
  const name = nameIn(listed);
  if (isRecord(listed) && listed.id !== undefined && name !== undefined) names.set(`${listed.id} ${name}`, name);
  for (const member of Object.values(listed)) namesIn(member, names);
  return names;
}

/**
 * Gives what the server answers. `list` reads where the new records will stand. Without an answer it fails as something that
 * was called off (`isCalledOff`): the user has been told, and the page only reads its list anew. `send` stays quiet.
 */
export async function sendImport<Answer>(send: () => Promise<Answer>, list: () => Promise<unknown>): Promise<Answer> {
  const read = () => list().then(namesIn, () => undefined);
  const before = await read();
  try {
    return await send();
  } catch (failure) {
    await leadToLogin(failure);
    if (isCalledOff(failure) || !isUnanswered(failure)) throw failure;
    const now = before && (await read());
    const added = now && [...now].flatMap(([key, name]) => (before.has(key) ? [] : [name]));
    if (hasEndedInFault(failure) && added?.length === 0) throw failure;
    await i18n.loadNamespaces('common');
    const title = i18n.t('common:lostImport.title');
    const names = listText(added?.slice(0, MOST_NAMED));
    const content = names
      ? i18n.t('common:lostImport.partly', { names, count: added?.length })
      : i18n.t('common:lostImport.unknown');
    feedback?.modal.warning({ title, content });
    throw Object.assign(new Error(title), { code: 'ERR_CANCELED' });
  }
}
