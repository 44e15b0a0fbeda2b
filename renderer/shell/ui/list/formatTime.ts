import dayjs from 'dayjs';

/** A time in a list. Empty where there is none. */
export const formatTime = (time?: string | null) => (time ? dayjs(time).format('YYYY-MM-DD HH:mm') : '');
