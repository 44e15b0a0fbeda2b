/*
 * Lists the steps that still need a test, each with its number, name and a hint at what is
 * missing. The list is worked out from the flow and the drafts in the session's store, so it
 * follows each test and each typed value. A click selects the step through the session and then
 * calls `onSeek`.
 */
import { Empty } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { FlowStep } from '../../../contracts/flow';
import type { TextIn } from '../../../locales/texts';
import { useStepName } from '../canvas/StepFace';
import { hasAction, untestedSteps } from '../steps';
import { useFlowSession, useFlowView } from './useFlow';

/** What a step lacks before it can be tested. */
function hintOf(step: FlowStep): TextIn<'pages/flows', 'hints'> {
  // The order matters: the first thing missing is named. With app and action chosen, a status of 0
  // or none gives 'test', any other 'failed'.
  if (!step.api) return 'app';
  if (!hasAction(step)) return 'event';
  return step.status ? 'failed' : 'test';
}

/** The steps that nobody has tried on sample data. A click leads to them. */
export function UntestedList({ onSeek }: { onSeek(): void }) {
  const { t } = useTranslation('pages/flows');
  const session = useFlowSession();
  const nameOf = useStepName();
  const drafts = useFlowView((view) => view.drafts);
  const all = useFlowView(({ flow }) => flow?.nodes ?? NO_STEPS);
  const steps = useMemo(() => untestedSteps(all, drafts), [all, drafts]);
  if (!steps.length) return <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('allTested')} />;
  return (
    <ul className="yqt-flow-untested yqt-plain-buttons">
      {steps.map(({ num, step, why }) => (
        <li key={step.id}>
          <button
            type="button"
            onClick={() => {
              session.seek(step.id);
              onSeek();
            }}
          >
            <span>
              {num}.{nameOf(step)}
            </span>
            <small>{t(`hints.${why ?? hintOf(step)}`)}</small>
          </button>
        </li>
      ))}
    </ul>
  );
}

/**
 * One shared array, since a new one at each read would look like a changed value to the store's
 * hook and to `useMemo`.
 */
const NO_STEPS: FlowStep[] = [];
