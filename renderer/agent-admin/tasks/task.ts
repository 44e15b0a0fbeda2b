/** The form of an automation task, and the record that it becomes. */

import dayjs from 'dayjs';
import { type Join, joinLists, joinRecords, joinValues } from '../../kernel/join';
import type { Say } from '../../locales/texts';
import type {
  AccessMode,
  AutomationTaskRecord,
  AutomationTaskValues,
  ScheduleType,
  TaskContext,
  TaskMode,
} from '../../services/agent/automation';
import type { Id } from '../../services/agent/request';

export const SCHEDULE_TYPES: ScheduleType[] = ['manual', 'cron', 'interval', 'once'];
export const ACCESS_MODES: AccessMode[] = ['default', 'ask', 'full'];
export const TASK_MODES: TaskMode[] = ['auto', 'planned'];

export interface TaskForm {
  name: string;
  prompt: string;
  agent?: Id;
  digital_employee?: Id | null;
  llm_model?: Id;
  schedule_type: ScheduleType;
  cron_expr?: string;
  interval_minutes?: number;
  /** Local times. */
  run_at?: string | null;
  effective_start?: string | null;
  effective_end?: string | null;
  enable_thinking?: boolean;
  connectors?: Id[];
  execution_target?: 'server' | 'client';
  access_mode?: AccessMode;
  /** The computer on which it runs; a new task gets the present one. */
  device_id?: string;
  client_options?: Record<string, unknown>;
  task_mode: TaskMode;
  context: TaskContext;
}

const knownAccess = (mode: unknown): AccessMode => ACCESS_MODES.find((known) => known === mode) ?? 'default';
const localTime = (time: string | null | undefined) => (time ? dayjs(time).format('YYYY-MM-DD HH:mm:ss') : undefined);
const instant = (time: string) => dayjs(time).toISOString();

export const newTaskForm = (): Partial<TaskForm> => ({
  schedule_type: 'manual',
  execution_target: 'client',
  access_mode: 'full',
  enable_thinking: false,
  connectors: [],
  task_mode: 'auto',
  context: {},
});

/** Why a task can't run at its single time. One that stays as it was may have passed: the task has run, or missed it. */
export function runTimeProblem(
  form: Partial<TaskForm>,
  known?: AutomationTaskRecord,
  now = Date.now(),
): 'future' | 'withinPeriod' | undefined {
  const { run_at, effective_start, effective_end } = form;
  if (!run_at) return undefined;
  const time = Date.parse(run_at);
  const keeps = (...names: ('run_at' | 'effective_start' | 'effective_end')[]) =>
    names.every((name) => (form[name] ?? undefined) === localTime(known?.[name]));
  if (keeps('run_at') && (time <= now || keeps('effective_start', 'effective_end'))) return undefined;
  if (time <= now) return 'future';
  const isOutside =
    (effective_start && time < Date.parse(effective_start)) || (effective_end && time > Date.parse(effective_end));
  return isOutside ? 'withinPeriod' : undefined;
}

export function taskForm(task: AutomationTaskRecord): Partial<TaskForm> {
  return {
    name: task.name,
    prompt: task.prompt ?? '',
    agent: task.agent ?? undefined,
    digital_employee: task.digital_employee ?? undefined,
    llm_model: task.llm_model ?? undefined,
    schedule_type: task.schedule_type ?? 'manual',
    cron_expr: task.cron_expr ?? '',
    interval_minutes: task.interval_minutes,
    run_at: localTime(task.run_at),
    effective_start: localTime(task.effective_start),
    effective_end: localTime(task.effective_end),
    enable_thinking: task.enable_thinking ?? false,
    connectors: (task.connectors_info ?? []).map(({ id }) => String(id)),
    execution_target: task.execution_target || 'server',
    access_mode: knownAccess(task.access_mode),
    device_id: task.device_id,
    client_options: task.client_options,
    task_mode: task.task_mode ?? 'auto',
    context: task.context ?? {},
  };
}

/**
 * What the schedule, the assistant or the side of the run doesn't use is left out of the record. `deviceId` is this computer:
 * a task that has another one stays there, with the files that it watches.
 */
export function buildPayload(form: TaskForm, taskMode: TaskMode = form.task_mode, deviceId = ''): AutomationTaskValues {
  const { agent, llm_model, digital_employee, cron_expr, interval_minutes, run_at, ...rest } = form;
  const { effective_start, effective_end, schedule_type, connectors, context, ...common } = rest;
  const isClient = form.execution_target === 'client';
  return {
    ...common,
    schedule_type,
    ...(schedule_type === 'cron' && { cron_expr }),
    ...(schedule_type === 'interval' && { interval_minutes }),
    ...(schedule_type === 'once' && run_at && { run_at: instant(run_at) }),
    effective_start: effective_start && instant(effective_start),
    effective_end: effective_end && instant(effective_end),
    ...(digital_employee ? { digital_employee } : { digital_employee: null, agent, llm_model }),
    connectors: (connectors ?? []).map(String),
    execution_target: form.execution_target || 'server',
    client_workspace_path: '',
    access_mode: isClient ? knownAccess(form.access_mode) : 'default',
    device_id: isClient ? form.device_id || deviceId : '',
    client_options: (isClient && form.client_options) || {},
    context: context ?? {},
    task_mode: taskMode,
  };
}

/** What one decision of the user changes together: of two halves that two people have chosen comes nothing that either meant. */
const PARTS = {
  name: ['name'],
  prompt: ['prompt'],
  assistant: ['agent', 'digital_employee', 'llm_model'],
  schedule: ['schedule_type', 'cron_expr', 'interval_minutes', 'run_at', 'effective_start', 'effective_end'],
  place: ['execution_target', 'device_id', 'access_mode', 'client_options', 'client_workspace_path'],
  context: ['context', 'connectors'],
  thinking: ['enable_thinking'],
  mode: ['task_mode'],
} satisfies Record<string, (keyof AutomationTaskValues)[]>;

export type TaskParts = Record<keyof typeof PARTS, Partial<AutomationTaskValues>>;

export const partsOf = (values: AutomationTaskValues): TaskParts =>
  Object.fromEntries(
    Object.entries(PARTS).map(([part, members]) => [
      part,
      Object.fromEntries(members.flatMap((name) => (values[name] === undefined ? [] : [[name, values[name]]]))),
    ]),
  ) as TaskParts;

export const joinParts = (parts: TaskParts): AutomationTaskValues => Object.assign({}, ...Object.values(parts));

/** What two people have given the agent to work with is all at hand. */
export function joinContexts(t: Say<'pages/automation'>): Join<Partial<AutomationTaskValues>> {
  const entries = joinLists<{ id: Id; name: string }>({ keyOf: ({ id }) => id, nameOf: ({ name }) => name });
  const context = joinRecords<TaskContext>({
    members: { files: entries, datasheets: entries, knowledge_base_ids: joinValues, skill_ids: joinValues },
  }) as Join<TaskContext | undefined>;
  return joinRecords<Partial<AutomationTaskValues>>({
    members: { connectors: joinValues, context },
    nameOf: (name) => (name === 'connectors' ? t('fields.connectors') : undefined),
  });
}

export interface Assistant {
  type: 'agent' | 'digitalEmployee';
  item?: { id: Id; agent?: Id; default_llm_model?: Id | null };
}

/** Who does the task: an agent with a model, or a digital employee with his own. */
export function getTaskAssistantFields({ type, item }: Assistant, defaultModel?: Id) {
  if (!item) return undefined;
  return type === 'digitalEmployee'
    ? { digital_employee: item.id, agent: item.agent, llm_model: item.default_llm_model ?? undefined }
    : { digital_employee: null, agent: item.id, llm_model: defaultModel };
}
