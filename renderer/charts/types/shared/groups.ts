import { compareValues } from '../../../kernel/textOrder';
import { sortDirection } from '../../core/data/columns';
import { placesOfMembers } from '../../core/options/nameColours';
import type { OptionTarget } from '../../core/options/target';
import { largestPlaces, MOST_DRAWN } from './largest';

/** Rows sorted by two dimensions. A value is known by its text, and the first row decides the order. */
export interface Groups {
  /** The values of the first dimension. */
  categories: unknown[];
  /** The values of the second one. */
  members: unknown[];
  /** The rows of each category. */
  rowsOf: number[][];
  /** The place of each row's member among the members. */
  memberOf: number[];
}

export const NO_GROUPS: Groups = { categories: [], members: [], rowsOf: [], memberOf: [] };

/** The place of each value among the different ones, and these. */
export function distinctPlaces(values: readonly unknown[]): { distinct: unknown[]; placeOf: number[] } {
  const places = new Map<string, number>();
  const distinct: unknown[] = [];
  const placeOf = values.map((value) => {
    const text = String(value);
    let place = places.get(text);
    if (place === undefined) {
      place = distinct.push(value) - 1;
      places.set(text, place);
    }
    return place;
  });
  return { distinct, placeOf };
}

function groupRows(outer: readonly unknown[], inner: readonly unknown[]): Groups {
  const { distinct: categories, placeOf: categoryOf } = distinctPlaces(outer);
  const { distinct: members, placeOf: memberOf } = distinctPlaces(inner);
  const rowsOf: number[][] = categories.map(() => []);
  for (const [row, category] of categoryOf.entries()) rowsOf[category]!.push(row);
  return { categories, members, rowsOf, memberOf };
}

/** The members behind the known ones, but before a known one that follows them in their group. */
function orderOf({ rowsOf, memberOf }: Groups, known: readonly number[]): number[] {
  const end = -1;
  /** The one before each that has its place. */
  const before = new Map([...known, end].map((member, place) => [member, known[place - 1]]));
  for (const rows of rowsOf) {
    let next = end;
    for (const row of rows.toReversed()) {
      const member = memberOf[row]!;
      if (!before.has(member)) before.set(member, before.get(next)).set(next, member);
      next = member;
    }
  }
  const order: number[] = [];
  for (let member = before.get(end); member !== undefined; member = before.get(member)) order.push(member);
  return order.reverse();
}

/**
 * The members in one order, in all groups and after every filter, unless the author sorts them by their values. It is that of
 * the time when most of them were shown. Those that stand beside each other have the order of their groups, where the first
 * group may lack some.
 */
function inOneOrder(groups: Groups, { dataHandler, memberOrders }: OptionTarget, areBeside = false): Groups {
  const [outer, inner] = dataHandler.renderIndexs;
  const direction = sortDirection(inner?.sort);
  const sortsValues = sortDirection(outer?.sort) && dataHandler.bindMeasures.some(({ sort }) => sortDirection(sort));
  if (!inner || (!direction && sortsValues)) return groups;
  const texts = groups.members.map(String);
  const members = [...texts.keys()];
  const name = inner.field ?? inner.name;
  const widest = memberOrders.get(name) ?? [];
  const isWider = texts.length > widest.length;
  const first = areBeside ? [] : members;
  const shown = new Map(texts.map((text, member) => [text, member]));
  const known = isWider ? first : widest.flatMap((text) => shown.get(text) ?? []);
  const order = direction
    ? members.toSorted((one, other) => direction * compareValues(groups.members[one], groups.members[other]))
    : orderOf(groups, known);
  const ordered = order.map((member) => texts[member]!);
  if (isWider) memberOrders.set(name, ordered);
  const places = new Map(order.map((member, place) => [member, place]));
  const memberOf = groups.memberOf.map((member) => places.get(member)!);
  return {
    ...groups,
    members: order.map((member) => groups.members[member]),
    memberOf,
    rowsOf: groups.rowsOf.map((rows) => rows.toSorted((one, other) => memberOf[one]! - memberOf[other]!)),
  };
}

interface DrawnGroups {
  groups: Groups;
  /** The rows of each category whose members are too small to be drawn. */
  others: number[][];
}

/** The rows of a chart by its two dimensions. Of very many members it has the largest. */
export function drawnGroups(target: OptionTarget, areBeside = false): DrawnGroups {
  const { dataHandler } = target;
  const [outer, inner] = dataHandler.renderIndexs;
  const [measure] = dataHandler.bindMeasures;
  if (!outer || !inner) return { groups: NO_GROUPS, others: [] };
  const rows = groupRows(dataHandler.getDataByColumn(outer.uuid), dataHandler.getDataByColumn(inner.uuid));
  const groups = inOneOrder(rows, target, areBeside);
  const { members, memberOf, rowsOf } = groups;
  if (!measure || members.length <= MOST_DRAWN) return { groups, others: [] };
  // All take their colours, in the order of their bars or layers, so that none has another one as soon as it is drawn.
  const coloured = areBeside ? new Set(rowsOf.flat().map((row) => memberOf[row]!)) : members.keys();
  const names = Array.from(coloured, (member) => String(dataHandler.formatValue(inner, members[member]) ?? ''));
  placesOfMembers(target, names);
  const sizes = members.map(() => 0);
  const values = dataHandler.getDataByColumn(measure.uuid);
  for (const [row, member] of memberOf.entries()) sizes[member]! += Math.abs(Number(values[row]) || 0);
  const largest = largestPlaces(sizes);
  const places = new Map(largest.map((member, place) => [member, place]));
  const isDrawn = (row: number) => places.has(memberOf[row]!);
  return {
    groups: {
      ...groups,
      members: largest.map((member) => members[member]),
      memberOf: memberOf.map((member) => places.get(member) ?? -1),
      rowsOf: rowsOf.map((own) => own.filter(isDrawn)),
    },
    others: rowsOf.map((own) => own.filter((row) => !isDrawn(row))),
  };
}

/** The row of each member at each category; of several the last one. Nothing where a member has none. */
export function rowsOfMembers({ categories, members, rowsOf, memberOf }: Groups): (number | undefined)[][] {
  const rows = members.map(() => new Array<number | undefined>(categories.length).fill(undefined));
  rowsOf.forEach((own, category) => {
    for (const row of own) rows[memberOf[row]!]![category] = row;
  });
  return rows;
}
