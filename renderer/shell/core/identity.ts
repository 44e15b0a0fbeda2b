/**
 * How a window learns who is logged in. Session storage ends with its window, so the main window and the child windows
 * take the identity from the host, which keeps the token, and from the login window's hand-over.
 */
import type { LoginPayload } from '../../../bridge/records';
import { auth, forgetUser, getAccountMe, getOrgsAPI, storeLogin, type User } from './auth';
import { desktopBridge } from './bridge';
import { onBackOnline } from './networkStatus';
import { getPageServer } from './serverAddress';
import { runSessionSteps } from './session';
import { adoptToken, setAuthPersistence, storage } from './storage';

/** Before the page is mounted, so that its first requests carry the token. */
export async function restoreIdentity(): Promise<void> {
  const bridge = desktopBridge();
  if (bridge?.window.kind === 'login') return;
  if (bridge) {
    const [token, persistent] = await Promise.all([bridge.auth.getToken(), bridge.auth.isTokenPersistent()]);
    adoptToken(token, persistent);
    bridge.auth.onLoginCompleted((login) => void takeOver(login));
  } else {
    setAuthPersistence(true); // further tabs of a browser share the login
  }
  const token = storage.get('token');
  if (!token) return;
  const user = storage.getJSON<User>('user') ?? undefined;
  auth.set({ token, user, permissions: storage.getJSON<string[]>('permissions') ?? [], isAuthenticated: true });
  void completeLogin();
  onBackOnline(() => void completeLogin());
}

/** The login window's hand-over arrives after this page has loaded. */
async function takeOver({ token, user, orgs = [] }: LoginPayload): Promise<void> {
  const bridge = desktopBridge();
  const server = await bridge?.server.getActive();
  // This page may have been waiting, hidden, since a login to another server.
  if (server?.id !== getPageServer()?.id) return location.reload();
  const { token: before } = auth.get();
  if (before && before !== token) await forgetUser();
  adoptToken(token, (await bridge?.auth.isTokenPersistent()) ?? false);
  storeLogin({ user });
  auth.set({ token, user: user ?? auth.get().user, orgs, isAuthenticated: true });
  await runSessionSteps('login');
}

/**
 * Without a hand-over the server tells to whom the token belongs, and to which organisations. What is known of the user may
 * be old: somebody has become an administrator since, or has another name.
 */
async function completeLogin(): Promise<void> {
  const { token, user: known } = auth.get();
  if (!token) return;
  const isCurrent = () => auth.get().token === token;
  const now = await getAccountMe({ skipErrorMessage: known !== undefined }).catch(() => undefined);
  if (now && isCurrent() && auth.get().user === known) {
    const user = { ...known, ...now };
    storeLogin({ user });
    auth.set({ user });
  }
  if (!isCurrent() || auth.get().orgs.length) return;
  const orgs = await getOrgsAPI({ skipErrorMessage: true }).catch(() => []);
  if (isCurrent() && !auth.get().orgs.length) auth.set({ orgs });
}
