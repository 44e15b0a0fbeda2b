import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useStepName } from '../canvas/StepFace';
import type { StepOutput } from '../form/types';
import { earlierSteps } from '../steps';
import { useFlowView } from './useFlow';

/** What a step can refer to: the flow's variables, and the outputs of the steps before it. */
export function useEarlier(id: number): StepOutput[] {
  const { t } = useTranslation('pages/flows');
  const nameOf = useStepName();
  const flow = useFlowView((view) => view.flow);
  const variables = useFlowView((view) => view.variables);
  return useMemo(() => {
    const steps = flow ? earlierSteps(flow, id, nameOf) : [];
    if (Object.keys(variables).length === 0) return steps;
    return [{ id: 0, num: 0, title: t('variables'), sample: variables }, ...steps];
  }, [t, nameOf, flow, variables, id]);
}
