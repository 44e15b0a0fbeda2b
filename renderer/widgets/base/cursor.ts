import './cursor.css';
import { nameActiveEntry } from './activeEntry';
import { getPrefix } from './config';

/** Right and down, as parts of a step. */
const DIRECTIONS: Record<string, readonly [x: number, y: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** What lies aside has to be so many times nearer than what lies straight ahead. */
const DETOUR = 3;

/**
 * The choice of a panel that the arrow keys point at, while the focus stays in the field. A choice that is pointed at
 * hears of it by the event "point", and Enter clicks it.
 */
export class Cursor {
  private pointed: HTMLElement | null = null;
  private place: { x: number; y: number } | null = null;

  /** Without a selector of their own, choices are told by `aria-selected`. */
  constructor(
    private readonly panel: HTMLElement,
    private readonly choices = '[aria-selected]:not([aria-disabled=true])',
  ) {}

  /** Points at nothing, so that the next arrow key begins at what is chosen. */
  reset(): void {
    if (this.pointed) nameActiveEntry(null);
    this.pointed?.classList.remove(this.className);
    this.pointed = null;
    this.place = null;
  }

  /** Returns whether the key meant something. */
  press(key: string): boolean {
    const direction = DIRECTIONS[key];
    if (direction) {
      const next = this.place ? this.nearest(...direction) : this.first();
      if (next) this.point(next);
      return true;
    }
    if (key !== 'Enter' || !this.pointed?.isConnected) return false;
    // A check box or radio button in a choice chooses it also where a click on the rest only expands it.
    (this.pointed.querySelector('label') ?? this.pointed).click();
    return true;
  }

  /** Points at what has come into the place of a choice that was drawn anew. */
  restore(): void {
    if (!this.place || this.pointed?.isConnected) return;
    const { x, y } = this.place;
    const way = (choice: Element) => Math.hypot(this.centreOf(choice).x - x, this.centreOf(choice).y - y);
    const [nearest] = this.list().sort((a, b) => way(a) - way(b));
    if (nearest) this.point(nearest);
  }

  private get className(): string {
    return `${getPrefix()}-pointed`;
  }

  /** The centre of a choice inside the panel, which may be moving or growing into its place just now. */
  private centreOf(choice: Element): { x: number; y: number } {
    const panel = this.panel.getBoundingClientRect();
    const { left, top, width, height } = choice.getBoundingClientRect();
    return {
      x: ((left + width / 2 - panel.left) * this.panel.offsetWidth) / panel.width,
      y: ((top + height / 2 - panel.top) * this.panel.offsetHeight) / panel.height,
    };
  }

  private list(): HTMLElement[] {
    return [...this.panel.querySelectorAll<HTMLElement>(this.choices)].filter((choice) => choice.offsetWidth > 0);
  }

  private first(): HTMLElement | undefined {
    const choices = this.list();
    const isMarked = (name: string) => choices.find((choice) => choice.getAttribute(name) === 'true');
    return isMarked('aria-selected') ?? isMarked('aria-current') ?? choices[0];
  }

  private nearest(x: number, y: number): HTMLElement | undefined {
    const from = this.pointed?.isConnected ? this.centreOf(this.pointed) : this.place!;
    let best: { choice: HTMLElement; way: number } | undefined;
    for (const choice of this.list()) {
      const to = this.centreOf(choice);
      const [right, down] = [to.x - from.x, to.y - from.y];
      const ahead = right * x + down * y;
      const way = ahead + DETOUR * (Math.abs(right * y) + Math.abs(down * x));
      if (ahead >= 1 && (!best || way < best.way)) best = { choice, way };
    }
    return best?.choice;
  }

  private point(choice: HTMLElement): void {
    this.pointed?.classList.remove(this.className);
    this.pointed = choice;
    choice.classList.add(this.className);
    choice.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    this.place = this.centreOf(choice);
    nameActiveEntry(choice);
    choice.dispatchEvent(new Event('point'));
  }
}
