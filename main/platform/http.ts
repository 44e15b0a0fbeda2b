export interface HttpOptions extends RequestInit {
  /** Ends the call, its body included, after so many milliseconds. */
  timeout?: number;
}

// A redirect would carry these to an address that nobody checked.
const SECRET_HEADERS = ['authorization', 'x-local-device-token'];

/**
 * The host's HTTP client: the built-in `fetch` with a time-out, without redirects for calls that carry a token, and with
 * failures that say what went wrong. The body streams.
 */
export async function httpFetch(address: string, { timeout, ...init }: HttpOptions = {}): Promise<Response> {
  const headers = new Headers(init.headers);
  const carriesSecret = SECRET_HEADERS.some((name) => headers.has(name));
  try {
    return await fetch(address, {
      ...init,
      redirect: carriesSecret ? 'manual' : init.redirect,
      signal: timeout === undefined ? init.signal : limitedSignal(timeout, init.signal),
    });
  } catch (error) {
    throw plainFailure(error);
  }
}

// Not `AbortSignal.any` with `AbortSignal.timeout`: Node 20 may collect that pair before it fires.
function limitedSignal(timeout: number, outer?: AbortSignal | null): AbortSignal {
  const controller = new AbortController();
  const { signal } = controller;
  const expire = () => controller.abort(new DOMException(`No answer within ${timeout / 1000} s`, 'TimeoutError'));
  setTimeout(expire, timeout).unref();
  if (outer?.aborted) controller.abort(outer.reason);
  else outer?.addEventListener('abort', () => controller.abort(outer.reason), { once: true, signal });
  return signal;
}

/** `fetch` reports every network failure as "fetch failed" and hides the reason in its cause. */
function plainFailure(error: unknown): unknown {
  const cause = error instanceof TypeError ? error.cause : undefined;
  if (!(cause instanceof Error)) return error;
  const { code } = cause as NodeJS.ErrnoException;
  const reason = code === 'ERR_SSL_WRONG_VERSION_NUMBER' ? 'The server does not speak "https:"' : cause.message || code;
  return reason ? new Error(reason, { cause }) : error;
}
