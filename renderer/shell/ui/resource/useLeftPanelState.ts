import { type MouseEvent as ReactMouseEvent, useEffect, useRef, useState } from 'react';

interface LeftPanelOptions {
  defaultWidth?: number;
  minWidth?: number;
  maxWidth?: number;
  onCollapsedChange?(): void;
  onResized?(): void;
}

/** Width and state of the directory panel, for as long as its page is open. */
export function useLeftPanelState(options: LeftPanelOptions = {}) {
  const { defaultWidth = 270, minWidth = 250, maxWidth = 600, onCollapsedChange, onResized } = options;
  const [width, setWidth] = useState(defaultWidth);
  const [collapsed, setCollapsed] = useState(false);
  const [isResizing, setResizing] = useState(false);
  const leftPanelRef = useRef<HTMLDivElement>(null);
  const whenResized = useRef(onResized);
  useEffect(() => {
    whenResized.current = onResized;
  });

  useEffect(() => {
    if (!isResizing) return;
    const move = (event: MouseEvent) => {
      const next = event.clientX - (leftPanelRef.current?.getBoundingClientRect().left ?? 0);
      if (next >= minWidth && next <= maxWidth) setWidth(next);
    };
    const release = () => {
      setResizing(false);
      whenResized.current?.();
    };
    document.addEventListener('mousemove', move);
    document.addEventListener('mouseup', release);
    const { cursor, userSelect } = document.body.style;
    Object.assign(document.body.style, { cursor: 'col-resize', userSelect: 'none' });
    return () => {
      document.removeEventListener('mousemove', move);
      document.removeEventListener('mouseup', release);
      Object.assign(document.body.style, { cursor, userSelect });
    };
  }, [isResizing, minWidth, maxWidth]);

  const collapse = (next: boolean) => () => {
    setCollapsed(next);
    onCollapsedChange?.();
  };
  return {
    width,
    collapsed,
    isResizing,
    leftPanelRef,
    setWidth,
    handleCollapse: collapse(true),
    handleExpand: collapse(false),
    handleMouseDown(event: ReactMouseEvent) {
      event.preventDefault();
      event.stopPropagation();
      setResizing(true);
    },
  };
}
