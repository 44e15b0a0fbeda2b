/**
 * Making new records when an answer may get lost: the server may have stored what the page thinks has failed. After a try
 * without an answer the next one first looks whether the record has arrived, and asks before it makes a second one.
 */
import { isRecord } from '../../kernel/records';
import { failureStatus } from './failures';
import { feedback } from './feedback';
import { i18n } from './translations';

interface Creation<Values, Made> {
  send(values: Values): Promise<Made>;
  /** The record that the server has made of these values, if it has. */
  find(values: Values): Promise<Made | undefined>;
}

/** What was sent without an answer, by the place where such records are made. */
const lost = new Map<unknown, { values: unknown; at: number }>();
/** Whoever makes a record of that kind later than that has long seen in its list whether the other one is there. */
const WORTH_ASKING_MS = 15 * 60_000;

const isEqual = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** A refusal is an answer; a gateway's word that the server gave none is not. */
function isLost(failure: unknown): boolean {
  const status = failureStatus(failure);
  return status === undefined || status >= 500;
}

/** Gives the record, and nothing when the user wants no other one but has changed values since. */
export async function createOnce<Values, Made>(
  place: unknown,
  values: Values,
  { send, find }: Creation<Values, Made>,
): Promise<Made | undefined> {
  const before = lost.get(place) as { values: Values; at: number } | undefined;
  if (before && Date.now() - before.at < WORTH_ASKING_MS && isSameRecord(before.values, values)) {
    const arrived = await find(before.values);
    if (arrived !== undefined && !(await wantsAnother())) {
      if (!isEqual(before.values, values)) return undefined;
      lost.delete(place);
      return arrived;
    }
  }
  try {
    const made = await send(values);
    lost.delete(place);
    return made;
  } catch (failure) {
    if (isLost(failure)) lost.set(place, { values, at: Date.now() });
    throw failure;
  }
}

async function wantsAnother(): Promise<boolean> {
  await i18n.loadNamespaces('common');
  const { modal } = feedback ?? {};
  if (!modal) return false; // nobody to ask
  return new Promise((resolve) => {
    modal.confirm({
      title: i18n.t('common:savedBefore.title'),
      content: i18n.t('common:savedBefore.content'),
      okText: i18n.t('common:savedBefore.again'),
      cancelText: i18n.t('common:quxiao'),
      focusable: { autoFocusButton: 'cancel' }, // whoever has saved with Enter may press it once more
      onOk: () => resolve(true),
      onCancel: () => resolve(false),
    });
  });
}

/** By these people tell records apart. */
const NAMES = ['name', 'label', 'title', 'indicator_name', 'plan_name', 'username', 'content'];

const nameIn = (record: unknown): string | undefined =>
  isRecord(record)
    ? NAMES.map((key) => record[key]).find((name): name is string => typeof name === 'string' && name !== '')
    : undefined;

/** Another name, or another setting under the same name, are corrections; whoever changes more has begun something new. */
function isSameRecord(before: unknown, now: unknown): boolean {
  if (!isRecord(before) || !isRecord(now)) return true;
  const name = nameIn(before);
  if (name !== undefined && name === nameIn(now)) return true;
  const members = new Set([...Object.keys(before), ...Object.keys(now)]);
  return [...members].filter((member) => !isEqual(before[member], now[member])).length <= 1;
}

/** What was sent as a record; the parts of a form with files count as its members. */
export const sentRecord = (data: unknown): unknown => (data instanceof FormData ? Object.fromEntries(data) : data);

/** The text by which a list is searched for the record; of several that were sent together, the first one's. */
export const searchText = (sent: unknown): string | undefined =>
  nameIn(sent) ?? (isRecord(sent) ? Object.values(sent).flat().map(nameIn).find(Boolean) : undefined);

const isPlain = (value: unknown) => ['string', 'number', 'boolean'].includes(typeof value) && value !== '';

const A_DAY = 86_400_000;

/** Clocks and time zones differ, and still an older record of the same name is another one. */
function isRecent(entry: Record<string, unknown>): boolean {
  const created = new Date(String(entry.create_time ?? entry.created_at)).getTime();
  return Number.isNaN(created) || created > Date.now() - A_DAY;
}

/** The new entry of a list, or of a tree, that has the name of what was sent and says much the same. */
export function findSent(listed: unknown, sent: unknown): unknown {
  const name = searchText(sent);
  const plain = Object.entries(isRecord(sent) ? sent : {}).filter(([, value]) => isPlain(value));
  const isSent = (entry: Record<string, unknown>) => {
    if (name !== undefined && !NAMES.some((key) => entry[key] === name)) return false;
    // The server has its own word in some, such as the state.
    const told = plain.filter(([key]) => isPlain(entry[key]));
    const same = told.filter(([key, value]) => String(entry[key]) === String(value));
    return same.length * 2 >= told.length && (name !== undefined || same.length > 0) && isRecent(entry);
  };
  const search = (node: unknown): unknown => {
    if (typeof node !== 'object' || node === null) return undefined;
    if (isRecord(node) && ('id' in node || 'sid' in node) && isSent(node)) return node;
    for (const inner of Object.values(node)) {
      const found = search(inner);
      if (found !== undefined) return found;
    }
    return undefined;
  };
  return search(listed);
}
