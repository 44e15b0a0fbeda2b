import { isRecord } from '../../../kernel/records';
import type { StyleRecord } from '../../../widgets/base/styles';
import { parseRadiusConfig } from '../options/corners';

/** A size of the settings as CSS: bare numbers are pixels. */
export const cssLength = (value: unknown): string => {
  if (value === null || value === undefined || value === '') return '';
  return Number.isNaN(Number(value)) ? String(value) : `${Number(value)}px`;
};

/** The corners of a frame: one size, four of them, or the record that the designer writes. */
export function cssRadius(radius: unknown): string {
  if (isRecord(radius)) return parseRadiusConfig(radius, true).join(' ');
  const sizes = Array.isArray(radius) ? radius : String(radius ?? '').split(' ');
  return sizes.map(cssLength).join(' ').trim();
}

/** What lies beyond a round corner has to be cut off. */
export const isRounded = (radius: string): boolean => /[1-9]/.test(radius);

/** How a picture fills its box: 1 stretched, 2 tiled, 3 covering, anything else whole. */
export function getImageStyle(code: unknown): StyleRecord {
  const [backgroundSize, backgroundRepeat, backgroundPosition] = {
    1: ['100% 100%', 'no-repeat', '0% 0%'],
    2: ['auto', 'repeat', '0% 0%'],
    3: ['cover', 'no-repeat', 'center'],
  }[Number(code)] ?? ['contain', 'no-repeat', 'center'];
  return { backgroundSize, backgroundRepeat, backgroundPosition };
}

/** A background that is written as CSS; a record may switch it off. */
export function backgroundText(background: unknown): string {
  const text = isRecord(background) ? background.show && background.value : background;
  return typeof text === 'string' ? text.trim() : '';
}
