/**
 * What users, departments and roles may do, as the server knows it. Changes are made with `shell/core/explicitPermissions`.
 */
import type { ExplicitPermission, PrincipalType, TargetKey } from '../contracts/grants';
import { loadExplicitPermissions, type UsualCodes } from '../shell/core/explicitPermissions';
import { http, pathOf, service, YBI_BASE } from '../shell/core/service';

type Id = string | number;

const PERMISSIONS = `${YBI_BASE}/permissions/`;
const EFFECTIVE = `${PERMISSIONS}effective/`;

/** Modules with their operations; the record itself or in `data`. */
export const getPermissionCatalog = <Reply = unknown>() => http.get<Reply>(`${PERMISSIONS}catalog/`);

/** The folders and records of a module to which permissions can be given. */
export const getPermissionResources = <Reply = unknown>(query: { module: string }) =>
  http.get<Reply>(`${PERMISSIONS}resources/`, query);

/** The server's verdict on one target for one user. */
export interface EffectivePermission {
  resource: {
    id: Id;
    nodeType?: string;
    isRoot?: boolean;
    resourceType?: string;
    metadata?: { type?: string | number; pcShow?: boolean; mobileShow?: boolean };
  };
  capabilities: Record<string, Verdict | undefined>;
  /** The rules that reach the user on the target by a department or a role: a grant's, with their `source`. */
  special?: unknown;
}

export interface Verdict {
  allowed: boolean;
  /** Whose grant has decided; nobody's where there is none. */
  source?: { principalType?: PrincipalType | 'dept' | null; principalName?: string; inherited?: boolean };
}

/** What a user may do in a module, whatever gives the right. */
export async function getEffectivePermissions(query: { module: string; user_id: Id }): Promise<EffectivePermission[]> {
  const answer = await http.get<EffectivePermission[] | { results?: EffectivePermission[] }>(EFFECTIVE, query);
  const list = Array.isArray(answer) ? answer : answer?.results;
  return Array.isArray(list) ? list : [];
}

export type UserVerdict = EffectivePermission & { user: { id: Id; name?: string; username?: string } };

/** What each user may do with one target. */
export const getUsersOfTarget = (query: {
  module: string;
  target: TargetKey;
  p: number;
  count: number;
  search?: string;
}) => http.get<{ results: UserVerdict[]; count: number }>(EFFECTIVE, query);

/** The grants of one principal, for a department also of those above it, or everybody's on the named targets. */
type GrantQuery = { module: string } & (
  | { principal_type: PrincipalType; principal_id: Id; with_parents?: boolean }
  | { targets: string }
);

export const getExplicitPermissions = (
  query: GrantQuery,
  options?: { isShown: boolean },
): Promise<{ permissions: ExplicitPermission[]; usual?: UsualCodes }> => loadExplicitPermissions(query, options);

/** The logged-in user's rights to a published item; the record itself or in `data`. What was to be shown tells of failures. */
export const getPermissionByItemId = <Reply = unknown>(id: Id) =>
  service.get<Reply>(pathOf`${YBI_BASE}/permissions/item/${id}/`, { skipErrorMessage: true });

export const getPermissionByFormId = <Reply = unknown>(id: Id) =>
  http.get<Reply>(pathOf`${YBI_BASE}/permissions/form/${id}/`);
