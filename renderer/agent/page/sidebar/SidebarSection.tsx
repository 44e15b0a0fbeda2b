/*
 * Shows a titled section that folds, and remembers the user's choice in storage under the
 * section's name. Two sections with the same name would share that choice.
 */
import { CaretRightOutlined } from '@ant-design/icons';
import { type ReactNode, useState } from 'react';
import { storage } from '../../../shell/core/storage';

interface SidebarSectionProps {
  /** Under which the user's choice to fold it is kept. */
  name: string;
  title: string;
  /** Folded until the user opens it. */
  isFolded?: boolean;
  /** A button beside the title. */
  action?: ReactNode;
  children: ReactNode;
}

export function SidebarSection({ name, title, isFolded = false, action, children }: SidebarSectionProps) {
  const key = `ai_agent_section:${name}`;
  const [chosen, setChosen] = useState(() => storage.get(key));
  // A stored choice wins over the default: with isFolded set and 'open' stored, the section is
  // open. Until the user has chosen, isFolded decides.
  const isOpen = chosen ? chosen === 'open' : !isFolded;

  function toggle() {
    const next = isOpen ? 'folded' : 'open';
    setChosen(next);
    storage.set(key, next);
  }
  return (
    <section className="chat-sdk-sidebar-section">
      <header>
        <h2>
          <button type="button" aria-expanded={isOpen} onClick={toggle}>
            {title}
            <CaretRightOutlined aria-hidden rotate={isOpen ? 90 : 0} />
          </button>
        </h2>
        {action}
      </header>
      {isOpen && children}
    </section>
  );
}
