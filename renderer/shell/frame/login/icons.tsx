/** A plus on a light square. */
export const SvgAddOrg = () => (
  <svg width="30" height="30" viewBox="0 0 30 30" aria-hidden="true">
    <rect width="30" height="30" rx="6" fill="currentColor" opacity="0.08" />
    <path d="M15 9.5v11M9.5 15h11" stroke="currentColor" strokeWidth="1.6" strokeLinecap="round" />
  </svg>
);

/**
 * A chevron in a fixed grey: unlike SvgAddOrg, which draws in currentColor, it does not follow the
 * text colour around it.
 */
export const SvgArrow = () => (
  <svg width="10" height="10" viewBox="0 0 10 10" aria-hidden="true">
    <path d="M3 1l4 4-4 4" fill="none" stroke="#999" strokeWidth="1.4" strokeLinecap="round" strokeLinejoin="round" />
  </svg>
);

/**
 * Both circles take the one colour, and their opacities compound where they overlap: 1 - 0.75 ×
 * 0.4 = 0.7 in the middle, 0.25 in the outer ring. The arrow comes last because SVG paints later
 * shapes over earlier ones.
 */
const CircledArrow = ({ colour }: { colour: string }) => (
  <svg width="60" height="60" viewBox="0 0 60 60" aria-hidden="true">
    <circle cx="30" cy="30" r="30" fill={colour} opacity="0.25" />
    <circle cx="30" cy="30" r="22" fill={colour} opacity="0.6" />
    <path
      d="M22 30h15M31 23.5l6.5 6.5-6.5 6.5"
      fill="none"
      stroke="#fff"
      strokeWidth="2.6"
      strokeLinecap="round"
      strokeLinejoin="round"
    />
  </svg>
);

export const SvgCreateOrg = () => <CircledArrow colour="#3B82F6" />;
export const SvgJoinOrg = () => <CircledArrow colour="#F97316" />;
