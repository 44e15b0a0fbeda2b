/*
 * Swaps the global functions that start and stop listeners, timers and observers for wrappers that
 * keep a ledger while `run` works, then asserts that the ledger, the elements under the body and
 * the body's inline style show nothing left over. A start adds an entry under a key that the
 * matching stop can build again, and the stop deletes it. The wrappers sit on prototypes and on
 * `window`, so whatever else our code starts meanwhile is noted too.
 */
import { expect } from 'vitest';

type Restore = () => void;

/** Replaces a method until the returned function is called. */
function patch<Target extends object, Name extends keyof Target>(
  target: Target,
  name: Name,
  replace: (original: Target[Name]) => Target[Name],
): Restore {
  const original = target[name];
  target[name] = replace(original);
  return () => {
    target[name] = original;
  };
}

/** The line of our own code that is at work, or nothing when it is the test or the test runner. */
function origin(): string | undefined {
  // The innermost matching frame comes first in the stack, so the answer is the line that made the
  // call. With no match `note` skips the entry.
  const lines = new Error().stack?.split('\n') ?? [];
  return lines.find((line) => line.includes('/renderer/') && !/leakCheck|\.test\./.test(line))?.trim();
}

/**
 * Runs a widget from its construction to its `destroy`, and fails when it leaves a listener, a timer, an observer or an
 * element behind. Listeners on the widget's own elements go with them.
 */
export async function expectNoLeaks(run: () => unknown): Promise<void> {
  // Observers are keyed by themselves, so one `disconnect` clears them however many targets they
  // had. Listeners and timers have text keys.
  const left = new Map<unknown, { what: string; from: string; target?: EventTarget }>();
  const note = (key: unknown, what: string, target?: EventTarget) => {
    const from = origin();
    if (from) left.set(key, { what, from, target });
  };

  const ids = new WeakMap<object, number>();
  const idOf = (value: object) => ids.get(value) ?? ids.set(value, Math.random()).get(value)!;
  // The DOM tells listeners apart by target, type, callback and capture flag alone, so `true` and
  // `{ capture: true }` must give the same key.
  const listenerKey = (target: EventTarget, type: string, listener: object, options: unknown) => {
    const capture = typeof options === 'object' ? (options as AddEventListenerOptions | null)?.capture : options;
    return `${idOf(target)} ${type} ${idOf(listener)} ${Boolean(capture)}`;
  };

  const restores: Restore[] = [
    patch(
      EventTarget.prototype,
      'addEventListener',
      (original) =>
        function (this: EventTarget, type, listener, options) {
          // A bare `addEventListener(...)` has no `this` in a module and means the window.
          if (listener)
            note(listenerKey(this ?? window, type, listener, options), `listener "${type}"`, this ?? window);
          original.call(this, type, listener, options);
        },
    ),
    patch(
      EventTarget.prototype,
      'removeEventListener',
      (original) =>
        function (this: EventTarget, type, listener, options) {
          if (listener) left.delete(listenerKey(this ?? window, type, listener, options));
          original.call(this, type, listener, options);
        },
    ),
  ];

  // The third value tells whether firing ends the timer, so that it needs no stop.
  const timers = [
    ['setTimeout', 'clearTimeout', true],
    ['setInterval', 'clearInterval', false],
    ['requestAnimationFrame', 'cancelAnimationFrame', true],
  ] as const;
  for (const [start, stop, once] of timers) {
    const target = window as unknown as Record<string, (...values: unknown[]) => unknown>;
    restores.push(
      patch(target, start, (original) => (callback, ...rest) => {
        const id = original!.call(
          window,
          (...values: unknown[]) => {
            if (once) left.delete(`${start} ${id}`);
            (callback as (...values: unknown[]) => void)(...values);
          },
          ...rest,
        );
        // Timers and animation frames count their ids separately, so the name keeps timeout 5
        // apart from frame 5.
        note(`${start} ${id}`, start);
        return id;
      }),
      patch(target, stop, (original) => (id) => {
        left.delete(`${start} ${id}`);
        original!.call(window, id);
      }),
    );
  }

  for (const observer of [ResizeObserver, IntersectionObserver, MutationObserver]) {
    const prototype = observer.prototype as { observe(...values: unknown[]): void; disconnect(): void };
    restores.push(
      patch(
        prototype,
        'observe',
        (original) =>
          function (this: unknown, ...values) {
            note(this, observer.name);
            original.apply(this, values);
          },
      ),
      patch(
        prototype,
        'disconnect',
        (original) =>
          function (this: unknown) {
            left.delete(this);
            original.call(this);
          },
      ),
    );
  }

  const elementsBefore = new Set(document.querySelectorAll('body *'));
  const styleBefore = document.body.style.cssText;
  try {
    await run();
  } finally {
    // Goes before the assertions and also when `run` throws, or later tests would run on patched
    // globals.
    for (const restore of restores) restore();
  }

  // Timers and observers have no target and the window is no node, so these entries stay; only
  // listeners on detached nodes are let go.
  const stillThere = [...left.values()].filter(({ target }) => !(target instanceof Node) || target.isConnected);
  expect(stillThere.map(({ what, from }) => `${what} ${from}`)).toEqual([]);
  expect([...document.querySelectorAll('body *')].filter((element) => !elementsBefore.has(element))).toEqual([]);
  expect(document.body.style.cssText).toBe(styleBefore);
}
