import type { LoginResult, OrgChoiceResult } from '../../../services/account';
import { auth, setLoginOrg, storeLogin } from '../../core/auth';
import { fetchFeaturePermissions } from '../../core/featurePermissions';

/** Records who is logged in, and in which organisation. */
export async function rememberLogin(login: LoginResult | OrgChoiceResult): Promise<void> {
  const { token = auth.get().token, user = auth.get().user } = login;
  const { orgs } = auth.get();
  storeLogin({ token, user });
  // One that was joined or created just now isn't in the list of the login.
  const isNew = user?.org && !orgs.some(({ id }) => id === user.org?.id);
  setLoginOrg({ token, user, orgs: isNew ? [...orgs, user.org!] : orgs });
  await fetchFeaturePermissions().catch(() => {}); // the shell asks again, and shows what fails
}
