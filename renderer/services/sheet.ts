/** Calls of spreadsheet reports. Their records are read and saved like those of all reports, with `bi.ts`. */
import { http, pathOf, type RequestOptions, service, YBI_BASE } from '../shell/core/service';

type Id = string | number;

export const setSheet = <Reply = unknown>(report: object) =>
  http.post<Reply>(`${YBI_BASE}/report/`, report, { listedAt: `${YBI_BASE}/report/tree/` });

export const getReportParamsList = <Reply = unknown>(id: Id, options?: RequestOptions) =>
  service.get<Reply>(pathOf`${YBI_BASE}/rs/${id}/params/`, options);

/** The form's field "file" holds the file; the answer's `file` is its address on the server. */
export const upload = <Reply = { file: string }>(form: FormData) => http.post<Reply>(`${YBI_BASE}/attach/`, form);

/** Stores a picture and gives its address on the server. */
export async function storePicture(file: File): Promise<string> {
  const form = new FormData();
  form.set('file', file);
  return (await upload(form)).file;
}
