/** Requests of a page to the native side of the platform's mobile app: `await invokeMobileBridge('auth.ssoLogin', {…})`. */
import { detectMobileRuntime, getWindow, type MobileWindow } from './mobileRuntime';

const DEFAULT_TIMEOUT_MS = 15_000;

interface MobileBridgeRequest {
  id: string;
  method: string;
  params: unknown;
  timeoutMs: number;
}

interface MobileBridgeResponse {
  ok: boolean;
  data?: unknown;
  error?: { code: string; message: string };
}

export class MobileBridgeError extends Error {
  constructor(
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

const unavailable = (message: string) => new MobileBridgeError('CAPABILITY_UNAVAILABLE', message);

export async function invokeMobileBridge<Data = unknown>(method: string, params: unknown): Promise<Data> {
  const { capabilities, runtime } = detectMobileRuntime();
  if (!capabilities.includes(method)) throw unavailable(`${method} is not supported in ${runtime}`);
  const page = getWindow();
  if (!page) throw unavailable('window is unavailable');
  const request = { id: crypto.randomUUID(), method, params, timeoutMs: DEFAULT_TIMEOUT_MS };
  const bridge = page.YQTMobileBridge;
  const reply = bridge?.invoke ? await bridge.invoke(request) : await post(request, page);
  return (isResponse(reply) ? dataOf(reply, method) : reply) as Data;
}

/** Where requests are posted when the app offers no direct call. */
export function getPostMessageTarget(page: MobileWindow): { postMessage(text: string): void } | undefined {
  const targets = [page.YQTMobileBridge, page.AndroidYQTBridge, page.webkit?.messageHandlers?.YQTMobileBridge];
  return targets.find((target) => typeof target?.postMessage === 'function') as { postMessage(text: string): void };
}

/** The native side calls back under the request's id. */
function post(request: MobileBridgeRequest, page: MobileWindow): Promise<unknown> {
  const target = getPostMessageTarget(page);
  if (!target) throw unavailable('native bridge is unavailable');
  page.__YQTMobileBridgeCallbacks ??= {};
  const callbacks = page.__YQTMobileBridgeCallbacks;
  const { id, method, timeoutMs } = request;
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      delete callbacks[id];
      reject(new MobileBridgeError('TIMEOUT', `${method} timed out`));
    }, timeoutMs);
    callbacks[id] = (response) => {
      clearTimeout(timer);
      delete callbacks[id];
      resolve(response);
    };
    target.postMessage(JSON.stringify(request));
  });
}

function isResponse(reply: unknown): reply is MobileBridgeResponse {
  return typeof reply === 'object' && reply !== null && 'ok' in reply;
}

function dataOf({ ok, data, error }: MobileBridgeResponse, method: string): unknown {
  if (ok) return data;
  throw new MobileBridgeError(error?.code ?? 'NATIVE_ERROR', error?.message ?? `${method} failed`);
}
