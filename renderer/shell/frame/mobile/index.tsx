/*
 * Logs a mobile user in and sends him on to the page he came for. On the first mount it asks the
 * surrounding app or messenger for a one-time code and exchanges it; without a code, the password
 * form is left. Both ways end in enter, which may stop for a choice among several organisations.
 * The view follows the state: first the question about another present user, then the organisation
 * list, then the form.
 */
import { LeftOutlined } from '@ant-design/icons';
import { Alert, Button, Form, Spin } from 'antd';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { chooseOrgAPI, LoginAPI, type LoginResult, type OrgRecord, ssoLoginAPI } from '../../../services/account';
import { addressQuery } from '../../core/addressQuery';
import { hasLoggedOut, type User } from '../../core/auth';
import { failureText } from '../../core/failures';
import { getLoginSettings } from '../../core/loginSettings';
import { detectMobileRuntime } from '../../core/mobileRuntime';
import { describeLanguage } from '../../core/translations';
import { recordLogin, rememberLogin } from '../account/enterApplication';
import { useCaptcha } from '../login/CapCha';
import { LoginBrand } from '../login/LoginBrand';
import { OrgList } from '../login/OrgList';
import { PasswordFields } from '../login/PasswordFields';
import { LoginQuestion, readOther } from '../url-login/LoginQuestion';
import { consumePostLoginPath } from '../url-login/postLoginPath';
import { buildMobileSsoExchangePayload, requestMobileSsoCode } from './ssoCode';
import './mobile.css';

interface Values {
  username: string;
  password: string;
  captcha?: string;
}

const LANGUAGES = [
  { value: 'zh', label: '中文' },
  { value: 'en', label: 'English' },
];

/**
 * The language buttons compare their values with this form of the tag, not with the raw one from
 * i18n.
 */
export const normalizeLanguage = (tag?: string) => describeLanguage(tag).normalizedLanguage;

/** The login of the mobile pages: by the app or messenger around them, else by password. */
export default function MobileLoginPage() {
  const { t, i18n } = useTranslation('pages/login');
  const navigate = useNavigate();
  // Read once at the first render: taking a WeCom code rewrites the address later, and this copy
  // stays as it was.
  const [query] = useState(() => addressQuery());
  // A login whose user still has to choose an organisation.
  const [pending, setPending] = useState<LoginResult>();
  // A login by code that found another user present; nothing of it is recorded until he agrees to
  // the change.
  const [asked, setAsked] = useState<{ login: LoginResult; present: User }>();
  const [error, setError] = useState<string>();
  const [busy, setBusy] = useState(false);
  // True from the start, so the captcha stays off and the form shows as loading until the attempt
  // by code is over.
  const [trying, setTrying] = useState(true);
  const captcha = useCaptcha(!trying);
  // The effect runs again when enter changes, for example with a new t, and twice in React's
  // strict mode. This flag keeps it from asking for a second one-time code.
  const started = useRef(false);
  const from = query.get('from') ?? undefined;

  const enter = useCallback(
    async (login: LoginResult) => {
      // An account token without a login token ends here with a message, before anything is
      // recorded. It counts as no failure, so attempt does not renew the captcha.
      if (login.account_token && !login.token) return setError(t('no_org_content'));
      await recordLogin(login);
      // Two organisations or more lead to the list; none or one goes straight on.
      if ((login.orgs?.length ?? 0) > 1) return setPending(login);
      await rememberLogin(login);
      // Replacing the history entry keeps the back button from returning to the login. The login
      // is remembered first, so the next page finds it.
      navigate(consumePostLoginPath(from), { replace: true });
    },
    [from, navigate, t],
  );

  useEffect(() => {
    if (started.current) return;
    started.current = true;
    void getLoginSettings();
    // After a logout the code is not asked for, since it would log the same user straight in
    // again.
    if (hasLoggedOut) return setTrying(false);
    const runtime = detectMobileRuntime();
    requestMobileSsoCode(runtime)
      .then(async (code) => {
        // No code is no error: the form becomes usable, or the page is already leaving for WeCom.
        if (!code) return;
        const login = await ssoLoginAPI(buildMobileSsoExchangePayload(code, runtime));
        // One that stands in the address may be anybody's.
        const present = code.provider === 'wecom' ? await readOther(login) : undefined;
        if (present) setAsked({ login, present });
        else await enter(login);
      })
      .catch(async (failure) => setError(await failureText(failure)))
      .finally(() => setTrying(false));
  }, [enter]);

  // Runs what the user started: it clears the old error, shows the work as busy and turns a
  // failure into text. A failure also renews the captcha, so the next try gets a fresh one.
  async function attempt(action: () => Promise<void>) {
    setBusy(true);
    setError(undefined);
    try {
      await action();
    } catch (failure) {
      captcha.renew();
      setError(await failureText(failure, t('denglushibai')));
    } finally {
      setBusy(false);
    }
  }

  // The typed captcha is taken out of the form values, and captcha.answer decides in which form it
  // is sent.
  const submit = ({ captcha: answer, ...values }: Values) =>
    attempt(async () => {
      const data = { ...values, ...captcha.answer(answer), checked: true };
      await enter(await LoginAPI(data));
    });

  const choose = (org: OrgRecord) =>
    attempt(async () => {
      const choice = await chooseOrgAPI({ id: org.id });
      // The reply to the choice goes first, and the pending login fills its gaps. A reply with a
      // token but no user, for example, stores that token with the pending user and the chosen
      // org.
      await rememberLogin({ token: choice.token ?? pending?.token, user: choice.user ?? { ...pending?.user, org } });
      navigate(consumePostLoginPath(from), { replace: true });
    });

  if (asked) {
    const { login, present } = asked;
    const change = () => {
      // The question goes away before the login is entered, so that a failure or the organisation
      // list can show in its place.
      setAsked(undefined);
      void attempt(() => enter(login));
    };
    // The new login is dropped without passing through enter, and the present user goes on.
    const stay = () => void navigate(consumePostLoginPath(from), { replace: true });
    return <LoginQuestion present={present} next={login.user} onStay={stay} onChange={change} />;
  }
  // Shared by the organisation list and the form, so a failed choice shows its error beside the
  // list.
  const tip = error && <Alert type="error" showIcon title={error} className="yqt-mobile-tip" />;
  if (pending) {
    return (
      <main className="yqt-mobile-orgs">
        <Button type="text" icon={<LeftOutlined />} onClick={() => setPending(undefined)}>
          {t('fanhui')}
        </Button>
        <h1>{t('xuanzezuzhi')}</h1>
        <p>{t('xuanzezuzhishuoming')}</p>
        {tip}
        <Spin spinning={busy}>
          <OrgList orgs={pending.orgs ?? []} onChoose={choose} />
        </Spin>
      </main>
    );
  }
  return (
    <main className="yqt-mobile-login">
      <LoginBrand />
      <Spin spinning={trying} description={t('zhengzaidenglu')}>
        <section>
          <h2>{t('denglu')}</h2>
          {tip}
          <Form<Values> size="large" requiredMark={false} onFinish={submit}>
            <PasswordFields captcha={captcha} />
            <Button block type="primary" htmlType="submit" loading={busy}>
              {t('denglu')}
            </Button>
          </Form>
        </section>
      </Spin>
      <footer>
        {LANGUAGES.map(({ value, label }) => (
          <button
            key={value}
            type="button"
            aria-pressed={value === normalizeLanguage(i18n.language)}
            onClick={() => void i18n.changeLanguage(value)}
          >
            {label}
          </button>
        ))}
      </footer>
    </main>
  );
}
