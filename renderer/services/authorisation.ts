/** Stored authorisations of the outside applications whose actions the flow service runs. */
import { http, KR_BASE, pathOf, type Query, reading, service } from '../shell/core/service';

type Id = string | number;

export interface Authorisation {
  id: Id;
  label?: string;
  api?: string;
  create_time?: string;
  [field: string]: unknown;
}

export interface AuthorisationList {
  results: Authorisation[];
  count?: number;
}

const AUTH = `${KR_BASE}/auth/`;
const authPath = (id: Id) => AUTH + pathOf`${id}/`;

export const getAuthList = <Reply = AuthorisationList>(params?: Query) => http.records<Reply>(AUTH, params);

export const createAuth = <Reply = Authorisation>(data: object) => service.post<Reply>(AUTH, data, { listedAt: AUTH });

export const updateAuth = <Reply = Authorisation>({ id, data }: { id: Id; data: object }) =>
  service.patch<Reply>(authPath(id), data);

/** What a user fills in for an authorisation: of an application, or of one that is stored. */
export const getFields = <Reply = unknown>(data: { api: string; auth_id?: Id }) =>
  service.post<Reply>(`${AUTH}fields/`, data, reading);

export const getList = <Reply = AuthorisationList | Authorisation[]>({ api }: { api: string }) =>
  http.records<Reply>(AUTH, { api });

/** @public */
export const delAuth = (id: Id) => service.delete(authPath(id));

/** @public */
export const verif = <Reply = unknown>(id: Id) => service.get<Reply>(`${authPath(id)}verify/`);

/** The provider's address at which the user authorises the application. */
export const getOauthUrl = (api: string) => service.post<{ url: string }>(`${AUTH}oauth_url/`, { api }, reading);

export const getOauthUrlIdApi = ({ api, auth_id }: { api: string; auth_id: Id }) =>
  service.post<{ url: string }>(`${AUTH}oauth_url/`, { api, auth_id }, reading);

/** The server's description of a failed authorisation. */
export const getErrorAPI = ({ ek }: { ek: string }) =>
  service.post<{ error?: string }>('/sys/get_error/', { ek }, reading);
