import type { ColumnEntry, FormRights, GrantRecord, PrincipalType } from '../../renderer/contracts/grants';
import { type ActionId, PERMISSIONS, type PermissionId } from '../../renderer/contracts/permissions';
import type { Id } from '../../renderer/contracts/widget';
import { type Account, operators } from '../data/company';
import { sampleGrants } from '../data/grants';
import { MY_DATA } from '../data/sheetRecords';
import { RefusedRequest, reply, type SampleRequest } from '../http';
import { page } from '../paging';
import { GrantBook, type PrincipalKey, type Realm } from '../permissions/GrantBook';
import { OPERATION_GROUPS, pathsOf, type Target, targetsOf } from '../permissions/targets';
import type { SampleServer } from '../server';
import type { SheetLimits } from '../store/rights';

type Requester = Pick<SampleRequest, 'account' | 'organisationId'>;

export interface PermissionsControl {
  /** Counts the changes of grants. A change that is based on an older one is refused. */
  revision: number;
  /** What each account may use, as its permission summary lists it. */
  summary(account: Account, organisation: number): { productCodes: string[]; operationCodes: string[] };
  /** Whether somebody has any of these rights. */
  holds(request: Requester, ...features: PermissionId[]): boolean;
  /** Gives accounts that may do the same the same text. */
  likeness(organisation: number): (account: Account) => string;
  /** Refuses whoever has none of these rights, such as "f_form_edit". */
  check(request: SampleRequest, ...features: PermissionId[]): void;
  /** Whether this may be done with data sheets in this folder. Everybody may do all with his own data. */
  maySheets(request: SampleRequest, folder: unknown, right: ActionId): boolean;
  checkSheets(request: SampleRequest, folder: unknown, right: ActionId): void;
  /** The departments that an account may manage. */
  managedDepartments(account: Account, organisation: number): ReadonlySet<number>;
  mayUseSheet(sheet: Id, reader: Account): boolean;
  /** The same for a resource of another module, such as a "data_source". Administrators may use all. */
  mayUse(request: Requester, module: string, id: unknown): boolean;
  /** The folders and entries of the portal that an account may read. */
  mayReadEntries(request: Requester): (type: Target['nodeType'], id: Id) => boolean;
  /** A copy shows nobody more than the original. */
  copySheetRights(original: Id, copy: Id): void;
  /** Refuses whoever may not use the sheet. */
  sheetRights(sheet: Id, reader: Account): SheetLimits;
  formRights(form: Id, reader: Account, organisation: number): FormRights;
}

// Staff work with data, forms and agents. The console is for administrators, and so is what all others rely on: the
// company's connections, and the rules by which its data are masked.
const ADMINISTRATION: readonly unknown[] = [
  ...(OPERATION_GROUPS.at(-1)?.modules ?? []),
  ...['m_ai_llm', 'm_ai_channel', 'f_connection_edit', 'f_connection_del'],
  ...['f_external_connection_edit', 'f_external_connection_del', 'f_masking_edit', 'f_masking_del'],
];
const VIEWER = ['m_report', 'm_dashboard', 'm_portal', 'm_ai_agent'];

/** Whoever uses these can change data with them. */
const WRITES = ['data_source', 'external_connection', 'connector'];

const CONTENT_CODES = ['read', 'export', 'print', 'add', 'edit', 'delete', 'import'];

/** The rules that a grant may have beside its codes. */
const RULES: Record<string, string[] | undefined> = {
  data_asset: ['row_permissions', 'col_permissions'],
  form_data: ['operations', 'scope', 'fields'],
};

function codesOf(module: string): string[] {
  if (module.startsWith('operation:')) return ['grant'];
  if (module.startsWith('personnel_')) return ['manage'];
  if (module === 'form_data') return [];
  return module === 'portal_content' ? CONTENT_CODES : ['use'];
}

type Standing = 'administrator' | 'staff' | 'reader';

/** The roles by which somebody stands apart from other staff. */
const STANDINGS: Record<PrincipalKey, Standing> = { 'role:1': 'administrator', 'role:4': 'reader' };

/**
 * Without any grant: administrators may do everything, others use and read. Whoever sees a part of a data sheet only would
 * see the rest of it with a query of his own, and who may only read would change what a connection leads to.
 */
function usually(standing: Standing, code: string, target: Target, { module }: Realm, isLimited: boolean) {
  if (standing === 'administrator') return true;
  if (module === 'data_source' && isLimited) return false;
  if (code !== 'grant')
    return code === 'read' || (code === 'use' && (standing === 'staff' || !WRITES.includes(module)));
  if (standing === 'reader') return VIEWER.includes(String(target.id));
  return !ADMINISTRATION.includes(target.id) && !ADMINISTRATION.includes(target.parentId);
}

/** Who may see and do what: the grants of users, departments and roles, and what follows from them. */
export function permissionRoutes(server: SampleServer): PermissionsControl {
  const grants = new GrantBook(server.seed === 'demo' ? sampleGrants : []);
  /** Of the copies of sheets: what hides records of a form from somebody hides them there, too. */
  const originals = new Map<string, Id>();
  const control: PermissionsControl = {
    revision: 1,
    summary,
    holds,
    likeness,
    check,
    maySheets,
    checkSheets,
    managedDepartments,
    mayUseSheet,
    mayUse,
    mayReadEntries,
    copySheetRights(original, copy) {
      grants.copy(sheetRealm(original), original, copy);
      originals.set(String(copy), originals.get(String(original)) ?? original);
    },
    sheetRights,
    formRights,
  };

  /** All whose grants count for an account, in groups, the first one most: itself, its departments, its roles. */
  function principalsOf(account: Account): PrincipalKey[][] {
    const { memberOf, departments } = server.areas.organisation;
    const member = memberOf(account);
    const groups: PrincipalKey[][] = [[`user:${account.id}`]];
    let level = member.departments;
    while (level.length > 0 && groups.length <= departments.length) {
      groups.push(level.map((id): PrincipalKey => `department:${id}`));
      level = departments.filter(({ id }) => level.includes(id)).flatMap(({ parent }) => parent ?? []);
    }
    groups.push(member.roles.map((id): PrincipalKey => `role:${id}`));
    return groups;
  }

  /** Whether some rows or columns of any data sheet are hidden from one of them. */
  function hasLimits(organisation: number, principals: readonly PrincipalKey[]): boolean {
    const limited = grants.list(
      { organisation, module: 'data_asset' },
      ({ permissions }) => Boolean(permissions.row_permissions) || Boolean(permissions.col_permissions),
    );
    return limited.some(({ principal_type, principal_id }) => principals.includes(`${principal_type}:${principal_id}`));
  }

  /** Decides about any target of a module for one account. */
  function judge(realm: Realm, account: Account, targets = targetsOf(server, realm)) {
    const pathOf = pathsOf(targets);
    const principals = principalsOf(account);
    const isLimited = realm.module === 'data_source' && hasLimits(realm.organisation, principals.flat());
    const standing = standingOf(account, realm.organisation);
    return (target: Target, code: string) => {
      const decided = grants.decide(realm, code, pathOf(target), principals);
      if (!decided) {
        const allowed = usually(standing, code, target, realm, isLimited);
        return { allowed, source: { principalType: null, inherited: false } };
      }
      const { allowed, source, by } = decided;
      return { allowed, source: { ...source, principalName: namesOf(by, realm.organisation) } };
    };
  }

  function standingOf(account: Account, organisation: number): Standing {
    if (account.administers.includes(organisation)) return 'administrator';
    const { roles } = server.areas.organisation.memberOf(account);
    const onlyReads = roles.length > 0 && roles.every((id) => STANDINGS[`role:${id}`] === 'reader');
    return onlyReads || account.role === 'viewer' ? 'reader' : 'staff';
  }

  function likeness(organisation: number) {
    const granted = grants.principals();
    return (account: Account) => {
      const own = principalsOf(account).flatMap((equals) => equals.filter((principal) => granted.has(principal)));
      return [standingOf(account, organisation), ...own].join();
    };
  }

  /** Of departments and roles: a user knows his own name. */
  function namesOf(principals: readonly PrincipalKey[], organisation: number): string | undefined {
    const { departments, rolesOf } = server.areas.organisation;
    const known = new Map<PrincipalKey, string>([
      ...departments.map(({ id, name }) => [`department:${id}`, name] as const),
      ...rolesOf(organisation).map(({ id, name }) => [`role:${id}`, name] as const),
    ]);
    return principals.flatMap((key) => known.get(key) ?? []).join('、') || undefined;
  }

  /** The rules on a resource that an account has by its departments and roles, as far as its own leave them. */
  function rulesFromGroups(realm: Realm, account: Account, { nodeType, id }: Target) {
    if (nodeType !== 'resource' || !RULES[realm.module]) return null;
    const found = (RULES[realm.module] ?? []).flatMap((rule) => {
      for (const principal of principalsOf(account).flat()) {
        const value = grants.find(realm, principal, `resource:${id}`)?.permissions[rule];
        if (value) return principal.startsWith('user:') ? [] : [{ rule, value, principal }];
      }
      return [];
    });
    if (found.length === 0) return null;
    const source = {
      principalName: namesOf([...new Set(found.map(({ principal }) => principal))], realm.organisation),
    };
    return { ...Object.fromEntries(found.map(({ rule, value }) => [rule, value])), source };
  }

  /** What is allowed where nobody has set anything: to one principal on all targets, or to all on one. */
  function usualCodes(realm: Realm, targets: readonly Target[], principal?: PrincipalKey) {
    const of = (standing: Standing, target: Target, isLimited = false) =>
      codesOf(realm.module).filter((code) => usually(standing, code, target, realm, isLimited));
    const [first] = targets;
    if (!first) return undefined;
    if (!principal) {
      const apart = Object.entries(STANDINGS).map(([key, standing]) => [key, of(standing, first)]);
      return { '*': of('staff', first), ...Object.fromEntries(apart) };
    }
    const isLimited = hasLimits(realm.organisation, [principal]);
    const standing = STANDINGS[principal] ?? 'staff';
    const all = targets.map((target) => [`${target.nodeType}:${target.id}`, of(standing, target, isLimited)] as const);
    const isSame = new Set(all.map(([, codes]) => codes.join())).size === 1;
    return isSame ? { '*': of(standing, first, isLimited) } : Object.fromEntries(all);
  }

  function verdictsOf(realm: Realm, account: Account, targets: Target[], wanted = targets) {
    const decide = judge(realm, account, targets);
    return wanted.map((resource) => ({
      resource,
      capabilities: Object.fromEntries(codesOf(realm.module).map((code) => [code, decide(resource, code)])),
      special: rulesFromGroups(realm, account, resource),
    }));
  }

  function summary(account: Account, organisation: number) {
    const held = OPERATION_GROUPS.flatMap(({ key }) => {
      const realm = { organisation, module: `operation:${key}` };
      const targets = targetsOf(server, realm);
      const decide = judge(realm, account, targets);
      return targets.filter((target) => decide(target, 'grant').allowed);
    });
    const inOrder = Object.entries(PERMISSIONS).flatMap(([module, actions]) => [module, ...Object.values(actions)]);
    const ids = new Set(held.map(({ id }) => String(id)));
    if (operators.includes(account.username)) ids.add('m_server');
    const codes = inOrder.filter((code) => ids.has(code));
    return {
      productCodes: codes.filter((code) => code.startsWith('m_')),
      operationCodes: codes.filter((code) => !code.startsWith('m_')),
    };
  }

  function holds({ account, organisationId }: Requester, ...features: PermissionId[]): boolean {
    const { productCodes, operationCodes } = summary(account, organisationId);
    return features.some((feature) => productCodes.includes(feature) || operationCodes.includes(feature));
  }
  /** Designers save what they have just made, for which the right to make it is enough. */
  const orOwn = (request: SampleRequest, features: PermissionId[]) =>
    server.hasMade(request)
      ? [...features, ...features.map((code) => code.replace(/_edit$/, '_add') as PermissionId)]
      : features;
  function check(request: SampleRequest, ...features: PermissionId[]): void {
    if (!holds(request, ...orOwn(request, features))) throw new RefusedRequest(403, '没有操作权限');
  }

  function maySheets(request: SampleRequest, folder: unknown, right: ActionId): boolean {
    const own = server.areas.dataAssets.inside(MY_DATA, request.organisationId);
    return own.includes(Number(folder)) || holds(request, ...orOwn(request, [right]));
  }
  function checkSheets(request: SampleRequest, folder: unknown, right: ActionId): void {
    if (!maySheets(request, folder, right)) throw new RefusedRequest(403, '没有操作权限');
  }

  function managedDepartments(account: Account, organisation: number): Set<number> {
    const realm = { organisation, module: 'personnel_department' };
    const targets = targetsOf(server, realm);
    const decide = judge(realm, account, targets);
    return new Set(targets.filter((target) => decide(target, 'manage').allowed).map(({ id }) => Number(id)));
  }

  const sheetRealm = (sheet: Id): Realm => ({
    organisation: server.store.organisationOf(sheet),
    module: 'data_asset',
  });

  function isUsable(realm: Realm, resource: unknown, reader: Account): boolean {
    const targets = targetsOf(server, realm);
    const target = targets.find(({ id, nodeType }) => nodeType === 'resource' && String(id) === String(resource));
    return !target || judge(realm, reader, targets)(target, 'use').allowed; // what is no target is its owner's
  }
  function mayUseSheet(sheet: Id, reader: Account): boolean {
    return isUsable(sheetRealm(sheet), sheet, reader);
  }
  function mayUse(request: Requester, module: string, id: unknown): boolean {
    const { account, organisationId: organisation } = request;
    return account.administers.includes(organisation) || isUsable({ organisation, module }, id, account);
  }

  function mayReadEntries({ account, organisationId: organisation }: Requester) {
    const realm = { organisation, module: 'portal_content' };
    const targets = targetsOf(server, realm);
    const decide = judge(realm, account, targets);
    return (type: Target['nodeType'], id: Id) => {
      const target = targets.find((one) => one.nodeType === type && String(one.id) === String(id));
      return target !== undefined && decide(target, 'read').allowed;
    };
  }

  /** The rules of the first who has any; several roles show together what one of them shows. */
  function sheetRights(sheet: Id, reader: Account): SheetLimits {
    if (!mayUseSheet(sheet, reader)) throw new RefusedRequest(403, '没有使用该数据表的权限');
    const realm = sheetRealm(sheet);
    const groups = principalsOf(reader).map((equals) =>
      equals.flatMap((principal) => {
        const grant = grants.find(realm, principal, `resource:${sheet}`);
        return grant ? [grant.permissions] : [];
      }),
    );
    const columns = groups.find((records) => records.some(({ col_permissions }) => col_permissions));
    const rows = groups.find((records) => records.some(({ row_permissions }) => row_permissions));
    const rights: SheetLimits = {
      rows: rows?.flatMap(({ row_permissions }) => row_permissions ?? []) ?? null,
      columns: columns ? joinColumns(columns.flatMap(({ col_permissions }) => col_permissions ?? [])) : null,
    };
    const form = server.areas.forms.ofSheet(originals.get(String(sheet)) ?? sheet);
    if (!form) return rights;
    const { hidden, records } = form.sheetLimits(reader);
    const all = () => server.store.columns(sheet, reader).map(({ o_name }) => ({ o_name, masking_rule: null }));
    const seen =
      hidden.length > 0
        ? (rights.columns ?? all()).filter(({ o_name = '' }) => !hidden.includes(o_name))
        : rights.columns;
    return { ...rights, columns: seen, ...(records && { records }) };
  }

  /** The rights of the first who has any; several roles may together what one of them may. */
  function formRights(form: Id, reader: Account, organisation: number): FormRights {
    const realm = { organisation, module: 'form_data' };
    const groups = principalsOf(reader).map((equals) =>
      equals.flatMap((principal) => {
        const found = grants.find(realm, principal, `resource:${form}`)?.permissions;
        return found?.operations ? [found as unknown as FormRights] : [];
      }),
    );
    const [first, ...others] = groups.find(({ length }) => length > 0) ?? [];
    if (first) return others.reduce(joinFormRights, first);
    const reads = standingOf(reader, organisation) === 'reader';
    return {
      operations: reads ? ['see'] : ['see', 'add', 'edit', 'delete', 'import', 'export'],
      scope: 'all',
      fields: {},
    };
  }

  const base = '/api/yqt/permissions/';
  const realmOf = ({ organisationId, query }: SampleRequest, module = query.module): Realm => ({
    organisation: organisationId,
    module: String(module),
  });
  /** Every change needs the right to it and the newest revision. */
  const changeRoute = (method: string, path: string, change: (request: SampleRequest) => object) =>
    server.route(method, base + path, (request) => {
      const { account, organisationId, body } = request;
      const mayEdit = () => {
        const { productCodes, operationCodes } = summary(account, organisationId);
        return productCodes.includes('m_permission') && operationCodes.includes('f_permission_edit');
      };
      if (!mayEdit()) return reply(403, { detail: '没有修改权限的权限' });
      const expected = body.expectedRevision ?? control.revision;
      if (expected !== control.revision) {
        const detail = '权限已被其他人修改，请刷新后重试';
        return reply(409, { code: 'revision_conflict', detail, revision: control.revision });
      }
      const answer = grants.tryChange(() => change(request), mayEdit);
      if (!answer) return reply(400, { detail: '不能取消自己修改权限的权限' });
      control.revision += 1;
      return { revision: control.revision, ...answer };
    });

  server.get(`${base}summary/`, ({ account, organisationId }) => ({
    data: { ...summary(account, organisationId), revision: control.revision, modules: {} },
  }));
  server.get(`${base}catalog/`, () => ({
    data: {
      revision: control.revision,
      categories: [
        { key: 'operation', kind: 'operation', groups: OPERATION_GROUPS.map(({ key, name }) => ({ key, name })) },
      ],
    },
  }));
  server.get(`${base}resources/`, (request) => targetsOf(server, realmOf(request)));

  /** The grants of one principal, of a department with those above it, or of everybody on the named targets. */
  server.get(`${base}explicit/`, (request) => {
    const { principal_type, principal_id, with_parents, targets } = request.query;
    const ids = new Set([String(principal_id)]);
    if (with_parents === 'true') {
      const { departments } = server.areas.organisation;
      const parentOf = (child: string) => departments.find(({ id }) => String(id) === child)?.parent;
      for (const id of ids) if (parentOf(id)) ids.add(String(parentOf(id)));
    }
    const wanted = targets && new Set(targets.split(','));
    const permissions = grants.list(realmOf(request), (grant) =>
      wanted
        ? wanted.has(`${grant.target_type}:${grant.instance_id}`)
        : grant.principal_type === principal_type && ids.has(String(grant.principal_id)),
    );
    const realm = realmOf(request);
    const all = targetsOf(server, realm);
    const usual = wanted
      ? usualCodes(
          realm,
          all.filter(({ nodeType, id }) => wanted.has(`${nodeType}:${id}`)),
        )
      : usualCodes(realm, all, `${principal_type as PrincipalType}:${principal_id}`);
    return { revision: control.revision, permissions, usual };
  });

  /** What a user may do with all targets, or what all users may do with one. */
  server.get(`${base}effective/`, (request) => {
    const { user_id, target, search = '' } = request.query;
    const realm = realmOf(request);
    const targets = targetsOf(server, realm);
    const people = server.areas.accounts.peopleOf(request.organisationId);
    if (!target) {
      const user = people.find(({ id }) => String(id) === user_id);
      return user ? verdictsOf(realm, user, targets) : [];
    }
    const one = targets.filter(({ nodeType, id }) => `${nodeType}:${id}` === target);
    const found = people.filter(({ name, username }) => `${name} ${username}`.includes(search));
    const { results, count } = page(one.length > 0 ? found : [], request.query);
    const withUser = (account: Account) => {
      const { id, username, name } = account;
      return { ...verdictsOf(realm, account, targets, one)[0], user: { id, username, name } };
    };
    return { results: results.map(withUser), count };
  });

  server.get(`${base}item/:id/`, ({ params, account, organisationId }) => {
    const realm = { organisation: organisationId, module: 'portal_content' };
    const targets = targetsOf(server, realm);
    const item = targets.find(({ id, nodeType }) => nodeType === 'resource' && String(id) === params.id);
    const decide = judge(realm, account, targets);
    return { data: Object.fromEntries(CONTENT_CODES.map((code) => [code, !!item && decide(item, code).allowed])) };
  });
  server.get(`${base}form/:id/`, ({ params, account, organisationId }) => {
    const { operations } = formRights(params.id ?? '', account, organisationId);
    const has = (code: string) => operations.some((operation) => operation === (code === 'read' ? 'see' : code));
    return { data: Object.fromEntries(CONTENT_CODES.map((code) => [code, has(code)])) };
  });

  changeRoute('PUT', 'explicit/batch/', (request) => {
    const { module, principal, changes } = request.body as unknown as {
      module: string;
      principal: { type: PrincipalType; id: Id };
      changes: { targetType: 'folder' | 'resource'; instanceId: Id; permissions: GrantRecord }[];
    };
    const realm = realmOf(request, module);
    for (const change of changes) grants.change(realm, principal, change, change.permissions);
    return { permissions: grants.list(realm, isOf(principal)) };
  });
  changeRoute('POST', 'explicit/copy/', (request) => {
    const { principal, targetIds, modules } = request.body as unknown as {
      principal: { type: PrincipalType; sourceId: Id };
      targetIds: Id[];
      modules: string[];
    };
    for (const realm of modules.map((module) => realmOf(request, module))) {
      const source = grants.list(realm, isOf({ type: principal.type, id: principal.sourceId }));
      for (const id of targetIds) {
        const receiver = { type: principal.type, id };
        for (const old of grants.list(realm, isOf(receiver))) {
          const nothing = Object.fromEntries(Object.keys(old.permissions).map((code) => [code, null]));
          grants.change(realm, receiver, { targetType: old.target_type, instanceId: old.instance_id }, nothing);
        }
        for (const { target_type: targetType, instance_id: instanceId, permissions } of source) {
          grants.change(realm, receiver, { targetType, instanceId }, structuredClone(permissions));
        }
      }
    }
    return { copied: targetIds.length };
  });
  return control;
}

const isOf =
  ({ type, id }: { type: PrincipalType; id: Id }) =>
  (grant: { principal_type: PrincipalType; principal_id: Id }) =>
    grant.principal_type === type && String(grant.principal_id) === String(id);

const SCOPES = ['own', 'department', 'all'] as const;
const FIELD_RIGHTS = ['hidden', 'read', 'edit'] as const;

function joinFormRights(one: FormRights, other: FormRights): FormRights {
  const wider = <Value>(order: readonly Value[], left: Value, right: Value) =>
    order.indexOf(left) > order.indexOf(right) ? left : right;
  const limited = Object.keys(one.fields).filter((field) => field in other.fields);
  return {
    operations: [...new Set([...one.operations, ...other.operations])],
    scope: wider(SCOPES, one.scope, other.scope),
    fields: Object.fromEntries(
      limited.map((field) => [field, wider(FIELD_RIGHTS, one.fields[field]!, other.fields[field]!)]),
    ),
  };
}

/** Each column once; who shows it unmasked wins. */
function joinColumns(entries: ColumnEntry[]): ColumnEntry[] {
  const joined = new Map<string, ColumnEntry>();
  for (const entry of entries) {
    const { o_name = '' } = entry;
    const known = joined.get(o_name);
    if (!known || entry.masking_rule === null) joined.set(o_name, entry);
  }
  return [...joined.values()];
}
