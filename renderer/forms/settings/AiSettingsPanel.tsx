/*
 * Shows the AI settings of a form as switches and a prompt, and hands each edit to its parent. It
 * keeps no state: a change is merged into a copy of `settings` and shows once the parent passes
 * the new record back. Saving is a separate step that hands over the record as it is displayed.
 */
import { Button, Form, Input, Switch } from 'antd';
import { useTranslation } from 'react-i18next';
import type { AiSettings } from './records';

export interface PanelProps<Settings> {
  settings: Settings;
  /** Gets every edit as a whole new record. */
  onChange(settings: Settings): void;
  onSave(settings: Settings): void;
  /**
   * While this is true, the save button shows a spinner and ignores clicks; the other controls
   * stay usable.
   */
  saving: boolean;
}

/** Where people may enter records with the AI, and what it is told before an approval. */
export function AiSettingsPanel({ settings, onChange, onSave, saving }: PanelProps<AiSettings>) {
  const { t } = useTranslation('pages/formDesigner');
  const { fill, approvalPrompt } = settings;
  // The old group is spread before the change, so switching `desktopEnabled` keeps
  // `mobileEnabled`.
  const setFill = (change: Partial<AiSettings['fill']>) => onChange({ ...settings, fill: { ...fill, ...change } });
  // Switching the prompt off changes `enabled` alone. Its text and the thinking switch leave the
  // screen but stay in the record, and are there again when it is switched on.
  const setPrompt = (change: Partial<AiSettings['approvalPrompt']>) =>
    onChange({ ...settings, approvalPrompt: { ...approvalPrompt, ...change } });
  return (
    <Form layout="vertical" component="div">
      <h3>{t('ai.fill')}</h3>
      <Form.Item label={t('ai.desktop')} layout="horizontal">
        <Switch checked={fill.desktopEnabled} onChange={(desktopEnabled) => setFill({ desktopEnabled })} />
      </Form.Item>
      <Form.Item label={t('ai.mobile')} layout="horizontal">
        <Switch checked={fill.mobileEnabled} onChange={(mobileEnabled) => setFill({ mobileEnabled })} />
      </Form.Item>
      <h3>{t('ai.approval')}</h3>
      <Form.Item label={t('ai.promptEnabled')} layout="horizontal">
        <Switch checked={approvalPrompt.enabled} onChange={(enabled) => setPrompt({ enabled })} />
      </Form.Item>
      {approvalPrompt.enabled && (
        <>
          <Form.Item label={t('ai.prompt')}>
            <Input.TextArea
              autoSize={{ minRows: 4, maxRows: 12 }}
              placeholder={t('ai.promptHint')}
              value={approvalPrompt.prompt}
              onChange={({ target }) => setPrompt({ prompt: target.value })}
            />
          </Form.Item>
          <Form.Item label={t('ai.thinking')} layout="horizontal">
            <Switch
              checked={approvalPrompt.thinkingEnabled}
              onChange={(thinkingEnabled) => setPrompt({ thinkingEnabled })}
            />
          </Form.Item>
        </>
      )}
      <Button type="primary" loading={saving} onClick={() => onSave(settings)}>
        {t('common:baocun')}
      </Button>
    </Form>
  );
}
