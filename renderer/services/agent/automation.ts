/*
 * Builds the calls for automated tasks, their runs and the versions of the plan that a task
 * follows. `automationCalls` closes over one HTTP client and one map of sidebar requests under
 * way, so requests are shared only among users of the same returned object. The calls turn their
 * arguments into paths and bodies and pass the server's records on, with lists unwrapped where a
 * page may come instead. Updating and starting a task also hand a shared helper a function that
 * reads the current list.
 */
import { startOnce } from '../../shell/core/createOnce';
import { changedRecord } from '../../shell/core/service';
import { type AgentHttp, agentPath, found, given, type Id, type Page, type ServerRecord, unwrapList } from './request';

export type ScheduleType = 'cron' | 'interval' | 'once' | 'manual';
export type AccessMode = 'default' | 'ask' | 'full';
export type TaskMode = 'auto' | 'planned';

/** What the agent has at hand in each run, beside its prompt. */
export interface TaskContext {
  /**
   * Files and datasheets carry their names along; knowledge bases and skills are given by id
   * alone.
   */
  files?: { id: Id; name: string }[];
  datasheets?: { id: Id; name: string }[];
  knowledge_base_ids?: Id[];
  skill_ids?: Id[];
}

/** A task as it is saved. What its schedule, assistant or side doesn't use is left out. */
export interface AutomationTaskValues {
  name: string;
  prompt?: string;
  agent?: Id;
  digital_employee?: Id | null;
  llm_model?: Id;
  schedule_type?: ScheduleType;
  cron_expr?: string;
  interval_minutes?: number;
  run_at?: string;
  /** Null takes a limit away that the task has. */
  effective_start?: string | null;
  effective_end?: string | null;
  enable_thinking?: boolean;
  connectors?: string[];
  execution_target?: 'server' | 'client';
  /** Always empty: the folder stays on the device. */
  client_workspace_path?: string;
  access_mode?: AccessMode;
  device_id?: string;
  client_options?: Record<string, unknown>;
  context?: TaskContext;
  task_mode?: TaskMode;
}

/**
 * What was saved, and what the server adds to it. The fields ending in `_info` hold the record for
 * the id of the same name, and for both versions either one may be null.
 */
export interface AutomationTaskRecord extends AutomationTaskValues {
  id: Id;
  connectors_info?: { id: Id; name?: string }[];
  /** The name of its computer, where the server knows it. */
  device_name?: string;
  is_enabled?: boolean;
  is_running?: boolean;
  run_status?: string;
  next_run_at?: string | null;
  draft_task_skill_version?: Id | null;
  draft_task_skill_version_info?: TaskSkillVersion | null;
  active_task_skill_version?: Id | null;
  active_task_skill_version_info?: TaskSkillVersion | null;
  needs_reconfiguration?: boolean;
}

export interface AutomationRun {
  id: Id;
  status: string;
  task?: Id;
  task_name?: string;
  started_at?: string;
  create_time?: string;
  conversation_id?: Id | null;
  error_message?: string;
}

/** A version of the plan by which a task works. */
export interface TaskSkillVersion {
  id: Id;
  status?: string;
  skill_md?: string;
  parent_version_id?: Id | null;
  validation_result?: { code?: string };
}

export function automationCalls(http: AgentHttp) {
  // Holds requests only while they are under way, so it is no cache: once one has ended, the same
  // question goes to the server again.
  const outstanding = new Map<string, Promise<ServerRecord>>();
  // Tasks stand directly below `automation`, at the same level as the fixed words `sidebar`,
  // `runs` and `tasks`. `taskPath(7, 'skill', 'draft')` joins `automation`, 7, `skill` and
  // `draft`.
  const taskPath = (id: Id, ...rest: Id[]) => agentPath('automation', id, ...rest);

  return {
    /** Equal questions share one request while it is on its way. */
    getAutomationSidebar: ({ limit = 50, recent = 5, enabledOnly = false } = {}): Promise<ServerRecord> => {
      // Defaults are filled in before the key is made, so a call without arguments and one with
      // `limit: 50` both give `50|5|0`. A new option has to go into the key too, or different
      // questions would share an answer.
      const key = [limit, recent, enabledOnly ? 1 : 0].join('|');
      const known = outstanding.get(key);
      if (known) return known;
      const params = { limit, recent, enabled_only: enabledOnly ? 1 : undefined };
      // The promise after `finally` is the one that is shared, so the entry is gone before a
      // caller sees the outcome. That holds for a failure as well, so the next call tries again.
      const request = http
        .get<ServerRecord>(agentPath('automation', 'sidebar'), { params })
        .finally(() => outstanding.delete(key));
      // Comes in time, because `finally` never calls back within the same step; the entry can't be
      // deleted before it is set.
      outstanding.set(key, request);
      return request;
    },
    // Without a `taskId` the runs of all tasks are asked for. The server calls the page `p` and
    // its size `count`.
    getAutomationRunLogs: ({ taskId, status, page, pageSize }: AutomationRunQuery = {}) =>
      http.get<AutomationRun[] | Page<AutomationRun>>(
        taskId ? taskPath(taskId, 'runs') : agentPath('automation', 'runs'),
        { params: given({ status, p: page, count: pageSize }) },
      ),
    deleteAutomationRunLog: (id: Id) => http.delete<void>(agentPath('automation', 'runs', id)),
    cancelAutomationRun: (id: Id) => http.post<AutomationRun>(agentPath('automation', 'runs', id, 'cancel')),

    getAutomationTasks: async () =>
      unwrapList(await http.get<AutomationTaskRecord[] | Page<AutomationTaskRecord>>(agentPath('automation', 'tasks'))),
    createAutomationTask: (task: AutomationTaskValues) =>
      http.post<AutomationTaskRecord>(agentPath('automation', 'tasks'), task, {
        listedAt: agentPath('automation', 'tasks'),
      }),
    // No call here reads a single task, so the second function fetches the whole list and picks
    // the task by its id.
    updateAutomationTask: (id: Id, task: AutomationTaskValues) =>
      changedRecord(http.put<AutomationTaskRecord>(taskPath(id), task), async () =>
        found(
          unwrapList(
            await http.get<AutomationTaskRecord[] | Page<AutomationTaskRecord>>(agentPath('automation', 'tasks')),
          ),
          id,
        ),
      ),
    // Carries no wanted state, so a caller can't ask for on or off and has to go by the record
    // that comes back.
    toggleAutomationTask: (id: Id) => http.post<AutomationTaskRecord>(taskPath(id, 'toggle')),
    deleteAutomationTask: (id: Id) => http.delete<void>(taskPath(id)),
    /** Fails while the task is running. */
    runAutomationTask: (id: Id) =>
      startOnce(
        `task ${id}`,
        () => http.post<AutomationRun>(taskPath(id, 'run'), undefined, { skipErrorMessage: true }),
        async () => unwrapList(await http.get<AutomationRun[] | Page<AutomationRun>>(taskPath(id, 'runs'))),
      ),

    getAutomationTaskSkillContent: (id: Id, versionId: Id) =>
      http.get<TaskSkillVersion>(taskPath(id, 'skill', 'versions', versionId)),
    getAutomationTaskSkillConfirmationSession: (id: Id, versionId: Id) =>
      http.get<{ conversation_id: string }>(taskPath(id, 'skill', 'versions', versionId, 'confirmation')),
    // `replace_current` is sent even when false, so replacing a draft has to be asked for.
    createAutomationTaskSkillDraft: (id: Id, { replaceCurrent = false } = {}) =>
      http.post<TaskSkillVersion>(taskPath(id, 'skill', 'draft'), { replace_current: replaceCurrent }),
    /** Resolves with the version that stays in force, if there is one. */
    deleteAutomationTaskSkillDraft: (id: Id) =>
      http.delete<TaskSkillVersion | undefined>(taskPath(id, 'skill', 'draft')),
    // Needs no version id, since the path leads to the draft of the task; other versions can't be
    // written here.
    updateAutomationTaskSkillContent: (id: Id, markdown: string) =>
      http.put<TaskSkillVersion>(taskPath(id, 'skill', 'draft'), { skill_md: markdown }),
    publishAutomationTaskSkill: (id: Id) => http.post<TaskSkillVersion>(taskPath(id, 'skill', 'publish')),
  };
}

interface AutomationRunQuery {
  taskId?: Id;
  status?: string;
  page?: number;
  pageSize?: number;
}
