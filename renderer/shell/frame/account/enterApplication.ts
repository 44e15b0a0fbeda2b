import type { LoginResult, OrgChoiceResult } from '../../../services/account';
import { auth, setLoginOrg, type User } from '../../core/auth';
import { fetchFeaturePermissions } from '../../core/featurePermissions';
import { setLastUserStorage } from '../../core/lastUser';
import { storage } from '../../core/storage';

/** Records who is logged in, and in which organisation. */
export async function rememberLogin({ token, user }: LoginResult | OrgChoiceResult): Promise<void> {
  const known: User | undefined = user ?? auth.get().user;
  if (token) storage.set('token', token);
  if (known) storage.setJSON('user', known);
  if (known?.org) storage.setJSON('orgId', known.org.id);
  setLastUserStorage(known);
  setLoginOrg({ token: token ?? auth.get().token, user: known });
  await fetchFeaturePermissions().catch(() => {}); // the shell asks again, and shows what fails
}
