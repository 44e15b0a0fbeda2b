/*
 * Turns a time into a short label by calendar day, not by hours passed.
 */
import dayjs from 'dayjs';
import type { TFunction } from 'i18next';

/** "14:05" today, yesterday by its word, else the day. */
export function formatTime(time: string | undefined, t: TFunction<'pages/mobile'>): string {
  // dayjs(undefined) means now, so a missing time passed on as it is would show as today.
  const date = dayjs(time ?? '');
  if (!date.isValid()) return '';
  const now = dayjs();
  if (date.isSame(now, 'day')) return date.format('HH:mm');
  return date.isSame(now.subtract(1, 'day'), 'day') ? t('yesterday') : date.format('MM-DD');
}
