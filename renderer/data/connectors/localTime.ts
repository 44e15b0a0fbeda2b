/** A time of an application as people there read it; a text that is no time stays, and none gives the fallback. */
export function localTime(time: string | undefined, fallback = ''): string {
  if (!time) return fallback;
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? time : date.toLocaleString('zh-CN', { hour12: false });
}
