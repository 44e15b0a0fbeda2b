import type { TypeRecord } from './TypeRecord';

/** Lines, areas, pies, points and dials. */
export const lines: readonly TypeRecord[] = [];
