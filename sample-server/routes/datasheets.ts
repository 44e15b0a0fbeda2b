/*
 * Serves data sheets over HTTP and hands the same operations to other server code. A sheet lives
 * in two places that must agree: its record among the data assets, and its table in the store,
 * which SQL reads. New sheets pass through keep and edits through change, which write both;
 * process then lays the processing steps over the table. Reading goes the other way: the store
 * gives a select made for one account, and running it gives the rows. Finished exports and upload
 * histories are held only in memory.
 */
import { isDeepStrictEqual } from 'node:util';
import {
  type DatasheetColumn,
  type ParamValues,
  type PreviewRequest,
  SHEET,
  type SheetParam,
  type SheetSource,
} from '../../renderer/contracts/data';
import { FieldType, type Id } from '../../renderer/contracts/widget';
import { mergeColumns } from '../../renderer/kernel/sheetFields';
import { sampleWorkbook } from '../data/sampleWorkbook';
import type { SheetRecord } from '../data/sheetRecords';
import { addSourceSheets } from '../data/sourceSheets';
import { notFound, RefusedRequest, reply, type SampleRequest, type UploadedFile } from '../http';
import { readableSheet } from '../permissions/portalContent';
import type { SampleServer } from '../server';
import { withColumns } from '../sources/columns';
import { runProcessing } from '../sources/processing';
import { type SheetContent, SheetSources } from '../sources/SheetSources';
import { type Cell, quoted } from '../store';
import { dateCell, sheetNames, writeWorkbook } from '../workbooks';

/**
 * Upper limit for previews and for the list of a column's values, whatever number a request asks
 * for.
 */
const MOST_PREVIEW_ROWS = 10_000;
const WORKBOOK = { 'content-type': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet' };

interface Worksheet {
  file: Id;
  filename?: string;
  sheet_name: string;
  /**
   * The row that holds the column names, counted from 1.
   */
  header: number;
}

/** A time that the rows of a workbook came. */
interface Upload {
  start_time?: string;
  rows: number;
  /** The name of the file. */
  message: string;
}

/** What a ".data" file has of a sheet. */
interface ExportedSheet {
  name: string;
  type: SheetRecord['type'];
  columns: DatasheetColumn[];
  rows: Cell[][];
}

const TEMPLATES = [
  { name: '用友U8', files: ['销售订单', '应收账款', '库存台账'], update_time: '2026-05-12' },
  { name: '金蝶云星空', files: ['采购订单', '生产工单'], update_time: '2026-04-02' },
];

export interface DatasheetsControl {
  sources: SheetSources;
  /** Adds a sheet with this content; without any its source says where the rows come from. */
  keep(request: SheetOwner, record: Partial<SheetRecord>, content?: SheetContent): Promise<Id>;
  /** Changes a known sheet, and its content where one is given. What can't be processed any more stays as it was. */
  change(request: SheetOwner, record: SheetRecord, change: Partial<SheetRecord>, content?: SheetContent): Promise<void>;
  /** Refuses a sheet that the reader doesn't find. */
  find(request: SheetOwner, id: unknown): SheetRecord;
}

/**
 * Just the two fields that decide what is visible, so code without an HTTP request can call these
 * operations too.
 */
type SheetOwner = Pick<SampleRequest, 'organisationId' | 'account'>;

/** Data sheets: their records, previews, workbooks, exports and imports. */
export function datasheetRoutes(server: SampleServer): DatasheetsControl {
  const { store } = server;
  const sources = new SheetSources(server);
  // Looked up at each call, so the data assets needn't exist yet when this function is entered.
  const records = () => server.areas.dataAssets;
  const exports = new Map<string, { title: string; content: Buffer }>();

  // Throws instead of returning nothing, so callers can use the record at once. A sheet hidden
  // from the account gets the same 404 as an unknown one.
  const find = (request: SheetOwner, id: unknown) => {
    const record = records().find(id, request.organisationId, request.account);
    if (!record) throw new RefusedRequest(404, '数据表不存在');
    return record;
  };
  const named = (request: SampleRequest) => find(request, request.params.id);
  // 2 stays 2; any other value, and a missing one, becomes 1.
  const storedColumn = (column: DatasheetColumn) => ({ ...column, axis_type: column.axis_type === 2 ? 2 : 1 }) as const;

  // The table is added under the source names (o_name), and only then are the names that readers
  // see laid over it. Thus a column can be renamed without touching its rows.
  function storeSheet({ account }: SheetOwner, record: SheetRecord, content: SheetContent): void {
    const { id, name, organisation, type, columns } = record;
    const stored = columns.map(storedColumn).map(({ o_name, data_type, axis_type, formula }) => ({
      ...{ name: o_name, data_type, axis_type, formula },
    }));
    store.add({ id: Number(id), name, organisation, folder: '', type, columns: stored, ...content });
    store.changeColumns(id, account, columns.map(storedColumn));
  }

  const keep: DatasheetsControl['keep'] = async (request, record, content) => {
    const { organisationId: organisation, account } = request;
    const { source_config: source, columns = [], type = 1, name = '' } = record;
    if (!name.trim()) throw new RefusedRequest(400, '名称不能为空');
    // Read before an id is given or anything is stored: a source that fails leaves no half-made
    // sheet.
    const rows = content ?? (await sources.content(request, source));
    const id = records().newId();
    // An unknown or missing folder becomes folder 1. Ids are compared as texts, since they may
    // arrive as either type.
    const folder = records().folders.find((entry) => String(entry.id) === String(record.folder))?.id ?? 1;
    const time = records().hoursAgo(0);
    // What lies inside folder 2 belongs to the user who adds it; anywhere else the sheet is public
    // and has no owner.
    const isMine = records().inside(2, organisation).includes(folder);
    // The record may replace the defaults above it, but not what comes after: id, organisation,
    // times and ownership are set here, whatever a request sent.
    const kept: SheetRecord = {
      preview_rows: 1000,
      params: source && 'params' in source ? source.params : [],
      ...record,
      ...{ id, name: name.trim(), type, organisation, folder, columns, create_time: time, update_time: time },
      ...{ public: !isMine, owner: isMine ? account.id : undefined, creator: account.name },
    };
    // The table comes first: if the store throws, no record without rows is listed.
    storeSheet(request, kept, rows);
    records().add(kept);
    return id;
  };

  /** From here on all readers of a sheet get its rows processed. What can't be processed now is refused. */
  async function process(request: SheetOwner, record: SheetRecord): Promise<void> {
    const { nodes = [], output_columns = [] } = record.processing_config ?? {};
    if (!nodes.length) return store.process(record.id, request.account);
    // isRaw asks for the rows before processing, so that steps which are already in place don't
    // run twice. The reader defaults to the user who saves the steps, but the store passes its own
    // reader later.
    const source = (reader = request.account) => sources.keyed(record.id, reader, { isRaw: true });
    const { select, fields } = source();
    // A trial run with the present rows: a step that can't run throws here, before the store gets
    // the definition, and the resulting fields settle the columns.
    const { data } = await store.run(request.organisationId, select);
    const columns = mergeColumns(output_columns, runProcessing(data, fields, nodes).fields);
    record.processing_columns = columns;
    store.process(record.id, request.account, {
      columns: columns.map(storedColumn),
      // Selected for whoever is reading, so each reader's result is computed from that reader's
      // rows and not from those of the user who saved the steps.
      source: (reader) => source(reader).select,
      process(latest) {
        const result = runProcessing(latest, source().fields, nodes);
        // The steps may yield fields in another order than the kept columns. With columns A, B and
        // fields B, A the places are 1, 0, so the row [7, 'x'] becomes ['x', 7]. A column that no
        // longer comes has place -1 and reads as null.
        const places = columns.map(({ o_name }) => result.fields.findIndex((field) => field.o_name === o_name));
        return result.rows.map((row) => places.map((place) => row[place] ?? null));
      },
    });
  }

  const change: DatasheetsControl['change'] = async (request, record, changed, content) => {
    // A shallow copy to go back to if processing fails. The old table on the next line must
    // likewise be fetched before storeSheet replaces it.
    const before = { ...record };
    const stored = store.tables(request.organisationId).find(({ id }) => String(id) === String(record.id));
    Object.assign(record, changed, { update_time: records().hoursAgo(0) });
    if (content) storeSheet(request, record, content);
    else if (changed.columns) store.changeColumns(record.id, request.account, changed.columns.map(storedColumn));
    // Processing has to run again when the steps change, or when new content comes in under
    // existing steps. A new name or new columns alone end here.
    if (!changed.processing_config && !(content && record.processing_config)) return;
    try {
      await process(request, record);
    } catch (error) {
      // A definition that can't run is not kept.
      const added = Object.keys(changed).map((name) => [name, undefined]);
      // The changed keys are emptied first and the old values laid over them. Otherwise a key the
      // record didn't have before, such as a first processing_config, would survive the failure.
      Object.assign(record, Object.fromEntries(added), before);
      if (content && stored) {
        // Puts back the old rows, then the shown names, then the old steps, in the order in which
        // they build on each other.
        store.add(stored);
        store.changeColumns(record.id, request.account, record.columns.map(storedColumn));
        if (record.processing_config) await process(request, record);
      }
      throw error;
    }
  };

  /** The same workbook again brings nothing: its sender may not have heard that it has arrived. */
  const contentAfter = async (request: SheetOwner, record: SheetRecord, before: SheetRecord) => {
    // Nothing returned means that the rows stay. Sources other than workbooks are read anew each
    // time; a workbook is compared by its whole source, so another worksheet or header row of the
    // same file counts as a change.
    const { source_config: source } = record;
    if (source?.type !== 'excel') return sources.content(request, source);
    return isDeepStrictEqual(source, before.source_config) ? undefined : sources.renewed(request, record, source);
  };

  const simple = ({ organisationId, account }: SampleRequest, isWanted: (sheet: SheetRecord) => boolean) =>
    records()
      .of(organisationId, account)
      .filter(isWanted)
      .map(({ id, name }) => ({ id, name }));
  server.get('/api/yqt/datasheet/simplelist/', (request) => simple(request, () => true));
  server.get('/api/yqt/datasheet/mylist/', (request) => simple(request, (sheet) => !sheet.public));
  server.get('/api/yqt/publicsheet/simplelist/', (request) => simple(request, (sheet) => Boolean(sheet.public)));

  server.get('/api/yqt/datasheet/:id/', (request) => {
    const { id } = request.params;
    // The id may be that of a form, so it is first translated into the id of its sheet; the answer
    // below still carries the id that was asked for.
    const record = readableSheet(server, request, server.areas.forms.sheetOf(id!));
    if (!record) throw new RefusedRequest(404, '数据表不存在');
    // Readers of reports need its columns and parameters, the query is for those who work on it.
    const { source_config: source } = record;
    // Applies to database queries only. The text of the query is emptied, while its parameters and
    // the rest of the source stay readable.
    const isSecret =
      source?.type === 'db' && !server.areas.permissions.maySheets(request, record.folder, 'f_datasheet_edit');
    return { ...record, ...(isSecret && { source_config: { ...source, sql: '' } }), id: Number(id) };
  });
  server.post('/api/yqt/datasheet/', async (request) => {
    server.areas.permissions.checkSheets(request, request.body.folder, 'f_datasheet_add');
    return { id: await keep(request, request.body) };
  });
  server.route('PATCH', '/api/yqt/datasheet/:id/', async (request) => {
    const record = named(request);
    server.areas.permissions.checkSheets(request, record.folder, 'f_datasheet_edit');
    // Both ids are taken out of the body, so a change can't give the record another identity.
    const { id: _id, data_sheet: _sheet, ...changed } = request.body as Partial<SheetRecord> & { data_sheet?: Id };
    // A body without a name is fine and leaves it alone; a blank one is refused.
    if (changed.name !== undefined && !changed.name.trim()) return reply(400, { detail: '名称不能为空' });
    if (changed.source_config || changed.processing_config) {
      // Everybody would get what this user sees, or he would get what is hidden from him.
      const { rows, columns, records: some } = server.areas.permissions.sheetRights(record.id, request.account);
      if (rows || columns || some)
        return reply(403, { detail: '你只能看到这张数据表的一部分，不能修改它的来源和加工' });
    }
    // Read against a merged copy, so if the source can't be read, the record and its rows are
    // still untouched.
    const content = changed.source_config && (await contentAfter(request, { ...record, ...changed }, record));
    const isUpload = content !== undefined && record.type === SHEET.workbook;
    // Must come before the change. For a sheet with no history yet, the first entry is made from
    // its present file name and row count, which the change replaces.
    const earlier = isUpload ? await uploadsOf(request, record) : [];
    await change(request, record, changed, content);
    if (isUpload) {
      uploads.set(record.id, [await uploadOf(request, record, record.update_time), ...earlier]);
    }
    return changed;
  });
  const remove = (request: SampleRequest, { id, name, folder }: SheetRecord) => {
    server.areas.permissions.checkSheets(request, folder, 'f_datasheet_del');
    // Removing the record yields what the recycle bin needs to restore it.
    server.areas.recycleBin.put(request, { name, type: 'datasheet', restore: records().remove(id) });
  };
  server.route('DELETE', '/api/yqt/datasheet/:id/', (request) => {
    remove(request, named(request));
    return {};
  });
  const idsOf = ({ body }: SampleRequest) => (Array.isArray(body.ids) ? body.ids : []) as Id[];
  server.post('/api/yqt/datasheet/deletemany/', (request) => {
    // All sheets are looked up before the first is removed, so an unknown id stops the request
    // while everything is still there.
    for (const sheet of idsOf(request).map((id) => find(request, id))) remove(request, sheet);
    return {};
  });
  server.post('/api/yqt/datasheet/copy/', async (request) => {
    for (const id of idsOf(request)) {
      const { name, processing_columns: processed, ...record } = find(request, id);
      server.areas.permissions.checkSheets(request, record.folder, 'f_datasheet_add');
      // Collected anew for each id, so copies made earlier in the same request count as well.
      const names = new Set(
        records()
          .of(request.organisationId, request.account)
          .map((sheet) => sheet.name),
      );
      let copy = `${name} 副本`;
      // If 部门 副本 is taken, the next copy is 部门 副本 2, then 部门 副本 3.
      for (let number = 2; names.has(copy); number++) copy = `${name} 副本 ${number}`;
      const table = store.tables(request.organisationId).find((one) => String(one.id) === String(id));
      let made: Id;
      if (table && 'derive' in table) {
        // What follows from other sheets, or from a form, stays open to those alone who may see it there.
        const content = record.visual_config ? sources.steps(record) : { derive: table.derive, masks: table.masks };
        // Cloned deeply, so that editing the columns or settings of the copy can't reach into the
        // original.
        made = await keep(request, { ...structuredClone(record), name: copy }, content);
        // keep stores the definition but doesn't run it, so the steps are put in place here.
        await process(request, find(request, made));
      } else {
        // Here the copy holds the rows as this user sees them now. They have already been
        // processed, so it takes the processed columns and drops the steps, which would otherwise
        // run a second time.
        const columns = processed?.length ? processed : record.columns;
        const { data } = await store.run(request.organisationId, store.sheet(id, request.account));
        const plain = structuredClone({ ...record, columns, processing_config: undefined });
        made = await keep(request, { ...plain, name: copy }, { rows: () => data });
      }
      // Whoever may see only part of the original gets the same limits on the copy.
      server.areas.permissions.copySheetRights(id, made);
    }
    return {};
  });

  server.get('/api/yqt/datasheet/:id/column_values/', async (request) => {
    const { sql, values } = store.sheet(named(request).id, request.account);
    // A column name can't be a bound value in SQL, so it is quoted as an identifier; the values of
    // the inner select stay bound.
    const column = quoted(request.query.column ?? '');
    const distinct = `select distinct ${column} from (${sql}) where ${column} is not null order by 1`;
    const { data } = await store.run(request.organisationId, { sql: distinct, values }, { rows: MOST_PREVIEW_ROWS });
    return data.map(([value]) => value);
  });
  // Counts around the select made for this account, so the number matches the rows that it can
  // read, with the same parameters.
  const countOf = async ({ organisationId, account }: SheetOwner, { id }: SheetRecord, params?: ParamValues) => {
    const { sql, values } = store.sheet(id, account, params);
    const { data } = await store.run(organisationId, { sql: `select count(*) from (${sql})`, values });
    return Number(data[0]?.[0]);
  };
  /** The workbooks of each sheet that got a second one, the newest first. */
  const uploads = new Map<Id, Upload[]>();
  // A sheet with a single workbook has no entry in the map; its one upload is worked out from the
  // record and its creation time.
  const uploadsOf = async (request: SheetOwner, sheet: SheetRecord) =>
    uploads.get(sheet.id) ?? [await uploadOf(request, sheet, sheet.create_time)];
  const uploadOf = async (request: SheetOwner, sheet: SheetRecord, start_time?: string): Promise<Upload> => {
    const { source_config: source } = sheet;
    const message = source?.type === 'excel' ? (source.filename ?? '') : '';
    return { start_time, rows: await countOf(request, sheet), message };
  };
  /** Rows come every day, and first when the sheet is made; those of a form are always as they are now. */
  const updatesOf = ({ id, organisation, type, create_time = '' }: SheetRecord): string[] => {
    if (type === SHEET.workbook) return [uploads.get(id)?.[0]?.start_time ?? create_time];
    const table = store.tables(organisation).find((one) => String(one.id) === String(id));
    // Asked for now, a live table is as new as this moment.
    if (table && 'live' in table && table.live) return [records().hoursAgo(0)];
    const daily = [2, 26, 50, 74, 98].map((hours) => records().hoursAgo(hours));
    // A sheet made 30 hours ago gets the times 2 and 26 hours ago and then its creation; one made
    // just now gets its creation alone. Times are compared as texts, which works because both
    // sides come from hoursAgo. At most five are left.
    return [...daily.filter((time) => time > create_time), create_time].slice(0, daily.length);
  };
  server.get('/api/yqt/datasheet/:id/update_records/', async (request) => {
    const sheet = named(request);
    const message = `${sheet.columns.length} 列`;
    if (sheet.type === SHEET.workbook) {
      const all = await uploadsOf(request, sheet);
      return all.map((upload, place) => ({ id: place + 1, ...upload, status: 0, type: 1 }));
    }
    // A query that fails becomes an entry with status -1 and its message, so the history itself
    // can still be read.
    const done = await countOf(request, sheet).then(
      (rows) => ({ status: 0, rows, message }),
      (failure: Error) => ({ status: -1, rows: null, message: failure.message }),
    );
    // Every entry shows the present count, as earlier counts aren't kept. The fourth, if there is
    // one, is always shown as failed.
    return updatesOf(sheet).map((start_time, place) => ({
      id: place + 1,
      start_time,
      type: place === 1 ? 1 : 0,
      ...(place === 3 ? { status: -1, rows: null, message: '数据库没有响应' } : done),
    }));
  });

  const preview = async (request: SampleRequest): Promise<object> => {
    const body = request.body as unknown as PreviewRequest;
    // Missing, 0 or not a number gives 100 rows; 50000 is cut to 10000.
    const rows = Math.min(MOST_PREVIEW_ROWS, Number(body.preview_rows) || 100);
    if (body.type === 'sheet') {
      const record = find(request, body.data_sheet);
      const [data_update_time] = updatesOf(record);
      server.areas.permissions.checkSheets(request, record.folder, 'f_datasheet_preview');
      // A saved sheet is read through the store, with the reader's rights and the processing in
      // place; the other types are read from their source further down.
      const select = store.sheet(record.id, request.account, body.runtime_params);
      const result = await store.run(request.organisationId, select, { rows });
      const known = record.processing_columns?.length ? record.processing_columns : record.columns;
      // Matched by the shown name, with the processed columns first in line. A name that isn't
      // known is passed on as a plain text.
      const columns = result.columns.map((name) => known.find((column) => column.name === name) ?? name);
      // Counted separately, since the rows above stop at the limit.
      const total_count = await countOf(request, record, body.runtime_params);
      return { columns, data: result.data, count: result.data.length, total_count, data_update_time };
    }
    const answer = await sources.preview(request, body, { rows, params: body.runtime_params });
    return { ...answer, data_update_time: records().hoursAgo(0) };
  };
  server.post('/api/yqt/datasheet/preview/', preview);

  server.post('/api/yqt/datasheet/upload/', (request) => {
    const [file] = request.files;
    if (!file) return reply(400, { detail: '没有文件' });
    // Comes before the file is kept, so one whose sheets can't be listed isn't stored.
    const sheet_names = sheetNames(file.content);
    const id = String(records().newId());
    sources.keepFile(id, file);
    return { file: id, filename: file.name, sheet_names };
  });
  server.post('/api/yqt/datasheet/preview_batch/', ({ body }) => {
    const { items = [] } = body as { items?: { file: Id; sheet_name: string; header: number }[] };
    return {
      results: items.map(({ file, sheet_name, header }) => {
        // Caught for each item, so one unreadable worksheet reports its error beside the results
        // of the others. The refusal of an empty one below lands here as well.
        try {
          const preview = withColumns(sources.worksheet(file, sheet_name, header));
          if (!preview.columns.length) throw new RefusedRequest(400, '工作表没有数据');
          return { file, sheet_name, success: true, ...preview };
        } catch (error) {
          return { file, sheet_name, success: false, error: (error as Error).message };
        }
      }),
    };
  });
  server.post('/api/yqt/datasheet/batch_excel/', async (request) => {
    const { folder, sheets = [] } = request.body as { folder?: number; sheets?: (Partial<SheetRecord> & Worksheet)[] };
    server.areas.permissions.checkSheets(request, folder, 'f_datasheet_add');
    // All are read first: one that can't be leaves none behind.
    const read = sheets.map(({ file, filename, sheet_name, header, ...sheet }) => {
      const source: SheetSource = { type: 'excel', file, filename, sheet_name, header };
      const { data } = sources.worksheet(file, sheet_name, header);
      return { record: { ...sheet, type: 2, folder, source_config: source } as const, data };
    });
    const ids: Id[] = [];
    // One after the other, so the ids come back in the order of the sheets sent.
    for (const { record, data } of read) ids.push(await keep(request, record, { rows: () => data }));
    return { ids };
  });

  server.post('/api/yqt/datasheet/export/', async (request) => {
    // The tables run side by side, but their order stays that of the ids, and so does the order of
    // the worksheets. One refused sheet fails the whole export.
    const tables = await Promise.all(
      idsOf(request).map(async (id): Promise<[name: string, rows: unknown[][]]> => {
        const { name, folder } = find(request, id);
        server.areas.permissions.checkSheets(request, folder, 'f_datasheet_export');
        const known = store.columns(id, request.account);
        const { columns, data } = await store.run(request.organisationId, store.sheet(id, request.account));
        // Looked up by the shown title. Values of date columns are turned into date cells, or the
        // workbook would show them as plain numbers.
        const isDate = columns.map((title) => known.find((one) => one.name === title)?.data_type === FieldType.date);
        const rows = data.map((row) => row.map((value, place) => (isDate[place] ? dateCell(value) : value)));
        return [name, [columns, ...rows]];
      }),
    );
    const name = `${records().newId()}.xlsx`;
    // The download is titled after the first sheet, or 数据表 if no ids were sent; the address uses
    // the generated name.
    exports.set(name, { title: `${tables[0]?.[0] ?? '数据表'}.xlsx`, content: writeWorkbook(tables) });
    return { download_url: `${server.url}/media/export/${name}` };
  });
  server.get('/media/export/:name', ({ params: { name = '' } }) => {
    const file = exports.get(name);
    if (!file) return notFound();
    // Headers can't carry Chinese characters directly, so the title goes in the extended form,
    // percent-encoded as UTF-8.
    const disposition = `attachment; filename*=UTF-8''${encodeURIComponent(file.title)}`;
    return reply(200, file.content, { ...WORKBOOK, 'content-disposition': disposition });
  });
  const importWorkbook = async (request: SampleRequest, folder: number, uploaded: UploadedFile) => {
    // All worksheets of the file share this one id, and each becomes a sheet of its own.
    const file = String(records().newId());
    sources.keepFile(file, uploaded);
    for (const sheet_name of sources.worksheets(file)) {
      const { columns, data } = withColumns(sources.worksheet(file, sheet_name, 1));
      const source_config: SheetSource = { type: 'excel', file, filename: uploaded.name, sheet_name, header: 1 };
      const record = { name: sheet_name, type: SHEET.workbook, folder, columns, source_config };
      // An empty worksheet has no columns and is passed over.
      if (columns.length > 0) await keep(request, record, { rows: () => data });
    }
  };
  server.post('/api/yqt/datasheet/import/', async (request) => {
    // A form sends the folder as text, such as '11'.
    const folder = Number(request.body.folder);
    server.areas.permissions.checkSheets(request, folder, 'f_datasheet_import');
    for (const file of request.files) {
      if (/\.xlsx?$/i.test(file.name)) {
        await importWorkbook(request, folder, file);
        continue;
      }
      let sheets: ExportedSheet[];
      try {
        sheets = JSON.parse(file.content.toString()).sheets;
      } catch {
        return reply(400, { detail: `${file.name} 不是数据文件` });
      }
      // The rows are split off as content, and the folder of the request replaces any that the
      // file names.
      for (const { rows, ...sheet } of sheets) await keep(request, { ...sheet, folder }, { rows: () => rows });
    }
    return {};
  });

  /** A workbook to try the upload with. */
  server.get('/media/workbooks/:name', () => reply(200, sampleWorkbook(server.now), WORKBOOK), { open: true });

  server.get('/api/yqt/datasheet/templates/', () => ({ datadicts: TEMPLATES }));
  server.post('/api/yqt/datasheet/templates/', async (request) => {
    const { info = [], folder } = request.body as { info?: { templates: string[] }[]; folder?: number };
    server.areas.permissions.checkSheets(request, folder, 'f_datasheet_import');
    const params: SheetParam[] = [];
    const column: DatasheetColumn = { o_name: '部门', name: '部门', data_type: 3, valid: true };
    // Each chosen name becomes a sheet with the same small query on connection 1.
    for (const name of info.flatMap(({ templates }) => templates)) {
      const source = { type: 'db', data_source: 1, sql: 'select 部门 from 部门', params } as const;
      await keep(request, { name, folder, columns: [column], source_config: source });
    }
    return {};
  });
  const control = { sources, keep, find, change };
  // Comes last, because the demo sheets are added through the finished control and need everything
  // above to be set up.
  if (server.seed === 'demo') addSourceSheets(server, control);
  return control;
}
