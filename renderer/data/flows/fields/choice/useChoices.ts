import { createContext, useContext, useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import type { FieldSchema } from '../../../../contracts/flow';
import { failureText } from '../../../../shell/core/failures';
import { type ActionSource, loadActionChoices } from '../../form/choices';
import { useFormContext } from '../../form/FieldHost';
import { PAUSE_MS } from '../../form/formState';
import type { Option } from '../../form/types';

/** For the fields of a configuration that is meant for another action. */
export const ActionSourceContext = createContext<ActionSource | undefined>(undefined);

interface Choices {
  options: Option[];
  translate: Option[];
  isLoading: boolean;
  /** Only then can a chosen value be missing among the options. */
  hasAnswer: boolean;
  reason?: string;
}

const NONE: Choices = { options: [], translate: [], isLoading: false, hasAnswer: false };

/** The choices that the server has for a field. Each field waits for itself, and its newest question counts. */
export function useChoices(field: FieldSchema, isWanted: boolean) {
  const { host, state } = useFormContext();
  const source = useContext(ActionSourceContext);
  // Changes of fields on which others depend.
  const drives = useSyncExternalStore(state.subscribe, () => state.drives);
  const known = useRef(drives);
  const [choices, setChoices] = useState<Choices>(NONE);
  const [turn, setTurn] = useState(0);
  useEffect(() => {
    if (!isWanted || !field.dynamic_choices) return;
    const task = new AbortController();
    const load = async () => {
      setChoices((shown) => ({ ...shown, isLoading: true, reason: undefined }));
      try {
        const { dynamic_choices = '' } = field;
        const answer = source
          ? await loadActionChoices(source, dynamic_choices, task.signal)
          : await host.loadChoices(field, task.signal);
        if (!task.signal.aborted) setChoices({ ...answer, isLoading: false, hasAnswer: true });
      } catch (failure) {
        const reason = await failureText(failure);
        if (!task.signal.aborted) setChoices((shown) => ({ ...shown, isLoading: false, reason }));
      }
    };
    // Someone may still be typing there.
    const timer = setTimeout(() => void load(), known.current === drives ? 0 : PAUSE_MS);
    known.current = drives;
    return () => {
      clearTimeout(timer);
      task.abort();
    };
  }, [host, source, field, isWanted, turn, drives]);
  return useMemo(() => ({ ...choices, reload: () => setTurn((last) => last + 1) }), [choices]);
}
