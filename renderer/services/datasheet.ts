/** Data sheets: the rows that charts and tables show. */
import { requestWithCacheRetry, withStableCacheRid } from '../shell/core/cacheRetry';
import { pathOf, service, YBI_BASE } from '../shell/core/service';

type Id = string | number;

/** The rows of a data sheet. Waits while the server is still filling its cache; shows no message when it fails. */
export function biDataConfigWithData<Reply>({ id, params }: { id: Id; params: object }, share_uid?: string) {
  const body = withStableCacheRid(params);
  const options = { params: share_uid ? { share_uid } : undefined, skipErrorMessage: true };
  return requestWithCacheRetry(() => service.post<Reply>(pathOf`${YBI_BASE}/datasheet/${id}/data/`, body, options));
}
