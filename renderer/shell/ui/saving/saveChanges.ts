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
  /** Who has changed the record last, where the server tells; asked after `read`. */
  editor?(): string | undefined;
  /** Also when nothing has changed, such as steps whose result the server computes anew. Then `write` gets no changes. */
  always?: boolean;
  /** Where the server keeps more in a member than its author sees. */
  isSame?(one: Value[keyof Value], other: Value[keyof Value], member: keyof Value): boolean;
}

/**
 * Gives the record as the editor knows it afterwards: what was sent as the server keeps it, and the rest as before, since
 * the page still shows that. Nothing when the user has left the work of the other one alone.
 */
export async function saveChanges<Value extends object>({
  known,
  value,
  read,
  write,
  nameOf = {},
  editor,
  always = false,
  isSame = isEqual,
}: SaveRequest<Value>): Promise<Value | undefined> {
  const members = Object.keys(value) as (keyof Value)[];
  const changed = members.filter((member) => !isEqual(value[member], known[member]));
  if (changed.length === 0 && !always) return known;
  const latest = await read();
  const isNewer = (member: keyof Value) =>
    !isSame(latest[member], known[member], member) && !isSame(latest[member], value[member], member);
  const both = changed.filter(isNewer);
  const names = both.map((member) => nameOf[member] ?? '').filter(Boolean);
  if (both.length > 0 && !(await mayReplace(names, editor?.()))) return undefined;
  const partOf = (record: Value) =>
    Object.fromEntries(changed.map((member) => [member, record[member]])) as Partial<Value>;
  await write(partOf(value));
  const stored = await read().catch(() => value);
  return { ...known, ...partOf(stored) };
}

/** Asks whether the work of somebody else, in the members of these names, shall go. */
const mayReplace = (names: readonly string[], editor: string | undefined): Promise<boolean> =>
  new Promise((resolve) => {
    showConfirm({
      title: i18n.t('common:changedElsewhere.title'),
      content: i18n.t('common:changedElsewhere.content', {
        context: names.length > 0 ? (editor ? 'by' : 'named') : undefined,
        names: listText([...names]),
        editor,
      }),
      okText: i18n.t('common:changedElsewhere.replace'),
      type: 'error',
      onOk: () => resolve(true),
      onCancel: () => resolve(false),
    });
  });
