/** What other areas use of the agent conversations. */
export {
  getHtmlBiArtifactId,
  getHtmlBiArtifactsFromMessage,
  getLatestHtmlBiArtifact,
  mergeConversationHtmlBiArtifacts,
} from './core/artifacts';
export { ChatProvider, useChatMessages, useChatStream } from './core/ChatProvider';
export { makeAgentChatConfig } from './core/chatConfig';
export { sendMessageStream } from './core/sendMessageStream';
export type { ChatConfig, ChatStreamEvent, HtmlBiArtifact, Message, SendParams, ToolRecord } from './core/types';
