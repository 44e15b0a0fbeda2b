import type { AutomationTaskRecord, TaskSkillVersion } from '../../services/agent/automation';
import type { quietAgentApi } from '../../services/agent/quietApi';
import type { Id } from '../../services/agent/request';
import { readPlanEvent } from './planEvents';

type Calls = Pick<
  typeof quietAgentApi,
  | 'getAutomationTaskSkillContent'
  | 'getAutomationTaskSkillConfirmationSession'
  | 'createAutomationTaskSkillDraft'
  | 'deleteAutomationTaskSkillDraft'
  | 'updateAutomationTaskSkillContent'
  | 'publishAutomationTaskSkill'
>;

type Texts =
  | 'taskSkillLoadFailed'
  | 'taskSkillConfirmationSaveFailed'
  | 'taskSkillDraftRecreated'
  | 'taskSkillDeleted'
  | 'taskSkillDeleteFailed'
  | 'taskSkillPublished'
  | 'taskSkillPublishFailed';

export interface TextChange {
  /** As the user has seen it before he changed it. */
  known: string;
  text: string;
  read(): Promise<string>;
  write(): Promise<unknown>;
}

export interface PlanHost {
  calls: Calls;
  /** Writes the text, after a question where a colleague has changed it meanwhile. */
  store(change: TextChange): Promise<unknown>;
  /** The words for a failure, or for the user. */
  say(text: Texts, failure?: unknown): Promise<string>;
  tell(kind: 'success' | 'error', text: string): void;
  /** The task as the plan has changed it. */
  onTask(task: AutomationTaskRecord): void;
  /** Draws what came in since the last frame. Returns the function that gives it up. */
  nextFrame?(draw: () => void): () => void;
}

export interface PlanState {
  /** "save-error": the agent's last change was refused. */
  status: 'idle' | 'preparing' | 'ready' | 'error' | 'save-error';
  error?: string;
  version?: TaskSkillVersion;
  /** As it is in the editor. */
  text: string;
  /** As the server has it. */
  storedText: string;
  conversationId?: string;
  /** The agent is writing the plan anew, or it is being read back. */
  preview?: 'generating' | 'saving';
  busy?: 'draft' | 'publishing';
  /** The user sent a message, and the answer is under way. */
  isTalking: boolean;
  /** The draft that was made anew on the user's wish. */
  autoStartId?: Id;
}

const EMPTY: PlanState = { status: 'preparing', text: '', storedText: '', isTalking: false };
export const EDITABLE_TASK_SKILL_STATUSES = ['draft', 'blocked', 'ready'];
const UPDATE_REQUIRED = 'TASK_PLAN_UPDATE_REQUIRED';

const onNextFrame = (draw: () => void) => {
  const frame = requestAnimationFrame(draw);
  return () => cancelAnimationFrame(frame);
};

export const isEditable = ({ status }: TaskSkillVersion = { id: '' }) =>
  EDITABLE_TASK_SKILL_STATUSES.includes(status ?? '');

/** While something is at work on the plan, nothing else may touch it. */
export const isLocked = ({ status, busy, preview, isTalking }: PlanState) =>
  Boolean(busy || preview || isTalking || status === 'preparing');

/** Whether the agent begins to speak of a draft by itself. */
export function shouldAutoStartTaskSkillConfirmation({
  taskSkill,
  currentDraftVersionId,
  confirmationAutoStartVersionId,
}: {
  taskSkill?: TaskSkillVersion;
  currentDraftVersionId?: Id | null;
  confirmationAutoStartVersionId?: Id;
}): boolean {
  if (!taskSkill || !currentDraftVersionId || String(taskSkill.id) !== String(currentDraftVersionId)) return false;
  if (!isEditable(taskSkill)) return false;
  return (
    !taskSkill.parent_version_id ||
    taskSkill.validation_result?.code === UPDATE_REQUIRED ||
    String(taskSkill.id) === String(confirmationAutoStartVersionId)
  );
}

/** The plan of one task while its dialog is open. Once it is closed, no late answer changes anything. */
export class PlanSession {
  #state = EMPTY;
  readonly #listeners = new Set<() => void>();
  #isClosed = false;
  /** A text was sent, and nobody knows whether it has arrived. */
  #isUnsure = false;
  #pieces = '';
  #endFrame?: () => void;

  constructor(
    private task: AutomationTaskRecord,
    private readonly host: PlanHost,
  ) {}

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };
  readonly getSnapshot = (): PlanState => this.#state;

  get draftId(): Id | null | undefined {
    return this.task.draft_task_skill_version;
  }

  close(): void {
    this.#isClosed = true;
    this.#endFrame?.();
  }

  /** The draft, else the plan in force. */
  async load(): Promise<void> {
    this.#set({ status: 'preparing', error: undefined });
    const id = this.draftId ?? this.task.active_task_skill_version;
    if (id === undefined || id === null) return this.#show(undefined, { status: 'idle', conversationId: undefined });
    try {
      const version = await this.host.calls.getAutomationTaskSkillContent(this.task.id, id);
      this.#show(version);
      await this.#prepareConversation();
    } catch (failure) {
      await this.#fail(failure);
    }
  }

  async createDraft({ replaceCurrent = false } = {}): Promise<void> {
    if (isLocked(this.#state)) return;
    this.#set({ busy: 'draft', status: 'preparing', error: undefined });
    try {
      const draft = await this.host.calls.createAutomationTaskSkillDraft(this.task.id, { replaceCurrent });
      const startsItself =
        replaceCurrent || !draft.parent_version_id || draft.validation_result?.code === UPDATE_REQUIRED;
      this.#changeTask({ draft_task_skill_version: draft.id, draft_task_skill_version_info: draft });
      this.#show(draft, { conversationId: undefined, autoStartId: startsItself ? draft.id : undefined });
      await this.#prepareConversation();
      if (replaceCurrent) await this.#tell('success', 'taskSkillDraftRecreated');
    } catch (failure) {
      await this.#fail(failure);
    } finally {
      this.#set({ busy: undefined });
    }
  }

  async deleteDraft(): Promise<void> {
    if (isLocked(this.#state)) return;
    this.#set({ busy: 'draft' });
    try {
      const left = await this.host.calls.deleteAutomationTaskSkillDraft(this.task.id);
      this.#changeTask({ draft_task_skill_version: null, draft_task_skill_version_info: null });
      this.#show(left?.id === undefined ? undefined : left, {
        status: 'idle',
        error: undefined,
        conversationId: undefined,
        autoStartId: undefined,
      });
      await this.#tell('success', 'taskSkillDeleted');
    } catch (failure) {
      await this.#tell('error', 'taskSkillDeleteFailed', failure);
    } finally {
      this.#set({ busy: undefined });
    }
  }

  /** The text in the editor comes into force. */
  async publish(): Promise<void> {
    const { version } = this.#state;
    if (isLocked(this.#state) || !isEditable(version)) return;
    this.#set({ busy: 'publishing' });
    try {
      const stored = await this.#store();
      if (!stored) return;
      this.#show(stored);
      const answer = await this.host.calls.publishAutomationTaskSkill(this.task.id);
      const published = { skill_md: stored.skill_md, ...answer };
      this.#changeTask({
        active_task_skill_version: published.id,
        active_task_skill_version_info: published,
        draft_task_skill_version: null,
        draft_task_skill_version_info: null,
        needs_reconfiguration: false,
        task_mode: 'planned',
      });
      this.#show(published, {
        status: 'idle',
        error: undefined,
        conversationId: undefined,
        autoStartId: undefined,
      });
      await this.#tell('success', 'taskSkillPublished');
    } catch (failure) {
      await this.#tell('error', 'taskSkillPublishFailed', failure);
    } finally {
      this.#set({ busy: undefined });
    }
  }

  edit(text: string): void {
    this.#set({ text });
  }

  setTalking(isTalking: boolean): void {
    this.#set({ isTalking });
    // Stopped or cut off in the middle of a plan: its end will never come.
    if (!isTalking && this.#state.preview === 'generating') void this.#readBack();
  }

  /** The agent works on what the user sees: his changes go to the server before his message does. */
  async storeText(): Promise<void> {
    const { text, storedText, version } = this.#state;
    if ((text === storedText && !this.#isUnsure) || !isEditable(version)) return;
    const stored = await this.#store();
    if (!stored) throw new Error(); // the agent would work on another plan than the user sees
    this.#set({ version: stored, storedText: text });
  }

  /** Gives nothing when the text of a colleague shall stay. */
  async #store(): Promise<TaskSkillVersion | undefined> {
    const { text, storedText, version } = this.#state;
    const { calls, store } = this.host;
    let stored: TaskSkillVersion | undefined;
    await store({
      ...{ known: storedText, text },
      read: async () => (await calls.getAutomationTaskSkillContent(this.task.id, version!.id)).skill_md ?? '',
      write: async () => {
        this.#isUnsure = true;
        const answer = await calls.updateAutomationTaskSkillContent(this.task.id, text);
        this.#isUnsure = false;
        // A server need not send back what it was given.
        stored = { ...version!, skill_md: text, ...answer };
      },
    });
    return stored;
  }

  /** Takes an event of the conversation. */
  async handle(event: object): Promise<void> {
    const told = readPlanEvent(event);
    if (!told || this.#isClosed) return;
    if (told.type === 'piece') return this.#write(told.text);
    const hadPreview = this.#state.preview !== undefined;
    if (hadPreview) this.#set({ preview: 'saving' });
    const error =
      told.isUpdated === false ? (told.reason ?? (await this.host.say('taskSkillConfirmationSaveFailed'))) : undefined;
    if (error) {
      this.#set({ status: 'save-error', error });
      if (!this.#isClosed) this.host.tell('error', error);
    } else if (told.isUpdated) this.#set({ status: 'ready', error: undefined });
    if (hadPreview || told.isUpdated !== undefined) await this.#readBack();
  }

  /** Whatever the preview showed: the plan is what the server has stored. */
  async #readBack(): Promise<void> {
    this.#draw();
    this.#set({ preview: 'saving' });
    try {
      if (this.draftId !== undefined && this.draftId !== null) {
        this.#show(await this.host.calls.getAutomationTaskSkillContent(this.task.id, this.draftId));
      }
    } catch (failure) {
      this.#show(undefined); // nobody knows which plan is stored, so that none can be published
      await this.#fail(failure);
    } finally {
      this.#set({ preview: undefined });
    }
  }

  #write(piece: string): void {
    if (this.#state.preview !== 'generating') this.#set({ preview: 'generating', text: '' });
    this.#pieces += piece;
    this.#endFrame ??= (this.host.nextFrame ?? onNextFrame)(() => this.#draw());
  }

  #draw(): void {
    this.#endFrame?.();
    this.#endFrame = undefined;
    if (!this.#pieces) return;
    const text = this.#state.text + this.#pieces;
    this.#pieces = '';
    this.#set({ text });
  }

  async #prepareConversation(): Promise<void> {
    const draft = this.draftId;
    if (draft === undefined || draft === null) {
      this.#set({ status: 'idle', conversationId: undefined });
      return;
    }
    const session = await this.host.calls.getAutomationTaskSkillConfirmationSession(this.task.id, draft);
    this.#set({ status: 'ready', conversationId: String(session.conversation_id) });
  }

  #show(version: TaskSkillVersion | undefined, change: Partial<PlanState> = {}): void {
    const text = version?.skill_md ?? '';
    this.#set({ version, text, storedText: text, ...change });
  }

  async #fail(failure: unknown): Promise<void> {
    this.#set({ status: 'error', error: await this.host.say('taskSkillLoadFailed', failure) });
  }

  async #tell(kind: 'success' | 'error', text: Texts, failure?: unknown): Promise<void> {
    const words = await this.host.say(text, failure);
    if (!this.#isClosed) this.host.tell(kind, words);
  }

  #changeTask(change: Partial<AutomationTaskRecord>): void {
    this.task = { ...this.task, ...change };
    this.host.onTask(this.task); // also when the dialog is closed: the server has it
  }

  #set(change: Partial<PlanState>): void {
    if (this.#isClosed) return;
    this.#state = { ...this.#state, ...change };
    for (const listener of [...this.#listeners]) listener();
  }
}
