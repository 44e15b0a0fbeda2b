import isEqual from 'lodash/isEqual';
import type { FormField } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { listOf } from '../../../kernel/records';
import { stepsOf } from '../reactions/changes';
import { completeValues, evaluateSlots, fillSlots, isTemplate, templatesOf } from '../reactions/templates';
import { type DataPath, isRowNumber, readPath, rowPathText } from '../schema/paths';
import { type FormState, mergeField } from '../store';

export interface ReadField {
  field: FormField;
  /** The values that its `dependencies` name, in their order. */
  dependValues: unknown[];
}

/**
 * Reads one field as it has to be drawn now. The same answer comes back until something about it has changed, so that a
 * letter typed elsewhere draws nothing here.
 */
export function createFieldReader(schema: FormField, key: string, path: DataPath): (state: FormState) => ReadField {
  const rowKey = rowPathText(path);
  const dependencies = listOf(schema.dependencies).map((one) => dependencyPath(String(one), path.filter(isRowNumber)));
  let states: (Json | undefined)[] | undefined;
  let values: Json | undefined;
  let merged = schema;
  let results: unknown[] = [];
  let answer: ReadField = { field: schema, dependValues: [] };

  return (state) => {
    const inAll = state.states[key];
    const inRow = rowKey === key ? undefined : state.states[rowKey];
    const isNew = !states || states[0] !== inAll || states[1] !== inRow;
    if (isNew) merged = mergeField(schema, inAll, inRow);
    if (state.asWritten && isTemplate(merged.hidden)) merged = { ...merged, hidden: false };
    const slots = state.asWritten ? [] : templatesOf(merged);
    const readsValues = slots.length > 0 || dependencies.length > 0;
    if (!isNew && (!readsValues || values === state.values)) return answer;
    states = [inAll, inRow];
    values = state.values;
    const found = slots.length > 0 ? evaluateSlots(slots, completeValues(state.schema, values), path) : [];
    const dependValues = dependencies.map((one) => readPath(values, one));
    const isSame =
      !isNew && isEqual(found, results) && dependValues.every((value, place) => value === answer.dependValues[place]);
    if (!isSame) {
      results = found;
      answer = { field: slots.length > 0 ? fillSlots(merged, slots, found) : merged, dependValues };
    }
    return answer;
  };
}

/** In a dependency, "[]" is the row of the field itself, and "[2]" always that one. */
function dependencyPath(dependency: string, rows: readonly number[]): DataPath {
  let level = 0;
  return stepsOf(dependency.replace(/\[(\d+)\]/g, '.$1')).map((step) => {
    if (step === '[]') return rows[level++] ?? 0;
    if (!/^\d+$/.test(step)) return step;
    level++;
    return Number(step);
  });
}
