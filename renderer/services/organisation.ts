/** Users, roles and departments of the organisation that the user is logged in to. */
import type { User } from '../shell/core/auth';
import { http, pathOf, type Query, type RequestOptions, service, YBI_BASE } from '../shell/core/service';

type Id = string | number;

export interface Department {
  id: Id;
  name: string;
  subs?: Department[];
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

/** All users, each with little more than a name. */
export const getUserSimpleList = (query?: ShareQuery) => http.get<WholeList<User>>(`${USERS}simple_list/`, query);

export const getUserList = (query: { p: number; count: number } & Query) => http.get<ListPage<User>>(USERS, query);

export const getRoleList = (query: { p: number; count: number }) =>
  http.get<ListPage<Role>>(`${YBI_BASE}/role/`, query);

export const getDepartmentFullTree = (query?: ShareQuery) =>
  http.get<WholeList<Department>>(`${DEPARTMENTS}full_tree/`, query);

/** The people of a department, with `recursive` also those of all departments below it. */
export const readDepartmentUsers = (id: Id, { recursive, ...options }: RequestOptions & { recursive?: boolean } = {}) =>
  service.get<WholeList<User>>(pathOf`${YBI_BASE}/department/${id}/users/`, { ...options, params: { recursive } });

/** The departments in which the user may manage others. */
export const getManageableDepartmentList = () =>
  http.get<WholeList<{ id: Id; name: string; parent?: Id | { id: Id } | null }>>(`${DEPARTMENTS}manageable/`);

export const createUser = (data: object) => http.post<User>(USERS, data);

/** With a `password` alone the user gets a new one. */
export const updateUser = (id: Id, data: object) => http.patch<User>(pathOf`${YBI_BASE}/user/${id}/`, data);

export const deleteUser = (id: Id) => service.delete(pathOf`${YBI_BASE}/user/${id}/`);

/** `yqt_permissions` goes only with type 2, the analysis user. */
export const setYqtType = (data: { ids: Id[]; yqt_type: number; yqt_permissions?: unknown }) =>
  http.post(`${USERS}set_yqt_type/`, data);

export const setUserAdmin = (data: { ids: Id[]; is_admin: boolean }) => http.post(`${USERS}set_admin/`, data);
