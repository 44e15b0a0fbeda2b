export type LogLevel = 'error' | 'warning' | 'debug' | 'info' | 'default';

/** The first that fits counts: a tag anywhere in the line, or its first word. */
const LEVELS: [LogLevel, RegExp][] = [
  ['error', /\[(ERROR|CRITICAL|FATAL)\]|^(ERROR|CRITICAL|FATAL)[:\s]/],
  ['warning', /\[(WARNING|WARN)\]|^(WARNING|WARN)[:\s]/],
  ['debug', /\[DEBUG\]|^DEBUG[:\s]/],
  ['info', /\[INFO\]|^INFO[:\s]/],
];

export function getLogLevel(line?: string): LogLevel {
  const text = String(line ?? '').toUpperCase();
  return LEVELS.find(([, pattern]) => pattern.test(text))?.[0] ?? 'default';
}

/** "42s", "5m 7s", "2h 5m". */
export function formatDuration(seconds: unknown): string {
  const isNumber = typeof seconds === 'number' || (typeof seconds === 'string' && seconds.trim() !== '');
  const whole = isNumber ? Math.round(Number(seconds)) : Number.NaN;
  if (!Number.isFinite(whole) || Number(seconds) < 0) return '-';
  if (whole < 60) return `${whole}s`;
  const minutes = Math.floor(whole / 60);
  return minutes < 60 ? `${minutes}m ${whole % 60}s` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
}
