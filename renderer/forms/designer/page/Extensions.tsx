import { useState } from 'react';
import type { FormSchema } from '../../../contracts/form';
import { ExtensionFeaturePanel, type Feature } from '../../settings/ExtensionFeaturePanel';
import { mergeAiSettingsToSchema, mergeFormExtensionsToSchema } from '../../settings/records';
import { useBuilderActions, useBuilderStore } from '../store';

const EXTENSIONS = 'x-form-extensions';

interface ExtensionsProps {
  /** The form as the server has it. */
  saved: FormSchema;
  start: Feature;
  onKeep(schema: FormSchema): Promise<unknown>;
}

/** Saving one of the records stores that record alone: fields that are still being changed wait for their own button. */
export function Extensions({ saved, start, onKeep }: ExtensionsProps) {
  const schema = useBuilderStore((state) => state.schema);
  const { updateGlobalSettings, endTyping } = useBuilderActions();
  const [saving, setSaving] = useState(false);
  const changed = (form: FormSchema, key: string, record: object): FormSchema =>
    key === 'ai'
      ? mergeAiSettingsToSchema(form, record)
      : mergeFormExtensionsToSchema(form, { [EXTENSIONS]: { [key]: record } });
  const change = (key: string) => (record: object) =>
    updateGlobalSettings({ [EXTENSIONS]: changed(schema, key, record)[EXTENSIONS] }, { isTyping: true });
  const save = (key: string) => async (record: object) => {
    if (saving) return;
    change(key)(record);
    setSaving(true);
    // When it fails, the shared client has told the user why.
    await onKeep(changed(saved, key, record)).catch(() => {});
    setSaving(false);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: typing into the next setting is another step
    <div className="sb-designer-extensions" onFocus={endTyping}>
      <ExtensionFeaturePanel
        schema={schema}
        saving={saving}
        start={start}
        onAiChange={change('ai')}
        onSaveAi={save('ai')}
        onApprovalChange={change('approval')}
        onSaveApproval={save('approval')}
        onValidationChange={change('validation')}
        onSaveValidation={save('validation')}
      />
    </div>
  );
}
