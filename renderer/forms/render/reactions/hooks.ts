/*
 * Gives a field's scripts a memory between runs: kept values, memoized results, and effects with
 * their cleanups, found again purely by the order of the calls. createHooks serves one run, with
 * counters at zero over a state that outlives it. Effects wait in a queue until runEffects, and
 * endHooks calls the cleanups that remain.
 */
import { type Callable, copyData } from '../../../kernel/script/members';

interface Effect {
  cleanup?: unknown;
  dependencies?: unknown[];
}

/** What a field's scripts keep from one run to the next, by the place of the call in the script. */
export interface HookState {
  observables: unknown[];
  memos: { value: unknown; dependencies: unknown[] }[];
  effects: Effect[];
}

export const newHookState = (): HookState => ({ observables: [], memos: [], effects: [] });

/**
 * No list counts as changed, so an effect without one runs each time, while $memo falls back to []
 * and computes once. Object.is lets NaN equal itself.
 */
const isUnchanged = (stored: unknown[] | undefined, given: unknown): boolean =>
  stored !== undefined &&
  Array.isArray(given) &&
  stored.length === given.length &&
  given.every((entry, place) => Object.is(entry, stored[place]));

/** The hook functions of one run, and its effects, which come after the script. */
export function createHooks(state: HookState, warn: (error: unknown) => void) {
  // A call skipped in one run would move the later calls of its kind to another's place.
  const position = { observable: 0, memo: 0, effect: 0 };
  const queue: (() => void)[] = [];
  return {
    names: {
      $observable(initial: unknown) {
        const place = position.observable++;
        if (place >= state.observables.length) state.observables.push(copyData(initial, true));
        return state.observables[place];
      },
      $memo(factory: Callable, dependencies: unknown[] = []) {
        const place = position.memo++;
        const stored = state.memos[place];
        if (stored && isUnchanged(stored.dependencies, dependencies)) return stored.value;
        const value = factory();
        state.memos[place] = { value, dependencies };
        return value;
      },
      $effect(work: Callable, dependencies?: unknown[]) {
        const place = position.effect++;
        queue.push(() => {
          const stored = state.effects[place];
          if (stored && isUnchanged(stored.dependencies, dependencies)) return;
          endEffect(stored);
          // Noted before the work starts, so that work that throws leaves no old cleanup to run
          // twice, and isn't tried again while its given dependencies stay the same.
          state.effects[place] = { dependencies };
          try {
            state.effects[place] = { dependencies, cleanup: work() };
          } catch (error) {
            warn(error);
          }
        });
      },
    },
    runEffects() {
      for (const run of queue) run();
    },
  };
}

function endEffect(effect: Effect | undefined): void {
  if (typeof effect?.cleanup !== 'function') return;
  try {
    effect.cleanup();
  } catch {
    // What it began ends with the form at the latest.
  }
}

export const endHooks = (state: HookState): void => state.effects.forEach(endEffect);
