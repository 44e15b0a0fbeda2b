/**
 * Making new records, and starting what must not run twice, when an answer may get lost: the server may have done what the
 * page thinks has failed. After a try without an answer the next one first looks whether it has arrived, and asks before it
 * does the same again.
 */
import { isGiven, isMissing, isRecord, type PlainRecord } from '../../kernel/records';
import { isUnanswered, leadToLogin } from './failures';
import { feedback } from './feedback';
import { keepSoon } from './leftWork';
import { i18n } from './translations';

/** Whoever may not read what is there can't find out whether his own has arrived. */
export const UNKNOWN = Symbol('unknown');

interface Creation<Values, Made> {
  send(values: Values): Promise<Made>;
  /** What the server has made of these values, which it got no earlier than that. */
  find(values: Values, sentAt: number): Promise<Made | undefined | typeof UNKNOWN>;
}

interface Lost<Values> {
  values: Values;
  at: number;
}

/** What was sent without an answer, by the place where such records are made. */
const lost = new Map<unknown, Lost<unknown>>();
/** Whoever makes a record of that kind later than that has long seen in its list whether the other one is there. */
const WORTH_ASKING_MS = 15 * 60_000;

const isEqual = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** The user wants no other record than the one that has arrived, but has changed values since. */
export const CALLED_OFF = Symbol('called off');

const isEmpty = (answer: unknown) => isMissing(answer) || (isRecord(answer) && Object.keys(answer).length === 0);

/** Gives the record. Where the server doesn't say which it has made, its list does; an empty one if that doesn't either. */
export async function createOnce<Values, Made>(
  place: unknown,
  values: Values,
  { send, find }: Creation<Values, Made>,
): Promise<Made | typeof CALLED_OFF> {
  const at = Date.now();
  const made = await doOnce<Values, Made | undefined>([place], values, {
    ...{ find, question: 'savedBefore' },
    async send() {
      const answer = await send(values);
      if (!isEmpty(answer)) return answer;
      const found = await find(values, at).catch(() => undefined);
      return found === UNKNOWN ? ({} as Made) : found;
    },
  });
  if (made !== undefined) return made;
  lost.set(place, { values, at }); // should it be sent once more
  return {} as Made;
}

/** The clocks of this machine and the server. */
const CLOCKS_DIFFER_MS = 2 * 60_000;

/**
 * Gives what the server answers, or the run that has begun already. What is started together has a place each: the next
 * selection may hold one of them. `runs` reads the newest ones of the same.
 */
export async function startOnce<Started>(
  places: string | readonly string[],
  send: () => Promise<Started>,
  runs: () => Promise<readonly object[]>,
): Promise<Started> {
  const all = [places].flat();
  const started = await doOnce(all, all, {
    ...{ send, question: 'startedBefore' },
    find: async (_places, sentAt) =>
      (await runs()).find((run) => timeOf(run as PlainRecord) > sentAt - CLOCKS_DIFFER_MS) as Started | undefined,
  });
  if (started !== CALLED_OFF) return started;
  // Some of this selection has begun, and the rest has not.
  throw Object.assign(new Error(i18n.t('common:startedBefore.title')), { code: 'ERR_CANCELED' });
}

type Question = 'savedBefore' | 'sentBefore' | 'startedBefore';

interface Deed<Values, Made> extends Creation<Values, Made> {
  /** What the user is asked before it is done again. */
  question: Question;
}

async function doOnce<Values, Made>(
  places: readonly unknown[],
  values: Values,
  { send, find, question }: Deed<Values, Made>,
): Promise<Made | typeof CALLED_OFF> {
  const isWorthAsking = ({ at }: { at: number }) => Date.now() - at < WORTH_ASKING_MS;
  const [before] = places
    .flatMap((place) => (lost.get(place) as Lost<Values> | undefined) ?? [])
    .filter(isWorthAsking)
    .sort((one, other) => one.at - other.at);
  if (before && isSameRecord(before.values, values)) {
    const arrived = await find(before.values, before.at);
    if (arrived !== undefined && !(await wantsAnother(arrived === UNKNOWN ? 'sentBefore' : question))) {
      if (arrived === UNKNOWN || !isEqual(before.values, values)) return CALLED_OFF;
      for (const place of places) lost.delete(place);
      return arrived;
    }
  }
  const at = Date.now();
  try {
    const made = await send(values);
    for (const place of places) lost.delete(place);
    keepSoon();
    return made;
  } catch (failure) {
    if (isUnanswered(failure)) for (const place of places) lost.set(place, { values, at });
    await leadToLogin(failure);
    throw failure;
  }
}

async function wantsAnother(question: Question): Promise<boolean> {
  await i18n.loadNamespaces('common');
  const { modal } = feedback ?? {};
  if (!modal) return false; // nobody to ask
  return new Promise((resolve) => {
    modal.confirm({
      title: i18n.t(`common:${question}.title`),
      content: i18n.t(`common:${question}.content`),
      okText: i18n.t(`common:${question}.again`),
      cancelText: i18n.t('common:quxiao'),
      focusable: { autoFocusButton: 'cancel' }, // whoever has saved with Enter may press it once more
      onOk: () => resolve(true),
      onCancel: () => resolve(false),
    });
  });
}

/** By these people tell records apart. */
const NAMES = ['name', 'label', 'title', 'indicator_name', 'plan_name', 'username', 'content'];

export const nameIn = (record: unknown): string | undefined =>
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

/** What was sent as a record; the parts of a form with files count as its members, and some of them are records in JSON. */
export const sentRecord = (data: unknown): unknown =>
  data instanceof FormData ? Object.fromEntries([...data].map(([name, part]) => [name, readPart(part)])) : data;

function readPart(part: FormDataEntryValue): unknown {
  if (typeof part !== 'string' || !part.startsWith('{')) return part;
  try {
    return JSON.parse(part);
  } catch {
    return part;
  }
}

/** The text by which a list is searched for the record; of several that were sent together, the first one's. */
export const searchText = (sent: unknown): string | undefined =>
  nameIn(sent) ?? (isRecord(sent) ? Object.values(sent).flat().map(nameIn).find(Boolean) : undefined);

const isPlain = (value: unknown) => ['string', 'number', 'boolean'].includes(typeof value) && value !== '';

const A_DAY = 86_400_000;

/** When a record was made, or a run has begun. */
const TIMES = ['create_time', 'created_at', 'start_time', 'start_date', 'started_at', 'update_time'];
const timeOf = (entry: PlainRecord): number =>
  new Date(String(TIMES.map((name) => entry[name]).find(isGiven))).getTime();

/** Clocks and time zones differ, and still an older record of the same name is another one. */
const isRecent = (entry: PlainRecord): boolean => !(timeOf(entry) <= Date.now() - A_DAY);

/** The newest entry of a list, or of a tree, that has the name of what was sent and says much the same. */
export function findSent(listed: unknown, sent: unknown): unknown {
  const name = searchText(sent);
  const plain = Object.entries(isRecord(sent) ? sent : {}).filter(([, value]) => isPlain(value));
  const isSent = (entry: PlainRecord) => {
    if (name !== undefined && !NAMES.some((key) => entry[key] === name)) return false;
    // The server has its own word in some, such as the state.
    const told = plain.filter(([key]) => isPlain(entry[key]));
    const same = told.filter(([key, value]) => String(entry[key]) === String(value));
    return same.length * 2 >= told.length && (name !== undefined || same.length > 0) && isRecent(entry);
  };
  const search = (node: unknown): PlainRecord[] => {
    if (typeof node !== 'object' || node === null) return [];
    if (isRecord(node) && ('id' in node || 'sid' in node) && isSent(node)) return [node];
    return Object.values(node).flatMap(search);
  };
  return search(listed).reduce<PlainRecord | undefined>(
    (newest, entry) => (newest && !(timeOf(entry) > timeOf(newest)) ? newest : entry),
    undefined,
  );
}
