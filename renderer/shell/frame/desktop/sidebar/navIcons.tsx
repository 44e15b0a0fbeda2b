/** The pictures of the navigation: one line style, and two tinted layers that the style sheet colours. */
import type { ReactNode, SVGProps } from 'react';

export type NavIconProps = SVGProps<SVGSVGElement>;

interface Layers {
  surface: ReactNode;
  line: ReactNode;
  accent: ReactNode;
}

/** Draws in a square of 24 units. */
function NavIconFrame({ surface, line, accent, className = '', ...rest }: NavIconProps & Layers) {
  return (
    <svg
      viewBox="0 0 24 24"
      width="1em"
      height="1em"
      aria-hidden="true"
      className={`yqt-nav-icon ${className}`}
      {...rest}
    >
      <g data-nav-layer="surface">{surface}</g>
      <g data-nav-layer="accent">{accent}</g>
      <g className="yqt-nav-icon-line">{line}</g>
    </svg>
  );
}

const navIcon = (layers: Layers) => (props: NavIconProps) => <NavIconFrame {...layers} {...props} />;

export const PortalNavIcon = navIcon({
  surface: <path d="M5 10.5 12 4.5l7 6V20H5z" />,
  accent: <path d="M9.75 14h4.5v6h-4.5z" />,
  line: <path d="m3.5 11.5 8.5-7.5 8.5 7.5M5.5 9.8V20h13V9.8M9.75 20v-6h4.5v6" />,
});

export const DataSpaceNavIcon = navIcon({
  surface: <path d="M4.5 6.5c0-1.7 3.4-3 7.5-3s7.5 1.3 7.5 3v5c0 1.7-3.4 3-7.5 3s-7.5-1.3-7.5-3z" />,
  accent: <circle cx="15.5" cy="17.6" r="1.35" />,
  line: (
    <>
      <ellipse cx="12" cy="6.5" rx="7.5" ry="3" />
      <path d="M4.5 6.5v11c0 1.7 3.4 3 7.5 3s7.5-1.3 7.5-3v-11M4.5 12c0 1.7 3.4 3 7.5 3s7.5-1.3 7.5-3" />
    </>
  ),
});

/** Not a gear: that one leads to the client's own settings. */
export const SettingsNavIcon = navIcon({
  surface: <rect x="4" y="4" width="16" height="16" rx="4" />,
  accent: (
    <>
      <circle cx="9" cy="7.5" r="2" />
      <circle cx="15" cy="12" r="2" />
      <circle cx="10.5" cy="16.5" r="2" />
    </>
  ),
  line: (
    <>
      <path d="M3.5 7.5H7M11 7.5h9.5M3.5 12H13M17 12h3.5M3.5 16.5h5M12.5 16.5h8" />
      <circle cx="9" cy="7.5" r="2" />
      <circle cx="15" cy="12" r="2" />
      <circle cx="10.5" cy="16.5" r="2" />
    </>
  ),
});

export const AiNavIcon = navIcon({
  surface: (
    <path d="M6 7.5h12A2.5 2.5 0 0 1 20.5 10v5.5A2.5 2.5 0 0 1 18 18h-6l-4 3v-3H6a2.5 2.5 0 0 1-2.5-2.5V10A2.5 2.5 0 0 1 6 7.5z" />
  ),
  accent: <path d="m18.8 1.8.8 2 2 .8-2 .8-.8 2-.8-2-2-.8 2-.8z" />,
  line: (
    <>
      <path d="M12 7.5V4.6M18 18h-6l-4 3v-3H6a2.5 2.5 0 0 1-2.5-2.5V10A2.5 2.5 0 0 1 6 7.5h12a2.5 2.5 0 0 1 2.5 2.5v5.5A2.5 2.5 0 0 1 18 18z" />
      <circle cx="12" cy="3.6" r="1" />
      <circle className="yqt-nav-icon-dot" cx="9.2" cy="12.7" r="1.15" />
      <circle className="yqt-nav-icon-dot" cx="14.8" cy="12.7" r="1.15" />
    </>
  ),
});

export const AgentSetupNavIcon = navIcon({
  surface: <rect x="5.5" y="5.5" width="13" height="13" rx="3" />,
  accent: <rect x="9.5" y="9.5" width="5" height="5" rx="1" />,
  line: (
    <>
      <rect x="5.5" y="5.5" width="13" height="13" rx="3" />
      <path d="M9.5 5.5V3M14.5 5.5V3M9.5 18.5V21M14.5 18.5V21M5.5 9.5H3M5.5 14.5H3M18.5 9.5H21M18.5 14.5H21" />
    </>
  ),
});

export const AnalysisNavIcon = navIcon({
  surface: <rect x="3.5" y="3.5" width="17" height="17" rx="4" />,
  accent: <path d="M8.6 9.5v8M16.9 6.5v11" className="yqt-nav-icon-bar" />,
  line: <path d="M5.2 13.5v4M8.6 9.5v8M13.4 12v5.5M16.9 6.5v11M3.5 20.5h17" />,
});

export const SpreadsheetNavIcon = navIcon({
  surface: <rect x="4" y="4" width="16" height="16" rx="2.5" />,
  accent: <path d="M4 9V6.5A2.5 2.5 0 0 1 6.5 4h11A2.5 2.5 0 0 1 20 6.5V9z" />,
  line: (
    <>
      <rect x="4" y="4" width="16" height="16" rx="2.5" />
      <path d="M4 9h16M4 14.5h16M9.3 9v11M14.7 9v11" />
    </>
  ),
});

export const FormNavIcon = navIcon({
  surface: <path d="M5 5.5A2 2 0 0 1 7 3.5h6.5L18 8v10.5a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2z" />,
  accent: <path d="m12.5 18.8.6-2.6 5.6-5.6 2 2-5.6 5.6z" className="yqt-nav-icon-outlined" />,
  line: (
    <path d="M18 8.5V8l-4.5-4.5H7a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2h9a2 2 0 0 0 2-2v-.7M13.5 3.5V8H18M8.5 11.5h4.5M8.5 15h2.5M12.5 18.8l.6-2.6 5.6-5.6 2 2-5.6 5.6z" />
  ),
});

export const DatasetNavIcon = navIcon({
  surface: <rect x="4" y="4" width="16" height="16" rx="2" />,
  accent: (
    <>
      <circle cx="16.5" cy="6.5" r="1.1" />
      <circle cx="16.5" cy="12" r="1.1" />
      <circle cx="16.5" cy="17.5" r="1.1" />
    </>
  ),
  line: (
    <>
      <rect x="4" y="4" width="16" height="5" rx="1.5" />
      <rect x="4" y="9.5" width="16" height="5" rx="1.5" />
      <rect x="4" y="15" width="16" height="5" rx="1.5" />
      <path d="M7 6.5h5M7 12h5M7 17.5h5" />
    </>
  ),
});

export const KnowledgeNavIcon = navIcon({
  surface: <path d="M12 6.5C10 5 7 4.5 3.5 4.5v13.5c3.5 0 6.5.5 8.5 2 2-1.5 5-2 8.5-2V4.5c-3.5 0-6.5.5-8.5 2z" />,
  accent: <path d="M15.5 4.9 18 4.6v6.4l-1.25-1.1L15.5 11z" />,
  line: (
    <path d="M12 6.5C10 5 7 4.5 3.5 4.5v13.5c3.5 0 6.5.5 8.5 2 2-1.5 5-2 8.5-2V4.5c-3.5 0-6.5.5-8.5 2zM12 6.5V20" />
  ),
});

export const RecycleBinNavIcon = navIcon({
  surface: <path d="M6 7h12l-.9 12a1.6 1.6 0 0 1-1.6 1.5h-7A1.6 1.6 0 0 1 6.9 19z" />,
  accent: <rect x="9" y="10" width="6" height="7.5" rx="1" />,
  line: (
    <path d="M4 7h16M9 7V5a1.5 1.5 0 0 1 1.5-1.5h3A1.5 1.5 0 0 1 15 5v2M18 7l-.9 12a1.6 1.6 0 0 1-1.6 1.5h-7A1.6 1.6 0 0 1 6.9 19L6 7M10.2 11v5.5M13.8 11v5.5" />
  ),
});

export const LocalSpaceNavIcon = navIcon({
  surface: (
    <path d="M3.5 6.5a1.5 1.5 0 0 1 1.5-1.5h4.5l2 2.5H19A1.5 1.5 0 0 1 20.5 9v9a1.5 1.5 0 0 1-1.5 1.5H5A1.5 1.5 0 0 1 3.5 18z" />
  ),
  accent: <rect x="6.5" y="13" width="11" height="3.8" rx="1" />,
  line: (
    <path d="M3.5 10.5h17M3.5 6.5A1.5 1.5 0 0 1 5 5h4.5l2 2.5H19A1.5 1.5 0 0 1 20.5 9v9a1.5 1.5 0 0 1-1.5 1.5H5A1.5 1.5 0 0 1 3.5 18z" />
  ),
});
