/**
 * How editors of records save when colleagues may work on the same one: what the user has changed is sent, and nothing
 * else. Where somebody else has changed the same meanwhile, the user is asked.
 *
 *   const known = useRef(record);                        // as the editor has read it
 *   const saved = await saveChanges({
 *     known: known.current, value: { ...known.current, name, setting },
 *     read: () => getReport(id), write: (changes) => updateReport({ id, params: changes }),
 *     nameOf: { name: t('mingcheng'), setting: t('sheji') },
 *   });
 *   if (saved) known.current = saved;                    // else the user has kept what the other one did
 *
 * What one decision of the user changes is one member, such as a schedule with its kind and its times: of two halves that
 * two people have chosen comes nothing that either of them meant. So editors compare records in the shape of their form.
 * Where entries stand for themselves, `join` says so (`kernel/join`), and nobody's entry goes.
 */
import isEqual from 'lodash/isEqual';
import type { Join } from '../../../kernel/join';
import { failureStatus, failureText } from '../../core/failures';
import { feedback } from '../../core/feedback';
import { i18n, listText } from '../../core/translations';
import { showConfirm } from '../dialog/showConfirm';

export interface SaveRequest<Value extends object> {
  /** What the server had when the editor last read or wrote the record. */
  known: Value;
  /** What it shall be. */
  value: Value;
  /** The record as the server has it now; nothing when it is gone. */
  read(): Promise<Value | undefined>;
  write(changes: Partial<Value>): Promise<unknown>;
  /** What users call the members that two may have changed. */
  nameOf?: { [Name in keyof Value]?: string };
  /**
   * For members whose entries stand for themselves, such as lists of people: what a colleague has done to other entries stays.
   */
  join?: { [Name in keyof Value]?: Join<Value[Name]> };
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

/**
 * Gives the record as the editor knows it afterwards: what was sent as the server keeps it, and the rest as before, since
 * the page still shows that, also without the entries that others have added. Nothing when the user has left the work of
 * the other one alone, or the record is gone, which the user has been told: then the editor keeps what was typed.
 */
export async function saveChanges<Value extends object>(request: SaveRequest<Value>): Promise<Value | undefined> {
  const { known, value, always = false } = request;
  const changed = (Object.keys(value) as (keyof Value)[]).filter((member) => !isEqual(value[member], known[member]));
  if (changed.length === 0 && !always) return known;
  const partOf = (record: Value) =>
    Object.fromEntries(changed.map((member) => [member, record[member]])) as Partial<Value>;
  try {
    const sent = await send(request, changed, partOf);
    if (!sent) return undefined;
    const stored = await request.read().catch(() => undefined);
    return { ...known, ...partOf(stored ?? value), ...sent.joined };
  } catch (failure) {
    if (failure !== GONE && failureStatus(failure) !== 404) throw failure;
    await failureText(failure); // lets the HTTP client have its word, in place of which this one stands
    const [content, key] = [i18n.t('common:changedElsewhere.gone'), i18n.t('common:ziyuanbucunzai')];
    feedback?.message.error({ content, key, duration: 8 });
    return undefined;
  }
}

const GONE = Symbol('gone');

/** Gives what holds work of both; nothing when the work of a colleague shall stay. */
async function send<Value extends object>(
  request: SaveRequest<Value>,
  changed: readonly (keyof Value)[],
  partOf: (record: Value) => Partial<Value>,
): Promise<Pick<Merged<Value>, 'joined'> | undefined> {
  const { write, editor, mayCollide, value } = request;
  const read = async () => {
    const latest = await request.read();
    if (!latest) throw GONE;
    return latest;
  };
  let latest = await read();
  let { changes, replaced, joined } = merge(request, latest, changed);
  while (replaced.length > 0) {
    if (!(await mayReplace(replaced, editor?.()))) return undefined;
    // Whoever took his time has agreed to nothing that came in it.
    const agreed = latest;
    latest = await read();
    ({ changes, replaced, joined } = merge(request, latest, changed));
    if (isEqual(partOf(latest), partOf(agreed))) break;
  }
  try {
    await write(changes);
    if (Object.keys(joined).length > 0) feedback?.message.info(i18n.t('common:changedElsewhere.joined'));
    return { joined };
  } catch (failure) {
    const members = Object.keys(joined) as (keyof Value)[];
    const isRefused = [400, 409, 422].includes(failureStatus(failure) ?? 0);
    if (!mayCollide || members.length === 0 || !isRefused) throw failure;
    const names = members.map((member) => request.nameOf?.[member] ?? '');
    if (!(await mayReplace(names, editor?.()))) return undefined;
    await write(partOf(value));
    return { joined: {} };
  }
}

function merge<Value extends object>(
  { known, value, nameOf = {}, join = {}, isSame = isEqual }: SaveRequest<Value>,
  latest: Value,
  changed: readonly (keyof Value)[],
): Merged<Value> {
  const merged: Merged<Value> = { changes: {}, replaced: [], joined: {} };
  for (const member of changed) {
    merged.changes[member] = value[member];
    if (isSame(latest[member], known[member], member) || isSame(latest[member], value[member], member)) continue;
    const name = nameOf[member] ?? '';
    const both = join[member]?.(known[member], value[member], latest[member]);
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
