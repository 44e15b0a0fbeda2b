import type { FormInstance } from 'antd';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ETL, type EtlColumn } from '../../../../contracts/jobs';
import { isRecord, safeEntries } from '../../../../kernel/records';
import { previewApp, previewCode, previewExcel, type SourcePreview, sqltest } from '../../../../services/etlTask';
import { executeExternalConnectionCapability } from '../../../../services/externalConnection';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { type ImportForm, type SqlModel, withOwnParams } from '../editor/record';
import { compactBaisonE3Filters } from './baisonE3';
import { mapColumns, mergeColumns } from './columns';
import { workbookMistake, workbookRequest } from './workbook';

export type Source = ReturnType<typeof useSource>;

/** What decides which columns an application, a workbook or a file of code gives. */
export function subjectOf({ app, app_params = {}, custom_config, excels = {} }: Partial<ImportForm> = {}): string {
  const { type, method, fields, template_id, instance_id, type_id } = app_params;
  const { file_path, sheet_name, header_line = 1, start_line = 'A', reshape, transposition, cToR } = excels;
  return JSON.stringify([
    ...[app, type, method, fields, template_id, instance_id, type_id, custom_config?.code_file],
    ...[file_path, sheet_name, header_line, start_line, Boolean(reshape), transposition ? (cToR ?? []) : false],
  ]);
}

interface SourceOptions {
  /** The columns of an existing table that the import fills. */
  targets: string[] | undefined;
  /** Whether a column may be given a place there. */
  isFree(column: EtlColumn): boolean;
  /** Told for what the columns have been read. */
  onRead(subject: string): void;
}

/**
 * Reads the first rows of what the form says, and takes over the columns that it finds. Of several readings the last one
 * counts.
 */
export function useSource(form: FormInstance<ImportForm>, options: SourceOptions) {
  const { t } = useTranslation('pages/dataGovernance');
  const message = useMessage();
  const [preview, setPreview] = useState<SourcePreview>();
  const [isReading, setReading] = useState(false);
  const turn = useRef(0);
  const latest = useRef(options);
  useEffect(() => {
    latest.current = options;
  });
  /** Columns that a reading didn't have any more: they may come back with the next query. */
  const lost = useRef<EtlColumn[]>([]);

  /** Gives how many columns the source has; nothing when they could not be read. */
  const read = useCallback(async (): Promise<number | undefined> => {
    const asked: ImportForm = form.getFieldsValue(true);
    const mistake = asked.type === ETL.workbook ? workbookMistake(asked) : undefined;
    if (mistake) {
      message.warning(t(`dataGovernance.${mistake}`));
      return undefined;
    }
    turn.current += 1;
    const own = turn.current;
    setReading(true);
    try {
      const answer = await readPreview(asked);
      if (own !== turn.current || !answer) return undefined;
      setPreview(answer);
      const sql: SqlModel | undefined = form.getFieldValue('sql_model');
      if (asked.type === ETL.sql && sql) {
        if (sql.sql !== asked.sql_model?.sql) return undefined; // what was typed meanwhile has not been tested
        form.setFieldValue('sql_model', { ...withOwnParams(sql), tested: true });
      }
      const before: EtlColumn[] = [...(form.getFieldValue('columns') ?? []), ...lost.current];
      const columns = mergeColumns(before, answer.columns);
      const names = new Set(columns.map(({ o_name }) => o_name));
      lost.current = before.filter(({ o_name }) => !names.has(o_name));
      form.setFieldValue('columns', mapColumns(columns, latest.current.targets, latest.current.isFree));
      latest.current.onRead(subjectOf(asked));
      return answer.columns.length;
    } catch (failure) {
      if (own === turn.current && asked.type === ETL.workbook) {
        const reason = isRecord(failure) && typeof failure.msg === 'string' && failure.msg;
        message.error(reason || t('dataGovernance.yulanshibai'));
      }
      return undefined; // of the others the HTTP client has told the user
    } finally {
      if (own === turn.current) setReading(false);
    }
  }, [form, message, t]);

  const forget = useCallback(() => {
    lost.current = [];
  }, []);
  return { preview, isReading, read, forget };
}

/** Nothing while the source is not complete. */
async function readPreview(form: ImportForm): Promise<SourcePreview | undefined> {
  const { type, data_source, sql_model, custom_config, app, app_params = {}, columns = [] } = form;
  if (type === ETL.sql) {
    if (data_source === undefined || !sql_model?.sql.trim()) return undefined;
    const { sql, params } = withOwnParams(sql_model);
    return sqltest({ sql, data_source, params });
  }
  if (type === ETL.workbook) return previewExcel(workbookRequest(form));
  if (type === ETL.code) {
    if (!custom_config?.code_file) return undefined;
    const preview_rows = Number(custom_config.sampleLine) || 10;
    return previewCode({ file: custom_config.code_file, preview_rows, ...(columns.length && { columns }) });
  }
  if (type !== ETL.application || app === undefined) return undefined;
  if (Array.isArray(app_params.fields) && app_params.fields.length) {
    const names = await previewApp(app, String(app_params.type));
    return { columns: app_params.fields.map((key) => ({ o_name: String(key), name: names[key] })), data: [] };
  }
  const filters = app_params.method ? compactBaisonE3Filters(app_params.filters ?? {}) : app_params.filters;
  const fields = await executeExternalConnectionCapability<Record<string, string>>(app, 'columns', {
    app_params: { ...app_params, ...(filters !== undefined && { filters }) },
    columns: true,
  });
  return { columns: safeEntries(fields).map(([o_name, name]) => ({ o_name, name: String(name) })), data: [] };
}
