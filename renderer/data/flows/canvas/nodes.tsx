/*
 * Draws the four kinds of node that the layout puts on the canvas and turns clicks into changes of
 * the flow. Selection, tests, drafts and busy marks come from the flow session, while modes such
 * as renaming, carrying or deleting come from the canvas store. A button either sets such a mode,
 * which makes the nodes concerned redraw, or calls useStepActions, which sends the change. Without
 * the right to edit, the buttons that change the flow are left out.
 */
import { DeleteOutlined, MinusOutlined, MoreOutlined, PlusOutlined } from '@ant-design/icons';
import type { NodeProps } from '@xyflow/react';
import { Input, type MenuProps, Spin, Tooltip } from 'antd';
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { MoreMenu } from '../../../shell/ui/menu/MoreMenu';
import { useFlowSession, useFlowView } from '../designer/useFlow';
import { TESTING } from '../steps';
import { useCanvas, useCanvasStore } from './canvasState';
import type { FrameNode, OptionsNode, PointNode, StepNode } from './layout';
import { StepFace, useStepName } from './StepFace';
import { type KINDS, useStepActions } from './useStepActions';

const StepView = memo(function StepView({ data: { step, num, isFirst } }: NodeProps<StepNode>) {
  const { t } = useTranslation('pages/flows');
  const session = useFlowSession();
  const canvas = useCanvasStore();
  const actions = useStepActions();
  const nameOf = useStepName();
  const isSelected = useFlowView(({ selected }) => selected === step.id);
  const isTesting = useFlowView(({ testing }) => testing.has(step.id));
  const isBusy = useFlowView(({ busy }) => busy.has(String(step.id)));
  const isDraft = useFlowView(({ drafts }) => step.id in drafts);
  const app = useFlowView(({ drafts }) => drafts[step.id]?.app);
  const isEditable = useCanvas((state) => state.isEditable);
  // A yes or no for this step alone keeps the view from redrawing when the mode of another step
  // changes.
  const isRenaming = useCanvas(({ renaming }) => renaming === step.id);
  const isCarried = useCanvas(({ carried }) => carried?.step.id === step.id);

  // Leaving the field is what saves. Enter only takes the focus away, so that the name isn't saved
  // twice.
  if (isRenaming) {
    return (
      <Input
        autoFocus
        className="yqt-flow-step nodrag"
        maxLength={100}
        aria-label={t('rename')}
        defaultValue={nameOf(step)}
        onFocus={({ target }) => target.select()}
        onBlur={({ target }) => void actions.rename(step, target.value)}
        onPressEnter={({ currentTarget }) => currentTarget.blur()}
        onKeyDown={({ key, nativeEvent }) => {
          // While an input method is composing, Escape belongs to it and must not end the
          // renaming.
          if (key === 'Escape' && !nativeEvent.isComposing) canvas.setState({ renaming: undefined });
        }}
      />
    );
  }
  const items: MenuProps['items'] = [
    { key: 'rename', label: t('rename'), onClick: () => canvas.setState({ renaming: step.id }) },
    { key: 'remark', label: t('remark'), onClick: () => canvas.setState({ describing: step }) },
    { key: 'copy', label: t('common:fuzhi'), onClick: () => void actions.copy(step) },
    // What comes first starts the flow.
    ...(isFirst ? [] : [{ key: 'move', label: t('move'), onClick: () => actions.carry(step) }]),
    { key: 'delete', label: t('common:shanchu'), danger: true, onClick: () => actions.remove(step) },
  ];
  const { key: api, label = '', image } = app ?? {};
  // An application that is still in the draft shows already: its api and picture replace the
  // step's, but a label of the step's own wins. With an empty label and an application labelled
  // Mail, the label becomes Mail. Without an application in the draft the step is passed on as it
  // is.
  const shown = api ? { ...step, api, label: step.label || label, action_info: { api: { label, image } } } : step;
  return (
    <div
      className="yqt-flow-step yqt-plain-buttons"
      data-selected={isSelected || undefined}
      data-carried={isCarried || undefined}
    >
      <button type="button" aria-pressed={isSelected} onClick={() => session.select(step.id)}>
        <StepFace step={isTesting ? { ...shown, status: TESTING } : shown} num={num} isDraft={isDraft} />
      </button>
      {isEditable && (
        <MoreMenu
          label={t('actionsOf', { name: nameOf(step) })}
          icon={<MoreOutlined />}
          className="yqt-flow-more nodrag"
          items={() => items}
        />
      )}
      {(isBusy || isTesting) && <Spin size="small" className="yqt-flow-busy" />}
    </div>
  );
});

/**
 * The order of the checks decides what a point shows. A spinner comes before all else. Then a user
 * who may not edit, or a point that can't take the carried step, gets nothing. After that come the
 * target for moving, the button that deletes a branch and, if none of these applies, the menu for
 * adding.
 */
const PointView = memo(function PointView({ id, data: { place } }: NodeProps<PointNode>) {
  const { t } = useTranslation('pages/flows');
  const actions = useStepActions();
  const isEditable = useCanvas((state) => state.isEditable);
  const carried = useCanvas((state) => state.carried);
  const isOver = useCanvas(({ over }) => over === id);
  // The first comparison is needed because an ordinary point has no branchOf, and deletingOf is
  // undefined at rest. The two would be equal, and such points would offer to delete a branch.
  const isDeleting = useCanvas(({ deletingOf }) => place.branchOf !== undefined && deletingOf === place.branchOf);
  const isBusy = useFlowView(({ busy }) => busy.has(id));

  if (isBusy) return <Spin size="small" className="yqt-flow-point" />;
  if (!isEditable || (carried && !carried.accepts.has(id))) return null;
  if (carried) {
    return (
      <button
        type="button"
        className="yqt-flow-point yqt-flow-target"
        data-over={isOver || undefined}
        aria-label={t('moveHere')}
        onClick={() => void actions.move(carried.step, place)}
      >
        <PlusOutlined />
      </button>
    );
  }
  // Only the first point of a branch carries branchOf, so each branch gets one such button. Its
  // parent is then the id of the branch's list, so neither value is missing here.
  if (isDeleting) {
    return (
      <Tooltip title={t('deleteBranch')}>
        <button
          type="button"
          className="yqt-flow-point yqt-flow-delete"
          aria-label={t('deleteBranch')}
          onClick={() => actions.removeBranch(place.branchOf!, place.parent!)}
        >
          <DeleteOutlined />
        </button>
      </Tooltip>
    );
  }
  // The kind serves as menu key, as the end of the translation key and as the entry of KINDS to
  // create.
  const entry = (kind: keyof typeof KINDS) => ({
    key: kind,
    label: t(`kinds.${kind}`),
    onClick: () => void actions.add(id, place, kind),
  });
  return (
    <MoreMenu
      label={t('addStep')}
      icon={<PlusOutlined />}
      className="yqt-flow-point"
      items={() => [
        entry('application'),
        {
          key: 'loop',
          label: t('kinds.loop'),
          children: [entry('loop_items'), entry('loop_numbers'), entry('loop_text')],
        },
        entry('if_else'),
        entry('branch'),
      ]}
    />
  );
});

const FrameView = memo(({ data: { isLoop } }: NodeProps<FrameNode>) => (
  <div className="yqt-flow-frame" data-loop={isLoop || undefined} />
));

const OptionsView = memo(function OptionsView({ data: { step } }: NodeProps<OptionsNode>) {
  const { t } = useTranslation('pages/flows');
  const canvas = useCanvasStore();
  const actions = useStepActions();
  const isEditable = useCanvas((state) => state.isEditable);
  // The canvas holds one such id, so turning this on at one step turns it off at another.
  const isDeleting = useCanvas(({ deletingOf }) => deletingOf === step);
  const isBusy = useFlowView(({ busy }) => busy.has(String(step)));
  if (!isEditable) return null;
  return (
    <div className="yqt-flow-options yqt-plain-buttons">
      <Tooltip title={t('addBranch')}>
        <button
          type="button"
          aria-label={t('addBranch')}
          disabled={isBusy}
          onClick={() => void actions.addBranch(step)}
        >
          <PlusOutlined />
        </button>
      </Tooltip>
      <Tooltip title={t('deleteBranch')}>
        <button
          type="button"
          aria-label={t('deleteBranch')}
          aria-pressed={isDeleting}
          onClick={() => canvas.setState({ deletingOf: isDeleting ? undefined : step })}
        >
          <MinusOutlined />
        </button>
      </Tooltip>
    </div>
  );
});

/**
 * The keys must equal the type that the layout gives its nodes. The object stands outside the
 * components because React Flow expects the same one on each render.
 */
export const nodeTypes = { step: StepView, point: PointView, frame: FrameView, options: OptionsView };
