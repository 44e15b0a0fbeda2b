import type { HeaderEntry } from '../../records/headerTree';
import { FieldGroups } from './FieldGroups';
import type { ReadTree } from './HeaderTreeView';

/** Older clients write and read the types as texts. */
type StackEntry = Pick<HeaderEntry, 'name' | 'id' | 'pid'> & { type: string };

/** Which measures of a chart stand on each other: those of one group. */
export class GroupMergeHeads extends FieldGroups<StackEntry, { key: string; value: StackEntry[] }> {
  protected changeOf({ list }: ReadTree) {
    const value = list.map(({ name, id, pid, type }) => ({ name, id, ...(pid && { pid }), type: String(type) }));
    return { key: this.option.key, value };
  }
}
