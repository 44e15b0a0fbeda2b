const SIGNS = { success: 'M136 82l17 17 32-36', failure: 'M141 61l38 38M179 61l-38 38' };

/** A tick or a cross that draws itself in a circle. */
export const OutcomePicture = ({ outcome }: { outcome: keyof typeof SIGNS }) => (
  <svg className="yqt-oauth-outcome" data-outcome={outcome} viewBox="0 0 320 160" aria-hidden="true">
    <circle cx="160" cy="80" r="52" pathLength="1" />
    <path d={SIGNS[outcome]} pathLength="1" />
  </svg>
);
