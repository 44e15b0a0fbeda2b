/** Timers may be a little early, and a clock would then show the second that is just ending. */
const EARLY_MS = 20;
/** Shorter periods would only keep the page busy. */
const LEAST_MS = 100;

/** A saved period in milliseconds, or the usual one where it says nothing. */
export const readPeriod = (period: unknown, usual: number): number => {
  const given = Number(period);
  return given > 0 && Number.isFinite(given) ? Math.max(LEAST_MS, given) : usual;
};

/**
 * What a widget does by the clock: turning its tabs or pages, scrolling, telling the time. It does one such thing at a time,
 * and its `CLEAR_LOOP` stops it, also when the widget ends.
 */
export class WidgetTimer {
  #timer?: ReturnType<typeof setTimeout>;
  #period = 0;
  #origin = 0;

  /**
   * Takes a step in every period from now on, or from a given moment. Whoever starts it again with the same period keeps
   * its rhythm: data that come every few seconds would never let a slow page turn.
   */
  start(period: number, step: (now: number) => void, origin?: number): void {
    this.stop();
    if (period !== this.#period) {
      this.#period = period;
      this.#origin = origin ?? Date.now();
    }
    const waitForNext = () => {
      const passed = Date.now() + EARLY_MS - this.#origin;
      const due = (Math.floor(passed / period) + 1) * period + this.#origin;
      this.#timer = setTimeout(() => {
        waitForNext();
        step(Math.max(Date.now(), due));
      }, due - Date.now());
    };
    waitForNext();
  }

  stop(): void {
    clearTimeout(this.#timer);
  }
}
