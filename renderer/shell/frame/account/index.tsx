/*
 * Keeps the state of the login screen and shares it with the forms through a context. The address
 * sets the first form; after that, whatever reads the context can switch it with setType, and
 * 'orgs' puts the choice of organisation in place of the form. selectOrgsSuccess ends the login:
 * it records and remembers the result, then leaves the page.
 */
import { useEffect, useMemo, useState } from 'react';
import { useNavigate } from 'react-router';
import { addressQuery } from '../../core/addressQuery';
import { auth } from '../../core/auth';
import { getLoginSettings } from '../../core/loginSettings';
import { serverAddress } from '../../core/serverAddress';
import { useAppStore } from '../../core/store';
import { LoginBrand } from '../login/LoginBrand';
import { consumePostLoginPath } from '../url-login/postLoginPath';
import { recordLogin, rememberLogin } from './enterApplication';
import { Highlights } from './Highlights';
import { type FormMode, LoginContext } from './LoginContext';
import { LoginForm } from './LoginForm';
import { Orgs } from './Orgs';
import './account.css';

/**
 * 'orgs' isn't among them, so an address that asks for it gets the default form.
 */
const MODES: FormMode[] = ['password', 'phone', 'register', 'reset', 'joinorg'];

/** Logging in from a browser: by password or SMS, registering, resetting the password, joining by invitation. */
export default function AccountLoginPage() {
  const navigate = useNavigate();
  const [query] = useState(() => addressQuery());
  const inviteCode = query.get('invite_code') ?? '';
  const from = query.get('from') ?? undefined;
  const asked = MODES.find((mode) => mode === query.get('type'));
  // A known type in the address wins over an invitation: type=phone with an invite_code opens
  // 'phone', while type=foo with one opens 'joinorg'.
  const [type, setType] = useState<FormMode | 'orgs'>(asked ?? (inviteCode ? 'joinorg' : 'password'));
  // Kept above LoginForm, which is unmounted when the organisations show and would lose it.
  const [accountToken, setAccountToken] = useState<string>();
  const { loginMode, liteBackgroundImage, fullBackgroundImage } = useAppStore((state) => state.SettingSlice);
  const isLite = loginMode === 'lite';
  const background = isLite ? liteBackgroundImage : fullBackgroundImage;

  useEffect(() => void getLoginSettings(), []);

  const state = useMemo(
    () => ({
      type,
      setType,
      accountToken,
      setAccountToken,
      inviteCode,
      from,
      // Both steps are awaited before navigating, so a failure in either leaves the user on this
      // page and consumePostLoginPath isn't called.
      async selectOrgsSuccess(result: Parameters<typeof rememberLogin>[0]) {
        if (!auth.get().isAuthenticated) await recordLogin(result); // until now the account was in no organisation
        await rememberLogin(result);
        navigate(consumePostLoginPath(from), { replace: true });
      },
    }),
    [type, accountToken, inviteCode, from, navigate],
  );

  // The key makes each mode a fresh LoginForm, so nothing held in one carries over to the next.
  return (
    <LoginContext value={state}>
      <main
        className={`yqt-account ${isLite ? 'yqt-account-lite' : 'yqt-account-full'}`}
        style={background ? { backgroundImage: `url("${serverAddress(background)}")` } : undefined}
      >
        <Highlights />
        <div className="yqt-account-panel">
          {type === 'orgs' ? (
            <Orgs />
          ) : (
            <>
              <LoginBrand />
              <LoginForm key={type} mode={type} />
            </>
          )}
        </div>
      </main>
    </LoginContext>
  );
}
