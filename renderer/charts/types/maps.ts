import type { TypeRecord } from './TypeRecord';

/** Maps and statistics. */
export const maps: readonly TypeRecord[] = [];
