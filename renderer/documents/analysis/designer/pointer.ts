/*
 * Lets the pointer choose components and drag the lower edge of a chosen one to change its height.
 * A press arrives as pointerdown and then as mousedown: the first decides whether a stretch
 * begins, the second either swallows the press or selects the component. During the drag only the
 * view is stretched; the document is changed once, at the end.
 */
import { NodeSelection } from 'prosemirror-state';
import { clampDocumentComponentHeight, GRIP } from '../components/size';
import type { DocumentSurface } from '../DocumentSurface';
import type { ComponentView } from '../views/ComponentView';
import { setAttributes } from './commands';

/** A chosen component is as high as its lower edge is dragged. */
function stretch(
  surface: DocumentSurface,
  component: ComponentView,
  { pointerId, clientY: start }: PointerEvent,
): void {
  const { dom } = component;
  const { height } = dom.getBoundingClientRect();
  let next = height;
  const move = ({ clientY }: PointerEvent) => {
    // Counted from the height at the start, so rounding or clamping doesn't add up: 300 px pressed
    // at 500 and dragged to 540 gives 340 before the clamp.
    next = clampDocumentComponentHeight(height + clientY - start);
    component.stretch(next);
  };
  // Also when the window loses the pointer.
  const end = () => {
    dom.removeEventListener('pointermove', move);
    dom.removeEventListener('lostpointercapture', end);
    window.removeEventListener('blur', release);
    delete dom.dataset.docComponentResizing;
    // A press without a change of height leaves no step in the document, nor does a component that
    // was taken out meanwhile.
    if (!dom.isConnected || next === height) return;
    const { view } = surface;
    setAttributes(component.position, { size: 'custom', height: next })(view.state, view.dispatch);
  };
  // Giving up the capture fires lostpointercapture, so a blur ends in the same clean-up as a
  // released button.
  const release = () => dom.releasePointerCapture(pointerId);
  dom.dataset.docComponentResizing = 'true';
  dom.setPointerCapture(pointerId);
  dom.addEventListener('pointermove', move);
  dom.addEventListener('lostpointercapture', end);
  window.addEventListener('blur', release);
}

/** Components are chosen with a press anywhere on them, though their charts have a pointer of their own. */
export function followPointer(surface: DocumentSurface): void {
  const { view } = surface;
  const componentAt = ({ target }: Event) =>
    surface.componentAt((target as Element).closest('.yqt-document-component'));
  const isChosen = ({ position }: ComponentView) => {
    const { selection } = view.state;
    return selection instanceof NodeSelection && selection.from === position;
  };
  let isStretching = false;
  // Caught on the way down, before the charts inside can handle or stop the event.
  const listen = (type: 'pointerdown' | 'mousedown', listener: (event: PointerEvent) => void) =>
    view.dom.addEventListener(type, listener as (event: MouseEvent) => void, { capture: true });
  listen('pointerdown', (event) => {
    const component = componentAt(event);
    const isOnGrip = component && event.clientY >= component.dom.getBoundingClientRect().bottom - GRIP;
    // The first press on a component only chooses it; its edge can be dragged from the next one
    // on.
    isStretching = event.button === 0 && Boolean(isOnGrip) && isChosen(component!);
    if (isStretching) stretch(surface, component!, event);
  });
  listen('mousedown', (event) => {
    const component = componentAt(event);
    if (isStretching) {
      // Keeps the press that began a stretch from reaching the chart or starting a text selection.
      event.preventDefault();
      event.stopPropagation();
    } else if (component && !isChosen(component)) {
      view.dispatch(view.state.tr.setSelection(NodeSelection.create(view.state.doc, component.position)));
      view.focus();
    }
  });
}
