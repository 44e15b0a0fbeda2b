import { h } from '../base/h';
import { MOST_DRAWN_ROWS } from '../base/VirtualRows';

/** "responsive" shows as many tags as fit on one line. */
export type MaxTagCount = number | 'responsive' | null;

interface TagLineOptions<Value> {
  className: string;
  /** Goes on the line while it shows only as many tags as fit. */
  responsiveClass?: string;
  /** The text field behind the tags. */
  search?: HTMLElement | null;
  renderTag: (value: Value) => HTMLElement;
  /** The last tag, which counts those without room. */
  renderRest: (count: number) => HTMLElement;
}

const GAP = 4;

/** The chosen values of a field, each as a tag. */
export class TagLine<Value> {
  readonly el: HTMLElement;
  private tags: HTMLElement[] = [];

  constructor(private readonly options: TagLineOptions<Value>) {
    this.el = h('div', options.className).child(options.search).el;
  }

  /** So many values that nobody can look through their tags never take more than one line. */
  render(values: readonly Value[], maxTagCount: MaxTagCount | undefined): void {
    for (const tag of this.tags.splice(0)) tag.remove();
    const most = maxTagCount ?? (values.length > MOST_DRAWN_ROWS ? 'responsive' : values.length);
    const { responsiveClass } = this.options;
    if (responsiveClass) this.el.classList.toggle(responsiveClass, most === 'responsive');
    if (most === 'responsive') {
      this.renderFitting(values);
      return;
    }
    const shown = values.slice(0, most);
    for (const value of shown) this.add(this.options.renderTag(value));
    if (shown.length < values.length) this.add(this.options.renderRest(values.length - shown.length));
  }

  /** Tags are added until the line is full. */
  private renderFitting(values: readonly Value[]): void {
    const { search, renderTag, renderRest } = this.options;
    const available = this.el.clientWidth - (search ? GAP : 0);
    const restWidth = values.length > 1 ? this.measureRestTag(values.length) : 0;
    let total = 0;
    for (const [place, value] of values.entries()) {
      const tag = renderTag(value);
      this.add(tag);
      total += tag.offsetWidth + GAP;
      const isLast = place === values.length - 1;
      // One pixel more, since widths are read in whole pixels.
      if (total + (isLast ? 0 : restWidth) + 1 <= available) continue;
      this.tags.pop()!.remove();
      this.add(renderRest(values.length - place));
      return;
    }
  }

  private measureRestTag(count: number): number {
    const trial = this.options.renderRest(count);
    this.el.append(trial);
    const width = trial.offsetWidth + GAP;
    trial.remove();
    return width;
  }

  /** The text field never leaves the page, so that it keeps the focus. */
  private add(tag: HTMLElement): void {
    this.el.insertBefore(tag, this.options.search ?? null);
    this.tags.push(tag);
  }
}
