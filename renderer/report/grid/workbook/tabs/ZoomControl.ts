import type { CleanHtml } from '../../../../kernel/html/markup';
import { type ElementWrapper, h } from '../../../../widgets/base/h';
import { icon, lines } from '../../../../widgets/base/icons';
import { displayText } from '../../../../widgets/base/texts';
import { REPORT_PREFIX } from '../../../../widgets/report/dom';

export const ZOOM = { least: 0.1, most: 4 };
const STEP = 0.1;

export const roundScale = (scale: number): number =>
  Math.min(Math.max(Math.round(scale * 100) / 100, ZOOM.least), ZOOM.most);

/** Shows how large the sheet is shown, and changes it by steps. A press on the number gives it its own size back. */
export class ZoomControl {
  readonly el = h('div', `${REPORT_PREFIX}-zoom`);
  private readonly label = h('button').attr('type', 'button');
  /** By their names. */
  private readonly buttons: Record<string, ElementWrapper>;
  private scale = 1;

  constructor(private readonly changed: (scale: number) => void) {
    const button = (sign: CleanHtml, direction: number) =>
      h('button')
        .attr('type', 'button')
        .child(icon(sign))
        .on('click', () => this.choose(this.scale + direction * STEP));
    this.buttons = {
      缩小: button(lines('M2.6 8h10.8'), -1),
      恢复原始大小: this.label.on('click', () => this.choose(1)),
      放大: button(lines('M8 2.6v10.8', 'M2.6 8h10.8'), 1),
    };
    this.el.children(...Object.values(this.buttons));
    this.setNames();
    this.setValue(1);
  }

  /** In the language that the page speaks by now. */
  setNames(): void {
    for (const [name, button] of Object.entries(this.buttons)) button.attr('title', displayText(name));
  }

  setValue(scale: number): void {
    this.scale = scale;
    this.label.innerText(`${Math.round(scale * 100)}%`);
  }

  private choose(scale: number): void {
    this.changed(roundScale(scale));
  }
}
