/*
 * Loads the values of a control's source field, for use as its choices. It describes a throwaway
 * dropdown filter on that field and lets controlRows query it, then keeps the first cell of each
 * row.
 */
import type { ChartOptionV2, DataBlock } from '../../../../../contracts/widget';
import type { AdHocDataSet } from '../../../../../contracts/workspace';
import { biAdHocAnalysisData } from '../../../../../services/datasheet';
import { getShareUID } from '../../../../../shell/core/shareIdentity';
import { useLoaded } from '../../../../../shell/ui/hooks/useLoaded';
import { type SourceField, sourceKeyOf } from '../../../filters/binding';
import { controlRows } from '../../../query/controlRows';

export interface FieldValues {
  values: readonly unknown[];
  isLoading: boolean;
  hasFailed: boolean;
}

/** What readers will choose from. */
export function useFieldValues(
  source: SourceField | undefined,
  dataSets: readonly AdHocDataSet[],
  isWanted: boolean,
): FieldValues {
  // The load is keyed by the source alone, so a change of dataSets does not alter the key. Without
  // a source, or while isWanted is false, the key is undefined.
  const { value, loading, hasFailed } = useLoaded(source && isWanted ? sourceKeyOf(source) : undefined, async () => {
    // Just the parts that name the field are filled in, hence the cast below.
    const sample = { type: 'TextDropDown', chartConfig: {}, extensions: { dashboardFilter: { sourceField: source } } };
    const ask = (request: Parameters<typeof biAdHocAnalysisData>[0]) =>
      biAdHocAnalysisData<DataBlock>(request, getShareUID());
    const { data } = await controlRows(sample as unknown as ChartOptionV2, dataSets, ask);
    return data.map(([own]) => own);
  });
  return { values: value ?? [], isLoading: loading, hasFailed };
}
