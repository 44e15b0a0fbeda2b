/*
 * A modal form for the name and address of a server, used for adding and for editing. Enter and
 * the OK button both submit the form, and only values that pass its rules reach save, which hands
 * them to onSave. The dialog does not close itself: the parent removes it after a success, while a
 * failure leaves it open with what was typed.
 */
import { Alert, Form, Input, Modal } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ServerEntry } from '../../../../bridge/records';
import { HeldFields } from '../../ui/saving/HeldFields';

export type ServerFields = Pick<ServerEntry, 'name' | 'url'>;

interface Props {
  /** Absent for a new one. */
  server?: ServerEntry;
  /**
   * Must reject if the fields were not stored, since the dialog learns of a failure in no other
   * way.
   */
  onSave(fields: ServerFields): Promise<void>;
  onCancel(): void;
}

/**
 * The form reads its initial values when it mounts, so each server needs a freshly mounted dialog.
 */
export function ServerDialog({ server, onSave, onCancel }: Props) {
  const { t } = useTranslation('pages/login');
  const [form] = Form.useForm<ServerFields>();
  const [saving, setSaving] = useState(false);
  const [error, setError] = useState<string>();

  async function save({ name, url }: ServerFields) {
    setSaving(true);
    setError(undefined);
    try {
      // The rules have already refused a blank name, so something is left after trimming.
      await onSave({ name: name.trim(), url });
    } catch {
      setError(t('dizhiwuxiao'));
      // Reset only on failure. After a success the OK button keeps loading until the parent
      // removes the dialog, which prevents a second submission.
      setSaving(false);
    }
  }

  return (
    <Modal
      open
      title={t(server ? 'bianjifuwuqi' : 'tianjiafuwuqi')}
      okText={t('baocun')}
      confirmLoading={saving}
      onOk={form.submit}
      onCancel={onCancel}
    >
      <Form form={form} layout="vertical" requiredMark={false} initialValues={server} onFinish={save}>
        <HeldFields isHeld={saving}>
          <Form.Item
            name="name"
            label={t('mingcheng')}
            rules={[{ required: true, whitespace: true, message: t('qingshurumingcheng') }]}
          >
            <Input autoFocus placeholder={t('mingchengshili')} onPressEnter={form.submit} />
          </Form.Item>
          <Form.Item
            name="url"
            label={t('dizhi')}
            rules={[{ required: true, whitespace: true, message: t('qingshurudizhi') }]}
          >
            <Input placeholder="https://bi.example.com" onPressEnter={form.submit} />
          </Form.Item>
        </HeldFields>
        {error && <Alert type="error" showIcon title={error} />}
      </Form>
    </Modal>
  );
}
