import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Account } from './data/company';
import type { EventStream } from './streams';

export interface UploadedFile {
  field: string;
  name: string;
  type: string;
  content: Buffer;
}

/** The few answers that a new user reads come in both languages. */
export const readsEnglish = ({ headers }: SampleRequest): boolean => /^en/i.test(headers['accept-language'] ?? '');

/** What a route's handler gets. */
export interface SampleRequest {
  method: string;
  path: string;
  /** Values of the ":name" segments of the route's path. */
  params: Record<string, string>;
  query: Record<string, string>;
  headers: IncomingMessage['headers'];
  /** The JSON body, or the text fields of a form. */
  body: Record<string, unknown>;
  files: UploadedFile[];
  /** The logged-in account; on routes marked `open` it may be missing. */
  account: Account;
  token: string;
  organisationId: number;
  /** Comes from another machine of the network. */
  isFromAfar: boolean;
  /** Answers with server-sent events from here on. */
  events(): EventStream;
  /** For answers that no other form covers. */
  raw: ServerResponse;
}

/** An answer with a status or headers of its own; every other value that a handler returns is a JSON body with 200. */
export class Reply {
  constructor(
    readonly status: number,
    readonly body?: unknown,
    readonly headers: Record<string, string> = {},
  ) {}
}

export const reply = (status: number, body?: unknown, headers?: Record<string, string>) =>
  new Reply(status, body, headers);

/**
 * A file that somebody has uploaded. In a browser it has the origin of the pages, and must not run as one of them. Only a
 * PDF would not show in a sandbox.
 */
export const sendUpload = ({ type, content }: { type: string; content: string | Buffer }) =>
  reply(200, content, {
    'content-type': type,
    'x-content-type-options': 'nosniff',
    ...(type !== 'application/pdf' && { 'content-security-policy': 'sandbox' }),
  });

/** Thrown where a request can't be answered, however deep: the server sends the status and the reason. */
export class RefusedRequest extends Error {
  constructor(
    readonly status: number,
    reason: string,
  ) {
    super(reason);
  }
}

export const notFound = (detail = '未找到。') => reply(404, { detail });

export async function readBody(request: IncomingMessage): Promise<{ body: unknown; files: UploadedFile[] }> {
  const parts: Buffer[] = [];
  for await (const part of request) parts.push(part as Buffer);
  const bytes = Buffer.concat(parts);
  const type = request.headers['content-type'] ?? '';
  const boundary = /multipart\/form-data;.*boundary="?([^";]+)/i.exec(type)?.[1];
  if (boundary) return readForm(bytes, boundary);
  if (type.includes('x-www-form-urlencoded')) {
    return { body: Object.fromEntries(new URLSearchParams(bytes.toString())), files: [] };
  }
  if (!bytes.length) return { body: {}, files: [] };
  return { body: JSON.parse(bytes.toString()), files: [] };
}

function readForm(bytes: Buffer, boundary: string) {
  const body: Record<string, unknown> = {};
  const files: UploadedFile[] = [];
  const mark = Buffer.from(`--${boundary}`);
  let start = bytes.indexOf(mark);
  while (start >= 0) {
    const end = bytes.indexOf(mark, start + mark.length);
    if (end < 0) break;
    const part = bytes.subarray(start + mark.length + 2, end - 2);
    const split = part.indexOf('\r\n\r\n');
    const head = part.subarray(0, split).toString();
    const content = part.subarray(split + 4);
    const field = /[; ]name="([^"]*)"/.exec(head)?.[1] ?? '';
    const name = /filename="([^"]*)"/.exec(head)?.[1];
    if (name === undefined) body[field] = content.toString();
    else files.push({ field, name, type: /content-type: *(.+)/i.exec(head)?.[1] ?? '', content: Buffer.from(content) });
    start = end;
  }
  return { body, files };
}
