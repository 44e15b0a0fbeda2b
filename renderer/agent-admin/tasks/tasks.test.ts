/*
 * Checks the rules of automation tasks without a page: what a form becomes as a record, how
 * folders are registered, how a plan session follows its server, and how runs and start times are
 * read. The plan tests share a small server in memory, which `planServer` makes and `openPlan`
 * connects to a session through a host that records its messages; each of these tests makes its
 * own. Dates are mostly built from local times, so that the results don't depend on the time zone
 * of the machine.
 */
import dayjs from 'dayjs';
import { expect, test, vi } from 'vitest';
import type { AutomationRun, AutomationTaskRecord, TaskSkillVersion } from '../../services/agent/automation';
import { withFolder } from './folder';
import { isLocked, type PlanHost, PlanSession, shouldAutoStartTaskSkillConfirmation } from './PlanSession';
import {
  getRelativeStartText,
  groupRuns,
  hasMoreRuns,
  isTimePast,
  joinRuns,
  pastTimeText,
  reaches,
} from './runs/runLog';
import { buildPayload, getTaskAssistantFields, newTaskForm, runTimeProblem, type TaskForm, taskForm } from './task';

/**
 * Has the fields of all schedule types filled at once, so a test can see which of them
 * `buildPayload` drops. The device is 'other' to tell it from the 'this' that is passed as the
 * present computer.
 */
const form: TaskForm = {
  ...newTaskForm(),
  name: '任务',
  prompt: '做点什么',
  agent: 3,
  llm_model: 'm',
  schedule_type: 'cron',
  cron_expr: '0 8 * * *',
  interval_minutes: 10,
  run_at: '2026-05-01 08:00:00',
  effective_start: '2026-04-01 00:00:00',
  effective_end: null,
  execution_target: 'client',
  access_mode: 'ask',
  device_id: 'other',
  client_options: { watch: '*.csv' },
  connectors: [5, 'x'],
  task_mode: 'auto',
  context: { skill_ids: [1] },
};
/**
 * Reads the text as local time, as `buildPayload` does, so the expected instants hold in every
 * time zone.
 */
const iso = (text: string) => dayjs(text).toISOString();
const SCHEDULE = ['cron_expr', 'interval_minutes', 'run_at'] as const;

test.each([
  ['cron', { cron_expr: '0 8 * * *' }],
  ['interval', { interval_minutes: 10 }],
  ['once', { run_at: iso('2026-05-01 08:00:00') }],
  ['manual', {}],
] as const)('a %s task sends what its schedule needs, from either side', (schedule_type, expected) => {
  for (const execution_target of ['client', 'server'] as const) {
    const payload = buildPayload({ ...form, schedule_type, execution_target }, 'planned', 'this');
    // Collects the schedule fields that are really sent. A field that is left out and one that is
    // undefined count the same.
    const sent = SCHEDULE.filter((name) => payload[name] !== undefined).map((name) => [name, payload[name]]);
    expect(Object.fromEntries(sent)).toEqual(expected);
    const isClient = execution_target === 'client';
    // The mode 'planned' that is passed wins over the form's 'auto', and the task's device 'other'
    // over 'this'. For a server run, device, access and client options fall back to neutral
    // values, although the form has them filled.
    expect(payload).toMatchObject({
      execution_target,
      access_mode: isClient ? 'ask' : 'default',
      device_id: isClient ? 'other' : '',
      client_options: isClient ? { watch: '*.csv' } : {},
      client_workspace_path: '',
      effective_start: iso('2026-04-01 00:00:00'),
      effective_end: null, // else a server keeps the one that it has
      connectors: ['5', 'x'],
      digital_employee: null,
      agent: 3,
      task_mode: 'planned',
      context: { skill_ids: [1] },
    });
  }
});

// The form still has agent 3 and model 'm'; the digital employee takes precedence, and
// `buildPayload` leaves both out. Without an item there is no assistant to take fields from, hence
// undefined.
test('a task of a digital employee names neither agent nor model', () => {
  const payload = buildPayload({ ...form, digital_employee: 'de-1' });
  expect(payload.digital_employee).toBe('de-1');
  expect(Object.keys(payload)).not.toEqual(expect.arrayContaining(['agent']));
  expect(payload).not.toHaveProperty('llm_model');
  expect(getTaskAssistantFields({ type: 'agent', item: { id: 3 } }, 'm')).toEqual({
    digital_employee: null,
    agent: 3,
    llm_model: 'm',
  });
  expect(getTaskAssistantFields({ type: 'digitalEmployee' })).toBeUndefined();
});

test('a stored task that lacks its side runs on the server, and asks', () => {
  // The record has no `execution_target`, no schedule and an access mode that isn't in
  // `ACCESS_MODES`; each falls back to its default. The connector id 7 becomes the text '7'.
  const stored = { id: 1, name: 'a', connectors_info: [{ id: 7 }], access_mode: 'odd' as never };
  expect(taskForm(stored)).toMatchObject({
    execution_target: 'server',
    access_mode: 'default',
    connectors: ['7'],
    schedule_type: 'manual',
  });
  // Only a client task without a device takes the present computer, here 'this'.
  const moved = { ...form, device_id: undefined, execution_target: 'client' } as const;
  expect(buildPayload(moved, 'auto', 'this').device_id).toBe('this');
});

// In the first row the path differs from the registered one by case and a closing slash, and no
// second entry comes of it. The other two rows append theirs.
test.each([
  ['/home/Data/', ['/home/data']],
  ['C:\\Work', ['/home/data', 'C:\\Work']],
  ['/', ['/home/data', '/']],
])('the folder %s is registered once', (path, expected) => {
  const spaces = withFolder([{ id: 'a', name: 'a', path: '/home/data' }], path, 5);
  expect(spaces.map((space) => space.path)).toEqual(expected);
  // An appended folder is named after its last segment, and the root after itself. In the first
  // row the last entry is still the old one, with its name 'a'.
  expect(spaces.at(-1)?.name).toBe({ '/': '/', 'C:\\Work': 'Work' }[path] ?? 'a');
});

/** The server's side of one task's plan. */
function planServer() {
  const versions = new Map<string, TaskSkillVersion>();
  let draft: string | undefined;
  let active: string | undefined;
  // Answers with a copy, so a session can't change the stored version by changing what it was
  // given. An unknown id gives an empty object, because spreading undefined adds nothing.
  const stored = (id: string | undefined) => ({ ...(versions.get(id ?? '') as TaskSkillVersion) });
  const calls: PlanHost['calls'] = {
    getAutomationTaskSkillContent: async (_task, id) => stored(String(id)),
    getAutomationTaskSkillConfirmationSession: async (_task, id) => ({ conversation_id: `c-${id}` }),
    async createAutomationTaskSkillDraft() {
      // Ids count up with the versions: v1, then v2. A deleted draft stays in the map, so its id
      // isn't given out again.
      draft = `v${versions.size + 1}`;
      versions.set(draft, { id: draft, status: 'draft', skill_md: '# 计划', parent_version_id: active ?? null });
      return stored(draft);
    },
    async deleteAutomationTaskSkillDraft() {
      draft = undefined;
      return active ? stored(active) : undefined;
    },
    async updateAutomationTaskSkillContent(_task, skill_md) {
      versions.set(draft!, { ...stored(draft), skill_md });
      return stored(draft);
    },
    async publishAutomationTaskSkill() {
      versions.set(draft!, { ...stored(draft), status: 'published' });
      active = draft;
      draft = undefined;
      // The answer to publishing lacks the text. A session that replaced its version by this
      // answer alone would have no plan left to show.
      const { skill_md: _known, ...told } = stored(active);
      return told;
    },
  };
  return { calls, write: (text: string) => calls.updateAutomationTaskSkillContent(1, text) };
}

function openPlan(server: ReturnType<typeof planServer>, task: AutomationTaskRecord) {
  const told: string[] = [];
  const host: PlanHost = {
    calls: server.calls,
    async store({ known, read, write }) {
      // Writes only if the server still has what the session knows. Otherwise it neither writes
      // nor throws, and the session has to notice by itself that nothing was stored.
      if ((await read()) === known) await write();
    },
    // The message of an error goes before the general text, so tests can expect '忙' or '离线' word
    // for word.
    say: async (text, failure) => (failure instanceof Error ? failure.message : text),
    tell: (kind, text) => told.push(`${kind}: ${text}`),
    onTask: (changed) => Object.assign(task, changed),
    // The frame never comes: the callback isn't called, and the answer is an empty cancel
    // function. What the tests expect therefore can't depend on drawing.
    nextFrame: () => () => {},
  };
  return { plan: new PlanSession(task, host), told };
}

const done = (task_skill_confirmation?: object) => ({ type: 'done', metadata: { task_skill_confirmation } });
const piece = (text: string) => ({ task_skill_preview_delta: text });

test('a plan is made, refined, refused and published, and always shows what is stored', async () => {
  const server = planServer();
  const task: AutomationTaskRecord = { id: 1, name: 'a' };
  const { plan, told } = openPlan(server, task);
  await plan.load();
  expect(plan.getSnapshot()).toMatchObject({ status: 'idle', text: '' });
  await plan.createDraft();
  expect(plan.getSnapshot()).toMatchObject({ text: '# 计划', conversationId: 'c-v1', autoStartId: 'v1' });

  await plan.handle(piece('# 新'));
  await plan.handle(piece('计划'));
  expect(isLocked(plan.getSnapshot())).toBe(true);
  // The stored text ends with a full stop that the pieces didn't have. So the expectation below
  // holds only if the session reads the plan again instead of joining the pieces.
  await server.write('# 新计划。');
  await plan.handle(done({ skill_updated: true }));
  expect(plan.getSnapshot()).toMatchObject({ status: 'ready', text: '# 新计划。', preview: undefined });

  await plan.handle(piece('# 坏计划'));
  // The first diagnostic has no detail, so the error must come from the second. The refused text
  // '# 坏计划' gives way to the stored one.
  await plan.handle(done({ skill_updated: false, diagnostics: [{}, { detail: '缺少连接器' }] }));
  expect(plan.getSnapshot()).toMatchObject({ status: 'save-error', error: '缺少连接器', text: '# 新计划。' });

  plan.edit('# 我的计划');
  await plan.publish();
  expect(told).toEqual(['error: 缺少连接器', 'success: taskSkillPublished']);
  expect(plan.getSnapshot()).toMatchObject({ text: '# 我的计划', version: { status: 'published' } });
  expect(task).toMatchObject({ active_task_skill_version: 'v1', draft_task_skill_version: null });
  // A second session on the same task knows nothing of the first. It finds the published plan by
  // the ids that `onTask` has put into the task, and opens no conversation for it.
  const reopened = openPlan(server, task).plan;
  await reopened.load();
  expect(reopened.getSnapshot()).toMatchObject({ text: '# 我的计划', status: 'idle', conversationId: undefined });
});

test('a plan that a colleague has changed meanwhile is neither replaced nor published unseen', async () => {
  const server = planServer();
  const { plan, told } = openPlan(server, { id: 1, name: 'a' });
  await plan.load();
  await plan.createDraft();
  // The session still knows '# 计划'. Publishing now would put a text in force that the user hasn't
  // seen, so it must stop without a message.
  await server.write('# 同事的');
  await plan.publish();
  plan.edit('# 我的');
  // Storing the user's own text fails for the same reason, and here the caller is told by a
  // rejection. The text stays in the session, and `busy` is cleared so that work can go on.
  await expect(plan.storeText()).rejects.toThrow();
  expect([told, plan.getSnapshot()]).toMatchObject([[], { text: '# 我的', busy: undefined }]);
  expect((await server.calls.getAutomationTaskSkillContent(1, 'v1')).skill_md).toBe('# 同事的');
});

test('a draft that is thrown away leaves the plan in force, and a failure the text', async () => {
  const server = planServer();
  const task: AutomationTaskRecord = { id: 1, name: 'a' };
  const { plan, told } = openPlan(server, task);
  await plan.load();
  await plan.createDraft();
  await plan.publish();
  // Version v1 is in force by now, and this makes the draft v2 beside it. Deleting v2 later must
  // lead back to v1 and its text '# 计划'.
  await plan.createDraft({ replaceCurrent: true });
  plan.edit('# 改过');
  // The session's host holds this same `calls` object, so the spy reaches it. Only the next call
  // fails.
  vi.spyOn(server.calls, 'publishAutomationTaskSkill').mockRejectedValueOnce(new Error('忙'));
  await plan.publish();
  expect(plan.getSnapshot()).toMatchObject({ text: '# 改过', busy: undefined });
  await plan.deleteDraft();
  expect(plan.getSnapshot()).toMatchObject({ text: '# 计划', status: 'idle' });
  // The first message, from publishing v1, is cut off.
  expect(told.slice(1)).toEqual(['success: taskSkillDraftRecreated', 'error: 忙', 'success: taskSkillDeleted']);
});

test('a plan that breaks off gives way to the stored one, and no piece of it can be published', async () => {
  const server = planServer();
  const { plan } = openPlan(server, { id: 1, name: 'a' });
  await plan.load();
  await plan.createDraft();
  // Talking ends without a 'done' event, so the session can't know whether the piece was stored.
  // It reads the plan again, and the wait lasts until that has unlocked it.
  const breakOff = async () => {
    plan.setTalking(true);
    await plan.handle(piece('# 半'));
    plan.setTalking(false);
    await vi.waitFor(() => expect(isLocked(plan.getSnapshot())).toBe(false));
  };
  await breakOff();
  expect(plan.getSnapshot()).toMatchObject({ text: '# 计划', version: { id: 'v1' } });

  // This time reading again fails as well. The session then shows no text at all, rather than half
  // a plan.
  vi.spyOn(server.calls, 'getAutomationTaskSkillContent').mockRejectedValueOnce(new Error('离线'));
  await breakOff();
  expect(plan.getSnapshot()).toMatchObject({ status: 'error', error: '离线', text: '' });
  // Must do nothing while no stored text is known; that the version is still a draft after the
  // next `load` proves it.
  await plan.publish();
  await plan.load();
  expect(plan.getSnapshot()).toMatchObject({ text: '# 计划', version: { status: 'draft' } });
});

test('a late plan changes no closed dialog', async () => {
  const server = planServer();
  const { plan, told } = openPlan(server, { id: 1, name: 'a', draft_task_skill_version: 'v1' });
  const loading = plan.load();
  // Closes while the answer is still on its way. Neither that answer nor a later event may change
  // the snapshot or tell the user something.
  plan.close();
  await loading;
  await plan.handle(done({ skill_updated: false }));
  expect(plan.getSnapshot().version).toBeUndefined();
  expect(told).toEqual([]);
});

test.each([
  ['a first draft', {}, undefined, true],
  ['a draft after a published plan', { parent_version_id: 'v0' }, undefined, false],
  ['one made anew', { parent_version_id: 'v0' }, 'v1', true],
  [
    'one behind its task',
    { parent_version_id: 'v0', validation_result: { code: 'TASK_PLAN_UPDATE_REQUIRED' } },
    '',
    true,
  ],
  ['a published plan', { status: 'published' }, 'v1', false],
])('%s: the agent begins by itself %s', (_what, version, confirmationAutoStartVersionId, expected) => {
  // `version` is spread last, so the row of the published plan overrides the status 'draft'. That
  // row names 'v1' for the start as well, and must still give false.
  const taskSkill = { id: 'v1', status: 'draft', ...version };
  const rest = { currentDraftVersionId: 'v1', confirmationAutoStartVersionId };
  expect(shouldAutoStartTaskSkillConfirmation({ taskSkill, ...rest })).toBe(expected);
});

/**
 * Echoes the key and its values instead of translating, so an expected 'dateGroup 2026-04-20'
 * shows both which text was chosen and what was put into it.
 */
const t = (key: string, values: Record<string, unknown> = {}) => [key, ...Object.values(values)].join(' ');
const run = (id: number, started_at?: string): AutomationRun => ({ id, status: 'success', started_at });

test('runs stand under their local day', () => {
  // Runs 1 and 2 are ten minutes apart but on two sides of local midnight, so the calendar day
  // decides and not the hours since. At UTC+8, run 1 is an instant of 1 May in UTC and still
  // belongs to 'today'. A missing and an unreadable time share one group.
  const now = dayjs('2026-05-02T09:00:00');
  const runs = [
    run(1, dayjs('2026-05-02T00:05:00').toISOString()),
    run(2, dayjs('2026-05-01T23:55:00').toISOString()),
    run(3, dayjs('2026-04-20T08:00:00').toISOString()),
    run(4),
    run(5, 'odd'),
  ];
  expect(groupRuns(runs, t, now).map((group) => [group.label, group.runs.map(({ id }) => id)])).toEqual([
    ['today', [1]],
    ['yesterday', [2]],
    ['dateGroup 2026-04-20', [3]],
    ['unknownDate', [4, 5]],
  ]);
});

test('pages that overlap show each run once', () => {
  const ids = (runs: AutomationRun[]) => runs.map(({ id }) => id);
  // Run 2 is on both pages and comes out once. In the next check it is also the link that lets a
  // refreshed page join the loaded ones; 9 and 8 have no such link to 2 and 1.
  expect(ids(joinRuns([run(3), run(2)], [run(2), run(1)]))).toEqual([3, 2, 1]);
  expect([reaches([run(3), run(2)], [run(2), run(1)]), reaches([run(9), run(8)], [run(2), run(1)])]).toEqual([
    true,
    false, // a night without the server: 3 to 7 would be missing
  ]);
  const page = Array.from({ length: 20 }, (_, id) => run(id));
  // A plain list has more when it is full: 20 runs do, 19 don't. With a `next_page` of null the
  // count decides, so after page 1 a count of 21 means more and 20 doesn't. A `next_page` of 0
  // ends the list, even with a count of 99.
  const answers = [
    [page, true],
    [page.slice(1), false],
    [{ results: page, next_page: 0, count: 99 }, false],
    [{ results: [], next_page: null, count: 21 }, true],
    [{ results: page, next_page: null, count: 20 }, false],
    [{ results: [], next: 'x' }, true],
  ] as const;
  for (const [answer, expected] of answers) expect(hasMoreRuns(answer as never, 1)).toBe(expected);
});

test('a single time that has passed was missed, unless the task has run since', () => {
  const run_at = '2026-05-01T08:00:00Z';
  const task = {
    id: 1,
    name: 'a',
    schedule_type: 'once' as const,
    execution_target: 'client' as const,
    is_enabled: true,
    run_at,
  };
  const now = Date.parse('2026-05-01T09:00:00Z');
  // The time is an hour past for `now`, but still ahead for a clock at 0. A task that isn't
  // enabled has no missed time.
  expect([isTimePast(task, now), isTimePast({ ...task, is_enabled: false }, now), isTimePast(task, 0)]).toEqual([
    ...[true, false, false],
  ]);
  const runs = (...times: string[]) => times.map((started_at, id) => ({ id, status: 'success', started_at }));
  // A run from a month before the single time doesn't count as its run; one that began a second
  // after it does.
  expect(pastTimeText(task, runs('2026-04-01T08:00:00Z'), t)).toBe('missed');
  expect(pastTimeText(task, runs('2026-05-01T08:00:01Z'), t)).toBe('hasRun');
});

test.each([
  [{}, undefined],
  [{ run_at: '2026-05-01 08:00:00' }, 'future'],
  [{ run_at: '2099-05-01 08:00:00' }, undefined],
  [{ run_at: '2099-05-01 08:00:00', effective_end: '2099-04-01 00:00:00' }, 'withinPeriod'],
  [{ run_at: '2099-05-01 08:00:00', effective_start: '2099-06-01 00:00:00' }, 'withinPeriod'],
])('a task that has run gets %j: %s', (change, problem) => {
  // Months count from 0 here, so this is 1 April, 08:00 local time, the same moment as the form's
  // text. The first row thus keeps its time, which is accepted even when it has passed.
  const known = { id: 1, name: 'a', run_at: new Date(2026, 3, 1, 8).toISOString() };
  expect(runTimeProblem({ run_at: '2026-04-01 08:00:00', ...change }, known)).toBe(problem);
});

test('a period that leaves out the time ahead is refused, too', () => {
  const [run_at, effective_end] = ['2026-04-01 08:00:00', '2026-03-01 00:00:00'];
  const known = { id: 1, name: 'a', run_at: iso(run_at) };
  // With the clock at 0 the kept time is still ahead. The period is new, though, and ends a month
  // before it, so the task could not run. Below, the record already has that end: nothing has
  // changed, and nothing is refused.
  expect(runTimeProblem({ run_at, effective_end }, known, 0)).toBe('withinPeriod');
  expect(runTimeProblem({ run_at, effective_end }, { ...known, effective_end: iso(effective_end) }, 0)).toBeUndefined();
});

// The order of the states shows here: a running task reads 'logRunning' even when it isn't
// enabled. A `next_run_at` in 2099 is announced and one in 2020 is due, while a single time
// without a `next_run_at` just waits.
test.each<[Partial<AutomationTaskRecord>, string]>([
  [{ run_status: 'waiting_input' }, 'waitingInput'],
  [{ is_running: true, is_enabled: false }, 'logRunning'],
  [{ schedule_type: 'manual', is_enabled: true }, 'manualTrigger'],
  [{ schedule_type: 'manual' }, 'paused'],
  [{ schedule_type: 'cron' }, 'paused'],
  [{ schedule_type: 'cron', is_enabled: true, next_run_at: '2099-01-01' }, 'startSuffix 2099-01-01'],
  [{ schedule_type: 'cron', is_enabled: true, next_run_at: '2020-01-01' }, 'dueNow'],
  [{ schedule_type: 'once', is_enabled: true, run_at: '2020-01-01T00:00:00Z' }, 'waitingSchedule'],
])('%j reads %s', (task, text) => {
  // The formatter returns the time as it is, so the expected text can contain it unchanged.
  expect(getRelativeStartText({ id: 1, name: 'a', ...task }, t, (time) => time)).toBe(text);
});
