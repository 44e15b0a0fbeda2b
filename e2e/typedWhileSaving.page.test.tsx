/*
 * Runs one scenario over a table of editors: change a field, save, type again while the save is
 * under way, then let the server answer. Whatever the field took in must survive that answer and
 * still count as unsaved; a field that takes nothing in has to look locked. Each entry brings its
 * own fake answers, its element and the way to its field, and the shared test holds back the
 * writing call until the typing is done. To cover another editor, add an entry with answers for
 * the calls it makes.
 */
import mapValues from 'lodash/mapValues';
import type { ReactNode } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import Appearance from '../renderer/admin/settings/appearance';
import MyOrganization from '../renderer/admin/settings/organisation';
import { IdentityDialog } from '../renderer/agent-admin/bots/IdentityDialog';
import { SkillForm } from '../renderer/agent-admin/skills/editor/SkillForm';
import { UsageSettingsTab } from '../renderer/agent-admin/skills/usage/UsageSettingsTab';
import { TaskDialog } from '../renderer/agent-admin/tasks/TaskDialog';
import { PERMISSIONS } from '../renderer/contracts/permissions';
import ChartDesigner from '../renderer/dashboard/designer/page/ChartDesigner';
import { ApplicationEditor } from '../renderer/data/connections/editor/ApplicationEditor';
import { AccountDialog } from '../renderer/data/flows/accounts/AccountDialog';
import { PushTask } from '../renderer/data/jobs/messages/PushTask';
import DataProcessingPage from '../renderer/data/processing';
import { AddSheet } from '../renderer/data/sheets/editor/AddSheet';
import VisualDataTablePage from '../renderer/data/visual';
import { RenderTable } from '../renderer/forms/data/table/RenderTable';
import DataPortalManagement from '../renderer/portal/catalogue/manage/DataPortalManagement';
import TableDesigner from '../renderer/report/designer/page/TableDesigner';
import type { ConnectionType, ExternalConnection } from '../renderer/services/externalConnection';
import { fetchFeaturePermissions } from '../renderer/shell/core/featurePermissions';
import { refreshPermissionSummary } from '../renderer/shell/core/permissionSummary';
import { http } from '../renderer/shell/core/service';
import { FormModal } from '../renderer/shell/ui/form/FormModal';
import { fakeServer, showRoutes } from '../renderer/shell/ui/testUi';
import { untilIdle } from './kit/quiet';

interface Editor {
  /**
   * By method and path, as in 'PATCH /api/yqt/report/7/'. The method counts in the test: a call
   * that begins with GET is answered at once, most others are held back.
   */
  answers: Record<string, object>;
  element: ReactNode;
  /** Leads to the field, and changes what has to be changed before. */
  open?(): Promise<unknown>;
  /**
   * The accessible name of the field; the first match is used.
   */
  field: string;
  /**
   * A textbox if left out. A checkbox is toggled with the space bar instead of being typed into.
   */
  role?: 'textbox' | 'checkbox';
  /**
   * The name of the saving button, for editors where the usual choice of save, confirm or bind is
   * too wide.
   */
  save?: RegExp;
}

const columns = ['地区', '金额'].map((name) => ({ o_name: name, name, data_type: 3 as const, valid: true }));
/**
 * Several entries share this object, one of them under another id, which is why the fake server
 * hands out copies.
 */
const sheet = { id: 1, name: '订单', type: 13, columns, processing_source: 2 };
const skill = { id: 's-1', name: 'report', display_name: '周报生成' };
const account = { id: 4, api: 'mail@1.0', label: '通知邮箱', params: {}, meta: {} };
const connection: ExternalConnection = {
  ...{ id: 4, name: '客户', connection_type: 'crm', scope: 'org', is_active: true, revision: 2 },
  config: {},
};
const type: ConnectionType = {
  ...{ key: 'crm', name: '客户系统' },
  ...{ config_schema: {}, credential_schema: {}, runtime_options_schema: {} },
};
const message = { id: 7, type: 1, name: '日报', refresh_type: 2, content: '你好', email_from: 6, email_to: ['a@b.cn'] };
const task = { id: 7, name: '周报', prompt: '写周报', agent: 'a-1', schedule_type: 'manual' } as const;
const none = () => {};
const click = (name: string) => page.getByRole('button', { name, exact: true }).click();

const editors: Record<string, Editor> = {
  'a dialog': {
    answers: { 'POST /rule/': {} },
    element: (
      <FormModal<{ name: string }> open fields={[{ name: 'name', label: '名称' }]} onOk={() => http.post('/rule/')} />
    ),
    field: '名称',
  },
  'the settings of the login': {
    answers: { 'GET /api/yqt/login_settings/': { loginTitle: '云岭' }, 'PUT /api/yqt/login_settings/': {} },
    element: <Appearance />,
    field: '登录标题',
  },
  'the name of the organisation': {
    answers: { 'GET /api/yqt/org/info/': { name: '云岭' }, 'PATCH /api/yqt/org/update_profile/': {} },
    element: <MyOrganization />,
    open: () => click('修改名称'),
    field: '组织名称',
  },
  'a message': {
    answers: {
      'GET /api/yqt/push_task/7/': message,
      'PATCH /api/yqt/push_task/7/': {},
    },
    element: <PushTask pushType={1} editId={7} embedded />,
    field: '名称',
  },
  'a table built step by step': {
    answers: {
      'GET /api/yqt/datasheet/1/': sheet,
      'GET /api/yqt/datasheet/2/': { ...sheet, id: 2 },
      'POST /api/yqt/datasheet/visual/preview/': { columns, data: [], schemas: {} },
      'PATCH /api/yqt/datasheet/visual/1/': {},
    },
    element: <VisualDataTablePage />,
    field: '数据表名称',
  },
  'the processing of a sheet': {
    answers: {
      'GET /api/yqt/datasheet/1/': sheet,
      'GET /api/yqt/datasheet/1/processing_source/': { columns, data: [['华东', '1']], total_count: 1 },
      'POST /api/yqt/datasheet/1/processing_preview/': { columns, data: [] },
      'PATCH /api/yqt/datasheet/1/': {},
    },
    element: <DataProcessingPage />,
    field: '地区',
    role: 'checkbox',
    save: /^保\s?存$/,
  },
  'a data sheet': {
    answers: { 'GET /api/yqt/datasource/simplelist/': [], 'PATCH /api/yqt/datasheet/1/': {} },
    element: (
      <AddSheet
        isEditMode
        selectedKey={1}
        editData={{ ...sheet, type: 1 }}
        onConfirm={() => http.patch('/api/yqt/datasheet/1/')}
        setAddSheetVisible={none}
      />
    ),
    field: '名称',
  },
  'a connection': {
    answers: { 'GET /external-connections/4/': connection, 'PATCH /external-connections/4/': {} },
    element: <ApplicationEditor open scope="org" type={type} editing={connection} onSaved={none} onClose={none} />,
    field: '名称',
  },
  'an account of flows': {
    answers: {
      'GET /api/kr/auth/': { results: [account] },
      'POST /api/kr/auth/fields/': { fields: [], params: {} },
      'PATCH /api/kr/auth/4/': account,
    },
    element: (
      <AccountDialog
        open
        app={{ key: 'mail@1.0', label: '企业邮箱' }}
        account={account}
        authorise={async () => {}}
        onSaved={none}
        onClose={none}
      />
    ),
    field: '账户名称',
  },
  'an automation': {
    answers: { 'GET /api/agents/automation/tasks/': [task], 'PUT /api/agents/automation/7/': task },
    element: <TaskDialog open task={task} onSaved={none} onClose={none} />,
    field: '名称',
  },
  'the text of a skill': {
    answers: {
      'GET /api/agents/skill-configs/s-1/files/': new Response('# 周报'),
      'PUT /api/agents/skill-configs/s-1/files/': {},
    },
    element: <SkillForm open mode="edit" initial={skill} defaultSourceNs="user" onSaved={none} onClose={none} />,
    open: () => page.getByRole('tab', { name: 'SKILL.md' }).click(),
    field: 'SKILL.md',
  },
  'the prompt of a skill': {
    answers: {
      'GET /api/agents/prompt-templates/': [{ id: 'p-1', title: '周报', content: '写周报' }],
      'PATCH /api/agents/prompt-templates/p-1/': {},
    },
    element: <UsageSettingsTab skill={skill} onChangedState={none} />,
    open: () => click('周报'),
    field: '提示词',
  },
  'the people of a bot': {
    answers: { 'POST /bind/': {}, 'GET /api/yqt/user/simple_list/': [{ id: 12, name: '王芳', username: 'wangfang' }] },
    element: (
      <IdentityDialog
        bot={{ id: 1, name: '助手', channel: 'wecom' }}
        calls={{
          // Of these four calls only bind goes through http, because the save has to reach the
          // fake server to be held back there.
          read: async () => [],
          bind: () => http.post('/bind/'),
          unbind: async () => {},
          restore: async () => {},
        }}
        onClose={none}
      />
    ),
    // The account has to belong to someone before it can be bound, so a user is picked from the
    // list that the fake server gives.
    async open() {
      await page.getByRole('combobox', { name: '内部用户' }).click();
      await page.getByTitle(/王芳/).click();
    },
    field: '平台用户',
  },
  'an entry of the portal': {
    answers: {
      'GET /api/yqt/portal/homepage/': [{ id: 1, name: '集团首页' }],
      'GET /api/yqt/portal/folder/tree/': { id: 30, name: '', subs: [], items: [] },
      'GET /api/yqt/portal/1/': { id: 1, name: '集团首页', type: 1, is_homepage: true, pc_src: 5, pc_show: true },
      'PATCH /api/yqt/portal/1/': {},
      'GET /api/yqt/report/public_list/': [{ id: 5, name: '总览', type: 3 }],
      'GET /api/yqt/form/public_list/': [],
    },
    element: <DataPortalManagement />,
    open: () => page.getByRole('tree').getByText('集团首页').click(),
    field: '描述信息',
  },
  'a record of a form': {
    answers: {
      'GET /api/yqt/form/1/': {
        id: 1,
        name: '台账',
        config: { type: 'object', properties: { name: { type: 'string', title: '名称' } } },
      },
      'GET /api/yqt/form/1/field_permissions/': {},
      'GET /api/yqt/form/1/data/': { results: [], count: 0 },
      'POST /api/yqt/form/1/data/': {},
    },
    element: <RenderTable form_id={1} />,
    // Ant Design puts a space between the two Chinese characters of a button, so the name is
    // matched with or without it.
    open: () => page.getByRole('button', { name: /新\s?增/ }).click(),
    field: '名称',
  },
  'a dashboard': {
    answers: {
      'GET /api/yqt/report/7/': {
        id: 7,
        name: '看板',
        type: 3,
        setting: { version: 2, charts: [], layout: { mode: 'free', items: {} } },
      },
      'PATCH /api/yqt/report/7/': {},
    },
    element: <ChartDesigner />,
    field: '看板名称',
  },
  'a spreadsheet report': {
    answers: {
      'GET /api/yqt/report/7/': {
        id: 7,
        name: '月报',
        type: 20,
        setting: { config: { version: '2.0', sheets: [{ name: 'A', rows: [] }] }, data: { dataConfig: [] } },
      },
      'PATCH /api/yqt/report/7/': {},
    },
    element: <TableDesigner />,
    field: '报表名称',
    save: /^保\s?存$/,
  },
};

/**
 * Puts all that a key can change into one string. An input has a value, an editable element only
 * its text, and a checkbox keeps its value while checked changes: 'on false' becomes 'on true'.
 */
const contentOf = (field: HTMLInputElement) => `${field.value ?? field.textContent} ${field.checked}`;

/**
 * The computed opacity of an element leaves out that of its ancestors, so they are multiplied up
 * to the root: 0.5 within 0.5 gives 0.25. Past the root there is no parent, and the factor is 1.
 * That way a field counts as dimmed also when a container around it is.
 */
function opacityOf(element: Element | null): number {
  return element ? Number(getComputedStyle(element).opacity) * opacityOf(element.parentElement) : 1;
}

test.each(Object.entries(editors))(
  'what is typed into %s during a save is still there afterwards',
  async (_, editor) => {
    const { answers, element, open, role = 'textbox', save = /^(保\s?存|确\s?定|绑\s?定)$/ } = editor;
    // Starts as a function that does nothing, so that it has a type and a value; the promise below
    // replaces it at once, since its executor runs synchronously.
    let answer = none;
    const isAllowed = new Promise<void>((resolve) => (answer = resolve));
    let hasBegun = false;
    // Grants each module and each of its actions, so that missing permissions don't keep an editor
    // from showing its field or its button.
    const codes = Object.entries(PERMISSIONS).flatMap(([module, actions]) => [module, ...Object.values(actions)]);
    const all = { ...answers, 'GET /api/yqt/permissions/summary/': { operationCodes: codes } };
    fakeServer(
      mapValues(all, (reply, call) => async () => {
        // The ^ belongs to GET alone; the other two words may stand anywhere. 'POST
        // /api/yqt/datasheet/visual/preview/' is thus answered at once, as the editor needs it
        // before a save, while 'PATCH /api/yqt/datasheet/visual/1/' waits.
        if (!/^GET|preview|fields/.test(call)) {
          hasBegun = true;
          await isAllowed;
        }
        // The body of a Response can be read just once, and structuredClone can't copy one, hence
        // its own clone. Plain answers are copied so that an editor that alters its data doesn't
        // alter the constants shared by other entries.
        return reply instanceof Response ? reply.clone() : structuredClone(reply);
      }),
    );
    // Both have to be loaded before the editor is drawn, or its first render would go by
    // permissions that aren't there yet.
    await Promise.all([refreshPermissionSummary(), fetchFeaturePermissions()]);
    // One address serves all editors: those of a sheet find 1 in the path, the two designers find
    // 7 in the query, which is what their answers are made for.
    showRoutes([{ path: '/:id?/:tableId?', element }], { at: '/1/1?id=7' });
    await open?.();
    const field = page.getByRole(role, { name: editor.field }).first();
    // Gives the save something to store. A checkbox stays as it is until the save is under way.
    if (role === 'textbox') await field.fill('甲');
    // The last match is taken, as a page may have a button of the same name before that of the
    // editor.
    await page.getByRole('button', { name: save }).last().click();
    // From here until answer() is called the save is under way; typing any earlier would test
    // nothing.
    await expect.poll(() => hasBegun).toBe(true);
    const input = field.element() as HTMLInputElement;
    const before = contentOf(input);
    // A disabled field takes no focus. The key then goes elsewhere and the content stays the same,
    // which the comparison below notices.
    input.focus();
    await userEvent.keyboard(role === 'textbox' ? '乙' : ' ');
    const typed = contentOf(input);
    // An editor may lock its field during a save instead of keeping what is typed. That is fine as
    // long as users can see it, so the field or something around it has to be dimmed. The answer
    // is still given, so that the save doesn't hang on into the next case.
    if (typed === before) {
      await expect.poll(() => opacityOf(input)).toBeLessThan(1);
      return answer();
    }
    answer();
    // The text can be lost late, when the editor has loaded its data anew after the save. So both
    // the end of the button's loading and the quiet after it are awaited before the field is read.
    await expect.poll(() => document.querySelector('.ant-btn-loading')).toBeNull();
    await untilIdle();
    // The field is looked up again because a new render may have replaced the input from before.
    // An editor that closed over the typed text has no such field any more and fails too.
    await expect.poll(() => contentOf(field.element() as HTMLInputElement)).toBe(typed);
    // Only a cancelable event can report defaultPrevented. What was typed during the save hasn't
    // been stored, so leaving the page must still be stopped.
    const leaving = new Event('beforeunload', { cancelable: true });
    window.dispatchEvent(leaving);
    expect(leaving.defaultPrevented).toBe(true);
  },
);
