/**
 * Explicit permissions of users, departments and roles. Every change names the revision that it is based on, and the
 * server refuses one that is based on an outdated revision (`isPermissionConflict`).
 */
import { failureStatus } from './failures';
import { http, YBI_BASE } from './service';
import { onLogout, onOrganisationSwitch } from './session';

type Id = string | number;
type Revision = string | number | null | undefined;
type PrincipalType = 'user' | 'department' | 'role';

/** Permission code to value; null takes an explicit value away. */
export type PermissionValues = Record<string, unknown>;

export interface ExplicitPermissionChange {
  module: string;
  principal: { type: PrincipalType; id: Id };
  expectedRevision: Revision;
  changes: { targetType: 'resource' | 'folder'; instanceId: Id; permissions: PermissionValues }[];
}

export interface SavedPermission {
  target_type: 'resource' | 'folder';
  instance_id: Id;
  permissions: PermissionValues;
}

export interface ExplicitPermissions {
  revision: Revision;
  permissions: SavedPermission[];
}

interface Principal {
  principal_type: PrincipalType;
  principal_id: Id;
}

const EXPLICIT = `${YBI_BASE}/permissions/explicit/`;

let cachedRevision: Revision;
onLogout(() => announceRevision(undefined));
onOrganisationSwitch(() => announceRevision(undefined));

export async function saveExplicitPermissions(change: ExplicitPermissionChange): Promise<ExplicitPermissions> {
  const result = normalizeExplicitResult(await guarded(() => http.put(`${EXPLICIT}batch/`, change)));
  announceRevision(result.revision);
  return result;
}

/** Sets the permissions of one target; null when the server's answer doesn't name it. */
export async function upsertRpPt(
  record: Principal & {
    module_type: string;
    target_type: SavedPermission['target_type'];
    instance_id: Id;
    permissions: PermissionValues;
    clear_permissions?: SavedPermission[];
  },
): Promise<SavedPermission | null> {
  const { module_type: module, target_type, instance_id, permissions, clear_permissions = [] } = record;
  const { permissions: saved } = await saveExplicitPermissions({
    module,
    principal: { type: record.principal_type, id: record.principal_id },
    expectedRevision: await ensureRevision(module, record),
    changes: [...clear_permissions.map(cleared), { targetType: target_type, instanceId: instance_id, permissions }],
  });
  const isTarget = (entry: SavedPermission) =>
    entry.target_type === target_type && String(entry.instance_id) === String(instance_id);
  return saved.find(isTarget) ?? null;
}

export async function clearExplicitPermissions(record: {
  module: string;
  principalType: PrincipalType;
  principalId: Id;
  permissions: SavedPermission[];
}): Promise<SavedPermission[]> {
  const { module, principalType, principalId } = record;
  if (!record.permissions.length) return [];
  const { permissions } = await saveExplicitPermissions({
    module,
    principal: { type: principalType, id: principalId },
    expectedRevision: await ensureRevision(module, { principal_type: principalType, principal_id: principalId }),
    changes: record.permissions.map(cleared),
  });
  return permissions;
}

/** Copies the explicit permissions of one principal to others. */
export async function cloneRpPt(record: {
  module_types?: string[];
  principal_type: PrincipalType;
  principal_src: Id;
  principal_dsts?: Id[];
}): Promise<Record<string, unknown>> {
  const { module_types: modules = [], principal_type, principal_src, principal_dsts: targetIds = [] } = record;
  const expectedRevision = await ensureRevision(modules[0], { principal_type, principal_id: principal_src });
  const payload = unwrap(
    await guarded(() =>
      http.post(`${EXPLICIT}copy/`, {
        principal: { type: principal_type, sourceId: principal_src },
        targetIds,
        modules,
        expectedRevision,
      }),
    ),
  );
  announceRevision(payload.revision as Revision);
  return payload;
}

/** Another user changed permissions after this page had read them. */
export function isPermissionConflict(failure: unknown): boolean {
  return failureStatus(failure) === 409;
}

function cleared({ target_type, instance_id, permissions }: SavedPermission) {
  const nothing = Object.fromEntries(Object.keys(permissions).map((code) => [code, null]));
  return { targetType: target_type, instanceId: instance_id, permissions: nothing };
}

/** The revision for the next change: the last one known, else the server's. */
async function ensureRevision(module: string | undefined, principal: Principal): Promise<Revision> {
  if (cachedRevision === undefined || cachedRevision === null) {
    const { principal_type, principal_id } = principal;
    const reply = await http.get(EXPLICIT, { module, principal_type, principal_id });
    cachedRevision = normalizeExplicitResult(reply).revision;
  }
  return cachedRevision;
}

async function guarded(request: () => Promise<unknown>): Promise<unknown> {
  try {
    return await request();
  } catch (failure) {
    if (isPermissionConflict(failure)) announceRevision(undefined);
    throw failure;
  }
}

function announceRevision(revision: Revision): void {
  cachedRevision = revision;
}

function unwrap(reply: unknown): Record<string, unknown> {
  const outer = (reply ?? {}) as Record<string, unknown>;
  return (outer.data ?? outer) as Record<string, unknown>;
}

function normalizeExplicitResult(reply: unknown): ExplicitPermissions {
  const { revision, permissions } = unwrap(reply);
  return { revision: revision as Revision, permissions: Array.isArray(permissions) ? permissions : [] };
}
