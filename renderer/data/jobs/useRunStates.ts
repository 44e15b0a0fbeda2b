import { useEffect, useMemo, useRef } from 'react';
import type { Id } from '../../contracts/widget';
import { onBackOnline } from '../../shell/core/networkStatus';

const NEXT_MS = 2000;
/** After questions without an answer; the last one stays. */
const PATIENCE_MS = [2000, 4000, 8000, 30_000];

interface RunStates {
  read(ids: Id[]): Promise<{ id: Id; status: number }[]>;
  /** Milliseconds until the first question. */
  first: number;
  onState(id: Id, status: number): void;
  /** Gets the runs that were followed together, once the last of them has ended. */
  onEnd(ids: Id[]): void;
}

export const isUnderWay = (status: unknown): boolean => Number(status) === 1 || Number(status) === 2;

/** Follows runs until they end. One timer for a page, however many runs; it stops with the page. */
export function useRunStates(options: RunStates): { follow(ids: Id[]): void } {
  const latest = useRef(options);
  useEffect(() => {
    latest.current = options;
  });
  const follower = useMemo(() => new RunFollower(() => latest.current), []);
  useEffect(() => follower.start(), [follower]);
  return follower;
}

class RunFollower {
  /** What was started together, and what of it still runs. */
  #groups: { ids: Id[]; left: Set<string> }[] = [];
  #timer?: ReturnType<typeof setTimeout>;
  #failures = 0;
  #turn = 0;
  readonly #options: () => RunStates;

  constructor(options: () => RunStates) {
    this.#options = options;
  }

  start(): () => void {
    const end = onBackOnline(() => this.#groups.length > 0 && void this.#ask());
    return () => {
      end();
      clearTimeout(this.#timer);
      this.#turn += 1;
      this.#groups = [];
    };
  }

  readonly follow = (ids: Id[]): void => {
    if (!ids.length) return;
    const isFirst = this.#groups.length === 0;
    this.#groups.push({ ids, left: new Set(ids.map(String)) });
    if (isFirst) this.#askIn(this.#options().first);
  };

  #askIn(delay: number): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.#ask(), delay);
  }

  async #ask(): Promise<void> {
    clearTimeout(this.#timer);
    this.#turn += 1;
    const turn = this.#turn;
    const groups = [...this.#groups]; // others may be added meanwhile
    const ids = new Map(groups.flatMap((group) => group.ids.map((id) => [String(id), id] as const)));
    const asked = [...ids].filter(([key]) => groups.some(({ left }) => left.has(key)));
    try {
      const states = await this.#options().read(asked.map(([, id]) => id));
      if (turn !== this.#turn) return;
      if (!Array.isArray(states)) throw new TypeError('No list of states');
      this.#failures = 0;
      this.#take(groups, new Map(states.map(({ id, status }) => [String(id), status])), ids);
    } catch {
      if (turn !== this.#turn) return;
      this.#failures += 1;
      return this.#askIn(PATIENCE_MS[this.#failures - 1] ?? PATIENCE_MS.at(-1)!);
    }
    if (this.#groups.length) this.#askIn(NEXT_MS);
  }

  /** A run that the server doesn't name has ended. */
  #take(groups: { ids: Id[]; left: Set<string> }[], states: Map<string, number>, ids: Map<string, Id>): void {
    const { onState, onEnd } = this.#options();
    for (const [key, status] of states) if (ids.has(key)) onState(ids.get(key)!, status);
    for (const group of groups) {
      for (const key of group.left) if (!isUnderWay(states.get(key))) group.left.delete(key);
      if (group.left.size) continue;
      this.#groups = this.#groups.filter((one) => one !== group);
      onEnd(group.ids);
    }
  }
}
