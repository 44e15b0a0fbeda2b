import { scrollSideways } from '../../../../widgets/base/events';
import { revealWithin } from '../../../../widgets/base/revealWithin';

const STEPS: Readonly<Record<string, (place: number, count: number) => number>> = {
  ArrowLeft: (place, count) => (place + count - 1) % count,
  ArrowUp: (place, count) => (place + count - 1) % count,
  ArrowRight: (place, count) => (place + 1) % count,
  ArrowDown: (place, count) => (place + 1) % count,
  Home: () => 0,
  End: (_place, count) => count - 1,
};

interface TabStripOptions {
  /** Marks the open tab. */
  activeClass: string;
  /** The user opens a tab. */
  open(key: string): void;
}

/** The tabs of a container, beside or below each other. It follows pointer and keys, and keeps the open tab in view. */
export class TabStrip {
  readonly #tabs = new Map<string, HTMLElement>();
  #shown = '';

  constructor(
    readonly el: HTMLElement,
    private readonly options: TabStripOptions,
  ) {
    el.setAttribute('role', 'tablist');
    el.addEventListener('wheel', scrollSideways);
    el.addEventListener('keydown', (event) => this.#press(event));
  }

  /** Takes tabs, each with a key. Those that are there already stay: a new strip takes the focus from whoever is in it. */
  setTabs<Item>(items: readonly Item[], keyOf: (item: Item) => string, draw: (item: Item) => HTMLElement): void {
    const state = JSON.stringify(items);
    if (state === this.#shown) return;
    this.#shown = state;
    this.#tabs.clear();
    for (const item of items) {
      const key = keyOf(item);
      const tab = draw(item);
      this.#tabs.set(key, tab);
      tab.setAttribute('role', 'tab');
      // The canvas of a designer would begin to drag the container.
      tab.addEventListener('pointerdown', (event) => event.stopPropagation());
      tab.addEventListener('click', () => this.options.open(key));
    }
    this.el.replaceChildren(...this.#tabs.values());
  }

  /** Shows which tab is open. */
  mark(active: string): void {
    for (const [key, tab] of this.#tabs) {
      const isActive = key === active;
      tab.classList.toggle(this.options.activeClass, isActive);
      tab.setAttribute('aria-selected', String(isActive));
      tab.tabIndex = isActive ? 0 : -1;
      if (isActive) revealWithin(this.el, tab);
    }
  }

  #press(event: KeyboardEvent): void {
    const keys = [...this.#tabs.keys()];
    const place = keys.findIndex((key) => this.#tabs.get(key) === event.target);
    const step = STEPS[event.key];
    if (place < 0 || !step) return;
    event.preventDefault();
    const key = keys[step(place, keys.length)]!;
    this.options.open(key);
    this.#tabs.get(key)?.focus({ preventScroll: true });
  }
}
