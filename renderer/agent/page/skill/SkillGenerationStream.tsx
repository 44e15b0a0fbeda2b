/*
 * Runs one agent chat per request id and turns its final answer into a skill draft. A new request
 * clears the chat and connects; when streaming has begun and then ended, the last usable answer is
 * parsed and passed to onGenerated, or the user is told that there is none. The ref run carries
 * the progress of the current request between the effects, so that each run is handled once. The
 * component needs a ChatProvider around it, whose manager holds the messages.
 */
import { BulbOutlined } from '@ant-design/icons';
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { SkillGenerationContext } from '../../../services/agent/skills';
import { feedback } from '../../../shell/core/feedback';
import { useChatContext, useChatStream } from '../../core/ChatProvider';
import { ownershipOf } from '../../core/reducer';
import { getMessageAnswerText } from '../../core/timelineDisplay';
import type { Message } from '../../core/types';
import { MessageList } from '../../views/MessageList';
import { extractGeneratedDraft, type GeneratedSkill } from './skillDraft';

export interface GenerationRequest {
  /** Another id starts another run. */
  id: string;
  llmModelId?: string | number | null;
  thinkingEnabled?: boolean;
  /**
   * Used twice: the agent gets it with the message, and the parser takes connectors and tool
   * candidates from it.
   */
  scopeContext?: SkillGenerationContext;
}

interface SkillGenerationStreamProps {
  request?: GenerationRequest;
  onGenerated(skill: GeneratedSkill): void;
  onStreamingChange(isStreaming: boolean): void;
}

/** Lets an agent condense a conversation into a skill, in a chat of its own around this view. */
export function SkillGenerationStream({ request, onGenerated, onStreamingChange }: SkillGenerationStreamProps) {
  const { t } = useTranslation('pages/dataApplication');
  const { manager } = useChatContext();
  const { connect, cancelRun, isStreaming } = useChatStream();
  // A ref, since changes to it need no new render. wasStreaming tells a run that has ended from
  // one that has not begun, as isStreaming is false in both cases.
  const run = useRef<{ id?: string; wasStreaming: boolean; isHandled: boolean }>({
    wasStreaming: false,
    isHandled: false,
  });
  const latest = useRef({ connect, cancelRun, onGenerated, onStreamingChange });
  // Renewed at every render, so the effects call the newest callbacks without depending on them;
  // an inline onGenerated would otherwise run them again each time.
  latest.current = { connect, cancelRun, onGenerated, onStreamingChange };

  useEffect(() => latest.current.onStreamingChange(isStreaming), [isStreaming]);
  // Nobody waits for the draft any more.
  useEffect(
    () => () => {
      // Asks the manager at the moment of unmounting, because isStreaming in this closure would be
      // the value of an earlier render.
      if (manager.getSnapshot().isStreaming) void latest.current.cancelRun();
    },
    [manager],
  );

  useEffect(() => {
    // A request object with the same id starts nothing, so a parent may pass an equal copy.
    if (!request || run.current.id === request.id) return;
    run.current = { id: request.id, wasStreaming: false, isHandled: false };
    // Comes before connect, so that the search for the answer below doesn't find one from the
    // previous run.
    manager.clearMessages();
    void latest.current.connect({
      message: '请开始沉淀该会话成果，并按技能草稿格式输出。',
      scope: 'skill_generation',
      llmModelId: request.llmModelId,
      thinkingEnabled: request.thinkingEnabled,
      scopeContext: request.scopeContext,
    });
  }, [request, manager]);

  useEffect(() => {
    const { current } = run;
    if (isStreaming) current.wasStreaming = true;
    if (isStreaming || !current.wasStreaming || current.isHandled || !request) return;
    // Set before the parsing, so an answer without a draft is reported once and not again when the
    // effect reruns.
    current.isHandled = true;
    const textOf = (message: Message) => message.content || getMessageAnswerText(message);
    // Prefers the plain content and falls back to the timeline's text. As findLast skips blank
    // texts, an empty closing message doesn't hide the answer before it.
    const answer = manager
      .getSnapshot()
      .messages.filter((message) => message.role !== 'user' && ownershipOf(message) !== 'helper')
      .filter(({ content_type }) => content_type !== 'error')
      .map(textOf)
      .findLast((text) => text.trim());
    if (!answer) return void feedback?.message.error(t('aiAgent.skill.noAnswer'));
    try {
      latest.current.onGenerated(extractGeneratedDraft(answer, request.scopeContext));
    } catch {
      feedback?.message.error(t('aiAgent.skill.noDraft'));
    }
  }, [isStreaming, request, manager]);

  if (!request) {
    return (
      <div className="chat-sdk-skill-idle">
        <BulbOutlined />
        <strong>{t('aiAgent.skill.idleTitle')}</strong>
        <span>{t('aiAgent.skill.idleText')}</span>
      </div>
    );
  }
  return <MessageList containerVisible />;
}
