import type { NamedText, Say } from '../locales/texts';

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
  const { refresh_type = 0, refresh_time, refresh_interval, refresh_cron } = record;
  const kind = ([1, 2, 3] as const).find((code) => code === Number(refresh_type)) ?? 0;
  return {
    kind,
    times: timesIn(refresh_time),
    minutes: Number(refresh_interval) || usualMinutes,
    cron: refresh_cron ?? '',
  };
}

/** As jobs store it: what another kind needed is cleared. */
export function writeSchedule({ kind, times, minutes, cron }: ScheduleDraft): Schedule {
  return {
    refresh_type: kind,
    ...(kind === 0 && { refresh_time: timesIn(times).join() }),
    refresh_interval: kind === 1 ? minutes : 0,
    refresh_cron: kind === 3 ? cron.trim() : '',
  };
}

/** Times of the day from a record's text or list, each once, the earliest first. */
export function timesIn(value: string | readonly string[] | null | undefined): string[] {
  const times = typeof value === 'string' ? value.split(',') : (value ?? []);
  return [...new Set(times.map((time) => time.trim()).filter(Boolean))].sort();
}

type Translate = Say<'pages/dataGovernance'>;

const DATA = 'pages/dataGovernance:dataGovernance';

/** "kind" names only how it runs, "list" is for a narrow cell, "strip" and "summary" tell the times too. */
export function scheduleText(
  record: Partial<Schedule>,
  t: Translate,
  form: 'list' | 'strip' | 'summary' | 'kind',
): string {
  const { refresh_type, refresh_time, refresh_cron } = record;
  const kind = Number.parseInt(String(refresh_type), 10);
  const minutes = Number(record.refresh_interval) || USUAL_MINUTES;
  if (form === 'kind') return KIND_TEXTS[kind] ? t(KIND_TEXTS[kind]) : '-';
  if (form === 'list') {
    if (kind === 0) {
      return timesIn(refresh_time)
        .map((time) => {
          const [hour, minute = '00'] = time.split(':');
          const context = Number(minute) ? 'minute' : undefined;
          return `${t(`${DATA}.meitiandian`, { time, hour, ...(context && { minute, context }) })} `;
        })
        .join('');
    }
    if (kind === 1) return `${t(`${DATA}.jiangeshichang`)}${minutes}${t(`${DATA}.fenzhong`)}`;
    if (kind === 2) return t(`${DATA}.shougongzhixing`);
    return kind === 3 ? t(`${DATA}.zhixingshijiancelve`) : '';
  }
  if (kind === 0) return [t(`${DATA}.gudingshijian`), timesIn(refresh_time).join(', ')].filter(Boolean).join(' · ');
  if (kind === 1) return `${t(`${DATA}.gudingjiange`)} · ${minutes}${t(`${DATA}.fenzhong`)}`;
  if (kind === 2) return t(`${DATA}.shougongzhixing`);
  return kind === 3 && form === 'summary' ? refresh_cron || 'Cron' : '-';
}

const KIND_TEXTS: Record<number, NamedText<'pages/datapush'> | undefined> = {
  0: 'pages/datapush:task.fixedTime',
  1: 'pages/datapush:task.fixedInterval',
  2: 'pages/datapush:task.manualExecution',
  3: 'pages/datapush:task.expressionSetting',
};
