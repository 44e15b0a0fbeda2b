import { BulbOutlined } from '@ant-design/icons';
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { SkillGenerationContext } from '../../../services/agent/skills';
import { feedback } from '../../../shell/core/feedback';
import { useChatContext, useChatStream } from '../../core/ChatProvider';
import { getMessageAnswerText } from '../../core/timelineDisplay';
import { MessageList } from '../../views/MessageList';
import { extractGeneratedDraft, type GeneratedSkill } from './skillDraft';

export interface GenerationRequest {
  /** Another id starts another run. */
  id: string;
  llmModelId?: string | number | null;
  thinkingEnabled?: boolean;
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
  const run = useRef<{ id?: string; wasStreaming: boolean; isHandled: boolean }>({
    wasStreaming: false,
    isHandled: false,
  });
  const latest = useRef({ connect, cancelRun, onGenerated, onStreamingChange });
  latest.current = { connect, cancelRun, onGenerated, onStreamingChange };

  useEffect(() => latest.current.onStreamingChange(isStreaming), [isStreaming]);
  // Nobody waits for the draft any more.
  useEffect(
    () => () => {
      if (manager.getSnapshot().isStreaming) void latest.current.cancelRun();
    },
    [manager],
  );

  useEffect(() => {
    if (!request || run.current.id === request.id) return;
    run.current = { id: request.id, wasStreaming: false, isHandled: false };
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
    current.isHandled = true;
    const answer = manager
      .getSnapshot()
      .messages.findLast(
        (message) => message.role !== 'user' && (message.content || getMessageAnswerText(message)).trim(),
      );
    if (!answer) return void feedback?.message.error('技能沉淀未返回可保存的草稿');
    try {
      latest.current.onGenerated(
        extractGeneratedDraft(answer.content || getMessageAnswerText(answer), request.scopeContext),
      );
    } catch (error) {
      feedback?.message.error((error instanceof Error && error.message) || '无法解析技能草稿');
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
