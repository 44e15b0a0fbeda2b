import type { ReactNode } from 'react';
import '../plainButtons.css';
import './assets.css';

interface AssetCardProps {
  icon?: ReactNode;
  title: ReactNode;
  /** Stands beside the title, such as a status. */
  extra?: ReactNode;
  description?: ReactNode;
  /** A line at the foot: who, when, how many. */
  meta?: ReactNode;
  /** Buttons at the foot; they show when the pointer or the focus is on the card. */
  actions?: ReactNode;
  onClick?(): void;
}

/** One asset in an `AssetGrid`. */
export function AssetCard({ icon, title, extra, description, meta, actions, onClick }: AssetCardProps) {
  return (
    <li className="yqt-asset-card yqt-plain-buttons">
      <header>
        {icon}
        <h3 title={typeof title === 'string' ? title : undefined}>
          {onClick ? (
            <button type="button" onClick={onClick}>
              {title}
            </button>
          ) : (
            title
          )}
        </h3>
        {extra}
      </header>
      <p>{description}</p>
      <footer>
        <span>{meta}</span>
        <div>{actions}</div>
      </footer>
    </li>
  );
}
