/**
 * Joins what two people have made of the same record, each beginning with the same: what only one of them has changed is
 * his, and where both have changed the same, the `own` work counts and the clash is named.
 *
 *   const joinSteps = joinLists<Step>({ keyOf: ({ id }) => id, nameOf: ({ name }) => name });
 *   const { value, clashes } = joinSteps(before, own, theirs);
 */
import isEqual from 'lodash/isEqual';
import { safeEntries } from './records';

export interface Joined<Value> {
  value: Value;
  /** What both have changed, as users call it; "" where it has no name of its own. */
  clashes: string[];
}

export type Join<Value> = (before: Value, own: Value, theirs: Value) => Joined<Value>;

type JoinOfLists<Entry> = <List extends readonly Entry[] | undefined>(
  ...versions: Parameters<Join<List>>
) => Joined<List>;

/** For what is one decision: of two halves comes nothing that anybody meant. */
export function joinWhole<Value>(before: Value, own: Value, theirs: Value): Joined<Value> {
  if (isEqual(own, before)) return { value: theirs, clashes: [] };
  return { value: own, clashes: isEqual(theirs, before) || isEqual(theirs, own) ? [] : [''] };
}

interface ListOptions<Entry> {
  /** What makes an entry the same one after a change. Without it entries are known by their content and their place. */
  keyOf?(entry: Entry): unknown;
  nameOf?(entry: Entry): string | undefined;
  /** For entries that both have changed. */
  join?: Join<Entry>;
  /** Another order means something, so that two may clash in it. */
  isOrdered?: boolean;
}

type Keyed<Entry> = ReadonlyMap<string, Entry>;

/** For lists whose entries stand for themselves, such as members, columns or steps. */
export function joinLists<Entry>(options: ListOptions<Entry> = {}): JoinOfLists<Entry> {
  const { keyOf, nameOf, join = joinWhole, isOrdered = false } = options;
  return (before, own, theirs) => {
    const first = before ?? [];
    const keyed = (list: readonly Entry[] = []) => (keyOf ? byKey(list, keyOf) : byPlace(first, list));
    const [old, mine, others] = [keyed(first), keyed(own), keyed(theirs)];
    const clashes: string[] = [];
    const joined = new Map<string, Entry>();
    const clash = (entry: Entry, parts: readonly string[] = []) => {
      const named = parts.filter(Boolean);
      clashes.push(...(named.length > 0 ? named : [nameOf?.(entry) ?? '']));
    };
    for (const key of new Set([...mine.keys(), ...others.keys()])) {
      const [known, held, other] = [old.get(key), mine.get(key), others.get(key)] as [Entry, Entry, Entry];
      if (mine.has(key) && others.has(key)) {
        const entry = join(known, held, other);
        joined.set(key, entry.value);
        if (entry.clashes.length > 0) clash(held, entry.clashes);
      } else if (!old.has(key)) joined.set(key, mine.has(key) ? held : other);
      else if (!isEqual(mine.has(key) ? held : other, known)) {
        // One has changed what the other one has taken out.
        if (mine.has(key)) joined.set(key, held);
        clash(known);
      }
    }
    const order = joinOrders(old, mine, others);
    if (order.isClash && isOrdered && clashes.length === 0) clashes.push('');
    const entries = order.keys.flatMap((key) => (joined.has(key) ? [joined.get(key)] : []));
    return { value: entries as readonly unknown[] as typeof own, clashes };
  };
}

/** Lists of ids, names or addresses: nobody changes an entry. */
export const joinValues: JoinOfLists<unknown> = joinLists<unknown>({ keyOf: (entry) => entry });

interface RecordOptions<Value extends object> {
  /** How members are joined. */
  members?: { readonly [Name in keyof Value]?: Join<Value[Name]> };
  /** For all others; by default each is one decision. */
  join?: Join<Value[keyof Value]>;
  nameOf?(name: string, value: Value[keyof Value]): string | undefined;
  /** The order of its members means something, as that of the fields in a form. */
  isOrdered?: boolean;
}

/** For records whose members stand for themselves. */
export function joinRecords<Value extends object | undefined>(
  options: RecordOptions<NonNullable<Value>> = {},
): Join<Value> {
  type Member = [name: string, value: NonNullable<Value>[keyof NonNullable<Value>]];
  const { members = {}, join = joinWhole, nameOf, isOrdered } = options;
  const joinMembers = joinLists<Member>({
    keyOf: ([name]) => name,
    nameOf: ([name, value]) => nameOf?.(name, value),
    isOrdered,
    join(known, [name, held], [, other]) {
      const own = Object.hasOwn(members, name) ? (members[name as keyof typeof members] as typeof join) : join;
      const { value, clashes } = own(known?.[1] as Member[1], held, other);
      return { value: [name, value], clashes };
    },
  });
  return (...versions) => {
    const [before, own, theirs] = versions.map((record) => safeEntries(record ?? {}) as Member[]) as [
      ...Parameters<Join<Member[]>>,
    ];
    const { value, clashes } = joinMembers(before, own, theirs);
    return { value: Object.fromEntries(value) as Value, clashes };
  };
}

/** Several entries with one key are told apart by their order. */
function byKey<Entry>(list: readonly Entry[], keyOf: (entry: Entry) => unknown): Keyed<Entry> {
  const keyed = new Map<string, Entry>();
  for (const entry of list) put(keyed, String(keyOf(entry)), entry);
  return keyed;
}

function put<Entry>(keyed: Map<string, Entry>, key: string, entry: Entry): void {
  let free = key;
  for (let number = 2; keyed.has(free); number += 1) free = `${key} ${number}`;
  keyed.set(free, entry);
}

/**
 * Entries by their place in the list `before`. Those with the same content are found again, and what is left between them
 * counts as changed, in its order.
 */
function byPlace<Entry>(before: readonly Entry[], list: readonly Entry[]): Keyed<Entry> {
  const keyed = new Map<string, Entry>();
  const places = new Map<string, number[]>();
  for (const [index, entry] of before.entries()) {
    const text = JSON.stringify(entry);
    const alike = places.get(text);
    if (alike) alike.push(index);
    else places.set(text, [index]);
  }
  let place = 0;
  let left: Entry[] = [];
  const placeLeft = (end: number) => {
    for (const entry of left) {
      // What two people add alike is one entry: the answer to the first save may have been lost.
      if (place >= end) put(keyed, `new ${JSON.stringify(entry)}`, entry);
      else keyed.set(String(place++), entry);
    }
    left = [];
  };
  for (const entry of list) {
    const found = places.get(JSON.stringify(entry))?.find((index) => index >= place);
    if (found === undefined) {
      left.push(entry);
      continue;
    }
    placeLeft(found);
    keyed.set(String(found), entry);
    place = found + 1;
  }
  placeLeft(before.length);
  return keyed;
}

/** The order of the one who has changed it; what only the other one has follows on what it follows there. */
function joinOrders(old: Keyed<unknown>, mine: Keyed<unknown>, others: Keyed<unknown>) {
  const common = (one: Keyed<unknown>, other: Keyed<unknown>) => [...one.keys()].filter((key) => other.has(key));
  const isMoved = (list: Keyed<unknown>) => !isEqual(common(list, old), common(old, list));
  const [own, theirs] = [isMoved(mine), isMoved(others)];
  const [lead, rest] = theirs && !own ? [others, mine] : [mine, others];
  const keys = [...lead.keys()];
  let last = -1;
  for (const key of rest.keys()) {
    if (lead.has(key)) last = keys.indexOf(key);
    else keys.splice(++last, 0, key);
  }
  return { keys, isClash: own && theirs && !isEqual(common(mine, others), common(others, mine)) };
}
