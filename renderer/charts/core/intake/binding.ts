import { deepCopy, isRecord } from '../../../kernel/records';
import type { BoundField, DataBinding, SavedField, WidgetRecord } from '../../contracts';
import type { ChartDefinition } from '../definition/ChartDefinition';
import { giveFieldIds, normalizeField } from './fieldIds';

/** The bound fields of a widget, each with its usage. */
export interface BoundFields {
  dimensions: BoundField[];
  measures: BoundField[];
}

const withUsage = (fields: readonly SavedField[] = [], usage: BoundField['usage']): SavedField[] =>
  fields.filter(Boolean).map((field) => ({ usage, ...(typeof field === 'string' ? { field } : field) }));

/** The fields of an older binding in the form that widgets keep. */
const fieldsOf = ({ indexs, selectors, columns, tooltips, filters }: DataBinding) => ({
  dimensions: [...withUsage(indexs, 'bindAxis'), ...withUsage(selectors, 'filter')],
  measures: [...withUsage(columns, 'bindAxis'), ...withUsage(tooltips, 'tooltip'), ...withUsage(filters, 'filter')],
});

function complete(fields: { dimensions: SavedField[]; measures: SavedField[] }): BoundFields {
  const dimensions = deepCopy(fields.dimensions).filter(Boolean).map(normalizeField);
  const measures = deepCopy(fields.measures).filter(Boolean).map(normalizeField);
  giveFieldIds([...dimensions, ...measures]);
  return { dimensions, measures } as BoundFields;
}

/** The measures that a type draws, with those that only filter it or explain it in a tooltip. */
export function drawnMeasures(
  measures: readonly BoundField[],
  { columnCount, leavesOutMeasures }: Pick<ChartDefinition, 'columnCount' | 'leavesOutMeasures'>,
): readonly BoundField[] {
  const most = typeof columnCount === 'number' ? columnCount : columnCount[1];
  if (!leavesOutMeasures || most < 0) return measures;
  let taken = 0;
  return measures.filter(({ usage }) => (usage && usage !== 'bindAxis') || taken++ < most);
}

const fieldOf = (level: SavedField) => (typeof level === 'string' ? level : (level.field ?? level.name));

/**
 * The dimensions with the levels below them. Records keep these in `drilldown`: lists of levels, by the field of the first
 * one. A dimension may have been saved at a lower level, and then goes on from there.
 */
export function withLevels(dimensions: readonly BoundField[], drilldown: unknown): BoundField[] {
  const lists = isRecord(drilldown) ? Object.values(drilldown).filter(Array.isArray) : [];
  const paths = lists.map((levels) => levels.filter(Boolean));
  return dimensions.map((dimension) => {
    const { field, o_name, name, drill, usage } = dimension;
    const isMeant = (level: SavedField) => [field, o_name, name].includes(fieldOf(level));
    const path: SavedField[] =
      paths.find((levels) => levels.findIndex(isMeant) === 0) ?? paths.find((levels) => levels.some(isMeant)) ?? [];
    const below = deepCopy(path.slice(path.findIndex(isMeant) + 1)).map(normalizeField) as BoundField[];
    const isDrillable = below.length > 0 && !drill?.length && usage !== 'filter';
    return isDrillable ? { ...dimension, drill: [dimension, ...below] } : dimension;
  });
}

/** A widget that was saved while it showed its sample has the sample's rows and no dataset. */
const isSample = ({ data, data_id }: DataBinding) => Array.isArray(data) && data.length > 0 && !data_id;

/** The fields of a widget after a record that may name some of them; nothing when it names none. */
export function readFields(record: WidgetRecord, current: BoundFields): BoundFields | undefined {
  const { dimensions, measures } = record;
  const binding = record.dataConfig ?? record.option?.dataConfig;
  // Records keep empty lists beside an older binding.
  if (binding && !dimensions?.length && !measures?.length) {
    return complete(isSample(binding) ? { dimensions: [], measures: [] } : fieldsOf(binding));
  }
  if (!dimensions && !measures) return undefined;
  return complete({ dimensions: dimensions ?? current.dimensions, measures: measures ?? current.measures });
}

/** What a widget shows while nothing is bound: the fields and rows that its type brings. */
export interface Sample extends BoundFields {
  data: unknown;
}

export const createSample = (binding: DataBinding = {}): Sample => ({
  ...complete(fieldsOf(binding)),
  data: binding.data ?? [],
});
