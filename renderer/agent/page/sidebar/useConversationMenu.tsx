/*
 * Builds the menu of a conversation's row: rename, pin, manage several, move to a group and
 * delete. Groups come from the page store, so the submenu follows their changes. Renaming is
 * handed back to the row, creating a group goes through the shared dialog, and the rest calls the
 * store's actions, with failures told to the user. The entry for managing several is left out when
 * the page has a scope.
 */
import { DeleteOutlined, EditOutlined, FolderOutlined, PlusOutlined, PushpinOutlined } from '@ant-design/icons';
import type { MenuProps } from 'antd';
import { useTranslation } from 'react-i18next';
import { showDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import type { ConversationItem } from '../../core/userEvents';
import { handleDeleteConversation, handlePinConversation, moveConversations } from '../state/conversations';
import { useAgentPage, usePageState } from '../state/pageStore';
import { tellFailure } from '../state/tellFailure';
import { BatchIcon } from './icons';
import { usePageDialogs } from './pageDialogs';

type Item = NonNullable<MenuProps['items']>[number];

/** What can be done with a conversation, from its row. */
export function useConversationMenu(
  { id, title, isPinned, groupId }: ConversationItem,
  onRename: () => void,
): MenuProps {
  const { t } = useTranslation('pages/dataApplication');
  const page = useAgentPage();
  const groups = usePageState((state) => state.groupList);
  const dialogs = usePageDialogs();

  // Uses the action for several conversations with a list of one. Null takes the conversation out
  // of its group.
  const handleMoveConversationToGroup = (group: string | number | null) =>
    moveConversations(page, [id], group).catch(tellFailure);
  // The move waits for the dialog: it runs with the id of the new group once that exists, and not
  // at all if the user cancels.
  const handleCreateGroup = () => dialogs.createGroup((group) => handleMoveConversationToGroup(group.id));

  const batchManage: Item = {
    key: 'batchManage',
    icon: <BatchIcon />,
    label: t('aiAgent.batchManage'),
    onClick: dialogs.manageBatch,
  };
  const items: Item[] = [
    { key: 'rename', icon: <EditOutlined />, label: t('aiAgent.rename'), onClick: onRename },
    {
      key: 'pin',
      icon: <PushpinOutlined />,
      label: t(isPinned ? 'aiAgent.unpinConversation' : 'aiAgent.pinConversation'),
      onClick: () => void handlePinConversation(page, id, isPinned).catch(tellFailure),
    },
    ...(page.scope ? [] : [batchManage]),
    {
      key: 'moveTo',
      icon: <FolderOutlined />,
      label: t('aiAgent.moveToGroup'),
      children: [
        ...groups.map((group) => ({
          key: `move-${group.id}`,
          label: group.name,
          disabled: String(group.id) === String(groupId),
          // The group that already holds the conversation is disabled, so this entry can't ask for
          // a move to the same place.
          onClick: () => void handleMoveConversationToGroup(group.id),
        })),
        ...(groupId
          ? [
              {
                key: 'leaveGroup',
                label: t('aiAgent.leaveGroup'),
                // Offered just for a conversation that is in a group.
                onClick: () => void handleMoveConversationToGroup(null),
              },
            ]
          : []),
        ...(groups.length ? [{ type: 'divider' as const }] : []),
        { key: 'createGroup', icon: <PlusOutlined />, label: t('aiAgent.createGroup'), onClick: handleCreateGroup },
      ],
    },
    {
      key: 'delete',
      icon: <DeleteOutlined />,
      danger: true,
      label: t('aiAgent.deleteConversation'),
      onClick: () =>
        showDeleteConfirm({
          itemName: title,
          // Runs after the user confirms; the row's title tells him which conversation is meant.
          onOk: () => handleDeleteConversation(page, id).catch(tellFailure),
        }),
    },
  ];
  return {
    items,
    // The row beneath hears nothing of it.
    onClick: ({ domEvent }) => domEvent.stopPropagation(),
  };
}
