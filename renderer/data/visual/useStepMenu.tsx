/*
 * Builds the menu of one step from the state at the moment the menu is asked for. Most entries
 * hand a pure change from `./state` to `update`, which runs it on the state current at the click,
 * so the snapshot serves mainly for labels and for what is offered. Names, notes and removals
 * first pass through a dialog, and the change is made only on OK.
 */
import { Input, type MenuProps } from 'antd';
import { useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import { showConfirm } from '../../shell/ui/dialog/showConfirm';
import { findVisualNodeDependents, isEnabled } from './analysis';
import {
  canMove,
  changeStep,
  createGroup,
  duplicateStep,
  indexOf,
  removeStep,
  type Step,
  setGroup,
  setNote,
  sourceFields,
} from './state';
import { useStepLabel } from './stepLabel';
import type { VisualActions } from './useVisualTable';

interface TextQuestion {
  title: string;
  placeholder: string;
  value: string;
  rows: number;
  onOk(text: string): void;
}

/**
 * The text area is uncontrolled: it starts from `value`, and each keystroke lands in the local
 * `text`, which OK reads. OK without typing therefore hands back the initial value, trimmed.
 */
function askText({ title, placeholder, value, rows, onOk }: TextQuestion): void {
  let text = value;
  showConfirm({
    title,
    content: (
      <Input.TextArea
        autoFocus
        rows={rows}
        aria-label={title}
        placeholder={placeholder}
        defaultValue={value}
        onChange={({ target }) => {
          text = target.value;
        }}
      />
    ),
    // Text of blanks alone arrives as an empty string, which for a name means that the label of
    // the kind is shown again.
    onOk: () => onOk(text.trim()),
  });
}

/** What can be done with a step. `onRenameGroup` opens the name of a group for editing. */
export function useStepMenu(actions: VisualActions, onRenameGroup: (id: string) => void) {
  const { t } = useTranslation('pages/visualTable');
  const labelOf = useStepLabel();

  // Names the steps that hang on this one before asking. Only the step itself is removed on OK;
  // those listed stay in the table.
  const confirmRemoval = useCallback(
    (step: Step): void => {
      const state = actions.state();
      // Dependents are also found through steps in between, so the list can hold steps that never
      // mention a field of this one.
      const { nodes } = findVisualNodeDependents({
        ...{ nodes: state.steps, targetNodeId: step.id },
        ...{ sourceFields: sourceFields(state), nodeSchemas: state.schemas },
      });
      showConfirm({
        title: t('remove.title', { name: labelOf(step) }),
        content: nodes.length ? (
          <>
            {t('remove.dependents')}
            <ul>
              {nodes.map((node) => (
                <li key={node.id}>{labelOf(node)}</li>
              ))}
            </ul>
            {t('remove.sure')}
          </>
        ) : (
          t('remove.alone')
        ),
        ...{ okText: t('remove.ok'), type: 'error' },
        onOk: () => void actions.update((current) => removeStep(current, step.id)),
      });
    },
    [actions, labelOf, t],
  );

  return useCallback(
    (id: string): MenuProps['items'] => {
      const state = actions.state();
      const place = indexOf(state, id);
      const step = state.steps[place];
      // An id that is no longer among the steps gives an empty menu.
      if (!step) return [];
      const { update } = actions;
      // A step without a group is offered every group, one inside a group all but its own.
      const others = state.groups.filter((group) => group.id !== step.group_id);
      const move = (key: 'up' | 'down', by: -1 | 1) => ({
        ...{ key, label: t(`menu.${key}`), disabled: !canMove(state, place, by) },
        // `move` takes a gap between steps, not an index. For the step at 2, gap 3 is right behind
        // itself and would change nothing, so down asks for gap 4, and up for gap 1.
        onClick: () => actions.move(id, by < 0 ? place - 1 : place + 2),
      });
      return [
        {
          key: 'rename',
          label: t('menu.rename'),
          onClick: () =>
            askText({
              ...{ title: t('rename.title'), placeholder: t('rename.hint'), value: step.name, rows: 1 },
              // A rename counts as a change that has to be applied, so an unchanged name must not
              // reach `changeStep`.
              onOk: (name) => name !== step.name && update((current) => changeStep(current, id, { name })),
            }),
        },
        {
          key: 'duplicate',
          label: t('menu.duplicate'),
          onClick: () => update((current) => duplicateStep(current, id)),
        },
        isEnabled(step)
          ? { key: 'cancel-application', label: t('menu.switchOff'), onClick: () => actions.enable(id, false) }
          : { key: 'apply', label: t('menu.switchOn'), onClick: () => actions.enable(id, true) },
        ...(step.status === 'idle'
          ? [{ key: 'discard', label: t('menu.discard'), onClick: () => actions.discard(id) }]
          : []),
        { type: 'divider' },
        step.group_id
          ? {
              key: 'remove-group',
              label: t('menu.leaveGroup'),
              // The step also leaves the block of its group: in a, b, c, d, e with c and d
              // grouped, taking out c gives a, b, d, c, e.
              onClick: () => update((current) => setGroup(current, id, null)),
            }
          : {
              key: 'create-group',
              label: t('menu.createGroup'),
              onClick() {
                // `update` returns the new state at once, without waiting for a render. The new
                // group is taken to be the last one, and its name is opened for editing right
                // away.
                const { groups } = update((current) => createGroup(current, id, t('newGroup')));
                onRenameGroup(groups.at(-1)?.id ?? '');
              },
            },
        ...(state.groups.length
          ? [
              {
                key: 'move-group',
                label: t('menu.moveGroup'),
                children: others.map((group) => ({
                  key: group.id,
                  label: group.name,
                  // The step moves behind the members the group already has, since a group stands
                  // together.
                  onClick: () => update((current) => setGroup(current, id, group.id)),
                })),
              },
            ]
          : []),
        {
          key: 'note',
          label: t(step.note ? 'menu.editNote' : 'menu.addNote'),
          onClick: () =>
            askText({
              ...{ title: t('note.title'), placeholder: t('note.hint'), value: step.note, rows: 4 },
              // Notes need no comparison with the old text, because they leave the status of all
              // steps as it is.
              onOk: (note) => update((current) => setNote(current, id, note)),
            }),
        },
        { type: 'divider' },
        move('up', -1),
        move('down', 1),
        { key: 'delete', label: t('menu.delete'), danger: true, onClick: () => confirmRemoval(step) },
      ];
    },
    [actions, confirmRemoval, onRenameGroup, t],
  );
}
