/** Users, roles and departments of the organisation that the user is logged in to. */

import { completed } from '../kernel/records';
import type { User } from '../shell/core/auth';
import { http, pathOf, type Query, type RequestOptions, searchedAt, service, YBI_BASE } from '../shell/core/service';

type Id = string | number;

export interface Department {
  id: Id;
  name: string;
  subs?: Department[];
}

/** A department in a flat list. */
export interface DepartmentRecord {
  id: Id;
  name: string;
  parent?: Id | { id: Id } | null;
}

export interface Role {
  id: Id;
  name: string;
}

interface ListPage<Row> {
  results: Row[];
  count?: number;
  total?: number;
}

/** A whole list comes bare or in one of two wrappings. */
type WholeList<Row> = Row[] | { results: Row[] } | { data: Row[] };

/** On a shared page, the share stands in for the login. */
type ShareQuery = { share_uid?: string };

const USERS = `${YBI_BASE}/user/`;
const DEPARTMENTS = `${YBI_BASE}/department/`;

/** All users, each with little more than a name. It may be long, and is to be read elsewhere than in the page. */
export const getUserSimpleFile = (params: ShareQuery, options: RequestOptions) =>
  service.get<Blob>(`${USERS}simple_list/`, { ...options, params, responseType: 'blob' });

export const getUserList = (query: { p: number; count: number } & Query) => http.records<ListPage<User>>(USERS, query);

export const getRoleList = (query: { p: number; count: number }) =>
  http.records<ListPage<Role>>(`${YBI_BASE}/role/`, query);

export const getDepartmentFullTree = (params?: ShareQuery, options: RequestOptions = {}) =>
  service.get<WholeList<Department>>(`${DEPARTMENTS}full_tree/`, { ...options, params }).then(completed);

/** The people of a department, with `recursive` also those of all departments below it. */
export const readDepartmentUsers = (id: Id, { recursive, ...options }: RequestOptions & { recursive?: boolean } = {}) =>
  service
    .get<WholeList<User>>(pathOf`${YBI_BASE}/department/${id}/users/`, { ...options, params: { recursive } })
    .then(completed);

/** The departments in which the user may manage others. */
export const getManageableDepartmentList = () => http.records<WholeList<DepartmentRecord>>(`${DEPARTMENTS}manageable/`);

interface Place {
  id: Id;
  /** The sibling in front of which it goes; last when null. */
  before_id: Id | null;
}

export const createDepartment = (data: { name: string; parent: Id | null }) =>
  http.post<DepartmentRecord>(DEPARTMENTS, data, { listedAt: `${DEPARTMENTS}full_tree/` });

export const renameDepartment = (id: Id, name: string) =>
  http.patch<DepartmentRecord>(pathOf`${YBI_BASE}/department/${id}/`, { name });

export const deleteDepartment = (id: Id) => service.delete(pathOf`${YBI_BASE}/department/${id}/`);

export const moveDepartment = ({ id, parent_id, before_id }: Place & { parent_id: Id | null }) =>
  http.post(pathOf`${YBI_BASE}/department/${id}/move/`, { parent_id, before_id });

export const createRole = (name: string) =>
  http.post<Role>(`${YBI_BASE}/role/`, { name }, { listedAt: searchedAt(`${YBI_BASE}/role/`) });

export const renameRole = (id: Id, name: string) => http.patch<Role>(pathOf`${YBI_BASE}/role/${id}/`, { name });

export const deleteRole = (id: Id) => service.delete(pathOf`${YBI_BASE}/role/${id}/`);

export const moveRole = ({ id, before_id }: Place) => http.post(pathOf`${YBI_BASE}/role/${id}/move/`, { before_id });

/** What an analysis user can be allowed. */
export const getPermissionOptions = () => http.records<Role[]>(`${USERS}permission_options/`);

export interface OrganisationInfo {
  id: Id;
  name: string;
  code?: string;
  user_count?: number;
  bi_user_count?: number;
  /** How many analysis users it may have. */
  bi_user_limit?: number;
  create_time?: string;
}

export const getOrgList = () => http.records<OrganisationInfo>(`${YBI_BASE}/org/info/`);

export const editOrgName = (data: { name: string }) => http.patch(`${YBI_BASE}/org/update_profile/`, data);

export const createUser = (data: object) => http.post<User>(USERS, data, { listedAt: searchedAt(USERS) });

/** With a `password` alone the user gets a new one. */
export const updateUser = (id: Id, data: object) => http.patch<User>(pathOf`${YBI_BASE}/user/${id}/`, data);

export const deleteUser = (id: Id) => service.delete(pathOf`${YBI_BASE}/user/${id}/`);

/** `yqt_permissions` goes only with type 2, the analysis user. */
export const setYqtType = (data: { ids: Id[]; yqt_type: number; yqt_permissions?: unknown }) =>
  http.post(`${USERS}set_yqt_type/`, data);

export const setUserAdmin = (data: { ids: Id[]; is_admin: boolean }) => http.post(`${USERS}set_admin/`, data);
