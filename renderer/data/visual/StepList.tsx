/*
 * Shows the steps of a visual table as a list that can be sorted, with an insert point before each
 * step and one at the end. A group's header stands above its first step, and a collapsed group
 * hides its cards but not its insert points. The list itself remembers only which group is being
 * renamed; adding, moving, selecting and folding go to the owner of the steps through actions.
 * Positions count all steps, hidden ones too, so they fit the owner's list whatever is folded.
 */
import { CaretDownOutlined, CaretRightOutlined, FolderOutlined, HolderOutlined, MoreOutlined } from '@ant-design/icons';
import { closestCenter, DndContext, KeyboardSensor, PointerSensor, useSensor, useSensors } from '@dnd-kit/core';
import {
  SortableContext,
  sortableKeyboardCoordinates,
  useSortable,
  verticalListSortingStrategy,
} from '@dnd-kit/sortable';
import { memo, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { MoreMenu } from '../../shell/ui/menu/MoreMenu';
import { RenameInput } from '../../shell/ui/resource/RenameInput';
import { isEnabled } from './analysis';
import { stepKinds } from './kinds';
import type { StepKind } from './kinds/kind';
import type { StepOutline } from './outline';
import { changeGroup, type Group } from './state';
import { InsertButton, StepButton } from './stepButtons';
import { useStepLabel } from './stepLabel';
import { useStepMenu } from './useStepMenu';
import type { VisualActions } from './useVisualTable';

interface StepListProps {
  /** Of each step what its card shows: its settings change with every letter. */
  steps: readonly StepOutline[];
  groups: readonly Group[];
  activeId?: string;
  actions: VisualActions;
}

/** The steps in their order, with the groups around them. They are dragged by their handles, or moved with the keyboard. */
export const StepList = memo(function StepList({ steps, groups, activeId, actions }: StepListProps) {
  const { t } = useTranslation(['pages/visualTable', 'components/sortable']);
  const labelOf = useStepLabel();
  // The id of the group whose name is being edited. One value for the whole list means that two
  // groups can't be renamed at once.
  const [renaming, setRenaming] = useState<string>();
  const menuOf = useStepMenu(actions, setRenaming);
  const sensors = useSensors(
    useSensor(PointerSensor, { activationConstraint: { distance: 5 } }),
    useSensor(KeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates }),
  );
  const groupOf = new Map(groups.map((group) => [group.id, group]));
  // Gives -1 for an unknown or absent id. No insert point then counts as passed, and a drop
  // outside the list is ignored.
  const indexOf = (id: string | number | undefined) => steps.findIndex((step) => step.id === id);
  const active = indexOf(activeId);
  // Steps of a collapsed group have no card to drag or drop on, so they are left out. A step whose
  // group isn't found counts as ungrouped and stays.
  const shownIds = steps.flatMap(({ id, group_id }) => (group_id && groupOf.get(group_id)?.collapsed ? [] : id));
  // The list above is new on each render. Comparing the joined ids hands on the same array until a
  // step comes, goes, moves or is hidden.
  const items = useMemo(() => shownIds, [shownIds.join()]);

  const tell =
    (text: 'start' | 'over' | 'end' | 'cancel') =>
    (event: { active: { id: string | number }; over?: { id: string | number } | null }) => {
      const step = steps[indexOf(event.active.id)];
      // Places are read out from 1. With nothing under the dragged step, its own place is told.
      const place = indexOf((event.over ?? event.active).id) + 1;
      return t(`components/sortable:${text}`, { name: step && labelOf(step), place });
    };

  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      accessibility={{
        screenReaderInstructions: { draggable: t('components/sortable:how') },
        announcements: {
          onDragStart: tell('start'),
          onDragOver: tell('over'),
          onDragEnd: tell('end'),
          onDragCancel: tell('cancel'),
        },
      }}
      onDragEnd={({ active: dragged, over }) => {
        const [from, to] = [indexOf(dragged.id), indexOf(over?.id)];
        // Positions are gaps, as at the insert points: gap 4 lies below the step at index 3.
        // Dragging index 1 onto index 3 therefore passes 4, and dragging 3 onto 1 passes 1, so the
        // step lands beyond its target in the direction of the drag.
        if (to >= 0 && from !== to) actions.move(String(dragged.id), from < to ? to + 1 : to);
      }}
    >
      <SortableContext items={items} strategy={verticalListSortingStrategy}>
        <ol className="yqt-visual-steps">
          {steps.map((step, place) => {
            const group = step.group_id ? groupOf.get(step.group_id) : undefined;
            // Only the step just before is compared, so the steps of a group have to stand
            // together; a stranger between them would give the group a second header.
            const isFirst = group && steps[place - 1]?.group_id !== group.id;
            return (
              <li key={step.id} data-grouped={group ? true : undefined}>
                <InsertPoint position={place} isPassed={place <= active} actions={actions} />
                {isFirst && (
                  <GroupHeader
                    group={group}
                    isRenaming={renaming === group.id}
                    onRename={setRenaming}
                    onChange={(part) =>
                      actions.update((current) => changeGroup(current, group.id, part), { isOwn: 'name' in part })
                    }
                  />
                )}
                {!group?.collapsed && (
                  <StepCard
                    step={step}
                    place={place}
                    isActive={step.id === activeId}
                    menuOf={menuOf}
                    onSelect={actions.select}
                  />
                )}
              </li>
            );
          })}
          <li>
            <InsertPoint position={steps.length} isEnd actions={actions} />
          </li>
        </ol>
      </SortableContext>
    </DndContext>
  );
});

interface InsertPointProps {
  position: number;
  isPassed?: boolean;
  isEnd?: boolean;
  actions: VisualActions;
}

/**
 * The order of the sections in the menu. A kind of step with another menu value isn't offered
 * here.
 */
const MENUS = ['common', 'join', 'more'] as const;

/** Where a new step can be put in. */
const InsertPoint = memo(({ position, isPassed, isEnd, actions }: InsertPointProps) => {
  const { t } = useTranslation('pages/visualTable');
  const labelOf = useStepLabel();
  // Each insert point needs entries of its own, because a click adds the step at that point's
  // position.
  const items = useMemo(() => {
    const itemOf = ({ code }: StepKind) => ({
      key: code,
      label: labelOf({ type: code }),
      onClick: () => actions.add(code, position),
    });
    return MENUS.map((menu) => ({
      ...{ key: menu, type: 'group' as const, label: t(`menus.${menu}`) },
      children: stepKinds.filter((kind) => kind.menu === menu).map(itemOf),
    }));
  }, [position, actions, labelOf, t]);
  return (
    <InsertButton
      label={t(isEnd ? 'addStep' : 'insertStep')}
      menu={{ items, className: 'yqt-visual-menu' }}
      {...{ isEnd, isPassed }}
    />
  );
});

interface GroupHeaderProps {
  group: Group;
  isRenaming: boolean;
  onRename(id: string | undefined): void;
  /**
   * Gets either the folding or the name. The list marks a new name as isOwn when it updates the
   * state, and folding not.
   */
  onChange(change: Partial<Group>): void;
}

function GroupHeader({ group, isRenaming, onRename, onChange }: GroupHeaderProps) {
  const { t } = useTranslation('pages/visualTable');
  // The number shown comes from the ids in the group rather than from visible cards, so it stays
  // the same when the group is folded.
  const { name, node_ids, collapsed } = group;
  return (
    <header className="yqt-visual-group">
      <button
        type="button"
        aria-expanded={!collapsed}
        aria-label={t(collapsed ? 'expandGroup' : 'collapseGroup', { name })}
        onClick={() => onChange({ collapsed: !collapsed })}
      >
        {collapsed ? <CaretRightOutlined /> : <CaretDownOutlined />}
      </button>
      <FolderOutlined />
      {isRenaming ? (
        <RenameInput
          name={name}
          label={t('groupName')}
          onRename={(next) => onChange({ name: next })}
          onEnd={() => onRename(undefined)}
        />
      ) : (
        <button type="button" title={t('renameGroup')} onClick={() => onRename(group.id)}>
          {name}
        </button>
      )}
      <span>{node_ids.length}</span>
    </header>
  );
}

interface StepCardProps {
  step: StepOutline;
  place: number;
  isActive: boolean;
  menuOf: ReturnType<typeof useStepMenu>;
  onSelect(id: string): void;
}

/**
 * Place and activity come in as plain values, so choosing another step gives changed props only to
 * the card that loses the mark and the one that gains it.
 */
const StepCard = memo(({ step, place, isActive, menuOf, onSelect }: StepCardProps) => {
  const { t } = useTranslation(['pages/visualTable', 'components/sortable']);
  const labelOf = useStepLabel();
  // The whole card moves, but the listeners sit on the handle alone, which leaves clicks on the
  // rest to selecting and the menu. Only the vertical part of the transform is used, so a card
  // can't leave its column. The id has to be among the items of the SortableContext.
  const { setNodeRef, setActivatorNodeRef, attributes, listeners, transform, transition, isDragging } = useSortable({
    id: step.id,
  });
  const label = labelOf(step);
  // A step that is switched off shows as off whatever its own status says. The same value gives
  // the text under the label when the step has no note.
  const status = isEnabled(step) ? step.status : 'off';
  return (
    <div
      ref={setNodeRef}
      className="yqt-visual-step"
      data-active={isActive || undefined}
      data-status={status}
      data-dragging={isDragging || undefined}
      style={{ transform: transform ? `translateY(${transform.y}px)` : undefined, transition }}
    >
      <button
        ref={setActivatorNodeRef}
        type="button"
        className="yqt-visual-handle"
        {...attributes}
        {...listeners}
        aria-label={t('components/sortable:move', { name: label })}
      >
        <HolderOutlined />
      </button>
      <StepButton
        {...{ place, label, isActive }}
        note={step.note || t(`stepStatus.${status}`)}
        onSelect={() => onSelect(step.id)}
      />
      <MoreMenu
        className="yqt-visual-more"
        label={t('stepMenu', { name: label })}
        icon={<MoreOutlined />}
        items={() => menuOf(step.id)}
      />
    </div>
  );
});
