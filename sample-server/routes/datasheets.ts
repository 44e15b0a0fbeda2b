import type { DatasheetColumn, PreviewRequest, SheetParam, SheetSource } from '../../renderer/contracts/data';
import type { FieldType, Id } from '../../renderer/contracts/widget';
import type { SheetRecord } from '../data/sheetRecords';
import { notFound, RefusedRequest, reply, type SampleRequest } from '../http';
import type { SampleServer } from '../server';
import { bindSql, type Cell, type QueryResult, quoted } from '../store';
import { sheetNames, type Worksheet, worksheetOf } from '../workbooks';

const MOST_PREVIEW_ROWS = 10_000;

/** What an export writes for a sheet, and an import reads. */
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

/** Data sheets: their records, previews, workbooks, exports and imports. */
export function datasheetRoutes(server: SampleServer): void {
  const { store } = server;
  const records = () => server.areas.dataAssets;
  const files = new Map<string, { name: string; content: Buffer }>();
  const exports = new Map<string, ExportedSheet[]>();

  const find = (request: SampleRequest, id: unknown = request.params.id) => {
    const record = records().find(id, request.organisationId, request.account);
    if (!record) throw new RefusedRequest(404, '数据表不存在');
    return record;
  };
  const keep = (request: SampleRequest, record: Partial<SheetRecord>, rows?: Cell[][]): Id => {
    const { organisationId: organisation, account } = request;
    const { source_config: source, columns = [], type = 1, name = '' } = record;
    if (!name.trim()) throw new RefusedRequest(400, '名称不能为空');
    const id = records().newId();
    const folder = records().folders.find((entry) => String(entry.id) === String(record.folder))?.id ?? 1;
    const stored = columns.map(({ o_name, data_type, formula }) => ({ name: o_name, data_type, formula }));
    const table = { id, name, organisation, folder: '', type, columns: stored };
    if (rows) store.add({ ...table, rows: () => rows });
    else if (source?.type === 'db') store.add({ ...table, query: source.sql, queryParams: source.params });
    else throw new RefusedRequest(400, '演示服务器不能读取这种来源');
    store.changeColumns(
      id,
      account,
      columns.map((column) => ({ ...column, axis_type: column.axis_type === 2 ? 2 : 1 })),
    );
    const time = records().hoursAgo(0);
    records().add({
      preview_rows: 1000,
      params: source?.type === 'db' ? source.params : [],
      ...record,
      ...{ id, name: name.trim(), type, organisation, folder, columns, create_time: time, update_time: time },
      owner: records().inside(2, organisation).includes(folder) ? account.id : undefined,
      creator: account.name,
    });
    return id;
  };

  const simple = ({ organisationId, account }: SampleRequest, isWanted: (sheet: SheetRecord) => boolean) =>
    records()
      .of(organisationId, account)
      .filter(isWanted)
      .map(({ id, name }) => ({ id, name }));
  server.get('/api/yqt/datasheet/simplelist/', (request) => simple(request, () => true));
  server.get('/api/yqt/datasheet/mylist/', (request) => simple(request, (sheet) => !sheet.public));
  server.get('/api/yqt/publicsheet/simplelist/', (request) => simple(request, (sheet) => Boolean(sheet.public)));

  server.get('/api/yqt/datasheet/:id/', (request) => find(request));
  server.post('/api/yqt/datasheet/', (request) => ({ id: keep(request, request.body) }));
  server.route('PATCH', '/api/yqt/datasheet/:id/', (request) => {
    const record = find(request);
    const { id: _id, data_sheet: _sheet, ...change } = request.body as Partial<SheetRecord> & { data_sheet?: Id };
    if (change.name !== undefined && !change.name.trim()) return reply(400, { detail: '名称不能为空' });
    if (change.processing_config?.output_columns) change.processing_columns = change.processing_config.output_columns;
    Object.assign(record, change, { update_time: records().hoursAgo(0) });
    if (change.columns) {
      const columns = change.columns.map(
        (column) => ({ ...column, axis_type: column.axis_type === 2 ? 2 : 1 }) as const,
      );
      store.changeColumns(record.id, request.account, columns);
    }
    return change;
  });
  server.route('DELETE', '/api/yqt/datasheet/:id/', (request) => {
    records().remove(find(request).id);
    return {};
  });
  const idsOf = ({ body }: SampleRequest) => (Array.isArray(body.ids) ? body.ids : []) as Id[];
  server.post('/api/yqt/datasheet/deletemany/', (request) => {
    for (const { id } of idsOf(request).map((id) => find(request, id))) records().remove(id);
    return {};
  });
  server.post('/api/yqt/datasheet/copy/', async (request) => {
    for (const id of idsOf(request)) {
      const { name, ...record } = find(request, id);
      const names = new Set(
        records()
          .of(request.organisationId, request.account)
          .map((sheet) => sheet.name),
      );
      let copy = `${name} 副本`;
      for (let number = 2; names.has(copy); number++) copy = `${name} 副本 ${number}`;
      const { data } = await store.run(request.organisationId, sourceOf(request, id));
      keep(request, { ...structuredClone(record), name: copy }, data);
    }
    return {};
  });

  /** All stored values in the order of the stored columns. */
  const sourceOf = ({ account }: SampleRequest, id: Id) => store.sheet(id, account);

  server.get('/api/yqt/datasheet/:id/column_values/', async (request) => {
    const { sql, values } = store.sheet(find(request).id, request.account);
    const column = quoted(request.query.column ?? '');
    const distinct = `select distinct ${column} from (${sql}) where ${column} is not null order by 1`;
    const { data } = await store.run(request.organisationId, { sql: distinct, values }, { rows: MOST_PREVIEW_ROWS });
    return data.map(([value]) => value);
  });
  server.get('/api/yqt/datasheet/:id/update_records/', (request) => {
    const { columns } = find(request);
    return [2, 26, 50, 74, 98].map((hours, place) => ({
      id: place + 1,
      start_time: records().hoursAgo(hours),
      status: place === 3 ? -1 : 0,
      type: place === 1 ? 1 : 0,
      rows: place === 3 ? null : 12_000 - place * 33,
      message: place === 3 ? '数据库没有响应' : `${columns.length} 列`,
    }));
  });

  const preview = async (request: SampleRequest): Promise<object> => {
    const body = request.body as unknown as PreviewRequest;
    const rows = Math.min(MOST_PREVIEW_ROWS, Number(body.preview_rows) || 100);
    const data_update_time = records().hoursAgo(2);
    if (body.type === 'sheet') {
      const record = find(request, body.data_sheet);
      const select = store.sheet(record.id, request.account, body.runtime_params);
      const result = await store.run(request.organisationId, select, { rows });
      const total = await store.run(request.organisationId, { ...select, sql: `select count(*) from (${select.sql})` });
      const columns = result.columns.map((name) => record.columns.find((column) => column.name === name) ?? name);
      const total_count = total.data[0]?.[0];
      return { columns, data: result.data, count: result.data.length, total_count, data_update_time };
    }
    if (body.type === 'db') {
      const select = bindSql(body.sql.trim().replace(/;$/, ''), body.params, body.runtime_params);
      const result = await store.run(request.organisationId, select, { rows });
      return { ...withColumns(result), sql: select.sql, data_update_time };
    }
    if (body.type === 'excel') return withColumns(readWorksheet(body.file, body.sheet_name, body.header));
    if (body.type === 'merge') return reply(400, { detail: '演示服务器不运行 Python 脚本' });
    return reply(400, { detail: '演示服务器不能读取这种来源' });
  };
  server.post('/api/yqt/datasheet/preview/', preview);

  server.post('/api/yqt/datasheet/upload/', (request) => {
    const [file] = request.files;
    if (!file) return reply(400, { detail: '没有文件' });
    const sheet_names = sheetNames(file.content);
    const id = String(records().newId());
    files.set(id, file);
    return { file: id, filename: file.name, sheet_names };
  });
  server.post('/api/yqt/datasheet/preview_batch/', ({ body }) => {
    const { items = [] } = body as { items?: { file: Id; sheet_name: string; header: number }[] };
    return {
      results: items.map(({ file, sheet_name, header }) => {
        try {
          return { file, sheet_name, success: true, ...withColumns(readWorksheet(file, sheet_name, header)) };
        } catch (error) {
          return { file, sheet_name, success: false, error: (error as Error).message };
        }
      }),
    };
  });
  server.post('/api/yqt/datasheet/batch_excel/', (request) => {
    const { folder, sheets = [] } = request.body as { folder?: number; sheets?: Partial<SheetRecord>[] };
    const add = (sheet: Partial<SheetRecord>) => {
      const source = sheet.source_config as Extract<SheetSource, { type: 'excel' }>;
      const { data } = readWorksheet(source.file, source.sheet_name, source.header);
      return keep(request, { ...sheet, type: 2, folder }, data);
    };
    return { ids: sheets.map(add) };
  });

  function readWorksheet(file: Id, name: string, header: number): Worksheet {
    return worksheetOf(files.get(String(file))?.content, name, header);
  }

  server.post('/api/yqt/datasheet/export/', async (request) => {
    const sheets = await Promise.all(
      idsOf(request).map(async (id) => {
        const { name, type, columns } = find(request, id);
        const { data } = await store.run(request.organisationId, store.sheet(id, request.account));
        return { name, type, columns, rows: data };
      }),
    );
    const name = `${records().newId()}.data`;
    exports.set(name, sheets);
    return { download_url: `${server.url}/media/export/${name}` };
  });
  server.get('/media/export/:name', ({ params: { name = '' } }) => {
    const sheets = exports.get(name);
    if (!sheets) return notFound();
    const title = encodeURIComponent(`${sheets[0]?.name ?? '数据表'}.data`);
    return reply(200, JSON.stringify({ sheets }), {
      'content-type': 'application/octet-stream',
      'content-disposition': `attachment; filename*=UTF-8''${title}`,
    });
  });
  server.post('/api/yqt/datasheet/import/', (request) => {
    const folder = Number(request.body.folder);
    for (const { name, content } of request.files) {
      let sheets: ExportedSheet[];
      try {
        sheets = JSON.parse(content.toString()).sheets;
      } catch {
        return reply(400, { detail: `${name} 不是数据文件` });
      }
      for (const { rows, ...sheet } of sheets) keep(request, { ...sheet, folder }, rows);
    }
    return {};
  });

  server.get('/api/yqt/datasheet/templates/', () => ({ datadicts: TEMPLATES }));
  server.post('/api/yqt/datasheet/templates/', (request) => {
    const { info = [], folder } = request.body as { info?: { templates: string[] }[]; folder?: number };
    const params: SheetParam[] = [];
    const column: DatasheetColumn = { o_name: '部门', name: '部门', data_type: 3, valid: true };
    for (const name of info.flatMap(({ templates }) => templates)) {
      const source = { type: 'db', data_source: 1, sql: 'select 部门 from 部门', params } as const;
      keep(request, { name, folder, columns: [column], source_config: source });
    }
    return {};
  });
}

/** The columns of a result that nobody has described yet, with the types that their values suggest. */
function withColumns({ columns, data, isDate }: QueryResult & { isDate?: boolean[] }) {
  const typeOf = (place: number): FieldType => {
    if (isDate?.[place]) return 1;
    const values = data.slice(0, 100).flatMap((row) => row[place] ?? []);
    if (values.length && values.every((value) => typeof value === 'number')) return 2;
    return values.length && values.every((value) => /^\d{4}-\d\d-\d\d/.test(String(value))) ? 1 : 3;
  };
  return {
    columns: columns.map((name, place) => {
      const data_type = typeOf(place);
      return { o_name: name, name, data_type, axis_type: data_type === 2 ? 2 : 1, produce_type: 1, valid: true };
    }),
    data,
  };
}
