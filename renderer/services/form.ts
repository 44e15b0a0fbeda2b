/** Forms that people fill in. */
import { http, type Query, YBI_BASE } from '../shell/core/service';

export interface FormSummary {
  id: string | number;
  name: string;
  create_time?: string;
}

/** The user's forms; with `published` only those that can be filled in. */
export const getFormMyListAPI = (query?: Query & { published?: boolean }) =>
  http.get<FormSummary[] | { results?: FormSummary[] }>(`${YBI_BASE}/form/my_list/`, query);
