/** Changes of one field that follow each other within this time are one step: a dragged slider, a typed word. */
const JOIN_MS = 500;

/** The steps of an editor that holds one record and never writes into it: a step back is the record before. */
export class History<State> {
  #past: State[] = [];
  #future: State[] = [];
  #state: State;
  #joins?: { key: string; until: number };
  readonly #limit: number;

  constructor(first: State, limit = 50) {
    this.#state = first;
    this.#limit = limit;
  }

  get state(): State {
    return this.#state;
  }

  get canUndo(): boolean {
    return this.#past.length > 0;
  }

  get canRedo(): boolean {
    return this.#future.length > 0;
  }

  /** A step of the user. Those with the same `key` join while they follow each other quickly, or for as long as nothing else is done. */
  push(next: State, key?: string, joins: 'quickly' | 'always' = 'quickly'): void {
    if (next === this.#state) return;
    const now = performance.now();
    const isSameStep = key !== undefined && this.#joins?.key === key && now < this.#joins.until && this.canUndo;
    if (!isSameStep) this.#past = [...this.#past, this.#state].slice(-this.#limit);
    this.#joins = key === undefined ? undefined : { key, until: joins === 'always' ? Infinity : now + JOIN_MS };
    this.#future = [];
    this.#state = next;
  }

  /** No step: what the program completes by itself, such as fields that have been read. */
  replace(next: State): void {
    this.#state = next;
  }

  /** In all steps at once: what somebody else has done to the record, and no step back may undo. */
  amend(change: (state: State) => State): void {
    this.#past = this.#past.map(change);
    this.#future = this.#future.map(change);
    this.#state = change(this.#state);
  }

  undo(): State {
    return this.#step(this.#past, this.#future);
  }

  redo(): State {
    return this.#step(this.#future, this.#past);
  }

  #step(from: State[], to: State[]): State {
    this.#joins = undefined;
    if (from.length === 0) return this.#state;
    to.push(this.#state);
    this.#state = from.pop()!;
    return this.#state;
  }
}
