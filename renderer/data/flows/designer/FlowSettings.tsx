/*
 * Shows the settings of a loaded flow in a dialog and saves them through the session.
 * `settingsForm` turns the record into form values, and on OK `settingsRecord` turns them back.
 * `saveChanges` gets these with the parts known before and the means to read and write the flow,
 * and `session.change` puts the resulting record into the store. The dialog closes only when that
 * change has succeeded.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { FieldSchema, FlowRecord } from '../../../contracts/flow';
import type { Json } from '../../../contracts/widget';
import { getFlowById, updateFlowById } from '../../../services/flow';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { useStepName } from '../canvas/StepFace';
import { NodeForm } from '../form/NodeForm';
import type { StepOutput } from '../form/types';
import { chosenSample, numberSteps, viewOptions } from '../steps';
import { INDEX_FIELDS, type SettingsForm, settingsForm, settingsRecord } from './settings';
import { useFlowSession, useFlowView } from './useFlow';

/** Name, retries, and how the flow's runs are listed. */
export function FlowSettings({ open, onClose }: { open: boolean; onClose(): void }) {
  const { t } = useTranslation('pages/flows');
  const nameOf = useStepName();
  const session = useFlowSession();
  const flow = useFlowView((view) => view.flow)!;
  const steps = useMemo<StepOutput[]>(
    () =>
      numberSteps(flow.nodes).map(({ num, step }) => ({
        id: step.id,
        num,
        title: nameOf(step),
        sample: chosenSample(flow.verify_data?.[step.id]),
      })),
    [flow, nameOf],
  );
  async function saveSettings(values: SettingsForm): Promise<FlowRecord> {
    let latest = flow;
    // Sends a record through the form and back, so that it has the same shape as the typed values.
    // A label stored with a space at its end, for instance, is trimmed on both sides and doesn't
    // count as a change.
    const partsOf = (one: FlowRecord) => settingsRecord(settingsForm(one), one);
    const saved = await saveChanges({
      record: `flow ${flow.id}`,
      known: partsOf(flow),
      value: settingsRecord(values, flow),
      async read() {
        // Kept outside the call as well, because the result below is built on the newest record
        // that was read.
        latest = await getFlowById(flow.id);
        return latest;
      },
      partsOf,
      write: (changes) => updateFlowById(flow.id, changes),
      nameOf: { label: t('name'), retry_policy: t('retries'), summary: t('summaryFields') },
    });
    // `session.change` catches this, reads the flow again and gives false, so `onOk` doesn't call
    // `onClose`.
    if (!saved) throw new Error('The settings of a colleague stay'); // and the dialog does
    // A bare record without a `flow` key: `session.change` takes it as the flow itself and, as it
    // names no step, keeps the selection.
    return { ...latest, ...saved };
  }
  const minutes = { type: 'inputNumber' as const, extraProps: { min: 0 }, addonAfter: t('minutes') };
  return (
    <FormModal<SettingsForm>
      open={open}
      width={640}
      title={t('settings')}
      fields={[
        {
          name: 'label',
          label: t('name'),
          type: 'input',
          rules: [{ required: true, whitespace: true, message: t('nameMissing') }],
          extraProps: { maxLength: 100 },
        },
        {
          name: 'max_retries',
          label: t('retries'),
          type: 'inputNumber',
          extraProps: { min: 0, max: 20, precision: 0 },
        },
        { name: 'delay', label: t('delay'), ...minutes },
        { name: 'max_delay', label: t('maxDelay'), ...minutes },
        {
          name: 'default_show_dag',
          label: t('defaultView'),
          type: 'select',
          options: viewOptions(flow, t('wholeFlow')),
        },
        {
          name: 'summary',
          label: t('summaryFields'),
          type: 'custom',
          // Only the steps are given here; `value` and `onChange` come from the dialog, which is
          // why they are optional in the props.
          customRender: () => <SummaryFields steps={steps} />,
        },
      ]}
      formData={useMemo(() => settingsForm(flow), [flow, open])}
      onCancel={onClose}
      onOk={async (values) => {
        // If the flow is on, the session first asks whether it may be stopped; a refusal gives
        // false before anything is sent.
        const isSaved = await session.change('settings', () => saveSettings(values));
        if (isSaved) onClose();
        return isSaved;
      }}
    />
  );
}

interface SummaryFieldsProps {
  steps: StepOutput[];
  value?: Json;
  onChange?(value: Json): void;
}

/** What of a run is shown in the list of runs, and can be searched there. */
function SummaryFields({ steps, value, onChange }: SummaryFieldsProps) {
  const { t } = useTranslation('pages/flows');
  // One group for each index field, with a name that must be plain text and a value that may refer
  // to a step.
  const fields = useMemo<FieldSchema[]>(
    () =>
      INDEX_FIELDS.map((key) => ({
        key,
        label: t(`indexFields.${key}`),
        type: 'object',
        children: [
          { key: 'label', label: t('name'), type: 'str', widget: { props: { allow_reference: false } } },
          { key: 'value', label: t('summaryValue'), type: 'str' },
        ],
      })),
    [t],
  );
  if (!value) return null; // the dialog hands it in a moment later, and a form reads its values when it opens
  return <NodeForm nodeId={0} fields={fields} dynamicFields={[]} params={value} earlier={steps} onChange={onChange} />;
}
