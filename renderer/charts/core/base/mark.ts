import { isRecord } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';

/** What stands for a value in a drawing: a bar, a point, a slice, a region. */
export type Mark = Pick<PointEvent, 'seriesIndex' | 'seriesName' | 'dataIndex' | 'data'>;

/** The marks of a series that stands at that place. */
export const marksOf = ({ name, data = [] }: SeriesOption, seriesIndex: number): Mark[] =>
  data.map((point, dataIndex) => ({ seriesIndex, seriesName: name, dataIndex, data: point }));

/** What a type may answer besides. */
export interface WidgetAnswers {
  /** The row behind a mark; nothing for one that stands for none or several. Default: `rowOfPoint`. */
  rowOf(mark: Mark): number | undefined;
  /** What a label says where its author wrote nothing. */
  pointText?(point: PointEvent): unknown;
  /** A press on a mark or an axis label. Default: the buttons of the widget's click events. */
  onPointClick(point: PointEvent): void;
  /** Brings what the option can't be built without: an outline, a kind of series. Nothing when all is there. */
  prepare?(stop: AbortSignal): Promise<void> | undefined;
  /** Default: the error panel with the message. */
  prepareFailed(error: unknown): void;
}

/**
 * A point that was sorted, cut or merged says in `sourceIndex` which row it stands for, and null when it stands for none
 * or several. The others stand in the order of the rows.
 */
export function rowOfPoint({ data, dataIndex }: Mark): number | undefined {
  const row = isRecord(data) ? data.sourceIndex : undefined;
  if (row === null) return undefined;
  return row === undefined ? dataIndex : Number(row);
}
