import { textOf } from '../../../kernel/frame/Column';
import { isMissing } from '../../../kernel/records';
import type { BranchAxis } from './contracts';
import { breaksOf, groupAt, startsWhere } from './segments';

/** Items that stand together, the last one excluded, with the values of the levels down to this one. */
export interface Group {
  start: number;
  end: number;
  /** -1 for all items. */
  level: number;
}

/** Whether a branch is folded, by its key. */
export type IsFolded = (key: string) => boolean;

/**
 * Combinations of dimension values, in the order in which a table shows them: equal outer values stand together, each where
 * it came first. As in the data layer, values are equal when their texts are.
 */
export class Grouping {
  /** By item its place in the data. */
  readonly order: readonly number[];
  readonly #starts: readonly Int32Array[];
  readonly #places = new Map<number, ReadonlyMap<string, number>>();

  constructor(
    readonly axis: BranchAxis,
    count: number,
    readonly depth: number,
    private readonly read: (place: number, level: number) => unknown,
  ) {
    this.order = gather([...Array(count).keys()], depth, (place, level) => textOf(read(place, level)));
    const text = (item: number, level: number) => textOf(this.value(item, level));
    const breaks = breaksOf(count, depth, (item, level) => text(item, level) === text(item - 1, level));
    this.#starts = Array.from({ length: depth }, (_, level) => startsWhere(count, (item) => breaks[item]! <= level));
  }

  get count(): number {
    return this.order.length;
  }

  value(item: number, level: number): unknown {
    return this.read(this.order[item]!, level);
  }

  /** The group of a level that holds an item. */
  groupOf(item: number, level: number): Group {
    if (level < 0) return { start: 0, end: this.count, level };
    const starts = this.#starts[level]!;
    const place = groupAt(starts, item);
    return { start: starts[place]!, end: starts[place + 1]!, level };
  }

  groupsAt(level: number): Group[] {
    if (level < 0) return this.count > 0 ? [this.groupOf(0, level)] : [];
    const starts = this.#starts[level]!;
    return Array.from(starts.subarray(0, -1), (start, place) => ({ start, end: starts[place + 1]!, level }));
  }

  prefix({ start, level }: Group): unknown[] {
    return Array.from({ length: level + 1 }, (_, above) => this.value(start, above));
  }

  /** Stays the same whatever else comes with new data. */
  keyOf(group: Group): string {
    const axis = this.axis === 'group' ? 'group' : `pivot-${this.axis}`;
    return `${axis}:${group.level}:${prefixKey(this.prefix(group))}`;
  }

  /** Whether there is something below a group to fold away. */
  isBranch({ start, end, level }: Group): boolean {
    if (level >= this.depth - 1) return false;
    if (this.axis === 'group' || end - start > 1) return end - start > 1;
    return Array.from({ length: this.depth - level - 1 }).some(
      (_, below) => !isMissing(this.value(start, level + 1 + below)),
    );
  }

  branches(): Group[] {
    return Array.from({ length: Math.max(0, this.depth - 1) }, (_, level) => this.groupsAt(level))
      .flat()
      .filter((group) => this.isBranch(group));
  }

  /** What shows of it: folded branches as one, all else item by item. */
  visible(isFolded: IsFolded | undefined): Group[] {
    const shown: Group[] = [];
    for (let item = 0; item < this.count; ) {
      const group = (isFolded && this.#foldedAt(item, isFolded)) || {
        start: item,
        end: item + 1,
        level: this.depth - 1,
      };
      shown.push(group);
      item = group.end;
    }
    return shown;
  }

  /** The outermost folded branch that begins with an item. */
  #foldedAt(item: number, isFolded: IsFolded): Group | undefined {
    for (let level = 0; level < this.depth - 1; level++) {
      const group = this.groupOf(item, level);
      if (group.start === item && this.isBranch(group) && isFolded(this.keyOf(group))) return group;
    }
    return undefined;
  }

  /** The first item of the group with these values; -1 when there is none. */
  find(prefix: readonly unknown[]): number {
    const level = prefix.length - 1;
    if (level < 0) return 0;
    let places = this.#places.get(level);
    if (!places) {
      places = new Map(this.groupsAt(level).map((group) => [prefixKey(this.prefix(group)), group.start]));
      this.#places.set(level, places);
    }
    return places.get(prefixKey(prefix)) ?? -1;
  }
}

const prefixKey = (prefix: readonly unknown[]) => JSON.stringify(prefix.map(textOf));

function gather(
  places: number[],
  depth: number,
  textAt: (place: number, level: number) => string,
  level = 0,
): number[] {
  if (level === depth || places.length < 2) return places;
  const groups = new Map<string, number[]>();
  for (const place of places) {
    const text = textAt(place, level);
    const group = groups.get(text);
    if (group) group.push(place);
    else groups.set(text, [place]);
  }
  return [...groups.values()].flatMap((group) => gather(group, depth, textAt, level + 1));
}
