import { useRef } from 'react';
import type { Step } from './state';

/** Of a step what the list shows. */
export type StepOutline = Pick<Step, 'id' | 'type' | 'name' | 'note' | 'enabled' | 'group_id' | 'status'>;

const MEMBERS = ['id', 'type', 'name', 'note', 'enabled', 'group_id', 'status'] as const;

/** The steps as the list shows them: the same records as before where nothing of that has changed. */
export function useOutline(steps: readonly Step[]): readonly StepOutline[] {
  const shown = useRef<readonly StepOutline[]>([]);
  const next = steps.map((step, place): StepOutline => {
    const before = shown.current[place];
    return before && MEMBERS.every((name) => before[name] === step[name]) ? before : step;
  });
  const isSame = next.length === shown.current.length && next.every((step, place) => step === shown.current[place]);
  if (!isSame) shown.current = next;
  return shown.current;
}
