import { FieldType } from '../../../contracts/widget';
import type { DataBinding } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import type { TextKey } from '../../core/definition/Block';

/** What a new chart with several dimensions shows: rows of their members, each with its value. */
export function tableSample(
  dimensions: readonly TextKey[],
  measure: TextKey,
  rows: readonly (readonly unknown[])[],
): DataBinding {
  const names = [...dimensions, measure].map((key) => chartshow.t(key));
  return {
    indexs: dimensions.map((key, place) => ({ name: names[place]!, uuid: key, type: FieldType.text })),
    columns: [{ name: names.at(-1)!, uuid: measure, type: FieldType.number, aggregate: 1 }],
    data: rows.map((row) => Object.fromEntries(row.map((value, place) => [names[place], value]))),
  };
}
