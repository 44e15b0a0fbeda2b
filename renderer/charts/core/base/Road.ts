/** What a drawing waits for, and what follows. */
export interface Journey {
  /** Nothing when all is there. */
  prepare(stop: AbortSignal): Promise<void> | undefined;
  /** Runs at once when there was nothing to wait for. */
  arrive(): void;
  fail(error: unknown): void;
}

/**
 * Lets a widget draw when all is there that it needs. The newest call wins: it stops the one before it, and whoever
 * waits for that one waits for the newest instead.
 */
export class Road {
  #stop: AbortController | null = null;
  #settled: Promise<void> | null = null;
  #settle: (() => void) | null = null;

  go({ prepare, arrive, fail }: Journey): Promise<void> | undefined {
    this.#stop?.abort();
    const stop = new AbortController();
    this.#stop = stop;
    const end = (step: () => void) => {
      if (this.#stop !== stop) return;
      this.#stop = null;
      try {
        step();
      } finally {
        // The step itself may have set out again.
        if (!this.#stop) this.#finish();
      }
    };
    let pending: Promise<void> | undefined;
    try {
      pending = prepare(stop.signal);
    } catch (error) {
      end(() => fail(error));
      return undefined;
    }
    if (!pending) {
      end(arrive);
      return undefined;
    }
    this.#settled ??= new Promise((resolve) => {
      this.#settle = resolve;
    });
    pending.then(
      () => end(arrive),
      (error) => end(() => fail(error)),
    );
    return this.#settled;
  }

  /** Nothing arrives any more, until the next call. */
  callOff(): void {
    this.#stop?.abort();
    this.#stop = null;
    this.#finish();
  }

  #finish(): void {
    this.#settle?.();
    this.#settle = this.#settled = null;
  }
}
