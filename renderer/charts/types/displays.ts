import { indicatorCard } from './indicatorCard';
import { label } from './label';
import type { TypeRecord } from './TypeRecord';

/** Display widgets, hierarchies and flows. */
export const displays: readonly TypeRecord[] = [label, indicatorCard];
