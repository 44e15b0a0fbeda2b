/** Actions of the flow service. */
import { KR_BASE, reading, service } from '../shell/core/service';

export interface ActionQuery {
  is_trigger?: boolean | number;
  api: string;
}

/** @public */
export const getActionsimplelist = <Reply = unknown>({ is_trigger, api }: ActionQuery) =>
  service.get<Reply>(`${KR_BASE}/action/simplelist/`, { params: { is_trigger, api } });

/**
 * Goes out as a post, with both names in the body rather than in the address, and takes the shared
 * `reading` options along.
 */
export const getInfoAPI = <Reply = unknown>({ api, action }: { api: string; action: string }) =>
  service.post<Reply>(`${KR_BASE}/action/info/`, { api, action }, reading);
