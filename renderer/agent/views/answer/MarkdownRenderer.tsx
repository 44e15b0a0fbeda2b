import { memo, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Citation } from '../../core/types';
import { followLink } from './links';
import { ParamNotesCard } from './ParamNotesCard';
import { PureMarkdown } from './PureMarkdown';
import { ResultRenderer } from './ResultRenderer';
import {
  replaceCitationMarkers,
  replaceFileMarkers,
  type Segment,
  splitMarkdownWithParamNotes,
  splitMarkdownWithScripts,
} from './segments';
import './markdown.css';

interface MarkdownRendererProps {
  text: string;
  /** Their numbers in the text, "[1]", become markers. */
  citations?: readonly Citation[];
  /** More of the text is on its way. */
  isStreaming?: boolean;
}

/** The text of an answer or a document. */
export const MarkdownRenderer = memo(function MarkdownRenderer({
  text,
  citations,
  isStreaming = false,
}: MarkdownRendererProps) {
  const segments = useMemo(() => splitAnswer(text, citations, isStreaming), [text, citations, isStreaming]);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only the links in it are followed, by keyboard too
    // biome-ignore lint/a11y/useKeyWithClickEvents: the browser makes a click of the keys on a link
    <div className="markdown-content markdown-body" onClick={followLink} onAuxClick={followLink}>
      {segments.map((segment, index) => (
        <AnswerSegment key={index} segment={segment} isStreaming={isStreaming} isLast={index === segments.length - 1} />
      ))}
    </div>
  );
});

function AnswerSegment({ segment, isStreaming, isLast }: { segment: Segment; isStreaming: boolean; isLast: boolean }) {
  const { t } = useTranslation('components/agentChat');
  if (segment.type === 'param_notes') return <ParamNotesCard notes={segment.notes ?? []} />;
  if (segment.type === 'markdown') return <PureMarkdown text={segment.content} isStreaming={isStreaming && isLast} />;
  // Each further word would start the page anew.
  return isStreaming ? (
    <div className="chat-sdk-result pending">{t('yemianshengchengzhong')}</div>
  ) : (
    <ResultRenderer html={segment.content} />
  );
}

function splitAnswer(text: string, citations: readonly Citation[] | undefined, isStreaming: boolean): Segment[] {
  const marked = replaceFileMarkers(isStreaming ? completeAnswer(text) : text);
  const parts = splitMarkdownWithParamNotes(marked);
  const whole: Segment[] = parts.length ? parts : [{ type: 'markdown', content: marked }];
  return whole
    .flatMap((part) => {
      if (part.type !== 'markdown') return part;
      const split = splitMarkdownWithScripts(part.content);
      return split.length ? split : part;
    })
    .map((part) =>
      part.type === 'markdown' ? { ...part, content: replaceCitationMarkers(part.content, citations) } : part,
    );
}

/** What has begun but not ended yet must not show as text. */
function completeAnswer(text: string): string {
  const notes = text.lastIndexOf('<PARAM_NOTES>');
  const shown = notes >= 0 && !text.includes('</PARAM_NOTES>', notes) ? text.slice(0, notes) : text;
  const script = shown.toLowerCase().lastIndexOf('<script');
  const isOpen = script >= 0 && !/<\/script\s*>/i.test(shown.slice(script));
  const isCode = isOpen && shown.slice(0, script).split('`').length % 2 === 0;
  return isOpen && !isCode ? `${shown}</script>` : shown;
}
