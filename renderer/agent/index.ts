/** What other areas use of the agent conversations. */

export { ChatPanel } from './chat/ChatPanel';
export { ArtifactPage } from './chat/side';
export { getDefaultModelId } from './composer/models';
export { TokenEditor, type TokenEditorHandle } from './composer/TokenEditor';
export { createEmptySlateValue, parseTemplateToSlateValue } from './composer/templates';
export { skillMode } from './composer/workModes';
export { getHtmlBiArtifactId, mergeConversationHtmlBiArtifacts } from './core/artifacts';
export { useChatContext, useChatMessages, useChatStream } from './core/ChatProvider';
export { sendMessageStream } from './core/sendMessageStream';
export type { HtmlBiArtifact, ToolRecord } from './core/types';
export { userEventFeed } from './core/userEventFeed';
export { runningConversations } from './core/userEvents';
export { chooseAgent } from './page/state/choices';
export { BaseAiPanel, type BaseAiPanelProps } from './panels/BaseAiPanel';
export { EmbedChat } from './panels/EmbedChat';
export type { EditorUpdate } from './panels/editorUpdates';
export { ReportAiPanel } from './panels/ReportAiPanel';
export { RightContent } from './panels/RightContent';
export type { PanelResource } from './panels/resources';
export { conversationPath } from './requests';
export { HighlightedCode } from './views/answer/HighlightedCode';
export { MarkdownRenderer } from './views/answer/MarkdownRenderer';
export { FileView } from './views/files/FileView';
export { getFileIcon } from './views/files/fileIcons';
export { SidePanel } from './views/SidePanel';
