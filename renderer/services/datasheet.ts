/** Data sheets: their records, their rows, and previews of what is still being made. */
import type { DataAssetTable, PreviewAnswer, PreviewRequest, SheetParam } from '../contracts/data';
import { FieldType, type Id, type Json } from '../contracts/widget';
import { withWrittenDates } from '../kernel/frame/writtenDates';
import { recordOf, withoutNulls } from '../kernel/records';
import { fieldsOf, normalizeColumn } from '../kernel/sheetFields';
import { requestWithCacheRetry, withStableCacheRid } from '../shell/core/cacheRetry';
import { sendImport } from '../shell/core/sendImport';
import { http, pathOf, type RequestOptions, reading, service, YBI_BASE } from '../shell/core/service';

const SHEETS = `${YBI_BASE}/datasheet`;

type Quiet = Pick<RequestOptions, 'skipErrorMessage' | 'signal'>;

export interface SheetSummary {
  id: Id;
  name: string;
}

/** All data sheets that the user may read, or those of a kind. */
export const getSimplelist = (query?: { type: number }) => http.get<SheetSummary[]>(`${SHEETS}/simplelist/`, query);

/** The user's own. @public */
export const getMylist = () => http.get<SheetSummary[]>(`${SHEETS}/mylist/`);

/** The record of a sheet. `share_uid` opens those of a shared link. @public */
export async function getColmunById(
  id: Id,
  { share_uid, ...options }: Quiet & { share_uid?: string } = {},
): Promise<DataAssetTable> {
  const params = share_uid ? { share_uid } : undefined;
  return readSheet(await service.get<unknown>(SHEETS + pathOf`/${id}/`, { ...options, params }));
}

/** Records of any age in the one form that pages know. */
export function readSheet(answer: unknown): DataAssetTable {
  const record = withoutNulls(recordOf(answer)) as Json & DataAssetTable;
  const columnsOf = (columns: unknown) => (Array.isArray(columns) ? columns.map(normalizeColumn) : []);
  const { processing_config: processing, processing_columns: processed } = record;
  return {
    ...record,
    name: record.name || String(record.oname ?? ''),
    columns: columnsOf(record.columns),
    params: listOf<SheetParam>(record.params),
    processing_config: Array.isArray(processing) ? { nodes: processing } : processing,
    processing_columns: processed ? columnsOf(processed) : undefined,
  };
}

function listOf<Entry>(value: unknown): Entry[] {
  if (typeof value !== 'string') return Array.isArray(value) ? value : [];
  try {
    return listOf(JSON.parse(value));
  } catch {
    return [];
  }
}

/** The new sheet's record with its `folder`. */
export const addDataAssetTable = (sheet: object) =>
  http.post<{ id: Id } | undefined>(`${SHEETS}/`, sheet, { listedAt: `${SHEETS}/simplelist/` });

export const batchCreateExcelDataAssetTable = (batch: { folder: Id; sheets: object[] }) =>
  http.post<{ ids: Id[] }>(`${SHEETS}/batch_excel/`, batch, { listedAt: `${SHEETS}/simplelist/` });

/** `params` holds the sheet's `type` beside what changes. Answers with the updated fields. */
export const updateDataAssetTable = ({ id, params }: { id: Id; params: object }, options?: Quiet) =>
  service.patch<Partial<DataAssetTable> | undefined>(SHEETS + pathOf`/${id}/`, params, options);

export const deleteDataAssetTable = ({ id }: { id: Id }) => http.delete(SHEETS + pathOf`/${id}/`);
export const batchDeleteDataAssetTable = (sheets: { ids: Id[] }) => http.post(`${SHEETS}/deletemany/`, sheets);
export const copyDataAssetTable = (sheets: { ids: Id[] }) => http.post(`${SHEETS}/copy/`, sheets);

/** Answers with the address of the export file. */
export const exportDataAssetTable = (sheets: { ids: Id[] }, options?: Quiet) =>
  service.post<{ download_url?: string; url?: string } | undefined>(`${SHEETS}/export/`, sheets, options);

/** One time that a sheet's rows were read anew. */
export interface UpdateRecord {
  id: Id;
  start_time: string;
  /** -1 failed, 0 succeeded, 1 running, 2 waiting. */
  status: number;
  /** 0 by itself, 1 by hand. */
  type: number;
  rows?: number | null;
  message?: string;
}

export const getUpdateRecords = (id: Id) => http.get<UpdateRecord[]>(SHEETS + pathOf`/${id}/update_records/`);

/** The values that a column holds, each once. */
export const getColumnsValue = (id: Id, column: string) =>
  http.get<unknown[]>(SHEETS + pathOf`/${id}/column_values/`, { column });

/**
 * The rows of a data sheet. Waits while the server is still filling its cache, at most until `signal` ends it; shows no
 * message when it fails.
 */
export function biDataConfigWithData<Reply>(
  { id, params }: { id: Id; params: object },
  share_uid?: string,
  signal?: AbortSignal,
) {
  return readRows<Reply>(id, 'data', params, share_uid, signal);
}

/** The result table of an ad-hoc analysis. Waits and fails in the same way. */
export function biAdHocAnalysisData<Reply>({ id, params }: { id: Id; params: object }, share_uid?: string) {
  return readRows<Reply>(id, 'analysis_data', params, share_uid);
}

/** Rows of which the server has a quick answer, or none. */
export const biDataFastData = <Reply>({ id, params }: { id: Id; params: object }) =>
  service.post<Reply>(SHEETS + pathOf`/${id}/fast_data/`, params, { skipErrorMessage: true });

const isDataBlock = (body: unknown): boolean => {
  const { columns, data } = recordOf(body);
  return Array.isArray(columns) && Array.isArray(data);
};

async function readRows<Reply>(id: Id, kind: string, params: object, share_uid?: string, signal?: AbortSignal) {
  const path = SHEETS + pathOf`/${id}/${kind}/`;
  const body = withStableCacheRid(params);
  const query = share_uid ? { share_uid } : undefined;
  const options = { params: query, skipErrorMessage: true, signal, isAnswer: isDataBlock };
  const reply = await requestWithCacheRetry(() => service.post<Reply>(path, body, options));
  return withWrittenDates(reply, () => readDateColumns(id, share_uid));
}

/** The names of the columns of dates; where they can't be read, rows stay as they are. */
async function readDateColumns(id: Id, share_uid?: string): Promise<ReadonlySet<string>> {
  const sheet = await getColmunById(id, { share_uid, skipErrorMessage: true }).catch(() => undefined);
  const dates = sheet?.columns ? fieldsOf(sheet).filter(({ data_type }) => data_type === FieldType.date) : [];
  return new Set(dates.flatMap(({ name, o_name }) => [name, o_name]));
}

/** The first rows of a source, also of one that is not saved yet. Waits while the server is still filling its cache. */
export function getDataAssetTableData(request: PreviewRequest, options?: Quiet): Promise<PreviewAnswer> {
  return requestWithCacheRetry(() =>
    service.post<PreviewAnswer>(`${SHEETS}/preview/`, request, { ...options, ...reading }),
  );
}

/** The form's part "file" holds the workbook. */
export const uploadDataAssetExcel = (form: FormData) =>
  service.post<{ file: Id; filename: string; sheet_names: string[] }>(`${SHEETS}/upload/`, form);

export interface WorksheetPreview extends PreviewAnswer {
  file: Id;
  sheet_name: string;
  success: boolean;
  error?: string;
}

export const batchPreviewDataAssetExcel = (request: {
  items: { file: Id; sheet_name: string; header: number }[];
  preview_rows: number;
}) =>
  service.post<{ results?: WorksheetPreview[] }>(`${SHEETS}/preview_batch/`, request, {
    skipErrorMessage: true,
    ...reading,
  });

/** A software's data dictionary templates. Their names may come in any form. */
export interface TemplateGroup {
  name?: unknown;
  files?: unknown[];
  update_time?: string;
}

export const getSheetTemplates = () => http.get<{ datadicts?: TemplateGroup[] }>(`${SHEETS}/templates/`);

export interface TemplateImport {
  info: { datasource: Id; soft: string; templates: string[] }[];
  folder: Id;
}

const listQuietly = () => service.get(`${SHEETS}/simplelist/`, { skipErrorMessage: true });

/** The caller says what went wrong. */
export const importSheetTemplates = (choice: TemplateImport) =>
  sendImport(() => service.post(`${SHEETS}/templates/`, choice, { skipErrorMessage: true }), listQuietly);

/** Makes data sheets of the files that an export has written. The caller says what went wrong. */
export function importSheetFiles({ files, datasource, folder }: { files: File[]; datasource: Id; folder: Id }) {
  const form = new FormData();
  for (const file of files) form.append('files', file, file.name);
  form.append('datasource', String(datasource));
  form.append('folder', String(folder));
  return sendImport(() => service.post(`${SHEETS}/import/`, form, { skipErrorMessage: true }), listQuietly);
}

/** The form's part "file" holds the file. */
export const uploadFile = (form: FormData) => service.post<{ id: Id }>(`${YBI_BASE}/file/`, form);

export function uploadImage(file: File) {
  const form = new FormData();
  form.append('image', file, file.name);
  return service.post<{ image: string }>(`${YBI_BASE}/image/`, form);
}
