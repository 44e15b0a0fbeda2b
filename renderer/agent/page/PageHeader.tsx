/*
 * Draws the bar above the conversation from the page store: a way back to the group, then the
 * title of an existing conversation or the partner picker for a new one. Going back only switches
 * the view, so the conversation stays selected behind the group. A conversation can also be turned
 * into a skill in a drawer, and once that is published the choices are loaded again.
 */
import { EditOutlined, LeftOutlined, ThunderboltOutlined } from '@ant-design/icons';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useChatValue } from '../chat/conversationSwitch';
import { ToolButton } from '../composer/parts';
import { ConversationEmployeeAvatar } from '../views/ConversationEmployeeAvatar';
import { PanelButton } from '../views/SidePanel';
import { AgentPicker } from './AgentPicker';
import { SkillGenerationDrawer } from './skill/SkillGenerationDrawer';
import type { Partner } from './state/choices';
import { loadChoices } from './state/choices';
import { findConversation } from './state/conversations';
import { useAgentPage, usePageState } from './state/pageStore';

interface PageHeaderProps {
  /** While the list of conversations is hidden. */
  sidebarToggle?: ReactNode;
  /**
   * Left out while the sidebar is open.
   */
  onNew?(): void;
  onStart(partner: Partner): void;
}

/** Names the conversation, or lets the user choose with whom to begin one. */
export function PageHeader({ sidebarToggle, onNew, onStart }: PageHeaderProps) {
  const { t } = useTranslation('pages/dataApplication');
  const page = useAgentPage();
  const conversationId = usePageState((state) => state.selectedConversationId);
  const conversation = usePageState((state) => findConversation(state, conversationId));
  // A known conversation goes by its own group, even if another is selected; one without a group
  // shows no way back. For a new or unknown conversation the selected group counts. Ids are
  // compared as text, so 5 matches '5'.
  const group = usePageState(({ groupList, selectedGroupId }) => {
    const own = conversation ? conversation.groupId : selectedGroupId;
    return groupList.find(({ id }) => String(id) === String(own));
  });
  const modelId = usePageState((state) => state.llmModelId);
  // Needs two messages or more and no answer in progress: one question alone is not enough.
  const canBecomeSkill = useChatValue((state) => !state.isStreaming && state.messages.length > 1);
  // Opening depends on the button, staying open does not: the drawer remains if a new answer
  // begins, until it is closed or the conversation is left.
  const [isDrafting, setDrafting] = useState(false);
  return (
    <header className="chat-sdk-page-head">
      {sidebarToggle}
      {group && (
        <button
          type="button"
          className="chat-sdk-back"
          onClick={() => page.store.setState({ view: 'group', selectedGroupId: String(group.id) })}
          title={t('aiAgent.backToGroup', { name: group.name })}
        >
          <LeftOutlined aria-hidden />
          {group.name}
        </button>
      )}
      {conversationId ? (
        <>
          <ConversationEmployeeAvatar employee={conversation?.digitalEmployee} />
          <h1 title={conversation?.title}>{conversation?.title}</h1>
        </>
      ) : (
        <AgentPicker onChoose={onStart} />
      )}
      <span className="chat-sdk-composer-space" />
      {conversationId && !page.scope && canBecomeSkill && (
        <ToolButton
          label={t('aiAgent.toSkill')}
          icon={<ThunderboltOutlined />}
          text={t('aiAgent.toSkill')}
          onClick={() => setDrafting(true)}
        />
      )}
      {onNew && <PanelButton label={t('aiAgent.newConversation')} icon={<EditOutlined />} onClick={onNew} />}
      {isDrafting && conversationId && (
        <SkillGenerationDrawer
          conversationId={conversationId}
          llmModelId={modelId}
          onPublished={() => void loadChoices(page)}
          onClose={() => setDrafting(false)}
        />
      )}
    </header>
  );
}
