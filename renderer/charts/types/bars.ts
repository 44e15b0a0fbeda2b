import { bar } from './bar';
import type { TypeRecord } from './TypeRecord';
import { yBar } from './yBar';

/** Charts with bars. */
export const bars: readonly TypeRecord[] = [bar, yBar];
