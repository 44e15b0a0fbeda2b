/** Records of spreadsheet reports. */
import { http, pathOf, YBI_BASE } from '../shell/core/service';

type Id = string | number;

const reportPath = (id: Id) => pathOf`${YBI_BASE}/report/${id}/`;

export const setSheet = <Reply = unknown>(report: object) => http.post<Reply>(`${YBI_BASE}/report/`, report);

export const updateSheet = <Reply = unknown>({ id, data }: { id: Id; data: object }) =>
  http.patch<Reply>(reportPath(id), data);

export const getSheet = <Reply = unknown>(id: Id, share_uid?: string) =>
  http.get<Reply>(reportPath(id), share_uid ? { share_uid } : undefined);

export const getReportParamsList = <Reply = unknown>(id: Id) => http.get<Reply>(pathOf`${YBI_BASE}/rs/${id}/params/`);

/** The form's field "file" holds the file; the answer's `file` is its address on the server. */
export const upload = <Reply = { file: string }>(form: FormData) => http.post<Reply>(`${YBI_BASE}/attach/`, form);
