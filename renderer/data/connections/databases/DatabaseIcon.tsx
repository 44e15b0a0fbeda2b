import { databaseType } from './types';

/** The picture of a database product; a small network for one that nobody knows. */
export function DatabaseIcon({ type, size = 16 }: { type: unknown; size?: number }) {
  const known = databaseType(type);
  if (!known) return <SvgTreeIcon size={size} />;
  const { colour, mark } = known;
  return (
    <svg className="yqt-database-icon" width={size} height={size} viewBox="0 0 32 32" aria-hidden="true">
      <rect width="32" height="32" rx="7" fill={colour} />
      <text x="16" y="22" fontSize={mark.length > 2 ? 12 : 17} textAnchor="middle" fill="#fff" fontWeight="600">
        {mark}
      </text>
    </svg>
  );
}

export function SvgTreeIcon({ size = 16 }: { size?: number }) {
  return (
    <svg className="yqt-database-icon" width={size} height={size} viewBox="0 0 48 48" aria-hidden="true">
      <g fill="currentColor" stroke="currentColor" strokeWidth="3" strokeLinecap="round" strokeLinejoin="round">
        <path d="M24 24 10 11M24 24 38 13M24 24 12 38M24 24 37 37" />
        <circle cx="24" cy="24" r="6" />
        <circle cx="10" cy="11" r="4" />
        <circle cx="38" cy="13" r="5" />
        <circle cx="12" cy="38" r="5" />
        <circle cx="37" cy="37" r="3" />
      </g>
    </svg>
  );
}
