/** A schedule of imports as its editor holds it, and as the server keeps it. */
import { ETL, type EtlTaskRecord, type TaskSequence } from '../../../contracts/jobs';
import type { Id } from '../../../contracts/widget';
import { joinLists, joinRecords } from '../../../kernel/join';
import { isRecord } from '../../../kernel/records';
import { readSchedule, type ScheduleDraft, writeSchedule } from '../../../kernel/schedule';
import type { TaskChoice } from '../../../services/etlTask';

export interface ScheduleForm {
  name: string;
  note?: string;
  activate: boolean;
  schedule: ScheduleDraft;
  sequence: Omit<TaskSequence, 'order'> & { order: (Id | undefined)[] };
}

export const newSchedule = (): ScheduleForm => ({
  name: '',
  activate: true,
  schedule: { ...readSchedule({}), times: ['08:00'] },
  sequence: { order: [], interval: 0 },
});

/** Nothing for a stored sequence that can't be read. */
export function readSequence(stored: EtlTaskRecord['schedule_config']): TaskSequence | undefined {
  if (!stored) return { order: [], interval: 0 };
  try {
    const read: unknown = typeof stored === 'string' ? JSON.parse(stored) : stored;
    if (!isRecord(read)) return undefined;
    return { order: Array.isArray(read.order) ? read.order : [], interval: Number(read.interval) || 0 };
  } catch {
    return undefined;
  }
}

export function scheduleForm(record: EtlTaskRecord): ScheduleForm {
  const { name, note, activate = false, schedule_config } = record;
  const schedule = readSchedule(record);
  return {
    name,
    note,
    activate,
    schedule: { ...schedule, times: schedule.kind === 0 ? schedule.times : [] },
    sequence: readSequence(schedule_config) ?? { order: [], interval: 0 },
  };
}

/** The whole form, or what was changed in it: a sequence that nobody has touched may be one that could not be read. */
export function scheduleRecord({ schedule, sequence, name, ...form }: Partial<ScheduleForm>): Partial<EtlTaskRecord> {
  const order = sequence?.order.filter((id) => id !== undefined && id !== null && id !== '');
  return {
    ...form,
    ...(name !== undefined && { name: name.trim() }),
    ...(schedule && writeSchedule(schedule)),
    ...(sequence && { schedule_config: JSON.stringify({ order, interval: sequence.interval || 0 }) }),
    mode: 10,
  };
}

/** Two may add imports to one schedule, and put them in another order. */
export const joinSequences = joinRecords<ScheduleForm['sequence']>({
  members: { order: joinLists<Id | undefined>({ keyOf: (id) => id, isOrdered: true }) },
});

/** Imports that a schedule can run: they need nothing from the user. */
export const taskOptions = (tasks: readonly TaskChoice[] | undefined) =>
  (Array.isArray(tasks) ? tasks : [])
    .filter(({ mode, type }) => mode !== 10 && type !== ETL.workbook && type !== ETL.sqlToWorkbook)
    .map(({ id, name }) => ({ value: id, label: name }));
