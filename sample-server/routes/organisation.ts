/*
 * Serves the administration of people, roles and departments, along with the audit log, and
 * returns an `OrganisationControl` through which other areas read the same data. Departments,
 * roles, memberships and log entries live in the closure of `organisationRoutes`, as copies of the
 * sample data or records made on demand. A changing route typically checks the caller's right,
 * finds the entry within the request's organisation, validates, and then writes. `check`,
 * `roleOf`, `departmentOf` and `nameOf` refuse by throwing, so nothing after them runs.
 */
import { REPORT_RIGHTS } from '../../renderer/contracts/reportRights';
import { type ReportKind, reportKind } from '../../renderer/kernel/reportKind';
import {
  type Account,
  type Department,
  type Role,
  departments as sampleDepartments,
  roles as sampleRoles,
} from '../data/company';
import type { StoredReport } from '../data/reportRecords';
import { notFound, RefusedRequest, reply, type SampleRequest } from '../http';
import { isWithin } from '../moments';
import { page } from '../paging';
import type { AuditNote } from '../permissions/audited';
import { repeatable } from '../random';
import type { SampleServer } from '../server';

/**
 * What is kept of a person beyond the account. `memberOf` creates it on first use and hands out
 * the stored object itself, so a change to it is seen everywhere.
 */
export interface Member {
  departments: number[];
  roles: number[];
  yqt_permissions: string[];
  is_active: boolean;
}

export interface OrganisationControl {
  /** Of all organisations, in the order in which they are shown. */
  departments: Department[];
  departmentsOf(organisation: number): Department[];
  rolesOf(organisation: number): Role[];
  /** A person as the lists tell of them. */
  userRow(account: Account, organisation: number): Record<string, unknown>;
  /** Notes in the audit log what somebody has done. */
  log(request: SampleRequest, done: AuditNote): void;
  memberOf(account: Account): Member;
  /** What rules can compare with: the account's own names and the attributes that the organisation keeps of it. */
  attributesOf(account: Account): Record<string, string>;
}

/**
 * The field names double as query parameters of the audit log route, so renaming one changes what
 * can be filtered.
 */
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

/** What an analysis user may do; at first all of it. */
const SCOPE = [
  { id: 'view', name: '查看报表与看板' },
  { id: 'analyse', name: '自助分析' },
  { id: 'export', name: '导出数据' },
  { id: 'design', name: '设计报表与看板' },
];
const AUDIT_ENTRIES = 400;
/**
 * Module, action and note belong together and are drawn as one triple for the sample log.
 */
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
  // Keyed by account id alone, so one record holds a person's departments from several
  // organisations.
  const members = new Map<number, Member>();
  // Copies, because the routes rename and move entries and must leave the imported sample data as
  // it is.
  const departments = sampleDepartments.map((one) => ({ ...one }));
  const roles = sampleRoles.map((one) => ({ ...one }));
  // Needs `accounts` from above, since the log is written with the names of real sample accounts.
  const audit = server.seed === 'demo' ? writeAuditLog() : [];
  const departmentsOf = (organisation: number) => departments.filter((one) => one.organisation === organisation);
  // A role without an organisation belongs to all of them.
  const rolesOf = (organisation: number) =>
    roles.filter((role) => role.organisation === undefined || role.organisation === organisation);

  function memberOf({ id, department, role, administers }: Account): Member {
    // The first record is derived from the account: role 1 for whoever administers some
    // organisation, 4 for viewers, 3 for others. A viewer starts without any part of SCOPE,
    // everybody else with all of it.
    const known = members.get(id) ?? {
      departments: department === null ? [] : [department],
      roles: [administers.length > 0 ? 1 : role === 'viewer' ? 4 : 3],
      yqt_permissions: role === 'viewer' ? [] : SCOPE.map(({ id: part }) => part),
      is_active: true,
    };
    // Once stored, the record is no longer derived, so a later change of the account's role leaves
    // the member's roles alone.
    members.set(id, known);
    return known;
  }

  // Returns a filter for one account that asks for the permission once per kind of report and
  // remembers the answer, however many reports it is given.
  const mayBeSeenBy = (account: Account, organisationId: number) => {
    const kinds = new Map<ReportKind, boolean>();
    return (report: StoredReport) => {
      const kind = reportKind(report);
      // With `??` a remembered false counts as an answer; `||` would ask again for each report of
      // a forbidden kind.
      const isSeen =
        kinds.get(kind) ?? server.areas.permissions.holds({ account, organisationId }, REPORT_RIGHTS[kind].see);
      kinds.set(kind, isSeen);
      return isSeen;
    };
  };

  // Departments are named from this organisation only, so ids from elsewhere drop out of the row.
  // A `type` of 0 marks an administrator of this organisation.
  function userRow(account: Account, organisation: number) {
    const member = memberOf(account);
    return {
      id: account.id,
      username: account.username,
      name: account.name,
      realname: account.name,
      mobile: account.phone,
      email: account.email,
      departments: named(departmentsOf(organisation), member.departments),
      roles: named(roles, member.roles),
      profile: { source: 1 },
      yqt_type: typeOf(account),
      yqt_permissions: member.yqt_permissions,
      is_active: member.is_active,
      type: account.administers.includes(organisation) ? 0 : 1,
    };
  }

  /** A department with all below it. */
  const inside = (id: number): number[] => [
    id,
    ...departments.filter(({ parent }) => parent === id).flatMap((below) => inside(below.id)),
  ];
  // Looks at exactly the departments given; callers who want those below as well pass the result
  // of `inside`. Somebody in two of them is listed once.
  const peopleIn = (wanted: readonly number[], organisationId: number) => {
    const all = new Set(wanted);
    return accounts.peopleOf(organisationId).filter((one) => memberOf(one).departments.some((id) => all.has(id)));
  };
  // Throws instead of returning, so callers can put it in front of a change as a plain statement.
  const check = (isAllowed: boolean, detail: string, status = 403) => {
    if (!isAllowed) throw new RefusedRequest(status, detail);
  };
  const holds = ({ account, organisationId }: SampleRequest, feature: string) =>
    server.areas.permissions.summary(account, organisationId).operationCodes.includes(feature);
  // A null id stands for the top level, which only the organisation's administrators manage.
  const manages = ({ account, organisationId }: SampleRequest, id: number | null) =>
    id === null
      ? account.administers.includes(organisationId)
      : server.areas.permissions.managedDepartments(account, organisationId).has(id);

  function log({ account, organisationId: org_id }: SampleRequest, { module, ...done }: AuditNote): void {
    const entry = { username: account.username, create_time: server.now.toISOString(), org_id };
    // Newest first, as the sample log is. Entries are never removed, so the length gives a new id:
    // after 400 entries comes 401.
    audit.unshift({ id: audit.length + 1, ...entry, module_path: module, ...done, result: 'success' });
  }

  /** Takes over what the request names, and nothing else. */
  function change(account: Account, { body, organisationId, account: own }: SampleRequest): void {
    const member = memberOf(account);
    // Stands before the first assignment: its result is not used, so it can refuse only by
    // throwing, and then nothing has been written yet.
    accounts.checkPhone(body.mobile, account);
    // An empty name, email or password is ignored, but an empty phone number is taken over,
    // because only undefined is skipped there.
    if (body.realname) account.name = String(body.realname);
    if (body.mobile !== undefined) account.phone = String(body.mobile);
    if (body.email) account.email = String(body.email);
    if (body.password) {
      const refusal = accounts.passwordRefusal(body.password);
      check(!refusal, refusal ?? '', 400);
      account.password = String(body.password);
      // Somebody else may know the old one.
      if (account !== own) server.signOut((session) => session.account === account);
    }
    if (body.yqt_type !== undefined) authorise(account, body);
    if (body.departments) {
      const own = new Set(departmentsOf(organisationId).map(({ id }) => id));
      // The request speaks for this organisation alone. Somebody in 11 here and 90 elsewhere who
      // is sent [12] ends with [12, 90]; an empty list removes him from 11 and keeps 90.
      const elsewhere = member.departments.filter((id) => !own.has(id));
      member.departments = [...(body.departments as unknown[]).map(Number), ...elsewhere];
    }
    if (body.roles) member.roles = (body.roles as unknown[]).map(Number);
    if (body.is_active !== undefined) member.is_active = Boolean(body.is_active);
    // Checked on the stored value, after the request has been applied, so blocking an account also
    // ends its open sessions.
    if (!member.is_active) server.signOut((session) => session.account === account);
  }

  function authorise(account: Account, { yqt_type, yqt_permissions }: SampleRequest['body']): void {
    // The reverse of `typeOf`: 2 becomes staff, any other number a viewer.
    account.role = Number(yqt_type) === 2 ? 'staff' : 'viewer';
    // Permissions that the request leaves out are cleared, not kept.
    memberOf(account).yqt_permissions = (yqt_permissions as string[] | undefined) ?? [];
  }

  /** A change of those among the organisation's people whom `ids` lists. Only administrators change one of them. */
  function changeRoute(
    method: string,
    path: string,
    feature: (body: SampleRequest['body']) => string | undefined,
    answer: (account: Account, request: SampleRequest) => unknown,
  ) {
    server.route(method, path, (request) => {
      const isAdministrator = isAdministratorOf(request.organisationId);
      const needed = feature(request.body);
      // A `feature` that yields undefined leaves the route to administrators. The check precedes
      // the search for people, so a caller without the right gets the same refusal whether or not
      // the id exists.
      check(needed ? holds(request, needed) : isAdministrator(request.account), '没有管理用户的权限');
      // An id in the path wins over a list in the body. Both end up as strings to match the
      // comparison below.
      const ids = request.params.id
        ? [request.params.id]
        : ((request.body.ids as unknown[] | undefined) ?? []).map(String);
      // Ids from outside the organisation are dropped silently; the answer is 404 only if nobody
      // is left.
      const people = accounts.peopleOf(request.organisationId).filter(({ id }) => ids.includes(String(id)));
      if (!people.length) return notFound('用户不存在');
      // Looks at the whole list before the first change, so one administrator among the ids stops
      // the request for the others too.
      check(isAdministrator(request.account) || !people.some(isAdministrator), '只有管理员可以修改管理员');
      // Each person is changed in turn, and the answer for the last one becomes the response.
      return people.map((account) => answer(account, request)).at(-1);
    });
  }

  const users = '/api/yqt/user/';
  server.get(`${users}simple_list/`, ({ organisationId }) => {
    const { permissions, reports } = server.areas;
    // Accounts with the same key share one list of report ids, so the reports are filtered once
    // per key and not once per person. The cache lasts for this request, so changed grants count
    // at the next one.
    const likenessOf = permissions.likeness(organisationId);
    const known = new Map<string, unknown[]>();
    const idsOf = (seen: readonly StoredReport[]) => seen.map(({ id }) => id);
    const reportsFor = (account: Account) => {
      const key = likenessOf(account);
      const seen = known.get(key) ?? idsOf(reports.of(organisationId).filter(mayBeSeenBy(account, organisationId)));
      known.set(key, seen);
      return seen;
    };
    return accounts.peopleOf(organisationId).map((account) => {
      const { id, username, name } = account;
      return { id, username, name, report_set: reportsFor(account) };
    });
  });
  server.get(`${users}permission_options/`, () => SCOPE);
  server.get(users, ({ organisationId, query }) => {
    const { search = '', yqt_type, department, role, is_active, ordering } = query;
    // Choosing a department also finds the people of those below it.
    const people = department
      ? peopleIn(inside(Number(department)), organisationId)
      : accounts.peopleOf(organisationId);
    // A filter that is missing or empty lets everybody pass. Query values are strings, hence the
    // comparison of `is_active` with 'true' or 'false'.
    const found = people.filter((account) => {
      const member = memberOf(account);
      return (
        [account.username, account.name, account.phone].some((text) => text.includes(search)) &&
        (!yqt_type || String(typeOf(account)) === yqt_type) &&
        (!role || member.roles.includes(Number(role))) &&
        (!is_active || String(member.is_active) === is_active)
      );
    });
    // Sorting comes before paging, and rows are built just for the people on the page.
    const { results, count } = page(sortPeople(found, ordering), query);
    return { results: results.map((one) => userRow(one, organisationId)), count, total: count };
  });
  server.post(users, (request) => {
    const { organisationId, body } = request;
    check(holds(request, 'f_user_add'), '没有新增用户的权限');
    const refusal = accounts.passwordRefusal(body.password);
    if (refusal) return reply(400, { detail: refusal });
    // Password and phone are checked before `addPerson`, so a refusal leaves no half-made account
    // behind.
    accounts.checkPhone(body.mobile);
    const created = accounts.addPerson(body, organisationId);
    if (!created) return reply(400, { detail: '该用户名已存在' });
    // The same path as for an edit fills in departments, roles and the rest, and reads the new
    // account's first member record.
    change(created, request);
    return userRow(created, organisationId);
  });
  // Setting a password takes a right of its own in place of the one for editing.
  const editing = ({ password }: SampleRequest['body']) => (password ? 'f_user_reset_pwd' : 'f_user_edit');
  changeRoute('PATCH', `${users}:id/`, editing, (account, request) => {
    change(account, request);
    return userRow(account, request.organisationId);
  });
  changeRoute(
    'DELETE',
    `${users}:id/`,
    () => 'f_user_del',
    (account, request) => {
      // Throws before `leave`, so whoever sends the request stays a member.
      check(account.id !== request.account.id, '不能移除自己', 400);
      accounts.leave(account, request.organisationId);
      return reply(204);
    },
  );
  changeRoute(
    'POST',
    `${users}set_yqt_type/`,
    () => 'f_user_dc_type',
    (account, { body }) => {
      authorise(account, body);
      return { status: 'ok' };
    },
  );
  // No feature code covers this, so only administrators appoint or dismiss administrators.
  changeRoute(
    'POST',
    `${users}set_admin/`,
    () => undefined,
    (account, { body, organisationId }) => {
      accounts.setAdministrator(account, organisationId, Boolean(body.is_admin));
      return { status: 'ok' };
    },
  );

  server.get('/api/yqt/org/info/', ({ organisationId }) => {
    const people = accounts.peopleOf(organisationId);
    return {
      ...accounts.organisations.find(({ id }) => id === organisationId),
      user_count: people.length,
      bi_user_count: people.filter((one) => typeOf(one) === 2).length,
      create_time: new Date(server.now.getTime() - 900 * 86_400_000).toISOString(),
    };
  });
  server.route('PATCH', '/api/yqt/org/update_profile/', (request) => {
    const name = String(request.body.name ?? '').trim();
    const own = accounts.organisations.find(({ id }) => id === request.organisationId);
    check(Boolean(name), '组织名称不能为空', 400);
    // The organisation itself is left out, so saving an unchanged name is no conflict.
    check(!accounts.organisations.some((one) => one !== own && one.name === name), '该组织名称已存在', 400);
    if (own) own.name = name;
    return { status: 'ok' };
  });

  // Searches the shared roles and the organisation's own; a role of another organisation is
  // answered like one that doesn't exist.
  const roleOf = ({ params, organisationId }: SampleRequest) => {
    const role = rolesOf(organisationId).find(({ id }) => String(id) === params.id);
    if (!role) throw new RefusedRequest(404, '角色不存在');
    return role;
  };
  // Returns the trimmed name. `others` must not contain the entry being renamed, or keeping its
  // name would be refused as a duplicate.
  const nameOf = ({ body }: SampleRequest, others: readonly { name: string }[]) => {
    const name = String(body.name ?? '').trim();
    check(Boolean(name), '名称不能为空', 400);
    check(!others.some((one) => one.name === name), `「${name}」已存在`, 400);
    return name;
  };
  // Departments and roles draw from one counter that starts at the highest id of both. If that is
  // 31, the next entry gets 32, whichever kind it is.
  let lastId = Math.max(...departments.map(({ id }) => id), ...roles.map(({ id }) => id));
  /** Never that of a deleted one, which may still have grants. */
  const newId = () => {
    lastId += 1;
    return lastId;
  };

  server.get('/api/yqt/role/', ({ organisationId, query }) => {
    const { results, count } = page(rolesOf(organisationId), query);
    return { results, count, total: count };
  });
  server.post('/api/yqt/role/', (request) => {
    check(holds(request, 'f_role_add'), '没有新增角色的权限');
    const organisation = request.organisationId;
    // The id is drawn before the name is checked, so a refused name leaves a gap in the numbers.
    const role = { id: newId(), name: nameOf(request, rolesOf(organisation)), organisation };
    roles.push(role);
    return role;
  });
  server.route('PATCH', '/api/yqt/role/:id/', (request) => {
    check(holds(request, 'f_role_edit'), '没有修改角色的权限');
    const role = roleOf(request);
    const others = rolesOf(request.organisationId).filter((one) => one !== role);
    return Object.assign(role, { name: nameOf(request, others) });
  });
  server.route('DELETE', '/api/yqt/role/:id/', (request) => {
    check(holds(request, 'f_role_del'), '没有删除角色的权限');
    const role = roleOf(request);
    const people = accounts.peopleOf(request.organisationId).filter((one) => memberOf(one).roles.includes(role.id));
    // Stops the deletion while people here still have the role, since their records would keep an
    // id without a role.
    check(people.length === 0, `角色「${role.name}」还有 ${people.length} 名成员，不能删除`, 400);
    roles.splice(roles.indexOf(role), 1);
    return reply(204);
  });
  server.post('/api/yqt/role/:id/move/', (request) => {
    check(holds(request, 'f_role_sort'), '没有调整角色顺序的权限');
    place(roles, roleOf(request), request.body.before_id);
    return { status: 'ok' };
  });

  const base = '/api/yqt/department/';
  // Takes the id from the path unless another is given, as for a parent named in the body.
  // Departments of other organisations give 404.
  const departmentOf = (request: SampleRequest, id: unknown = request.params.id) => {
    const found = departmentsOf(request.organisationId).find((one) => String(one.id) === String(id));
    if (!found) throw new RefusedRequest(404, '部门不存在');
    return found;
  };
  // Names must be unique among these only, so two departments with different parents may share
  // one. A null parent gives the top level.
  const siblings = (request: SampleRequest, parent: number | null) =>
    departmentsOf(request.organisationId).filter((one) => one.parent === parent);
  server.get(`${base}full_tree/`, ({ organisationId }) => treeOf(departmentsOf(organisationId), null));
  server.get(`${base}manageable/`, ({ account, organisationId }) => {
    const managed = server.areas.permissions.managedDepartments(account, organisationId);
    return departmentsOf(organisationId)
      .filter(({ id }) => managed.has(id))
      .map(({ id, name, parent }) => ({ id, name, parent }));
  });
  server.post(base, (request) => {
    // Without a parent the department goes to the top, where `manages` asks for an administrator.
    const parent = request.body.parent ? departmentOf(request, request.body.parent).id : null;
    check(holds(request, 'f_dept_add') && manages(request, parent), '没有在此新增部门的权限');
    const name = nameOf(request, siblings(request, parent));
    const department = { id: newId(), organisation: request.organisationId, parent, name };
    departments.push(department);
    return department;
  });
  server.route('PATCH', `${base}:id/`, (request) => {
    const department = departmentOf(request);
    check(holds(request, 'f_dept_edit') && manages(request, department.id), '没有修改该部门的权限');
    const others = siblings(request, department.parent).filter((one) => one !== department);
    return Object.assign(department, { name: nameOf(request, others) });
  });
  server.route('DELETE', `${base}:id/`, (request) => {
    const department = departmentOf(request);
    const { id, name } = department;
    check(holds(request, 'f_dept_del') && manages(request, id), '没有删除该部门的权限');
    // Called with the department's own id as the parent, `siblings` gives its children.
    check(siblings(request, id).length === 0, `「${name}」还有下级部门，不能删除`, 400);
    // Looking at this one department is enough, as it has no others below it at this point.
    const people = peopleIn([id], request.organisationId).length;
    check(people === 0, `「${name}」还有 ${people} 名成员，不能删除`, 400);
    // Removed in place, because the returned control exposes this same array.
    departments.splice(departments.indexOf(department), 1);
    return reply(204);
  });
  server.post(`${base}:id/move/`, (request) => {
    const { parent_id, before_id } = request.body;
    const department = departmentOf(request);
    // A missing `parent_id` means a move to the top level, not that the parent stays.
    const parent = parent_id ? departmentOf(request, parent_id).id : null;
    check(holds(request, 'f_dept_sort') && manages(request, department.id), '没有移动该部门的权限');
    // Reordering under the same parent needs no right to the parent; moving elsewhere needs the
    // new one too.
    check(parent === department.parent || manages(request, parent), '没有移动到该部门的权限');
    // `inside` includes the department itself, so it can't become its own parent either. A cycle
    // would make `inside` recurse without end.
    check(parent === null || !inside(department.id).includes(parent), '不能移动到自己的下级部门', 400);
    department.parent = parent;
    place(departments, department, before_id);
    return { status: 'ok' };
  });

  server.get(`${base}:id/users/`, ({ organisationId, params, query }) => {
    const id = Number(params.id);
    return peopleIn(query.recursive === 'true' ? inside(id) : [id], organisationId).map((one) =>
      userRow(one, organisationId),
    );
  });

  server.get('/api/yqt/audit_log/', ({ organisationId, query }) => {
    // Paging, sorting and the time span are taken out; each remaining parameter must equal the
    // entry's field of that name, as in `module_path=report`. An empty value doesn't filter.
    const { p, count, ordering, create_time_s, create_time_e, ...filters } = query;
    const fits = (entry: AuditEntry) =>
      isWithin(entry.create_time, create_time_s, create_time_e) &&
      Object.entries(filters).every(([name, value]) => !value || String(entry[name as keyof AuditEntry]) === value);
    return page(
      audit.filter((entry) => entry.org_id === organisationId && fits(entry)),
      query,
    );
  });

  return {
    departments,
    departmentsOf,
    rolesOf,
    memberOf,
    userRow,
    log,
    // The area is looked up at the time of the call, so it need not exist yet while these routes
    // are set up.
    attributesOf: (account) => server.areas.userExtension.attributesOf(account),
  };

  function writeAuditLog(): AuditEntry[] {
    // A seeded source gives the same log at each start. Its numbers are used in order, so adding
    // or moving a draw changes the entries after it.
    const next = repeatable(7);
    const pick = <Item>(list: readonly Item[]) => list[Math.floor(next() * list.length)] as Item;
    let time = server.now.getTime();
    return Array.from({ length: AUDIT_ENTRIES }, (_, index) => {
      // Walks back from the server's time by up to two hours per entry, which puts the newest
      // first.
      time -= next() * 7_200_000;
      const org_id = next() < 0.8 ? 1 : 2;
      const [module_path, action, note] = pick(ACTIONS);
      // Ids fall from 400 to 1, so the newest entry has the highest and `log` can go on with 401.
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

const isAdministratorOf =
  (organisation: number) =>
  ({ administers }: Account): boolean =>
    administers.includes(organisation);

const typeOf = ({ role }: Account) => (role === 'viewer' ? 0 : 2);

/** Puts an entry in front of another, or last. */
function place<Entry extends { id: number }>(list: Entry[], entry: Entry, before: unknown): void {
  // The entry is taken out before the place is looked up, so the index already fits the shortened
  // list. Moving 1 before 3 in [1, 2, 3] gives [2, 3], index 1, and then [2, 1, 3]. A target that
  // is null or unknown puts it last.
  list.splice(list.indexOf(entry), 1);
  const following = list.findIndex(({ id }) => before !== null && String(id) === String(before));
  list.splice(following < 0 ? list.length : following, 0, entry);
}

/**
 * Maps the names that the lists show to the fields of an account. Sorting by any other name leaves
 * the order as it is.
 */
const SORTED: Record<string, keyof Account> = {
  ...{ username: 'username', realname: 'name', mobile: 'phone', email: 'email' },
};
/**
 * Numbers inside a text count by value, so `user2` comes before `user10`.
 */
const collator = new Intl.Collator('zh-CN', { numeric: true });

function sortPeople(people: Account[], ordering = ''): Account[] {
  const field = SORTED[ordering.replace(/^-/, '')];
  if (!field) return people;
  const sign = ordering.startsWith('-') ? -1 : 1;
  // Sorts a copy, so that a list which belongs to the accounts is not reordered.
  return people.toSorted((one, other) => sign * collator.compare(String(one[field]), String(other[field])));
}

/**
 * The result follows the order of `list`, not of `ids`, and ids that the list doesn't contain are
 * left out.
 */
const named = (list: { id: number; name: string }[], ids: number[]) =>
  list.filter(({ id }) => ids.includes(id)).map(({ id, name }) => ({ id, name }));

/**
 * Starts at the parent it is given, null for the top, and goes down; a department without others
 * below it gets empty `subs`.
 */
function treeOf(list: Department[], parent: number | null): object[] {
  return list.filter((one) => one.parent === parent).map(({ id, name }) => ({ id, name, subs: treeOf(list, id) }));
}
