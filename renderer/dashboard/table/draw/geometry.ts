import type { Range } from '../model/spans';

/** The sizes of all rows or all columns in pixels, and where each one begins. */
export class AxisGeometry {
  /** Where each item begins, and behind the last one; nothing while all are of one size. */
  #offsets: Float64Array | null = null;

  constructor(
    readonly count: number,
    readonly defaultSize: number,
  ) {}

  /** Items of their own sizes. */
  static of(sizes: ArrayLike<number>): AxisGeometry {
    const geometry = new AxisGeometry(sizes.length, 0);
    geometry.#offsets = new Float64Array(sizes.length + 1);
    for (let index = 0; index < sizes.length; index++) {
      geometry.#offsets[index + 1] = geometry.#offsets[index]! + sizes[index]!;
    }
    return geometry;
  }

  get totalSize(): number {
    return this.getOffset(this.count);
  }

  get sizes(): number[] {
    return Array.from({ length: this.count }, (_, index) => this.getSize(index));
  }

  getSize(index: number): number {
    return this.#offsets ? this.#offsets[index + 1]! - this.#offsets[index]! : this.defaultSize;
  }

  getOffset(index: number): number {
    return this.#offsets ? this.#offsets[index]! : index * this.defaultSize;
  }

  /** The item at an offset; before the first one the first, behind the last one the last. */
  findIndex(offset: number): number {
    const last = Math.max(0, this.count - 1);
    const offsets = this.#offsets;
    if (!offsets) return Math.min(last, Math.max(0, Math.floor(offset / this.defaultSize) || 0));
    let [low, high] = [0, last];
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if (offsets[middle]! <= offset) low = middle;
      else high = middle - 1;
    }
    return low;
  }

  /** The items in a window, and `overscan` more on each side. */
  getVisibleRange(offset: number, size: number, overscan: number): Range {
    if (this.count === 0) return { start: 0, end: 0 };
    const last = this.findIndex(offset + size);
    const end = last + (this.getOffset(last) < offset + size ? 1 : 0);
    return {
      start: Math.max(0, this.findIndex(offset) - overscan),
      end: Math.min(this.count, end + overscan),
    };
  }
}
