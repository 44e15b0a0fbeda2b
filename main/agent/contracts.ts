/**
 * What the parts of the agent runtime share, and the little that they need of the host. The host's own classes fit these
 * interfaces; each part takes only those that it uses.
 */
import type { AutomationTask, LocalSpace } from '../../bridge/records';
import type { HttpOptions } from '../platform/http';
import type { LocalToolName } from './policy/access';
import type { EarlierVersions } from './tools/EarlierVersions';

export type AutomationAccessMode = 'default' | 'ask' | 'full';

/** Where a tool runs: the folders that it may read, the one into which it may write, and its working folder. */
export interface LocalExecutionContext {
  read_roots: string[];
  write_root: string;
  cwd: string;
  conversation_id: string;
  automation_task_id?: string;
  run_id?: string;
  mode: 'conversation' | 'automation';
  /** The access mode of the automation task; absent in conversations. */
  local_access_mode?: AutomationAccessMode;
  /** Keeps what the user's files hold before a tool replaces them. Only the process in which the tool runs has it. */
  versions?: EarlierVersions;
}

/** The JSON Schema of a tool's arguments. */
export interface LocalToolParameters {
  type: 'object';
  properties: Record<string, unknown>;
  required?: string[];
  [keyword: string]: unknown;
}

export interface LocalToolResult {
  content: [{ type: 'text'; text: string }];
  /** The tool's own record. Files that it made stand in `artifacts`, each with its `path`. */
  details: Record<string, unknown>;
}

export interface LocalTool {
  name: LocalToolName;
  label: string;
  description: string;
  parameters: LocalToolParameters;
  /** It runs what the agent has written, which may change any file of the working folder. */
  runsCode?: boolean;
  /** It writes the file that its argument "path" names anew, whatever that held. */
  replacesFile?: boolean;
  /** Fails with an error whose message the agent reads. Refuses to start once the signal has fired. */
  execute(callId: string, input: Record<string, unknown>, signal?: AbortSignal): Promise<LocalToolResult>;
}

export interface LocalToolSchema {
  name: string;
  schema: LocalToolParameters;
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

export function textResult(text: string, details: Record<string, unknown> = {}): LocalToolResult {
  return { content: [{ type: 'text', text }], details };
}

/** The server's record of one tool call that is addressed to this device. */
export interface LocalToolInvocation {
  id: string;
  tool_name: string;
  /** The pending list may leave them out; a claimed invocation has them. */
  arguments?: Record<string, unknown>;
  /** Why it can't run with what the server has sent. */
  problem?: string;
  status?: string;
  cancel_requested?: boolean;
  /** The token of the claim, echoed as received. */
  fencing_token?: unknown;
  requires_confirmation?: boolean;
  local_access_mode?: string;
  conversation_id?: string;
  automation_task_id?: string;
  run_id?: string;
  expires_at?: string;
  version?: number;
}

// What the runtime needs of the host.

export interface ActiveServer {
  id: string;
  url: string;
}

export interface ActiveServerSource {
  getActive(): ActiveServer | null | undefined;
  /** Calls the listener whenever the active server may have changed; returns the function that ends this. */
  onActiveChanged(listener: () => void): () => void;
}

export interface UserTokenSource {
  getToken(): string | null | undefined;
}

export interface DeviceIdSource {
  /** This device's id, made when there is none yet. */
  getDeviceId(): string;
}

/** The credential with which this device opens its stream, one for each server and device id. */
export interface DeviceCredentials {
  getLocalDeviceCredential(serverId: string, deviceId: string): string | null | undefined;
  setLocalDeviceCredential(serverId: string, deviceId: string, credential: string): void;
  removeLocalDeviceCredential(serverId: string, deviceId: string): void;
}

export interface DeviceNameSource {
  getClientDeviceName(): string;
}

export interface LocalSpaceSource {
  /** The registered local spaces; never empty. */
  ensureLocalSpaces(): LocalSpace[];
}

/** One file of keys and JSON values; `set` has written the file when it returns. */
export interface KeyValueStore {
  get(key: string): unknown;
  set(key: string, value: unknown): void;
}

/** The platform's string encryption: always there. `decrypt` fails for a text that this device can't read any more. */
export interface StringEncryption {
  encrypt(text: string): string;
  decrypt(text: string): string;
}

export type HttpFetch = (address: string, options?: HttpOptions) => Promise<Response>;

export type Notify = (notice: { title: string; body: string; onClick?: () => void }) => void;

export type Log = Pick<Console, 'warn' | 'error'>;

/** Where the runtime finds the automation tasks of this device. */
export interface AutomationTaskSource {
  getTask(taskId: string): AutomationTask | undefined;
}
