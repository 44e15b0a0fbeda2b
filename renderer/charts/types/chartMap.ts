import { bars } from './bars';
import { displays } from './displays';
import { lines } from './lines';
import { maps } from './maps';
import type { TypeRecord } from './TypeRecord';

/** Every widget type, in the order in which the designers show them. */
export const typeRecords: readonly TypeRecord[] = [...bars, ...lines, ...maps, ...displays];
