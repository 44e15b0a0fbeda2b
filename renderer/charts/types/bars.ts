import { bar } from './bar';
import { groupBar } from './groupBar';
import { percentStackBar } from './percentStackBar';
import { stackLineBar } from './stackLineBar';
import type { TypeRecord } from './TypeRecord';
import { yBar } from './yBar';
import { yStackLineBar } from './yStackLineBar';

/** Charts with bars. */
export const bars: readonly TypeRecord[] = [bar, yBar, groupBar, percentStackBar, stackLineBar, yStackLineBar];
