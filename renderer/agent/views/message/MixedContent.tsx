/*
 * Renders the segments of an answer in their order: pages as report cards, types with a registered
 * part through that part, and the rest as Markdown.
 */
import { Suspense } from 'react';
import { getAnswerPart } from '../../../shell/ui/agentParts';
import type { Message } from '../../core/types';
import { MarkdownRenderer } from '../answer/MarkdownRenderer';
import { HtmlReportCard } from './HtmlReportCard';
import { getCitations } from './messageInfo';

interface MixedContentProps {
  segments?: Message['segments'];
  message: Message;
  onExpandReport?(message: Message, segmentIndex: number): void;
  reportPanelMessageId?: string | null;
  reportPanelSegmentIndex?: number | null;
}

/** An answer of text, pages and charts. */
export function MixedContent({
  segments,
  message,
  onExpandReport,
  reportPanelMessageId,
  reportPanelSegmentIndex,
}: MixedContentProps) {
  if (!segments?.length) return null;
  return segments.map((segment, index) => {
    // The index parts segments of the same type: text, page, text gives text-0, html-1 and text-2.
    // Keys stay stable while segments are added at the end.
    const key = `${segment.type}-${index}`;
    if (segment.type === 'html') {
      // Message and index must both match, since one message can hold several pages and just one
      // of them is in the panel.
      return (
        <HtmlReportCard
          key={key}
          html={segment.content}
          agentName={message.agent_name}
          createdAt={message.created_at}
          isExpanded={reportPanelMessageId === message.id && reportPanelSegmentIndex === index}
          onExpand={onExpandReport && (() => onExpandReport(message, index))}
        />
      );
    }
    const Part = getAnswerPart(segment.type);
    // Text goes to Markdown even if a part were registered for it, and so does a type without a
    // part. Each part has its own Suspense, so one that is still loading does not hide the rest of
    // the answer.
    if (segment.type !== 'text' && Part) {
      return (
        <Suspense key={key}>
          <Part config={'config' in segment ? segment.config : undefined} message={message} />
        </Suspense>
      );
    }
    return <MarkdownRenderer key={key} text={segment.content ?? ''} citations={getCitations(message)} />;
  });
}
