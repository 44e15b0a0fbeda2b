/**
 * Explicit permissions of users, departments and roles. Every change names the revision that it is based on, and the
 * server refuses one that is based on an outdated revision (`isPermissionConflict`).
 */
import isEqual from 'lodash/isEqual';
import type { ExplicitPermission, GrantRecord, PrincipalType } from '../../contracts/grants';
import type { Id } from '../../contracts/widget';
import { isRecord, withoutNulls } from '../../kernel/records';
import { failureStatus } from './failures';
import { readGrant } from './grantRecords';
import { http, type Query, service, YBI_BASE } from './service';
import { onLogout, onOrganisationSwitch } from './session';

type Revision = string | number | null | undefined;

export interface ExplicitPermissionChange {
  module: string;
  principal: Principal;
  expectedRevision: Revision;
  changes: { targetType: 'resource' | 'folder'; instanceId: Id; permissions: GrantRecord }[];
}

export interface ExplicitPermissions {
  revision: Revision;
  permissions: ExplicitPermission[];
  /** Undefined where the server doesn't tell. */
  usual?: UsualCodes;
}

/**
 * The codes that are allowed where nobody has set anything, by target ("resource:5") or by principal ("role:4"); "*" is for
 * all others.
 */
export type UsualCodes = Readonly<Record<string, readonly string[] | undefined>>;

interface Principal {
  type: PrincipalType;
  id: Id;
}

type Target = Pick<ExplicitPermission, 'target_type' | 'instance_id' | 'permissions'>;

const EXPLICIT = `${YBI_BASE}/permissions/explicit/`;

let cachedRevision: Revision;
/** Counts what makes a revision that is still on its way to us an old one. */
let announced = 0;
onLogout(() => announceRevision(undefined));
onOrganisationSwitch(() => announceRevision(undefined));

/**
 * The grants that a page shows. The next change is based on them, so that what others have changed since then isn't undone
 * unseen; `isShown` false is for grants that are only looked up on the way.
 */
export async function loadExplicitPermissions(query: Query, { isShown = true } = {}): Promise<ExplicitPermissions> {
  const before = announced;
  const result = normalizeExplicitResult(await http.get(EXPLICIT, query));
  if (isShown && before === announced) announceRevision(result.revision);
  return result;
}

/** The page says why it failed. */
export async function saveExplicitPermissions(change: ExplicitPermissionChange): Promise<ExplicitPermissions> {
  const quiet = { skipErrorMessage: true };
  const result = normalizeExplicitResult(await guarded(() => service.put(`${EXPLICIT}batch/`, change, quiet)));
  announceRevision(result.revision);
  return result;
}

/**
 * Sets the permissions of one target; null when the server's answer doesn't name it. With what its user saw there, `known`,
 * only somebody else's change of the same is a conflict.
 */
export async function upsertRpPt(record: {
  module_type: string;
  principal_type: PrincipalType;
  principal_id: Id;
  target_type: Target['target_type'];
  instance_id: Id;
  permissions: GrantRecord;
  known?: GrantRecord;
  clear_permissions?: Target[];
}): Promise<ExplicitPermission | null> {
  const { module_type: module, target_type, instance_id, permissions, known, clear_permissions = [] } = record;
  const principal = { type: record.principal_type, id: record.principal_id };
  const changes = [
    ...clear_permissions.map(cleared),
    { targetType: target_type, instanceId: instance_id, permissions },
  ];
  const touched = known && [...clear_permissions, { target_type, instance_id, permissions: known }];
  const { permissions: saved } = await inTurn(
    module,
    principal,
    (expectedRevision) => saveExplicitPermissions({ module, principal, expectedRevision, changes }),
    touched,
  );
  return grantOn({ target_type, instance_id }, saved) ?? null;
}

export async function clearExplicitPermissions(record: {
  module: string;
  principalType: PrincipalType;
  principalId: Id;
  permissions: Target[];
}): Promise<ExplicitPermission[]> {
  const { module, principalType, principalId } = record;
  if (!record.permissions.length) return [];
  const principal = { type: principalType, id: principalId };
  const changes = record.permissions.map(cleared);
  const { permissions } = await inTurn(
    module,
    principal,
    (expectedRevision) => saveExplicitPermissions({ module, principal, expectedRevision, changes }),
    record.permissions,
  );
  return permissions;
}

/** Copies the explicit permissions of one principal to others. */
export async function cloneRpPt(record: {
  module_types?: string[];
  principal_type: PrincipalType;
  principal_src: Id;
  principal_dsts?: Id[];
}): Promise<Record<string, unknown>> {
  const { module_types: modules = [], principal_type: type, principal_src, principal_dsts: targetIds = [] } = record;
  return inTurn(modules[0], { type, id: principal_src }, async (expectedRevision) => {
    const principal = { type, sourceId: principal_src };
    const body = { principal, targetIds, modules, expectedRevision };
    const payload = unwrap(await guarded(() => http.post(`${EXPLICIT}copy/`, body)));
    announceRevision(payload.revision as Revision);
    return payload;
  });
}

/** Another user changed permissions after this page had read them. */
export function isPermissionConflict(failure: unknown): boolean {
  return failureStatus(failure) === 409;
}

function cleared({ target_type, instance_id, permissions }: Target) {
  const nothing = Object.fromEntries(Object.keys(permissions).map((code) => [code, null]));
  return { targetType: target_type, instanceId: instance_id, permissions: nothing };
}

let lastChange: Promise<unknown> = Promise.resolve();

/**
 * One change after the other, each on the revision that the one before it has left. Where others have only changed other
 * grants than those that it touches, it goes out again.
 */
function inTurn<Result>(
  module: string | undefined,
  principal: Principal,
  change: (expectedRevision: Revision) => Promise<Result>,
  touched?: readonly Target[],
): Promise<Result> {
  const turn = lastChange.then(async () => {
    const revision = await ensureRevision(module, principal);
    return change(revision).catch(async (failure) => {
      if (!touched || !isPermissionConflict(failure)) throw failure;
      const now = await readGrants(module, principal);
      const isSame = (target: Target) => isEqual(given(grantOn(target, now.permissions)), given(target));
      if (!touched.every(isSame)) throw failure;
      return change(now.revision);
    });
  });
  lastChange = turn.catch(() => {});
  return turn;
}

const readGrants = async (module: string | undefined, { type, id }: Principal): Promise<ExplicitPermissions> =>
  normalizeExplicitResult(await http.get(EXPLICIT, { module, principal_type: type, principal_id: id }));

export const grantOn = (
  { target_type, instance_id }: Pick<Target, 'target_type' | 'instance_id'>,
  grants: readonly ExplicitPermission[],
): ExplicitPermission | undefined =>
  grants.find((grant) => grant.target_type === target_type && String(grant.instance_id) === String(instance_id));

/** A code that is null says as much as one that is absent. */
const given = (target: Pick<Target, 'permissions'> | undefined) => withoutNulls(target?.permissions ?? {});

/** The revision for the next change: the last one known, else the server's. */
async function ensureRevision(module: string | undefined, principal: Principal): Promise<Revision> {
  if (cachedRevision === undefined || cachedRevision === null) {
    cachedRevision = (await readGrants(module, principal)).revision;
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
  announced += 1;
  cachedRevision = revision;
}

function unwrap(reply: unknown): Record<string, unknown> {
  const outer = (reply ?? {}) as Record<string, unknown>;
  return (outer.data ?? outer) as Record<string, unknown>;
}

function normalizeExplicitResult(reply: unknown): ExplicitPermissions {
  const { revision, permissions, usual } = unwrap(reply);
  return {
    revision: revision as Revision,
    permissions: Array.isArray(permissions) ? permissions.flatMap(readGrant) : [],
    usual: isRecord(usual) ? (usual as UsualCodes) : undefined,
  };
}
