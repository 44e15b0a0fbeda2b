/*
 * Holds the width and the folded state of a side panel and turns a mouse drag into new widths.
 * `handleMouseDown` only sets `isResizing`; an effect then listens on the document until the
 * button is released. Folding is plain state, except beside a report, where the choice also goes
 * to `storage`.
 */
import { type MouseEvent as ReactMouseEvent, useEffect, useRef, useState } from 'react';
import { storage } from '../../core/storage';
import { useIsNarrow } from '../hooks/useIsNarrow';

interface LeftPanelOptions {
  defaultWidth?: number;
  minWidth?: number;
  maxWidth?: number;
  /** What stands beside it is a report, which nobody can read in a part of a small window. */
  isBesideReport?: boolean;
  onCollapsedChange?(): void;
  onResized?(): void;
}

const STORAGE_KEY = 'list_beside_reports';
const ROOM_FOR_BOTH = 1600;

/**
 * Width and state of the directory panel, for as long as its page is open. Beside a report it folds itself in smaller
 * windows, until the user has said what he wants there.
 */
export function useLeftPanelState(options: LeftPanelOptions = {}) {
  const { defaultWidth = 270, minWidth = 250, maxWidth = 600, isBesideReport = false } = options;
  const { onCollapsedChange, onResized } = options;
  const [width, setWidth] = useState(defaultWidth);
  const [isFolded, setFolded] = useState(false);
  const [wanted, setWanted] = useState(() => storage.get(STORAGE_KEY));
  const isNarrow = useIsNarrow(ROOM_FOR_BOTH);
  // Beside a report a stored choice wins at every window size; `isNarrow` decides only while there
  // is none.
  const collapsed = isBesideReport ? (wanted ? wanted === 'hidden' : isNarrow) : isFolded;
  const [isResizing, setResizing] = useState(false);
  const leftPanelRef = useRef<HTMLDivElement>(null);
  // Lets `release` call the newest `onResized` without making it a dependency, which could attach
  // the listeners anew in the middle of a drag.
  const whenResized = useRef(onResized);
  useEffect(() => {
    whenResized.current = onResized;
  });

  useEffect(() => {
    if (!isResizing) return;
    const move = (event: MouseEvent) => {
      const next = event.clientX - (leftPanelRef.current?.getBoundingClientRect().left ?? 0);
      // A width out of range is dropped, not clamped: with 250 to 600, a jump from 580 to 640
      // leaves 580.
      if (next >= minWidth && next <= maxWidth) setWidth(next);
    };
    const release = () => {
      setResizing(false);
      whenResized.current?.();
    };
    document.addEventListener('mousemove', move);
    document.addEventListener('mouseup', release);
    // Read before they are overwritten, so that the cleanup, which also runs on unmounting during
    // a drag, can put them back.
    const { cursor, userSelect } = document.body.style;
    Object.assign(document.body.style, { cursor: 'col-resize', userSelect: 'none' });
    return () => {
      document.removeEventListener('mousemove', move);
      document.removeEventListener('mouseup', release);
      Object.assign(document.body.style, { cursor, userSelect });
    };
  }, [isResizing, minWidth, maxWidth]);

  const collapse = (next: boolean) => () => {
    if (isBesideReport) {
      const choice = next ? 'hidden' : 'shown';
      setWanted(choice);
      storage.set(STORAGE_KEY, choice);
    } else setFolded(next);
    // Runs before the next render, so the caller's `collapsed` is still the old one here.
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
