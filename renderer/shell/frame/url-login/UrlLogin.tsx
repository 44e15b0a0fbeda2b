/*
 * Turns the login parameters of an address into a session and then moves on to the page chosen
 * with them. The parameters become a login first, and this is compared with whoever is logged in
 * already. If that is somebody else, the user has to agree before the login takes effect;
 * otherwise it does so at once. Meanwhile the screen shows the question, the loading page or the
 * failure, and errors from every step end in the same handler.
 */
import { Button } from 'antd';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { chooseOrgAPI, getOrgsAPI, LoginAPI, type LoginResult } from '../../../services/account';
import { auth, clearIdentity, getAccountMe, loginSuccess, redirectToLogin, type User } from '../../core/auth';
import { failureText } from '../../core/failures';
import { LoadingPage } from '../../core/pages/LoadingPage';
import { ResultPage } from '../../core/pages/ResultPage';
import { storage } from '../../core/storage';
import { rememberLogin } from '../account/enterApplication';
import { LoginQuestion, readOther } from './LoginQuestion';
import type { Place } from './postLoginPath';
import { clearUrlLoginParameters, parseUrlLoginRequest, UrlLoginError, type UrlLoginRequest } from './urlLoginRequest';

interface AskedLogin {
  login: UserLogin;
  /** The page to open then. */
  redirect: string;
}

/** One that would take the place of another. */
interface Question extends AskedLogin {
  present: User;
}

/** Logs in with what the address carries, and opens the page that it names. */
export default function UrlLogin({ place }: { place: Place }) {
  const { t } = useTranslation('pages/login');
  const navigate = useNavigate();
  const started = useRef(false);
  const [failure, setFailure] = useState<string>();
  const [asked, setAsked] = useState<Question>();

  // A `UrlLoginError` carries the key of its own text; for other errors `failureText` gets the
  // general login text along with the error.
  const fail = useCallback(
    async (error: unknown) => {
      const isOurs = error instanceof UrlLoginError;
      setFailure(isOurs ? t(`link.${error.reason}`) : await failureText(error, t('denglucanshucuowu')));
    },
    [t],
  );
  const enter = useCallback(
    async ({ login, redirect }: AskedLogin) => {
      // The question is rendered before the failure is looked at, so it must go first, or an error
      // while logging in would stay hidden behind it.
      setAsked(undefined);
      await replaceLogin(login);
      navigate(redirect, { replace: true });
    },
    [navigate],
  );

  useEffect(() => {
    // A second run, as in React's strict mode or after a changed dependency, would send the login
    // again.
    if (started.current) return;
    started.current = true;
    clearUrlLoginParameters();
    readLogin(place)
      .then(async (read) => {
        const present = await readOther(read.login);
        if (present) setAsked({ ...read, present });
        else await enter(read);
      })
      .catch(fail);
  }, [place, enter, fail]);

  if (asked) {
    // Staying drops the new login and just opens the page.
    const stay = () => void navigate(asked.redirect, { replace: true });
    const change = () => void enter(asked).catch(fail);
    return <LoginQuestion present={asked.present} next={asked.login.user} onStay={stay} onChange={change} />;
  }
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

async function readLogin(place: Place): Promise<AskedLogin> {
  // Thrown inside an async function, a parsing error becomes a rejection and reaches `fail` like a
  // failed request.
  const request = parseUrlLoginRequest(place);
  const login = request.mode === 'token' ? await byToken(request.token) : await byPassword(request);
  return { login, redirect: request.redirect };
}

/** Comes last: a broken link ends nobody's work. */
async function replaceLogin(login: UserLogin): Promise<void> {
  if (auth.get().isAuthenticated) await clearIdentity();
  storage.set('token', login.token);
  // Without a list of organisations the login still goes on, with an empty one.
  loginSuccess({ token: login.token, orgs: await getOrgsAPI().catch(() => []) });
  await rememberLogin(login);
}

type UserLogin = LoginResult & { token: string };

async function byToken(token: string): Promise<UserLogin> {
  // The token goes into the header of this one request, because the session may still belong to
  // another account.
  return { token, user: await getAccountMe({ headers: { Authorization: `token ${token}` }, skipErrorMessage: true }) };
}

async function byPassword(request: Extract<UrlLoginRequest, { mode: 'password' }>): Promise<UserLogin> {
  const { username, password, orgId } = request;
  const login = await LoginAPI({ username, password, checked: true });
  const choice = orgId ? await chooseOrgAPI({ id: orgId }, login.token) : undefined;
  const token = choice?.token ?? login.token;
  // The token of the chosen organisation wins over that of the login; with neither there is
  // nothing to log in with.
  if (!token) throw new UrlLoginError('meiyouzuzhi');
  return { token, user: choice?.user ?? login.user };
}
