/*
 * Shows the steps by which an agent reached its answer. The timeline is split with the help of the
 * answer text, and the process nodes go to a disclosure that decides whether they are open and
 * adds up their durations. Each node is then drawn as a tool row, a thinking block or Markdown.
 * Tools are found through resolveToolFromTimelineNode both for the sum and for the rows, so the
 * two rest on the same record.
 */
import { type MouseEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getMessageAnswerText, splitTimelineForDisplay } from '../../core/timelineDisplay';
import { formatDuration, getToolDurationValue, resolveToolFromTimelineNode } from '../../core/tools';
import type { Message, TimelineNode, ToolRecord } from '../../core/types';
import { MarkdownRenderer } from '../answer/MarkdownRenderer';
import { ThinkingBlock } from './ThinkingBlock';
import { ToolRow } from './ToolRows';

interface ProcessProps {
  message: Message;
  onExpandTool?(tool: ToolRecord): void;
  activeTool?: ToolRecord | null;
  agentName?: string;
  interrupted?: boolean;
  onContentClick?(event: MouseEvent<HTMLElement>): void;
  isStreaming?: boolean;
}

/** How the agent came to its answer. */
export function AgentTimeline({
  outputMode = 'full',
  ...props
}: ProcessProps & { outputMode?: 'full' | 'answer_only' }) {
  const { message } = props;
  if (outputMode === 'answer_only' || !message.timeline?.length) return null;
  const { processNodes } = splitTimelineForDisplay(message.timeline, getMessageAnswerText(message));
  // With no process nodes left after the split, not even an empty section is drawn.
  return processNodes.length ? <ProcessDisclosure {...props} nodes={processNodes} /> : null;
}

/** A process this long is folded when a finished conversation opens. */
const SHORT = 5;

/**
 * The times are in milliseconds: 4000 to 6500 gives 2.5 seconds. A node that has started but has
 * no end comes out negative, which the sum below clamps to 0 and ThinkingBlock treats as no
 * duration.
 */
const secondsOf = (node: TimelineNode) => ((node.ended_at ?? 0) - (node.started_at ?? 0)) / 1000;

export function ProcessDisclosure({
  nodes,
  message,
  onExpandTool,
  activeTool,
  agentName,
  interrupted = false,
  onContentClick,
  isStreaming = false,
}: ProcessProps & { nodes: readonly TimelineNode[] }) {
  const { t } = useTranslation('components/agentChat');
  // Undefined until the user presses the toggle; from then on the choice wins over the default.
  const [chosen, setChosen] = useState<boolean>();
  // What the user has watched stays as it was when the run ends.
  const [wasLive] = useState(isStreaming);
  // Five nodes still count as short; the sixth brings the toggle.
  const isLong = nodes.length > SHORT;
  // Streaming holds the list open whatever was chosen. Afterwards, without a choice, 8 nodes of a
  // conversation opened when finished are folded, the same 8 watched live stay open, and 3 are
  // open in both cases.
  const isOpen = isStreaming || (chosen ?? (wasLive || !isLong));
  const seconds = nodes.reduce((sum, node) => {
    const tool = resolveToolFromTimelineNode(message, node);
    // A tool's own duration comes before the times of its node. A missing or NaN value becomes 0
    // before the clamp, so one incomplete node cannot spoil the total.
    return sum + Math.max(0, (tool ? getToolDurationValue(tool) : secondsOf(node)) || 0);
  }, 0);
  return (
    <section className="chat-sdk-process" aria-label={t('chuliguocheng', { name: agentName ?? '' })}>
      {isLong && !isStreaming && (
        <button
          type="button"
          className="chat-sdk-quiet-toggle"
          aria-expanded={isOpen}
          onClick={() => setChosen(!isOpen)}
        >
          {t(seconds ? 'yiwanchengbuzhou' : 'yiwanchengjibu', {
            count: nodes.length,
            duration: formatDuration(seconds),
          })}
          <span aria-hidden>{isOpen ? '▾' : '▸'}</span>
        </button>
      )}
      {isOpen &&
        nodes.map((node) => (
          <ProcessNode
            key={node.id}
            node={node}
            tool={resolveToolFromTimelineNode(message, node)}
            {...{ onExpandTool, activeTool, interrupted, onContentClick }}
          />
        ))}
    </section>
  );
}

interface ProcessNodeProps
  extends Pick<ProcessProps, 'onExpandTool' | 'activeTool' | 'interrupted' | 'onContentClick'> {
  node: TimelineNode;
  tool?: ToolRecord;
}

function ProcessNode({ node, tool, onContentClick, ...rowProps }: ProcessNodeProps) {
  // The tool is tested before the kind, so a node that resolves to a tool gets a row even if it
  // has text of its own.
  if (tool) return <ToolRow {...rowProps} tool={tool} />;
  if (node.kind === 'reasoning') {
    return <ThinkingBlock content={node.content ?? ''} isThinking={node.is_streaming} duration={secondsOf(node)} />;
  }
  // Text of white space alone draws nothing, and neither does a node of another kind that has no
  // tool.
  if (node.kind !== 'text' || !node.content?.trim()) return null;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: hears the clicks on the markers of sources
    // biome-ignore lint/a11y/useKeyWithClickEvents: the markers answer to keys themselves
    <div className="chat-sdk-process-text" onClick={onContentClick}>
      <MarkdownRenderer text={node.content} isStreaming={node.is_streaming} />
    </div>
  );
}
