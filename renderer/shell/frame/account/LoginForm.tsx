/*
 * Shows the fields that a mode needs and sends them when the form is valid. Joining by invitation
 * goes through join, and the other modes, a password reset included, go through logIn. Both record
 * the login before they go on, then either enter the application through selectOrgsSuccess or
 * switch the page to the choice of organisation. Failures of either end in submit, which shows
 * them and frees the button again.
 */
import { App, Button, Form, Input, Tabs } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { chooseOrgAPI, JoinOrgAPI, LoginAPI } from '../../../services/account';
import { clearIdentity } from '../../core/auth';
import { failureText } from '../../core/failures';
import { storage } from '../../core/storage';
import { CapCha, useCaptcha } from '../login/CapCha';
import { savePostLoginPath } from '../url-login/postLoginPath';
import { Agreement } from './Agreement';
import { recordLogin } from './enterApplication';
import { type FormMode, useLoginPage } from './LoginContext';
import { LoginSteps } from './LoginSteps';
import { SmsCode } from './SmsCode';

interface Values {
  phone: string;
  /**
   * The other fields depend on the mode, such as code, name, password or captcha.
   */
  [field: string]: unknown;
}

/** One form for every way in. */
export function LoginForm({ mode }: { mode: FormMode }) {
  const { t } = useTranslation('pages/login');
  const { modal, message } = App.useApp();
  const { setType, inviteCode, from, setAccountToken, selectOrgsSuccess } = useLoginPage();
  const [form] = Form.useForm<Values>();
  const [busy, setBusy] = useState(false);
  const [agreed, setAgreed] = useState(false);
  const [agreementOpen, setAgreementOpen] = useState(false);
  // The flag is true for the password login alone; the captcha field appears once the hook has an
  // image.
  const captcha = useCaptcha(mode === 'password');
  const isNew = mode === 'register' || mode === 'joinorg';

  async function submit(values: Values) {
    // The checkbox is no field of the form, so the form's rules do not cover it and the consent is
    // tested here.
    if (isNew && !agreed) return void message.warning(t('qingxiantongyixieyi'));
    setBusy(true);
    try {
      // The token of an earlier login goes before the request starts, and stays away if that
      // request fails.
      storage.remove('token');
      if (mode === 'joinorg') await join({ ...values, checked: true });
      else await logIn({ ...values, ...captcha.answer(values.captcha), checked: true }, mode);
    } catch (failure) {
      // The next try needs a new captcha; it is renewed before the wait for the error text.
      captcha.renew();
      message.error(await failureText(failure));
    } finally {
      setBusy(false);
    }
  }

  // Joins with the invitation code from the page, then enters the organisation that the answer
  // names.
  async function join(values: object) {
    const login = await JoinOrgAPI({ ...values, invite_code: inviteCode });
    // Must come before chooseOrgAPI, which is given just an id: this step stores the token of the
    // new login.
    await recordLogin(login);
    const id = login.user?.org?.id;
    // Without an organisation in the answer there is nothing to choose, and the login itself
    // serves as the result.
    const choice = id === undefined ? login : await chooseOrgAPI({ id });
    // What the choice returns goes first; if it has a user but no token, the token of the login is
    // kept.
    await selectOrgsSuccess({ token: choice.token ?? login.token, user: choice.user ?? login.user });
  }

  // Logs in and decides by the answer: no token but an account token leads to a warning and then
  // to joining or creating an organisation, several organisations lead to the choice, and anything
  // else enters at once.
  async function logIn({ phone, ...rest }: Values, type: Exclude<FormMode, 'joinorg'>) {
    // The form has one field for both names: in password mode its value is sent as username,
    // otherwise as phone.
    const login = await LoginAPI(type === 'password' ? { ...rest, username: phone } : { phone, ...rest }, type);
    if (login.account_token && !login.token) {
      const accountToken = login.account_token;
      await clearIdentity(); // or it could choose from the organisations of whoever was logged in here before
      modal.warning({
        title: t('no_org_title'),
        content: t('no_org_content'),
        okText: t('confirm'),
        // Runs when the user confirms. The warning is not awaited, so the form is no longer busy
        // by then.
        onOk() {
          setAccountToken(accountToken);
          setType('orgs');
        },
      });
      return;
    }
    // Orgs reads its list from the store, so the login has to be recorded before the page switches
    // to it.
    await recordLogin(login);
    // A missing list counts as 0 and enters directly, as 1 does; from 2 on the user chooses, and
    // the page that sent him here is saved first.
    if ((login.orgs?.length ?? 0) > 1) {
      if (from) savePostLoginPath(from);
      setType('orgs');
    } else {
      await selectOrgsSuccess(login);
    }
  }

  // With whitespace set, a value of blanks alone fails too. The password has its own rule without
  // it.
  const required = (text: string) => [{ required: true, whitespace: true, message: text }];
  return (
    <>
      {mode === 'password' || mode === 'phone' ? (
        <Tabs
          centered
          activeKey={mode}
          onChange={(key) => setType(key as FormMode)}
          items={[
            { key: 'password', label: t('mimadenglu') },
            { key: 'phone', label: t('duanxindenglu') },
          ]}
        />
      ) : (
        <h2>{t(`biaoti.${mode}`)}</h2>
      )}
      {isNew && (
        <LoginSteps
          current="account"
          items={[
            { key: 'account', title: t('buzhou.account') },
            { key: 'org', title: t('buzhou.org') },
          ]}
        />
      )}
      <Form<Values> form={form} size="large" requiredMark={false} onFinish={submit}>
        <Form.Item name="phone" rules={required(t(mode === 'password' ? 'qingshuruyonghuming' : 'qingshurushoujihao'))}>
          <Input
            placeholder={t(mode === 'password' ? 'yonghuminghuoshoujihao' : 'shoujihao')}
            autoComplete={mode === 'password' ? 'username' : 'tel'}
          />
        </Form.Item>
        {mode !== 'password' && <SmsCode form={form} />}
        {isNew && (
          <Form.Item name="name" rules={required(t('qingshuruxingming'))}>
            <Input placeholder={t('xingming')} autoComplete="name" />
          </Form.Item>
        )}
        {mode !== 'phone' && (
          <Form.Item name="password" rules={[{ required: true, message: t('qingshurumima') }]}>
            <Input.Password
              placeholder={t(mode === 'reset' ? 'xinmima' : 'mima')}
              autoComplete={mode === 'password' ? 'current-password' : 'new-password'}
            />
          </Form.Item>
        )}
        {captcha.image && <CapCha image={captcha.image} onRenew={captcha.renew} />}
        {isNew && (
          <Agreement
            isModalOpen={agreementOpen}
            setIsModalOpen={setAgreementOpen}
            agreementTrue={agreed}
            setAgreementTrue={setAgreed}
          />
        )}
        <Button block type="primary" htmlType="submit" loading={busy} className="yqt-account-submit">
          {t(`tijiao.${mode}`)}
        </Button>
      </Form>
      <ModeLinks mode={mode} onChange={setType} />
    </>
  );
}

/**
 * Both login modes offer registering and resetting; every other mode offers the way back to the
 * password login.
 */
function ModeLinks({ mode, onChange }: { mode: FormMode; onChange(mode: FormMode): void }) {
  const { t } = useTranslation('pages/login');
  const link = (target: FormMode) => (
    <Button key={target} type="link" size="small" onClick={() => onChange(target)}>
      {t(`qianwang.${target}`)}
    </Button>
  );
  const isLogin = mode === 'password' || mode === 'phone';
  return <div className="yqt-account-links">{isLogin ? [link('register'), link('reset')] : link('password')}</div>;
}
