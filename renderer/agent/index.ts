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
export { HighlightedCode } from './views/answer/HighlightedCode';
export { MarkdownRenderer } from './views/answer/MarkdownRenderer';
export { SandboxedHtml } from './views/answer/SandboxedHtml';
export { getFileIcon } from './views/files/fileIcons';
export { MixedContent } from './views/message/MixedContent';
export { type AnswerPartProps, registerAnswerPart, registerSideView, type SideViewProps } from './views/parts';
