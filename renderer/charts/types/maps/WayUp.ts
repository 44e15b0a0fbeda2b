import { loadIconFont } from '../../../platform/iconFont';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { chartshow } from '../../core/base/chartshow';

/** The button that leads one level up. It shows while the pointer is over the map, where there is a level above. */
export class WayUp {
  readonly #icon = h('button', 'drillUpBtn btn fa fa-sort-amount-desc fa-flip-vertical')
    .attr('type', 'button')
    .css({ cursor: 'pointer', padding: '4px', border: 'none', background: 'none', color: 'inherit' });
  readonly #box = h('div', 'btns').child(this.#icon).css({
    display: 'none',
    position: 'absolute',
    zIndex: '99',
    right: '30px',
    top: '30px',
    fontSize: '20px',
  });
  #isOver = false;

  constructor(
    private readonly holder: ElementWrapper,
    private readonly isOpen: () => boolean,
    goUp: () => void,
  ) {
    this.#icon.on('click.stop', goUp);
    holder.on('mouseenter', () => this.#hover(true));
    // The browser may believe that a finger has been there before, or is gone at once.
    holder.on('pointerdown', () => this.#hover(true));
    holder.on('mouseleave', () => this.#hover(window.matchMedia('(hover: none)').matches));
  }

  #hover(isOver: boolean): void {
    this.#isOver = isOver;
    if (isOver) void loadIconFont();
    this.update();
  }

  update(): void {
    this.#box.is_show(this.#isOver && this.isOpen());
  }

  /** Puts the button over a drawing. A new one clears the element of all that it held. */
  place(color: string): void {
    const text = chartshow.t('fanhuishangyiji');
    this.#icon.attr({ title: text, 'aria-label': text });
    this.#box.css('color', color);
    if (!this.#box.el.isConnected) this.holder.child(this.#box);
    this.update();
  }
}
