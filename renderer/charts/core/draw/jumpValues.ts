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

/** What all marks of a widget lie below: the values that it was drilled by, and those of its selector bar. */
export function valuesAbove({ drillDepths, filterContext }: DataHandler): ClickedValue[] {
  const drilled = drillDepths.map(({ level: { name, field, type }, config: { value, text = String(value ?? '') } }) => {
    return { name, realname: field ?? name, type, value, text };
  });
  const chosen = filterContext.selectorConditions
    .filter(({ value }) => value !== SELECTALLVALUE)
    .map((own) => ({ ...own, realname: own.name, text: String(own.value ?? '') }));
  return [...drilled, ...chosen];
}

/** What a link takes along: the clicked dimensions, and what else holds for the mark. */
export function linkValues(indexs: readonly ClickedValue[], dataHandler: DataHandler): ClickedValue[] {
  const fieldOf = ({ name, realname = name }: ClickedValue) => realname;
  const clicked = new Set(indexs.map(fieldOf));
  return [...indexs, ...valuesAbove(dataHandler).filter((own) => !clicked.has(fieldOf(own)))];
}

/** What a jump takes along besides the clicked dimensions: the measures of their row, and what led to it. */
export function jumpValues(dataHandler: DataHandler, row: number | undefined): ClickedValue[] {
  return [...(row === undefined || row < 0 ? [] : measureValues(dataHandler, row)), ...valuesAbove(dataHandler)];
}
