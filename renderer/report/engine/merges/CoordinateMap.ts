/** The output rows of each template row. Most follow one another, so that runs are kept, not rows. */
export class CoordinateMap {
  readonly #runs = new Map<number, number[]>();

  /** One output row, or all from the first to the last. */
  add(templateRow: number, first: number, last = first): void {
    const runs = this.#runs.get(templateRow);
    if (!runs) this.#runs.set(templateRow, [first, last]);
    else if (runs.at(-1) === first - 1) runs[runs.length - 1] = last;
    else runs.push(first, last);
  }

  addAll(other: CoordinateMap): void {
    for (const [templateRow, runs] of other.#runs) {
      const known = this.#runs.get(templateRow);
      if (!known) this.#runs.set(templateRow, [...runs]);
      else for (const row of runs) known.push(row);
    }
  }

  /** The first and the last row of each run, in the order in which they were written. */
  *runsOf(templateRow: number): Iterable<[first: number, last: number]> {
    const runs = this.#runs.get(templateRow) ?? [];
    for (let place = 0; place < runs.length; place += 2) yield [runs[place]!, runs[place + 1]!];
  }

  /** All output rows of a template row, in the same order. */
  *getExpandedRows(templateRow: number): Iterable<number> {
    for (const [first, last] of this.runsOf(templateRow)) for (let row = first; row <= last; row++) yield row;
  }

  count(templateRow: number): number {
    const runs = this.#runs.get(templateRow) ?? [];
    return runs.reduce((sum, row, place) => (place % 2 === 0 ? sum - row + 1 : sum + row), 0);
  }

  /** Whether each copy of a template row is followed by one of another, as far below as in the template. */
  standTogether(templateRow: number, last: number): boolean {
    if (templateRow === last) return true;
    if (this.count(templateRow) !== this.count(last)) return false;
    const others = this.getExpandedRows(last)[Symbol.iterator]();
    for (const row of this.getExpandedRows(templateRow)) {
      if (others.next().value !== row + last - templateRow) return false;
    }
    return true;
  }

  /** The first and the last output row; nothing for a template row that has none. */
  span(templateRow: number): [first: number, last: number] | undefined {
    const runs = this.#runs.get(templateRow);
    return runs && [runs.reduce((a, b) => Math.min(a, b)), runs.reduce((a, b) => Math.max(a, b))];
  }
}
