/**
 * Logging in, and the account's organisations. The pages say what went wrong beside their forms, so these calls are
 * quiet. `getAccountMe` and `selfData` stand in `shell/core/auth`.
 */
import type { Organisation } from '../../bridge/records';
import type { User } from '../shell/core/auth';
import { KR_BASE, service } from '../shell/core/service';

export type OrgRecord = Organisation;

export interface LoginResult {
  /** Absent when the account is in no organisation. */
  token?: string;
  /** Present when the account is in no organisation yet. */
  account_token?: string;
  orgs?: OrgRecord[];
  user?: User;
}

/** Without `token`, the token in use stays valid for the organisation. */
export type OrgChoiceResult = Pick<LoginResult, 'token' | 'user'>;

const LOGIN_PATHS = {
  password: '/account/login/',
  phone: '/account/sms_login/',
  register: '/account/register/',
  reset: '/account/forget_pwd/',
} as const;

export type LoginType = keyof typeof LOGIN_PATHS;

const quiet = { skipErrorMessage: true };
/** Before a login there is no token, and an old one must not go along. */
const beforeLogin = { ...quiet, anonymous: true };

export const LoginAPI = (data: object, type: LoginType = 'password') =>
  service.post<LoginResult>(KR_BASE + LOGIN_PATHS[type], data, beforeLogin);

export { getOrgsAPI } from '../shell/core/auth';

/** Before the user has a token of their own, the account's token from the pending login stands in for it. */
export function chooseOrgAPI(choice: { id: OrgRecord['id'] }, accountToken?: string): Promise<OrgChoiceResult> {
  return service.post(`${KR_BASE}/account/choose_org/`, choice, {
    ...quiet,
    ...(accountToken && { headers: { Authorization: `token ${accountToken}` } }),
  });
}

export interface Captcha {
  key: string;
  /** A picture address. */
  image: string;
}

/** The server spells it so. */
export const getCapchaAPI = () => service.get<Captcha>(`${KR_BASE}/capcha/generate/`, beforeLogin);

/** The form goes on without it, so the shared client says what went wrong. */
export const sendSmsCodeAPI = (phone: string) =>
  service.post(`${KR_BASE}/account/sms_code/`, { phone }, { anonymous: true });

/** Registers or logs in with an invitation; `user.org` of the answer is the organisation to enter. */
export const JoinOrgAPI = (data: { invite_code: string; [field: string]: unknown }) =>
  service.post<LoginResult>(`${KR_BASE}/account/join_org/`, data, beforeLogin);

/** @public */
export const JoinOrgAccountTokneAPI = (data: { invite_code: string; accountToken?: string }) =>
  service.post<OrgChoiceResult>(`${KR_BASE}/account/join_org_by_code/`, data, quiet);

/** A refusal with `code` 1002 says that the name is taken. */
export const createOrgAPI = (data: { name: string; accountToken?: string }) =>
  service.post<OrgChoiceResult & { org?: OrgRecord }>(`${KR_BASE}/account/create_org/`, data, quiet);

/** The answer to a one-time code of the mobile app or of an enterprise messenger. */
export const ssoLoginAPI = (payload: object) =>
  service.post<LoginResult>(`${KR_BASE}/account/sso_login/`, payload, beforeLogin);
