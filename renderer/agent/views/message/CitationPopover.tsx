/*
 * Shows the source of a citation in a small dialog above its marker, rendered into the document
 * body. The parent opens it by giving both a citation and a rectangle, and hears through onClose
 * when an outside press, a scroll, Escape or the preview button asks to close it. One effect per
 * opening attaches the listeners and moves the focus into the box; its cleanup undoes both.
 */
import { theme } from 'antd';
import { type CSSProperties, useEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from 'react-i18next';
import type { Citation } from '../../core/types';
import { citationLocation } from './messageInfo';
import './CitationPopover.css';

interface CitationPopoverProps {
  citation?: Citation | null;
  /** The marker's place on the screen. */
  anchorRect?: DOMRect | null;
  onPreviewDocument?(citation: Citation): void;
  onClose(): void;
}

const GAP = 8;
const HALF_WIDTH = 170;
const LEAST_HEIGHT = 80;

/** The source behind a marker, above it. */
export function CitationPopover({ citation, anchorRect, onPreviewDocument, onClose }: CitationPopoverProps) {
  const { t } = useTranslation('components/agentChat');
  const { token } = theme.useToken();
  const box = useRef<HTMLDivElement>(null);
  // Holds the newest onClose for the listeners. As a dependency of the effect, a handler made anew
  // on each render would attach the listeners and move the focus again each time.
  const close = useRef(onClose);
  close.current = onClose;
  const isOpen = Boolean(citation && anchorRect);

  useEffect(() => {
    if (!isOpen) return;
    // Taken before the focus moves into the box, so that the cleanup knows where to return it.
    const marker = document.activeElement;
    const closeOutside = (event: MouseEvent) => {
      if (!box.current?.contains(event.target as Node)) close.current();
    };
    const closeByScroll = (event: Event) => {
      // The place was measured once and does not follow the marker, so a scroll elsewhere closes
      // the box. Scrolling within the box itself is let through.
      if (!box.current?.contains(event.target as Node)) close.current();
    };
    const closeByKey = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      event.preventDefault();
      close.current();
    };
    const listeners = new AbortController();
    const { signal } = listeners;
    // The click that opened it is still on its way.
    const timer = setTimeout(() => {
      document.addEventListener('mousedown', closeOutside, { signal });
      // Scroll events of inner elements do not bubble; capture lets the document hear them too.
      document.addEventListener('scroll', closeByScroll, { signal, capture: true });
      document.addEventListener('keydown', closeByKey, { signal });
      box.current?.focus({ preventScroll: true });
    });
    return () => {
      // The box may close before the timer has run. Clearing it keeps listeners from being added
      // after the end, and the abort removes those already there.
      clearTimeout(timer);
      listeners.abort();
      // Focus returns to the marker if it is still in the box or has dropped to the body. A
      // control the user has just moved to keeps it.
      const isLost = document.activeElement === document.body || box.current?.contains(document.activeElement);
      if (isLost && marker instanceof HTMLElement) marker.focus({ preventScroll: true });
    };
  }, [isOpen]);

  if (!citation || !anchorRect) return null;
  // The centre is held 178 pixels from either side: in a window 1000 wide, a marker centred at 50
  // gives 178 and one at 950 gives 822. A marker 400 from the top allows a height of 384; one at
  // 60 would leave 44 and gets the least height of 80.
  const centre = anchorRect.left + anchorRect.width / 2;
  const location = citationLocation(citation, t);
  return createPortal(
    <div
      ref={box}
      className="chat-sdk-citation"
      role="dialog"
      aria-label={citation.source_name}
      tabIndex={-1}
      style={
        {
          left: Math.min(Math.max(centre, HALF_WIDTH + GAP), innerWidth - HALF_WIDTH - GAP),
          bottom: innerHeight - anchorRect.top + GAP,
          maxHeight: Math.max(LEAST_HEIGHT, anchorRect.top - 2 * GAP),
          '--popover-primary-color': token.colorPrimary,
          '--popover-bg-color': token.colorBgElevated,
          '--popover-text-color': token.colorText,
          '--popover-text-secondary': token.colorTextSecondary,
          '--popover-border-color': token.colorBorderSecondary,
        } as CSSProperties
      }
    >
      <strong>📄 {citation.source_name}</strong>
      {location && <span className="chat-sdk-citation-place">{location}</span>}
      {citation.snippet && <p>{citation.snippet}</p>}
      {(citation.document_id ?? '') !== '' && onPreviewDocument && (
        <button
          type="button"
          onClick={() => {
            onClose();
            onPreviewDocument(citation);
          }}
        >
          {t('chakanyuanwendang')}
        </button>
      )}
    </div>,
    document.body,
  );
}
