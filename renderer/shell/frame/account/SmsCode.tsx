/*
 * Sends a code to the phone number of the surrounding form and then blocks the button while the
 * countdown runs. The form must have a field named phone, as this component reads and validates it
 * there.
 */
import { Button, Form, type FormInstance, Input, Space } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { sendSmsCodeAPI } from '../../../services/account';
import { useCountdown } from './useCountdown';

const SECONDS_BETWEEN_CODES = 60;

/** The code field, with the button that has one sent to the form's phone number. */
export function SmsCode({ form }: { form: FormInstance }) {
  const { t } = useTranslation('pages/login');
  const { countdown, setupCountdown } = useCountdown(SECONDS_BETWEEN_CODES);
  const [sending, setSending] = useState(false);

  async function send() {
    // An invalid number rejects here, before anything is sent; the field shows its own message.
    const { phone } = await form.validateFields(['phone']);
    setSending(true);
    try {
      await sendSmsCodeAPI(phone);
      // Reached only when sending succeeded, so after a failure the button can be used again at
      // once.
      setupCountdown();
    } finally {
      setSending(false);
    }
  }

  return (
    <Form.Item>
      <Space.Compact block>
        <Form.Item name="code" noStyle rules={[{ required: true, message: t('qingshuruyanzhengma') }]}>
          <Input placeholder={t('duanxinyanzhengma')} autoComplete="one-time-code" inputMode="numeric" />
        </Form.Item>
        <Button loading={sending} disabled={countdown > 0} onClick={() => send().catch(() => {})}>
          {countdown > 0 ? t('miaohouchongfa', { countdown }) : t('huoquyanzhengma')}
        </Button>
      </Space.Compact>
    </Form.Item>
  );
}
