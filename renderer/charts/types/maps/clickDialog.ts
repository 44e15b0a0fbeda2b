/*
 * Turns the pressed dimensions into click data and either acts at once or lets the reader choose.
 * `answerClick` calls `resizeRemove` on the control element, then counts the events that apply,
 * and the drill if there is one. With fewer than two it runs what it has; otherwise it offers
 * them, and `drillButton` supplies the step into a region.
 */
import type { PointEvent } from '../../../platform/drawing';
import { h } from '../../../widgets/base/h';
import type { BoundField } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { cssPrefix } from '../../core/base/cssPrefix';
import { type ClickData, chart_event, linkageFn, penetrate } from '../../core/draw/clickDialog';
import type { ClickHost } from '../../core/draw/host';
import { jumpValues } from '../../core/draw/jumpValues';

const LINKAGE = 1;
const DRILL_THROUGH = 3;

export interface ClickedMark {
  /** What the mark stands for, the dimension that was clicked first. */
  dimensions: readonly { field: BoundField; value: unknown }[];
  /** Nothing for a region that no row names. */
  row: number | undefined;
}

function clickDataOf({ id, dataHandler }: ClickHost, { dimensions, row }: ClickedMark): ClickData {
  const indexs = dimensions.map(({ field: { name, field, uuid, type }, value }) => {
    // A field without a `field` goes by its name. Null and undefined give an empty text, while 0
    // gives '0'.
    return { name, realname: field ?? name, uuid, type, value, text: String(value ?? '') };
  });
  return { id, indexs, besides: jumpValues(dataHandler, row) };
}

/** Does what a press on a mark means. Where that may be several things, the reader is asked. */
export function answerClick(widget: ClickHost, point: PointEvent, clicked: ClickedMark, drill?: () => void): void {
  chart_event.resizeRemove(widget.controlEl.el);
  const events = widget._clickEvents.filter(
    ({ position, eventType }) => Number(position) === 1 && [LINKAGE, DRILL_THROUGH].includes(eventType),
  );
  const data = clickDataOf(widget, clicked);
  // One event alone or a drill alone counts 1 and runs, and a count of 0 does nothing. One event
  // with a drill makes 2, so the reader is asked.
  if (events.length + Number(Boolean(drill)) < 2) {
    const [event] = events;
    if (event?.eventType === LINKAGE) linkageFn(data, widget, () => {});
    else if (event) penetrate(data, point, event, () => {}, widget);
    drill?.();
    return;
  }
  const others = drill ? [drillButton(widget, drill)] : [];
  chart_event.offer(widget, { point, data, events, others });
}

const drillButton = (widget: ClickHost, drill: () => void) =>
  h('button', `${cssPrefix}_chartbtn`)
    .attr('type', 'button')
    .innerText(chartshow.t('zuanqu'))
    .on('click.stop', () => {
      chart_event.resizeRemove(widget.controlEl.el);
      drill();
    });
