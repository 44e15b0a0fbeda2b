/** Timers may be a little early, and a clock would then show the second that is just ending. */
const EARLY_MS = 20;
/** Shorter periods would only keep the page busy. */
const LEAST_MS = 100;
/** Browsers take a longer wait for none at all. */
const MOST_MS = 2 ** 31 - 1;

/** A saved period in milliseconds, or the usual one where it says nothing. */
export const readPeriod = (period: unknown, usual: number): number => {
  const given = Number(period);
  return given > 0 && Number.isFinite(given) ? Math.min(MOST_MS, Math.max(LEAST_MS, given)) : usual;
};

/**
 * What a widget does by the clock: turning its tabs or pages, scrolling, telling the time. It does one such thing at a time,
 * and its `CLEAR_LOOP` stops it, also when the widget ends.
 */
export class WidgetTimer {
  #timer?: ReturnType<typeof setTimeout>;
  #period = 0;
  #origin = 0;
  /** When the next step is to be taken. */
  #due = 0;

  /**
   * Takes a step in every period from now on, or from a given moment. Whoever starts it again with the same period keeps
   * its rhythm: data that come every few seconds would never let a slow page turn. A step that is due by then is still taken.
   */
  start(period: number, step: (now: number) => void, origin?: number): void {
    this.stop();
    const next = () => {
      const passed = Date.now() + EARLY_MS - this.#origin;
      return (Math.floor(passed / period) + 1) * period + this.#origin;
    };
    if (period === this.#period) {
      // The clock of the computer may have been set back.
      this.#due = Math.min(this.#due, next());
    } else {
      this.#period = period;
      this.#origin = origin ?? Date.now();
      this.#due = next();
    }
    const wait = () => {
      this.#timer = setTimeout(() => {
        const due = this.#due;
        this.#due = next();
        wait();
        step(Math.max(Date.now(), due));
      }, this.#due - Date.now());
    };
    wait();
  }

  stop(): void {
    clearTimeout(this.#timer);
  }
}
