/*
 * The building blocks of the settings page: an entry of the navigation, a section with badge and
 * heading, and a row with a title and its control. Entry and section meet only through the DOM,
 * where the entry looks for the id that the section sets. Both pass their colours through the same
 * tint.
 */
import type { CSSProperties, ReactNode } from 'react';

interface Colours {
  primaryColor: string;
  isDark: boolean;
}

/** The primary colour, thinned so that text in it stays readable. */
function tint({ primaryColor, isDark }: Colours): CSSProperties {
  // A dark background needs the stronger tint: 20 percent of the colour there, 10 percent on a
  // light one, the rest transparent.
  const share = isDark ? 20 : 10;
  return { color: primaryColor, background: `color-mix(in srgb, ${primaryColor} ${share}%, transparent)` };
}

interface NavItemProps extends Colours {
  icon: ReactNode;
  label: string;
  /** Id of the section that it leads to. */
  target: string;
  /**
   * Set by the page as it scrolls, not by the click itself.
   */
  active: boolean;
}

export function SettingNavItem({ icon, label, target, active, ...colours }: NavItemProps) {
  // Does nothing if no element has the id.
  const show = () => document.getElementById(target)?.scrollIntoView({ behavior: 'smooth', block: 'start' });
  return (
    <button
      type="button"
      className="yqt-settings-nav-item"
      aria-current={active || undefined}
      style={active ? tint(colours) : undefined}
      onClick={show}
    >
      {icon}
      {label}
    </button>
  );
}

interface SectionProps extends Colours {
  /**
   * Must be unique in the document. It also forms the id of the heading that names the section:
   * 'skin' gives 'skin-title'.
   */
  id: string;
  title: string;
  description?: string;
  icon: ReactNode;
  children: ReactNode;
}

export function SettingSection({ id, title, description, icon, children, ...colours }: SectionProps) {
  return (
    <section id={id} className="yqt-settings-section" aria-labelledby={`${id}-title`}>
      <header>
        <span className="yqt-settings-badge" style={tint(colours)}>
          {icon}
        </span>
        <div>
          <h2 id={`${id}-title`}>{title}</h2>
          {description && <p>{description}</p>}
        </div>
      </header>
      {children}
    </section>
  );
}

interface RowProps {
  title: ReactNode;
  description?: ReactNode;
  /**
   * Set by the caller, since a row does not know its place in the section.
   */
  last?: boolean;
  children: ReactNode;
}

export function SettingRow({ title, description, last, children }: RowProps) {
  return (
    <div className={`yqt-settings-row ${last ? 'yqt-settings-row-last' : ''}`}>
      <div>
        <h3>{title}</h3>
        {description && <p>{description}</p>}
      </div>
      <div>{children}</div>
    </div>
  );
}
