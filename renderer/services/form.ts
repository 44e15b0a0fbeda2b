/** Forms that people fill in. */
import type { FormSchema } from '../contracts/form';
import type { Id } from '../contracts/widget';
import { http, pathOf, type Query, type RequestOptions, service, YBI_BASE } from '../shell/core/service';

export interface FormSummary {
  id: string | number;
  name: string;
  create_time?: string;
}

/** The user's forms; with `published` only those that can be filled in. */
export const getFormMyListAPI = (query?: Query & { published?: boolean }) =>
  http.get<FormSummary[] | { results?: FormSummary[] }>(`${YBI_BASE}/form/my_list/`, query);

export interface SavedForm {
  id: Id;
  name: string;
  /** Older servers send it as text. */
  config: FormSchema | string;
}

export const getForm = (id: Id, options?: RequestOptions) =>
  service.get<SavedForm>(pathOf`${YBI_BASE}/form/${id}/`, options);
