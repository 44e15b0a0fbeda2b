import type { NamedText } from '../../locales/texts';
import { clearIdentity, redirectToLogin } from './auth';
import { feedback } from './feedback';
import './leftWork'; // also a window without work of its own tells the others
import { checkConnection } from './networkStatus';
import type { RequestFailure } from './service';
import { runSessionSteps } from './session';
import { getShareUID } from './shareIdentity';
import { storage } from './storage';
import { i18n } from './translations';

const STATUS_TEXTS: Record<number, NamedText<'common'>> = {
  403: 'common:meiyouquanxian',
  404: 'common:ziyuanbucunzai',
  500: 'common:fuwuqicuowu',
};

/** What the server says of a login that is over. */
const EXPIRED = 'Token has expired';

/** Of the bodies that calls have rejected with. */
const refusals = new WeakMap<object, RequestFailure>();

let loginDialogOpen = false;

/**
 * What the user hears of a failed call, and what its caller gets: the failure itself, or the reply's body for statuses
 * without a meaning of their own.
 */
export async function handleFailure(failure: RequestFailure): Promise<never> {
  if (isCalledOff(failure)) throw failure;
  const { config, response } = failure;
  // A refusal is an answer, which the user or the page deals with. Neither query, headers nor bodies: they carry secrets.
  if (!response || response.status >= 500)
    console.error(`[service] ${config.method ?? 'get'} ${config.url.split(/[?#]/)[0]}: ${failure.message}`);

  if (failure.request && !response && !failure.code) void checkConnection();

  const quiet = config.skipErrorMessage === true;
  const body = response?.data as Record<string, unknown> | undefined;
  if (response && body && typeof body === 'object') refusals.set(body, failure);
  if (quiet && body?.message === '数据返回为空') throw failure;
  switch (response?.status) {
    case 202:
      failure.retryAfterMs = Number(body?.retry_after_ms) || 1000;
      throw failure;
    case 560:
      throw failure;
    case 401:
      if (quiet) throw body ?? failure;
      if (config.anonymous || isVisitor()) await showFailure(failure);
      else if (isAboutCurrentUser(failure)) await endLoginFor(failure);
      throw failure;
  }
  if (!quiet) void showFailure(failure);
  const ownMeaning = !response || response.status in STATUS_TEXTS;
  throw ownMeaning ? failure : (body ?? failure);
}

/** The reply's status, whether a call rejected with the failure itself or with the reply's body. */
export function failureStatus(failure: unknown): number | undefined {
  if (!failure || typeof failure !== 'object') return undefined;
  return ((failure as RequestFailure).response ?? refusals.get(failure)?.response)?.status;
}

/**
 * For what the user has asked for himself, while its call is quiet: an ended login leads to the next one. Gives whether it
 * did, and there is nothing else to tell.
 */
export async function leadToLogin(failure: unknown): Promise<boolean> {
  if (failureStatus(failure) !== 401) return false;
  const refused = refusals.get(failure as object) ?? (failure as RequestFailure);
  if (refused.config.anonymous || isVisitor()) return false;
  if (isAboutCurrentUser(refused)) await endLoginFor(refused);
  return true;
}

/**
 * Whether the server may have done what it was asked: a refusal is an answer, a gateway's word that it gave none is not, nor
 * a web page in its place.
 */
export function isUnanswered(failure: unknown): boolean {
  const status = failureStatus(failure);
  return status === undefined || status < 400 || status >= 500;
}

/** Whether the server itself has ended with a fault. Others without an answer only say that they have heard nothing of it. */
export const hasEndedInFault = (failure: unknown): boolean => failureStatus(failure) === 500;

/** The user, or the page, has decided otherwise: nobody has to be told. */
export const isCalledOff = (failure: unknown): boolean =>
  (failure as RequestFailure | undefined)?.code === 'ERR_CANCELED';

async function showFailure(failure: RequestFailure): Promise<void> {
  const content = await failureText(failure);
  // One notice for a whole page of calls that fail alike.
  feedback?.message.error({ content, key: content });
}

/** The words for the user on whatever a call rejected with; `fallback` is for a refusal that gives no reason. */
export async function failureText(failure: unknown, fallback?: string): Promise<string> {
  await i18n.loadNamespaces('common');
  const { response, request, config } = (failure ?? {}) as Partial<RequestFailure>;
  if (config && !response) return i18n.t(request ? 'common:wangluolianjieshibai' : 'common:qingqiupeizhicuowu');
  const fixed = response && STATUS_TEXTS[response.status];
  if (fixed) return i18n.t(fixed);
  const isRefusal = !response || (response.status >= 400 && response.status < 500);
  const text = serverText(response ? response.data : failure) ?? (isRefusal ? fallback : undefined);
  if (text === EXPIRED) return i18n.t('common:qingchongxindenglu');
  return text ?? i18n.t('common:qingqiushibai');
}

/** The server's own words in the body of a refusal. */
function serverText(body: unknown): string | undefined {
  const { detail, message, error } = (body ?? {}) as Record<string, unknown>;
  return [detail, message, error].find((text): text is string => typeof text === 'string' && text !== '');
}

/** Whoever opens a shared page without a login has none that could have ended, and perhaps no account at all. */
const isVisitor = () => !storage.get('token') && getShareUID() !== '';

/** A refused share token, or an answer to a token that was replaced meanwhile, says nothing about the present login. */
function isAboutCurrentUser({ authorization }: RequestFailure): boolean {
  const token = storage.get('token');
  return authorization === (token ? `token ${token}` : undefined);
}

const endLoginFor = ({ authorization, response }: RequestFailure): Promise<void> =>
  endLogin(!!authorization, (response?.data as { detail?: unknown } | undefined)?.detail === EXPIRED);

/** Whoever was at work hears why it ends, and the calls that follow without a token don't cut that short. */
async function endLogin(hadToken: boolean, isExpired: boolean): Promise<void> {
  const isNews = hadToken && !isExpired && !loginDialogOpen && feedback !== undefined;
  if (isNews) loginDialogOpen = true;
  await runSessionSteps('expiry');
  if (hadToken) storage.set('loginEnded', 'true'); // the login page tells it
  await clearIdentity();
  if (isExpired || !loginDialogOpen) return redirectToLogin();
  if (!isNews) return;
  await i18n.loadNamespaces('common');
  const goOn = () => {
    loginDialogOpen = false;
    redirectToLogin();
  };
  feedback?.modal.warning({
    title: i18n.t('common:qingchongxindenglu'),
    content: i18n.t('common:zhanghaoyizaiqitadifangdenglu'),
    okText: i18n.t('common:queding'),
    onOk: goOn,
    onCancel: goOn, // Escape
  });
}
