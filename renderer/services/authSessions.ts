/** Who is logged in where. */
import type { Id } from '../contracts/widget';
import { completed } from '../kernel/records';
import { ADMIN_BASE, pathOf, type Query, serviceAdmin } from '../shell/core/service';

/**
 * These are also member names in the answer of `getOnlineStats`, so a kind added here is expected
 * there too.
 */
export type ClientKind = 'web' | 'client' | 'mobile';

export interface AuthSession {
  id: Id;
  username: string;
  realname: string;
  client_type: ClientKind;
  device: string;
  ip: string;
  login_time: string;
  last_activity: string;
  is_online: boolean;
  /** The session with which the list was read. */
  is_current: boolean;
}

const SESSION_BASE = `${ADMIN_BASE}/auth-sessions`;

/**
 * The answer goes through `completed` before the caller sees it, which the two statistics below do
 * without.
 */
export const getAuthSessions = (query: { p: number; count: number } & Query) =>
  serviceAdmin.get<{ results: AuthSession[]; count: number }>(`${SESSION_BASE}/`, { params: query }).then(completed);

/**
 * The id is that of a session, not of a user: someone logged in on two devices has two to revoke.
 */
export const revokeAuthSession = (id: Id) => serviceAdmin.post(pathOf`${ADMIN_BASE}/auth-sessions/${id}/revoke/`);

export const getLoginStats = (query: { days: number }) =>
  serviceAdmin.get<{ date: string; count: number }[]>(`${SESSION_BASE}/login-stats/`, { params: query });

export const getOnlineStats = () =>
  serviceAdmin.get<{ total: number } & Record<ClientKind, number>>(`${SESSION_BASE}/online-stats/`);
