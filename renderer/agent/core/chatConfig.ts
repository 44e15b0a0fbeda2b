import { AGENT_BASE, service } from '../../shell/core/service';
import { storage } from '../../shell/core/storage';
import type { ChatConfig, SendBody, SendParams } from './types';

const SEND_PATH = /\/chat\/stream\/?$/;

/** Another address of the service that `sseUrl` belongs to; undefined when `sseUrl` is no send address. */
export function besideSendUrl(sseUrl: string | undefined, path: string): string | undefined {
  return sseUrl && SEND_PATH.test(sseUrl) ? sseUrl.replace(SEND_PATH, path) : undefined;
}

/** The complete configuration of a chat surface: every address follows from `sseUrl`, unless `overrides` has its own. */
export function makeAgentChatConfig(overrides: ChatConfig = {}): ChatConfig {
  const agentsBase = service.defaults.baseURL.replace(/\/$/, '') + AGENT_BASE;
  const sseUrl = overrides.sseUrl ?? `${agentsBase}/chat/stream/`;
  const token = storage.get('token');
  const authorization: Record<string, string> = token ? { Authorization: `token ${token}` } : {};
  const given = Object.entries(overrides).filter(([, value]) => value !== undefined);
  return {
    sseUrl,
    resumeUrl: besideSendUrl(sseUrl, '/chat/resume/'),
    subscribeUrl: besideSendUrl(sseUrl, '/chat/subscribe/'),
    cancelUrl: besideSendUrl(sseUrl, '/chat/cancel/'),
    sseHeaders: authorization,
    serverAgentsBase: agentsBase,
    serverAuthHeaders: authorization,
    ...Object.fromEntries(given),
  };
}

const isEmpty = (value: unknown) => value === undefined || value === null || value === '' || sizeOf(value) === 0;
const sizeOf = (value: unknown) => (Array.isArray(value) ? value.length : undefined);

export function buildSendBody(params: SendParams): SendBody {
  const body: SendBody = {
    message: params.message,
    conversation_id: params.conversationId,
    file_ids: params.fileIds,
    knowledge_base_ids: params.knowledgeBaseIds,
    agent_id: params.agentId,
    agent_name: params.agentName,
    skill_ids: params.skillIds,
    connector_ids: params.connectorIds,
    llm_model_id: params.llmModelId,
    thinking_enabled: params.thinkingEnabled,
    scope: params.scope,
    scope_context: params.scopeContext,
    context_code: params.contextCode,
    client_source: params.clientSource,
    client_name: params.clientName,
    display_mode: params.displayMode,
  };
  const filled = Object.fromEntries(Object.entries(body).filter(([, value]) => !isEmpty(value)));
  // An empty choice of data is news too: it ends the choice that the server remembers.
  return params.resources ? { ...filled, resources: params.resources } : filled;
}
