/**
 * How editors of records save when colleagues may work on the same one: what the user has changed is sent, and nothing
 * else. Where somebody else has changed the same meanwhile, the user is asked.
 *
 *   const partsOf = ({ name, setting }: ReportRecord) => ({ name, setting });
 *   const known = useRef(partsOf(report));               // as the editor has read it
 *   const saved = await saveChanges({
 *     record: `report ${id}`, known: known.current, value: { ...known.current, name, setting },
 *     read: () => getReport(id), partsOf, write: (changes) => updateReport({ id, params: changes }),
 *     nameOf: { name: t('mingcheng'), setting: t('sheji') },
 *   });
 *   if (saved) known.current = saved;                    // else the user has kept what the other one did
 *
 * What one decision of the user changes is one member, such as a schedule with its kind and its times: of two halves that
 * two people have chosen comes nothing that either of them meant. So editors compare records in the shape of their form.
 * Where entries stand for themselves, `join` says so (`kernel/join`), and nobody's entry goes.
 *
 * A save without an answer may have arrived. The next one of that record sends the same members again, whatever they are by
 * then. An editor that saves only what is changed asks `useLostAnswer`, too.
 */
import isEqual from 'lodash/isEqual';
import type { Join } from '../../../kernel/join';
import { isAbsent, isRecord } from '../../../kernel/records';
import { failureStatus, failureText, isUnanswered, leadToLogin } from '../../core/failures';
import { feedback } from '../../core/feedback';
import { keepSoon } from '../../core/leftWork';
import { i18n, listText } from '../../core/translations';
import { showConfirm } from '../dialog/showConfirm';
import { forgetLost, lostFor, rememberLost } from './lostAnswers';

export interface SaveRequest<Value extends object, Stored = Value> {
  /** Names the record, such as "report 7". */
  record: string;
  /** What the server had when the editor last read or wrote the record. */
  known: Value;
  /** What it shall be. */
  value: Value;
  /** The record as the server has it now; nothing when it is gone. */
  read(): Promise<Stored | undefined>;
  /** What the editor changes of a stored record. */
  partsOf(stored: Stored): Value;
  /** What it answers tells how the server keeps the record, if all is in there that `read` gives. */
  write(changes: Partial<Value>): Promise<unknown>;
  /** What users call the members that two may have changed. */
  nameOf?: { [Name in keyof Value]?: string };
  /**
   * For members whose entries stand for themselves, such as lists of people: what a colleague has done to other entries stays.
   */
  join?: { [Name in keyof Value]?: Join<Value[Name]> };
  /** For an editor that goes on with the work of others: shows what the server has now, and gives whether it could. */
  takeIn?: { [Name in keyof Value]?: (stored: Value[Name]) => boolean };
  /** What was joined may not hold together, such as steps that use each other's columns. Then the user decides. */
  mayCollide?: boolean;
  /** Who has changed the record last, where the server tells; asked after `read`. */
  editor?(): string | undefined;
  /** Also when nothing has changed, such as steps whose result the server computes anew. Then `write` gets no changes. */
  always?: boolean;
  /** Where the server keeps more in a member than its author sees. */
  isSame?(one: Value[keyof Value], other: Value[keyof Value], member: keyof Value): boolean;
}

/** What is sent, and what of the work of others that replaces. */
interface Merged<Value> {
  changes: Partial<Value>;
  replaced: string[];
  /** The members that hold work of both, as the editor has them. */
  joined: Partial<Value>;
}

interface Written<Value> extends Pick<Merged<Value>, 'changes' | 'joined'> {
  /** The record as the server has it afterwards, where it tells. */
  stored?: Value;
  /** The server has told with its answer; what is read later may hold the work of others. */
  isAnswer: boolean;
}

/**
 * Gives the record as the editor knows it afterwards: what was sent as the server keeps it, and the rest as before, since
 * the page still shows that, also without the entries that others have added. Nothing when the user has left the work of
 * the other one alone, or the record is gone, which the user has been told: then the editor keeps what was typed.
 */
export async function saveChanges<Value extends object, Stored = Value>(
  request: SaveRequest<Value, Stored>,
): Promise<Value | undefined> {
  const { record, known, value, always = false } = request;
  const unsure = lostFor<Value>(record);
  const changed = (Object.keys(value) as (keyof Value)[]).filter(
    (member) => !isEqual(value[member], known[member]) || unsure.some(({ changes }) => member in changes),
  );
  if (changed.length === 0 && !always) return known;
  try {
    const written = await send(request, changed);
    return written && { ...known, ...knownAfter(request, written) };
  } catch (failure) {
    await leadToLogin(failure);
    if (failure !== GONE && failureStatus(failure) !== 404) throw failure;
    await failureText(failure); // lets the HTTP client have its word, in place of which this one stands
    const [content, key] = [i18n.t('common:changedElsewhere.gone'), i18n.t('common:ziyuanbucunzai')];
    feedback?.message.error({ content, key, duration: 8 });
    return undefined;
  }
}

const GONE = Symbol('gone');

/** Gives nothing when the work of a colleague shall stay. */
async function send<Value extends object, Stored>(
  request: SaveRequest<Value, Stored>,
  changed: readonly (keyof Value)[],
): Promise<Written<Value> | undefined> {
  const { partsOf, editor, mayCollide, value } = request;
  const ownPart = (record: Value) =>
    Object.fromEntries(changed.map((member) => [member, record[member]])) as Partial<Value>;
  const read = async () => {
    const stored = await request.read();
    if (isAbsent(stored)) throw GONE;
    return { stored, parts: partsOf(stored) };
  };
  let latest = await read();
  let { changes, replaced, joined } = merge(request, latest.parts, changed);
  while (replaced.length > 0) {
    if (!(await mayReplace(replaced, editor?.()))) return undefined;
    // Whoever took his time has agreed to nothing that came in it.
    const agreed = latest;
    latest = await read();
    ({ changes, replaced, joined } = merge(request, latest.parts, changed));
    if (isEqual(ownPart(latest.parts), ownPart(agreed.parts))) break;
  }
  const write = async (sent: Partial<Value>) => {
    const answer = await writeKnowingly(request, sent, ownPart(value));
    const isAnswer = holdsAll(answer, latest.stored);
    const stored = isAnswer
      ? partsOf(answer)
      : await read().then(
          ({ parts }) => parts,
          () => undefined,
        );
    return { stored, isAnswer };
  };
  try {
    const answer = await write(changes);
    if (Object.keys(joined).length > 0) feedback?.message.info(i18n.t('common:changedElsewhere.joined'));
    return { changes, joined, ...answer };
  } catch (failure) {
    const members = Object.keys(joined) as (keyof Value)[];
    const isRefused = [400, 409, 422].includes(failureStatus(failure) ?? 0);
    if (!mayCollide || members.length === 0 || !isRefused) throw failure;
    const names = members.map((member) => request.nameOf?.[member] ?? '');
    if (!(await mayReplace(names, editor?.()))) return undefined;
    return { changes: ownPart(value), joined: {}, ...(await write(ownPart(value))) };
  }
}

async function writeKnowingly<Value extends object>(
  { record, write }: Pick<SaveRequest<Value>, 'record' | 'write'>,
  changes: Partial<Value>,
  own: Partial<Value>,
): Promise<unknown> {
  try {
    const answer = await write(changes);
    forgetLost(record);
    keepSoon();
    return answer;
  } catch (failure) {
    if (isUnanswered(failure)) rememberLost(record, { changes, own });
    throw failure;
  }
}

/** Whether an answer is the whole record: some servers only say that all went well. */
const holdsAll = <Stored>(answer: unknown, known: Stored): answer is Stored =>
  isRecord(answer) &&
  isRecord(known) &&
  Object.entries(known).every(([name, value]) => isAbsent(value) || !isAbsent(answer[name]));

/** What was written, as the editor knows it from now on. */
function knownAfter<Value extends object, Stored>(
  request: SaveRequest<Value, Stored>,
  { changes, joined, stored, isAnswer }: Written<Value>,
): Partial<Value> {
  const known: Partial<Value> = {};
  for (const member of Object.keys(changes) as (keyof Value)[]) {
    const written = changes[member] as Value[keyof Value];
    const now = stored && !isAbsent(stored[member]) ? stored[member] : written;
    const isOwnWork = !(member in joined) && (isAnswer || isOwn(request, member, written, now));
    known[member] = isOwnWork || request.takeIn?.[member]?.(now) ? now : request.value[member];
  }
  return known;
}

function merge<Value extends object, Stored>(
  request: SaveRequest<Value, Stored>,
  latest: Value,
  changed: readonly (keyof Value)[],
): Merged<Value> {
  const { value, join, isSame = isEqual } = request;
  const merged: Merged<Value> = { changes: {}, replaced: [], joined: {} };
  for (const member of changed) {
    merged.changes[member] = value[member];
    const before = begunWith(request, member, latest[member]);
    if (isSame(latest[member], before, member) || isSame(latest[member], value[member], member)) continue;
    const name = request.nameOf?.[member] ?? '';
    const both = join?.[member]?.(before, value[member], latest[member]);
    if (!both) {
      merged.replaced.push(name);
      continue;
    }
    merged.changes[member] = both.value;
    if (!isEqual(both.value, value[member])) merged.joined[member] = value[member];
    if (both.clashes.length > 0) {
      const parts = listText([...new Set(both.clashes.filter(Boolean))]);
      merged.replaced.push(name && parts ? i18n.t('common:changedElsewhere.parts', { name, parts }) : name || parts);
    }
  }
  return merged;
}

/** What the own work in a member began with: where a save has arrived whose answer was lost, that. */
function begunWith<Value extends object, Stored, Name extends keyof Value>(
  request: SaveRequest<Value, Stored>,
  member: Name,
  latest: Value[Name],
): Value[Name] {
  const { record, known } = request;
  const join = request.join?.[member];
  for (const { changes, own } of lostFor<Value>(record).toReversed()) {
    if (!(member in changes)) continue;
    const [sent, shown] = [changes[member] as Value[Name], own[member] as Value[Name]];
    if (isOwn(request, member, sent, latest)) return isEqual(sent, shown) ? latest : shown;
    // It may be in what a colleague has saved since.
    const withIt = join?.(known[member], sent, latest);
    if (withIt && isEqual(withIt, join?.(known[member], known[member], latest))) return shown;
  }
  return known[member];
}

/** Whether the server has what was sent, perhaps written in its own way. What others can add may not count as that. */
function isOwn<Value extends object, Stored>(
  { join, isSame = isEqual }: SaveRequest<Value, Stored>,
  member: keyof Value,
  sent: Value[keyof Value],
  stored: Value[keyof Value],
): boolean {
  // Members without a value don't reach the server.
  const arrived = sent === undefined ? sent : JSON.parse(JSON.stringify(sent));
  return isSame(stored, arrived, member) || (!join?.[member] && isKept(sent, stored));
}

/** Servers trim texts, fill in what is missing, and write numbers as texts. */
function isKept(sent: unknown, stored: unknown): boolean {
  if (Array.isArray(sent))
    return Array.isArray(stored) && sent.length === stored.length && sent.every((one, at) => isKept(one, stored[at]));
  if (isRecord(sent)) {
    const names = Object.keys(sent);
    return isRecord(stored) && names.length > 0 && names.every((name) => isKept(sent[name], stored[name]));
  }
  return String(sent ?? '').trim() === String(stored ?? '').trim();
}

/** Asks whether the work of somebody else, in the members of these names, shall go. */
const mayReplace = (members: readonly string[], editor: string | undefined): Promise<boolean> =>
  new Promise((resolve) => {
    const names = members.filter(Boolean);
    showConfirm({
      title: i18n.t('common:changedElsewhere.title'),
      content: i18n.t('common:changedElsewhere.content', {
        context: names.length > 0 ? (editor ? 'by' : 'named') : undefined,
        names: listText(names),
        editor,
      }),
      okText: i18n.t('common:changedElsewhere.replace'),
      type: 'error',
      onOk: () => resolve(true),
      onCancel: () => resolve(false),
    });
  });
