/*
 * Builds the actions behind the buttons and menus of the canvas. Changes to the tree run through
 * session.change, with the id of the step or point concerned and a function that sends the
 * request; new names and remarks go through session.save. Deletions ask for confirmation first.
 * Moving takes two calls: carry notes the step and its accepting points in the canvas store, then
 * move clears them and sends the chosen place.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { BLOCK, type FlowStep } from '../../../contracts/flow';
import { addBrunchAPI, cloneNodeAPI, createNodeAPI, deleteNodeAPI, moveNodeAPI } from '../../../services/flow';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useFlowSession } from '../designer/useFlow';
import { numberSteps } from '../steps';
import { useCanvasStore } from './canvasState';
import { acceptingPoints } from './drag';
import type { Place } from './layout';
import { useStepName } from './StepFace';

/** What can be added, in the order of the menu. An application step chooses its application in the panel. */
export const KINDS = {
  application: { api: '', action: 'read' },
  loop_items: { api: BLOCK.loop, action: 'loop_items' },
  loop_numbers: { api: BLOCK.loop, action: 'loop_numbers' },
  loop_text: { api: BLOCK.loop, action: 'loop_text' },
  if_else: { api: BLOCK.branch, action: 'if_else' },
  branch: { api: BLOCK.branch, action: 'branch' },
} as const;

/**
 * Only parent and dependency go into the request. At the beginning of a list the dependency is
 * left out altogether, so the first point of list 20 sends just parent 20.
 */
const placeOf = ({ parent, dependency }: Place) => ({ parent, ...(dependency !== undefined && { dependency }) });

/** The changes to the tree of steps that the canvas offers. */
export function useStepActions() {
  const { t } = useTranslation('pages/flows');
  const session = useFlowSession();
  const canvas = useCanvasStore();
  const message = useMessage();
  const nameOf = useStepName();

  return useMemo(() => {
    // Read at the time of the call, so that an action sees the newest tree without the memo
    // depending on it.
    const steps = () => numberSteps(session.store.getState().flow?.nodes ?? []).map(({ step }) => step);

    return {
      add(point: string, place: Place, kind: keyof typeof KINDS) {
        return session.change(point, () => createNodeAPI({ ...KINDS[kind], flow: session.id, ...placeOf(place) }));
      },

      /** Shows where the step can go. */
      carry(step: FlowStep) {
        const accepts = acceptingPoints(canvas.getState().nodes, step.id);
        canvas.setState({ carried: { step, accepts }, over: undefined });
      },

      move(step: FlowStep, place: Place) {
        // The mode ends before the answer comes, so the targets vanish without waiting for the
        // server.
        canvas.setState({ carried: undefined, over: undefined });
        return session.change(step.id, () => moveNodeAPI(step.id, placeOf(place)));
      },

      copy(step: FlowStep) {
        const label = `${nameOf(step)}_复制`;
        return session.change(step.id, () => cloneNodeAPI({ id: step.id, label }));
      },

      remove(step: FlowStep) {
        // numberSteps counts the step itself too, hence the minus one: a loop with two plain steps
        // gives 3 - 1 = 2.
        const inside = numberSteps([step]).length - 1;
        showConfirm({
          title: t('deleteStep', { name: nameOf(step) }),
          content: inside ? t('stepsInside', { count: inside }) : undefined,
          okText: t('common:shanchu'),
          type: 'error',
          onOk() {
            const all = steps();
            // Looked up on confirming, since the tree may have changed while the dialog stood
            // open. For the first step the index is 0 - 1, which finds nothing, so before is
            // undefined.
            const before = all[all.findIndex(({ id }) => id === step.id) - 1];
            void session.change(
              step.id,
              () => deleteNodeAPI(step.id),
              () => before?.id,
            );
          },
        });
      },

      /** An empty name leaves the old one. */
      async rename(step: FlowStep, text: string) {
        canvas.setState({ renaming: undefined });
        const label = text.trim();
        // Leaving the field without typing sends nothing, as the text then equals the shown name.
        if (label && label !== nameOf(step)) await session.save(step, { label });
      },

      /** An empty remark changes nothing. */
      async describe(step: FlowStep, text = '') {
        canvas.setState({ describing: undefined });
        const description = text.trim();
        if (description && description !== step.description) await session.save(step, { description });
      },

      addBranch(id: number) {
        return session.change(
          id,
          () => addBrunchAPI({ id }),
          () => id,
        );
      },

      removeBranch(id: number, list: number) {
        const sides = steps().find((step) => step.id === id)?.steps ?? [];
        // The last branch can't be deleted. A step that is no longer in the tree gives an empty
        // list and ends here too.
        if (sides.length < 2) return void message.warning(t('lastBranch'));
        const inside = numberSteps(sides.find((side) => side.id === list)?.steps ?? []).length;
        showConfirm({
          title: t('deleteBranch'),
          content: inside ? t('stepsInside', { count: inside }) : undefined,
          okText: t('common:shanchu'),
          type: 'error',
          onOk: () =>
            void session.change(
              id,
              () => deleteNodeAPI(list),
              () => id,
            ),
        });
      },
    };
  }, [t, session, canvas, message, nameOf]);
}
