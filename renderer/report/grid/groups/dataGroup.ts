import type { DataGroup } from '../../../contracts/sheet';

let lastId = 0;

/** Two groups made in the same moment have different ids. */
function nextId(): number {
  lastId = Math.max(Date.now(), lastId + 1);
  return lastId;
}

/** Type 1 aggregates, type 2 lists. */
export const createDefaultDataGroup = (name: string, type: 1 | 2 = 2): DataGroup => ({
  name,
  id: nextId(),
  group: { type, manger: [] },
  filter: null,
  order: [],
  repeat: { isRepeat: false, repeatKey: '', repeatValue: '' },
  header: { open: false, range: '', columns: [] },
  joinConfig: { mainSource: '', joinType: 'left', relations: [] },
});
