/**
 * Who is logged in.
 *
 *   const user = useAppStore(selectUser);     auth.get().token     await logout()
 */

import { KR_BASE } from '../../../bridge/addresses';
import type { Organisation } from '../../../bridge/records';
import { desktopBridge } from './bridge';
import { setLastUserStorage } from './lastUser';
import { type RequestOptions, service } from './service';
import { clearAIAgentSession, runSessionSteps } from './session';
import { LOGIN_KEYS, storage } from './storage';
import { type AppState, addSlice } from './store';

export interface User {
  id?: string | number;
  username?: string;
  name?: string;
  phone?: string;
  org?: Organisation;
  role?: string;
  /** 0 is an administrator. */
  type?: number;
  /** What the user is authorised for: 2 analysis user, 0 none. */
  yqt_type?: number;
  [field: string]: unknown;
}

export interface AuthState {
  token?: string;
  user?: User;
  permissions: string[];
  isAuthenticated: boolean;
  orgs: Organisation[];
  loading: boolean;
  error?: string;
  userProfile?: User;
  userProfileStatus?: 'loading' | 'loaded' | 'failed';
}

declare module './store' {
  interface AppState {
    auth: AuthState;
  }
}

const loggedOut: AuthState = { permissions: [], isAuthenticated: false, orgs: [], loading: false };

export const auth = addSlice('auth', loggedOut);

export const selectAuth = (state: AppState) => state.auth;
export const selectToken = (state: AppState) => state.auth.token;
export const selectUser = (state: AppState) => state.auth.user;
export const selectPermissions = (state: AppState) => state.auth.permissions;
export const selectIsAuthenticated = (state: AppState) => state.auth.isAuthenticated;
export const selectOrgs = (state: AppState) => state.auth.orgs;
export const selectOrg = (state: AppState) => state.auth.user?.org;
export const selectOrgId = (state: AppState) => state.auth.user?.org?.id;
export const selectUserProfile = (state: AppState) => state.auth.userProfile;

export function loginStart(): void {
  auth.set({ loading: true, error: undefined });
}

export function loginFailure(error: string): void {
  auth.set({ loading: false, error });
}

export function clearError(): void {
  auth.set({ error: undefined });
}

type Login = Partial<Pick<AuthState, 'token' | 'user' | 'permissions' | 'orgs'>>;

/** Servers leave out the organisations of an account that has only one. */
export function loginSuccess({ token, permissions = [], orgs = [] }: Omit<Login, 'user'>): void {
  auth.set({ token, permissions, orgs, isAuthenticated: true, loading: false, error: undefined });
  storage.setJSON('permissions', permissions);
  hasLoggedOut = false;
  void runSessionSteps('login');
}

/**
 * The login after the organisation is known, and every later change of the organisation or its name. What isn't given
 * stays as it is.
 */
export function setLoginOrg(login: Omit<Login, 'permissions'>): void {
  const { token, user, orgs } = auth.get();
  auth.set({
    token: login.token ?? token,
    user: login.user ?? user,
    orgs: login.orgs ?? orgs,
    isAuthenticated: true,
  });
}

/** Keeps the login for pages that open later, and for those that read it from the storage. */
export function storeLogin({ token, user }: Partial<Pick<AuthState, 'token' | 'user'>>): void {
  if (token) storage.set('token', token);
  if (!user) return;
  storage.setJSON('user', user);
  if (user.org) storage.setJSON('orgId', user.org.id);
  setLastUserStorage(user);
}

export function setUser(user: User): void {
  auth.set({ user });
}

/** Loads the profile once per login; `force` loads it again. */
export async function fetchUserProfile({ force = false } = {}): Promise<void> {
  const { isAuthenticated, token, userProfile, userProfileStatus } = auth.get();
  if (!isAuthenticated || !token) return;
  if (!force && (userProfile || userProfileStatus === 'loading')) return;
  auth.set({ userProfileStatus: 'loading' });
  try {
    const profile = await selfData();
    if (auth.get().token !== token) return;
    auth.set({ userProfile: profile, userProfileStatus: 'loaded' });
    storage.setJSON('userProfile', profile); // the form renderer finds the user's departments there
  } catch {
    if (auth.get().token === token) auth.set({ userProfileStatus: 'failed' });
  }
}

/** The full profile of the logged-in user. */
export const selfData = () => service.get<User>(`${KR_BASE}/account/self/`);

/** The account to which the current token belongs. */
export const getAccountMe = (options?: RequestOptions) => service.get<User>(`${KR_BASE}/account/me/`, options);

/** The organisations of the logged-in account. */
export async function getOrgsAPI(options?: RequestOptions): Promise<Organisation[]> {
  const answer = await service.get<unknown>(`${KR_BASE}/account/orgs/`, options);
  if (!Array.isArray(answer)) throw new Error('The server answered without a list of organisations');
  return answer;
}

export async function clearIdentity(): Promise<void> {
  for (const key of LOGIN_KEYS) storage.remove(key);
  await forgetUser();
}

/** Drops what this page and its areas hold of the user. */
export async function forgetUser(): Promise<void> {
  auth.reset();
  await clearAIAgentSession();
}

/** The user has ended the last login of this page: nothing may log them in again by itself. */
export let hasLoggedOut = false;

export async function logout(): Promise<void> {
  hasLoggedOut = true;
  await clearIdentity();
  redirectToLogin();
}

const LOGIN_ROUTE = '/login';

/** The browser's login page, which comes back to the page that is left. */
export const loginRouteFrom = (page: string) => `${LOGIN_ROUTE}?from=${encodeURIComponent(page)}`;

export function redirectToLogin(): void {
  const bridge = desktopBridge();
  if (bridge) return void bridge.window.openLogin();
  const page = location.hash.slice(1);
  if (!page.startsWith(LOGIN_ROUTE)) location.hash = loginRouteFrom(page);
}
