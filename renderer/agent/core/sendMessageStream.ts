import { buildSendBody, makeAgentChatConfig } from './chatConfig';
import { connectSSE } from './transport';
import type { ChatStreamEvent, SendParams } from './types';

/** Asks an agent outside any conversation view; the caller reads the answer's events itself. */
export function sendMessageStream(
  params: Pick<SendParams, 'message' | 'llmModelId' | 'scope' | 'displayMode' | 'thinkingEnabled'>,
  onEvent: (event: ChatStreamEvent) => void,
  signal?: AbortSignal,
): Promise<void> {
  const { sseUrl = '', sseHeaders } = makeAgentChatConfig();
  return connectSSE({ url: sseUrl, body: buildSendBody(params), headers: sseHeaders, signal, onEvent });
}
