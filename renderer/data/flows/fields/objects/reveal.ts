import { createContext, useEffect, useSyncExternalStore } from 'react';
import { useFormContext } from '../../form/FieldHost';
import type { ValuePath } from '../../form/values';

/** Opens the editor of one part of a nested value. Absent outside of such a value. */
export const PartDrawer = createContext<((path: ValuePath) => void) | undefined>(undefined);

/** After a check that found something missing below this field, leads to the part that lacks it. */
export function useRevealed(path: ValuePath, show: (part: ValuePath) => void): void {
  const { state } = useFormContext();
  const revealed = useSyncExternalStore(state.subscribe, () => state.revealed);
  useEffect(() => {
    const isBelow = revealed && path.every((step, place) => revealed.path[place] === step);
    if (isBelow && revealed.path.length > path.length) show(revealed.path.slice(0, -1));
  }, [revealed]);
}
