/** When something runs by itself: at times of the day, after some minutes, or when somebody asks. */
export interface Schedule {
  /** 0 times of the day, 1 an interval, 2 by hand, 3 a cron expression. */
  refresh_type: number;
  /** "08:00,20:30" */
  refresh_time?: string | string[];
  /** In minutes. */
  refresh_interval?: number;
  refresh_cron?: string;
}

/** As a form holds it: every kind keeps its field while the user tries the others. */
export interface ScheduleDraft {
  kind: 0 | 1 | 2 | 3;
  times: string[];
  minutes: number;
  cron: string;
}

const USUAL_MINUTES = 10;

export function readSchedule(record: Partial<Schedule>, usualMinutes = USUAL_MINUTES): ScheduleDraft {
  const { refresh_type = 0, refresh_time, refresh_interval, refresh_cron = '' } = record;
  const kind = ([1, 2, 3] as const).find((code) => code === Number(refresh_type)) ?? 0;
  return { kind, times: timesIn(refresh_time), minutes: Number(refresh_interval) || usualMinutes, cron: refresh_cron };
}

/** Times of the day from a record's text or list, each once, the earliest first. */
export function timesIn(value: string | readonly string[] | null | undefined): string[] {
  const times = typeof value === 'string' ? value.split(',') : (value ?? []);
  return [...new Set(times.map((time) => time.trim()).filter(Boolean))].sort();
}
