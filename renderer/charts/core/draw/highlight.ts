import { listOf } from '../../../kernel/records';
import type { ChartOption, Drawing, SeriesOption } from '../../../platform/drawing';
import type { SelectorValue } from '../../contracts';
import { type Mark, marksOf } from '../base/mark';
import type { DataHandler } from '../data/DataHandler';
import type { ClickHost } from './host';
import { isparticipatelinkage } from './linkage';

/** What was chosen in a linked widget. */
export interface LinkedData {
  id?: string;
  indexs: SelectorValue[];
  /** A carousel has chosen it, and shows it already. */
  isShown?: boolean;
  /** Whoever chooses it again doesn't take it back: the selector bar goes on saying it. */
  isKept?: boolean;
}

/** Whether a linked value belongs to a drawn dimension, and which value; of several dimensions the last one counts. */
export function getSelectIndexByOption(values: readonly SelectorValue[], dataHandler: DataHandler) {
  const matches = dataHandler.renderIndexs
    .map((dimension) => values.find(({ name }) => name === dimension.name))
    .filter((value) => value !== undefined);
  return { isRenderIndex: matches.length > 0, selectIndex: matches.at(-1) };
}

/** The row of the linked value; -1 when the widget has none. */
function linkedRow({ indexs }: LinkedData, dataHandler: DataHandler): number {
  const { selectIndex } = getSelectIndexByOption(indexs, dataHandler);
  const dimension = dataHandler.renderIndexs.findLast(({ name }) => name === selectIndex?.name);
  if (!dimension || !selectIndex) return -1;
  const isMeant = (value: unknown) => String(value) === String(selectIndex.value);
  const row = dataHandler.getDataByColumn(dimension.uuid).findIndex(isMeant);
  return row >= 0 ? row : dataHandler.getFormatDataByColumn(dimension.uuid).findIndex(isMeant);
}

/** The mark that stands for a row: of the series that shows the data, where a type has one, else the first of all. */
function markOf(row: number, host: ClickHost): Mark | undefined {
  const { seriesShow } = host.definitions;
  for (const [position, series] of listOf<SeriesOption>(host.chartOptions.series).entries()) {
    if (typeof seriesShow === 'number' && seriesShow !== position) continue;
    const mark = marksOf(series, position).find((one) => host.rowOf(one) === row);
    if (mark) return mark;
  }
  return undefined;
}

/** Highlights a mark, and shows its tooltip. */
export function pointTo(drawing: Drawing, { series }: ChartOption, { seriesIndex = 0, dataIndex }: Mark): void {
  drawing.dispatchAction({ type: 'highlight', seriesIndex, dataIndex });
  // A line over several axes has no place for one: the library would fail, and never draw again.
  if (listOf<SeriesOption>(series)[seriesIndex]?.type === 'parallel') return;
  drawing.dispatchAction({ type: 'showTip', seriesIndex, dataIndex });
}

/** Highlights the mark that a linked widget means; without any, takes the highlight back. */
export function chartAction(linked: LinkedData | null, widget: ClickHost): void {
  if (!isparticipatelinkage(widget).linkage_open) return;
  if (widget.highLight) {
    widget.highLight(linked);
    return;
  }
  const { chart, activeConfig } = widget;
  widget.activeConfig = null;
  if (!chart || !('dispatchAction' in chart)) return;
  if (activeConfig) {
    const { oldseriesIndex: seriesIndex, olddataIndex: dataIndex } = activeConfig;
    for (const type of ['downplay', 'hideTip']) chart.dispatchAction({ type, seriesIndex, dataIndex });
  }
  const row = linked ? linkedRow(linked, widget.dataHandler) : -1;
  const mark = row >= 0 ? markOf(row, widget) : undefined;
  if (!mark) return;
  const { seriesIndex = 0, dataIndex } = mark;
  widget.activeConfig = { oldseriesIndex: seriesIndex, olddataIndex: dataIndex };
  pointTo(chart, widget.chartOptions, mark);
}
