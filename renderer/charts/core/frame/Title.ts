import { type ElementWrapper, h } from '../../../widgets/base/h';
import type { ContainerSettings } from '../../contracts';
import { cssPrefix } from '../base/cssPrefix';
import type { LMChart } from '../LMChart';

const DEFAULT_HEIGHT = 36;
const DEFAULT_WIDTH = 120;

const pixels = (value: unknown, fallback: number) => {
  const size = Number.parseFloat(String(value));
  return size > 0 ? size : fallback;
};

/** The size of a title box, in pixels and as CSS lengths. */
export function resolveTitleLayout({ title, titleStyle }: ContainerSettings) {
  const height = pixels(title?.titleHeight ?? titleStyle?.height, DEFAULT_HEIGHT);
  const width = pixels(title?.titleWidth, DEFAULT_WIDTH);
  return { height, width, heightCss: `${height}px`, widthCss: `${width}px` };
}

/** The title of a widget. */
export class Title {
  readonly el: ElementWrapper = h('div', `${cssPrefix}-chart_control_title`);
  needShow: boolean;

  constructor({ that }: { that: LMChart }) {
    this.needShow = this.showTitle(that.container);
    this.updateTitle(that.container);
  }

  showTitle({ title }: ContainerSettings): boolean {
    this.needShow = Boolean(title?.show);
    return this.needShow;
  }

  titleDisplay(): void {
    this.el.css('display', this.needShow ? 'block' : 'none');
  }

  updateTitle(container: ContainerSettings): void {
    this.el.innerText(container.title?.text ?? '');
    this.titleDisplay();
  }
}
