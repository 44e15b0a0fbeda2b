import type { LoginResult, OrgChoiceResult } from '../../../services/account';
import { auth, clearIdentity, loginSuccess, setLoginOrg, storeLogin } from '../../core/auth';
import { fetchFeaturePermissions } from '../../core/featurePermissions';
import { keepOwnWork } from '../../core/leftWork';
import { storage } from '../../core/storage';

/** What every login in a browser may use, until the server's permission summary has arrived. */
const PERMISSIONS_OF_LOGIN = ['workbench', 'data-push', 'wechat', 'appearance'];

/** Begins a login, whose organisation may still have to be chosen. Nothing stays of somebody who was logged in here before. */
export async function recordLogin({ token, orgs }: LoginResult): Promise<void> {
  if (auth.get().isAuthenticated) await clearIdentity();
  if (token) storage.set('token', token);
  loginSuccess({ token, orgs, permissions: PERMISSIONS_OF_LOGIN });
}

/** Records who is logged in, and in which organisation. */
export async function rememberLogin(login: LoginResult | OrgChoiceResult): Promise<void> {
  const { token = auth.get().token, user = auth.get().user } = login;
  const { orgs } = auth.get();
  storeLogin({ token, user });
  keepOwnWork();
  // One that was joined or created just now isn't in the list of the login.
  const isNew = user?.org && !orgs.some(({ id }) => id === user.org?.id);
  setLoginOrg({ token, user, orgs: isNew ? [...orgs, user.org!] : orgs });
  await fetchFeaturePermissions().catch(() => {}); // the shell asks again, and shows what fails
}
