import type { Axis, AxisHit } from '../contracts';

/** Neighbours of one size, or of sizes that were measured one by one. `end` is the first index behind them. */
export interface Run {
  first: number;
  end: number;
  size: number | MeasuredSizes;
}

const BLOCK = 256;

/**
 * Sums of sizes that follow no rule. Only those of whole blocks are kept, which for a million rows takes 30 KB; the rest
 * is asked for again.
 */
export class MeasuredSizes {
  private readonly starts: Float64Array;

  constructor(
    count: number,
    private readonly sizeOf: (index: number) => number,
  ) {
    this.starts = new Float64Array(Math.ceil(count / BLOCK) + 1);
    for (let index = 0, sum = 0; index < count; index++) {
      sum += sizeOf(index);
      this.starts[Math.floor(index / BLOCK) + 1] = sum;
    }
  }

  start(index: number): number {
    const block = Math.floor(index / BLOCK);
    let sum = this.starts[block]!;
    for (let before = block * BLOCK; before < index; before++) sum += this.sizeOf(before);
    return sum;
  }

  /** The index that a distance from the first one falls into. */
  at(distance: number): number {
    let [low, high] = [0, this.starts.length - 2];
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if (this.starts[middle]! <= distance) low = middle;
      else high = middle - 1;
    }
    let index = low * BLOCK;
    for (let end = this.starts[low]! + this.sizeOf(index); end <= distance; end += this.sizeOf(index)) index++;
    return index;
  }
}

/** Lays runs over others: where both have an index, `over` counts. Both lists are in order. */
export function overlay(base: readonly Run[], over: readonly Run[]): Run[] {
  const runs: Run[] = [];
  let next = 0;
  for (const run of base) {
    let first = run.first;
    while (next < over.length && over[next]!.end <= first) next++;
    for (let at = next; at < over.length && over[at]!.first < run.end; at++) {
      const above = over[at]!;
      if (above.first > first) runs.push({ ...run, first, end: above.first });
      runs.push({ ...above, first: Math.max(above.first, first), end: Math.min(above.end, run.end) });
      first = Math.min(above.end, run.end);
    }
    if (first < run.end) runs.push({ ...run, first });
  }
  return runs;
}

/** Positions by running sums over runs, so that a million rows of one height are as quick as ten. */
export class RunAxis implements Axis {
  revision = 0;
  private runs: Run[] = [];
  private starts: number[] = [];
  private length = 0;
  private isCurrent = false;

  /** `layout` covers every index from 0, without gaps. It is asked again after `invalidate`, when somebody reads. */
  constructor(private readonly layout: () => Run[]) {}

  invalidate(): void {
    if (!this.isCurrent) return;
    this.isCurrent = false;
    this.revision++;
  }

  private update(): void {
    if (this.isCurrent) return;
    this.isCurrent = true;
    this.runs = this.layout();
    this.starts = [];
    this.length = 0;
    for (const run of this.runs) {
      this.starts.push(this.length);
      this.length += sumOf(run, run.end);
    }
  }

  get count(): number {
    this.update();
    return this.runs.at(-1)?.end ?? 0;
  }

  total(): number {
    this.update();
    return this.length;
  }

  size(index: number): number {
    this.update();
    const run = this.runs[this.runAt((candidate) => candidate.first <= index)];
    if (!run || index < run.first || index >= run.end) return 0;
    return typeof run.size === 'number' ? run.size : run.size.start(index + 1) - run.size.start(index);
  }

  start(index: number): number {
    this.update();
    const place = this.runAt((candidate) => candidate.first <= index);
    const run = this.runs[place];
    return run ? this.starts[place]! + sumOf(run, Math.min(Math.max(index, run.first), run.end)) : 0;
  }

  at(distance: number): AxisHit {
    this.update();
    const last = this.count - 1;
    if (distance >= this.length) {
      return { index: last, start: this.length - this.size(last), size: this.size(last), beyond: true };
    }
    const place = this.runAt((_, position) => this.starts[position]! <= Math.max(distance, 0));
    const run = this.runs[place]!;
    const inside = Math.max(distance, 0) - this.starts[place]!;
    const index =
      typeof run.size === 'number' ? evenIndex(run, inside, run.size) : run.size.at(run.size.start(run.first) + inside);
    return { index, start: this.start(index), size: this.size(index), beyond: false };
  }

  /** The last run for which the test holds, as it does for all before it. */
  private runAt(test: (run: Run, position: number) => boolean): number {
    let low = 0;
    let high = this.runs.length - 1;
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if (test(this.runs[middle]!, middle)) low = middle;
      else high = middle - 1;
    }
    return low;
  }
}

const sumOf = (run: Run, end: number): number =>
  typeof run.size === 'number' ? (end - run.first) * run.size : run.size.start(end) - run.size.start(run.first);

const evenIndex = ({ first, end }: Run, distance: number, size: number) =>
  Math.min(first + Math.floor(distance / size), end - 1);
