import type { ChartOption } from '../../../../platform/drawing';

type Target = Record<string, unknown>;

/** What each changed record of an option held before, by its keys. Nothing of it reaches a copy or a saved record. */
const originals = new WeakMap<ChartOption, Map<Target, Target>>();

/** Sets members of the option, or of a record in it, so that they can be taken back. No value removes a member. */
export function change(chartOptions: ChartOption, target: object, values: object): void {
  const changed = originals.get(chartOptions) ?? new Map<Target, Target>();
  originals.set(chartOptions, changed);
  const record = target as Target;
  const before = changed.get(record) ?? {};
  changed.set(record, before);
  for (const [key, value] of Object.entries(values)) {
    if (!Object.hasOwn(before, key)) before[key] = Object.hasOwn(record, key) ? record[key] : MISSING;
    if (value === undefined) delete record[key];
    else record[key] = value;
  }
}

const MISSING = Symbol('missing');

/** Takes back all that was changed. The option is as it was, also where it lacked a member. */
export function undoEncodings(chartOptions: ChartOption): void {
  for (const [record, before] of originals.get(chartOptions) ?? []) {
    for (const [key, value] of Object.entries(before)) {
      if (value === MISSING) delete record[key];
      else record[key] = value;
    }
  }
  originals.delete(chartOptions);
}
