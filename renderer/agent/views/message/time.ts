/** "14:05" today, else with the date; empty for no time. */
export function formatTime(time: string | undefined, language: string): string {
  const date = new Date(time ?? '');
  if (Number.isNaN(date.getTime())) return '';
  const now = new Date();
  const isToday = date.toDateString() === now.toDateString();
  const isThisYear = date.getFullYear() === now.getFullYear();
  return new Intl.DateTimeFormat(language, {
    year: isThisYear ? undefined : 'numeric',
    month: isToday ? undefined : 'numeric',
    day: isToday ? undefined : 'numeric',
    hour: '2-digit',
    minute: '2-digit',
    hour12: false,
  }).format(date);
}
