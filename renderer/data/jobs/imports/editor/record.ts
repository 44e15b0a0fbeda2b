/** An import as its editor holds it, and what it lacks before it can run. */

import { ETL, type EtlColumn, type EtlTaskRecord } from '../../../../contracts/jobs';
import { type Join, joinLists } from '../../../../kernel/join';
import { readSchedule, type ScheduleDraft, writeSchedule } from '../../../../kernel/schedule';
import { mergeSqlParams } from '../../../../kernel/sqlParams';
import type { TextIn } from '../../../../locales/texts';
import { scheduleMistake } from '../../../../shell/ui/schedule/ScheduleFields';
import type { Missing } from '../../parts/JobEditor';
import type { Translate } from '../../parts/jobColumns';

export type ImportForm = Omit<
  Partial<EtlTaskRecord>,
  'refresh_type' | 'refresh_time' | 'refresh_interval' | 'refresh_cron'
> & { type: number; schedule: ScheduleDraft };

/** The `sheet_type` of an import that fills a table of the warehouse; others make one of their own. */
export const EXISTING_TABLE = 1;

/** What runs of the job change by themselves: an open editor would bring the old values back. */
const RUN_STATE = ['id', 'status', 'last_result', 'last_execute_time', 'execute_count', 'schedule_task_name'] as const;

export function newImport(type: number, app_type: number | undefined): ImportForm {
  return {
    name: '',
    type,
    ...(type === ETL.application && { app_type, app_params: {} }),
    activate: true,
    mode: 0,
    // A workbook comes from somebody's hand.
    schedule: { ...readSchedule({}), kind: type === ETL.workbook ? 2 : 0, times: ['08:00'] },
    sheet_type: 0,
    update_type: 0,
    columns: [],
  };
}

export type SqlModel = NonNullable<EtlTaskRecord['sql_model']>;

/** A query with the parameters that its text names, and what the user has set for them. */
export function withOwnParams(model: SqlModel): SqlModel {
  const known = model.params.map((param) => ({ note: '', ...param }));
  return { ...model, params: mergeSqlParams(model.sql, known).map(({ note: _note, ...param }) => param) };
}

export function importForm(record: EtlTaskRecord): ImportForm {
  const { refresh_type, refresh_time, refresh_interval, refresh_cron, ...rest } = record;
  for (const name of RUN_STATE) delete rest[name];
  const { sql_model } = rest;
  return {
    ...rest,
    ...(sql_model && {
      sql_model: withOwnParams({ ...sql_model, sql: sql_model.sql ?? '', params: sql_model.params ?? [] }),
    }),
    columns: record.columns ?? [],
    schedule: readSchedule({ refresh_type, refresh_time, refresh_interval, refresh_cron }),
  };
}

/** The whole form, or what was changed in it. */
export const importRecord = ({ schedule, ...rest }: Partial<ImportForm>): Partial<EtlTaskRecord> => ({
  ...rest,
  ...(rest.name !== undefined && { name: rest.name.trim() }),
  ...(schedule && writeSchedule(schedule)),
});

/** Two may map columns of one import at the same time. */
export const joinColumns = joinLists<EtlColumn>({
  keyOf: ({ o_name }) => o_name,
  nameOf: ({ o_name, name }) => o_name || name,
}) satisfies Join<ImportForm['columns']>;

export const STEPS = ['basic', 'data_config', 'warehouse', 'advanced'] as const;

interface Known {
  /** The columns of the chosen table; none while nobody knows them. */
  targets: readonly string[];
  /** The columns are those of the source as it is set now. */
  isRead: boolean;
}

type Name = TextIn<'pages/dataGovernance', 'dataGovernance.missing'>;

/** Each with the step where it is set. */
export function missingIn(form: ImportForm, t: Translate, { targets, isRead }: Known): Missing[] {
  const { type, columns = [], update_type, primary_key } = form;
  const text = (key: Name) => t(`pages/dataGovernance:dataGovernance.missing.${key}`);
  const missing: Missing[] = [];
  const need = (step: (typeof STEPS)[number], isThere: unknown, key: Name) => {
    if (!isThere) missing.push({ step, text: text(key) });
  };
  need('basic', form.name?.trim(), 'name');
  need('basic', form.etl_db, 'warehouse');
  const wrongTimes = scheduleMistake(form.schedule, t);
  if (wrongTimes) missing.push({ step: 'basic', text: wrongTimes });

  if (type === ETL.sql) {
    need('data_config', form.data_source, 'connection');
    need('data_config', form.sql_model?.sql.trim(), 'sql');
    if (form.sql_model?.sql.trim() && !form.sql_model.tested) {
      missing.push({ step: 'data_config', text: text('untested'), isHint: true });
    }
  }
  if (type === ETL.workbook) {
    need('data_config', form.excels?.file_path || form.excels?.filename, 'workbook');
    if (form.excels?.transposition) need('data_config', form.excels.cToR?.length, 'kept');
  }
  if (type === ETL.code) need('data_config', form.custom_config?.code_file, 'code');
  if (type === ETL.application) {
    need('data_config', form.app, 'application');
    const { template_name, template_id, type: subject, method } = form.app_params ?? {};
    if (form.app_type === 24) need('data_config', subject, 'subject');
    if (form.app_type === 223) need('data_config', method, 'method');
    if (template_name && !template_id) missing.push({ step: 'data_config', text: text('unchecked') });
  }

  const mapped = columns.filter(({ name }) => name);
  need('warehouse', form.sheet_name?.trim(), 'table');
  need('warehouse', mapped.length, 'columns');
  if (mapped.length) need('warehouse', isRead, 'stale');
  const gone =
    form.sheet_type === EXISTING_TABLE && targets.length && mapped.find(({ name }) => !targets.includes(name));
  if (gone) missing.push({ step: 'warehouse', text: `${text('gone')}${gone.name}`, isHint: true });
  const names = new Set(mapped.map(({ name }) => name));
  if (names.size < mapped.length) {
    const twice = mapped.find(({ name }, place) => mapped.some((other, later) => later > place && other.name === name));
    missing.push({ step: 'warehouse', text: `${text('twice')}${twice?.name}` });
  }
  if (update_type === 1 || update_type === 2) {
    const keys = (primary_key ?? '').split(',').filter(Boolean);
    need('warehouse', keys.length && keys.every((key) => names.has(key)), 'key');
  }
  return missing;
}
