/** What other areas use of the agent conversations. */

export { withTokens } from '../shell/ui/editor/tokens';
export { ChatPanel, type ChatPanelProps } from './chat/ChatPanel';
export { ArtifactPage } from './chat/side';
export { KnowledgeBaseTransfer } from './composer/KnowledgeBaseTransfer';
export { getDefaultModelId } from './composer/models';
export { TokenEditor, type TokenEditorHandle } from './composer/TokenEditor';
export {
  createEmptySlateValue,
  parseTemplateToEditorValue,
  parseTemplateToSlateValue,
} from './composer/templates';
export { skillMode } from './composer/workModes';
export {
  getHtmlBiArtifactId,
  getHtmlBiArtifactsFromMessage,
  getLatestHtmlBiArtifact,
  mergeConversationHtmlBiArtifacts,
} from './core/artifacts';
export { ChatProvider, useChatContext, useChatMessages, useChatStream } from './core/ChatProvider';
export { makeAgentChatConfig } from './core/chatConfig';
export { sendMessageStream } from './core/sendMessageStream';
export type { ChatConfig, ChatStreamEvent, HtmlBiArtifact, Message, SendParams, ToolRecord } from './core/types';
export { userEventFeed } from './core/userEventFeed';
export { runningConversations } from './core/userEvents';
export { chooseAgent } from './page/state/choices';
export { BaseAiPanel, type BaseAiPanelProps } from './panels/BaseAiPanel';
export { EmbedChat } from './panels/EmbedChat';
export type { EditorUpdate } from './panels/editorUpdates';
export { ReportAiPanel, type ReportAiPanelProps } from './panels/ReportAiPanel';
export { RightContent } from './panels/RightContent';
export type { PanelResource } from './panels/resources';
export { conversationPath } from './requests';
export { HighlightedCode } from './views/answer/HighlightedCode';
export { MarkdownRenderer } from './views/answer/MarkdownRenderer';
export { SandboxedHtml } from './views/answer/SandboxedHtml';
export { FileView } from './views/files/FileView';
export { getFileIcon } from './views/files/fileIcons';
export { MixedContent } from './views/message/MixedContent';
export { SidePanel } from './views/SidePanel';
