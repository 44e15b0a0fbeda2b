import { useEffect, useMemo, useState } from 'react';
import type { FieldSchema } from '../../../../contracts/flow';
import { failureText } from '../../../../shell/core/failures';
import { useFieldHost } from '../../form/FieldHost';
import type { Option } from '../../form/types';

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
  const host = useFieldHost();
  const [choices, setChoices] = useState<Choices>(NONE);
  const [turn, setTurn] = useState(0);
  useEffect(() => {
    if (!isWanted || !field.dynamic_choices) return;
    const task = new AbortController();
    setChoices((shown) => ({ ...shown, isLoading: true, reason: undefined }));
    host
      .loadChoices(field, task.signal)
      .then((answer) => !task.signal.aborted && setChoices({ ...answer, isLoading: false, hasAnswer: true }))
      .catch(async (failure) => {
        const reason = await failureText(failure);
        if (!task.signal.aborted) setChoices((shown) => ({ ...shown, isLoading: false, reason }));
      });
    return () => task.abort();
  }, [host, field, isWanted, turn]);
  return useMemo(() => ({ ...choices, reload: () => setTurn((last) => last + 1) }), [choices]);
}
