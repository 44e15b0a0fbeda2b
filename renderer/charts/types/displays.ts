import { flipNumber } from './flipNumber';
import { indicatorCard } from './indicatorCard';
import { label } from './label';
import type { TypeRecord } from './TypeRecord';
import { textValue } from './textValue';

/** Display widgets, hierarchies and flows. */
export const displays: readonly TypeRecord[] = [label, indicatorCard, textValue, flipNumber];
