import type { ChartOptionV2, DataBlock } from '../../../renderer/contracts/widget';
import type { SampleTable } from '../../store/tables';
import { boundTo, titled, widget } from '../reports/records';

/** One entry of the chart catalogue with data that suit it: for the gallery, and for a sample dashboard of its family. */
export interface ChartSample {
  title: string;
  record: ChartOptionV2;
  /** A table of the store, or a few rows of its own. */
  rows: SampleTable | DataBlock;
}

export const isTable = (rows: ChartSample['rows']): rows is SampleTable => 'id' in rows;

export const chartSample = (
  title: string,
  type: string,
  rows: ChartSample['rows'],
  record: Partial<ChartOptionV2>,
): ChartSample => ({
  title,
  rows,
  record: widget(type, type, titled(title), isTable(rows) ? boundTo(rows) : boundTo({ name: title }), record),
});

/** The rows as a data request answers them. */
export const replyOf = (rows: ChartSample['rows'], now: Date): DataBlock =>
  isTable(rows)
    ? { columns: rows.columns.filter(({ formula }) => !formula).map(({ name }) => name), data: [...rows.rows(now)] }
    : rows;
