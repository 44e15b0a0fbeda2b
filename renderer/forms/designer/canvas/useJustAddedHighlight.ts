/*
 * Scrolls a field that was just added towards the middle of the canvas if it isn't wholly in view,
 * and gives it a class for a moment. One timer sets the class, a second removes it and reports
 * back through `clearJustAdded`.
 */
import { type RefObject, useEffect } from 'react';

const HIGHLIGHT_MS = 600;
/**
 * Fast at first, slow at the end: halfway through the time, 0.875 of the way is done.
 */
const ease = (progress: number) => 1 - (1 - progress) ** 3;

/** Scrolls in a given time. What it returns leaves the element where it is then. */
function animateScrollTop(element: HTMLElement, target: number, duration: number): () => void {
  const start = element.scrollTop;
  let began: number | undefined;
  const step = (now: number) => {
    began ??= now;
    const progress = Math.min(1, (now - began) / duration);
    element.scrollTop = start + (target - start) * ease(progress);
    if (progress < 1) frame = requestAnimationFrame(step);
  };
  let frame = requestAnimationFrame(step);
  return () => cancelAnimationFrame(frame);
}

/** Brings a new field into view and marks it for a moment. */
export function useJustAddedHighlight(
  field: RefObject<HTMLElement | null>,
  isJustAdded: boolean,
  clearJustAdded: () => void,
): void {
  // `clearJustAdded` must stay the same function between renders, or scrolling and timers start
  // again.
  useEffect(() => {
    const element = field.current;
    if (!isJustAdded || !element) return;
    const area = element.closest<HTMLElement>('.sb-canvas-drop-zone');
    const box = element.getBoundingClientRect();
    const view = area?.getBoundingClientRect();
    let delay = 0;
    let end = HIGHLIGHT_MS;
    let stopScrolling: (() => void) | undefined;
    if (area && view && (box.top < view.top || box.bottom > view.bottom)) {
      const centred = area.scrollTop + (box.top + box.bottom) / 2 - (view.top + view.bottom) / 2;
      // Near either end of the canvas a field can't be centred, so the target stops at what can be
      // scrolled.
      const target = Math.min(Math.max(0, centred), area.scrollHeight - area.clientHeight);
      const duration = Math.min(500, Math.max(250, Math.abs(target - area.scrollTop) * 0.8));
      stopScrolling = animateScrollTop(area, target, duration);
      // The mark appears while the canvas still moves: after 150 ms of a 250 ms scroll, and after
      // 200 ms at most.
      delay = Math.min(duration * 0.6, 200);
      end += duration;
    }
    const timers = [
      setTimeout(() => element.classList.add('sb-just-added'), delay),
      setTimeout(() => {
        element.classList.remove('sb-just-added');
        clearJustAdded();
      }, end),
    ];
    return () => {
      stopScrolling?.();
      timers.forEach(clearTimeout);
      element.classList.remove('sb-just-added');
    };
  }, [field, isJustAdded, clearJustAdded]);
}
