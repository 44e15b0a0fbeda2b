import dayjs from 'dayjs';

/** "14:05" today, else with the date; empty for no time. */
export function formatTime(time: string | undefined, language: string): string {
  const date = dayjs(time ?? '');
  if (!date.isValid()) return '';
  const now = dayjs();
  if (date.isSame(now, 'day')) return date.format('HH:mm');
  if (date.isSame(now, 'year')) return date.format('M/D HH:mm');
  return date.format(language.startsWith('en') ? 'M/D/YYYY HH:mm' : 'YYYY/M/D HH:mm');
}
