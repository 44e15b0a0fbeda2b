/*
 * Draws a page's head from four optional parts, and nothing when none is given. `hasHeader` is
 * exported so that a frame can ask the same question before drawing it.
 */
import type { ReactNode } from 'react';
import './page.css';

export interface ChromeHeaderProps {
  title?: ReactNode;
  subtitle?: ReactNode;
  titleExtra?: ReactNode;
  actions?: ReactNode;
}

/**
 * Only null and undefined count as left out: a title of 0 still gets its heading.
 */
const isGiven = (node: ReactNode) => node !== null && node !== undefined;

export const hasHeader = ({ title, subtitle, titleExtra, actions }: ChromeHeaderProps) =>
  [title, subtitle, titleExtra, actions].some(isGiven);

/** The head of a page: its title and what can be done there. */
export function ChromeHeader(props: ChromeHeaderProps) {
  const { title, subtitle, titleExtra, actions } = props;
  if (!hasHeader(props)) return null;
  return (
    <header className="yqt-page-head">
      <div>
        {isGiven(title) && (
          <h1>
            {title}
            {titleExtra}
          </h1>
        )}
        {subtitle && <p>{subtitle}</p>}
      </div>
      {isGiven(actions) && <div className="yqt-page-actions">{actions}</div>}
    </header>
  );
}
