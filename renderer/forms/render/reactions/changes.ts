/** Which fields a change concerns, and in which rows. */
import type { Json } from '../../../contracts/widget';
import { type DataPath, isRowNumber, readPath } from '../schema/paths';

/** "order.items[].price" as its keys, with "[]" for each list. */
export const stepsOf = (flatKey: string): string[] => flatKey.match(/\[\]|[^.[\]]+/g) ?? [];

const isSameStep = (step: string, own: string | number): boolean => (isRowNumber(own) ? step === '[]' : step === own);

/** Whether a change at this place changes what a rule reads there: the value itself, one around it, or one inside it. */
export const touches = (change: DataPath, source: string): boolean =>
  stepsOf(source).every((step, place) => place >= change.length || isSameStep(step, change[place]!));

/**
 * Every place where a field stands: one for each row of its lists. With a change, only in the rows that share its list
 * and number.
 */
export function placesOf(flatKey: string, values: Json, change: DataPath = []): DataPath[] {
  const steps = stepsOf(flatKey);
  // A list's own key ends with "[]", but the list is one field.
  if (steps.at(-1) === '[]') steps.pop();
  let places: (string | number)[][] = [[]];
  let isShared = true;
  for (const [index, step] of steps.entries()) {
    const own = change[index];
    if (step !== '[]') {
      isShared &&= own === step;
      for (const place of places) place.push(step);
    } else if (isShared && isRowNumber(own!)) {
      for (const place of places) place.push(own);
    } else {
      places = places.flatMap((place) => {
        const rows = readPath(values, place);
        return Array.isArray(rows) ? rows.map((_row, row) => [...place, row]) : [];
      });
    }
  }
  return places;
}

/**
 * What a rule reads, seen from its own field. In a list that both stand in it is the value of the same row; of any other
 * list it is the values of all rows.
 */
export function readFrom(source: string, owner: DataPath, values: Json): unknown {
  const steps = stepsOf(source);
  const shared: (string | number)[] = [];
  for (const [index, step] of steps.entries()) {
    const own = owner[index];
    if (step === '[]' ? !isRowNumber(own!) : own !== step) break;
    shared.push(own!);
  }
  // Only as far as the last row: beyond it, the source goes its own way.
  const depth = shared.findLastIndex(isRowNumber) + 1;
  return readRest(readPath(values, shared.slice(0, depth)), steps.slice(depth));
}

function readRest(value: unknown, steps: readonly string[]): unknown {
  const list = steps.indexOf('[]');
  if (list < 0) return readPath(value, steps);
  const rows = readPath(value, steps.slice(0, list));
  if (!Array.isArray(rows)) return [];
  const rest = steps.slice(list + 1);
  if (rest.length === 0) return rows;
  const entries = rows.map((row) => readRest(row, rest));
  return rest.includes('[]') ? entries.flat() : entries;
}
