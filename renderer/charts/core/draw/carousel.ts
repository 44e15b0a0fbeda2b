import { listOf } from '../../../kernel/records';
import type { ChartOption, Drawing, SeriesOption } from '../../../platform/drawing';
import type { LMChart } from '../LMChart';

const INTERVAL = 1000;

/** Containers that show their own parts one after another. */
const CONTAINERS = ['Tabs', 'GridContainer'];

export interface LoopSettings {
  loopSeries: true;
  interval: number;
}

/** What a container offers in place of tooltips. */
interface LoopingContainer {
  setLunbo?(settings: LoopSettings): void;
}

export function clearTooltipCarouselLoop(widget: LMChart): void {
  widget.CLEAR_LOOP?.();
  if (!CONTAINERS.includes(widget.definitions.type)) widget.CLEAR_LOOP = null;
}

/**
 * Shows the tooltips of the points one after another, where the widget's settings ask for it. Returns the function that
 * stops this; one loop runs for each widget at most.
 */
export function lunboChart(
  instance: Drawing | null,
  _: unknown,
  option: ChartOption,
  widget: LMChart,
): (() => void) | null {
  clearTooltipCarouselLoop(widget);
  const { tooltipCarousel } = widget.interactions;
  if (!tooltipCarousel || tooltipCarousel.open === false) return null;
  const settings: LoopSettings = { loopSeries: true, interval: tooltipCarousel.interval || INTERVAL };
  if (CONTAINERS.includes(widget.definitions.type)) {
    (widget as LoopingContainer).setLunbo?.(settings);
    return null;
  }
  widget.CLEAR_LOOP = instance && animationTimer(instance, option, settings, widget);
  return widget.CLEAR_LOOP;
}

interface Place {
  seriesIndex: number;
  dataIndex: number;
}

/** Every place that has a tooltip of its own: where one shows all series, those of the first series. */
function placesOf({ series, tooltip }: ChartOption): Place[] {
  const all = listOf<SeriesOption>(series);
  const shown = tooltip?.trigger === 'axis' ? all.slice(0, 1) : all;
  return shown.flatMap(({ data }, seriesIndex) => (data ?? []).map((_, dataIndex) => ({ seriesIndex, dataIndex })));
}

/** Goes from point to point, and waits while the pointer is over the drawing. */
export function animationTimer(
  instance: Drawing,
  option: ChartOption,
  { interval }: LoopSettings,
  widget: LMChart,
): (() => void) | null {
  const places = placesOf(option);
  if (places.length === 0) return null;
  const element = instance.getDom();
  let next = 0;
  let shown: Place | null = null;

  const hide = () => {
    if (shown && !instance.isDisposed()) instance.dispatchAction({ type: 'downplay', ...shown });
    shown = null;
  };
  const timer = setInterval(() => {
    if (element.matches(':hover')) return hide();
    hide();
    shown = places[next % places.length]!;
    next++;
    instance.dispatchAction({ type: 'highlight', ...shown });
    instance.dispatchAction({ type: 'showTip', ...shown });
    if (widget.interactions.tooltipCarousel?.triggerLinkage) linkPoint(widget, shown.dataIndex);
  }, interval);

  return () => {
    clearInterval(timer);
    hide();
    if (!instance.isDisposed()) instance.dispatchAction({ type: 'hideTip' });
  };
}

/** Lets linked widgets follow the point that is shown. */
function linkPoint(widget: LMChart, row: number): void {
  const { dataHandler, id } = widget;
  const dimension = dataHandler.renderIndexs.at(-1);
  if (!dimension) return;
  const value = dataHandler.getDataByColumn(dimension.uuid)[row];
  widget.emitSelectData({ id, indexs: [{ name: dimension.name, value }] });
}
