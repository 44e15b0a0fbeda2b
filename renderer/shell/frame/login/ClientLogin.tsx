/*
 * Signs the user in to the active server from the login window. submit sends the form with device
 * data and picture code; a result with several organisations is kept in pending, which swaps the
 * form for OrgChoice, and enter then finishes with the chosen one. Both ways end in
 * completeDesktopLogin, so the login is not stored before the organisation is settled.
 */
import { Alert, App, Button, Checkbox, Form } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { chooseOrgAPI, LoginAPI, type LoginResult, type OrgRecord } from '../../../services/account';
import { desktopBridge } from '../../core/bridge';
import { failureStatus, failureText } from '../../core/failures';
import { storage } from '../../core/storage';
import { useActiveServer } from '../servers/useActiveServer';
import { useCaptcha } from './CapCha';
import { completeDesktopLogin } from './completeDesktopLogin';
import { LoginBrand } from './LoginBrand';
import { OrgChoice } from './OrgChoice';
import { PasswordFields } from './PasswordFields';
import { ServerLine } from './ServerLine';

interface LoginForm {
  username: string;
  password: string;
  remember?: boolean;
  captcha?: string;
}

interface PendingLogin {
  result: LoginResult;
  remember: boolean;
}

export function ClientLogin() {
  const { t } = useTranslation('pages/login');
  const { message } = App.useApp();
  const server = useActiveServer();
  const [submitting, setSubmitting] = useState(false);
  const [pending, setPending] = useState<PendingLogin>();
  const captcha = useCaptcha(Boolean(server));
  const [form] = Form.useForm<LoginForm>(); // what was entered is still there after the way back from the organisations

  async function submit(values: LoginForm) {
    if (!server) return void message.warning(t('qingxianpeizhifuwuqi'));
    setSubmitting(true);
    try {
      const remember = Boolean(values.remember);
      const result = await login(values, captcha.answer(values.captcha));
      // An account token alone does not open an organisation; completeDesktopLogin would throw for
      // want of a token.
      if (result.account_token && !result.token) return void message.warning(t('shangweijiaruqiye'));
      // With two or more the user has to choose; none or one goes straight on.
      if ((result.orgs?.length ?? 0) > 1) return setPending({ result, remember });
      await completeDesktopLogin(result, remember);
    } catch (failure) {
      // A new picture also empties the code field, as CapCha clears it when the image changes.
      captcha.renew();
      const text = await failureText(failure, t('denglushibai'));
      // A failure without a status counts as 0 and becomes a message, as a 500 does, while a 401
      // goes to the password field.
      const status = failureStatus(failure) ?? 0;
      // A refusal stays at the field until the user has typed another password, which takes the place of this one.
      if (status >= 400 && status < 500) {
        form.setFields([{ name: 'password', errors: [text] }]);
        form.getFieldInstance('password')?.focus({ cursor: 'all' });
      } else message.error(text);
    } finally {
      setSubmitting(false);
    }
  }

  async function enter(org: OrgRecord) {
    if (!pending) return;
    const { result, remember } = pending;
    try {
      // The token goes along by hand, because it is not stored until the login is completed.
      const choice = await chooseOrgAPI({ id: org.id }, result.token);
      // Later spreads win: what the choice returns about the user replaces the first answer, and
      // its token does so if there is one.
      await completeDesktopLogin(
        { ...result, token: choice.token ?? result.token, user: { ...result.user, org, ...choice.user } },
        remember,
      );
    } catch (failure) {
      message.error(await failureText(failure));
    }
  }

  if (pending) {
    return <OrgChoice orgs={pending.result.orgs ?? []} onChoose={enter} onBack={() => setPending(undefined)} />;
  }
  return (
    <main className="yqt-login">
      <LoginBrand server={server} />
      {storage.get('loginEnded') && <Alert type="info" showIcon title={t('dengluyijieshu')} />}
      <Form form={form} size="large" requiredMark={false} scrollToFirstError={{ focus: true }} onFinish={submit}>
        <PasswordFields captcha={captcha} autoFocus />
        <Form.Item name="remember" valuePropName="checked">
          <Checkbox>{t('baochidenglu')}</Checkbox>
        </Form.Item>
        <Button block type="primary" htmlType="submit" loading={submitting}>
          {t('denglu')}
        </Button>
      </Form>
      <ServerLine server={server} />
    </main>
  );
}

/**
 * The host is asked for three things at once; without a bridge they are undefined. verification is
 * spread last and is empty when no picture code is wanted.
 */
async function login({ username, password, remember }: LoginForm, verification: object): Promise<LoginResult> {
  const bridge = desktopBridge();
  const [device, os, version] = await Promise.all([
    bridge?.device.getIdentity(),
    bridge?.platform.getOS(),
    bridge?.platform.getVersion(),
  ]);
  const request = {
    username,
    password,
    checked: remember,
    client_type: 'client',
    device_id: device?.device_id,
    device_name: device?.device_name,
    os,
    app_version: version,
    keep_logged_in: Boolean(remember),
    ...verification,
  };
  return LoginAPI(request);
}
