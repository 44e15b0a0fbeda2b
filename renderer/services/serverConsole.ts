/** What the console of a self-hosted server asks for beside its organisations and accounts: agents, logs and backups. */
import type { Id } from '../contracts/widget';
import { completed, normalizeListResponse } from '../kernel/records';
import {
  ADMIN_BASE,
  AGENT_BASE,
  orNothing,
  pathOf,
  type Query,
  type RequestOptions,
  service,
  serviceAdmin,
} from '../shell/core/service';

export interface AgentConfig {
  id: Id;
  name: string;
  role: string;
  goal: string;
  persona?: string;
  /** Rules that the agent always follows. */
  instructions?: string;
  tools?: string[];
  knowledge_bases?: (Id | { id: Id })[];
  /** The schema of a structured answer. */
  response_format?: object | null;
  actions?: unknown[];
  is_active?: boolean;
  /** "agentic" agents always have the default tools, and `tools` beside them. */
  agent_mode?: string;
  /** Its name is fixed. */
  is_system?: boolean;
}

const CONFIGS = `${AGENT_BASE}/agent-configs/`;
const configPath = (id: Id) => pathOf`${AGENT_BASE}/agent-configs/${id}/`;

export const getAgentConfigs = async () => normalizeListResponse<AgentConfig>(await service.get(CONFIGS));
export const createAgentConfig = (config: Omit<AgentConfig, 'id'>) =>
  service.post<AgentConfig>(CONFIGS, config, { listedAt: CONFIGS });
export const updateAgentConfig = (id: Id, config: Omit<AgentConfig, 'id'>) =>
  service.put<AgentConfig>(configPath(id), config);
export const patchUpdateAgentConfig = (id: Id, changes: Partial<AgentConfig>) =>
  service.patch<AgentConfig>(configPath(id), changes);
export const deleteAgentConfig = (id: Id) => service.delete(configPath(id));

/** An entry of the operation log. */
export interface Operation {
  id: Id;
  action: Id;
  type: Id;
  username?: string;
  note?: string;
  create_time?: string;
}

export const getOperations = (query: { p: number; count: number } & Query) =>
  serviceAdmin.get<{ results: Operation[]; count: number }>(`${ADMIN_BASE}/op_log/`, { params: query }).then(completed);

/** A run of one of the server's own jobs. */
export interface ServerJob {
  id: Id;
  name: string;
  start_time: string;
  /** In seconds. */
  duration: number;
}

export const getServerJobs = async () => normalizeListResponse<ServerJob>(await serviceAdmin.get(`${ADMIN_BASE}/job/`));
export const getJobLog = (id: Id) =>
  serviceAdmin.get<string>(pathOf`${ADMIN_BASE}/job/${id}/log/`, { responseType: 'text' });

export interface Backup {
  backup_name: string;
  /** In bytes. */
  size: number;
  create_time: string;
}

/** "success" alone ends a restore well. */
export interface RestoreStatus {
  state?: string;
  message?: string;
}

export const getBackups = async (options?: RequestOptions) =>
  normalizeListResponse<Backup>(await serviceAdmin.get(`${ADMIN_BASE}/backup/`, options));
export const restoreBackup = (data: Pick<Backup, 'backup_name'>) =>
  serviceAdmin.post(`${ADMIN_BASE}/backup/restore/`, data);
/** While the server is being restored it may refuse anything, also the login. */
export const getRestoreStatus = () =>
  serviceAdmin.get<RestoreStatus | null>(`${ADMIN_BASE}/backup/restore/status/`, {
    skipErrorMessage: true,
    ...orNothing,
  });
