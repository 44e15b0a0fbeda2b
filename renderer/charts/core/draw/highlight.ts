import { isRecord, listOf } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import type { SelectorValue } from '../../contracts';
import type { DataHandler } from '../data/DataHandler';
import type { LMChart } from '../LMChart';
import { isparticipatelinkage } from './linkage';

/** What was chosen in a linked widget. */
export interface LinkedData {
  id?: string;
  indexs: SelectorValue[];
}

/** Whether a linked value belongs to a drawn dimension, and which value; of several dimensions the last one counts. */
export function getSelectIndexByOption(values: readonly SelectorValue[], dataHandler: DataHandler) {
  const matches = dataHandler.renderIndexs
    .map((dimension) => values.find(({ name }) => name === dimension.name))
    .filter((value) => value !== undefined);
  return { isRenderIndex: matches.length > 0, selectIndex: matches.at(-1) };
}

/** The row of the linked value; -1 when the widget has none. */
function rowOf({ indexs }: LinkedData, { dataHandler }: LMChart): number {
  const { selectIndex } = getSelectIndexByOption(indexs, dataHandler);
  const dimension = dataHandler.renderIndexs.findLast(({ name }) => name === selectIndex?.name);
  if (!dimension || !selectIndex) return -1;
  const isMeant = (value: unknown) => String(value) === String(selectIndex.value);
  const row = dataHandler.getDataByColumn(dimension.uuid).findIndex(isMeant);
  return row >= 0 ? row : dataHandler.getFormatDataByColumn(dimension.uuid).findIndex(isMeant);
}

/** The point that stands for the row, in charts that sort, cut or name their points. */
function pointOf(linked: LinkedData, widget: LMChart): number {
  const row = rowOf(linked, widget);
  const dimension = widget.dataHandler.renderIndexs.at(-1);
  if (row < 0 || !dimension) return -1;
  const name = String(widget.dataHandler.getFormatDataByColumn(dimension.uuid)[row]);
  const [series] = listOf<SeriesOption>(widget.chartOptions.series);
  return (series?.data ?? []).findIndex((point) =>
    isRecord(point) && point.sourceIndex !== undefined
      ? point.sourceIndex === row
      : isRecord(point) && point.name === name,
  );
}

const HIGHLIGHTS = [
  {
    types: [
      'Bar',
      'PictorialBar',
      'YBar',
      'StackLineBar',
      'YStackLineBar',
      'GroupMergeBar',
      'PolarBar',
      'ComparisonBar',
      'FallBar',
      'Bidirectional',
      'PercentStackBar',
      'Line',
      'Area',
      'StackArea',
      'PercentStackArea',
    ],
    seriesIndex: 0,
    dataIndex: rowOf,
  },
  {
    types: ['Pie', 'RosePie', 'Funnel', 'Pareto', 'Wordcloud', 'RectTree', 'ScatterPoint', 'Bubble', 'ChinaAreaMap'],
    seriesIndex: 0,
    dataIndex: pointOf,
  },
];

/** Highlights the point that a linked widget means; without any, takes the highlight back. */
export function chartAction(linked: LinkedData | null, widget: LMChart): void {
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
  if (!linked) return;
  const entry = HIGHLIGHTS.find(({ types }) => types.includes(widget.definitions.type));
  const dataIndex = entry?.dataIndex(linked, widget) ?? -1;
  if (!entry || dataIndex < 0) return;
  const { seriesIndex } = entry;
  widget.activeConfig = { oldseriesIndex: seriesIndex, olddataIndex: dataIndex };
  for (const type of ['highlight', 'showTip']) chart.dispatchAction({ type, seriesIndex, dataIndex });
}
