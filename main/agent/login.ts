import { AGENT_BASE } from '../../bridge/addresses';
import type { ActiveServerSource, UserTokenSource } from './contracts';

/** The server and the user for whom this device works. */
export interface Login {
  serverId: string;
  serverUrl: string;
  token: string;
}

/** The login that holds now; nothing without an active server or a token for it. */
export function currentLogin(
  servers: Pick<ActiveServerSource, 'getActive'>,
  secrets: UserTokenSource,
): Login | undefined {
  const server = servers.getActive();
  const token = secrets.getToken();
  if (!server?.id || !server.url || !token) return undefined;
  return { serverId: server.id, serverUrl: server.url.replace(/\/+$/, ''), token };
}

/** The address of an agent service, given without a slash in front. */
export function agentAddress({ serverUrl }: Pick<Login, 'serverUrl'>, service: string): string {
  return `${serverUrl}${AGENT_BASE}/${service}`;
}

export function userHeaders({ token }: Pick<Login, 'token'>): Record<string, string> {
  return { Authorization: `token ${token}` };
}

/** The server will never take this very record: it is wrong, or speaks of what is gone, or is too large. */
const NEVER: ReadonlySet<number> = new Set([400, 404, 413]);

/** Whether the server may take the same record later. Until then all that wait behind it keep their order. */
export function mayPassLater({ ok, status }: Pick<Response, 'ok' | 'status'>): boolean {
  return !ok && !NEVER.has(status);
}
