import type { Group } from './Grouping';

/** Some of the items of a grouping. */
export class ItemSet {
  /** By item how many of those before it belong to the set, and behind them the count of all. */
  readonly #before: Uint32Array;

  private constructor(has: Uint8Array) {
    this.#before = new Uint32Array(has.length + 1);
    for (let item = 0; item < has.length; item++) this.#before[item + 1] = this.#before[item]! + has[item]!;
  }

  static all(count: number): ItemSet {
    return new ItemSet(new Uint8Array(count).fill(1));
  }

  filter(isLeft: (item: number) => boolean): ItemSet {
    const has = new Uint8Array(this.#before.length - 1);
    for (let item = 0; item < has.length; item++) if (this.has(item) && isLeft(item)) has[item] = 1;
    return new ItemSet(has);
  }

  get size(): number {
    return this.#before.at(-1)!;
  }

  sizeOf({ start, end }: Pick<Group, 'start' | 'end'>): number {
    return this.#before[end]! - this.#before[start]!;
  }

  has = (item: number): boolean => this.#before[item + 1]! > this.#before[item]!;

  hasPartOf = (group: Group): boolean => this.sizeOf(group) > 0;
}
