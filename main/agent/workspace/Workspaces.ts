import { randomUUID } from 'node:crypto';
import { cp, rename } from 'node:fs/promises';
import path from 'node:path';
import { type Outcome, OWN_LOCAL_SPACE, type WorkspaceBindingStatus } from '../../../bridge/records';
import { type HostText, refusal } from '../../host/texts';
import { CONVERSATION_BEGIN_MS } from '../../limits';
import type { UserFiles } from '../../platform/UserFiles';
import type {
  ActiveServerSource,
  AutomationTaskSource,
  DeviceIdSource,
  KeyValueStore,
  LocalExecutionContext,
  LocalSpaceSource,
  UserTokenSource,
} from '../contracts';
import { type ConversationAccessMode, normalizeConversationAccessMode } from '../policy/access';
import { exists, findSpaceOf, isInside, realPathOf, resolveWritePath } from '../policy/paths';
import { sha256 } from '../sha256';
import { folderName, isPlainName, RUNS_FOLDER } from './folderNames';

/** The folder of one conversation or one automation task. */
export interface WorkspaceBinding {
  mode: 'selected' | 'managed';
  path: string;
  /** The registered local space that holds a selected folder. */
  local_space_id?: string;
  created_at: string;
  updated_at: string;
}

type NewBinding = Pick<WorkspaceBinding, 'mode' | 'path' | 'local_space_id'>;

export interface WorkspacesOptions {
  store: KeyValueStore;
  /** The host's user data folder: managed folders are made below it. */
  userDataDir: string;
  servers: Pick<ActiveServerSource, 'getActive'>;
  secrets: UserTokenSource & DeviceIdSource;
  settings: LocalSpaceSource;
  tasks: AutomationTaskSource;
  files: UserFiles;
}

const NO_BINDING: WorkspaceBindingStatus = { mode: null, path: '', available: false };

/** Knows in which folder of this device each conversation and each automation task works. */
export class Workspaces {
  /** What the store holds: after years of conversations it takes long to read, and every call of a tool asks. */
  private readonly known = new Map<string, ReadonlyMap<string, unknown>>();

  constructor(private readonly options: WorkspacesOptions) {}

  // Conversations

  /** Settles when the page that begins a conversation has bound it, or takes too long. */
  private beginning: { bound: Promise<void>; settle(): void } | undefined;

  /** A page sends a first message. It has a folder for the conversation, whose id only the answer will tell. */
  beginConversation(): void {
    let settle = () => {};
    const bound = new Promise<void>((resolve) => {
      settle = resolve;
      setTimeout(resolve, CONVERSATION_BEGIN_MS).unref();
    });
    this.beginning = { bound, settle };
  }

  async bindConversation(conversationId: string, path?: string, userId?: string): Promise<void> {
    try {
      await this.prepareConversationWorkspace(conversationId, path, userId);
    } finally {
      this.beginning?.settle();
      this.beginning = undefined;
    }
  }

  /** Where the tools of a conversation work. The first call may come before the page has bound it. */
  async getToolContext(conversationId: string): Promise<LocalExecutionContext> {
    const id = trimmed(conversationId);
    if (!this.binding('bindings', this.getConversationBindingKey(id, this.conversationOwner(id)))) {
      await this.beginning?.bound;
    }
    return this.prepareConversationWorkspace(conversationId);
  }

  /** Binds the conversation to the selected folder, or to what it has, or to a folder of its own. */
  async prepareConversationWorkspace(
    conversationId: string,
    selectedPath?: string,
    userId?: string,
  ): Promise<LocalExecutionContext> {
    const id = trimmed(conversationId);
    if (!id) throw new Error('conversationId is required');
    const user = trimmed(userId) || this.conversationOwner(id);
    const key = this.getConversationBindingKey(id, user);
    const serverKey = this.serverKey(id); // another server may be active when the disk has answered
    let binding = this.binding('bindings', key);
    if (trimmed(selectedPath)) {
      const selected = await this.validateSelectedWorkspace(String(selectedPath));
      binding = await this.saveWorkspaceBinding(key, { mode: 'selected', ...selected });
    } else if (!binding) {
      const path = await this.managedConversationFolder(id);
      binding = await this.saveBinding('bindings', key, { mode: 'managed', path }, true);
    }
    if (user) this.put('owners', serverKey, user);
    return this.createConversationContext(id, binding);
  }

  async getConversationWorkspaceBinding(conversationId: string, userId?: string): Promise<WorkspaceBindingStatus> {
    const id = trimmed(conversationId);
    if (!id) return NO_BINDING;
    const user = trimmed(userId) || this.conversationOwner(id);
    return this.getWorkspaceBindingStatus(this.getConversationBindingKey(id, user));
  }

  /** Lets a conversation that an automation task started work in the task's folder, with the task's access mode. */
  async inheritAutomationConversationSettings(
    conversationId: string,
    taskId: string | number,
    userId?: string,
  ): Promise<Outcome<{ access_mode: ConversationAccessMode; workspace: WorkspaceBindingStatus }>> {
    const id = trimmed(conversationId);
    const task = trimmed(taskId);
    if (!id || !task) return { ok: false, error: 'conversationId and taskId are required' };
    const snapshot = this.options.tasks.getTask(task);
    if (!snapshot) return { ok: false, error: `未找到自动化任务本地快照: ${task}` };
    const user = trimmed(userId) || this.conversationOwner(id);
    const key = this.getConversationBindingKey(id, user);
    const serverKey = this.serverKey(id); // another server may be active when the disk has answered
    const { mode, path: folder, available } = await this.getAutomationTaskBindingStatus(task);
    if (mode && available && folder) {
      await this.saveWorkspaceBinding(key, { mode, path: folder });
      if (user) this.put('owners', serverKey, user);
    }
    const accessMode = normalizeConversationAccessMode(snapshot.access_mode);
    this.put('access_modes', serverKey, accessMode);
    return { ok: true, access_mode: accessMode, workspace: await this.getWorkspaceBindingStatus(key) };
  }

  /** The access mode that a conversation took over from its task, if it did. */
  getConversationAccessMode(conversationId: string): unknown {
    return this.records('access_modes').get(this.serverKey(trimmed(conversationId)));
  }

  async createConversationContext(conversationId: string, binding?: WorkspaceBinding): Promise<LocalExecutionContext> {
    const workspace = await this.conversationFolder(conversationId, binding);
    return {
      read_roots: [workspace],
      write_root: workspace,
      cwd: workspace,
      conversation_id: conversationId,
      mode: 'conversation',
    };
  }

  /** The same conversation id never shares a binding across servers, users or devices. */
  getConversationBindingKey(conversationId: string, userId?: string): string {
    const { servers, secrets } = this.options;
    const user = trimmed(userId) || sha256(secrets.getToken() ?? '').slice(0, 24);
    return JSON.stringify([servers.getActive()?.id ?? 'no-server', user, secrets.getDeviceId(), conversationId]);
  }

  saveWorkspaceBinding(key: string, binding: NewBinding): Promise<WorkspaceBinding> {
    return this.saveBinding('bindings', key, binding);
  }

  getWorkspaceBindingStatus(key: string): Promise<WorkspaceBindingStatus> {
    return this.statusOf(this.binding('bindings', key));
  }

  // Automation tasks

  /**
   * The task's root folder. An absent selection keeps what is bound; an empty one moves the task back to its managed
   * folder.
   */
  async getAutomationTaskRoot(taskId: string, selectedPath?: string): Promise<string> {
    const key = this.serverKey(taskId);
    const stored = this.binding('automation_roots', key);
    if (selectedPath !== undefined && trimmed(selectedPath)) {
      if (stored && isSameFolder(stored.path, await this.realPathOf(selectedPath))) {
        return this.requireFolder(stored.path, '自动化任务根目录不存在或不可访问', selectedPath);
      }
      const selected = await this.validateSelectedWorkspace(selectedPath);
      return (await this.saveBinding('automation_roots', key, { mode: 'selected', ...selected })).path;
    }
    if (selectedPath === undefined && stored) {
      return this.requireFolder(stored.path, '自动化任务根目录不存在或不可访问');
    }
    const managed = await this.ensureFolder(this.managedFolder('automation_tasks', taskId));
    if (stored?.mode === 'managed' && isInside(await this.realPathOf(managed), stored.path)) return stored.path;
    return (
      await this.saveBinding('automation_roots', key, { mode: 'managed', path: managed }, selectedPath === undefined)
    ).path;
  }

  async getAutomationTaskBindingStatus(taskId: string | number): Promise<WorkspaceBindingStatus> {
    const id = trimmed(taskId);
    return id ? this.statusOf(this.binding('automation_roots', this.serverKey(id))) : NO_BINDING;
  }

  /** A run reads the whole task folder, works in it, and writes only into a folder of its own. */
  async createAutomationRunContext(
    taskId: string,
    conversationId: string,
    taskRoot: string,
    runId: string = randomUUID(),
    startedAt: Date = new Date(),
  ): Promise<LocalExecutionContext> {
    const stamp = startedAt
      .toISOString()
      .replace(/[-:TZ.]/g, '')
      .slice(0, 14);
    const root = await this.ensureFolder(taskRoot);
    const context: LocalExecutionContext = {
      read_roots: [root],
      write_root: root,
      cwd: root,
      conversation_id: conversationId,
      automation_task_id: taskId,
      run_id: runId,
      mode: 'automation',
    };
    // Checked like any written path: a link may stand in the place of the folder.
    const runFolder = await resolveWritePath(
      context,
      path.join(RUNS_FOLDER, `${stamp}_${folderName(runId)}`),
      this.options.files,
    );
    return { ...context, write_root: await this.ensureFolder(runFolder) };
  }

  // Folders

  /** Accepts only a folder inside a registered local space. */
  async validateSelectedWorkspace(selectedPath: string): Promise<{ path: string; local_space_id: string }> {
    if (!trimmed(selectedPath)) throw refusal('工作区路径不能为空');
    const { files, settings } = this.options;
    const spaces = settings.ensureLocalSpaces();
    // New conversations work in the client's own space, also when somebody has tidied it away.
    const own = spaces.find((space) => space.id === OWN_LOCAL_SPACE && space.path === selectedPath);
    if (own) await files.makeFolder(own.path);
    const found = await findSpaceOf(spaces, selectedPath, files);
    if (!found) throw refusal('工作区必须位于已登记的本地空间内');
    if ((await files.stat(found.real)).kind !== 'directory') throw refusal('工作区路径必须是目录');
    return { path: found.real, local_space_id: found.space.id };
  }

  private async conversationFolder(conversationId: string, binding?: WorkspaceBinding): Promise<string> {
    if (binding?.mode === 'selected') {
      return this.requireFolder(binding.path, '会话工作区不存在或不可访问');
    }
    const managed = await this.managedConversationFolder(conversationId);
    return this.ensureFolder(binding?.path || managed);
  }

  /** Earlier clients kept conversations in another place: their folder moves here before the new one is made. */
  private async managedConversationFolder(conversationId: string): Promise<string> {
    const target = this.managedFolder('conversations', conversationId);
    const legacy = path.join(this.options.userDataDir, 'agent-scripts', conversationId);
    if (!isPlainName(conversationId) || !(await exists(legacy)) || (await exists(target))) return target;
    await this.ensureFolder(path.dirname(target));
    try {
      await rename(legacy, target);
    } catch {
      if (!(await exists(legacy))) return target; // another call has moved it
      await cp(legacy, target, { recursive: true, force: false, errorOnExist: false });
    }
    return target;
  }

  /** Servers number their records on their own, so each has its own managed folders. */
  private managedFolder(kind: 'conversations' | 'automation_tasks', id: string): string {
    const server = this.options.servers.getActive()?.id ?? 'no-server';
    return path.join(this.options.userDataDir, 'agent-workspaces', folderName(server), kind, folderName(id));
  }

  private realPathOf(target: string): Promise<string> {
    return realPathOf(target, this.options.files);
  }

  private isFolder(target: string): Promise<boolean> {
    return this.options.files.stat(target).then(
      ({ kind }) => kind === 'directory',
      () => false,
    );
  }

  private async requireFolder(target: string, text: HostText, named = target): Promise<string> {
    if (!(await this.isFolder(target))) throw refusal(text, named);
    return this.realPathOf(target);
  }

  private async ensureFolder(target: string): Promise<string> {
    await this.options.files.makeFolder(target);
    return target;
  }

  private async statusOf(binding: WorkspaceBinding | undefined): Promise<WorkspaceBindingStatus> {
    if (!binding) return NO_BINDING;
    return { mode: binding.mode, path: binding.path, available: await this.isFolder(binding.path) };
  }

  // Records

  private serverKey(id: string): string {
    return JSON.stringify([this.options.servers.getActive()?.id ?? 'no-server', id]);
  }

  private conversationOwner(conversationId: string): string {
    return String(this.records('owners').get(this.serverKey(conversationId)) ?? '');
  }

  private binding(map: 'bindings' | 'automation_roots', key: string): WorkspaceBinding | undefined {
    return this.records(map).get(key) as WorkspaceBinding | undefined;
  }

  /** `isDefault`: the user may choose a folder while this one is made, and then keeps it. */
  private async saveBinding(
    map: 'bindings' | 'automation_roots',
    key: string,
    binding: NewBinding,
    isDefault = false,
  ): Promise<WorkspaceBinding> {
    const folder = await this.ensureFolder(await this.realPathOf(binding.path));
    const stored = this.binding(map, key);
    if (isDefault && stored) return stored;
    const now = new Date().toISOString();
    const saved: WorkspaceBinding = {
      ...binding,
      path: folder,
      created_at: stored?.created_at ?? now,
      updated_at: now,
    };
    this.put(map, key, saved);
    return saved;
  }

  private records(map: string): ReadonlyMap<string, unknown> {
    const known = this.known.get(map) ?? new Map(Object.entries(this.options.store.get(map) ?? {}));
    this.known.set(map, known);
    return known;
  }

  private put(map: string, key: string, value: unknown): void {
    if (this.records(map).get(key) === value) return;
    const changed = new Map(this.records(map)).set(key, value);
    this.options.store.set(map, Object.fromEntries(changed));
    this.known.set(map, changed);
  }
}

function isSameFolder(one: string, other: string): boolean {
  return isInside(one, other) && isInside(other, one);
}

function trimmed(value: unknown): string {
  return String(value ?? '').trim();
}
