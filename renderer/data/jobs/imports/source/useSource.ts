import type { FormInstance } from 'antd';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ETL, type EtlColumn, type EtlTaskRecord } from '../../../../contracts/jobs';
import { isRecord, safeEntries } from '../../../../kernel/records';
import { mergeSqlParams } from '../../../../kernel/sqlParams';
import { previewApp, previewCode, previewExcel, type SourcePreview, sqltest } from '../../../../services/etlTask';
import { executeExternalConnectionCapability } from '../../../../services/externalConnection';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import type { ImportForm } from '../editor/record';
import { compactBaisonE3Filters } from './baisonE3';
import { mapColumns, mergeColumns } from './columns';
import { workbookMistake, workbookRequest } from './workbook';

type SqlModel = NonNullable<EtlTaskRecord['sql_model']>;
type Params = SqlModel['params'];

/** The parameters of a query, with what the user has set for them. */
export const sqlParams = (sql: string, known: Params): Params =>
  mergeSqlParams(
    sql,
    known.map((param) => ({ note: '', ...param })),
  ).map(({ note: _note, ...param }) => param);

export type Source = ReturnType<typeof useSource>;

/**
 * Reads the first rows of what the form says, and takes over the columns that it finds. Of several readings the last one
 * counts. `targets` are the columns of an existing table that the import fills.
 */
export function useSource(form: FormInstance<ImportForm>, targets: string[] | undefined) {
  const { t } = useTranslation('pages/dataGovernance');
  const message = useMessage();
  const [preview, setPreview] = useState<SourcePreview>();
  const [isReading, setReading] = useState(false);
  const turn = useRef(0);
  const latest = useRef(targets);
  useEffect(() => {
    latest.current = targets;
  });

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
        form.setFieldValue('sql_model', { ...sql, params: sqlParams(sql.sql, sql.params), tested: true });
      }
      const columns: EtlColumn[] = mergeColumns(form.getFieldValue('columns') ?? [], answer.columns);
      form.setFieldValue('columns', latest.current ? mapColumns(columns, latest.current) : columns);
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

  return { preview, isReading, read };
}

/** Nothing while the source is not complete. */
async function readPreview(form: ImportForm): Promise<SourcePreview | undefined> {
  const { type, data_source, sql_model, custom_config, app, app_params = {}, columns = [] } = form;
  if (type === ETL.sql) {
    if (data_source === undefined || !sql_model?.sql.trim()) return undefined;
    return sqltest({ sql: sql_model.sql, data_source, params: sqlParams(sql_model.sql, sql_model.params) });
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
