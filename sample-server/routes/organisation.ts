import { type Account, departments, roles } from '../data/company';
import { notFound, reply, type SampleRequest } from '../http';
import { page } from '../paging';
import { repeatable } from '../random';
import type { SampleServer } from '../server';

export interface Member {
  departments: number[];
  roles: number[];
  yqt_permissions: string[];
  is_active: boolean;
}

export interface OrganisationControl {
  memberOf(account: Account): Member;
  /** What rules can compare with: the account's own names and the attributes that the organisation keeps of it. */
  attributesOf(account: Account): Record<string, string>;
}

/** Attributes that the organisation keeps of its people beside their accounts. */
const EXTENSION_FIELDS = [{ key: 'region', title: '负责大区', data_type: 3 }];
const REGIONS: Record<string, string> = { chenhao: '华东', wuxia: '华南', zhengqiang: '西南' };

interface AuditEntry {
  id: number;
  username: string;
  create_time: string;
  org_id: number;
  module_path: string;
  action: string;
  result: string;
  note: string;
}

const AUDIT_ENTRIES = 400;
const ACTIONS = [
  ['user', 'login', ''],
  ['report', 'update', '门店月报'],
  ['report', 'export', '应收账款账龄分析'],
  ['datasheet', 'run', '销售明细'],
  ['permission', 'update', '华东大区'],
] as const;

/** Users, departments and roles of an organisation as its administrators manage them, and the log of what was done. */
export function organisationRoutes(server: SampleServer): OrganisationControl {
  const { accounts } = server.areas;
  const members = new Map<number, Member>();
  const audit = server.seed === 'demo' ? writeAuditLog() : [];

  function memberOf({ id, department, role }: Account): Member {
    const known = members.get(id) ?? {
      departments: department === null ? [] : [department],
      roles: [role === 'administrator' ? 1 : role === 'viewer' ? 4 : 3],
      yqt_permissions: [],
      is_active: true,
    };
    members.set(id, known);
    return known;
  }

  function userRow(account: Account) {
    const member = memberOf(account);
    return {
      id: account.id,
      username: account.username,
      name: account.name,
      realname: account.name,
      mobile: account.phone,
      email: account.email,
      departments: named(departments, member.departments),
      roles: named(roles, member.roles),
      profile: { source: 1 },
      yqt_type: account.role === 'viewer' ? 0 : 2,
      yqt_permissions: member.yqt_permissions,
      is_active: member.is_active,
      type: account.role === 'administrator' ? 0 : 1,
    };
  }

  const usersOf = (organisationId: number) => accounts.peopleOf(organisationId).map(userRow);
  const departmentsOf = (organisationId: number) => departments.filter((one) => one.organisation === organisationId);

  /** Takes over what the request names, and nothing else. */
  function change(account: Account, body: SampleRequest['body']): void {
    const member = memberOf(account);
    if (body.realname) account.name = String(body.realname);
    if (body.mobile !== undefined) account.phone = String(body.mobile);
    if (body.email) account.email = String(body.email);
    if (body.password) account.password = String(body.password);
    if (body.yqt_type !== undefined) authorise(account, body);
    if (body.departments) member.departments = (body.departments as unknown[]).map(Number);
    if (body.roles) member.roles = (body.roles as unknown[]).map(Number);
    if (body.is_active !== undefined) member.is_active = Boolean(body.is_active);
  }

  function authorise(account: Account, { yqt_type, yqt_permissions }: SampleRequest['body']): void {
    if (account.role !== 'administrator') account.role = Number(yqt_type) === 2 ? 'staff' : 'viewer';
    memberOf(account).yqt_permissions = (yqt_permissions as string[] | undefined) ?? [];
  }

  /** A change for administrators, of those among the organisation's people whom `ids` lists. */
  function changeRoute(method: string, path: string, answer: (account: Account, request: SampleRequest) => unknown) {
    server.route(method, path, (request) => {
      if (request.account.role !== 'administrator') return reply(403, { detail: '只有管理员可以管理用户' });
      const ids = request.params.id
        ? [request.params.id]
        : ((request.body.ids as unknown[] | undefined) ?? []).map(String);
      const people = accounts.peopleOf(request.organisationId).filter(({ id }) => ids.includes(String(id)));
      if (!people.length) return notFound('用户不存在');
      return people.map((account) => answer(account, request)).at(-1);
    });
  }

  const users = '/api/yqt/user/';
  server.get(`${users}simple_list/`, ({ organisationId }) => {
    const report_set = server.areas.reports.of(organisationId).map(({ id }) => id);
    return accounts.peopleOf(organisationId).map(({ id, username, name }) => ({ id, username, name, report_set }));
  });
  server.get(users, ({ organisationId, query }) => {
    const { search = '', yqt_type } = query;
    const found = usersOf(organisationId).filter(
      (user) =>
        [user.username, user.realname, user.mobile].some((text) => text.includes(search)) &&
        (!yqt_type || String(user.yqt_type) === yqt_type),
    );
    const { results, count } = page(found, query);
    return { results, count, total: count };
  });
  server.post(users, ({ account, organisationId, body }) => {
    if (account.role !== 'administrator') return reply(403, { detail: '只有管理员可以管理用户' });
    const created = accounts.addPerson(body, organisationId);
    if (!created) return reply(400, { detail: '该用户名已存在' });
    change(created, body);
    return userRow(created);
  });
  changeRoute('PATCH', `${users}:id/`, (account, { body }) => {
    change(account, body);
    return userRow(account);
  });
  changeRoute('DELETE', `${users}:id/`, (account, { organisationId }) => {
    accounts.leave(account, organisationId);
    return reply(204);
  });
  changeRoute('POST', `${users}set_yqt_type/`, (account, { body }) => {
    authorise(account, body);
    return { status: 'ok' };
  });
  changeRoute('POST', `${users}set_admin/`, (account, { body }) => {
    account.role = body.is_admin ? 'administrator' : 'staff';
    return { status: 'ok' };
  });

  server.get('/api/yqt/role/', ({ query }) => {
    const { results, count } = page(roles, query);
    return { results, count, total: count };
  });
  server.get('/api/yqt/department/full_tree/', ({ organisationId }) => treeOf(departmentsOf(organisationId), null));
  server.get('/api/yqt/department/manageable/', ({ organisationId }) =>
    departmentsOf(organisationId).map(({ id, name, parent }) => ({ id, name, parent })),
  );

  server.get('/api/yqt/department/:id/users/', ({ organisationId, params, query }) => {
    const inside = (id: number): number[] => [
      id,
      ...departments.filter(({ parent }) => parent === id).flatMap((below) => inside(below.id)),
    ];
    const wanted = query.recursive === 'true' ? inside(Number(params.id)) : [Number(params.id)];
    return usersOf(organisationId).filter((user) => user.departments.some(({ id }) => wanted.includes(id)));
  });

  server.get('/api/yqt/audit_log/', ({ organisationId, query }) => {
    const { p, count, ...filters } = query;
    const fits = (entry: AuditEntry) =>
      Object.entries(filters).every(([name, value]) => !value || String(entry[name as keyof AuditEntry]) === value);
    return page(
      audit.filter((entry) => entry.org_id === organisationId && fits(entry)),
      query,
    );
  });

  const attributesOf = ({ id, username }: Account) => ({
    username,
    userid: String(id),
    empno: `YL${String(id).padStart(5, '0')}`,
    ...(REGIONS[username] && { region: REGIONS[username] }),
  });
  server.get('/api/yqt/user/extension_context/', ({ account, query }) => ({
    fields: EXTENSION_FIELDS,
    ...(!query.fields_only && { values: attributesOf(account) }),
  }));
  return { memberOf, attributesOf };

  function writeAuditLog(): AuditEntry[] {
    const next = repeatable(7);
    const pick = <Item>(list: readonly Item[]) => list[Math.floor(next() * list.length)] as Item;
    let time = server.now.getTime();
    return Array.from({ length: AUDIT_ENTRIES }, (_, index) => {
      time -= next() * 7_200_000;
      const org_id = next() < 0.8 ? 1 : 2;
      const [module_path, action, note] = pick(ACTIONS);
      return {
        id: AUDIT_ENTRIES - index,
        username: pick(accounts.peopleOf(org_id)).username,
        create_time: new Date(time).toISOString(),
        org_id,
        module_path,
        action,
        result: next() < 0.95 ? 'success' : 'failed',
        note,
      };
    });
  }
}

const named = (list: { id: number; name: string }[], ids: number[]) =>
  list.filter(({ id }) => ids.includes(id)).map(({ id, name }) => ({ id, name }));

function treeOf(list: typeof departments, parent: number | null): object[] {
  return list.filter((one) => one.parent === parent).map(({ id, name }) => ({ id, name, subs: treeOf(list, id) }));
}
