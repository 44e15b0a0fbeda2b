import { useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useElementSize } from '../../../shell/ui/hooks/useElementSize';
import { getLogLevel } from './lines';
import './log.css';

const LINE_HEIGHT = 20;
/** Lines above and below the view, so that a quick scroll shows no gap. */
const MARGIN = 20;

/** A log of any length: only the lines in view are drawn. */
export function LogLines({ text, label }: { text: string; label: string }) {
  const lines = useMemo(() => text.replace(/\r?\n$/, '').split(/\r?\n/), [text]);
  const [sizeRef, { height }] = useElementSize<HTMLDivElement>();
  const [top, setTop] = useState(0);
  const box = useRef<HTMLDivElement>(null);
  const setBox = useCallback(
    (element: HTMLDivElement | null) => {
      box.current = element;
      return sizeRef(element);
    },
    [sizeRef],
  );
  useLayoutEffect(() => {
    if (box.current) box.current.scrollTop = 0; // another log begins at its first line
  }, [text]);
  const first = Math.max(0, Math.floor(top / LINE_HEIGHT) - MARGIN);
  const last = Math.ceil((top + height) / LINE_HEIGHT) + MARGIN;
  return (
    <div
      ref={setBox}
      className="yqt-log-lines"
      role="log"
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
      tabIndex={0}
      onScroll={({ currentTarget }) => setTop(currentTarget.scrollTop)}
    >
      <div style={{ height: lines.length * LINE_HEIGHT }}>
        <pre style={{ transform: `translateY(${first * LINE_HEIGHT}px)` }}>
          {lines.slice(first, last).map((line, place) => (
            <div key={first + place} data-level={getLogLevel(line)}>
              <span>{first + place + 1}</span>
              {line}
            </div>
          ))}
        </pre>
      </div>
    </div>
  );
}
