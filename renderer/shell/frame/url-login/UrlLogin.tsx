import { Button } from 'antd';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { chooseOrgAPI, getOrgsAPI, LoginAPI, type LoginResult } from '../../../services/account';
import { clearIdentity, getAccountMe, loginSuccess, redirectToLogin } from '../../core/auth';
import { failureText } from '../../core/failures';
import { LoadingPage } from '../../core/pages/LoadingPage';
import { ResultPage } from '../../core/pages/ResultPage';
import { storage } from '../../core/storage';
import { rememberLogin } from '../account/enterApplication';
import type { Place } from './postLoginPath';
import { clearUrlLoginParameters, parseUrlLoginRequest, UrlLoginError, type UrlLoginRequest } from './urlLoginRequest';

/** Logs in with what the address carries, and opens the page that it names. */
export default function UrlLogin({ place }: { place: Place }) {
  const { t } = useTranslation('pages/login');
  const navigate = useNavigate();
  const started = useRef(false);
  const [failure, setFailure] = useState<string>();

  useEffect(() => {
    if (started.current) return;
    started.current = true;
    clearUrlLoginParameters();
    logIn(place).then(
      (redirect) => navigate(redirect, { replace: true }),
      async (error) => {
        const isOurs = error instanceof UrlLoginError;
        setFailure(isOurs ? t(`link.${error.message}`) : await failureText(error, t('denglucanshucuowu')));
      },
    );
  }, [place, navigate, t]);

  if (!failure) return <LoadingPage description={t('zhengzaidenglu')} />;
  return (
    <ResultPage
      status="error"
      title={t('dengluweichenggong')}
      subTitle={failure}
      extra={
        <Button type="primary" onClick={redirectToLogin}>
          {t('qudenglu')}
        </Button>
      }
    />
  );
}

async function logIn(place: Place): Promise<string> {
  const request = parseUrlLoginRequest(place);
  const login = request.mode === 'token' ? await byToken(request.token) : await byPassword(request);
  // Only now: a broken link ends nobody's work.
  await clearIdentity();
  storage.set('token', login.token);
  loginSuccess({ token: login.token, orgs: await getOrgsAPI().catch(() => []) });
  await rememberLogin(login);
  return request.redirect;
}

type UserLogin = LoginResult & { token: string };

async function byToken(token: string): Promise<UserLogin> {
  return { token, user: await getAccountMe({ headers: { Authorization: `token ${token}` }, skipErrorMessage: true }) };
}

async function byPassword(request: Extract<UrlLoginRequest, { mode: 'password' }>): Promise<UserLogin> {
  const { username, password, orgId } = request;
  const login = await LoginAPI({ username, password, checked: true });
  const choice = orgId ? await chooseOrgAPI({ id: orgId }, login.token) : undefined;
  const token = choice?.token ?? login.token;
  if (!token) throw new UrlLoginError('meiyouzuzhi');
  return { token, user: choice?.user ?? login.user };
}
