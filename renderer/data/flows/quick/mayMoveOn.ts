import type { Id } from '../../../contracts/widget';

/** What is known of a step after its test. */
export interface StepResult {
  state?: number;
  selected_id?: Id;
  recordIdList?: readonly Id[];
}

interface Progress {
  nodeIds: readonly number[];
  datas: Readonly<Record<number, StepResult>>;
  /** The steps that are set up. */
  statusObj: Readonly<Record<number, boolean>>;
  groupType?: string;
  hasGroups: boolean;
}

/** Whether the user may go on to the next group of fields. */
export function mayMoveOn({ nodeIds, datas, statusObj, groupType, hasGroups }: Progress): boolean {
  const all = (test: (result: StepResult, id: number) => unknown) => nodeIds.every((id) => test(datas[id] ?? {}, id));
  const isSetUp = all((_, id) => statusObj[id]);
  if (!all(({ recordIdList }) => recordIdList?.length)) return isSetUp;
  if (groupType === 'auth' && hasGroups) return true;
  return isSetUp && (all(({ state }) => state) || all(({ selected_id }) => selected_id));
}
