/** The data of live HTML pages. */
import type { Id } from '../contracts/widget';
import { requestWithCacheRetry } from '../shell/core/cacheRetry';
import { pathOf, type RequestOptions, reading, service, YBI_BASE } from '../shell/core/service';
import type { ReportRecord } from './bi';

const RUNTIME = `${YBI_BASE}/html-bi-runtime`;

/** How those ask who have no login. */
export interface GuestAccess {
  /** Of a shared view. */
  shareToken?: string;
  /** The header of an agent's chat for customers. */
  authorization?: string;
}

export interface RuntimeOptions extends GuestAccess {
  signal?: AbortSignal;
}

const SHORT_MS = 30_000;
const LONG_MS = 60_000;

/** Whoever asks shows what went wrong in the page's own place. */
function options({ signal, shareToken, authorization }: RuntimeOptions, timeout: number): RequestOptions {
  const own = authorization ?? (shareToken && `ShareToken ${shareToken}`);
  return { ...reading, signal, timeout, skipErrorMessage: true, ...(own && { headers: { Authorization: own } }) };
}

/** The rows of one component. */
export const postHtmlBiQuery = <Reply>(query: object, how: RuntimeOptions) =>
  requestWithCacheRetry(() => service.post<Reply>(`${RUNTIME}/query/`, query, options(how, SHORT_MS)));

export const postHtmlBiQueries = <Reply>(queries: object, how: RuntimeOptions) =>
  requestWithCacheRetry(() => service.post<Reply>(`${RUNTIME}/query-batch/`, queries, options(how, LONG_MS)));

export const postHtmlBiParameters = <Reply>(request: object, how: RuntimeOptions) =>
  service.post<Reply>(`${RUNTIME}/parameters/`, request, options(how, SHORT_MS));

/** A report with the hash of its content, as live pages have it. */
export interface HtmlBiReport extends ReportRecord {
  content_hash?: string;
}

interface DocumentChange {
  setting: object;
  /** What its author has seen: the server refuses to replace anything else ("content_conflict"). */
  expected_content_hash?: string;
}

export const saveHtmlBiDocument = (id: Id, change: DocumentChange) =>
  service.patch<HtmlBiReport>(pathOf`${YBI_BASE}/report/${id}/`, change, { skipErrorMessage: true });

export interface HtmlBiPreflight {
  publish_status?: string;
  ready?: boolean;
  issues?: { code?: string; message: string }[];
}

/** Whether a page could be published as it is. */
export const getHtmlBiPreflight = (id: Id) =>
  service.get<HtmlBiPreflight>(pathOf`${YBI_BASE}/report/${id}/html_bi_preflight/`, { skipErrorMessage: true });

/** Notes that somebody has taken a picture of a page. */
export const recordHtmlBiSnapshot = (id: Id, type: 'png' | 'pdf') =>
  service.post(pathOf`${YBI_BASE}/report/${id}/html_bi_snapshot/`, { type }, { skipErrorMessage: true });
