/*
 * Lists the conversation groups, lets the user reorder them by pointer or keyboard, and offers
 * renaming, pinning and deleting from a menu. The order lives in the page store: a drop calls a
 * store action, and the rows follow the group list from there. While a drag is under way, only
 * transforms move the rows. Each step of a drag is also announced to screen readers, with the
 * place the group would get.
 */
import { DeleteOutlined, EditOutlined, FolderOutlined, PushpinFilled, PushpinOutlined } from '@ant-design/icons';
import { closestCenter, DndContext, KeyboardSensor, PointerSensor, useSensor, useSensors } from '@dnd-kit/core';
import {
  SortableContext,
  sortableKeyboardCoordinates,
  useSortable,
  verticalListSortingStrategy,
} from '@dnd-kit/sortable';
import type { MenuProps } from 'antd';
import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConversationGroup } from '../../../services/agent';
import { showDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { RenameInput } from '../../../shell/ui/resource/RenameInput';
import { deleteGroup, handleMoveGroup, handlePinGroup, handleRenameGroup, moveGroup } from '../state/groups';
import { useAgentPage, usePageState } from '../state/pageStore';
import { tellFailure } from '../state/tellFailure';
import { RowMenu } from './RowMenu';
import { useRenaming } from './useRenaming';

/** Groups in the user's order, which he changes by dragging them. */
export function GroupList() {
  const { t } = useTranslation('pages/dataApplication');
  const page = useAgentPage();
  const groups = usePageState((state) => state.groupList);
  const sensors = useSensors(
    // A click isn't a short drag.
    useSensor(PointerSensor, { activationConstraint: { distance: 6 } }),
    useSensor(KeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates, keyboardCodes: GRAB_KEYS }),
  );
  // These names complete the translation keys, as in aiAgent.drag.over.
  type Step = 'start' | 'over' | 'end' | 'cancel';
  const tell = (step: Step) => (event: { active: { id: string | number }; over?: { id: string | number } | null }) => {
    // The order as it would be after a drop here. Without a target, as at the start of a drag, it
    // is the present order.
    const order = event.over ? moveGroup(groups, event.active.id, event.over.id) : groups;
    // Counted from 0, so 1 is added for the announcement: the first group is told as place 1.
    const place = order.findIndex(({ id }) => id === event.active.id);
    return t(`aiAgent.drag.${step}`, { name: order[place]?.name, place: place + 1 });
  };
  return (
    <DndContext
      sensors={sensors}
      accessibility={{
        screenReaderInstructions: { draggable: t('aiAgent.drag.how') },
        announcements: {
          onDragStart: tell('start'),
          onDragOver: tell('over'),
          onDragEnd: tell('end'),
          onDragCancel: tell('cancel'),
        },
      }}
      collisionDetection={closestCenter}
      onDragEnd={({ active, over }) => {
        // A drop on no target or on the group itself changes nothing, so no request is made for
        // it.
        if (over && active.id !== over.id) void handleMoveGroup(page, active.id, over.id);
      }}
    >
      <SortableContext items={groups} strategy={verticalListSortingStrategy}>
        <ul className="chat-sdk-rows">
          {groups.map((group) => (
            <GroupRow key={group.id} group={group} />
          ))}
        </ul>
      </SortableContext>
    </DndContext>
  );
}

/** Enter opens the group. */
const GRAB_KEYS = { start: ['Space'], end: ['Space', 'Enter'], cancel: ['Escape'] };

/**
 * The whole list item is what moves, but the listeners sit on its main button, so pressing the
 * menu button beside it starts no drag.
 */
function GroupRow({ group }: { group: ConversationGroup }) {
  const { t } = useTranslation('pages/dataApplication');
  const page = useAgentPage();
  // Yields a boolean rather than the selected id, so that a change of selection concerns just the
  // rows whose answer changes. Both ids are compared as strings, because the click below stores
  // the id as one.
  const isActive = usePageState(
    (state) => state.view === 'group' && String(state.selectedGroupId) === String(group.id),
  );
  const { isRenaming, begin, end, home } = useRenaming<HTMLButtonElement>();
  // Stays above the early return for renaming, as hooks may not be skipped.
  const { setNodeRef, attributes, listeners, transform, transition, isDragging } = useSortable({ id: group.id });
  const menu = useGroupMenu(group, begin);
  // Takes only the vertical part, so a row can't be pulled out sideways: {x: 12, y: 40} becomes
  // translateY(40px). The dragged row is raised above the neighbours it passes.
  const style: CSSProperties = {
    transform: transform ? `translateY(${transform.y}px)` : undefined,
    transition,
    zIndex: isDragging ? 1 : undefined,
  };

  // This item has neither the sortable node's ref nor the drag listeners, so a group can't be
  // dragged while its name is edited, and Space just types a space.
  if (isRenaming) {
    return (
      <li className="chat-sdk-row renaming">
        <RenameInput
          name={group.name}
          label={t('aiAgent.rename')}
          onRename={(name) => void handleRenameGroup(page, group.id, name)}
          onEnd={end}
        />
      </li>
    );
  }
  return (
    <li ref={setNodeRef} className="chat-sdk-row" style={style}>
      <button
        {...attributes}
        {...listeners}
        ref={home}
        type="button"
        className="chat-sdk-row-main"
        aria-current={isActive || undefined}
        title={group.name}
        onClick={() => page.store.setState({ view: 'group', selectedGroupId: String(group.id) })}
      >
        <FolderOutlined aria-hidden />
        <span className="chat-sdk-row-title">{group.name}</span>
        {group.is_pinned && <PushpinFilled className="chat-sdk-row-pin" aria-label={t('aiAgent.pinned')} />}
      </button>
      <RowMenu menu={menu} />
    </li>
  );
}

/**
 * The caller supplies the start of renaming, because the name field belongs to the place that
 * shows the group. The other entries act on the page's store through the group actions.
 */
export function useGroupMenu(group: ConversationGroup, onRename: () => void): MenuProps {
  const { t } = useTranslation('pages/dataApplication');
  const page = useAgentPage();
  return {
    items: [
      { key: 'rename', icon: <EditOutlined />, label: t('aiAgent.rename'), onClick: onRename },
      {
        key: 'pin',
        icon: <PushpinOutlined />,
        label: t(group.is_pinned ? 'aiAgent.unpinGroup' : 'aiAgent.pinGroup'),
        onClick: () => void handlePinGroup(page, group),
      },
      {
        key: 'delete',
        icon: <DeleteOutlined />,
        danger: true,
        label: t('aiAgent.deleteGroup'),
        // Nothing is deleted before the user confirms. The catch belongs to the deletion itself,
        // so a refusal by the server is told to the user.
        onClick: () =>
          showDeleteConfirm({
            itemName: group.name,
            content: t('aiAgent.deleteGroupConfirm', { name: group.name }),
            onOk: () => deleteGroup(page, group.id).catch(tellFailure),
          }),
      },
    ],
  };
}
