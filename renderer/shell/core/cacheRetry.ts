/** A data request answered with 202 "pending" or 560 is no failure: the server is still filling its cache. */
import type { RequestFailure } from './service';

const DEFAULT_RETRY_AFTER_MS = 1000;
const CACHE_RETRY_DELAYS = [1000, 2000, 3000, 5000];
const CACHE_RETRY_TIMEOUT = 30 * 60_000;

type Failure = Partial<Pick<RequestFailure, 'response' | 'retryAfterMs'>> | null | undefined;

export function isCachePendingError(failure: unknown): boolean {
  const response = (failure as Failure)?.response;
  return response?.status === 560 || (response?.status === 202 && field(response.data, 'status') === 'pending');
}

export function getCacheRetryAfterMs(failure: unknown): number {
  const { retryAfterMs, response } = (failure as Failure) ?? {};
  const seconds = response?.headers['retry-after'];
  const asked = Number(
    retryAfterMs ??
      field(response?.data, 'retry_after_ms') ??
      (seconds === undefined ? undefined : Number(seconds) * 1000),
  );
  return Number.isFinite(asked) && asked > 0 ? asked : DEFAULT_RETRY_AFTER_MS;
}

/** Starts the request again until the server has filled its cache. Pass `skipErrorMessage`, so that waiting stays quiet. */
export async function requestWithCacheRetry<Result>(
  request: () => Promise<Result>,
  { timeoutMs = CACHE_RETRY_TIMEOUT }: { timeoutMs?: number } = {},
): Promise<Result> {
  const start = Date.now();
  for (let attempt = 0; ; attempt++) {
    try {
      return await request();
    } catch (failure) {
      if (!isCachePendingError(failure) || Date.now() - start >= timeoutMs) throw failure;
      const step = CACHE_RETRY_DELAYS[Math.min(attempt, CACHE_RETRY_DELAYS.length - 1)]!;
      await new Promise((resolve) => setTimeout(resolve, Math.max(getCacheRetryAfterMs(failure), step)));
    }
  }
}

/** Make the body once, before the retries: by its `rid` the server finds the cache entry that it is filling. */
export function withStableCacheRid<Body extends object>(body?: Body): Body & { rid?: string } {
  const copy: Body & { rid?: string; params?: unknown } = { ...(body as Body) };
  if (!copy.rid && Array.isArray(copy.params) && copy.params.length) copy.rid = crypto.randomUUID().replaceAll('-', '');
  return copy;
}

function field(data: unknown, name: string): unknown {
  return data && typeof data === 'object' ? (data as Record<string, unknown>)[name] : undefined;
}
