/*
 * Gives a step its looks: icon, number, name, state of its last test, and marks for unsaved
 * changes and a remark. `StepFace` puts these together from the step alone and knows nothing of
 * the canvas, so the same face serves wherever a step is drawn. The icon, the state and the name
 * can also be used separately.
 */
import { AppstoreOutlined, BranchesOutlined, EditOutlined, MessageOutlined, RetweetOutlined } from '@ant-design/icons';
import { Tooltip } from 'antd';
import { useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import type { FlowStep } from '../../../contracts/flow';
import type { TextIn } from '../../../locales/texts';
import { isBranch, isLoop, PASSED, SKIPPED, stepTitle, TESTING } from '../steps';

export function StepIcon({ step }: { step: Pick<FlowStep, 'api' | 'action_info'> }) {
  const image = step.action_info?.api?.image;
  if (image) return <img className="yqt-flow-icon" src={image} alt="" />;
  // The application's own image comes first; without one, a loop is told from a branch, and
  // everything else gets the general icon.
  const Icon = isLoop(step) ? RetweetOutlined : isBranch(step) ? BranchesOutlined : AppstoreOutlined;
  return (
    <span className="yqt-flow-icon" aria-hidden>
      <Icon />
    </span>
  );
}

/**
 * Only these numbers have a name of their own.
 */
const STATES: Record<number, TextIn<'pages/flows', 'states'>> = {
  0: 'untested',
  [PASSED]: 'passed',
  [SKIPPED]: 'skipped',
  [TESTING]: 'testing',
};
/**
 * A missing status counts as 0 and gives "untested", while any number that isn't listed gives
 * "failed".
 */
export const stateOf = (status = 0) => STATES[status] ?? 'failed';

export function StepState({ status }: { status: number | undefined }) {
  const { t } = useTranslation('pages/flows');
  const state = stateOf(status);
  return (
    <span className="yqt-flow-state" data-state={state}>
      {t(`states.${state}`)}
    </span>
  );
}

/** A step that was just added has no application yet. */
export const useStepName = () => {
  const { t } = useTranslation('pages/flows');
  // The function stays the same until the language changes, so it can stand among the dependencies
  // of a hook.
  return useCallback((step: FlowStep) => (step.label || step.api ? stepTitle(step) : t('newStep')), [t]);
};

/**
 * `num` is handed in because a step doesn't know its place in the flow.
 */
interface StepFaceProps {
  step: FlowStep;
  num: number;
  isDraft?: boolean;
}

/** What a step looks like, on the canvas and in its picture. */
export function StepFace({ step, num, isDraft }: StepFaceProps) {
  const { t } = useTranslation('pages/flows');
  const name = useStepName()(step);
  const { description, action_info: info, status } = step;
  return (
    <>
      <StepIcon step={step} />
      <span className="yqt-flow-texts">
        <strong title={name}>
          {num}.{name}
        </strong>
        <small>
          <StepState status={status} />
          <span>{info?.api?.label}</span>
        </small>
      </span>
      {isDraft && (
        <Tooltip title={t('unsaved')}>
          <EditOutlined className="yqt-flow-mark" aria-label={t('unsaved')} />
        </Tooltip>
      )}
      {description && (
        <Tooltip title={description}>
          <MessageOutlined className="yqt-flow-mark" aria-label={t('remark')} />
        </Tooltip>
      )}
    </>
  );
}
