import { Empty } from 'antd';
import { useTranslation } from 'react-i18next';
import type { FlowStep } from '../../../contracts/flow';
import { useStepName } from '../canvas/StepFace';
import { hasAction, SKIPPED, untestedSteps } from '../steps';
import { useFlowSession, useFlowView } from './useFlow';

/** What a step lacks before it can be tested. */
function hintOf(step: FlowStep): string {
  if (step.status === SKIPPED) return 'skipped';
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
  const steps = untestedSteps(
    useFlowView(({ flow }) => flow?.nodes ?? NO_STEPS),
    drafts,
  );
  if (!steps.length) return <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('allTested')} />;
  return (
    <ul className="yqt-flow-untested yqt-plain-buttons">
      {steps.map(({ num, step }) => (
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
            <small>{step.id in drafts ? t('unsaved') : t(`hints.${hintOf(step)}`)}</small>
          </button>
        </li>
      ))}
    </ul>
  );
}

const NO_STEPS: FlowStep[] = [];
