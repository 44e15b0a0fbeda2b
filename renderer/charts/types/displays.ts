import { barCode, qrCode } from './codes';
import { flipNumber } from './flipNumber';
import { indicatorCard } from './indicatorCard';
import { label } from './label';
import { imageData, imageValData } from './pictures';
import type { TypeRecord } from './TypeRecord';
import { textValue } from './textValue';

/** Display widgets, hierarchies and flows. */
export const displays: readonly TypeRecord[] = [
  label,
  indicatorCard,
  textValue,
  flipNumber,
  qrCode,
  barCode,
  imageData,
  imageValData,
];
