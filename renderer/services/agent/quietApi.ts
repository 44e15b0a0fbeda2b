import { type RequestOptions, service } from '../../shell/core/service';
import { createAgentApi } from '.';

const quietly = (options?: RequestOptions): RequestOptions => ({ ...options, skipErrorMessage: true });

/**
 * The agent service without the shared client's own messages: for what loads in the background, and for calls whose
 * failure the page tells in its own words.
 */
export const quietAgentApi = createAgentApi({
  defaults: service.defaults,
  get: (url, options) => service.get(url, quietly(options)),
  delete: (url, options) => service.delete(url, quietly(options)),
  post: (url, data, options) => service.post(url, data, quietly(options)),
  put: (url, data, options) => service.put(url, data, quietly(options)),
  patch: (url, data, options) => service.patch(url, data, quietly(options)),
});

/** What the server answered to a refused call, however the shared client hands it over; `error` is meant for the user. */
export function refusalOf<Details extends object>(failure: unknown): Partial<Details> & { error?: string } {
  const { response } = (failure ?? {}) as { response?: { data?: unknown } };
  const body = (response?.data ?? failure) as (Partial<Details> & { error?: unknown }) | undefined;
  return { ...(body as Partial<Details>), error: typeof body?.error === 'string' ? body.error : undefined };
}
