/** The change to another organisation of the logged-in user, after the server has agreed to it. */
import type { Organisation } from '../../../bridge/records';
import { auth, setLoginOrg, storeLogin, type User } from './auth';
import { runSessionSteps } from './session';
import { storage } from './storage';
import { addSlice, useAppStore } from './store';

declare module './store' {
  interface AppState {
    organisationChange: { isUnderWay: boolean };
  }
}

const change = addSlice('organisationChange', { isUnderWay: false });

/** While it is true the frame shows no page: one that leaves may still write what it holds of the old organisation. */
export const useOrganisationChange = () => useAppStore((state) => state.organisationChange.isUnderWay);

interface EnteredOrganisation {
  /** Without a new one, the token in use stays valid. */
  token?: string;
  user: User;
}

/** `readOrgs` reads the account's list again; when that fails, the known one stays. */
export async function changeOrganisation(
  { token, user }: EnteredOrganisation,
  readOrgs: () => Promise<Organisation[]>,
): Promise<void> {
  storeLogin({ token, user });
  change.set({ isUnderWay: true });
  try {
    const orgs = await readOrgs().catch(() => auth.get().orgs);
    await runSessionSteps('organisation');
    auth.set({ userProfile: undefined, userProfileStatus: undefined });
    storage.remove('userProfile');
    setLoginOrg({ token, user, orgs });
  } finally {
    change.set({ isUnderWay: false });
  }
}
