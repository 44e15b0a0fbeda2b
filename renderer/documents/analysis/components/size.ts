/** How high components are at least, with their titles. Authors may choose another height. */
export const SIZES = { small: 150, medium: 210, large: 340, custom: 0 } as const;
export type ComponentSize = keyof typeof SIZES;

export const LOWEST = 120;
export const HIGHEST = 1_200;

export const clampDocumentComponentHeight = (height: number): number =>
  Math.min(HIGHEST, Math.max(LOWEST, Math.round(height)));

/** The band at the lower edge by which a component is made higher. */
export const GRIP = 12;
