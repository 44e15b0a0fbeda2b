import type { HttpFetch, Log } from '../contracts';
import { agentAddress, userHeaders } from '../login';
import { sanitizeLocalToolText } from '../policy/redaction';
import { parseJson } from './exactJson';

export interface ServerBridgeOptions {
  deviceName: string;
  fetch: HttpFetch;
  log: Log;
}

export interface SessionOptions {
  clientSource?: string;
  agentId?: unknown;
  llmModelId?: unknown;
  digitalEmployeeId?: unknown;
}

/** The two server calls that a local run needs besides the invocation protocol. */
export class ServerBridge {
  readonly serverUrl: string;
  /** Proxied calls carry it, so that the server's tools keep the context of each conversation apart. */
  conversationId = '';

  constructor(
    serverUrl: string,
    readonly token: string,
    private readonly options: ServerBridgeOptions,
  ) {
    this.serverUrl = serverUrl.replace(/\/+$/, '');
  }

  get deviceName(): string {
    return this.options.deviceName;
  }

  /** Announces a conversation that a run on this device belongs to. A failure is logged and stops nothing. */
  async preCreateSession(conversationId: string, session: SessionOptions = {}): Promise<void> {
    try {
      const response = await this.post('persist-session/', {
        conversation: {
          id: conversationId,
          client_source: session.clientSource ?? 'client',
          client_name: this.deviceName,
          agent_id: session.agentId ?? undefined,
          llm_model_id: session.llmModelId ?? undefined,
          digital_employee_id: session.digitalEmployeeId ?? undefined,
        },
      });
      const body = await response.text().catch(() => '');
      if (!response.ok) {
        throw new Error(`HTTP ${response.status} ${body.slice(0, 200)}`);
      }
    } catch (error) {
      this.options.log.warn(`[ServerBridge] 预创建会话失败（不影响本地运行）: ${sanitizeLocalToolText(error)}`);
    }
  }

  /** Runs one of the server's own tools. An answer with artifacts comes back whole. */
  async executeProxyTool(toolName: string, args?: unknown, signal?: AbortSignal): Promise<unknown> {
    const given = typeof args === 'object' && args !== null && !Array.isArray(args) ? args : {};
    const session = this.conversationId ? { _session_conversation_id: this.conversationId } : {};
    const response = await this.post('tool-proxy/', { tool_name: toolName, args: { ...session, ...given } }, signal);
    const answer = readAnswer(await response.text()) as Record<string, unknown> | undefined;
    if (!response.ok) throw new Error(String(answer?.error || `tool-proxy HTTP ${response.status}`));
    const isObject = typeof answer === 'object' && answer !== null;
    return isObject && !('artifacts' in answer) ? (answer.result ?? answer) : answer;
  }

  private post(service: string, body: unknown, signal?: AbortSignal): Promise<Response> {
    return this.options.fetch(agentAddress(this, service), {
      method: 'POST',
      headers: { ...userHeaders(this), 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
      signal,
    });
  }
}

function readAnswer(text: string): unknown {
  try {
    return parseJson(text);
  } catch {
    return undefined;
  }
}
