import { DownOutlined } from '@ant-design/icons';
import { type PropsWithChildren, useState } from 'react';
import './form.css';

interface SectionCardProps {
  title: string;
  collapsible: boolean;
  defaultCollapsed: boolean;
}

export function SectionCard({ title, collapsible, defaultCollapsed, children }: PropsWithChildren<SectionCardProps>) {
  const [isCollapsed, setCollapsed] = useState(collapsible && defaultCollapsed);
  return (
    <section className="yqt-section-card">
      {collapsible ? (
        <button type="button" aria-expanded={!isCollapsed} onClick={() => setCollapsed(!isCollapsed)}>
          {title}
          <DownOutlined />
        </button>
      ) : (
        <h3>{title}</h3>
      )}
      {/* Hidden, not left out: its fields take part in the form. */}
      <div hidden={isCollapsed}>{children}</div>
    </section>
  );
}
