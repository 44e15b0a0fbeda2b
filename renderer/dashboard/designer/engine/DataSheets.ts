import type { DataSource } from '../../../contracts/dashboard';
import type { DesignerOptions } from '../../../contracts/designer';
import { isOnServer } from '../../runtime/data/parameters';
import { keyOf, type Sheet } from '../right/datasets';

/** Reads what the server says of the datasets. Each comes by itself, and none is asked for twice at the same time. */
export class DataSheets {
  /** By the keys of their datasets. What could not be read again stays. */
  readonly known = new Map<string, Sheet>();
  readonly #reading = new Set<string>();
  readonly #lost = new Set<string>();
  /** Another one, whenever something about them is new. */
  revision = 0;
  #isEnded = false;

  constructor(
    private readonly read: DesignerOptions['biDataConfig'],
    private readonly changed: () => void,
  ) {}

  isReading(source: DataSource): boolean {
    return this.#reading.has(keyOf(source));
  }

  /** Whether the last try failed. */
  isLost(source: DataSource): boolean {
    return this.#lost.has(keyOf(source));
  }

  /** Reads those that nobody has asked for yet, or all of them again. */
  async load(sources: readonly DataSource[], isAgain = false): Promise<void> {
    const isWanted = (source: DataSource) =>
      isOnServer(source) &&
      source.id !== undefined &&
      !this.isReading(source) &&
      (isAgain || !(this.known.has(keyOf(source)) || this.isLost(source)));
    const wanted = sources.filter(isWanted);
    if (wanted.length === 0) return;
    for (const source of wanted) this.#reading.add(keyOf(source));
    this.#tell();
    await Promise.all(wanted.map((source) => this.#load(source)));
  }

  async #load(source: DataSource): Promise<void> {
    const key = keyOf(source);
    try {
      this.known.set(key, await this.read(source.id!));
      this.#lost.delete(key);
    } catch {
      this.#lost.add(key);
    }
    this.#reading.delete(key);
    this.#tell();
  }

  #tell(): void {
    this.revision += 1;
    if (!this.#isEnded) this.changed();
  }

  destroy(): void {
    this.#isEnded = true;
  }
}
