import './controls.css';
import { cssPrefix } from '../../../../charts/core/base/cssPrefix';
import type { FilterStyle } from '../../../../charts/core/frame/filterStyle';
import { type ElementWrapper, h } from '../../../../widgets/base/h';
import { labelPlace } from '../../../../widgets/base/ValueWidget';
import { dressControl } from './styles';

interface FrameHost {
  readonly controlEl: ElementWrapper;
  readonly titleContainer: { titleEl: { el: ElementWrapper; needShow: boolean } };
}

/** The elements of a control: the mark of a missing value, and the box in which its field stands. */
export class ControlFrame {
  readonly box: ElementWrapper;
  readonly #el = h('div', `${cssPrefix}-chart_container`);
  readonly #required = h('span', `${cssPrefix}-required`).innerText('*').attr('aria-hidden', true);
  /** Names the field where no title shows. */
  readonly #title = h('div', `${cssPrefix}-chart-title`);

  constructor(host: FrameHost, boxClass: string) {
    this.box = h('div', `${cssPrefix}-control_box ${cssPrefix}-${boxClass}`);
    host.controlEl.addClass(`${cssPrefix}-control`).child(this.#el.children(this.#required, this.#title, this.box));
    const { titleEl } = host.titleContainer;
    labelPlace(this.box.el, titleEl.needShow ? titleEl.el.el : this.#title.el);
  }

  dress(look: FilterStyle, { title, space }: { title: string; space: unknown }): void {
    this.#title.innerText(title);
    this.#el.css('paddingTop', `${Number(space) || 0}px`);
    dressControl(this.#el, look);
  }

  /** Keeps the place of the mark, so that the field doesn't move when it comes and goes. */
  setRequired(isRequired: boolean, isMissing: boolean): void {
    this.#required.is_show(isRequired).css('opacity', isMissing ? 1 : 0);
  }
}
