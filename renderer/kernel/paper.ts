import type { Id } from '../contracts/widget';

/** Sizes in inches, portrait, by the code that print settings hold. 6 is a size of the author's own, which begins as A4. */
export const PAPER_SIZES: Readonly<Record<number, { name: string; width: number; height: number }>> = {
  1: { name: 'A3', width: 11.69, height: 16.54 },
  2: { name: 'A4', width: 8.27, height: 11.69 },
  3: { name: 'A5', width: 5.83, height: 8.27 },
  4: { name: 'B5', width: 6.93, height: 9.84 },
  5: { name: 'Letter', width: 8.5, height: 11 },
  6: { name: '', width: 8.27, height: 11.69 },
};

/** The units of print lengths. Settings without a unit mean pixels. */
export const PrintUnit = { Pixel: 1, Inch: 2, Centimetre: 3 } as const;

const CENTIMETRE = { value: 1, unitVal: PrintUnit.Centimetre };

/** Of a sheet without print settings. */
export const DEFAULT_MARGINS = { top: CENTIMETRE, bottom: CENTIMETRE, left: CENTIMETRE, right: CENTIMETRE };

const PIXELS_PER_INCH = 96;
/** Paper given in inches loses this much, so that its last row of pixels never falls onto a page of its own. */
const INCH_ALLOWANCE = 0.02;

/** A print length in pixels. What is no number has none. */
export function switchPrintUnitToPx(value: unknown, unit?: Id | null): number {
  const length = Number(value);
  if (!Number.isFinite(length)) return 0;
  switch (String(unit ?? PrintUnit.Pixel).toLowerCase()) {
    case '2':
    case '英寸':
    case 'inch':
      return PIXELS_PER_INCH * Math.max(0, length - INCH_ALLOWANCE);
    case '3':
    case '厘米':
    case 'cm':
      return (PIXELS_PER_INCH * length) / 2.54;
    default:
      return length;
  }
}

/**
 * A margin of print settings in pixels. Those that were chosen in the print dialog, and so have a kind, are centimetres
 * without saying so.
 */
export function marginToPx(margin: { value?: unknown; unitVal?: Id; unit?: Id } | undefined, kind?: unknown): number {
  const { value = 0, unitVal, unit } = margin ?? {};
  return switchPrintUnitToPx(value, unitVal ?? unit ?? (kind ? PrintUnit.Centimetre : undefined));
}
