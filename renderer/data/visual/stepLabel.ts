/*
 * Gives a step its display text, preferring a `name` that isn't empty over the translated label of
 * its kind.
 */
import { useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import type { VisualNode } from '../../contracts/data';
import { stepKind } from './kinds';

/** A step's own name, or that of its kind. */
export function useStepLabel(): (step: Pick<VisualNode, 'type'> & { name?: string }) => string {
  const { t } = useTranslation('pages/visualTable');
  return useCallback(
    ({ type, name }) => {
      // A type without a kind looks up `steps.unknownStep`, with the raw type as default text.
      const { labelKey = 'unknownStep', fallback = type } = stepKind(type) ?? {};
      return name || t(`steps.${labelKey}`, { defaultValue: fallback });
    },
    [t],
  );
}
