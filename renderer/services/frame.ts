/** What the frame around the pages asks for: favourite modules, and publish applications that wait for approval. */
import { http, type Query, service, YBI_BASE } from '../shell/core/service';

const FAVOURITES = `${YBI_BASE}/favorite_module/`;

interface FavouriteModule {
  /** The module's code. */
  module: string;
  module_name: string;
}

export const getFavoriteModules = () => http.records<{ value?: string[] }>(FAVOURITES);

export const setFavoriteModule = (data: FavouriteModule) => service.post(FAVOURITES, data, { skipErrorMessage: true });

export const unFavoriteModule = (data: FavouriteModule) => service.delete(FAVOURITES, { data, skipErrorMessage: true });

export interface PublishRequestPage<Row = unknown> {
  results?: Row[];
  total?: number;
}

/** Those that wait, unless `status` is "published". */
export const publishRequest = <Row = unknown>(query: { p: number; count: number } & Query) =>
  http.records<PublishRequestPage<Row>>(`${YBI_BASE}/publish_request/`, { status: 'pending', ...query });
