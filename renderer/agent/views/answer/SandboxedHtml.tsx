import { useEffect, useRef, useState } from 'react';
import { inlineChartLibForHtmlDownload } from './chartLibrary';
import { type FrameMessage, frameDocument } from './frameDocument';
import { openLink } from './links';
import './SandboxedHtml.css';

interface SandboxedHtmlProps {
  html: string;
  /** What the page is, for those who can't see it. */
  title: string;
  /** "content" grows with the page, "fill" takes the height of its place. */
  height?: 'content' | 'fill';
  className?: string;
}

const LEAST_HEIGHT = 48;
const GREATEST_HEIGHT = 6000;
/** A page as high as its frame and a little more would grow for ever. */
const MOST_GROWTHS = 30;

/**
 * Shows HTML that an agent or an author wrote, with its scripts. The frame has no origin: its page reaches neither the
 * client's own page, nor its storage, nor the host, and can't leave its place.
 */
export function SandboxedHtml({ html, title, height = 'content', className = '' }: SandboxedHtmlProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const [page, setPage] = useState<{ number: number; document: string }>();
  const [contentHeight, setContentHeight] = useState(LEAST_HEIGHT);

  useEffect(() => {
    let isCurrent = true;
    inlineChartLibForHtmlDownload(html)
      .catch(() => html)
      .then((complete) => {
        if (!isCurrent) return;
        setPage((before) => ({ number: (before?.number ?? 0) + 1, document: frameDocument(complete) }));
      });
    return () => {
      isCurrent = false;
    };
  }, [html]);

  useEffect(() => {
    let growths = 0;
    const receive = ({ source, data }: MessageEvent<FrameMessage | undefined>) => {
      const message = data?.sandboxedHtml;
      if (!message || !frame.current || source !== frame.current.contentWindow) return;
      if ('open' in message) {
        // Only what the user clicks there: a page may not open windows by itself.
        const isClicked = document.activeElement === frame.current && navigator.userActivation?.isActive !== false;
        if (isClicked) openLink(String(message.open));
        return;
      }
      const next = Math.min(Math.max(Number(message.height) || 0, LEAST_HEIGHT), GREATEST_HEIGHT);
      setContentHeight((current) => {
        if (next > current) growths += 1;
        return growths > MOST_GROWTHS ? current : next;
      });
    };
    addEventListener('message', receive);
    return () => removeEventListener('message', receive);
  }, []);

  // Each page gets a frame of its own: one that changes its document while it loads may never draw it.
  if (!page) return <div className={`chat-sdk-sandbox ${className}`} style={{ height: contentHeight }} />;
  return (
    <iframe
      key={page.number}
      ref={frame}
      className={`chat-sdk-sandbox ${className}`}
      title={title}
      sandbox="allow-scripts"
      referrerPolicy="no-referrer"
      srcDoc={page.document}
      style={{ height: height === 'fill' ? '100%' : contentHeight }}
    />
  );
}
