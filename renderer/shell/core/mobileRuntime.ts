/**
 * Where a page runs when it isn't in the desktop client: the platform's own mobile app, an enterprise messenger, or a
 * plain browser.
 */
import { addressQuery } from './addressQuery';

export type Platform = 'android' | 'ios' | 'harmony' | 'web';
export type Messenger = 'wecom' | 'dingtalk' | 'feishu';
export type Runtime = Platform | Messenger;
export type HostKind = 'app' | 'embedded' | 'browser';

export interface MobileRuntimeInfo {
  runtime: Runtime;
  host: HostKind;
  platform: Platform;
  isApp: boolean;
  isEmbedded: boolean;
  isWeb: boolean;
  /** What told us. */
  source: 'query' | 'userAgent' | 'bridge' | 'fallback';
  userAgent: string;
  /** Methods that the host around the page can carry out. */
  capabilities: readonly string[];
  query: Record<string, string>;
}

/** The objects that the mobile app puts on its pages' window. */
export interface MobileWindow {
  YQTMobileBridge?: { invoke?: (request: object) => unknown; postMessage?: (text: string) => void };
  AndroidYQTBridge?: { postMessage?: (text: string) => void };
  webkit?: { messageHandlers?: { YQTMobileBridge?: { postMessage(text: string): void } } };
  __YQTMobileBridgeCallbacks?: Record<string, (response: unknown) => void>;
}

export const APP_RUNTIME_VALUE = 'app';

const RUNTIME_NAMES: Record<string, Runtime> = {
  web: 'web',
  browser: 'web',
  h5: 'web',
  wecom: 'wecom',
  wxwork: 'wecom',
  dingtalk: 'dingtalk',
  feishu: 'feishu',
  lark: 'feishu',
  android: 'android',
  ios: 'ios',
  harmony: 'harmony',
  harmonyos: 'harmony',
};

const HOSTS: Record<Runtime, HostKind> = {
  android: 'app',
  ios: 'app',
  harmony: 'app',
  wecom: 'embedded',
  dingtalk: 'embedded',
  feishu: 'embedded',
  web: 'browser',
};

const CAPABILITIES: Record<HostKind, readonly string[]> = { app: ['auth.ssoLogin'], embedded: [], browser: [] };

export const getWindow = () => (typeof window === 'undefined' ? undefined : (window as unknown as MobileWindow));

export function parseQuery(search: string): Record<string, string> {
  return Object.fromEntries(new URLSearchParams(search));
}

export function normalizeRuntime(value: string | undefined): Runtime | undefined {
  const name = value?.trim().toLowerCase() ?? '';
  return Object.hasOwn(RUNTIME_NAMES, name) ? RUNTIME_NAMES[name] : undefined;
}

export function normalizePlatform(value: string | undefined): Platform | undefined {
  const runtime = normalizeRuntime(value);
  return runtime && HOSTS[runtime] !== 'embedded' ? (runtime as Platform) : undefined;
}

const isAppRuntime = (value: string | undefined) => value?.toLowerCase() === APP_RUNTIME_VALUE;

export function detectPlatform(userAgent: string): Platform {
  const text = userAgent.toLowerCase();
  if (/harmonyos|arkweb/.test(text)) return 'harmony';
  if (text.includes('android')) return 'android';
  return /iphone|ipad|ipod/.test(text) ? 'ios' : 'web';
}

export function detectEmbeddedRuntime(userAgent: string): Messenger | undefined {
  const text = userAgent.toLowerCase();
  if (text.includes('wxwork')) return 'wecom';
  if (text.includes('dingtalk')) return 'dingtalk';
  return /lark|feishu/.test(text) ? 'feishu' : undefined;
}

export function detectBridgeRuntime(page: MobileWindow | undefined, platform: Platform): Platform | undefined {
  const hasBridge = page?.YQTMobileBridge || page?.AndroidYQTBridge || page?.webkit?.messageHandlers?.YQTMobileBridge;
  return hasBridge && platform !== 'web' ? platform : undefined;
}

export function detectMobileRuntime({
  search = addressQuery().toString(),
  userAgent = navigator.userAgent,
}: {
  search?: string;
  userAgent?: string;
} = {}): MobileRuntimeInfo {
  const query = parseQuery(search);
  const detected = detectPlatform(userAgent);
  const record = (runtime: Runtime, platform: Platform, source: MobileRuntimeInfo['source']): MobileRuntimeInfo => {
    const host = HOSTS[runtime];
    return {
      runtime,
      host,
      platform,
      isApp: host === 'app',
      isEmbedded: host === 'embedded',
      isWeb: host === 'browser',
      source,
      userAgent,
      capabilities: CAPABILITIES[host],
      query,
    };
  };

  const askedPlatform = normalizePlatform(query.platform);
  const asked = isAppRuntime(query.runtime) ? askedPlatform : (normalizeRuntime(query.runtime) ?? askedPlatform);
  if (asked) return record(asked, asked === 'web' ? 'web' : (askedPlatform ?? detected), 'query');

  const messenger = detectEmbeddedRuntime(userAgent);
  if (messenger) return record(messenger, detected, 'userAgent');

  const app = detectBridgeRuntime(getWindow(), detected);
  return app ? record(app, detected, 'bridge') : record('web', detected, 'fallback');
}

/** Whether the page runs on a phone or tablet, in whatever program. */
export function isOnPhone(): boolean {
  const { isWeb, platform } = detectMobileRuntime();
  return !isWeb || platform !== 'web';
}

/** Whether the address itself says that a page runs on a phone. */
export function hasMobileRuntimeSignal(search = addressQuery().toString()): boolean {
  const { runtime, platform } = parseQuery(search);
  return isAppRuntime(runtime) || Boolean(normalizeRuntime(runtime) ?? normalizeRuntime(platform));
}
