/*
 * Checks whether a widget has enough bound to be drawn: one function looks at the binding as
 * saved, the other at the fields that the data handler has bound. Types with `noDataRender` pass
 * both.
 */
import type { DataBinding } from '../../contracts';
import { getUseCountColumns } from '../base/fieldCounts';
import type { DataHandler } from '../data/DataHandler';
import type { ChartDefinition } from '../definition/ChartDefinition';

/** Whether a widget that needs data has no field bound. */
export function dataConfigIsNull(definitions: ChartDefinition, dataConfig: DataBinding | null | undefined): boolean {
  if (definitions.noDataRender) return false;
  // A missing list counts as unbound even if the other is filled; with both present, one field in
  // either is enough.
  return !dataConfig?.columns || !dataConfig.indexs || dataConfig.columns.length + dataConfig.indexs.length === 0;
}

/** Whether more or fewer fields are bound than the type takes. */
export function checkUseColumnsCount(widget: { definitions: ChartDefinition; dataHandler: DataHandler }): boolean {
  if (widget.definitions.noDataRender) return false;
  const { useIndexsCount, useColumnsCount } = getUseCountColumns(widget);
  const { bindDimensions, bindMeasures } = widget.dataHandler;
  // Both ends are allowed: for [1, 2], counts 1 and 2 fit, 0 and 3 do not.
  const isOutside = (count: number, [min, max]: readonly [number, number]) => count < min || count > max;
  return isOutside(bindDimensions.length, useIndexsCount) || isOutside(bindMeasures.length, useColumnsCount);
}
