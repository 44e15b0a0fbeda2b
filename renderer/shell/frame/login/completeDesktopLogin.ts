import type { LoginResult } from '../../../services/account';
import { loginSuccess, setLoginOrg, storeLogin } from '../../core/auth';
import { desktopBridge } from '../../core/bridge';
import { setAuthPersistence, storage } from '../../core/storage';

/** Stores the identity and hands it to the host, which opens the main window and closes this one. */
export async function completeDesktopLogin({ token, user, orgs }: LoginResult, remember: boolean): Promise<void> {
  if (!token) throw new Error('The server sent no token');
  setAuthPersistence(remember);
  storage.remove('loginEnded');
  storeLogin({ token, user });
  loginSuccess({ token, orgs });
  setLoginOrg({ token, user, orgs });
  await desktopBridge()?.window.loginCompleted({ token, user, orgs });
}
