import dayjs from 'dayjs';

/** Two dates as texts, the start and the end; "" where there is none. */
export type DateInterval = [start: string, end: string];

export const dateFormat = (showTime: boolean) => (showTime ? 'YYYY-MM-DD HH:mm:ss' : 'YYYY-MM-DD');

export function readInterval(value: unknown): DateInterval {
  const [start, end] = Array.isArray(value) ? value : [];
  return [String(start ?? ''), String(end ?? '')];
}

/** "start" and "end" set one date, "start_and_end" both, and "datas" begins at a time and ends now. */
export function changeInterval(
  [start, end]: DateInterval,
  showTime: boolean,
  { type, time = '', time2 = '' }: { type: 'start' | 'end' | 'start_and_end' | 'datas'; time?: string; time2?: string },
): DateInterval {
  if (type === 'start') return [time, end];
  if (type === 'datas') return [time, dayjs().format(dateFormat(showTime))];
  return type === 'start_and_end' ? [time, time2] : [start, time];
}

/** Both dates in one line. A missing one takes as much room as the other. */
export function intervalText(value: unknown, showTime: boolean): string {
  if (!Array.isArray(value)) return '';
  const blank = ' '.repeat(dateFormat(showTime).length);
  return readInterval(value)
    .map((date) => (date && dayjs(date).isValid() ? dayjs(date).format(dateFormat(showTime)) : blank))
    .join(' - ');
}
