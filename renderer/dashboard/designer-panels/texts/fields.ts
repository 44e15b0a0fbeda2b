import { getAggLabel, getColumnName } from '../../../charts/core/base/texts';
import { reNameAggColumns } from '../../../charts/core/data/columns';
import type { BoundField, FieldLists } from '../../../contracts/widget';
import type { PanelContext } from '../contracts';

/** A bound field as texts name it. */
export interface TextField {
  name: string;
  aggregate?: unknown;
}

/** What stands behind the name of a field: its aggregation, in the language of the author. */
export function show_aggregate({ aggregate }: TextField): string {
  const label = getAggLabel(aggregate);
  return label ? `(${label})` : '';
}

/** The place of a field's value in a text. */
export const placeOf = (field: TextField): string => `\${${field.name}${show_aggregate(field)}}`;

/** All fields whose values a text can say. */
export function textFields({ fields }: PanelContext): TextField[] {
  const { indexs, columns, selectors, tooltips } = fields();
  const all: TextField[] = [
    ...indexs.map(({ name }) => ({ name })),
    ...columns,
    ...selectors.map(({ name }) => ({ name })),
    ...tooltips,
  ];
  return [...new Map(all.map((field) => [placeOf(field), field])).values()];
}

/** Dimensions and measures under the names that readers see: two measures of one column say what each shows of it. */
export const shownFields = ({ indexs, columns }: Pick<FieldLists, 'indexs' | 'columns'>): BoundField[] => [
  ...indexs.map((field) => ({ ...field, name: getColumnName(field) })),
  ...reNameAggColumns(columns).map(({ newName, ...field }) => ({ ...field, name: newName })),
];
