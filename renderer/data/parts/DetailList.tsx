import type { ReactNode } from 'react';
import './parts.css';

export interface Detail {
  key: string;
  label: ReactNode;
  value?: ReactNode;
}

interface DetailListProps {
  title?: ReactNode;
  items: Detail[];
}

/** Names and values of a record, each pair on a line of its own. */
export function DetailList({ title, items }: DetailListProps) {
  return (
    <section className="yqt-data-details">
      {title && <h3>{title}</h3>}
      <dl>
        {items.map(({ key, label, value }) => (
          <div key={key}>
            <dt>{label}</dt>
            <dd>{value === undefined || value === null || value === '' ? '-' : value}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}
