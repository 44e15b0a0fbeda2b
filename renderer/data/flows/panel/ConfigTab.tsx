/*
 * Shows the parameter form of one step, with buttons to test or skip it and the result underneath.
 * What is typed goes into a draft in the flow session, not into the step; the form is fed from
 * that draft when it has params, else from the step itself. Both buttons go through session.test,
 * and a step that comes back from it is handed to onSaved.
 */
import { Button } from 'antd';
import { useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { FlowStep } from '../../../contracts/flow';
import { useEarlier } from '../designer/useEarlier';
import { useFlowSession, useFlowView } from '../designer/useFlow';
import { NodeForm, splitFields } from '../form/NodeForm';
import type { NodeFormHandle } from '../form/types';
import { hasAction } from '../steps';
import { TestResult } from './TestResult';

/**
 * For a step without an action, where there is nothing to split.
 */
const NOTHING: ReturnType<typeof splitFields> = { fields: [], dynamicFields: [] };

interface ConfigTabProps {
  step: FlowStep;
  /** Gets the step as a test has saved it. */
  onSaved(step: FlowStep): void;
}

/** The form of a step, its test, and what that has given. */
export function ConfigTab({ step, onSaved }: ConfigTabProps) {
  const { t } = useTranslation('pages/flows');
  const session = useFlowSession();
  const form = useRef<NodeFormHandle>(null);
  const earlier = useEarlier(step.id);
  const isTesting = useFlowView(({ testing }) => testing.has(step.id));
  const { fields, dynamicFields } = useMemo(() => (hasAction(step) ? splitFields(step) : NOTHING), [step]);
  const typed = session.draftOf(step)?.params;
  // Used as the key of the form: another api, action or account mounts a new one, so that nothing
  // it holds is carried over to other fields.
  const formKey = `${step.api} ${step.action} ${step.auth_id}`;

  async function test(isSkipped: boolean) {
    // Without any fields there is nothing to validate, so the session gets no callback at all.
    const fill = fields.length || dynamicFields.length ? async () => form.current?.validate() : undefined;
    const saved = await session.test(step, isSkipped, fill);
    if (saved) onSaved(saved);
  }

  return (
    <>
      <NodeForm
        key={formKey}
        ref={form}
        nodeId={step.id}
        fields={fields}
        dynamicFields={dynamicFields}
        params={typed ?? step.params}
        isUnsaved={typed !== undefined}
        labels={step.meta?.dyCache}
        earlier={earlier}
        onChange={(params, all) => {
          // The params that the draft started from. The first change takes them from the step,
          // later ones keep what the draft already has.
          const known = session.draftOf(step)?.known ?? step.params;
          session.keepDraft(step.id, { params, known, fields: all, withheld: undefined });
        }}
      />
      <footer className="yqt-flow-test">
        <Button type="primary" loading={isTesting} onClick={() => void test(false)}>
          {t('test')}
        </Button>
        <Button disabled={isTesting} onClick={() => void test(true)}>
          {t('skipTest')}
        </Button>
      </footer>
      <TestResult step={step} />
    </>
  );
}
