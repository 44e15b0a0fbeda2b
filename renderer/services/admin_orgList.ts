/** The organisations of a self-hosted server. */
import { completed, normalizeListResponse } from '../kernel/records';
import type { User } from '../shell/core/auth';
import { ADMIN_BASE, pathOf, serviceAdmin } from '../shell/core/service';

type Id = string | number;

/**
 * Ends in a slash because callers append the next part directly: `set_admin/` after the path of
 * organisation 7 gives `/org/7/set_admin/`.
 */
const orgPath = (id: Id) => pathOf`${ADMIN_BASE}/org/${id}/`;

export interface ServerOrganisation {
  id: Id;
  code: string;
  name: string;
  /** How many analysis users it may have. */
  bi_user_limit: number;
  admins: User[];
  /** A text for servers that send no `admins`. */
  orgAdmin?: string;
}

/** Those whose name has this text, or all. */
export const getServerOrganisations = async (query?: { name?: string }) =>
  normalizeListResponse<ServerOrganisation>(completed(await serviceAdmin.get(`${ADMIN_BASE}/org/`, { params: query })));

/**
 * The reply may be a bare list or an object with `results`, and it is passed on as it came.
 * Callers have to handle both, unlike those of `getServerOrganisations`.
 */
export const orgUserList = (query: { search?: string }, orgId: Id) =>
  serviceAdmin.get<User[] | { results: User[] }>(`${orgPath(orgId)}users/`, { params: query }).then(completed);

export const addOrgList = <Reply = unknown>(data: {
  code: string;
  name: string;
  /**
   * Ids go out here, while `ServerOrganisation` holds whole users under the same name, so a record
   * that was read can't be sent back unchanged.
   */
  admins: Id[];
  bi_user_limit: number;
}) => serviceAdmin.post<Reply>(`${ADMIN_BASE}/org/`, data, { listedAt: `${ADMIN_BASE}/org/` });

export const updateOrgList = <Reply = unknown>(data: object, orgId: Id) =>
  serviceAdmin.patch<Reply>(orgPath(orgId), data);

export const setAdmin = (data: { ids: Id[]; is_admin: boolean }, orgId: Id) =>
  serviceAdmin.post(`${orgPath(orgId)}set_admin/`, data);

export const removeUsers = (orgId: Id, data: { ids: Id[] }) =>
  serviceAdmin.post(`${orgPath(orgId)}remove_users/`, data);
