import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';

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
    const follow = () => {
      const { offsetParent, offsetWidth, offsetHeight } = bar.current!;
      const stage = offsetParent!.getBoundingClientRect();
      const { left, right, top } = anchor.getBoundingClientRect();
      const x = side === 'above' ? Math.min(left, stage.right - offsetWidth) : right - offsetWidth - GAP;
      const y = side === 'above' ? top - offsetHeight - GAP : top + GAP;
      const next = { left: Math.round(x - stage.left), top: Math.round(y - stage.top) };
      setPlace((last) => (last.left === next.left && last.top === next.top ? last : next));
    };
    follow();
    // Whatever is written above moves it.
    const observer = new ResizeObserver(follow);
    observer.observe(anchor);
    observer.observe(bar.current!.offsetParent!);
    return () => observer.disconnect();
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
