/*
 * Edits which data sheet, and which of its fields, supplies further attributes of users, and
 * previews the result. The loaded configuration stays in known, edits gather in changes, and shown
 * is the one laid over the other; form rules, preview and saving all work from shown. Saving
 * validates, hands the whole to changeWhole, then makes shown the new known and empties changes.
 * The antd form holds its own copy of the values, so whatever sets a field by code has to set
 * changes as well.
 */
import { Form, Switch } from 'antd';
import { memo, useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getColmunById } from '../../../services/datasheet';
import { getUserExtensionConfig, updateUserExtensionConfig } from '../../../services/userExtension';
import { failureStatus } from '../../../shell/core/failures';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { FieldSelect } from '../../../shell/ui/data/FieldSelect';
import { SheetSelect } from '../../../shell/ui/data/SheetSelect';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { changeWhole } from '../../../shell/ui/saving/changeWhole';
import { useLostAnswer } from '../../../shell/ui/saving/lostAnswers';
import { useLeftValues } from '../../../shell/ui/saving/useLeftForm';
import { Section, SettingsPage } from '../SettingsPage';
import { type ExtensionConfig, normalizeExtensionConfig } from './extension';
import { Preview } from './Preview';
import './extension.css';

/**
 * One name for this record in the lost answers, the left values and the save; all three have to
 * use the same.
 */
const RECORD = 'user attributes';

/** The field belongs to its sheet. */
const partsOf = ({ enabled, sheet_id, username_field_id }: ExtensionConfig) => ({
  enabled,
  source: { sheet_id: sheet_id ?? null, username_field_id: username_field_id ?? null },
});

/** Binds a data sheet with further attributes to the organisation's users. */
function UserProperties() {
  const { t } = useTranslation(['pages/userProperties', 'common']);
  const message = useMessage();
  const canEdit = useFeaturePermission().hasFeature(PERMISSIONS.m_user_extension.f_user_extension_edit);
  const [isMissing, setMissing] = useState(false);
  const loaded = useLoaded('extension', async () => {
    try {
      return normalizeExtensionConfig(await getUserExtensionConfig());
    } catch (error) {
      // Set on each failure, so that a failure other than 404 takes the special text away again.
      // The error is thrown on for useLoaded to handle.
      setMissing(failureStatus(error) === 404);
      throw error;
    }
  });
  const { value: known, update } = loaded;
  const [form] = Form.useForm<ExtensionConfig>();
  const [changes, setChanges] = useState<Partial<ExtensionConfig>>({});
  // Counts the successful saves; a new number makes the preview ask for a forced refresh.
  const [savedCount, countSave] = useState(0);
  // A key in changes wins even when its value is undefined, and that is how a cleared field hides
  // the stored one.
  const shown = known && { ...known, ...changes };
  // Follows the sheet being shown, saved or not, so that its fields can be chosen before saving.
  const { value: sheet } = useLoaded(shown?.sheet_id, getColmunById);
  const fields = useMemo(() => sheet?.columns ?? [], [sheet]);
  const isKnown = known !== undefined;
  // Fills the form once, when the configuration arrives. It waits for isKnown and not for known,
  // so the update after a save does not write to the fields again.
  useEffect(() => {
    if (isKnown) form.setFieldsValue(known);
  }, [form, isKnown]);

  const isUnsure = useLostAnswer(RECORD);
  // Compares values and does not count keys: switching enabled off and on again leaves nothing
  // changed. An unsure answer counts as a change even when all values agree.
  const isChanged =
    isUnsure ||
    (known !== undefined &&
      Object.entries(changes).some(([name, value]) => known[name as keyof ExtensionConfig] !== value));
  useLeftValues(known && RECORD, {
    isChanged,
    read: () => ({ ...shown }),
    // setFieldsValue does not trigger onValuesChange, so changes has to be set beside it.
    fill(left) {
      form.setFieldsValue(left);
      setChanges(left);
    },
  });
  // Sheet and field are needed only while the binding is switched on.
  const required = (text: string) => [{ required: Boolean(shown?.enabled), message: text }];

  async function save(): Promise<void> {
    if (!known || !shown) return;
    const { enabled } = shown;
    try {
      // Without this condition a binding that is switched off could be held back by the state of
      // its fields.
      if (enabled) await form.validateFields();
    } catch {
      return; // the form marks the fields
    }
    try {
      // partsOf joins sheet and field into one source, so the two are compared and written as one
      // part, and a field can't end up with another sheet.
      const isSaved = await changeWhole({
        record: RECORD,
        known,
        payload: partsOf(shown),
        payloadOf: partsOf,
        read: async () => normalizeExtensionConfig(await getUserExtensionConfig()),
        // Lays the source open again into the two flat ids that the service takes.
        write: ({ enabled, source }) => updateUserExtensionConfig({ enabled, ...source }),
        nameOf: { enabled: t('enabled'), source: t('sheet') },
      });
      // Nothing was stored, so the edits stay as they are.
      if (!isSaved) return;
    } catch (error) {
      return void message.error(t(failureStatus(error) === 404 ? 'backendPending' : 'saveFailed'));
    }
    // shown becomes the known value before changes is emptied; emptying alone would bring the old
    // values back to the page.
    update(() => shown);
    setChanges({});
    countSave((count) => count + 1);
    message.success(t('saveSuccess'));
  }

  return (
    <SettingsPage
      title={t('title')}
      loaded={loaded}
      failure={isMissing ? t('backendPending') : undefined}
      canEdit={canEdit}
      isChanged={isChanged}
      onSave={save}
    >
      {shown && (
        <div className="yqt-extension">
          <Section title={t('source')} hint={t('sourceHint')}>
            <Form
              form={form}
              name="extension"
              disabled={!canEdit}
              labelCol={{ flex: '0 0 120px' }}
              labelAlign="start"
              requiredMark={shown.enabled}
              onValuesChange={(next: Partial<ExtensionConfig>) => setChanges((before) => ({ ...before, ...next }))}
            >
              <Form.Item name="enabled" label={t('enabled')} valuePropName="checked">
                <Switch />
              </Form.Item>
              <Form.Item
                name="sheet_id"
                label={t('sheet')}
                rules={required(t('sheetRequired'))}
                getValueFromEvent={(id) => (id === undefined ? undefined : String(id))}
              >
                <SheetSelect
                  disabled={!canEdit}
                  name={sheet?.name}
                  onChange={() => {
                    // A field of the former sheet means nothing in the new one. Setting it by code
                    // does not reach onValuesChange, hence the second step.
                    form.setFieldValue('username_field_id', undefined);
                    // Built on the state before, because the same choice also puts the new
                    // sheet_id into changes; a plain object would lose it.
                    setChanges((before) => ({ ...before, username_field_id: undefined }));
                  }}
                />
              </Form.Item>
              <Form.Item name="username_field_id" label={t('field')} rules={required(t('fieldRequired'))}>
                <FieldSelect fields={fields} disabled={!canEdit || !shown.sheet_id} />
              </Form.Item>
            </Form>
          </Section>
          <Section title={t('preview')} hint={t('previewHint')}>
            <Preview sheet_id={shown.sheet_id} username_field_id={shown.username_field_id} savedCount={savedCount} />
          </Section>
        </div>
      )}
    </SettingsPage>
  );
}
export default memo(UserProperties);
