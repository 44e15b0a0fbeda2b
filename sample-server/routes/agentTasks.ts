/*
 * Keeps automation tasks, their runs and their plan versions in memory and serves them to the
 * account that owns them. A run begins in `start`, by request or from `runDue`, goes on in the
 * background through `workOn`, and ends in `finish` or by cancelling. `save` replaces a task's
 * record and passes a copy to the area that devices synchronise with, so changes to a task have to
 * go through it. While a task's `is_running` is set, no second run of it begins.
 */
import type { AutomationTask } from '../../bridge/records';
import { nextRun } from '../../renderer/kernel/cron';
import { type Catalog, type Item, pageOf } from '../agent/Catalog';
import { seedConversationId } from '../agent/seed';
import { type TaskResult, workOn } from '../agent/taskWork';
import { connectorGroups } from '../data/agentCatalog';
import { publishedPlan, taskSeeds } from '../data/agentTasks';
import { type Account, accounts } from '../data/company';
import { notFound, reply, type SampleRequest } from '../http';

const DAY = 24 * 3600_000;
/** How much longer a run takes that goes on when the server starts. */
const BEGUN_RUN_MS = 60_000;
const FAILURES = ['数据源连接超时', '模型服务繁忙，请稍后重试'];

/**
 * `tasks` and `runs` are the live collections that the routes use, not copies. `start` gives
 * undefined if the task is unknown, belongs to another owner or is already running.
 */
export interface AgentTasksControl {
  tasks: Map<string, Item>;
  /** Newest first. */
  runs: Item[];
  /** Begins a run; a device does so for a task of its own. */
  start(taskId: string, owner: number): Item | undefined;
  /** Begins the runs of this server whose time has come. */
  runDue(now?: number): void;
}

/** Whoever has made a task: nobody else finds it, as it may work on his computer without asking. */
const isOwn = ({ owner }: Item, account: Account) => owner === account.id;

/** Automation tasks with their runs and plans, as the pages see them. */
export function agentTaskRoutes(catalog: Catalog): AgentTasksControl {
  const { server } = catalog;
  const base = '/api/agents/automation/';
  const tasks = new Map<string, Item>();
  // Plans of all tasks together, by plan id; `versionOf` checks which task one belongs to.
  const versions = new Map<string, Item>();
  const runs: Item[] = [];

  const tellRun = (owner: number, { id, conversation_id }: Item, status: string) =>
    server.areas.userEvents.publish(owner, {
      type: 'run_status',
      conversation_id: String(conversation_id ?? ''),
      run_id: id,
      status,
    });

  const control: AgentTasksControl = {
    tasks,
    runs,
    // Returns as soon as the run is recorded; the work goes on afterwards and its result is
    // written into the same run object.
    start(taskId, owner) {
      const task = tasks.get(taskId);
      // An unknown task has an undefined owner, which differs from the number given, so this
      // covers it too.
      if (task?.owner !== owner || task.is_running) return undefined;
      const place = { client_source: 'automation', digital_employee_id: task.digital_employee };
      const conversation = server.areas.agentService.create(owner, String(task.name), place);
      const run: Item = {
        id: catalog.newId('run'),
        task: task.id,
        task_name: task.name,
        owner,
        status: 'running',
        started_at: new Date().toISOString(),
        conversation_id: conversation.id,
      };
      runs.unshift(run);
      // Marked before the work begins, so that a second start is refused from here on.
      save({ ...task, is_running: true, run_status: 'running' });
      tellRun(owner, run, 'running');
      // An error becomes a failed result, so `finish` still runs and the task doesn't stay marked
      // as running.
      const failed = (reason: Error): TaskResult => ({ status: 'failed', error_message: reason.message });
      void workOn(server, task, conversation)
        .catch(failed)
        .then((result) => {
          // Nothing is told if the run was cancelled before, as the cancelling has already told
          // it. Listeners get `completed` where the record says `success`.
          if (finish(run, result)) tellRun(owner, run, result.status === 'success' ? 'completed' : result.status);
        });
      return run;
    },
    runDue(now = Date.now()) {
      // Goes over a list taken beforehand, since `save` and `start` write to the map meanwhile.
      for (const task of [...tasks.values()]) {
        const { id, owner, execution_target, is_enabled, next_run_at, effective_start, effective_end } = task;
        // A missing time parses to NaN and every comparison with NaN is false, so the negated form
        // skips such a task; `> now` would let it through.
        if (!(timeOf(next_run_at) <= now)) continue;
        // Saved before `start`, which reads the record anew; saving this older copy afterwards
        // would wipe `is_running`. Paused tasks and those of a device move on too, so they don't
        // stay due. Missed turns aren't made up: with an interval of 5 minutes, a turn due at
        // 10:00 and noticed at 10:07 gives one run, and the next is at 10:12.
        save({ ...task, next_run_at: nextOf(task) });
        if (execution_target === 'client') continue; // its computer begins the run
        // A limit that isn't set is NaN here as well and so doesn't restrict the task.
        const isWanted = is_enabled && !(timeOf(effective_start) > now) && !(timeOf(effective_end) < now);
        if (isWanted) control.start(id, Number(owner));
      }
    },
  };

  /** False when somebody has cancelled the run before. */
  function finish(run: Item, result: TaskResult = { status: 'success' }): boolean {
    if (run.status !== 'running') return false;
    Object.assign(run, result);
    // Reads the present record, so changes made to the task during the run are kept; a task
    // deleted meanwhile isn't brought back.
    const task = tasks.get(String(run.task));
    if (task) save({ ...task, is_running: false, run_status: '' });
    return true;
  }

  // Replaces the whole record, so callers must pass the fields they want to keep.
  function save(item: Item): Item {
    tasks.set(item.id, item);
    // Devices learn of it with their next synchronisation, also that a task is theirs no longer.
    const task = { ...item, updated_at: new Date().toISOString() } as unknown as AutomationTask;
    server.areas.automation.tasks.set(item.id, task);
    return item;
  }

  if (server.seed === 'demo') {
    const owner = accounts[0]!.id;
    // `every`, `count` and `conversation` only shape the seeded runs and are taken out so that
    // they don't land in the task.
    taskSeeds.forEach(({ every, count, conversation, ...seed }, index) => {
      const id = `task-${index + 1}`;
      const isRunning = Boolean(seed.is_running);
      tasks.set(id, {
        agent: 'agent-1',
        llm_model: 'model-1',
        execution_target: 'server',
        access_mode: 'default',
        task_mode: 'auto',
        is_enabled: true,
        is_running: false,
        connectors_info: [],
        context: {},
        ...seed,
        id,
        owner,
        run_status: isRunning ? 'running' : '',
        next_run_at: nextOf(seed),
        run_at: seed.schedule_type === 'once' ? new Date(server.now.getTime() + 9 * DAY).toISOString() : undefined,
      });
      for (let turn = 0; turn < count; turn += 1) {
        // Turn 0 is the newest run. Turns 3, 10 and 17 fail, and as they are odd, even and odd,
        // the two messages alternate.
        const hasFailed = turn % 7 === 3;
        runs.push({
          id: `run-${id}-${count - turn}`,
          task: id,
          task_name: seed.name,
          owner,
          status: isRunning && turn === 0 ? 'running' : hasFailed ? 'failed' : 'success',
          started_at: new Date(server.now.getTime() - turn * every - (index + 1) * 40 * 60_000).toISOString(),
          conversation_id: conversation && turn === 0 ? seedConversationId(conversation) : null,
          ...(hasFailed && { error_message: FAILURES[turn % 2] }),
        });
      }
    });
    // Seeded runs still going end as a success after a minute; `unref` keeps the timers from
    // holding the process open.
    for (const run of runs) if (run.status === 'running') setTimeout(() => finish(run), BEGUN_RUN_MS).unref();
    // The runs were added task by task. ISO times in UTC sort as text in the order of time, so
    // this puts the newest first.
    runs.sort((one, other) => String(other.started_at).localeCompare(String(one.started_at)));
    const plans = [
      { id: 'plan-1', status: 'published', skill_md: publishedPlan, parent_version_id: null },
      {
        id: 'plan-2',
        status: 'draft',
        skill_md: publishedPlan.replace('一页周报', '一页周报和一张图'),
        parent_version_id: 'plan-1',
      },
    ];
    for (const plan of plans) versions.set(plan.id, { ...plan, task: 'task-2' });
    Object.assign(tasks.get('task-2') ?? {}, {
      active_task_skill_version: 'plan-1',
      draft_task_skill_version: 'plan-2',
      needs_reconfiguration: false,
    });
  }

  /** A plan belongs to one task: its id in another's record or address leads to nothing. */
  const versionOf = (task: Item, id: unknown) => {
    // An id of null becomes the text `null`, under which no plan is stored.
    const version = versions.get(String(id));
    return version?.task === task.id ? version : undefined;
  };

  /** A task for a device that nobody has chosen yet goes to the user's first. */
  function tell(task: Item, accountId: number): Item {
    if (task.execution_target === 'client' && !task.device_id) {
      const device = [...server.areas.localTools.devices.values()].find((one) => one.accountId === accountId);
      // Reading a task can thus change it. The assignment alters `task` itself, so the answer
      // below already shows the device.
      if (device) save(Object.assign(task, { device_id: device.id }));
    }
    const device = server.areas.localTools.devices.get(String(task.device_id));
    // The device's name is given only if the device belongs to this account.
    return {
      ...task,
      device_name: device?.accountId === accountId ? device.registration.device_name : undefined,
      draft_task_skill_version_info: versionOf(task, task.draft_task_skill_version) ?? null,
      active_task_skill_version_info: versionOf(task, task.active_task_skill_version) ?? null,
    };
  }

  const tasksOf = (account: Account) => [...tasks.values()].filter((task) => isOwn(task, account));
  const runsOf = ({ query, account }: SampleRequest, task?: string) =>
    pageOf(
      runs
        .filter((run) => isOwn(run, account) && (!task || run.task === task))
        .filter((run) => !query.status || run.status === query.status),
      { count: '20', ...query },
    );
  server.get(`${base}sidebar/`, ({ query, account }) => {
    const shown = tasksOf(account).filter((task) => query.enabled_only !== '1' || task.is_enabled);
    // `count` is the number before the limit: of 60 tasks without a `limit`, it says 60 and 50 are
    // listed.
    return {
      count: shown.length,
      results: shown.slice(0, Number(query.limit ?? 50)).map((task) => {
        // Keeps the order of `runs`, newest first, so the first few are the recent ones.
        const own = runs.filter((run) => run.task === task.id);
        return {
          ...tell(task, account.id),
          run_count: own.length,
          recent_runs: own.slice(0, Number(query.recent ?? 5)),
        };
      }),
    };
  });
  server.get(`${base}runs/`, (request) => runsOf(request));
  server.route('DELETE', `${base}runs/:run/`, ({ params, account }) => {
    const place = runs.findIndex((run) => run.id === params.run && isOwn(run, account));
    if (place < 0) return notFound();
    // A run removed while it goes on still ends properly: whoever finishes it holds the object
    // itself, and `finish` frees the task.
    runs.splice(place, 1);
    return reply(204);
  });
  server.post(`${base}runs/:run/cancel/`, ({ params, account }) => {
    const run = runs.find(({ id }) => id === params.run);
    if (!run || !isOwn(run, account)) return notFound();
    const task = tasks.get(String(run.task));
    if (task) save({ ...task, is_running: false, run_status: '' });
    // Set before the answers are cancelled, so that `finish` finds the run no longer running and
    // doesn't overwrite the status when the work returns.
    Object.assign(run, { status: 'cancelled' });
    for (const answer of server.areas.agentChat.runs.values()) {
      if (answer.conversation.id === run.conversation_id) answer.cancel();
    }
    tellRun(account.id, run, 'cancelled');
    return run;
  });
  server.get(`${base}:id/runs/`, (request) => runsOf(request, request.params.id));
  server.get(`${base}online-devices/`, ({ account }) => ({
    devices: [...server.areas.localTools.devices.values()]
      .filter((device) => device.accountId === account.id && device.stream)
      .map(({ id, registration }) => ({ device_id: id, device_name: registration.device_name })),
  }));

  // An unknown id stays in the list without a name; anything but an array gives an empty list.
  const connectorsOf = (ids: unknown) => {
    const known = connectorGroups.flatMap(({ connectors }) => connectors);
    return (Array.isArray(ids) ? ids : []).map((id) => ({ id, name: known.find((one) => one.id === id)?.name }));
  };
  const forTask = (act: (task: Item, request: SampleRequest) => unknown) => (request: SampleRequest) => {
    const task = tasks.get(request.params.id ?? '');
    return task && isOwn(task, request.account) ? act(task, request) : notFound();
  };
  server.get(`${base}tasks/`, ({ account }) => tasksOf(account).map((task) => tell(task, account.id)));
  server.post(`${base}tasks/`, ({ body, account }) => {
    // What stands after the body can't be set by it: the id, the owner, the next turn and the
    // connectors' names.
    const task = {
      is_enabled: true,
      ...body,
      next_run_at: nextOf(body),
      id: catalog.newId('task'),
      owner: account.id,
      connectors_info: connectorsOf(body.connectors),
    };
    return tell(save(task), account.id);
  });
  server.route(
    'PUT',
    `${base}:id/`,
    forTask(({ id, owner, ...task }, { body, account }) => {
      // What a task doesn't use is absent from its record.
      const { is_enabled, is_running, run_status, active_task_skill_version, draft_task_skill_version } = task;
      // The new record is built from the body, not from the old task, so only these fields are
      // carried over, and the body may still replace them.
      const kept = { is_enabled, is_running, run_status, active_task_skill_version, draft_task_skill_version };
      // A changed prompt no longer fits the published plan. The mark outlasts later edits with an
      // unchanged prompt, and publishing a draft clears it.
      const hasChanged = Boolean(active_task_skill_version) && task.prompt !== body.prompt;
      const needs_reconfiguration = Boolean(task.needs_reconfiguration) || hasChanged;
      const connectors_info = connectorsOf(body.connectors);
      return tell(
        save({ ...kept, needs_reconfiguration, ...body, next_run_at: nextOf(body), connectors_info, id, owner }),
        account.id,
      );
    }),
  );
  server.route(
    'DELETE',
    `${base}:id/`,
    forTask(({ id }) => {
      // Both maps have to forget the task, or devices would still be given it.
      server.areas.automation.tasks.delete(id);
      tasks.delete(id);
      return reply(204);
    }),
  );
  server.post(
    `${base}:id/toggle/`,
    forTask((task) => save({ ...task, is_enabled: !task.is_enabled, next_run_at: nextOf(task) })),
  );
  server.post(
    `${base}:id/run/`,
    forTask(({ id }, { account }) => control.start(id, account.id) ?? reply(409, { error: '任务正在执行' })),
  );

  const draftOf = (task: Item) => versionOf(task, task.draft_task_skill_version);
  server.get(
    `${base}:id/skill/versions/:version/`,
    forTask((task, { params }) => versionOf(task, params.version) ?? notFound()),
  );
  server.post(
    `${base}:id/skill/draft/`,
    forTask((task, { body }) => {
      const known = draftOf(task);
      if (known && !body.replace_current) return known;
      // A new draft starts from the published text. With `replace_current`, or with nothing
      // published, it starts from a bare heading, but a published plan is still named as its
      // parent.
      const published = versionOf(task, task.active_task_skill_version);
      const draft = {
        id: catalog.newId('plan'),
        task: task.id,
        status: 'draft',
        skill_md: published && !body.replace_current ? published.skill_md : `# ${task.name}\n`,
        parent_version_id: published?.id ?? null,
        validation_result: task.needs_reconfiguration ? { code: 'TASK_PLAN_UPDATE_REQUIRED' } : {},
      };
      versions.set(draft.id, draft);
      save({ ...task, draft_task_skill_version: draft.id });
      return draft;
    }),
  );
  server.route(
    'DELETE',
    `${base}:id/skill/draft/`,
    forTask((task) => {
      // Only the task's link is cleared; the plan stays among the versions.
      save({ ...task, draft_task_skill_version: null });
      return versionOf(task, task.active_task_skill_version) ?? reply(204);
    }),
  );
  server.route(
    'PUT',
    `${base}:id/skill/draft/`,
    forTask((task, { body }) => {
      const draft = draftOf(task);
      return draft ? Object.assign(draft, { skill_md: body.skill_md }) : notFound();
    }),
  );
  server.post(
    `${base}:id/skill/publish/`,
    forTask((task) => {
      const draft = draftOf(task);
      if (!draft) return notFound();
      // The draft keeps its id and becomes the active plan: publishing `plan-2` makes it active,
      // with `plan-1` still its parent. With the link cleared, the next request for a draft makes
      // a new one.
      save({
        ...task,
        active_task_skill_version: draft.id,
        draft_task_skill_version: null,
        needs_reconfiguration: false,
      });
      return Object.assign(draft, { status: 'published' });
    }),
  );
  server.get(
    `${base}:id/skill/versions/:version/confirmation/`,
    forTask((task, { params, account }) => {
      const draft = versionOf(task, params.version);
      if (!draft) return notFound();
      // The conversation is made once and its id kept in the plan, so asking again leads back to
      // the same one.
      if (!draft.conversation) {
        const conversation = server.areas.agentService.create(account.id, String(task.name), { scope: 'task_skill' });
        conversation.plan = {
          task: String(task.name),
          revisions: 0,
          // Writes into the stored plan itself, so the text saved in the conversation shows in the
          // task without a further `save`.
          save: (markdown) => void Object.assign(draft, { skill_md: markdown, status: 'ready' }),
        };
        draft.conversation = conversation.id;
      }
      return { conversation_id: draft.conversation };
    }),
  );
  return control;
}

/**
 * NaN for a missing or unreadable time; the comparisons above are worded with that in mind.
 */
const timeOf = (time: unknown) => Date.parse(String(time ?? ''));

/**
 * Null means no further turn, and `runDue` passes over it: a single time already gone, a cron
 * expression without a next time, or another kind such as `manual`.
 */
function nextOf({ schedule_type, cron_expr, interval_minutes, run_at }: Record<string, unknown>): string | null {
  if (schedule_type === 'once') return timeOf(run_at) > Date.now() ? String(run_at) : null;
  if (schedule_type === 'cron') return nextRun(String(cron_expr))?.toISOString() ?? null;
  if (schedule_type !== 'interval') return null;
  // Reckoned from now, not from the last turn: 5 gives the time 300,000 ms ahead.
  return new Date(Date.now() + Number(interval_minutes) * 60_000).toISOString();
}
