/*
 * Drives the whole permission page in a browser against a small server in memory and compares what
 * the page shows with what that server holds. A test first builds the server, then refreshes the
 * permission summary, which decides whether the page may edit, and only then renders. Clicks end
 * up as batch writes, which the server merges into its grants under a revision number. By changing
 * the server's state or grants directly, tests play refusals, failed or late readings and other
 * administrators.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { untilIdle } from '../../../e2e/kit/quiet';
import type { GrantRecord } from '../../contracts/grants';
import { refreshPermissionSummary } from '../../shell/core/permissionSummary';
import { runSessionSteps } from '../../shell/core/session';
import { fakeServer, show } from '../../shell/ui/testUi';
import PermissionManagement from './index';

interface Change {
  targetType: string;
  instanceId: number;
  permissions: GrantRecord;
}

/**
 * Names are padded to two digits because a row is looked up by part of its name: 表1 would also
 * match 表10.
 */
const SHEETS = Array.from({ length: 10 }, (_, place) => ({
  id: place + 1,
  name: `表${(place + 1).toString().padStart(2, '0')}`,
}));
const COLUMNS = [
  { o_name: 'region', name: '大区', data_type: 3 },
  { o_name: 'amount', name: '金额', data_type: 2 },
];

/** One department, one user and ten sheets in a folder, with grants that are kept. */
function permissionServer(features = ['m_permission', 'f_permission_edit']) {
  const grants = new Map<string, { principal: string; grant: object; permissions: GrantRecord }>();
  const state = {
    revision: 1,
    usual: undefined as object | undefined,
    reading: Promise.resolve(),
    // Awaited before a batch is checked or stored, so a promise returned here holds the save open.
    onSave: (): unknown => undefined,
    // One refused change rejects its whole batch, as the check runs before any change is stored.
    refuse: (_change: Change) => false,
    sheetFails: false,
    readingFails: false,
  };
  const list = (principal: string) =>
    [...grants.values()]
      .filter((one) => one.principal === principal)
      .map(({ grant, permissions }) => ({ ...grant, permissions }));
  // Merges a change code by code: codes not named stay, null removes one, and a record left
  // without codes disappears. A row or column rule is replaced as a whole. The revision is not
  // raised here; the batch handler does that once per request, and a test that plays another
  // administrator raises it itself.
  const put = ({ type, id }: { type: string; id: number }, { targetType, instanceId, permissions }: Change) => {
    const principal = `${type}:${id}`;
    const key = `${principal}/${targetType}:${instanceId}`;
    const entries = Object.entries({ ...grants.get(key)?.permissions, ...permissions }).filter(
      ([, value]) => value !== null,
    );
    const target = { target_type: targetType, instance_id: instanceId };
    grants.delete(key);
    if (entries.length === 0) return;
    const grant = { id: key, principal_type: type, principal_id: id, ...target };
    grants.set(key, { principal, grant, permissions: Object.fromEntries(entries) });
  };
  const calls = fakeServer({
    'GET /api/yqt/permissions/summary/': () => ({ operationCodes: features }),
    'GET /api/yqt/permissions/catalog/': () => ({ categories: [] }),
    'GET /api/yqt/department/full_tree/': () => [{ id: 1, name: '销售部' }],
    'GET /api/yqt/role/': () => ({ results: [{ id: 1, name: '主管' }] }),
    'GET /api/yqt/user/simple_list/': () => [
      { id: 5, name: '王芳', username: 'wangfang' },
      { id: 6, name: '李雷' },
    ],
    'GET /api/yqt/user/extension_context/': () => ({ fields: [] }),
    'GET /api/yqt/masking_rule/': () => [{ id: 1, name: '手机号' }],
    'GET /api/yqt/datasheet/1/': () => {
      if (state.sheetFails) throw new Error('later');
      return { id: 1, columns: COLUMNS };
    },
    'GET /api/yqt/portal/homepage/': () => [],
    'GET /api/yqt/portal/folder/tree/': () => ({
      id: 1,
      name: 'x',
      items: [{ id: 9, name: '月报', type: 3, pc_show: true }],
    }),
    'GET /api/yqt/data_asset/my_tree/': () => ({
      id: 1,
      name: 'root',
      subs: [{ id: 1, name: '销售', datasheets: SHEETS }],
    }),
    'GET /api/yqt/permissions/explicit/': ({ query }) => ({
      revision: state.revision,
      permissions: list(`${query.principal_type}:${query.principal_id}`),
      usual: state.usual,
    }),
    'GET /api/yqt/permissions/effective/': async ({ query }) => {
      // Taken from the grants before the wait below, so a reading that is held returns the state
      // at its start, even when writes are stored meanwhile.
      const answer = [9].map((id) => {
        const own = grants.get(`user:${query.user_id}/resource:${id}`)?.permissions ?? {};
        const codes = ['read', 'export', 'print', 'add', 'edit'];
        const capabilities = codes.map((code) => [code, { allowed: own[code] === 'allow', source: null }]);
        return { resource: { id }, capabilities: Object.fromEntries(capabilities) };
      });
      await state.reading;
      if (state.readingFails) return Response.json({}, { status: 500 });
      return answer;
    },
    'PUT /api/yqt/permissions/explicit/batch/': async ({ body }) => {
      const { expectedRevision, principal, changes } = body as never as {
        expectedRevision: number;
        principal: { type: string; id: number };
        changes: Change[];
      };
      await state.onSave();
      if (changes.some(state.refuse)) throw new Error('no');
      // After one accepted batch the revision is 2, so a second one that still names 1 gets a
      // conflict and stores nothing.
      if (expectedRevision !== state.revision) {
        return Response.json({ code: 'revision_conflict' }, { status: 409 });
      }
      for (const change of changes) put(principal, change);
      state.revision += 1;
      return { revision: state.revision, permissions: list(`${principal.type}:${principal.id}`) };
    },
  });
  return { state, put, list, sent: () => calls.filter(({ method }) => method === 'PUT'), calls };
}

// The steps for a change of organisation drop what was kept for the previous one, such as the
// catalogue, so a test does not start with answers from the server before it.
beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await runSessionSteps('organisation');
});
/**
 * The padlock's accessible name starts with 使用 and goes on with its state, so the pattern finds it
 * in whatever state it is.
 */
const cell = (row: string) => page.getByRole('row', { name: row }).getByRole('button', { name: /^使用/ });
const spinners = () => document.querySelectorAll('[aria-busy="true"]').length;

// The revision rises with each accepted batch. If all ten clicks named revision 1, one would be
// stored, two refused and seven would end in conflict, so eight allowed rows after ten requests
// show that the saves took the current revision in turn.
test('after ten quick clicks, two of them refused, the table shows what the server holds', async () => {
  const server = permissionServer();
  server.state.refuse = ({ instanceId }) => instanceId === 3 || instanceId === 7;
  let answer = () => {};
  const answered = new Promise<void>((resolve) => (answer = resolve));
  server.state.onSave = () => answered;
  await refreshPermissionSummary();
  show(<PermissionManagement />);
  await page.getByText('销售部').click();
  await expect.element(cell('表10')).toBeVisible();
  // Clicks on the elements themselves follow each other at once; awaited locator clicks would
  // leave time between them.
  for (const { name } of SHEETS) (cell(name).element() as HTMLElement).click();
  (cell('表01').element() as HTMLElement).click(); // is being changed
  await expect.poll(spinners).toBe(10);
  answer();
  await expect.poll(spinners).toBe(0);
  expect(server.sent()).toHaveLength(10);
  for (const { id, name } of SHEETS) {
    const state = id === 3 || id === 7 ? '未设置' : '已允许';
    await expect.element(cell(name)).toHaveAccessibleName(`使用：${state}`);
  }
  await expect.element(page.getByText('权限没有保存：Error: no')).toBeVisible();
});

// Denied and not set are different states: a deny is stored as a grant, while taking back sends
// null and the record vanishes.
test('a right that was given to a department by mistake can be taken back without denying it', async () => {
  const server = permissionServer();
  await refreshPermissionSummary();
  show(<PermissionManagement />);
  await page.getByText('销售部').click();
  await cell('表02').click();
  await expect.element(cell('表02')).toHaveAccessibleName('使用：已允许');
  await page.getByRole('row', { name: '表02' }).getByRole('button', { name: '恢复继承' }).click();
  await page.getByRole('dialog').getByRole('button', { name: '恢复继承' }).click();
  await expect.element(cell('表02')).toHaveAccessibleName('使用：未设置');
  expect(server.list('department:1')).toEqual([]);
});

// No user is clicked: 王芳 is selected as the tab opens. The search text does not match her, so a
// plain filter would drop the very user whose rights are shown.
test('whose rights are shown stays in view while another user is looked for', async () => {
  permissionServer();
  await refreshPermissionSummary();
  show(<PermissionManagement />);
  await page.getByRole('tab', { name: '最终权限' }).click();
  const chosen = page.getByRole('treeitem', { name: '王芳 (wangfang)', selected: true });
  await expect.element(chosen).toBeVisible();
  await page.getByPlaceholder('搜索用户').fill('李雷');
  await expect.element(page.getByRole('treeitem')).toHaveLength(2);
  await expect.element(chosen).toBeVisible();
  await expect.element(page.getByRole('heading', { name: '王芳 (wangfang)' })).toBeVisible();
});

test('a padlock is open where the usual rule allows, and a click on it denies', async () => {
  const server = permissionServer();
  // An entry for one target replaces the one for '*': 表02 has an empty list and so no default,
  // while 表01 falls back to use.
  server.state.usual = { '*': ['use'], 'resource:2': [] };
  await refreshPermissionSummary();
  show(<PermissionManagement />);
  await page.getByText('销售部').click();
  await expect.element(cell('表02')).toHaveAccessibleName('使用：未设置');
  await expect.element(page.getByText('默认规则：允许使用')).toBeVisible();
  await expect.element(cell('表01')).toHaveAccessibleName('使用：未设置，默认允许');
  // Nothing is stored for 表01, yet the click toggles what the default rule gives, so it turns to
  // denied.
  await cell('表01').click();
  await expect.element(cell('表01')).toHaveAccessibleName('使用：未允许');
});

test('with the keyboard alone a department is chosen, a folder opened and a right given', async () => {
  const server = permissionServer();
  await refreshPermissionSummary();
  show(<PermissionManagement />);
  await expect.element(page.getByText('销售部')).toBeVisible();
  await page.getByPlaceholder('搜索部门').click();
  await userEvent.tab();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  // The row's name starts with the label of its folder switch, which differs between open and
  // closed, so the pattern accepts both.
  const padlock = page.getByRole('row', { name: /^(收起|展开) ?销售/ }).getByRole('button', { name: /^使用/ });
  await expect.element(padlock).toBeVisible();
  // The arrows are pressed while the padlock has focus. Closing and opening the folder must not
  // move it, since the Enter that follows has to give the right to the folder.
  (padlock.element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowLeft}');
  await expect.element(page.getByText('表01', { exact: true })).not.toBeInTheDocument();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(page.getByText('表01', { exact: true })).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect
    .poll(() => server.list('department:1'))
    .toMatchObject([{ target_type: 'folder', permissions: { use: 'allow' } }]);
});

test('two codes clicked at once are both allowed, and what others have changed meanwhile is not undone', async () => {
  const server = permissionServer();
  await refreshPermissionSummary();
  show(<PermissionManagement />);
  await page.getByRole('tab', { name: '最终权限' }).click();
  await page.getByText('内容', { exact: true }).click();
  const code = (name: string) => page.getByRole('row', { name: '月报' }).getByRole('button', { name });
  await expect.element(code('导出')).toBeVisible();
  (code('导出').element() as HTMLElement).click();
  (code('打印').element() as HTMLElement).click();
  await expect.element(code('打印')).toHaveAccessibleName('打印：已允许');
  // Nobody clicked 查看, yet read is stored as deny: a save here copies the verdicts shown, not just
  // the clicked code. Each save must therefore build on the one before, or the second click would
  // write export back to deny.
  expect(server.list('user:5')).toMatchObject([{ permissions: { export: 'allow', print: 'allow', read: 'deny' } }]);

  // A reading that began before a click and ends after it knows nothing of it.
  let release = () => {};
  server.state.reading = new Promise((resolve) => {
    release = resolve;
  });
  const readings = () => server.calls.filter(({ path }) => path.endsWith('/effective/')).length;
  const before = readings();
  await code('编辑').click();
  // Waits until the held reading has begun, so its answer is fixed before the next three clicks.
  await expect.poll(readings).toBe(before + 1);
  const sent = server.sent().length;
  server.state.onSave = () => {
    // The held reading is let go during the second of the three saves and given time to arrive. It
    // still has export and print as allowed, so if the page took it over, the third save would
    // copy them back and undo the first two clicks.
    if (server.sent().length !== sent + 2) return;
    release();
    return untilIdle();
  };
  for (const name of ['导出', '打印', '新增']) (code(name).element() as HTMLElement).click();
  await expect.element(code('新增')).toHaveAccessibleName('新增：已允许');
  expect(server.list('user:5')).toMatchObject([
    { permissions: { export: 'deny', print: 'deny', add: 'allow', edit: 'allow' } },
  ]);

  // Another administrator allows read while the page still shows it as denied. A save that copied
  // this view would turn the allow back into a deny.
  server.put({ type: 'user', id: 5 }, { targetType: 'resource', instanceId: 9, permissions: { read: 'allow' } });
  server.state.revision += 1;
  (code('打印').element() as HTMLElement).click();
  (code('导出').element() as HTMLElement).click(); // made on the same old view
  await expect.element(page.getByText('权限已被其他人修改', { exact: false })).toBeVisible();
  await expect.element(code('查看')).toHaveAccessibleName('查看：已允许');
  // Neither click is stored. The first meets the conflict, and the second may not go out under the
  // new revision, as it rests on the same old view; both codes stay denied until a click after the
  // reload.
  expect(server.list('user:5')).toMatchObject([{ permissions: { export: 'deny', print: 'deny', read: 'allow' } }]);
  await code('打印').click();
  await expect.element(code('打印')).toHaveAccessibleName('打印：已允许');
});

// The grant is saved, but the verdicts read afterwards are not. If the next click copied the view
// from before, export would be sent as deny along with print.
test('a right that was given is not taken back by the next click when its reading has failed', async () => {
  const server = permissionServer();
  await refreshPermissionSummary();
  show(<PermissionManagement />);
  await page.getByRole('tab', { name: '最终权限' }).click();
  await page.getByText('内容', { exact: true }).click();
  const code = (name: string) => page.getByRole('row', { name: '月报' }).getByRole('button', { name });
  await expect.element(code('导出')).toBeVisible();
  server.state.readingFails = true;
  await code('导出').click();
  const retry = page.getByRole('button', { name: /重\s?试/ });
  await expect.element(retry).toBeVisible();
  server.state.readingFails = false;
  await retry.click();
  await code('打印').click();
  await expect.element(code('打印')).toHaveAccessibleName('打印：已允许');
  expect(server.list('user:5')).toMatchObject([{ permissions: { export: 'allow', print: 'allow' } }]);
});

test('a sheet whose fields could not be read keeps its column rule, and conditions survive a look at the columns', async () => {
  const server = permissionServer();
  const rule = [{ o_name: 'region', masking_rule: 1 }];
  const target = { targetType: 'resource', instanceId: 1 };
  server.put({ type: 'department', id: 1 }, { ...target, permissions: { use: 'allow', col_permissions: rule } });
  // While the sheet cannot be read, the dialog does not know its columns, and confirming must
  // leave the stored rule as it was, mask included.
  server.state.sheetFails = true;
  await refreshPermissionSummary();
  show(<PermissionManagement />);
  await page.getByText('销售部').click();
  const open = () => page.getByRole('row', { name: '表01' }).first().getByRole('button', { name: /点击/ }).click();
  await open();
  await page.getByRole('tab', { name: '列权限' }).click();
  await expect.element(page.getByText('字段读取失败', { exact: false })).toBeVisible();
  await page.getByRole('button', { name: /确\s?定/ }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  const saved = () => server.list('department:1').map(({ permissions }) => permissions);
  expect(saved()).toEqual([{ use: 'allow', col_permissions: rule }]);

  server.state.sheetFails = false;
  await open();
  await page.getByRole('button', { name: '添加组合条件' }).click();
  await page.getByRole('tab', { name: '列权限' }).click();
  await page.getByRole('button', { name: /确\s?定/ }).click(); // half a condition
  // The dialog stays open and goes back to the row conditions, because the new one has no value
  // yet.
  await expect.element(page.getByRole('combobox', { name: '比较值' })).toBeVisible();
  await page.getByRole('combobox', { name: '比较值' }).click();
  await userEvent.keyboard('华东');
  await userEvent.tab();
  await page.getByRole('tab', { name: '列权限' }).click();
  // 金额 was not in the stored rule and so was hidden; the tick adds it without a mask, while region
  // keeps mask 1.
  await page.getByRole('row', { name: '金额' }).getByRole('checkbox').click();
  await page.getByRole('button', { name: /确\s?定/ }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(saved()).toMatchObject([
    {
      use: 'allow',
      row_permissions: { params: [{ column: 'region', value: ['华东'] }] },
      col_permissions: [...rule, { o_name: 'amount', masking_rule: null }],
    },
  ]);
});

// Row and column rules are two parts of one grant. Confirming writes the part changed in the
// dialog, and the question comes only when someone else has changed that same part since it was
// opened.
test('of two who limit one sheet each keeps his part, and is asked before he replaces that of the other', async () => {
  const server = permissionServer();
  const isRegion = (value: string) => ({
    row_permissions: {
      logic: 1 as const,
      params: [{ column: 'region', data_type: 3 as const, type: 1, value: [value] }],
    },
  });
  const setLimit = (value: string) => {
    server.put({ type: 'department', id: 1 }, { targetType: 'resource', instanceId: 1, permissions: isRegion(value) });
    server.state.revision += 1;
  };
  setLimit('华东');
  await refreshPermissionSummary();
  show(<PermissionManagement />);
  await page.getByText('销售部').click();
  const open = () => page.getByRole('row', { name: '表01' }).first().getByRole('button', { name: /点击/ }).click();
  const dialog = page.getByRole('dialog', { name: /行列权限/ });
  const confirm = () => dialog.getByRole('button', { name: /确\s?定/ }).click();
  await open();
  await dialog.getByRole('tab', { name: '列权限' }).click();
  // Without a column rule both columns show, so clearing 金额 leaves a rule that lists region alone.
  await dialog.getByRole('row', { name: '金额' }).getByRole('checkbox').click();
  // The other administrator changes the row part, the dialog the column part, so both are kept and
  // nothing is asked.
  setLimit('华南');
  await confirm();
  await expect.element(dialog).not.toBeInTheDocument();
  const columns = { col_permissions: [{ o_name: 'region', masking_rule: null }] };
  expect(server.list('department:1')).toMatchObject([{ permissions: { ...isRegion('华南'), ...columns } }]);

  await open();
  await expect.element(dialog.getByText('华南')).toBeVisible();
  await dialog.getByRole('button', { name: '清空所有条件' }).click();
  // Now both have changed the row conditions: cleared here, 华北 there.
  setLimit('华北');
  await confirm();
  await expect.element(page.getByText(/修改过：行权限/)).toBeVisible();
  // The question opens later than the dialog, so its cancel button is the last one.
  await page
    .getByRole('button', { name: /取\s?消/ })
    .last()
    .click();
  expect(server.list('department:1')).toMatchObject([{ permissions: isRegion('华北') }]);
  // Cancelling kept the dialog and its edits, so the same question comes again and can be answered
  // the other way.
  await confirm();
  await page.getByRole('button', { name: '覆盖并保存' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(server.list('department:1')).toMatchObject([{ permissions: columns }]);
  expect(server.list('department:1')[0]?.permissions.row_permissions ?? null).toBeNull();
});

test('who may not change permissions sees them and finds nothing that reacts', async () => {
  permissionServer(['m_permission']);
  await refreshPermissionSummary();
  show(<PermissionManagement />);
  await page.getByText('销售部').click();
  // The padlock must be seen before the next check, since a page that is still empty has no
  // buttons either.
  await expect
    .element(page.getByRole('row', { name: '表01' }).first().getByRole('img', { name: '使用：未设置' }))
    .toBeVisible();
  expect(page.getByRole('button', { name: /使用|设置/ }).elements()).toEqual([]);
  await page.getByRole('button', { name: '切换' }).click();
  await expect.element(page.getByRole('heading', { name: '门户目录' })).toBeVisible();
  await page.getByRole('tab', { name: '最终权限' }).click();
  await expect.element(page.getByText('按资源')).toBeVisible();
  expect(page.getByRole('button', { name: '全部恢复继承' }).elements()).toEqual([]);
});
