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
 */
import isEqual from 'lodash/isEqual';
import { i18n, listText } from '../../core/translations';
import { showConfirm } from '../dialog/showConfirm';

interface SaveRequest<Value extends object> {
  /** What the server had when the editor last read or wrote the record. */
  known: Value;
  /** What it shall be. */
  value: Value;
  /** The record as the server has it now. */
  read(): Promise<Value>;
  write(changes: Partial<Value>): Promise<unknown>;
  /** What users call the members that two may have changed. */
  nameOf?: { [Name in keyof Value]?: string };
  /** Where the server keeps more in a member than its author sees. */
  isSame?(one: Value[keyof Value], other: Value[keyof Value], member: keyof Value): boolean;
}

/** Gives the record as the server has it afterwards. Nothing when the user has left the work of the other one alone. */
export async function saveChanges<Value extends object>({
  known,
  value,
  read,
  write,
  nameOf = {},
  isSame = isEqual,
}: SaveRequest<Value>): Promise<Value | undefined> {
  const members = Object.keys(value) as (keyof Value)[];
  const changed = members.filter((member) => !isEqual(value[member], known[member]));
  if (changed.length === 0) return known;
  const latest = await read();
  const isNewer = (member: keyof Value) =>
    !isSame(latest[member], known[member], member) && !isSame(latest[member], value[member], member);
  const both = changed.filter(isNewer);
  if (both.length > 0 && !(await mayReplace(both.map((member) => nameOf[member] ?? '').filter(Boolean)))) {
    return undefined;
  }
  const changes = Object.fromEntries(changed.map((member) => [member, value[member]])) as Partial<Value>;
  await write(changes);
  // As the server keeps it, which may be written in another way.
  return read().catch(() => ({ ...latest, ...changes }));
}

/** Asks whether the work of somebody else, in the members of these names, shall go. */
export const mayReplace = (names: readonly string[]): Promise<boolean> =>
  new Promise((resolve) => {
    showConfirm({
      title: i18n.t('common:changedElsewhere.title'),
      content: i18n.t('common:changedElsewhere.content', {
        context: names.length > 0 ? 'named' : undefined,
        names: listText([...names]),
      }),
      okText: i18n.t('common:changedElsewhere.replace'),
      onOk: () => resolve(true),
      onCancel: () => resolve(false),
    });
  });
