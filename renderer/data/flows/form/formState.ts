import type { FieldSchema } from '../../../contracts/flow';
import type { Json } from '../../../contracts/widget';
import type { FormProblem } from './problems';
import { getAt, setAt, type ValuePath } from './values';

/** The one value of a form. Each field hears of every change and draws itself only when its own part is another one. */
export class FormState {
  #values: Json;
  #problems: readonly FormProblem[] = [];
  readonly #listeners = new Set<() => void>();
  /** Called after a change of the user. */
  onChange?: (values: Json) => void;

  constructor(values: Json) {
    this.#values = values;
  }

  get values(): Json {
    return this.#values;
  }

  get problems(): readonly FormProblem[] {
    return this.#problems;
  }

  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  get(path: ValuePath): unknown {
    return getAt(this.#values, path);
  }

  set(path: ValuePath, next: unknown): void {
    if (Object.is(this.get(path), next)) return;
    this.#values = setAt(this.#values, path, next);
    this.#problems = this.#problems.filter((problem) => !touches(problem.path, path));
    this.#tell();
    this.onChange?.(this.#values);
  }

  /** Gives fields that have just come their first values; what the form holds already stays. */
  add(values: Json): void {
    this.#values = { ...this.#values, ...values };
    this.#tell();
  }

  /** Grows when a field changes on which others depend. */
  drives = 0;

  drive(): void {
    this.drives += 1;
    this.#tell();
  }

  /** What the user is led to after a check. It stays the same while the problems are mended. */
  revealed?: FormProblem;

  setProblems(problems: readonly FormProblem[]): void {
    this.#problems = problems;
    this.revealed = problems[0];
    this.#tell();
  }

  #tell(): void {
    for (const listener of this.#listeners) listener();
  }
}

const touches = (one: ValuePath, other: ValuePath) => {
  const length = Math.min(one.length, other.length);
  return one.slice(0, length).every((step, index) => step === other[index]);
};

/** The fields that the server works out from others of the same form. */
export class DynamicFields {
  fields: readonly FieldSchema[];
  /** Why there are none, after a failure. */
  reason?: string;
  isLoading = false;
  /** The keys of all that there have been. */
  readonly former = new Set<string>();
  #timer?: ReturnType<typeof setTimeout>;
  #task?: AbortController;
  #running?: Promise<void>;
  #waiting = 0;
  readonly #listeners = new Set<() => void>();
  /** Grows with each change, for React to see one. */
  version = 0;

  constructor(
    fields: readonly FieldSchema[],
    private readonly load: (signal: AbortSignal) => Promise<FieldSchema[]>,
    private readonly explain: (failure: unknown) => Promise<string>,
  ) {
    this.fields = fields;
  }

  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  /** Waits until the user pauses; an answer to an older question is dropped. */
  renewSoon(): void {
    this.#task?.abort();
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.renew(), PAUSE_MS);
    this.#change({ isLoading: true });
  }

  renew(): Promise<void> {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#task?.abort();
    const task = new AbortController();
    this.#task = task;
    this.#change({ isLoading: true });
    this.#running = this.#read(task.signal);
    return this.#running;
  }

  /** The fields in force, once they are there; nothing when they could not be read. */
  async settled(): Promise<readonly FieldSchema[] | undefined> {
    this.#waiting += 1;
    while (this.isLoading) {
      // A newer change has taken the place of the question, or the form has closed.
      if (this.#timer || this.#task?.signal.aborted) void this.renew();
      await this.#running;
    }
    this.#waiting -= 1;
    return this.reason === undefined ? this.fields : undefined;
  }

  /** The form has closed. A test that was started in it still gets its fields. */
  stop = (): void => {
    if (this.#waiting) return;
    clearTimeout(this.#timer);
    this.#task?.abort();
  };

  async #read(signal: AbortSignal): Promise<void> {
    try {
      const fields = await this.load(signal);
      if (!signal.aborted) this.#change({ fields, reason: undefined, isLoading: false });
    } catch (failure) {
      if (signal.aborted) return;
      const reason = await this.explain(failure);
      if (!signal.aborted) this.#change({ reason, isLoading: false });
    }
  }

  #change(next: Partial<Pick<DynamicFields, 'fields' | 'reason' | 'isLoading'>>): void {
    for (const { key } of this.fields) this.former.add(key);
    Object.assign(this, next);
    this.version += 1;
    for (const listener of this.#listeners) listener();
  }
}

/** How long a form waits after a change before it asks the server what follows from it. */
export const PAUSE_MS = 300;
