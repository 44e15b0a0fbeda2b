/*
 * Finds, with at most one question to the server, the few values that a filter control needs. The
 * widget leads to its source field, and its presentation decides between a list of values, a
 * smallest and largest one, or no question. Whatever the shape of the answer, the caller gets one
 * column with one value in each row.
 */
import type { DataRequest } from '../../../contracts/dashboard';
import type { ChartOptionV2, DataBlock } from '../../../contracts/widget';
import type { AdHocAnalysisRequest, AdHocDataSet } from '../../../contracts/workspace';
import { cellAggType } from '../../../kernel/aggregation';
import { recordOf } from '../../../kernel/records';
import { CannotAsk } from '../../runtime/data/CannotAsk';
import { currentField } from '../filters/binding';
import { filterTypeOf, isChoice } from '../filters/types';
import { sourceFieldOfWidget } from '../filters/widget';
import { t } from '../texts';
import { dataSetOf } from './fields';

const request = (parts: Pick<AdHocAnalysisRequest, 'd_fields' | 'm_fields'>): AdHocAnalysisRequest => ({
  ...{ row: 0, start: 0, preview_row: 0, f_fields: [] },
  ...parts,
});

/**
 * What a filter control has to know of its field: each value once, or the smallest and the largest one. A list from the first
 * rows of the data set would miss some.
 */
export async function controlRows(
  widget: ChartOptionV2,
  dataSets: readonly AdHocDataSet[],
  ask: DataRequest,
): Promise<DataBlock> {
  const source = sourceFieldOfWidget(widget);
  const { presentation } = filterTypeOf(widget.type);
  const hasOwnList = recordOf(widget.chartConfig.filterEffect).setOption === true;
  const offersValues = isChoice(presentation) && !hasOwnList;
  const columns = source ? [source.field] : [];
  // Comes before the data set is looked up, so a control that needs no rows doesn't fail when its
  // data set is gone.
  if (!source || (!offersValues && presentation !== 'numberSlider')) return { columns, data: [] };
  if (!dataSetOf(source.dataSetId, dataSets)) throw new CannotAsk(t('dataSetGone', { name: source.name }));
  // The question uses this field, but the result is labelled with `source.field`; the two may
  // differ.
  const column_id = currentField(source, dataSets).field;
  const measure = (name: 'head' | 'min' | 'max') => ({ column_id, aggregate: cellAggType.NameToNum[name] });
  const params = offersValues
    ? request({ d_fields: [{ column_id, aggregate: null }], m_fields: [measure('head')] })
    : request({ d_fields: [], m_fields: [measure('min'), measure('max')] });
  const { data, masked_columns } = await ask({ id: source.dataSetId, params });
  // A list row has the group first and `head` after it: ['a', 'a'] becomes ['a']. The two bounds
  // come as one row: [[3, 90]] becomes [[3], [90]]. No row gives no values.
  const values = offersValues ? data.map(([value]) => [value]) : (data[0] ?? []).map((value) => [value]);
  const mask = Object.values(masked_columns ?? {})[0];
  return { columns, data: values, ...(mask && { masked_columns: { [source.field]: mask } }) };
}
