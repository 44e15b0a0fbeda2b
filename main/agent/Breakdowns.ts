const MOST_BREAKDOWNS = 5;

/**
 * Records wait behind one that the server can't take at the moment. When it breaks down over the same one again and again,
 * it is the record that it can't take, and those behind it go on.
 */
export class Breakdowns {
  private readonly counts = new Map<string, number>();

  /** Whether those behind a record wait, now that the server has answered it with this status. */
  holdUpOthers(id: string, status: number): boolean {
    if (status !== 500) return true;
    const count = (this.counts.get(id) ?? 0) + 1;
    this.counts.set(id, count);
    return count < MOST_BREAKDOWNS;
  }
}
