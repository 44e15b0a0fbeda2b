/*
 * Renders one agent message from top to bottom: the work behind it, the answer, files, page cards,
 * notices and a footer. The text, error, files and artifacts are derived from the message itself,
 * while the list context supplies the output mode, the panel state and the handlers. The answer
 * found by answerOf goes both to the Markdown view and to the footer, which copies and downloads
 * it. The component keeps no state of its own, so a streamed update needs nothing more than a new
 * message prop.
 */
import { CopyOutlined, DownloadOutlined } from '@ant-design/icons';
import { type MouseEvent, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { downloadBlob } from '../../../platform/download';
import { getHtmlBiArtifactsFromMessage, mergeConversationHtmlBiArtifacts } from '../../core/artifacts';
import { useChatContext } from '../../core/ChatProvider';
import { isMessageActive } from '../../core/reducer';
import type { Message } from '../../core/types';
import { downloadHtmlFile } from '../answer/downloads';
import { MarkdownRenderer } from '../answer/MarkdownRenderer';
import { useCopy } from '../answer/useCopy';
import { FileDownloadCard } from '../files/FileDownloadCard';
import { HtmlBiCard } from '../HtmlBiCard';
import { useListContext } from '../listContext';
import { PanelButton } from '../SidePanel';
import { AgentTimeline } from './AgentTimeline';
import { answerOf } from './answerOf';
import { MixedContent } from './MixedContent';
import { extractReportTitle, filesOf, getCitations, getTokenUsage } from './messageInfo';
import { CancelledNotice, ErrorNotice } from './notices';
import { ownText } from './ownText';
import { TokenUsagePopover } from './TokenUsagePopover';
import { ToolActivitiesPanel } from './ToolActivitiesPanel';
import { formatTime } from './time';

export interface AgentMessageProps {
  message: Message;
  isCollapsed: boolean;
  /** The answer that ends a turn has the actions. */
  isFinal: boolean;
  /** Hears the clicks on the markers of sources. */
  onContentClick(event: MouseEvent<HTMLElement>): void;
}

/** One step of an agent: how it worked, then what it answers. */
export function AgentMessage({ message, isCollapsed, isFinal, onContentClick }: AgentMessageProps) {
  const { t } = useTranslation('components/agentChat');
  const list = useListContext();
  const { manager } = useChatContext();
  const { metadata, segments } = message;
  // While the message is active the Markdown and the timeline are drawn as streaming, and the
  // footer is held back even for a final message.
  const isActive = isMessageActive(message);
  const interrupted = Boolean(metadata?.interrupted);
  const { answer, error } = answerOf(message);
  const files = filesOf(message);
  const known = list.artifactsByMessage?.get(message.id);
  // The memo compares the message and the known artifacts by identity. An update has to arrive as
  // a new object, or the cards stay as they were. Without an entry in the map, the artifacts found
  // in the message are used alone.
  const artifacts = useMemo(() => {
    const own = getHtmlBiArtifactsFromMessage(message);
    return known ? mergeConversationHtmlBiArtifacts(own, known, { includeDiscarded: true }) : own;
  }, [message, known]);
  // Both views of the work take these same props, so the active row and the interrupted state
  // agree whether or not the message has a timeline.
  const shared = { onExpandTool: list.onExpandTool, activeTool: list.activeTool, interrupted };

  // A message with timeline entries passes the output mode on, and AgentTimeline itself returns
  // null for 'answer_only'; without entries the mode is tested here. Segments win over the plain
  // answer: when there is at least one, MixedContent draws the block and the answer text is left
  // to the footer.
  return (
    <>
      {message.timeline?.length ? (
        <AgentTimeline
          {...shared}
          message={message}
          agentName={message.agent_name}
          outputMode={list.outputMode}
          isStreaming={isActive}
          onContentClick={onContentClick}
        />
      ) : (
        list.outputMode !== 'answer_only' && <ToolActivitiesPanel {...shared} tools={message.tools} />
      )}
      {(answer || segments?.length) && (
        // biome-ignore lint/a11y/noStaticElementInteractions: the markers are buttons
        // biome-ignore lint/a11y/useKeyWithClickEvents: the markers make a click of the keys
        <div className="chat-sdk-answer" onClick={onContentClick}>
          {segments?.length ? (
            <MixedContent
              segments={segments}
              message={message}
              onExpandReport={list.onExpandReport}
              reportPanelMessageId={list.reportPanelMessageId}
              reportPanelSegmentIndex={list.reportPanelSegmentIndex}
            />
          ) : (
            <MarkdownRenderer text={ownText(answer, t)} citations={getCitations(message)} isStreaming={isActive} />
          )}
        </div>
      )}
      {files?.length ? <FileDownloadCard links={files} onPreviewFile={list.onPreviewFile} /> : null}
      {list.onExpandArtifact &&
        artifacts.map((artifact) => (
          <HtmlBiCard
            key={artifact.id}
            artifact={artifact}
            isExpanded={artifact.id === list.activeArtifactId}
            onExpand={() => list.onExpandArtifact?.(message, artifact)}
          />
        ))}
      {interrupted && <CancelledNotice reason={metadata?.cancel_reason} />}
      {error && (
        <ErrorNotice
          content={error}
          isCollapsed={isCollapsed}
          onToggleCollapse={() => manager.toggleCollapsed(message.id)}
        />
      )}
      {isFinal && !isActive && <MessageFooter message={message} answer={answer} />}
    </>
  );
}

/**
 * Sits under a final answer once its message is no longer active. It works on the same answer
 * string the message view has computed, so the two cannot differ in what they take as the answer.
 */
function MessageFooter({ message, answer }: { message: Message; answer: string }) {
  const { t, i18n } = useTranslation('components/agentChat');
  const { hidesTokenUsage } = useListContext();
  const copy = useCopy();
  // Without a plain answer the contents of the segments stand in, parted by a blank line: 'A' and
  // 'B' become two paragraphs. A segment without content adds an empty string.
  const text = answer || (message.segments ?? []).map((segment) => segment.content ?? '').join('\n\n');
  // The first page among the segments decides the kind of download, HTML instead of Markdown.
  // Copying still takes the text.
  const page = message.segments?.find((segment) => segment.type === 'html')?.content;
  const usage = hidesTokenUsage ? undefined : getTokenUsage(message);
  const time = formatTime(message.created_at, i18n.language);
  // A creation time alone does not earn a footer; there must be text to copy or usage to show.
  if (!text && !usage) return null;

  function download() {
    // The title comes from the same source that is saved. An empty title falls back to a
    // translated word, so that the file name is not just an extension.
    const name = extractReportTitle(page ?? text) || t('huida');
    if (page) void downloadHtmlFile(page, `${name}.html`);
    else downloadBlob(new Blob([text], { type: 'text/markdown;charset=utf-8' }), `${name}.md`);
  }

  return (
    <footer className="chat-sdk-message-footer">
      {text && (
        <>
          <PanelButton label={t('common:fuzhi')} icon={<CopyOutlined />} onClick={() => void copy(text)} />
          <PanelButton label={t('xiazaihuida')} icon={<DownloadOutlined />} onClick={download} />
        </>
      )}
      <TokenUsagePopover tokenUsage={usage} />
      {time && <time className="chat-sdk-footer-item">{time}</time>}
    </footer>
  );
}
