import { h } from '../../../widgets/base/h';
import type { DrillRequest } from '../../contracts';
import { cssPrefix } from '../base/cssPrefix';
import { getColumnName } from '../base/texts';
import type { FrameHost } from './host';

const HEIGHT = 28;

/** The values that a widget was drilled by. A press on one of them goes back to it. */
export class Breadcrumb {
  readonly el = h('div', `${cssPrefix}-chart_bread`).hide();

  constructor(private readonly widget: FrameHost) {}

  get height(): number {
    return this.widget.dataHandler.drillDepths.length > 0 ? HEIGHT : 0;
  }

  /** Drills the widget down by a clicked value. */
  updateBread(value: DrillRequest | null, done?: () => void): void {
    if (value) this.widget.drillDown(value);
    done?.();
  }

  /** Shows the path of the widget. */
  update(): void {
    const { dataHandler } = this.widget;
    const steps = dataHandler.drillDepths;
    this.el.is_show(steps.length > 0).el.replaceChildren();
    if (steps.length === 0) return;
    const crumb = (text: string, depth: number) =>
      h('button', `${cssPrefix}-chart_bread_item`)
        .attr('type', 'button')
        .innerText(text)
        .on('click.stop', () => this.#goTo(depth));
    const first = dataHandler.bindDimensions[steps[0]?.index ?? 0];
    this.el.children(
      crumb(first ? getColumnName(first) : '', 0),
      ...steps.map(({ config: { text, value } }, position) => crumb(text ?? String(value ?? ''), position + 1)),
    );
  }

  #goTo(depth: number): void {
    while (this.widget.dataHandler.drillDepths.length > depth) this.widget.drillUp();
  }
}
