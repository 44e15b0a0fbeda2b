/*
 * Draws a flow with React Flow and lets its steps be dragged, reached by keyboard and saved as a
 * picture. The steps come from the flow session and are turned into a layout, which goes both to
 * React Flow and into the store of this canvas; that store also holds what is being carried, the
 * point it is over and the step being described. Dropping a step or editing its remark goes
 * through the step actions. The view is moved by code for a new size, a changed layout, a sought
 * step or the Tab key, and otherwise by the user.
 */
import { CompressOutlined, FileImageOutlined } from '@ant-design/icons';
import {
  Background,
  type OnNodeDrag,
  Panel,
  ReactFlow,
  ReactFlowProvider,
  useReactFlow,
  type Viewport,
} from '@xyflow/react';
import { Alert, Button, Tooltip } from 'antd';
import { type KeyboardEvent, useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { useElementSize } from '../../../shell/ui/hooks/useElementSize';
import { useFlowSession, useFlowView } from '../designer/useFlow';
import { CanvasContext, createCanvasState, useCanvas, useCanvasStore } from './canvasState';
import { pointAt } from './drag';
import { FlowPicture } from './FlowPicture';
import { Lines } from './Lines';
import { type CanvasNode, layoutFlow } from './layout';
import { nodeTypes } from './nodes';
import { useStepName } from './StepFace';
import { useStepActions } from './useStepActions';
import '@xyflow/react/dist/base.css';
import '../../../shell/ui/plainButtons.css';
import './canvas.css';

/**
 * The lower limit also decides in `firstView` whether a flow can be shown whole.
 */
const ZOOM = { min: 0.4, max: 2 };
/**
 * Pixels on the screen, whatever the zoom.
 */
const MARGIN = 40;

interface Size {
  width: number;
  height: number;
}

/** The whole flow, or of one that is larger than the canvas its beginning. */
export function firstView(flow: Size, canvas: Size): Viewport {
  // On a canvas of 900 × 800, a flow of 400 × 1440 gives min(820 / 400, 720 / 1440) = 0.5 and is
  // shown whole, with y = 40. One of 400 × 7200 gives 0.1, below 0.4, so it starts at the top
  // margin with zoom 0.8. In both cases x is 450: the layout's x = 0 stands in the middle of the
  // canvas.
  const fitting = Math.min((canvas.width - 2 * MARGIN) / flow.width, (canvas.height - 2 * MARGIN) / flow.height);
  const isWhole = fitting >= ZOOM.min;
  const zoom = isWhole ? Math.min(1, fitting) : 0.8;
  return {
    x: canvas.width / 2,
    y: isWhole ? Math.max(MARGIN, (canvas.height - flow.height * zoom) / 2) : MARGIN,
    zoom,
  };
}

/** The steps of a flow as they follow each other. Stands in a `FlowContext`. */
export function FlowCanvas({ isEditable }: { isEditable: boolean }) {
  const [box, size] = useElementSize<HTMLDivElement>();
  // Made once per mounted canvas; the effect below carries later changes of `isEditable` into it.
  const [canvas] = useState(() => createCanvasState(isEditable));
  useEffect(() => canvas.setState({ isEditable }), [canvas, isEditable]);
  // The inner canvas waits for the flow and for a measured width, because it works out its opening
  // view only once, from both.
  const isRead = useFlowView(({ flow }) => Boolean(flow));
  return (
    <div ref={box} className="yqt-flow-canvas">
      {isRead && size.width > 0 && (
        <CanvasContext value={canvas}>
          <ReactFlowProvider>
            <Canvas size={size} />
          </ReactFlowProvider>
        </CanvasContext>
      )}
    </div>
  );
}

/** Where a pointer is, be it a mouse or a finger. */
function pointerOf(event: MouseEvent | TouchEvent) {
  // When a finger is lifted, `touches` no longer holds it, but `changedTouches` does.
  const { clientX: x, clientY: y } = 'changedTouches' in event ? event.changedTouches[0]! : event;
  return { x, y };
}

function Canvas({ size }: { size: Size }) {
  const { t } = useTranslation('pages/flows');
  const nameOf = useStepName();
  const session = useFlowSession();
  const canvas = useCanvasStore();
  const actions = useStepActions();
  const view = useReactFlow();
  const steps = useFlowView(({ flow }) => flow?.nodes);
  const name = useFlowView(({ flow }) => flow?.label ?? '');
  const sought = useFlowView((state) => state.sought);
  const isEditable = useCanvas((state) => state.isEditable);
  const carried = useCanvas((state) => state.carried);
  const describing = useCanvas((state) => state.describing);
  const layout = useMemo(() => layoutFlow(steps ?? []), [steps]);
  // A layout effect runs before the ordinary effects, so the search for a sought step below
  // already finds the new nodes in the store.
  useLayoutEffect(() => canvas.setState({ nodes: layout.nodes }), [canvas, layout]);
  const [opening] = useState(() => firstView(layout, size));
  const [isDrawing, setDrawing] = useState(false);

  // Until the user moves the view, it fits the canvas also when that gets another size.
  const isMoved = useRef(false);
  // The layout is left out of the dependencies on purpose of behaviour: an added step doesn't
  // throw the view back to its beginning, only a new size does.
  useEffect(() => {
    if (!isMoved.current) void view.setViewport(firstView(layout, size));
  }, [view, size]);
  const ghost = useRef<HTMLDivElement>(null);

  /** Shows a node that lies out of view; the view moves no further than it must. */
  const reveal = useCallback(
    ({ position, width = 0, height = 0 }: CanvasNode, duration = 0) => {
      // `shift` works in screen pixels. With a room of 800, a node of 60 that starts at 790 gives
      // 800 - 40 - 790 - 60 = -90 and then ends at 760, just within the margin. One that starts at
      // 10 gives 30, and one that is well in view gives 0, so nothing moves.
      const { x, y, zoom } = view.getViewport();
      const shift = (start: number, length: number, room: number) =>
        Math.max(0, MARGIN - start) || Math.min(0, room - MARGIN - start - length);
      const dx = shift(position.x * zoom + x, width * zoom, size.width);
      const dy = shift(position.y * zoom + y, height * zoom, size.height);
      if (dx || dy) void view.setViewport({ x: x + dx, y: y + dy, zoom }, { duration });
    },
    [view, size],
  );

  // Remembers the layout last handled: the effect also runs on mounting and when `reveal` changes
  // with the size, and neither should move the view to the selected step.
  const shownLayout = useRef(layout);
  useEffect(() => {
    if (shownLayout.current === layout) return;
    shownLayout.current = layout;
    const selected = String(session.store.getState().selected);
    const node = layout.nodes.find(({ id }) => id === selected);
    if (node) reveal(node, 300);
  }, [layout, session, reveal]);

  // Puts the node's corner at 200, 100 on the canvas: for a node at -120, 900 the view becomes
  // 320, -800. The nodes are read from the store instead of being a dependency, so a later change
  // of the layout doesn't jump back to the sought step.
  useEffect(() => {
    const node = sought && canvas.getState().nodes.find(({ id }) => id === String(sought.id));
    if (!node) return;
    const { x, y } = node.position;
    void view.setViewport({ x: 200 - x, y: 100 - y, zoom: 1 }, { duration: 500 });
  }, [sought, canvas, view]);

  /** Only what is in view is on the page, so the canvas itself leads from node to node. */
  function onKeyDown(event: KeyboardEvent) {
    if (event.key === 'Escape' && carried) canvas.setState({ carried: undefined });
    const from = (event.target as Element).closest<HTMLElement>('.react-flow__node');
    if (event.key !== 'Tab' || !from) return;
    const direction = event.shiftKey ? -1 : 1;
    const buttons = buttonsOf(from);
    // Within a node the browser moves the focus itself. Of three buttons, Tab on the second finds
    // a third and returns here; on the third it finds none and goes on to the next node.
    if (buttons[buttons.indexOf(document.activeElement as HTMLElement) + direction]) return;
    // Tab follows the order of the layout's nodes, without the frames. Past either end there is no
    // next node, and the browser takes the focus out of the canvas.
    const stops = layout.nodes.filter(({ type }) => type !== 'frame');
    const next = stops[stops.findIndex(({ id }) => id === from.dataset.id) + direction];
    if (!next) return;
    event.preventDefault();
    // React Flow renders only visible nodes, so the next one must be brought into view before it
    // can have a button to focus.
    reveal(next);
    // The node may appear some frames after the view has moved, so it is looked for again on up to
    // ten further frames. `preventScroll` keeps the browser from scrolling on top of that move.
    const focus = (tries: number) => {
      const node = document.querySelector<HTMLElement>(`.react-flow__node[data-id="${CSS.escape(next.id)}"]`);
      const button = node && buttonsOf(node).at(direction > 0 ? 0 : -1);
      if (button) button.focus({ preventScroll: true });
      else if (tries > 0) requestAnimationFrame(() => focus(tries - 1));
    };
    focus(10);
  }

  // React Flow gets its nodes without a handler for their changes, so a dragged step stays in its
  // place and the ghost follows the pointer instead.
  const drag: Record<'start' | 'go' | 'stop', OnNodeDrag<CanvasNode>> = {
    start: (_event, node) => {
      if (node.type === 'step') actions.carry(node.data.step);
    },
    go(event) {
      const { x, y } = pointerOf(event);
      // Written straight to the element, since going through state would render the canvas at each
      // movement of the pointer.
      if (ghost.current) ghost.current.style.transform = `translate(${x + 12}px, ${y + 12}px)`;
      const { carried: now, over } = canvas.getState();
      const point = now && pointAt(layout.nodes, now.accepts, view.screenToFlowPosition({ x, y }));
      // The store is touched only when the pointer enters or leaves a point.
      if (point?.id !== over) canvas.setState({ over: point?.id });
    },
    stop() {
      // Released over a point, the step is moved there; anywhere else, it is let go and nothing
      // changes in the flow.
      const { carried: now, over } = canvas.getState();
      const point = layout.nodes.find(({ id }) => id === over);
      if (now && point?.type === 'point') void actions.move(now.step, point.data.place);
      else canvas.setState({ carried: undefined, over: undefined });
    },
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it passes the focus on among its buttons
    <div className="yqt-flow-ground yqt-plain-buttons" onKeyDown={onKeyDown} data-carrying={carried && true}>
      <ReactFlow<CanvasNode>
        nodes={layout.nodes}
        nodeTypes={nodeTypes}
        defaultViewport={opening}
        width={size.width}
        height={size.height}
        minZoom={ZOOM.min}
        maxZoom={ZOOM.max}
        onlyRenderVisibleElements
        panOnScroll
        nodesDraggable={isEditable}
        nodesConnectable={false}
        nodesFocusable={false}
        elementsSelectable={false}
        disableKeyboardA11y
        deleteKeyCode={null}
        nodeDragThreshold={4}
        proOptions={{ hideAttribution: true }}
        onNodeDragStart={drag.start}
        onNodeDrag={drag.go}
        onNodeDragStop={drag.stop}
        onMoveStart={(event) => {
          // React Flow passes no event for moves made by code, so `setViewport` doesn't count as
          // the user's own move.
          if (event) isMoved.current = true;
        }}
        onPaneClick={() => canvas.setState({ carried: undefined })}
      >
        <Lines lines={layout.lines} />
        <Background gap={24} size={1} color="var(--ant-qn-color-border)" />
        <Panel position="top-right" className="yqt-flow-tools">
          <Tooltip title={t('showAll')}>
            <Button
              icon={<CompressOutlined />}
              aria-label={t('showAll')}
              onClick={() => void view.setViewport(firstView(layout, size), { duration: 300 })}
            />
          </Tooltip>
          <Tooltip title={t('savePicture')}>
            <Button
              icon={<FileImageOutlined />}
              aria-label={t('savePicture')}
              loading={isDrawing}
              onClick={() => setDrawing(true)}
            />
          </Tooltip>
        </Panel>
        {carried && (
          <Panel position="top-center">
            <Alert type="info" title={t('chooseTarget', { name: nameOf(carried.step) })} />
          </Panel>
        )}
      </ReactFlow>
      {carried && <div ref={ghost} className="yqt-flow-ghost" />}
      {isDrawing && <FlowPicture layout={layout} name={name} onEnd={() => setDrawing(false)} />}
      <FormModal<{ description?: string }>
        open={Boolean(describing)}
        title={t('remark')}
        fields={[{ name: 'description', label: null, type: 'textarea', extraProps: { rows: 4, maxLength: 500 } }]}
        formData={{ description: describing?.description }}
        onOk={({ description }) => describing && actions.describe(describing, description)}
        onCancel={() => canvas.setState({ describing: undefined })}
      />
    </div>
  );
}

/**
 * Disabled buttons can't take the focus; one of them at the end of a node would keep Tab from ever
 * leading on.
 */
const buttonsOf = (node: HTMLElement) => [...node.querySelectorAll<HTMLElement>('button:not(:disabled), input')];
