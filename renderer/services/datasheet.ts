/** Data sheets: the rows that charts and tables show. */
import { requestWithCacheRetry, withStableCacheRid } from '../shell/core/cacheRetry';
import { pathOf, service, YBI_BASE } from '../shell/core/service';

type Id = string | number;

/** The rows of a data sheet. Waits while the server is still filling its cache; shows no message when it fails. */
export function biDataConfigWithData<Reply>({ id, params }: { id: Id; params: object }, share_uid?: string) {
  return readRows<Reply>(pathOf`${YBI_BASE}/datasheet/${id}/data/`, params, share_uid);
}

/** The result table of an ad-hoc analysis. Waits and fails in the same way. */
export function biAdHocAnalysisData<Reply>({ id, params }: { id: Id; params: object }, share_uid?: string) {
  return readRows<Reply>(pathOf`${YBI_BASE}/datasheet/${id}/analysis_data/`, params, share_uid);
}

/** Rows of which the server has a quick answer, or none. */
export const biDataFastData = <Reply>({ id, params }: { id: Id; params: object }) =>
  service.post<Reply>(pathOf`${YBI_BASE}/datasheet/${id}/fast_data/`, params, { skipErrorMessage: true });

function readRows<Reply>(path: string, params: object, share_uid?: string) {
  const body = withStableCacheRid(params);
  const options = { params: share_uid ? { share_uid } : undefined, skipErrorMessage: true };
  return requestWithCacheRetry(() => service.post<Reply>(path, body, options));
}
