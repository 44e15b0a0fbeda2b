import { PERMISSIONS } from '../../renderer/contracts/permissions';
import { type Account, departments, roles } from '../data/company';
import { reply } from '../http';
import type { SampleServer } from '../server';

interface ExplicitPermission {
  target_type: string;
  instance_id: string | number;
  permissions: Record<string, unknown>;
}

export interface PermissionsControl {
  /** Counts the changes of explicit permissions. A change that is based on an older one is refused. */
  revision: number;
  /** What each account may use, as its permission summary lists it. */
  summary(account: Account): { productCodes: string[]; operationCodes: string[] };
}

// Staff work with data, forms and agents; the console is for administrators.
const ADMINISTRATION = [
  'm_user',
  'm_dept',
  'm_role',
  'm_permission',
  'm_session',
  'm_appearance',
  'm_watermark',
  'm_org',
  'm_log',
  'm_recycle',
  'm_user_extension',
  'm_notice',
  'm_ai_llm',
  'm_ai_channel',
];
const VIEWER = ['m_report', 'm_dashboard', 'm_portal'];

const OPERATIONS = [{ key: 'system_management', name: '系统管理' }];
const CONTENT_RIGHTS = ['read', 'export', 'print', 'add', 'edit', 'delete', 'import'];

/** Which features an account may use, and the explicit permissions of users, departments and roles. */
export function permissionRoutes(server: SampleServer): PermissionsControl {
  const control: PermissionsControl = { revision: 1, summary };
  const explicit = new Map<string, ExplicitPermission[]>();
  const keyOf = (module: unknown, type: unknown, id: unknown) => `${module}/${type}/${id}`;
  const outdated = (expected: unknown) => expected !== undefined && expected !== null && expected !== control.revision;
  const conflict = () =>
    reply(409, { code: 'revision_conflict', detail: '权限已被其他人修改，请刷新后重试', revision: control.revision });

  server.get('/api/yqt/permissions/summary/', ({ account }) => {
    return { data: { ...summary(account), revision: control.revision, modules: {} } };
  });
  server.get('/api/yqt/permissions/explicit/', ({ query }) => {
    const permissions = explicit.get(keyOf(query.module, query.principal_type, query.principal_id)) ?? [];
    return { revision: control.revision, permissions };
  });
  server.get('/api/yqt/permissions/catalog/', () => ({
    data: { revision: control.revision, categories: [{ key: 'operation', kind: 'operation', groups: OPERATIONS }] },
  }));
  server.get('/api/yqt/permissions/resources/', ({ query, organisationId }) =>
    resourcesOf(String(query.module), organisationId),
  );
  server.get('/api/yqt/permissions/effective/', ({ query, organisationId }) => {
    const module = String(query.module);
    const own = explicit.get(keyOf(module, 'user', query.user_id)) ?? [];
    const user = server.areas.accounts.peopleOf(organisationId).find(({ id }) => String(id) === query.user_id);
    const code = module.startsWith('operation:') ? 'grant' : 'manage';
    return resourcesOf(module, organisationId).map((resource) => {
      const granted = own.find(({ instance_id }) => String(instance_id) === String(resource.id))?.permissions[code];
      const allowed = granted ? granted === 'allow' : user?.role === 'administrator';
      const source = { principalType: granted ? 'user' : 'role', inherited: false };
      return { resource, capabilities: { [code]: { allowed, source } }, special: null };
    });
  });
  for (const kind of ['item', 'form']) {
    server.get(`/api/yqt/permissions/${kind}/:id/`, ({ account }) => ({
      data: Object.fromEntries(CONTENT_RIGHTS.map((right) => [right, right === 'read' || account.role !== 'viewer'])),
    }));
  }
  server.route('PUT', '/api/yqt/permissions/explicit/batch/', ({ body }) => {
    if (outdated(body.expectedRevision)) return conflict();
    const { module, principal, changes } = body as unknown as {
      module: string;
      principal: { type: string; id: string | number };
      changes: { targetType: string; instanceId: string | number; permissions: Record<string, unknown> }[];
    };
    const key = keyOf(module, principal.type, principal.id);
    const entries = [...(explicit.get(key) ?? [])];
    for (const change of changes) {
      const same = (entry: ExplicitPermission) =>
        entry.target_type === change.targetType && String(entry.instance_id) === String(change.instanceId);
      const index = entries.findIndex(same);
      const values = Object.entries({ ...entries[index]?.permissions, ...change.permissions });
      const changed: ExplicitPermission = {
        target_type: change.targetType,
        instance_id: change.instanceId,
        permissions: Object.fromEntries(values.filter(([, value]) => value !== null)),
      };
      if (index < 0) entries.push(changed);
      else entries[index] = changed;
    }
    explicit.set(key, entries);
    control.revision += 1;
    return { revision: control.revision, permissions: entries };
  });
  server.post('/api/yqt/permissions/explicit/copy/', ({ body }) => {
    if (outdated(body.expectedRevision)) return conflict();
    const { principal, targetIds, modules } = body as unknown as {
      principal: { type: string; sourceId: string | number };
      targetIds: (string | number)[];
      modules: string[];
    };
    for (const module of modules) {
      const entries = explicit.get(keyOf(module, principal.type, principal.sourceId)) ?? [];
      for (const id of targetIds) explicit.set(keyOf(module, principal.type, id), structuredClone(entries));
    }
    control.revision += 1;
    return { revision: control.revision, copied: targetIds.length };
  });
  return control;
}

/** To what a permission of the module can be given. */
function resourcesOf(module: string, organisationId: number) {
  const node = { nodeType: 'resource', isRoot: false, parentId: null as string | number | null };
  if (module === 'personnel_role') return roles.map((role) => ({ ...node, ...role }));
  if (module === 'personnel_department') {
    return departments
      .filter(({ organisation }) => organisation === organisationId)
      .map(({ id, name, parent }) => ({ ...node, id, name, parentId: parent }));
  }
  if (module !== 'operation:system_management') return [];
  return ADMINISTRATION.flatMap((code) => [
    { ...node, id: code, name: code, nodeType: 'folder' },
    ...Object.values(PERMISSIONS[code as keyof typeof PERMISSIONS]).map((feature: string) => ({
      ...node,
      id: feature,
      name: feature,
      parentId: code,
    })),
  ]);
}

function summary(account: Account) {
  const modules = Object.entries(PERMISSIONS).filter(([module]) => {
    if (account.role === 'administrator') return true;
    return account.role === 'viewer' ? VIEWER.includes(module) : !ADMINISTRATION.includes(module);
  });
  const features = account.role === 'viewer' ? [] : modules.flatMap(([, actions]) => Object.values(actions));
  return { productCodes: modules.map(([module]) => module), operationCodes: features };
}
