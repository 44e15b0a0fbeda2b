import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { listen } from '../../../../widgets/base/events';

interface FloatingProps {
  /** The element that the buttons belong to. */
  anchor: Element;
  /** Over its upper edge, or within its upper right corner. */
  side: 'above' | 'corner';
  label: string;
  children: ReactNode;
}

const GAP = 4;

/** Buttons at a part of the document. They leave its selection as it is. */
export function Floating({ anchor, side, label, children }: FloatingProps) {
  const bar = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState({ left: 0, top: 0 });
  useLayoutEffect(() => {
    const room = bar.current!.closest('.yqt-document-room')!;
    const follow = () => {
      const { offsetParent, offsetWidth, offsetHeight } = bar.current!;
      const stage = offsetParent!.getBoundingClientRect();
      const { left, right, top, bottom } = anchor.getBoundingClientRect();
      const edge = room.getBoundingClientRect().top + GAP;
      const x = side === 'above' ? Math.min(left, stage.right - offsetWidth) : right - offsetWidth - GAP;
      const above = top - offsetHeight - GAP;
      // What is scrolled away can't be pressed.
      const y = side === 'corner' ? Math.max(top + GAP, edge) : above < edge ? bottom + GAP : above;
      const next = { left: Math.round(x - stage.left), top: Math.round(y - stage.top) };
      setPlace((last) => (last.left === next.left && last.top === next.top ? last : next));
    };
    follow();
    // Whatever is written above moves it.
    const observer = new ResizeObserver(follow);
    observer.observe(anchor);
    observer.observe(bar.current!.offsetParent!);
    const release = listen(room, 'scroll', follow);
    return () => {
      observer.disconnect();
      release();
    };
  }, [anchor, side]);
  return (
    <div
      ref={bar}
      className="yqt-document-floating"
      role="toolbar"
      aria-label={label}
      style={place}
      onMouseDown={(event) => event.preventDefault()}
    >
      {children}
    </div>
  );
}
