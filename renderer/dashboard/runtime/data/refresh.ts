/*
 * Counts up by 1000 from each start and hands the total to a callback; a separate filter asks
 * every widget whether such a total makes it due.
 */
import type { RuntimeWidget } from '../widget';

const SECOND = 1000;

/** Asks once a second which widgets are due. */
export class RefreshTimer {
  #timer?: ReturnType<typeof setInterval>;

  constructor(private readonly tick: (milliseconds: number) => void) {}

  start(): void {
    // Otherwise a second start would leave the earlier interval running with no handle to clear
    // it.
    this.stop();
    let count = 0;
    this.#timer = setInterval(() => {
      count += SECOND;
      this.tick(count);
    }, SECOND);
  }

  stop(): void {
    clearInterval(this.#timer);
  }
}

export const dueWidgets = (widgets: readonly RuntimeWidget[], milliseconds: number): RuntimeWidget[] =>
  widgets.filter((widget) => widget.tick(milliseconds));
