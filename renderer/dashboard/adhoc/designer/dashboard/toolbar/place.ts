/*
 * Works out where tools stand next to the selection and keeps that up to date. Two pure functions
 * turn a box and a frame into a position, and `usePlace` measures both and calls such a function
 * when the canvas reports a change, scrolls or is resized.
 */
import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import { listen } from '../../../../../widgets/base/events';
import type { Board } from '../Board';

/** Where the tools of the selection stand: beside it, and always in view. */

type Box = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;
interface Frame {
  width: number;
  height: number;
}

const GAP = 2;
/**
 * Width of the strip in pixels. It is not measured, so it has to agree with what is drawn.
 */
const STRIP = 32;
export const STRIP_HEIGHT = { widget: 156, text: 68 } as const;
const TEXT_TOOLS = 46;

/** Nothing for a selection that is scrolled out of view. */
export function placeStrip(box: Box, frame: Frame, height: number): { left: number; top: number } | undefined {
  const isSeen = box.right >= 0 && box.left <= frame.width && box.bottom >= 0 && box.top <= frame.height;
  if (!isSeen) return undefined;
  const right = box.right + GAP;
  const left = right + STRIP <= frame.width ? right : Math.max(GAP, box.left - STRIP - GAP);
  // The inner `Math.max` is for frames lower than the strip: at a height of 100, 100 - 156 - 2 =
  // -58 becomes 2.
  return { left, top: Math.max(GAP, Math.min(box.top, Math.max(GAP, frame.height - height - GAP))) };
}

export function placeTextTools(box: Box, frame: Frame): { left: number; top: number; width: number } {
  // At most 780 and at least 280, even in a narrower frame; a frame of 600 gives 584.
  const width = Math.min(780, Math.max(280, frame.width - 16));
  const left = Math.max(GAP, Math.min(box.left, frame.width - width - GAP));
  return { left, top: Math.max(GAP, box.top - TEXT_TOOLS), width };
}

/** Places tools anew whenever the selection, its size, the zoom or the scrolled part of the page is another one. */
export function usePlace<Place>(
  board: Board,
  frame: RefObject<HTMLElement | null>,
  compute: (box: Box, frame: Frame) => Place | undefined,
): Place | undefined {
  const [place, setPlace] = useState<Place>();
  const update = useEffectEvent(() => {
    const element = frame.current;
    if (!element) return;
    const box = board.canvas.getSelectionBounds(element);
    const next = box ? compute(box, { width: element.clientWidth, height: element.clientHeight }) : undefined;
    // `compute` builds a new object each time, so places are compared by content. Keeping the old
    // one avoids a needless render.
    setPlace((last) => (JSON.stringify(last) === JSON.stringify(next) ? last : next));
  });
  useEffect(() => {
    let request = 0;
    // Many events within one frame end in a single measurement.
    const later = () => {
      cancelAnimationFrame(request);
      request = requestAnimationFrame(() => update());
    };
    const { canvas } = board;
    canvas.on('selection', later);
    canvas.on('chartEchoLayout', later);
    canvas.on('scaleChange', later);
    const stopScroll = listen(canvas.el, 'scroll', later, { capture: true });
    const observer = new ResizeObserver(later);
    observer.observe(canvas.el);
    // Measures once at the start, without waiting for an event.
    later();
    return () => {
      stopScroll();
      observer.disconnect();
      cancelAnimationFrame(request);
    };
  }, [board]);
  return place;
}
