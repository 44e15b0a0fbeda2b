/** The data of live HTML pages. */
import { type RequestOptions, service, YBI_BASE } from '../shell/core/service';

const RUNTIME = `${YBI_BASE}/html-bi-runtime`;

export interface RuntimeOptions {
  signal?: AbortSignal;
  /** Of a shared view, in place of a login. */
  shareToken?: string;
}

const SHORT_MS = 30_000;
const LONG_MS = 60_000;

/** Whoever asks shows what went wrong in the page's own place. */
const options = ({ signal, shareToken }: RuntimeOptions, timeout: number): RequestOptions => ({
  signal,
  timeout,
  skipErrorMessage: true,
  ...(shareToken && { headers: { Authorization: `ShareToken ${shareToken}` } }),
});

/** The rows of one component. */
export const postHtmlBiQuery = <Reply>(query: object, how: RuntimeOptions) =>
  service.post<Reply>(`${RUNTIME}/query/`, query, options(how, SHORT_MS));

export const postHtmlBiQueries = <Reply>(queries: object, how: RuntimeOptions) =>
  service.post<Reply>(`${RUNTIME}/query-batch/`, queries, options(how, LONG_MS));

export const postHtmlBiParameters = <Reply>(request: object, how: RuntimeOptions) =>
  service.post<Reply>(`${RUNTIME}/parameters/`, request, options(how, SHORT_MS));
