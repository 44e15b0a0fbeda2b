import { inNextTask, type PlannedTask } from '../base/nextTask';

/** What waits to be drawn, by the element that shows it. */
const waiting = new Map<Element, () => void>();
let planned: PlannedTask | undefined;
let isDrawing = false;

function isInView(element: Element): boolean {
  const { top, left, bottom, right, width } = element.getBoundingClientRect();
  return width > 0 && bottom > 0 && right > 0 && top < innerHeight && left < innerWidth;
}

/** After each task the browser paints the page: too few drawings in one, and most of the time goes into that. */
const TASK_MS = 40;

/**
 * Draws as soon as the page has time, those in view first, and lets it answer its user every few drawings. A later call for
 * the same element takes the place of the earlier one: however fast they come, each element has its turn. Returns what calls
 * it off.
 */
export function drawInTurn(element: Element, draw: () => void): () => void {
  waiting.set(element, draw);
  plan();
  return () => {
    if (waiting.get(element) === draw) callOffDrawing(element);
  };
}

/** For an element that goes. */
export function callOffDrawing(element: Element): void {
  sized.delete(element);
  if (sized.size === 0) {
    cancelAnimationFrame(plannedFrame);
    plannedFrame = 0;
  }
  waiting.delete(element);
  if (waiting.size > 0) return;
  planned?.callOff();
  planned = undefined;
}

/** What has another size than its drawing, longest first. */
const sized = new Map<Element, () => void>();
/** So long one frame waits for the drawings that fit themselves into it. */
const FRAME_MS = 12;
let frame: typeof document.timeline.currentTime;
let frameEnd = 0;
/** None is 0. */
let plannedFrame = 0;

/**
 * Draws before the browser paints, for what follows the size of its box. Of many that are sized at once each frame draws some,
 * so that their boxes follow the pointer.
 */
export function drawInFrame(element: Element, draw: () => void): void {
  sized.set(element, draw); // it keeps its place if it has waited since an earlier frame
  drawSized();
}

function drawSized(): void {
  const { currentTime } = document.timeline; // one and the same throughout a frame
  if (frame !== currentTime) {
    frame = currentTime;
    frameEnd = performance.now() + FRAME_MS;
  }
  for (const [element, draw] of sized) {
    if (performance.now() >= frameEnd) break;
    sized.delete(element);
    draw();
  }
  if (sized.size === 0 || plannedFrame) return;
  plannedFrame = requestAnimationFrame(() => {
    plannedFrame = 0;
    drawSized();
  });
}

function plan(): void {
  if (waiting.size > 0 && !planned && !isDrawing) planned = inNextTask(drawSome);
}

function drawSome(): void {
  planned = undefined;
  isDrawing = true;
  // Looked up once: each drawing moves elements, and the page would be laid out for the next look.
  const all = [...waiting.keys()];
  const inView = all.filter(isInView);
  const start = performance.now();
  let [last, longest] = [start, 0];
  try {
    for (const element of inView.length > 0 ? inView : all) {
      const draw = waiting.get(element);
      waiting.delete(element);
      draw?.();
      const now = performance.now();
      longest = Math.max(longest, now - last);
      last = now;
      if (now + longest > start + TASK_MS) break; // the next one may take as long
    }
  } finally {
    isDrawing = false;
    plan();
  }
}
