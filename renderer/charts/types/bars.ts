import { bar } from './bar';
import type { TypeRecord } from './TypeRecord';

/** Charts with bars. */
export const bars: readonly TypeRecord[] = [bar];
