/** The rows of a spreadsheet report, as its workbook asks for them. */
import isEqual from 'lodash/isEqual';
import type { DataSource } from '../../contracts/dashboard';
import type { QueryParamValue } from '../../contracts/query';
import type { DataBlock, Id } from '../../contracts/widget';
import { fieldsOf, withSourceNames } from '../../kernel/sheetFields';
import { biDataConfigWithData, getColmunById } from '../../services/datasheet';
import { isCachePendingError } from '../../shell/core/cacheRetry';
import { failureStatus, failureText } from '../../shell/core/failures';
import { feedback } from '../../shell/core/feedback';
import { getShareUID } from '../../shell/core/shareIdentity';
import { i18n } from '../../shell/core/translations';

interface SheetSource extends DataSource {
  /** Of the columns from which query parameters take their options. */
  __paramOptionNames?: string[];
  /** Those that the sheet had when the report was designed. */
  columns?: { name?: string; o_name?: string; valid?: boolean }[];
}

export interface SheetAnswer {
  name: string;
  response_data: Partial<DataBlock>;
  /** Its rows didn't come, of which the user has heard. */
  isFailed?: boolean;
  /** Because the reader may not see them: another try would not help. */
  isDenied?: boolean;
}

const NO_ROWS = { columns: [], data: [] };

interface Report {
  /** Aborted once it is gone: then nobody waits for its rows. */
  gone?: AbortSignal;
  /** Whether it may mean a column by this name. */
  mentions?(name: string): boolean;
}

/** Asks for all datasets at once. One that fails says so, and leaves its part of the report empty. */
export async function onUpdateData(
  datasets: readonly SheetSource[],
  values: readonly QueryParamValue[] = [],
  requestScene?: string,
  { gone, mentions = () => true }: Report = {},
): Promise<SheetAnswer[]> {
  const params = values.map(({ name, value }) => ({ name, value: Array.isArray(value) ? value.join(',') : value }));
  const rid = crypto.randomUUID().replaceAll('-', '');
  return Promise.all(
    datasets.map(async ({ id, path, name, oname, columns, __paramOptionNames = [] }) => {
      const names = requestScene === 'params' ? [...new Set(__paramOptionNames.filter(Boolean))] : undefined;
      const request = { id: path || id || '', params: { names, params, rid } };
      const read = (params: object) => biDataConfigWithData<DataBlock>({ ...request, params }, getShareUID(), gone);
      try {
        const sheet = { id: request.id, columns, mentions };
        return { name, response_data: await withKnownNames(read, request.params, sheet) };
      } catch (failure) {
        await tell(failure, oname || name, gone);
        const isDenied = failureStatus(failure) === 403;
        return { name, response_data: NO_ROWS, isFailed: true, ...(isDenied && { isDenied }) };
      }
    }),
  );
}

/**
 * Columns may have got other names since the report was designed. Its cells then find them by those that they had, and by
 * those in their source.
 */
async function withKnownNames(
  read: (params: object) => Promise<DataBlock>,
  params: { names?: string[] },
  { id, columns = [], mentions }: Pick<SheetSource, 'columns'> & Required<Pick<Report, 'mentions'>> & { id: Id },
): Promise<DataBlock> {
  const designed = columns.flatMap(({ name, o_name = name, valid }) =>
    valid === false || !name ? [] : { name, o_name },
  );
  const readSheet = () =>
    getColmunById(id, { share_uid: getShareUID(), skipErrorMessage: true }).catch(() => undefined);
  // Older reports don't say what they know of a sheet.
  const asked = designed.length === 0 && !params.names ? readSheet() : undefined;
  const rows = withSourceNames(await read(params), designed, mentions);
  const wanted = params.names ?? designed.map(({ name }) => name);
  if (!asked && wanted.every((name) => rows.columns.includes(name) || !mentions(name))) return rows;
  const sheet = await (asked ?? readSheet());
  if (!Array.isArray(sheet?.columns)) return rows;
  const fields = fieldsOf(sheet);
  const earlier = designed.flatMap(({ name: before, o_name }) =>
    fields.filter((field) => field.o_name === o_name).map(({ name }) => ({ name, o_name: before })),
  );
  // What a name meant when the report was saved counts before what it means in the source.
  const known = [...earlier, ...fields];
  const nameNow = (name: string) => {
    const isPresent = fields.some((field) => field.name === name);
    return (!isPresent && known.find(({ o_name }) => o_name === name)?.name) || name;
  };
  const names = params.names && [...new Set(params.names.map(nameNow))];
  return withSourceNames(isEqual(names, params.names) ? rows : await read({ ...params, names }), known, mentions);
}

async function tell(failure: unknown, name: string, gone?: AbortSignal): Promise<void> {
  if (gone?.aborted) return;
  await i18n.loadNamespaces('components/viewer');
  if (isCachePendingError(failure)) {
    const content = i18n.t('components/viewer:shujuhuancunzhong');
    feedback?.message.warning({ content, key: 'table-show-cache-warning', duration: 2 });
    return;
  }
  const content =
    failureStatus(failure) === 404
      ? i18n.t('components/viewer:sheetGone', { name })
      : await failureText(failure, i18n.t('components/viewer:jiazaishibai'));
  feedback?.message.error({ content, key: content });
}
