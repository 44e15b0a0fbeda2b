import type { PropsWithChildren } from 'react';
import './StatusPage.css';

/** The area of a page that has nothing else to show: loading, refused, not found, failed. */
export function StatusPage({ fill, children }: PropsWithChildren<{ fill: boolean }>) {
  return (
    <div role="status" aria-live="polite" className={`yqt-status-page ${fill ? 'yqt-status-page-fill' : ''}`}>
      {children}
    </div>
  );
}
