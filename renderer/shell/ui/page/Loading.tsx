/*
 * Shows either a spinner or the content, never both.
 */
import { Spin } from 'antd';
import type { CSSProperties, HTMLAttributes, ReactNode } from 'react';
import './page.css';

interface LoadingProps extends HTMLAttributes<HTMLDivElement> {
  loading?: boolean;
  tip?: ReactNode;
  /**
   * A `minHeight` inside `style` wins, as it is spread later.
   */
  minHeight?: CSSProperties['minHeight'];
}

/** Stands in for its content while that is loading. */
export function Loading({ loading = false, tip, minHeight = '400px', style, children, ...rest }: LoadingProps) {
  // The children are unmounted while loading, so their own state starts afresh afterwards.
  if (!loading) return children;
  return (
    <div {...rest} className={`yqt-loading-area ${rest.className ?? ''}`} style={{ minHeight, ...style }}>
      <Spin />
      {tip}
    </div>
  );
}
