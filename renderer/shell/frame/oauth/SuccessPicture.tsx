/** A tick that draws itself in a circle. */
export const SuccessPicture = () => (
  <svg className="yqt-oauth-success" viewBox="0 0 320 160" aria-hidden="true">
    <circle cx="160" cy="80" r="52" pathLength="1" />
    <path d="M136 82l17 17 32-36" pathLength="1" />
  </svg>
);
