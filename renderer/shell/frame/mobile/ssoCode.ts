/** One-time codes by which the mobile app and the enterprise messengers vouch for their user. */
import { addressQuery } from '../../core/addressQuery';
import { invokeMobileBridge } from '../../core/mobileBridge';
import type { MobileRuntimeInfo } from '../../core/mobileRuntime';

export interface MobileSsoCode {
  provider: 'app' | 'wecom' | 'dingtalk' | 'feishu';
  code: string;
  corpId?: string;
  tenantKey?: string;
  appId?: string;
  /** The address that the code was issued for. */
  redirectUri?: string;
  deviceId?: string;
  raw?: unknown;
}

/** The page kits that the messengers put on the window. */
interface MessengerWindow {
  dd?: { runtime?: { permission?: { requestAuthCode?: (options: object) => void } } };
  tt?: { requestAuthCode?: (options: object) => void };
}

const KIT_TIMEOUT_MS = 10_000;
const WECOM_AUTHORISE = 'https://open.weixin.qq.com/connect/oauth2/authorize';
const WECOM_STATE = 'yqt_mobile';

/** A setting of the build holds over the address, which anybody can write. */
function setting(build: string | undefined, parameter: string): string | undefined {
  return build || addressQuery().get(parameter) || undefined;
}

export async function requestMobileSsoCode(runtime: MobileRuntimeInfo): Promise<MobileSsoCode | undefined> {
  if (runtime.isApp) return requestAppSsoCode(runtime);
  if (runtime.runtime === 'wecom') return requestWeComSsoCode();
  if (runtime.runtime === 'dingtalk') return requestDingTalkSsoCode();
  return runtime.runtime === 'feishu' ? requestFeishuSsoCode() : undefined;
}

export async function requestAppSsoCode({ platform }: MobileRuntimeInfo): Promise<MobileSsoCode | undefined> {
  const here = location.href;
  try {
    const reply = await invokeMobileBridge<Partial<MobileSsoCode> | undefined>('auth.ssoLogin', {
      provider: 'app',
      platform,
      redirectUri: here,
    });
    if (!reply?.code) return undefined;
    const { code, corpId, tenantKey, appId, deviceId, redirectUri = here, raw = reply } = reply;
    return { provider: 'app', code, corpId, tenantKey, appId, deviceId, redirectUri, raw };
  } catch {
    return undefined;
  }
}

/** Without a code yet, the page leaves for WeCom, which brings it back with one. */
export function requestWeComSsoCode(): MobileSsoCode | undefined {
  const query = addressQuery();
  const code = query.get('code');
  const corpId = setting(import.meta.env.VITE_WECOM_CORP_ID, 'corp_id');
  const redirectUri = cleanAddress(location.href);
  if (code) {
    history.replaceState(history.state, '', redirectUri); // it serves once: the next login needs another one
    return { provider: 'wecom', code, corpId, redirectUri };
  }
  if (corpId) location.assign(createWeComOAuthUrl(corpId, redirectUri, query.get('state') ?? undefined));
  return undefined;
}

export function createWeComOAuthUrl(corpId: string, redirectUri: string, state = WECOM_STATE): string {
  const query = new URLSearchParams({
    appid: corpId,
    redirect_uri: redirectUri,
    response_type: 'code',
    scope: 'snsapi_base',
    state,
  });
  return `${WECOM_AUTHORISE}?${query}#wechat_redirect`;
}

export async function requestDingTalkSsoCode(): Promise<MobileSsoCode | undefined> {
  const corpId = setting(import.meta.env.VITE_DINGTALK_CORP_ID, 'corp_id');
  const permission = (window as MessengerWindow).dd?.runtime?.permission;
  if (!corpId || !permission?.requestAuthCode) return undefined;
  const raw = await answerOf((onSuccess, onFail) => permission.requestAuthCode?.({ corpId, onSuccess, onFail }));
  return raw && { provider: 'dingtalk', code: raw.code, corpId, redirectUri: location.href, raw };
}

export async function requestFeishuSsoCode(): Promise<MobileSsoCode | undefined> {
  const appId = setting(import.meta.env.VITE_FEISHU_APP_ID, 'app_id');
  const tenantKey = setting(import.meta.env.VITE_FEISHU_TENANT_KEY, 'tenant_key');
  const kit = (window as MessengerWindow).tt;
  if (!appId || !kit?.requestAuthCode) return undefined;
  const raw = await answerOf((success, fail) => kit.requestAuthCode?.({ appId, success, fail }));
  return raw && { provider: 'feishu', code: raw.code, tenantKey, appId, redirectUri: location.href, raw };
}

/** A kit that never answers counts as a refusal. */
function answerOf(
  ask: (onSuccess: (reply?: { code?: string }) => void, onFail: () => void) => void,
): Promise<{ code: string } | undefined> {
  return new Promise((resolve) => {
    const refuse = () => resolve(undefined);
    setTimeout(refuse, KIT_TIMEOUT_MS);
    ask((reply) => resolve(reply?.code ? { ...reply, code: reply.code } : undefined), refuse);
  });
}

/** The page without what WeCom adds to its address. */
function cleanAddress(address: string): string {
  const url = new URL(address);
  for (const name of ['code', 'state']) url.searchParams.delete(name);
  return url.href;
}

/** What the server exchanges for a login. */
export function buildMobileSsoExchangePayload(sso: MobileSsoCode, { runtime, platform }: MobileRuntimeInfo) {
  return {
    provider: sso.provider,
    code: sso.code,
    corp_id: sso.corpId,
    tenant_key: sso.tenantKey,
    app_id: sso.appId,
    redirect_uri: sso.redirectUri,
    device_id: sso.deviceId,
    runtime,
    platform,
  };
}
