import dayjs from 'dayjs';

/** A time in a list. Empty where there is none; what is no time, such as "昨天", shows as it is. */
export function formatTime(time?: string | null): string {
  if (!time) return '';
  const moment = dayjs(time);
  return moment.isValid() ? moment.format('YYYY-MM-DD HH:mm') : String(time);
}
