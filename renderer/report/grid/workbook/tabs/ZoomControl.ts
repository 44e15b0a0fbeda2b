import type { CleanHtml } from '../../../../kernel/html/markup';
import { h } from '../../../../widgets/base/h';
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
  private readonly label = h('button').attr({ type: 'button', title: displayText('恢复原始大小') });
  private scale = 1;

  constructor(private readonly changed: (scale: number) => void) {
    const button = (sign: CleanHtml, title: string, direction: number) =>
      h('button')
        .attr({ type: 'button', title: displayText(title) })
        .child(icon(sign))
        .on('click', () => this.choose(this.scale + direction * STEP));
    this.label.on('click', () => this.choose(1));
    this.el.children(
      button(lines('M2.6 8h10.8'), '缩小', -1),
      this.label,
      button(lines('M8 2.6v10.8', 'M2.6 8h10.8'), '放大', 1),
    );
    this.setValue(1);
  }

  setValue(scale: number): void {
    this.scale = scale;
    this.label.innerText(`${Math.round(scale * 100)}%`);
  }

  private choose(scale: number): void {
    this.changed(roundScale(scale));
  }
}
