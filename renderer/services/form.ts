/** Forms that people fill in. */
import type { FormRecord, FormSchema } from '../contracts/form';
import type { Id, Json } from '../contracts/widget';
import {
  http,
  orNothing,
  pathOf,
  type Query,
  type RequestOptions,
  reading,
  service,
  YBI_BASE,
} from '../shell/core/service';

export interface FormSummary {
  id: string | number;
  name: string;
  create_time?: string;
}

/** The user's forms; with `published` only those that can be filled in. */
export const getFormMyListAPI = (query?: Query & { published?: boolean }) =>
  http.records<FormSummary[] | { results?: FormSummary[] }>(`${YBI_BASE}/form/my_list/`, query);

export interface SavedForm {
  id: Id;
  name: string;
  /** Older servers send it as text. */
  config: FormSchema | string;
  /** 1 once it can be filled in. */
  publish_status?: number;
  /** The assistant's conversation about the form. */
  ai_conversation_id?: string;
}

/** On a shared page, the share stands in for the login. */
type ShareQuery = { share_uid?: string };

interface RecordPage {
  results: FormRecord[];
  count: number;
}

/** Of one page of records; `filters` is a list of conditions as JSON text. */
export interface RecordQuery extends Query {
  p?: number;
  count?: number;
  search?: string;
  keyword?: string;
  search_mode?: string;
  search_fields?: string;
  filter_logic?: 'and' | 'or';
  filters?: string;
  ordering?: string;
}

const recordsPath = (form: Id) => pathOf`${YBI_BASE}/form/${form}/data/`;
const recordPath = (form: Id, record: Id) => pathOf`${YBI_BASE}/form/${form}/data/${record}/`;

export const getForm = (id: Id, options?: RequestOptions) =>
  service.get<SavedForm>(pathOf`${YBI_BASE}/form/${id}/`, options);

export const readFormAPI = (id: Id, query?: ShareQuery) => getForm(id, { params: query });

export const updateForm = ({ id, params }: { id: Id; params: Partial<Omit<SavedForm, 'id'>> }) =>
  http.patch<SavedForm>(pathOf`${YBI_BASE}/form/${id}/`, params);

/** A folder of forms; the root is the user's own. */
export interface FormFolder {
  id: Id;
  name: string;
  subs?: FormFolder[];
  forms?: (FormSummary & { publish_status?: number; clone_choices?: unknown; update_time?: string })[];
  subs_sort?: (string | number)[];
  create_time?: string;
  update_time?: string;
}

const folderPath = (id: Id) => pathOf`${YBI_BASE}/form/folder/${id}/`;
type Named = { id: Id; params: { name: string } };

const FORMS = `${YBI_BASE}/form/tree/`;

export const getFormTree = () => http.records<FormFolder>(FORMS);
export const setForm = (form: { name: string; folder: Id }) =>
  http.post<SavedForm>(`${YBI_BASE}/form/`, form, { listedAt: FORMS });
export const deleteForm = ({ id }: { id: Id }) => http.delete(pathOf`${YBI_BASE}/form/${id}/`);
export const moveForm = (id: Id, place: { folder: Id; subs_sort?: (string | number)[] }) =>
  http.post(pathOf`${YBI_BASE}/form/${id}/move/`, place);
export const copyForm = (id: Id, copy: { name: string; folder: Id }) =>
  http.post<SavedForm>(pathOf`${YBI_BASE}/form/${id}/copy/`, copy, { listedAt: FORMS });
export const addTreeNode = (folder: { name: string; parent: Id }) =>
  http.post<FormFolder>(`${YBI_BASE}/form/folder/`, folder, { listedAt: FORMS });
export const updateTreeNode = ({ id, params }: Named) => http.patch<FormFolder>(folderPath(id), params);
export const deleteTreeNode = ({ id }: { id: Id }) => http.delete(folderPath(id));
export const moveTreeNode = (id: Id, place: { parent: Id; subs_sort?: (string | number)[] }) =>
  http.post<FormFolder>(`${folderPath(id)}move/`, place);

/** All forms of the organisation; with `published` only those that can be filled in. */
export const getFormAllListAPI = (query?: { published?: boolean }) =>
  http.records<FormSummary[] | { results: FormSummary[] }>(`${YBI_BASE}/form/all_list/`, query);

export const getFormDataAPI = (form: Id, query?: RecordQuery, options?: RequestOptions) =>
  service.get<RecordPage>(recordsPath(form), { ...options, params: query });

export const getFormDataDetailAPI = (form: Id, record: Id, options?: RequestOptions) =>
  service.get<FormRecord>(recordPath(form, record), options);

/** @public */
export const sumbitFormAPI = (form: Id, data: Json, options?: RequestOptions) =>
  service.post<FormRecord>(recordsPath(form), { data }, options);

/** Creates all of them or none. @public */
export const sumbitBatchFormAPI = (form: Id, data_list: Json[], options?: RequestOptions) =>
  service.post(`${recordsPath(form)}batch/`, { data_list }, options);

/** Takes the changed fields: null clears one, and a missing one stays. */
export const updateFormDataAPI = (form: Id, record: Id, data: Json, options?: RequestOptions) =>
  service.patch<FormRecord>(recordPath(form, record), { data }, options);

/** Whoever calls these shows the refusal. */
export const deleteFormDataAPI = (form: Id, record: Id) =>
  service.delete(recordPath(form, record), { skipErrorMessage: true });

export const deletemanyFormDataAPI = (form: Id, ids: Id[]) =>
  service.post(`${recordsPath(form)}batch_delete/`, { ids }, { skipErrorMessage: true });

export interface ApprovalState {
  /** "audited" once all have approved. */
  approval_status: string;
  /** The policy "all" is the countersign. */
  approval_progress?: { policy?: string; approved_count?: number; required_count?: number };
}

/** As above. */
export const approveFormDataAPI = (record: Id, form: Id) =>
  service.post<ApprovalState>(`${recordPath(form, record)}approve/`, undefined, { skipErrorMessage: true });

export const unapproveFormDataAPI = (record: Id, form: Id) =>
  service.post<ApprovalState>(`${recordPath(form, record)}unapprove/`, undefined, { skipErrorMessage: true });

/** The records of one form that point at a record in one of their fields. */
export interface ReferenceGroup {
  form_id: Id;
  form_name?: string;
  source_field: string;
  source_field_title?: string;
  /** The field of the record pointed at by which people know it. */
  display_field?: string;
  records: FormRecord[];
}

export const getFormDataReferencesAPI = (form: Id, record: Id) =>
  http.get<ReferenceGroup[]>(`${recordPath(form, record)}references/`);

export const getFormDataOperationLogsAPI = (form: Id, record: Id) =>
  http.get<Json[]>(`${recordPath(form, record)}operation_logs/`);

export const getFormDataApprovalLogsAPI = (form: Id, record: Id) =>
  http.get<Json[]>(`${recordPath(form, record)}approval_logs/`);

/** What the assistant that wrote the record had before it; null for a record that a person wrote. */
export const getFormDataAiSourceAPI = (form: Id, record: Id) =>
  service.get<Json | null>(`${recordPath(form, record)}ai_source/`, orNothing);

export interface DuplicateQuery extends ShareQuery {
  field: string;
  value: unknown;
  /** The record that is being edited. */
  exclude_id?: Id;
}

export const checkDuplicateAPI = (form: Id, query: DuplicateQuery, options?: RequestOptions) =>
  service.post<{ duplicate: boolean; results: { id: Id; value: unknown }[] }>(
    pathOf`${YBI_BASE}/form/${form}/check_duplicate/`,
    query,
    { ...options, ...reading },
  );

/** By field key, or "parent.child" for a column of a sub-table. */
export const getFormFieldPermissionsAPI = (form: Id) =>
  http.get<Record<string, 'readonly' | 'hidden'>>(pathOf`${YBI_BASE}/form/${form}/field_permissions/`);

/** What the user has set for the list of a form's records, under one scope. */
const storedConfig = <Config>(name: 'sort_config' | 'filter_config') => {
  const path = (form: Id) => `${pathOf`${YBI_BASE}/form/${form}/`}${name}/`;
  return {
    get: (form: Id, scope: string) => service.get<Config | null>(path(form), { params: { scope }, ...orNothing }),
    save: (form: Id, scope: string, config: Config) =>
      service.put<Config>(path(form), config, { params: { scope }, skipErrorMessage: true }),
    remove: (form: Id, scope: string) => service.delete(path(form), { params: { scope } }),
  };
};

const sortConfig = storedConfig<{ rules: Json[] }>('sort_config');
const filterConfig = storedConfig<{ logic: 'and' | 'or'; conditions: Json[] }>('filter_config');
export const getFormSortConfigAPI = sortConfig.get;
export const saveFormSortConfigAPI = sortConfig.save;
export const deleteFormSortConfigAPI = sortConfig.remove;
export const getFormFilterConfigAPI = filterConfig.get;
export const saveFormFilterConfigAPI = filterConfig.save;
export const deleteFormFilterConfigAPI = filterConfig.remove;

/** A call of which the user hears nothing when it fails: the options of a field, for example, just stay away. */
const formFetch = <Reply>(path: string, options: RequestOptions) =>
  service<Reply>({ ...options, url: YBI_BASE + path, skipErrorMessage: true });

type OptionReply = unknown[] | { results?: unknown[]; data?: unknown[] };

/** The values that the records of a form hold in one field, with those of another as their labels. */
export const getFormOptionValues = (
  query: { form_id: Id; value_field: string; label_field: string } & ShareQuery,
  signal?: AbortSignal,
) => formFetch<OptionReply>('/form/data/option_values/', { params: query, signal });

export const getSheetOptionFields = (sheet: Id, signal?: AbortSignal) =>
  formFetch<OptionReply>(pathOf`/datasheet/${sheet}/option_fields/`, { signal });

export const getSheetOptionValues = (
  sheet: Id,
  columns: { value_column: string; label_column: string },
  signal?: AbortSignal,
) => formFetch<OptionReply>(pathOf`/datasheet/${sheet}/option_values/`, { method: 'post', data: columns, signal });
