import { cellAggType } from '../../../kernel/aggregation';
import type { BoundField, DrillRequest, SelectorValue } from '../../contracts';
import { getColumnName } from '../base/texts';
import { columnRename } from '../data/columns';
import type { DataHandler } from '../data/DataHandler';
import { SELECTALLVALUE } from '../data/selectors';

export type ClickedValue = SelectorValue & DrillRequest;

/** The names by which the parameter of a jump may ask for a measure; some clients store "金额_sum". */
export function namesOfMeasure(measure: Pick<BoundField, 'name' | 'field' | 'format' | 'aggregate'>): string[] {
  const { name, field, aggregate } = measure;
  const aggregation = cellAggType.resolveAggName(aggregate);
  const names = [name, getColumnName(measure), field, columnRename(name, aggregate)];
  return [...new Set([...names, aggregation && `${name}_${aggregation}`])].filter((own) => own !== undefined);
}

/** The measures of a row, under all their names. */
export const measureValues = (dataHandler: DataHandler, row: number): ClickedValue[] =>
  dataHandler.bindMeasures.flatMap((measure) => {
    const value = dataHandler.getDataByColumn(measure.uuid)[row];
    const { field, name: own, type, uuid } = measure;
    return namesOfMeasure(measure).map((name) => {
      return { name, realname: field ?? own, uuid, type, value, text: String(value ?? '') };
    });
  });

/** What a jump takes along besides the clicked dimensions: the measures of their row, and what led to it. */
export function jumpValues(dataHandler: DataHandler, row: number | undefined): ClickedValue[] {
  const above = dataHandler.drillDepths.map(({ level: { name, field, type }, config }) => {
    return { name, realname: field ?? name, type, value: config.value, text: String(config.value ?? '') };
  });
  const chosen = dataHandler.filterContext.selectorConditions
    .filter(({ value }) => value !== SELECTALLVALUE)
    .map((own) => ({ ...own, realname: own.name, text: String(own.value ?? '') }));
  return [...(row === undefined || row < 0 ? [] : measureValues(dataHandler, row)), ...above, ...chosen];
}
