import { isRecord, listOf } from '../../../kernel/records';
import type { ChartOption, Drawing, SeriesOption } from '../../../platform/drawing';
import { type Mark, marksOf } from '../base/mark';
import { pointTo } from './highlight';
import type { ClickHost } from './host';
import { linkValues } from './jumpValues';

export const CAROUSEL_INTERVAL = 1000;

export interface LoopSettings {
  loopSeries: true;
  interval: number;
}

export function clearTooltipCarouselLoop(widget: ClickHost): void {
  widget.CLEAR_LOOP?.();
  if (!widget.setLunbo) widget.CLEAR_LOOP = null;
}

/**
 * Shows the tooltips of the points one after another, where the widget's settings ask for it. Returns the function that
 * stops this; one loop runs for each widget at most.
 */
export function lunboChart(
  instance: Drawing | null,
  _: unknown,
  option: ChartOption,
  widget: ClickHost,
): (() => void) | null {
  clearTooltipCarouselLoop(widget);
  const { tooltipCarousel } = widget.interactions;
  if (!tooltipCarousel || tooltipCarousel.open === false) return null;
  const settings: LoopSettings = { loopSeries: true, interval: tooltipCarousel.interval || CAROUSEL_INTERVAL };
  if (widget.setLunbo) {
    widget.setLunbo(settings);
    return null;
  }
  widget.CLEAR_LOOP = instance && animationTimer(instance, option, settings, widget);
  return widget.CLEAR_LOOP;
}

const saysNothing = ({ tooltip }: SeriesOption) => isRecord(tooltip) && tooltip.show === false;

/** Every mark that has a tooltip of its own: where one shows all series, those of the first series. */
function marksIn({ series, tooltip }: ChartOption): Mark[] {
  const marks = listOf<SeriesOption>(series)
    .map((one, position) => (saysNothing(one) ? [] : marksOf(one, position)))
    .filter(({ length }) => length > 0);
  return (tooltip?.trigger === 'axis' ? marks.slice(0, 1) : marks).flat();
}

/** Goes from point to point, and waits while the pointer or the keyboard is in the drawing. */
export function animationTimer(
  instance: Drawing,
  option: ChartOption,
  { interval }: LoopSettings,
  widget: ClickHost,
): (() => void) | null {
  const marks = marksIn(option);
  if (marks.length === 0) return null;
  const element = instance.getDom();
  let next = 0;
  let shown: Mark | null = null;

  const hide = () => {
    const { seriesIndex, dataIndex } = shown ?? {};
    if (shown && !instance.isDisposed()) instance.dispatchAction({ type: 'downplay', seriesIndex, dataIndex });
    shown = null;
  };
  const timer = setInterval(() => {
    if (element.matches(':hover, :focus-visible')) return hide();
    hide();
    shown = marks[next % marks.length]!;
    next++;
    pointTo(instance, option, shown);
    if (widget.interactions.tooltipCarousel?.triggerLinkage) linkMark(widget, shown);
  }, interval);

  return () => {
    clearInterval(timer);
    hide();
    if (!instance.isDisposed()) instance.dispatchAction({ type: 'hideTip' });
  };
}

/** Lets linked widgets follow the mark that is shown. */
function linkMark(widget: ClickHost, mark: Mark): void {
  const { dataHandler, id } = widget;
  const dimension = dataHandler.renderIndexs.at(-1);
  const row = widget.rowOf(mark);
  if (!dimension || row === undefined) return;
  const value = dataHandler.getDataByColumn(dimension.uuid)[row];
  const indexs = linkValues([{ name: dimension.name, value }], dataHandler);
  widget.emitSelectData({ id, indexs, isShown: true });
}
