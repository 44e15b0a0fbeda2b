import { LockOutlined, UserOutlined } from '@ant-design/icons';
import { Form, Input } from 'antd';
import { useTranslation } from 'react-i18next';
import { getLastUserStorage } from '../../core/lastUser';
import { CapCha, type useCaptcha } from './CapCha';

interface PasswordFieldsProps {
  captcha: ReturnType<typeof useCaptcha>;
  /** Puts the cursor into the first field that is still empty. */
  autoFocus?: boolean;
}

/** User name and password, and the picture code where the server wants one. The last user's name is there already. */
export function PasswordFields({ captcha, autoFocus = false }: PasswordFieldsProps) {
  const { t } = useTranslation('pages/login');
  const lastName = getLastUserStorage()?.username;
  return (
    <>
      <Form.Item
        name="username"
        initialValue={lastName}
        rules={[{ required: true, whitespace: true, message: t('qingshuruyonghuming') }]}
      >
        <Input
          prefix={<UserOutlined />}
          placeholder={t('yonghuming')}
          autoComplete="username"
          autoFocus={autoFocus && !lastName}
        />
      </Form.Item>
      <Form.Item name="password" rules={[{ required: true, message: t('qingshurumima') }]}>
        <Input.Password
          prefix={<LockOutlined />}
          placeholder={t('mima')}
          autoComplete="current-password"
          autoFocus={autoFocus && !!lastName}
        />
      </Form.Item>
      {captcha.image && <CapCha image={captcha.image} onRenew={captcha.renew} />}
    </>
  );
}
