import { h } from '../base/h';
import { CLOSE_OUTLINED_SVG, icon } from '../base/icons';

/** "responsive" shows as many tags as fit on one line. */
export type MaxTagCount = number | 'responsive' | null;

interface TagLineOptions<Value> {
  /** The class names' beginning, "lm-select-selection". */
  prefix: string;
  /** The text field behind the tags. */
  search: HTMLElement | null;
  labelOf: (value: Value) => string;
  onRemove: (value: Value) => void;
}

const GAP = 4;

/** The chosen values of a select, each with a cross, and a last tag that counts those without room. */
export class TagLine<Value> {
  readonly el: HTMLElement;
  private tags: HTMLElement[] = [];

  constructor(private readonly options: TagLineOptions<Value>) {
    this.el = h('div', `${options.prefix}-tags`).child(options.search).el;
  }

  render(values: readonly Value[], maxTagCount: MaxTagCount | undefined): void {
    for (const tag of this.tags.splice(0)) tag.remove();
    const responsive = maxTagCount === 'responsive';
    this.el.classList.toggle(`${this.options.prefix}-tags-responsive`, responsive);
    if (responsive) {
      this.renderFitting(values);
      return;
    }
    const shown = values.slice(0, maxTagCount ?? values.length);
    for (const value of shown) this.add(this.tag(value));
    if (shown.length < values.length) this.add(this.restTag(values.length - shown.length));
  }

  private renderFitting(values: readonly Value[]): void {
    for (const value of values) this.add(this.tag(value));
    const available = this.el.clientWidth - (this.options.search ? GAP : 0);
    const restWidth = values.length > 1 ? this.measureRestTag(values.length) : 0;
    const widths = this.tags.map((tag) => tag.offsetWidth + GAP);
    let total = 0;
    let fitting = 0;
    for (const [place, width] of widths.entries()) {
      const isLast = place === widths.length - 1;
      // One pixel more, since widths are read in whole pixels.
      if (total + width + (isLast ? 0 : restWidth) + 1 > available) break;
      total += width;
      fitting++;
    }
    const hidden = this.tags.splice(fitting);
    for (const tag of hidden) tag.remove();
    if (hidden.length > 0) this.add(this.restTag(hidden.length));
  }

  private measureRestTag(count: number): number {
    const trial = this.restTag(count);
    this.el.append(trial);
    const width = trial.offsetWidth + GAP;
    trial.remove();
    return width;
  }

  /** The text field never leaves the page, so that it keeps the focus. */
  private add(tag: HTMLElement): void {
    this.el.insertBefore(tag, this.options.search);
    this.tags.push(tag);
  }

  private tag(value: Value): HTMLElement {
    const { prefix, labelOf, onRemove } = this.options;
    const label = labelOf(value);
    const remove = icon(CLOSE_OUTLINED_SVG, `${prefix}-item-remove`);
    return h('span', `${prefix}-item-tag`)
      .attr('title', label)
      .children(
        h('span', `${prefix}-item-tag-content`).innerText(label),
        h(remove).on('click.stop', () => onRemove(value)),
      ).el;
  }

  private restTag(count: number): HTMLElement {
    const { prefix } = this.options;
    return h('span', `${prefix}-item-tag ${prefix}-item-rest`).innerText(`+${count}`).el;
  }
}
