import type { DashboardConfig } from '../../../contracts/dashboard';
import type { Designer } from '../engine/Designer';

const MOST = 20;

/** What the assistant has changed since the last save. Each proposal is one step, and can be taken back by one click. */
export class Proposals {
  /** The records before them, the latest last. */
  #before: readonly DashboardConfig[] = [];

  constructor(private readonly designer: Designer) {}

  get count(): number {
    return this.#before.length;
  }

  show(next: DashboardConfig): void {
    const before = this.designer.config;
    this.designer.edit({ kind: 'layerUpdate' }, next);
    if (this.designer.config !== before) this.#before = [...this.#before, before].slice(-MOST);
  }

  takeBack(): void {
    const before = this.#before.at(-1);
    this.#before = this.#before.slice(0, -1);
    if (before) this.designer.edit({ kind: 'layerUpdate' }, before);
  }

  keep(): void {
    this.#before = [];
  }
}
