import type { DataAssetTable } from '../../../contracts/data';
import type { AdHocDataSet, AdHocSetting } from '../../../contracts/workspace';
import { recordsIn } from '../../../kernel/records';

/** The data sets that an analysis may ask. Older ones keep no fields, which their sheets tell. */
export const dataSetsOf = ({ data }: Pick<AdHocSetting, 'data'>): AdHocDataSet[] =>
  (recordsIn(data?.dataConfig) as AdHocDataSet[]).map((dataSet) => {
    const [fields, params] = [dataSet.fields, dataSet.params].map((list) => recordsIn(list)) as [never[], never[]];
    const isWhole = [fields, params].every(
      ({ length }, place) => length === [dataSet.fields, dataSet.params][place]?.length,
    );
    return isWhole ? dataSet : { ...dataSet, fields, params };
  });

/** A data set with the fields and parameters that its sheet has now. Those that nobody can use any more are left out. */
export function normalizeDataSet(known: AdHocDataSet, sheet: DataAssetTable): AdHocDataSet {
  const columns = sheet.processing_columns?.length ? sheet.processing_columns : sheet.columns;
  return {
    ...known,
    id: known.id ?? sheet.id,
    name: sheet.name || known.name,
    fields: columns.filter(({ valid }) => valid !== false),
    params: sheet.params ?? [],
  };
}

/** The data sets that were picked, in their order. Those that were there keep what is stored of their fields. */
export function mergeDataSets(current: readonly AdHocDataSet[], picked: readonly AdHocDataSet[]): AdHocDataSet[] {
  return picked.map((one) => {
    const known = current.find(({ id }) => String(id) === String(one.id));
    if (!known) return one;
    const { fields, params } = known;
    return {
      ...known,
      ...one,
      fields: fields?.length ? fields : one.fields,
      params: params?.length ? params : one.params,
    };
  });
}
