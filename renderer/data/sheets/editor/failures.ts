/** Why a preview failed, in the words that help its author most. */
import { isRecord, recordOf } from '../../../kernel/records';
import type { RequestFailure } from '../../../shell/core/service';
import { HTTP_JSON_BODY_INVALID } from './httpConfig';
import type { Translate } from './sources/kind';

const firstText = (values: readonly unknown[]): string | undefined =>
  values.find((value): value is string => typeof value === 'string' && value.trim() !== '');

/** The body of a refusal. A call may reject with the failure or with the body itself. */
function bodyOf(error: unknown): unknown {
  const { response, request } = (error ?? {}) as Partial<RequestFailure>;
  return response ? response.data : request ? undefined : error;
}

export function getSqlExecutionErrorMessage(error: unknown, t: Translate): string {
  const body = bodyOf(error);
  const { message, detail, error: reason } = (body ?? {}) as Record<string, unknown>;
  // The answer to a wrong field has a list of messages for each.
  const values = isRecord(body) ? Object.values(body).flat() : [];
  const told = firstText([message, detail, reason, body, ...values]);
  if (told) return told;
  const failure = (error ?? {}) as Partial<RequestFailure>;
  if (failure.code === 'ECONNABORTED') return t('SQLqingqiuchaoshi');
  if (failure.request && !failure.response) return t('SQLfuwuweixiangying');
  return failure.message || t('SQLzhixingshibai');
}

export function httpFailureMessage(error: unknown, t: Translate): string {
  const body = bodyOf(error);
  const { message } = (error ?? {}) as Partial<Error>;
  if (message === HTTP_JSON_BODY_INVALID) return t('HTTPJSONBodywuxiao');
  const { message: told, detail } = recordOf(body);
  return firstText([told, detail, message]) ?? t('HTTPjiekouceshishibai');
}
