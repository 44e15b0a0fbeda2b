import { isRecord, listOf } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import type { BoundField, Extensions } from '../../contracts';

/** An entry of the author's stacks: "2" is a measure in the stack `pid`. */
interface StackEntry {
  id?: unknown;
  pid?: unknown;
  type?: unknown;
}

/** Puts the series of the measures into the stacks that the author made, or into pairs. */
export function applyStackGroups(
  { stackConfig }: Extensions,
  series: readonly SeriesOption[],
  measures: readonly Pick<BoundField, 'uuid'>[],
): void {
  const entries = isRecord(stackConfig) ? listOf(stackConfig.statck as StackEntry[] | undefined) : [];
  const stacks = new Map(
    entries.filter(({ type, pid }) => String(type) === '2' && pid).map(({ id, pid }) => [String(id), String(pid)]),
  );
  series.forEach((one, position) => {
    const own = stacks.get(String(measures[position]?.uuid)) ?? `__solo_${position}`;
    one.stack = entries.length > 0 ? own : `group_${Math.floor(position / 2)}`;
  });
}
