/**
 * What users, departments and roles may do, as the server knows it. Changes are made with `shell/core/explicitPermissions`.
 */
import type { SavedPermission } from '../shell/core/explicitPermissions';
import { http, pathOf, YBI_BASE } from '../shell/core/service';

type Id = string | number;

const PERMISSIONS = `${YBI_BASE}/permissions/`;

/** Modules with their operations; the record itself or in `data`. */
export const getPermissionCatalog = <Reply = unknown>() => http.get<Reply>(`${PERMISSIONS}catalog/`);

/** The folders and records of a module to which permissions can be given. */
export const getPermissionResources = <Reply = unknown>(query: { module: string }) =>
  http.get<Reply>(`${PERMISSIONS}resources/`, query);

/** What a user may do in a module, whatever gives the right. */
export const getEffectivePermissions = <Reply = unknown>(query: { module: string; user_id: Id }) =>
  http.get<Reply>(`${PERMISSIONS}effective/`, query);

export const getExplicitPermissions = (query: { module: string; principal_type: string; principal_id: Id }) =>
  http.get<{ permissions: SavedPermission[] }>(`${PERMISSIONS}explicit/`, query);

/** The logged-in user's rights to a published item; the record itself or in `data`. */
export const getPermissionByItemId = <Reply = unknown>(id: Id) =>
  http.get<Reply>(pathOf`${YBI_BASE}/permissions/item/${id}/`);

export const getPermissionByFormId = <Reply = unknown>(id: Id) =>
  http.get<Reply>(pathOf`${YBI_BASE}/permissions/form/${id}/`);
