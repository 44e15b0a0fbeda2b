/*
 * Shows one group with its name, menu and conversations, in place of the chat. The outer component
 * finds the selected group in the store and the inner one loads its list, which the shared
 * conversation list then draws. Renaming can begin from the menu or from the name itself.
 */
import { EditOutlined, FolderOutlined, MoreOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConversationGroup } from '../../services/agent';
import { ChoiceMenu } from '../../shell/ui/menu/ChoiceMenu';
import { RenameInput } from '../../shell/ui/resource/RenameInput';
import { useGroupMenu } from './sidebar/GroupList';
import { ConversationList } from './sidebar/Sidebar';
import { useRenaming } from './sidebar/useRenaming';
import { loadConversations } from './state/conversations';
import { handleRenameGroup } from './state/groups';
import { useAgentPage, usePageState } from './state/pageStore';

interface GroupViewProps {
  onOpen(conversationId: string): void;
  onNew(): void;
}

/** The conversations of one group. */
export function GroupView(props: GroupViewProps) {
  // The store keeps the selected id as text, while a group's id may be a number, hence the
  // conversion. A group that is no longer in the list shows nothing.
  const group = usePageState((state) => state.groupList.find(({ id }) => String(id) === state.selectedGroupId));
  // The key gives each group a fresh component, so a half-finished rename or the focus step below
  // does not carry over to another group.
  return group ? <Group key={group.id} group={group} {...props} /> : null;
}

function Group({ group, onOpen, onNew }: GroupViewProps & { group: ConversationGroup }) {
  const { t } = useTranslation('pages/dataApplication');
  const page = useAgentPage();
  const { isRenaming, begin, end, home } = useRenaming<HTMLButtonElement>();
  const menu = useGroupMenu(group, begin);
  const list = String(group.id);
  // The void keeps the promise from being returned, as React takes an effect's result for its
  // cleanup.
  useEffect(() => void loadConversations(page, list), [page, list]);
  // Who has come back from one of its conversations has left the button there.
  const view = useRef<HTMLElement>(null);
  // Moves the focus to the section only if the focused element is not visible, such as a button in
  // the hidden chat. A visible one keeps it. The section can take focus because of its tabIndex of
  // -1.
  useEffect(() => {
    if (!document.activeElement?.checkVisibility()) view.current?.focus();
  }, []);
  return (
    <section ref={view} tabIndex={-1} className="chat-sdk-group" aria-label={group.name}>
      <header>
        <FolderOutlined />
        {isRenaming ? (
          <RenameInput
            name={group.name}
            label={t('aiAgent.rename')}
            onRename={(name) => void handleRenameGroup(page, group.id, name)}
            onEnd={end}
          />
        ) : (
          <h1>
            <button ref={home} type="button" title={t('aiAgent.rename')} onClick={begin}>
              {group.name}
            </button>
          </h1>
        )}
        <ChoiceMenu menu={menu} placement="bottomRight">
          <Button type="text" icon={<MoreOutlined />} aria-label={t('common:gengduo')} />
        </ChoiceMenu>
        <Button type="primary" icon={<EditOutlined />} onClick={onNew}>
          {t('aiAgent.newConversation')}
        </Button>
      </header>
      <ConversationList list={list} showsTime onOpen={onOpen} />
    </section>
  );
}
