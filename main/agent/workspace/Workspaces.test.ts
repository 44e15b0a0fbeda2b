import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type AutomationTask, OWN_LOCAL_SPACE } from '../../../bridge/records';
import { makeTestFolder, storesIn, testFiles } from '../testHost';
import { Workspaces } from './Workspaces';

let folder: string;
/**
 * Read through closures by the options below, as are `token` and `task`: a new value takes effect
 * at the next call, without a new `Workspaces`.
 */
let server: { id: string; url: string } | null;
let token: string;
let task: AutomationTask | undefined;
let workspaces: Workspaces;

const at = (...names: string[]) => path.join(folder, ...names);

beforeEach(() => {
  folder = makeTestFolder('workspaces');
  // `gone` and `own` are registered as spaces further down but not made here, and `outside` exists
  // but lies in no space.
  for (const name of ['space/inner/project', 'outside', 'user-data']) mkdirSync(at(name), { recursive: true });
  server = { id: 'server-a', url: 'http://a' };
  token = 'first-token';
  task = undefined;
  workspaces = new Workspaces({
    store: storesIn(at('user-data'))('bindings'),
    userDataDir: at('user-data'),
    servers: { getActive: () => server },
    secrets: { getToken: () => token, getDeviceId: () => 'device' },
    settings: {
      // `outer` contains `nested`, so a path such as `space/inner/project` belongs to two spaces
      // at once.
      ensureLocalSpaces: () => [
        { id: 'gone', name: 'gone', path: at('gone') },
        { id: 'outer', name: 'outer', path: at('space') },
        { id: 'nested', name: 'nested', path: at('space/inner') },
        { id: OWN_LOCAL_SPACE, name: '本地空间', path: at('own') },
      ],
    },
    tasks: { getTask: (id) => (id === '12' ? task : undefined) },
    files: testFiles(),
  });
});
afterEach(() => rmSync(folder, { recursive: true }));

test('the first tool of a new conversation works in the folder that its page binds a moment later', async () => {
  workspaces.beginConversation();
  // Not awaited: without a binding, the call stops at the promise that `beginConversation` made
  // and goes on when `bindConversation` settles it. Awaiting it here would hold the test until the
  // time limit and then give the default folder.
  const first = workspaces.getToolContext('c1');
  await workspaces.bindConversation('c1', at('space/inner/project'), 'user-1');
  // The tool call names no user. It finds the binding of `user-1` because binding also recorded
  // that user as the owner of `c1`.
  expect((await first).cwd).toBe(at('space/inner/project'));
  // Nobody else has to wait for a page.
  expect((await workspaces.getToolContext('c2')).cwd).toContain(at('user-data'));
});

test('what the page binds with a user id, the worker finds without one; other users and servers do not', async () => {
  const project = at('space/inner/project');
  await workspaces.prepareConversationWorkspace('c1', project, 'user-1');
  expect(await workspaces.prepareConversationWorkspace('c1')).toEqual({
    read_roots: [project],
    write_root: project,
    cwd: project,
    conversation_id: 'c1',
    mode: 'conversation',
  });
  // The server id and the user are both part of the binding key, so another value of either finds
  // no record and the mode is null.
  expect(await workspaces.getConversationWorkspaceBinding('c1')).toEqual({
    mode: 'selected',
    path: project,
    available: true,
  });
  expect((await workspaces.getConversationWorkspaceBinding('c1', 'user-2')).mode).toBeNull();
  server = { id: 'server-b', url: 'http://b' };
  expect((await workspaces.getConversationWorkspaceBinding('c1')).mode).toBeNull();
});

test('the folder that the user chooses outlasts calls that prepare the default one meanwhile', async () => {
  const project = at('space/inner/project');
  // The choice stands between default calls that run at the same time. A default looks again for a
  // stored binding after its folder is made and gives way to it, while a selection overwrites what
  // is there, so the order in which they finish does not matter.
  const choices = [undefined, undefined, project, undefined, undefined];
  await Promise.all(choices.map((choice) => workspaces.prepareConversationWorkspace('c1', choice, 'user-1')));
  expect((await workspaces.prepareConversationWorkspace('c1')).cwd).toBe(project);
});

test('without any user id a binding belongs to the login', async () => {
  await workspaces.prepareConversationWorkspace('c1');
  expect((await workspaces.getConversationWorkspaceBinding('c1')).mode).toBe('managed');
  // With no user given and no owner recorded, the key holds a digest of the token instead, so a
  // new token leads to another key.
  token = 'second-token';
  expect((await workspaces.getConversationWorkspaceBinding('c1')).mode).toBeNull();
});

test('only folders of the registered local spaces can be selected', async () => {
  // The link itself lies inside a space but its target does not: the real path decides.
  symlinkSync(at('outside'), at('space/way-out'));
  writeFileSync(at('space/file.txt'), '');
  const select = (selected: string) => workspaces.validateSelectedWorkspace(selected);
  // Both `outer` and `nested` hold this folder, and the one listed first is expected. The missing
  // folder of `gone`, listed before both, must not stop the search.
  expect(await select(at('space/inner/project'))).toEqual({ path: at('space/inner/project'), local_space_id: 'outer' });
  await expect(select('  ')).rejects.toThrow('工作区路径不能为空');
  for (const refused of ['outside', 'space/../outside', 'space/way-out']) {
    await expect(select(at(refused))).rejects.toThrow('工作区必须位于已登记的本地空间内');
  }
  await expect(select(at('space/file.txt'))).rejects.toThrow('工作区路径必须是目录');
  await expect(select(at('space/absent'))).rejects.toThrow('ENOENT');
});

test('the client’s own space comes back when somebody has deleted it', async () => {
  // `own` does not exist yet. Validation makes it because the selected path equals the registered
  // path of that space; other missing folders are not made.
  expect((await workspaces.prepareConversationWorkspace('c1', at('own'))).cwd).toBe(at('own'));
  expect(existsSync(at('own'))).toBe(true);
});

test('a selected folder that was deleted fails and is not made again', async () => {
  const project = at('space/inner/project');
  await workspaces.prepareConversationWorkspace('c1', project);
  rmSync(project, { recursive: true });
  await expect(workspaces.prepareConversationWorkspace('c1')).rejects.toThrow(`会话工作区不存在或不可访问: ${project}`);
  // The binding survives the failure, so a page can still show which folder is missing.
  expect(await workspaces.getConversationWorkspaceBinding('c1')).toMatchObject({ mode: 'selected', available: false });
  expect(existsSync(project)).toBe(false);
});

test('the folder of an earlier client moves into the managed one, once', async () => {
  mkdirSync(at('user-data/agent-scripts/c1'), { recursive: true });
  writeFileSync(at('user-data/agent-scripts/c1/notes.txt'), 'kept');
  const { cwd } = await workspaces.prepareConversationWorkspace('c1');
  expect(readFileSync(path.join(cwd, 'notes.txt'), 'utf8')).toBe('kept');
  expect(existsSync(at('user-data/agent-scripts/c1'))).toBe(false);
});

/** The store may still be taking its file to the disk, beside the old one. */
const OWN = /^(agent-workspaces|bindings\.json(\.old)?)$/;

test.each(['../x', '..', 'a/b', 'a\\b', '/tmp/x', '.', 'C:x'])('the id %j makes no folder elsewhere', async (id) => {
  // For the id `../x` the place of an earlier client's folder, `agent-scripts/../x`, comes out as
  // this folder. It must stay where it is instead of being moved as if it were the conversation's.
  mkdirSync(at('user-data/x'), { recursive: true });
  const elsewhere = () =>
    [folder, at('user-data'), at('user-data/x')]
      .flatMap((place) => readdirSync(place))
      .filter((name) => !OWN.test(name));
  const before = elsewhere();
  const chat = await workspaces.prepareConversationWorkspace(id);
  const root = await workspaces.getAutomationTaskRoot(id);
  const run = await workspaces.createAutomationRunContext('12', 'c', root, id);
  const managed = at('user-data/agent-workspaces/server-a');
  // None of these ids is a plain name, so each becomes a digest: one path segment directly below
  // its parent.
  expect(path.dirname(chat.write_root)).toBe(path.join(managed, 'conversations'));
  expect(path.dirname(root)).toBe(path.join(managed, 'automation_tasks'));
  expect(path.dirname(run.write_root)).toBe(path.join(root, 'task_runs'));
  expect(elsewhere()).toEqual(before);
});

test('a task keeps its folder without a selection and returns to its managed one with an empty selection', async () => {
  const project = at('space/inner/project');
  expect(await workspaces.getAutomationTaskRoot('12', project)).toBe(project);
  expect(await workspaces.getAutomationTaskRoot('12')).toBe(project);
  const managed = await workspaces.getAutomationTaskRoot('12', '');
  expect(managed).toBe(at('user-data/agent-workspaces/server-a/automation_tasks/12'));
  // The number 12 finds what was bound under the string, since ids are turned into strings before
  // the key is built.
  expect(await workspaces.getAutomationTaskBindingStatus(12)).toEqual({
    mode: 'managed',
    path: managed,
    available: true,
  });
  rmSync(managed, { recursive: true });
  // Without a selection a missing root is an error, even a managed one; the empty selection on the
  // next line makes the folder again.
  await expect(workspaces.getAutomationTaskRoot('12')).rejects.toThrow(`自动化任务根目录不存在或不可访问: ${managed}`);
  expect(await workspaces.getAutomationTaskRoot('12', '')).toBe(managed);
});

test('every run of a task writes into a folder of its own', async () => {
  const root = await workspaces.getAutomationTaskRoot('12');
  const started = new Date('2024-05-06T07:08:09.123Z');
  expect(await workspaces.createAutomationRunContext('12', 'c1', root, 'r1', started)).toEqual({
    read_roots: [root],
    write_root: path.join(root, 'task_runs', '20240506070809_r1'),
    cwd: root,
    conversation_id: 'c1',
    automation_task_id: '12',
    run_id: 'r1',
    mode: 'automation',
  });
});

test('a link in the place of the folder of all runs leads no run out of the task', async () => {
  const root = await workspaces.getAutomationTaskRoot('12');
  symlinkSync(at('outside'), path.join(root, 'task_runs'));
  await expect(workspaces.createAutomationRunContext('12', 'c1', root, 'r1')).rejects.toThrow('outside');
  // Still empty, because the path is checked before the run's folder is made.
  expect(readdirSync(at('outside'))).toEqual([]);
});

test('a conversation takes over folder and access mode of its task', async () => {
  expect(await workspaces.inheritAutomationConversationSettings('c1', '12')).toEqual({
    ok: false,
    error: '未找到自动化任务本地快照: 12',
  });
  task = { id: 12, execution_target: 'client', name: 't', schedule_type: 'manual', access_mode: 'full' };
  // Binds the task first. Without a usable task folder only the access mode would pass to the
  // conversation.
  const root = await workspaces.getAutomationTaskRoot('12');
  expect(await workspaces.inheritAutomationConversationSettings('c1', 12, 'user-1')).toEqual({
    ok: true,
    access_mode: 'full',
    workspace: { mode: 'managed', path: root, available: true },
  });
  // The conversation's binding is `managed` yet points to the task's folder: the stored path goes
  // before the conversation's own managed one.
  expect((await workspaces.prepareConversationWorkspace('c1')).cwd).toBe(root);
  expect(workspaces.getConversationAccessMode('c1')).toBe('full');
});
