import type { Message, TimelineNode } from './types';

export interface DisplayedTimeline {
  processNodes: TimelineNode[];
  answerNodes: TimelineNode[];
}

/** Whether two texts have the same words, whatever stands between these. It ends at the first difference: answers may be long. */
function hasSameWords(text = '', other = ''): boolean {
  if (text === other) return true;
  const words = other.matchAll(/\S+/g);
  for (const [word] of text.matchAll(/\S+/g)) {
    if (words.next().value?.[0] !== word) return false;
  }
  return words.next().done === true;
}

/** Tells the work that led to an answer from the answer itself. Runs on every render while a run streams. */
export function splitTimelineForDisplay(
  timeline: readonly TimelineNode[] | null | undefined,
  answerText?: string,
): DisplayedTimeline {
  if (!Array.isArray(timeline)) return { processNodes: [], answerNodes: [] };
  const nodes: readonly TimelineNode[] = timeline;
  return nodes.some((node) => node.phase) ? splitByPhase(nodes, answerText) : splitByLastTool(nodes);
}

function splitByPhase(timeline: readonly TimelineNode[], answerText?: string): DisplayedTimeline {
  const answerNodes = timeline.filter((node) => node.phase === 'answer');
  const isAnswerText = (node: TimelineNode) => node.phase === 'answer' && node.kind === 'text';
  const lastAnswer = timeline.findLastIndex(isAnswerText);
  const answers = [answerText, ...answerNodes.filter(isAnswerText).map((node) => node.content)];
  const processNodes = timeline.filter((node, index) => {
    if (node.phase === 'answer') return false;
    if (node.phase !== 'process' || node.kind !== 'text') return true;
    const isAfterAnswer = lastAnswer >= 0 && index > lastAnswer;
    return !isAfterAnswer && !(node.content?.trim() && answers.some((answer) => hasSameWords(node.content, answer)));
  });
  return { processNodes, answerNodes };
}

function splitByLastTool(timeline: readonly TimelineNode[]): DisplayedTimeline {
  const lastTool = timeline.findLastIndex((node) => node.kind === 'tool');
  const isAnswer = (node: TimelineNode, index: number) => node.kind === 'text' && index > lastTool;
  return {
    processNodes: timeline.filter(
      (node, index) => node.kind === 'tool' || node.kind === 'reasoning' || (node.kind === 'text' && index <= lastTool),
    ),
    answerNodes: timeline.filter(isAnswer),
  };
}

/** The answer that a timeline holds, without the text written on the way to it. */
export function getTimelineAnswerText(timeline: readonly TimelineNode[] | null | undefined): string {
  return splitTimelineForDisplay(timeline)
    .answerNodes.filter((node) => node.kind === 'text')
    .map((node) => node.content ?? '')
    .join('');
}

/** The text that a message shows as its answer, while it streams and afterwards. */
export function getMessageAnswerText(message: Message): string {
  const given = message.answer_content || message.metadata?.answer_content || getTimelineAnswerText(message.timeline);
  if (given || !message.timeline?.length) return given || message.content;
  // Without an answer yet, the content is what was written on the way, which shows there.
  const written = message.timeline.map((node) => (node.kind === 'text' ? (node.content ?? '') : '')).join('');
  return hasSameWords(message.content, written) || message.is_streaming ? '' : message.content;
}
