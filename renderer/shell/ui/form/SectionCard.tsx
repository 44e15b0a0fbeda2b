import { DownOutlined } from '@ant-design/icons';
import { type PropsWithChildren, useState } from 'react';
import '../plainButtons.css';
import './form.css';

interface SectionCardProps {
  title: string;
  collapsible: boolean;
  defaultCollapsed: boolean;
  /** Opens the card, so that the user sees what is wrong. */
  hasMistake: boolean;
}

export function SectionCard(props: PropsWithChildren<SectionCardProps>) {
  const { title, collapsible, defaultCollapsed, hasMistake, children } = props;
  const [isCollapsed, setCollapsed] = useState(collapsible && defaultCollapsed);
  const [hadMistake, setHadMistake] = useState(hasMistake);
  if (hadMistake !== hasMistake) {
    setHadMistake(hasMistake);
    if (hasMistake) setCollapsed(false);
  }
  return (
    <section className="yqt-section-card yqt-plain-buttons">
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
