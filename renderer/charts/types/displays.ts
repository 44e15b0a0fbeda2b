import { barCode, qrCode } from './codes';
import { flipNumber } from './flipNumber';
import { indicatorCard } from './indicatorCard';
import { label } from './label';
import { imageData, imageValData } from './pictures';
import { richText } from './richText';
import type { TypeRecord } from './TypeRecord';
import { textValue } from './textValue';
import { webPage } from './webPage';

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
  richText,
  webPage,
];
