import { h } from '../base/h';

export interface WheelItem {
  value: number;
  label: string;
}

interface WheelOptions {
  /** The class names' beginning, "lm-mobile-date-picker". */
  prefix: string;
  /** Stands behind every label. */
  unit: string;
  onChange: (value: number) => void;
}

const ITEM_HEIGHT = 40;
const VISIBLE_COUNT = 5;
/** Blank rows, so that the first and the last item can reach the middle. */
const PAD_COUNT = Math.floor(VISIBLE_COUNT / 2);

/** A strip of values under a window; the one in its middle is chosen. It is moved by a finger, a mouse wheel or the arrow keys. */
export class Wheel {
  readonly el: HTMLElement;
  private readonly strip: HTMLElement;
  private items: readonly WheelItem[] = [];
  private selectedIndex = 0;
  /** How far the strip is moved down, in pixels. */
  private offset = 0;

  constructor(private readonly options: WheelOptions) {
    this.strip = h('div', `${options.prefix}-column-inner`).el;
    this.el = h('div', `${options.prefix}-column`)
      .css('height', `${VISIBLE_COUNT * ITEM_HEIGHT}px`)
      .attr('tabindex', 0)
      .on('keydown', (event) => this.onKeyDown(event))
      .child(this.strip).el;
    this.bindTouch();
    this.el.addEventListener(
      'wheel',
      (event) => {
        event.preventDefault();
        this.choose(this.selectedIndex + (event.deltaY > 0 ? 1 : -1));
      },
      { passive: false },
    );
  }

  /** Shows new items with the given value in the middle, or the first one, and returns what it shows. */
  setItems(items: readonly WheelItem[], value: number): number | undefined {
    const { prefix, unit } = this.options;
    this.items = items;
    const blank = () => h('div', `${prefix}-column-item`);
    const rows = items.map(({ label }) => blank().children(label, h('span', `${prefix}-unit`).innerText(unit)));
    const pads = () => Array.from({ length: PAD_COUNT }, blank);
    const all = [...pads(), ...rows, ...pads()].map((row) => row.css('height', `${ITEM_HEIGHT}px`).el);
    this.strip.replaceChildren(...all);
    const place = items.findIndex((item) => item.value === value);
    this.moveTo(Math.max(place, 0), false);
    return items[this.selectedIndex]?.value;
  }

  private choose(index: number): void {
    const place = Math.max(0, Math.min(index, this.items.length - 1));
    this.moveTo(place, true);
    const item = this.items[place];
    if (item) this.options.onChange(item.value);
  }

  private moveTo(index: number, animated: boolean): void {
    const selected = `${this.options.prefix}-column-item-selected`;
    this.strip.children[this.selectedIndex + PAD_COUNT]?.classList.remove(selected);
    this.selectedIndex = index;
    this.strip.children[index + PAD_COUNT]?.classList.add(selected);
    this.strip.style.transition = animated ? 'transform 0.3s' : 'none';
    this.shift(-index * ITEM_HEIGHT);
  }

  private shift(offset: number): void {
    this.offset = offset;
    this.strip.style.transform = `translateY(${offset}px)`;
  }

  private onKeyDown(event: KeyboardEvent): void {
    const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
    if (!step) return;
    event.preventDefault();
    this.choose(this.selectedIndex + step);
  }

  private bindTouch(): void {
    let start = 0;
    this.el.addEventListener(
      'touchstart',
      (event) => {
        start = this.offset - event.touches[0]!.clientY;
        this.strip.style.transition = 'none';
      },
      { passive: true },
    );
    this.el.addEventListener(
      'touchmove',
      (event) => {
        event.preventDefault();
        this.shift(start + event.touches[0]!.clientY);
      },
      { passive: false },
    );
    for (const type of ['touchend', 'touchcancel'] as const) {
      this.el.addEventListener(type, () => this.choose(Math.round(-this.offset / ITEM_HEIGHT)));
    }
  }
}
