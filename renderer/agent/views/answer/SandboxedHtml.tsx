import { useEffect, useRef, useState } from 'react';
import { authorFrame } from '../../../widgets/frame/authorFrame';
import { inlineChartLibForHtmlDownload } from './chartLibrary';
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

/** Scroll bars look like those around the frame, whose styles don't reach into it. */
const PAGE_STYLE = `:root{color-scheme:light}
body{font:14px/1.6 system-ui,"PingFang SC","Microsoft YaHei","Noto Sans CJK SC",sans-serif;color:#1a1a1a;background:#fff}
::-webkit-scrollbar{width:8px;height:8px}
::-webkit-scrollbar-thumb{border:1px solid transparent;border-radius:4px;background:rgba(0,0,0,.15) content-box}`;

/** Shows HTML that an agent or an author wrote, with its scripts, where it can reach nothing of the client. */
export function SandboxedHtml({ html, title, height = 'content', className = '' }: SandboxedHtmlProps) {
  const place = useRef<HTMLDivElement>(null);
  const [contentHeight, setContentHeight] = useState(LEAST_HEIGHT);

  // Each page gets a frame of its own: one that changes its document while it loads may never draw it.
  useEffect(() => {
    let frame: ReturnType<typeof authorFrame> | undefined;
    let isCurrent = true;
    let growths = 0;
    const onHeight = (wanted: number) => {
      const next = Math.min(Math.max(wanted, LEAST_HEIGHT), GREATEST_HEIGHT);
      setContentHeight((current) => {
        if (next > current) growths += 1;
        return growths > MOST_GROWTHS ? current : next;
      });
    };
    inlineChartLibForHtmlDownload(html)
      .catch(() => html)
      .then((complete) => {
        if (!isCurrent) return;
        frame = authorFrame({ html: complete, title, style: PAGE_STYLE, onOpen: openLink, onHeight });
        place.current?.replaceChildren(frame.element);
      });
    return () => {
      isCurrent = false;
      frame?.destroy();
    };
  }, [html, title]);

  return (
    <div
      ref={place}
      className={`chat-sdk-sandbox ${className}`}
      style={{ height: height === 'fill' ? '100%' : contentHeight }}
    />
  );
}
