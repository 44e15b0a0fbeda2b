/*
 * Drives the task dialog in a browser page, with a fake server that answers its requests. In the
 * tests that edit a task, one `stored` object is the server's record: the dialog gets a copy, PUT
 * merges the body into the object, and a test changes it directly to play the colleague. The tests
 * that create a task begin with no record and look at what is posted, or at where the focus goes.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { AutomationTaskRecord } from '../../services/agent/automation';
import { fakeServer, show } from '../../shell/ui/testUi';
import { TaskDialog } from './TaskDialog';

test('a task whose schedule a colleague has changed meanwhile keeps it, and who changes the same is asked', async () => {
  const stored: AutomationTaskRecord = {
    ...{ id: 7, name: '周报', prompt: '写周报', agent: 'a-1', llm_model: 'm-1', task_mode: 'auto' },
    ...{ schedule_type: 'cron', cron_expr: '0 9 * * 1', execution_target: 'server' },
  };
  fakeServer({
    'GET /api/agents/automation/tasks/': () => [stored],
    'PUT /api/agents/automation/7/': ({ body }) => Object.assign(stored, body),
  });
  const onClose = vi.fn();
  // The clone keeps the two sides apart. If the dialog held `stored` itself, the colleague's
  // change below would also change what the dialog knows, and there would be no difference to
  // find.
  show(<TaskDialog open task={structuredClone(stored)} onSaved={() => {}} onClose={onClose} />);
  const save = page.getByRole('button', { name: /保\s?存$/ });
  const name = page.getByRole('textbox', { name: '名称' });
  await name.fill('每周周报');
  // The schedule changes after the dialog was opened, while the user has changed the name. These
  // are different parts, so both must survive without a question.
  Object.assign(stored, { schedule_type: 'interval', interval_minutes: 30 });
  await save.click();
  await expect.poll(() => onClose.mock.calls.length).toBe(1);
  await expect.element(name).toBeEnabled(); // nothing can be typed while it saves
  expect(stored).toMatchObject({ name: '每周周报', schedule_type: 'interval', interval_minutes: 30 });

  // The dialog stays open, and goes on with the colleague's schedule.
  await name.fill('新周报');
  await save.click();
  await expect.poll(() => onClose.mock.calls.length).toBe(2);
  await expect.element(name).toBeEnabled();
  // The second save must start from the joined record. Going by the schedule with which the dialog
  // was opened, it could bring 'cron' back.
  expect(stored).toMatchObject({ name: '新周报', schedule_type: 'interval' });

  await name.fill('部门周报');
  // Now both sides have changed the same part since the last save: the dialog says 部门周报, the
  // server 销售周报. That can't be joined, so the user is asked.
  stored.name = '销售周报';
  await save.click();
  await expect.element(page.getByText('修改过：名称')).toBeVisible();
  // The dialog may have a cancel button of its own, so `last()` takes the one that comes latest in
  // the page. Refusing leaves the colleague's name on the server.
  await page
    .getByRole('button', { name: /取\s?消/ })
    .last()
    .click();
  expect(stored.name).toBe('销售周报');
});

test('a task that works by a plan can do without it again', async () => {
  const stored: AutomationTaskRecord = {
    ...{ id: 7, name: '周报', prompt: '写周报', agent: 'a-1', schedule_type: 'manual', execution_target: 'server' },
    ...{ task_mode: 'planned', active_task_skill_version: 'plan-1' },
  };
  fakeServer({
    'GET /api/agents/automation/tasks/': () => [stored],
    'PUT /api/agents/automation/7/': ({ body }) => Object.assign(stored, body),
  });
  show(<TaskDialog open task={structuredClone(stored)} onSaved={() => {}} onClose={() => {}} />);
  await page.getByText('自由执行').click();
  await page.getByRole('button', { name: /^保\s?存$/ }).click();
  // The click returns before the request is answered, hence the poll.
  await expect.poll(() => stored.task_mode).toBe('auto');
});

test('a new task is done by the usual assistant when nobody else is chosen', async () => {
  const created: unknown[] = [];
  // The assistant that is expected, 'a-2', stands second in the list, so taking the first entry
  // would fail here. In the model tree 'P' can't be selected, which leaves its child 'm-1'.
  fakeServer({
    'GET /api/agents/agent-configs/selectable/': () => [
      { id: 'a-1', name: '翻译', agent_mode: 'direct' },
      { id: 'a-2', name: '通用助手', agent_mode: 'agentic', is_system: true },
    ],
    'GET /api/agents/llm-models/tree/': () => [
      { title: 'P', selectable: false, children: [{ value: 'm-1', title: 'M' }] },
    ],
    'POST /api/agents/automation/tasks/': ({ body }) => {
      created.push(body);
      return { id: 7, ...(body as object) };
    },
  });
  show(<TaskDialog open onSaved={() => {}} onClose={() => {}} />);
  // Waits until the assistant is on screen, so that the save comes after the lists have been read.
  await expect.element(page.getByText('通用助手')).toBeVisible();
  await page.getByRole('textbox', { name: '名称' }).fill('周报');
  await page.getByRole('textbox', { name: '要做的事' }).fill('写周报');
  await page.getByRole('button', { name: /^保\s?存$/ }).click();
  await expect.poll(() => created).toEqual([expect.objectContaining({ agent: 'a-2', llm_model: 'm-1' })]);
});

// Name and prompt are both empty here; the focus must land in the name, the earlier of the two.
test('whoever saves with gaps stands in the first of them', async () => {
  fakeServer({ 'GET /api/agents/automation/tasks/': () => [] });
  show(<TaskDialog open onSaved={() => {}} onClose={() => {}} />);
  await page.getByRole('button', { name: /^保\s?存$/ }).click();
  await expect.element(page.getByRole('textbox', { name: '名称' })).toHaveFocus();
});
