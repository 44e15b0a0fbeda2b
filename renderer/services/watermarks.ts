/** The watermarks that administrators lay over reports and data. */
import type { Id } from '../contracts/widget';
import { normalizeListResponse } from '../kernel/records';
import { http, orNothing, pathOf, type Query, service, YBI_BASE } from '../shell/core/service';

export interface Watermark {
  id: Id;
  name: string;
  enabled: boolean;
  /** 0 a text, 1 a picture. */
  watermark_type: number;
  content: string;
  font_family: string;
  font_size: number;
  font_bold: boolean;
  font_italic: boolean;
  font_underline: boolean;
  font_color: string;
  angle: number;
  /** From 0 to 1. */
  opacity: number;
  /** The room that one picture or text has. */
  cell_row: number;
  cell_col: number;
  image: string;
  image_size: number;
  scope: { portal_ids: Id[]; sheet_ids: Id[]; user_ids: Id[] };
}

/** The watermark that an administrator laid over a folder, as servers send it. */
export type WatermarkReference = Id | { id?: Id } | null;

export const watermarkIdOf = (reference: WatermarkReference | undefined): Id | undefined =>
  (typeof reference === 'object' ? reference?.id : reference) || undefined;

const WATERMARKS = `${YBI_BASE}/watermark/`;
const watermarkPath = (id: Id) => pathOf`${YBI_BASE}/watermark/${id}/`;

/** @public */
export const getWatermarkList = async (query?: Query) =>
  normalizeListResponse<Watermark>(await http.records(WATERMARKS, query));
export const setWatermark = (watermark: Omit<Watermark, 'id' | 'image_size'>) =>
  http.post<Watermark>(WATERMARKS, watermark, { listedAt: WATERMARKS });
/** For those who show something under it: a failure is theirs alone. */
export const getWatermarkDetail = (id: Id) =>
  service.get<Partial<Watermark>>(watermarkPath(id), { skipErrorMessage: true });
export const partialUpdateWatermark = (id: Id, changes: Partial<Watermark>) =>
  http.patch<Watermark>(watermarkPath(id), changes);

/** The organisation's own one; null before anybody has made it. */
export const getDefaultWatermark = () => service.get<Watermark | null>(`${WATERMARKS}default/`, orNothing);

/** All that the watermark applies to: whoever is not named loses it. */
interface Binding {
  ids: Id[];
  watermark_id: Id;
}

export const setPortalWatermark = (binding: Binding) => http.post(`${WATERMARKS}portal/`, binding);
export const setPublicsheetWatermark = (binding: Binding) => http.post(`${WATERMARKS}datasheets/`, binding);
export const setUserWatermark = (binding: Binding) => http.post(`${WATERMARKS}users/`, binding);
