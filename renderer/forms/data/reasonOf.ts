import { isRecord } from '../../kernel/records';
import { failureStatus, failureText } from '../../shell/core/failures';
import type { RequestFailure } from '../../shell/core/service';

/** Why the server has refused a record, in its own words where it gives any; else what the client says of such a failure. */
export async function reasonOf(failure: unknown, fallback?: string): Promise<string> {
  if (failureStatus(failure) === 401) return failureText(failure);
  // The HTTP client rejects with the reply's body, or with the failure itself.
  const { response } = failure instanceof Error ? (failure as Partial<RequestFailure>) : {};
  const body = response ? response.data : failure;
  const said = isRecord(body) && !(body instanceof Error) ? [body.message, body.detail] : [];
  const own = said.find((text): text is string => typeof text === 'string' && text !== '');
  return own ?? failureText(failure, fallback);
}
