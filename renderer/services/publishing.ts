/** Who wants to publish what in the data portal, and who has allowed it. */
import type { Id } from '../contracts/widget';
import { normalizeListResponse } from '../kernel/records';
import { http, pathOf, service, YBI_BASE } from '../shell/core/service';

export interface PublishTarget {
  report_name: string;
  folder_id: Id;
  folder_name: string | null;
}

/** `publish_info`: where an item is to stand, and on what. */
export interface Publication {
  targets?: PublishTarget[];
  pc_show: boolean;
  mobile_show: boolean;
  note: string;
  /** For a single page of an ad-hoc analysis. */
  ad_hoc_page_id?: string;
}

export interface PublishRecord {
  id: Id;
  instance_name: string;
  /** 0 data sheet, 1 analysis, 2 spreadsheet report, 3 form. */
  instance_type: number;
  instance_id: Id;
  /** 0 asks for publication, 1 asks to withdraw one; others are published. */
  type: number;
  publish_info?: Publication;
  user_name?: string;
  is_read?: boolean;
  create_time?: string;
}

type ItemKind = 'report' | 'form';
/** Newer servers tell the status that the item has now. */
type Status = { publish_status?: number } | undefined;

const itemPath = (kind: ItemKind, id: Id) => `${YBI_BASE}/${kind}/${pathOf`${id}/`}`;

export const applyPublish = (kind: ItemKind, { id, params }: { id: Id; params: { publish_info: Publication } }) =>
  http.post<Status>(`${itemPath(kind, id)}publish/`, params);

export const cancelPublish = (kind: ItemKind, { id, params }: { id: Id; params: object }) =>
  http.post<Status>(`${itemPath(kind, id)}cancel_publish/`, params);

const requestPath = (id: Id) => pathOf`${YBI_BASE}/publish_request/${id}/`;

export const getPublishRecordDetail = ({ id }: { id: Id }) => http.records<PublishRecord>(requestPath(id));
/** Whoever calls these three shows the refusal. */
const quiet = { skipErrorMessage: true };
export const acceptPublishRequest = ({ id, params }: { id: Id; params: { publish_info: Partial<Publication> } }) =>
  service.post(`${requestPath(id)}accept/`, params, quiet);
export const denyPublishRequest = ({ id, params }: { id: Id; params: { note: string } }) =>
  service.post(`${requestPath(id)}deny/`, params, quiet);
export const removePublishRecord = ({ id }: { id: Id }) => service.delete(requestPath(id), quiet);
export const markPendingRecordAsRead = ({ id }: { id: Id }) => http.post(`${requestPath(id)}read/`);

/** What can stand in the portal. */
export interface PublishedItem {
  id: Id;
  name: string;
  type: number;
  /** Who has published it. */
  user?: string;
}

const publishedIn = async (kind: ItemKind) =>
  normalizeListResponse<PublishedItem>(await http.records(`${YBI_BASE}/${kind}/public_list/`));
/** @public */
export const getReportPubliclist = () => publishedIn('report');
export const getFormPubliclist = () => publishedIn('form');
