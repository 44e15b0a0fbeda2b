import { clearIdentity, redirectToLogin } from './auth';
import { feedback } from './feedback';
import type { RequestFailure } from './service';
import { storage } from './storage';
import { i18n } from './translations';

const STATUS_TEXTS: Record<number, string> = {
  403: 'common:meiyouquanxian',
  404: 'common:ziyuanbucunzai',
  500: 'common:fuwuqicuowu',
};

let loginDialogOpen = false;

/**
 * What the user hears of a failed call, and what its caller gets: the failure itself, or the reply's body for statuses
 * without a meaning of their own.
 */
export async function handleFailure(failure: unknown): Promise<never> {
  const { name, code, config, request, response, message } = failure as RequestFailure;
  if (name === 'CanceledError' || code === 'ERR_CANCELED') throw failure;
  // Neither query, headers nor bodies: they carry tokens and passwords.
  const path = config.url.split(/[?#]/)[0];
  console.error(`[service] ${config.method ?? 'get'} ${path}: ${response?.status ?? ''} ${message}`);

  const quiet = config.skipErrorMessage === true;
  const body = response?.data as Record<string, unknown> | undefined;
  if (quiet && body?.message === '数据返回为空') throw failure;
  if (!response) {
    if (!quiet) showError(request ? 'common:wangluolianjieshibai' : 'common:qingqiupeizhicuowu');
    throw failure;
  }
  const { status } = response;
  if (status === 202) {
    (failure as RequestFailure).retryAfterMs = Number(body?.retry_after_ms) || 1000;
    throw failure;
  }
  if (status === 560) throw failure;
  if (status === 401) {
    if (quiet) throw body ?? failure;
    if (isCurrentUser(failure as RequestFailure)) await endExpiredLogin(body?.detail);
    throw failure;
  }
  const fixed = STATUS_TEXTS[status];
  if (fixed) {
    if (!quiet) showError(fixed);
    throw failure;
  }
  if (!quiet) showError('common:qingqiushibai', failureText(body));
  throw body ?? failure;
}

/** The server's own words in a failure's body. */
export function failureText(body: unknown): string | undefined {
  const { detail, message, error } = (body ?? {}) as Record<string, unknown>;
  return [detail, message, error].find((text): text is string => typeof text === 'string' && text !== '');
}

/** A refused share token, or an answer to a token that was replaced meanwhile, says nothing about the present login. */
function isCurrentUser({ authorization }: RequestFailure): boolean {
  const token = storage.get('token');
  return authorization === (token ? `token ${token}` : undefined);
}

async function endExpiredLogin(detail: unknown): Promise<void> {
  await clearIdentity();
  if (detail === 'Token has expired') return redirectToLogin();
  if (loginDialogOpen) return;
  loginDialogOpen = true;
  await i18n.loadNamespaces('common');
  feedback?.modal.warning({
    title: i18n.t('common:qingchongxindenglu'),
    content: i18n.t('common:zhanghaoyizaiqitadifangdenglu'),
    okText: i18n.t('common:queding'),
    onOk: () => {
      loginDialogOpen = false;
      redirectToLogin();
    },
  });
}

async function showError(key: string, text?: string): Promise<void> {
  await i18n.loadNamespaces('common');
  feedback?.message.error(text ?? i18n.t(key));
}
