/** Records that the host and the pages share. Server fields keep the server's spelling. */

export type WindowKind = 'main' | 'login' | 'child';

export interface ServerEntry {
  id: string;
  name: string;
  url: string;
  /** ISO time at which the entry was last made active; null for a new one. */
  lastConnected: string | null;
}

export type ConnectionTest = { ok: true; latency: number } | { ok: false; latency: number; error: string };

/** The id of the local space that the client has made itself. Nothing lies there but what the user wants agents to have. */
export const OWN_LOCAL_SPACE = 'default-local-space';

export interface LocalSpace {
  id: string;
  name: string;
  path: string;
}

export interface LocalSpaceTreeNode {
  name: string;
  path: string;
  kind: 'directory' | 'file';
  /** Present only on directories that were read. */
  children?: LocalSpaceTreeNode[];
}

export interface FileBeginning {
  text: string;
  /** Whether it is all of the file. */
  isWhole: boolean;
}

export interface LocalSpaceTreeChange {
  spacePath: string;
  directoryPath: string;
}

export interface Settings {
  theme_dark: boolean;
  local_spaces: LocalSpace[];
  client_device_name: string;
  workspace_dir: string;
  /** The pages mirror choices of their own here. */
  [key: string]: unknown;
}

export interface UpdateInfo {
  latestVersion: string;
  currentVersion: string;
  hasUpdate: boolean;
  downloadUrl?: string;
  releaseNotes?: string;
}

export interface CacheStats {
  totalSize: number;
  entryCount: number;
  maxSize: number;
}

export interface FileFilter {
  name: string;
  extensions: string[];
}

export interface SaveDialogOptions {
  defaultPath?: string;
  filters?: FileFilter[];
}

export interface OpenDialogOptions {
  properties?: ('openFile' | 'openDirectory' | 'multiSelections')[];
  filters?: FileFilter[];
}

/** What a page may write into a file: text as UTF-8, or bytes as they are, carried as Base64. */
export type FileContent = string | { base64: string };

export type SaveResult = { success: true; filePath: string } | { success: false; canceled: true } | Failed;
type Failed = { success: false; canceled?: undefined; error: string };

/** How much of a request has gone to the server, in bytes. */
export interface UploadProgress {
  /** What the page has called it. */
  id: string;
  sent: number;
  total: number;
}

export interface Organisation {
  id: string | number;
  name: string;
}

/** What the login window hands to the main window; the host passes it on unread. */
export interface LoginPayload {
  token: string;
  user?: Record<string, unknown>;
  orgs?: Organisation[];
}

export interface DeviceIdentity {
  device_id: string;
  device_name: string;
}

export type Outcome<Extra = unknown> = ({ ok: true } & Extra) | { ok: false; error: string };

export interface LocalToolConfirmation {
  invocation_id: string;
  conversation_id: string;
  run_id: string;
  tool_name: string;
  /** Sanitised: secrets are starred out. What the tool runs and where it acts is whole. */
  arguments: Record<string, unknown>;
  /** The names of the arguments that the tool reads. It does nothing with others. */
  parameters: string[];
  /** The folder in which the tool works. */
  cwd: string;
  /** The folder into which it writes: inside a run of an automation task another one. */
  write_root: string;
  /** The file that the tool would write over. */
  replaces?: { name: string; size: number /** In milliseconds. */; mtime: number };
  expires_at: string;
  version: number;
  status: 'pending' | 'submitting';
}

export type LocalToolConfirmationChange =
  { type: 'upsert'; item: LocalToolConfirmation } | { type: 'remove'; invocation_id: string };

export interface LocalArtifactDescriptor {
  artifact_id: string;
  storage: 'local_device';
  device_id: string;
  name: string;
  media_type: string;
  size: number;
  sha256: string;
}

export type ArtifactSaveResult = Outcome<{ canceled: true } | { canceled: false; filePath: string }>;

export type ArtifactContent = Outcome<{ data_base64: string; filename: string; mime_type: string; size: number }>;

export interface WorkspaceBindingStatus {
  mode: 'selected' | 'managed' | null;
  path: string;
  available: boolean;
}

export interface UserEvent {
  type: string;
  conversation_id?: string;
  interaction_id?: string;
  invocation_id?: string;
  [field: string]: unknown;
}

export interface UserEventSnapshot {
  generated_at: string;
  runs: UserEvent[];
  interactions: UserEvent[];
  local_invocations: UserEvent[];
}

/** An agent automation task as the server and the administration pages send it. */
export interface AutomationTask {
  id: string | number;
  execution_target: 'client' | 'server';
  device_id?: string;
  name: string;
  prompt?: string;
  agent?: unknown;
  digital_employee?: unknown;
  llm_model?: unknown;
  schedule_type: 'manual' | 'once' | 'interval' | 'cron';
  cron_expr?: string;
  interval_minutes?: number;
  run_at?: string;
  /** A paused task starts only by hand, and so does one outside its time. */
  is_enabled?: boolean;
  effective_start?: string;
  effective_end?: string;
  enable_thinking?: boolean;
  access_mode?: 'default' | 'ask' | 'full';
  client_options?: Record<string, unknown>;
  connectors_info?: unknown;
  updated_at?: string;
}

/** What became of the start of a task on this device. */
export interface AutomationRunSummary {
  status: 'success';
  result_summary: string;
  /** The full paths of the files that the server has taken. */
  processed_files: string[];
  /** The server couldn't be reached: the run begins as soon as it can. */
  is_waiting: boolean;
}

export interface AutomationStatus {
  running: boolean;
  deviceId: string;
  deviceName: string;
  lastSyncAt: string | null;
  taskCount: number;
}

export interface Bounds {
  x: number;
  y: number;
  width: number;
  height: number;
}
