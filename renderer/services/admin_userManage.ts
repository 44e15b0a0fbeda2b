/** The accounts of a self-hosted server. */
import { completed } from '../kernel/records';
import { ADMIN_BASE, pathOf, type Query, searchedAt, serviceAdmin } from '../shell/core/service';

type Id = string | number;

/**
 * The closing slash matters: `reset_password/` and `modify/` are appended without one of their
 * own.
 */
const accountPath = (id: Id) => pathOf`${ADMIN_BASE}/account/${id}/`;

export const getAccountList = <Reply = unknown>(query?: Query) =>
  serviceAdmin.get<Reply>(`${ADMIN_BASE}/account/`, { params: query }).then(completed);

/**
 * New accounts are posted to `account/add/` but listed at `account/`, so `listedAt` has to name
 * the list separately.
 */
export const addAccount = <Reply = unknown>(data: object) =>
  serviceAdmin.post<Reply>(`${ADMIN_BASE}/account/add/`, data, { listedAt: searchedAt(`${ADMIN_BASE}/account/`) });

export const resetAccountPassword = <Reply = unknown>(data: object, id: Id) =>
  serviceAdmin.post<Reply>(`${accountPath(id)}reset_password/`, data);

export const updateAccount = <Reply = unknown>(id: Id, data: object) =>
  serviceAdmin.post<Reply>(`${accountPath(id)}modify/`, data);

/**
 * Patches the account itself, while `updateAccount` posts to `modify/` below it. Nothing is added
 * to `data`, so the caller has to put the field that disables the account into it.
 */
export const disableAccount = <Reply = unknown>(id: Id, data: object) =>
  serviceAdmin.patch<Reply>(accountPath(id), data);

export const deleteAccount = <Reply = unknown>(id: Id) => serviceAdmin.delete<Reply>(accountPath(id));

/** The logged-in account changes its own password. The dialog says itself why that was refused. */
export const adminChangePassword = (passwords: { o_password: string; n_password: string }) =>
  serviceAdmin.post(`${ADMIN_BASE}/account/change_password/`, passwords, { skipErrorMessage: true });
