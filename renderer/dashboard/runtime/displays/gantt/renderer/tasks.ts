import { readColumnDate } from '../../../../../kernel/dates';
import { DAY, startOfDay, type WallTime, wallTimeOf } from './time';

/** A task as it comes: with gaps, and with dates that people have mixed up. */
export interface TaskRecord {
  id?: string;
  name: string;
  start?: unknown;
  end?: unknown;
  /** In percent. */
  progress?: unknown;
  /** The ids of the tasks that come before it, as a list or joined by commas. */
  dependencies?: string | readonly string[];
  custom_class?: string;
}

export interface Task {
  readonly id: string;
  readonly name: string;
  start: WallTime;
  end: WallTime;
  /** From 0 to 100; nothing where it is unknown. */
  progress?: number;
  readonly dependencies: readonly string[];
  readonly custom_class: string;
  /** Its row. */
  readonly index: number;
  /** It lacked its start or its end, and only seems to have both. */
  readonly isInvalid: boolean;
}

const USUAL_LENGTH = 2 * DAY;
const LONGEST_YEARS = 10;

const timeOf = (value: unknown): WallTime | undefined => {
  const date = readColumnDate(value)?.date;
  return date && wallTimeOf(date);
};

/** A day that is named as the end counts in full. */
const fullEnd = (end: WallTime): WallTime => (startOfDay(end) === end ? end + DAY : end);

function isTooLate(start: WallTime, end: WallTime): boolean {
  const latest = new Date(start);
  return end > latest.setUTCFullYear(latest.getUTCFullYear() + LONGEST_YEARS);
}

function spanOf(record: TaskRecord, today: WallTime): Pick<Task, 'start' | 'end' | 'isInvalid'> {
  const start = timeOf(record.start);
  const end = timeOf(record.end);
  const isSound = start !== undefined && end !== undefined && fullEnd(end) > start && !isTooLate(start, end);
  if (isSound) return { start, end: fullEnd(end), isInvalid: false };
  // An end that can't be true is none.
  const from = start ?? (end === undefined ? today : end - USUAL_LENGTH);
  return { start: from, end: fullEnd(from + USUAL_LENGTH), isInvalid: true };
}

const idsOf = (dependencies: TaskRecord['dependencies'] = []): string[] =>
  (typeof dependencies === 'string' ? dependencies.split(',') : dependencies).map((id) => id.trim()).filter(Boolean);

function percentOf(progress: unknown): number | undefined {
  const percent = progress === '' || progress === null ? Number.NaN : Number(progress);
  return Number.isNaN(percent) ? undefined : Math.min(100, Math.max(0, percent));
}

export const prepareTasks = (records: readonly TaskRecord[], now = new Date()): Task[] => {
  const today = startOfDay(wallTimeOf(now));
  return records.map((record, index) => ({
    ...spanOf(record, today),
    id: record.id || `${record.name}_${Math.random().toString(36).slice(2, 12)}`,
    name: record.name,
    progress: percentOf(record.progress),
    dependencies: idsOf(record.dependencies),
    custom_class: record.custom_class ?? '',
    index,
  }));
};
