import type { PropsWithChildren } from 'react';
import './status.css';

const TAG_TYPES = ['success', 'warning', 'error', 'info'];
const DOT_TYPES = ['success', 'running', 'warning', 'error', 'info'];

/** A small coloured label. An unknown type shows as "neutral". */
export function StatusTag({ type = 'neutral', children }: PropsWithChildren<{ type?: string }>) {
  return (
    <span className="yqt-status-tag" data-status={TAG_TYPES.includes(type) ? type : 'neutral'}>
      {children}
    </span>
  );
}

/** A coloured dot with a text. An unknown type shows as "idle". */
export function StatusDot({ type = 'idle', children }: PropsWithChildren<{ type?: string }>) {
  return (
    <span className="yqt-status-dot" data-status={DOT_TYPES.includes(type) ? type : 'idle'}>
      {children}
    </span>
  );
}
