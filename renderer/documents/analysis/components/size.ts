/** How high components are at least, with their titles. Authors may choose another height. */
export const SIZES = { small: 150, medium: 210, large: 340, custom: 0 } as const;
export type ComponentSize = keyof typeof SIZES;

const LOWEST = 120;
const HIGHEST = 1_200;

export const clampDocumentComponentHeight = (height: number): number =>
  Math.min(HIGHEST, Math.max(LOWEST, Math.round(height)));
