import type { ReactNode, SVGProps } from 'react';

export type IconProps = SVGProps<SVGSVGElement>;

/** Makes an icon out of what it draws. `grid` is the side of the square in which it draws. */
export function svgIcon(size: number, picture: ReactNode, grid = size) {
  return (props: IconProps) => (
    <svg width={size} height={size} viewBox={`0 0 ${grid} ${grid}`} fill="none" aria-hidden="true" {...props}>
      {picture}
    </svg>
  );
}

export const line = {
  stroke: 'currentColor',
  strokeWidth: 1.25,
  strokeLinecap: 'round',
  strokeLinejoin: 'round',
} as const;
