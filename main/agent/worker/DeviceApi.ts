import { randomUUID } from 'node:crypto';
import { type HttpFetch, isRecord, type LocalToolSchema } from '../contracts';
import { agentAddress, type Login, userHeaders } from '../login';
import { parseJsonWithLongTexts } from '../tools/exactJson';

export const CALL_TIMEOUT_MS = 15_000;
export const SHORT_CALL_TIMEOUT_MS = 10_000;

/** What identifies the connection of this device to one server as one user. */
export interface ConnectionConfig extends Login {
  deviceId: string;
}

/** A connection with the credential that the server gave this device. */
export interface DeviceSession extends ConnectionConfig {
  credential: string;
}

export interface DeviceDescription {
  device_name: string;
  os: string;
  client_version: string;
  tool_names: string[];
  tool_schemas: LocalToolSchema[];
}

export interface Answer {
  ok: boolean;
  status: number;
  /** The JSON body; undefined when the body is none. */
  body: unknown;
  /** The body when it is an object, else an empty one. */
  fields: Record<string, unknown>;
}

interface Call {
  method?: 'GET' | 'POST';
  body?: Record<string, unknown>;
  timeout?: number;
}

/** A device stream that the server has given an epoch, the number by which it tells one connection from the next. */
export interface Connection {
  session: DeviceSession;
  epoch: number;
}

/** The server's device services, as this running worker calls them. */
export class DeviceApi {
  /** Absent while no stream has an epoch: results wait then, and nothing is claimed. */
  connection: Connection | undefined;
  readonly workerInstanceId = randomUUID();

  /** The signal ends all calls. */
  constructor(
    private readonly http: HttpFetch,
    private readonly signal: AbortSignal,
  ) {}

  async registerDevice(config: ConnectionConfig, device: DeviceDescription): Promise<string> {
    const answer = await readAnswer(
      await this.http(agentAddress(config, 'local-tool-devices/register/'), {
        method: 'POST',
        headers: { ...userHeaders(config), 'Content-Type': 'application/json' },
        body: JSON.stringify({
          device_id: config.deviceId,
          worker_instance_id: this.workerInstanceId,
          ...device,
        }),
        timeout: CALL_TIMEOUT_MS,
        signal: this.signal,
      }),
    );
    if (!answer.ok || !answer.fields.device_token) throw failure(answer, '设备注册失败');
    return String(answer.fields.device_token);
  }

  openDeviceStream(session: DeviceSession, signal: AbortSignal): Promise<Response> {
    const query = new URLSearchParams({ device_id: session.deviceId, worker_instance_id: this.workerInstanceId });
    return this.http(agentAddress(session, `local-tool-devices/stream/?${query}`), {
      headers: { ...deviceHeaders(session), Accept: 'text/event-stream' },
      signal,
    });
  }

  /** One call about invocations. Fails only when no answer arrives. */
  async call(session: DeviceSession, pathName: string, { method = 'POST', body, timeout }: Call = {}): Promise<Answer> {
    const response = await this.http(this.connectionUrl(session, pathName), {
      method,
      headers: { ...deviceHeaders(session), ...(body && { 'Content-Type': 'application/json' }) },
      body: body && JSON.stringify(body),
      timeout: timeout ?? CALL_TIMEOUT_MS,
      signal: this.signal,
    });
    return readAnswer(response);
  }

  connectionUrl(config: ConnectionConfig, pathName: string): string {
    const query = new URLSearchParams({
      device_id: config.deviceId,
      worker_instance_id: this.workerInstanceId,
      connection_epoch: String(this.connection?.epoch ?? 0),
    });
    return agentAddress(config, `${pathName}?${query}`);
  }
}

export function invocationPath(invocationId: string, action?: string): string {
  const path = `local-tool-invocations/${encodeURIComponent(invocationId)}/`;
  return action ? `${path}${action}/` : path;
}

/** The error of a refused call: the server's own text, else what failed and the status. */
export function failure(answer: Answer, what: string): Error {
  return new Error(errorText(answer) ?? `${what} (HTTP ${answer.status})`);
}

export function errorText({ fields }: Answer): string | undefined {
  return typeof fields.error === 'string' && fields.error ? fields.error : undefined;
}

function deviceHeaders(session: DeviceSession): Record<string, string> {
  return { ...userHeaders(session), 'X-Local-Device-Token': session.credential };
}

async function readAnswer(response: Response): Promise<Answer> {
  const text = await response.text();
  const body = parseBody(text);
  return { ok: response.ok, status: response.status, body, fields: isRecord(body) ? body : {} };
}

/** Ids and order numbers keep all their digits, in the arguments of tools too. */
function parseBody(text: string): unknown {
  try {
    return parseJsonWithLongTexts(text);
  } catch {
    return undefined;
  }
}
