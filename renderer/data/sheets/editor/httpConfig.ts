/** The request of a web service: as the editor shows it, and as the sheet stores it. */
import type { Json } from '../../../contracts/widget';
import { isRecord, recordOf } from '../../../kernel/records';

export interface NamedValue {
  name: string;
  value: string;
}

export interface HttpFields {
  method: string;
  path: string;
  query: NamedValue[];
  headers: NamedValue[];
  /** The members of a JSON body; with any of them the raw body is empty. */
  bodyParams: NamedValue[];
  /** A JSON body as text. */
  body: string;
  responseFormat: 'json' | 'xml';
  recordsPath: string;
  pagination: Pagination;
}

/** Numbers are texts while somebody types them. */
interface Pagination {
  mode: string;
  page_param: string;
  page_size_param: string;
  page_start: number | string | null;
  page_size: number | string | null;
  max_pages: number | string | null;
  max_rows: number | string | null;
}

const USUAL_PAGES = { page_start: 1, page_size: 100, max_pages: 100, max_rows: 10_000 };

export const newRow = (): NamedValue => ({ name: '', value: '' });

export const newHttpFields = (): HttpFields => ({
  ...{ method: 'GET', path: '', query: [newRow()], headers: [newRow()], bodyParams: [newRow()], body: '' },
  ...{ responseFormat: 'json', recordsPath: '' },
  pagination: { mode: 'none', page_param: 'page', page_size_param: 'page_size', ...USUAL_PAGES },
});

/** The text of a body is no JSON that a request can carry. */
export const HTTP_JSON_BODY_INVALID = 'HTTP_JSON_BODY_INVALID';
const invalidBody = () => new Error(HTTP_JSON_BODY_INVALID);

export function parseLegacyHttpBody(body: unknown): Json | unknown[] | null {
  if (body === undefined || body === null || body === '') return null;
  let value = body;
  if (typeof body === 'string') {
    if (!body.trim()) return null;
    try {
      value = JSON.parse(body);
    } catch {
      throw invalidBody();
    }
  }
  if (value !== null && typeof value !== 'object') throw invalidBody();
  return value as Json | unknown[] | null;
}

const namedRows = (rows: readonly NamedValue[] = []): NamedValue[] => rows.filter(({ name }) => name.trim());

/**
 * A member as it was meant: 5 is a number, "5" in quotes a text, and so is all that is no JSON. The number of an order
 * can have more digits than a number keeps: it is a text too.
 */
function readMember(text: string): unknown {
  try {
    const value: unknown = JSON.parse(text);
    return Number.isInteger(value) && !Number.isSafeInteger(value) ? text : value;
  } catch {
    return text;
  }
}

/** The other way round: only a text that would be read as something else gets quotes. */
const writeMember = (value: unknown): string =>
  typeof value === 'string' && readMember(value) === value ? value : JSON.stringify(value);

const numberOr = (value: unknown, usual: number): number => Number(value) || usual;

type BuildFields = Partial<Omit<HttpFields, 'body'>> & { body?: unknown };

export function buildHttpRequestConfig(fields: BuildFields): Json {
  const { method = 'GET', path = '', query, headers, body, bodyParams, recordsPath = '', responseFormat } = fields;
  const {
    mode = 'none',
    page_param = '',
    page_size_param = '',
    ...numbers
  }: Partial<Pagination> = fields.pagination ?? {};
  const members = namedRows(bodyParams);
  const pages = Object.entries(USUAL_PAGES).map(([name, usual]) => [
    name,
    numberOr(numbers[name as keyof typeof USUAL_PAGES], usual),
  ]);
  return {
    schema_version: 1,
    request: {
      method,
      path: path.trim(),
      query: namedRows(query),
      headers: namedRows(headers),
      body: members.length
        ? Object.fromEntries(members.map(({ name, value }) => [name, readMember(value)]))
        : parseLegacyHttpBody(body),
    },
    response: { format: responseFormat === 'xml' ? 'xml' : 'json', records_path: recordsPath.trim() },
    pagination:
      mode === 'page'
        ? { mode, page_param: page_param.trim(), page_size_param: page_size_param.trim(), ...Object.fromEntries(pages) }
        : { mode },
    incremental: { enabled: false },
  };
}

/** What a request with this method sends: only "POST" has a body. */
export const requestConfigOf = (fields: HttpFields): Json =>
  buildHttpRequestConfig(fields.method === 'POST' ? fields : { ...fields, bodyParams: [], body: null });

/** A list of names with their values, or a record of them: a row that is not read would be lost with the next save. */
const rowsOf = (value: unknown): NamedValue[] => {
  const list = isRecord(value) ? Object.entries(value).map(([name, text]) => ({ name, value: text })) : value;
  const rows = (Array.isArray(list) ? list : []).filter(isRecord).map(({ name, value: text, ...others }) => ({
    ...others,
    name: String(name ?? ''),
    value: String(text ?? ''),
  }));
  return rows.length ? rows : [newRow()];
};

/** A stored request. In older records its parts stood at the top level. */
export function parseHttpRequestConfig(stored: unknown, method = 'GET', path = ''): HttpFields {
  const record = recordOf(stored);
  const request = isRecord(record.request) ? record.request : record;
  const response = recordOf(record.response);
  const pagination = recordOf(record.pagination);
  const usual = newHttpFields();
  const { body } = request;
  const members = isRecord(body) ? Object.entries(body) : [];
  return {
    method: String(request.method || method).toUpperCase(),
    path: String(request.path || path),
    query: rowsOf(request.query ?? request.params),
    headers: rowsOf(request.headers),
    // The one or the other: what stands in both can't be edited in either.
    bodyParams: members.length ? members.map(([name, value]) => ({ name, value: writeMember(value) })) : [newRow()],
    body: members.length || body === undefined || body === null ? '' : JSON.stringify(body, null, 2),
    responseFormat: response.format === 'xml' ? 'xml' : 'json',
    recordsPath: String(response.records_path ?? ''),
    pagination: Object.fromEntries(
      Object.entries(usual.pagination).map(([name, value]) => [name, pagination[name] ?? value]),
    ) as unknown as Pagination,
  };
}

/** Shows the body as text, or as members where it is a record. Its content goes along. */
export function switchBody(fields: HttpFields, to: 'rows' | 'raw'): HttpFields {
  if (to === 'raw') {
    const { request } = buildHttpRequestConfig({ bodyParams: fields.bodyParams, body: fields.body });
    const { body } = request as Json;
    return { ...fields, bodyParams: [newRow()], body: body === null ? '' : JSON.stringify(body, null, 2) };
  }
  const body = parseLegacyHttpBody(fields.body);
  if (Array.isArray(body)) throw invalidBody(); // a list has no members
  const { bodyParams } = parseHttpRequestConfig({ body });
  return { ...fields, bodyParams, body: '' };
}
