/*
 * Builds tables from steps and previews them. Creating and changing go through `checked`, which
 * tests the name, the origins and the compiled steps before anything is stored. The visual preview
 * compiles the steps up to a chosen one and runs them in the store. The two processing routes
 * fetch raw rows of a sheet through `source`; the preview among them then applies its steps in
 * memory with `runProcessing`.
 */
import type { DataAssetTable, DatasheetColumn, VisualNode } from '../../renderer/contracts/data';
import { SHEET } from '../../renderer/contracts/data';
import type { Id } from '../../renderer/contracts/widget';
import { mergeColumns } from '../../renderer/kernel/sheetFields';
import { RefusedRequest, reply, type SampleRequest } from '../http';
import type { SampleServer } from '../server';
import { runProcessing } from '../sources/processing';

type VisualTable = Pick<DataAssetTable, 'name' | 'processing_source' | 'visual_config'>;

const MOST_ROWS = 1000;

/** Tables that are built step by step, and the processing of any sheet. */
export function visualTableRoutes(server: SampleServer): void {
  const { store } = server;
  const sheets = () => server.areas.datasheets;
  const path = '/api/yqt/datasheet/';

  /** The sheets from which a table comes, at any distance. A table can't be one of its own. */
  function checkOrigin(request: SampleRequest, id: Id | undefined, table: Partial<DataAssetTable>): void {
    // Each sheet is followed once, so shared origins cost no second walk and a loop among other
    // sheets comes to an end.
    const seen = new Set<string>();
    const follow = ({
      processing_source: source,
      visual_config: steps,
      source_config: config,
    }: Partial<DataAssetTable>) => {
      // A table can come from others in three ways: its processing source, the sheets it merges,
      // and the sheets that its steps name.
      const merged = config?.type === 'merge' ? config.source_sheets : [];
      const joined = (steps?.nodes ?? []).flatMap((node) => node.config.sheet ?? []);
      for (const origin of [source, ...merged, ...joined].flatMap((found) => found ?? [])) {
        const key = String(origin);
        // Compared as text, since ids may be numbers or strings. If table 5 is to come from 7 and
        // 7 is made from 5, the walk reaches 5 and refuses. A new table has no id yet and matches
        // none.
        if (key === String(id)) throw new RefusedRequest(400, '数据表不能以自己或由它加工而成的表为来源');
        if (seen.has(key)) continue;
        seen.add(key);
        follow(sheets().find(request, key));
      }
    };
    follow(table);
  }

  // Gives back only the fields that may be stored, with the name trimmed, and the columns that the
  // steps yield. The origins are checked before compiling.
  function checked(request: SampleRequest, id?: Id) {
    const { name = '', processing_source, visual_config } = request.body as Partial<VisualTable>;
    if (!name.trim()) throw new RefusedRequest(400, '请输入数据表名称');
    const table = { name: name.trim(), processing_source, visual_config };
    checkOrigin(request, id, table);
    const compiled = sheets().sources.compile(table, request.account);
    // Diagnostics are lists by key; the first entry of any of them refuses the whole table.
    const [problem] = Object.values(compiled.diagnostics).flat();
    if (problem) throw new RefusedRequest(400, problem.message);
    return { table, fields: compiled.fields };
  }

  /** The fields of the table as it is stored; none when the sheet from which it is made is gone. */
  function givenBy(request: SampleRequest, table: VisualTable): DatasheetColumn[] {
    try {
      return sheets().sources.compile(table, request.account).fields;
    } catch (error) {
      // Only a refusal counts as a missing sheet. Other errors go on, so that a failure isn't
      // taken for a table without fields.
      if (error instanceof RefusedRequest) return [];
      throw error;
    }
  }

  server.post(`${path}visual/`, async (request) => {
    const { table, fields } = checked(request);
    const { folder } = request.body as { folder?: number };
    server.areas.permissions.checkSheets(request, folder, 'f_datasheet_add');
    const record = { ...table, folder, type: SHEET.visual, columns: mergeColumns([], fields) };
    return { id: await sheets().keep(request, record, sheets().sources.steps(record)) };
  });
  server.route('PATCH', `${path}visual/:id/`, async (request) => {
    const record = sheets().find(request, request.params.id);
    server.areas.permissions.checkSheets(request, record.folder, 'f_datasheet_edit');
    const { table, fields } = checked(request, record.id);
    // `givenBy` compiles the stored definition and so has to run before the change. `mergeColumns`
    // gets the kept columns, the new fields and the former ones.
    const change = { ...table, columns: mergeColumns(record.columns, fields, givenBy(request, record)) };
    await sheets().change(request, record, change, sheets().sources.steps(table));
    return record;
  });

  server.post(`${path}visual/preview/`, async (request) => {
    const {
      processing_source,
      nodes = [],
      until,
      preview_rows,
    } = request.body as {
      processing_source?: Id;
      nodes?: VisualNode[];
      until?: string | null;
      preview_rows?: number;
    };
    sheets().find(request, processing_source);
    // The chosen step is included: the second of four gives 1 + 1 = 2 steps. If `until` is absent
    // or unknown, -1 + 1 = 0 leaves the bare source.
    const end = nodes.findIndex(({ id }) => id === until) + 1;
    const table = { processing_source, visual_config: { nodes: nodes.slice(0, end), groups: [] } };
    const { select, fields, schemas, diagnostics } = sheets().sources.compile(table, request.account);
    // Missing, zero or unreadable numbers become 100, and 5000 is cut to 1000.
    const rows = Math.min(MOST_ROWS, Number(preview_rows) || 100);
    try {
      const { data } = await store.run(request.organisationId, select, { rows });
      return { columns: fields, data, schemas, diagnostics };
    } catch (error) {
      const last = Object.keys(schemas).at(-1);
      // Without any step there is nothing to pin the message on, so the error goes on as it is.
      if (!(error instanceof RefusedRequest) || !last) throw error;
      // The database says no only when it runs: the last step stands for them all.
      const { [last]: _failed, ...others } = schemas;
      // This answer has no columns or rows, but the schemas of the earlier steps remain usable.
      return { schemas: others, diagnostics: { [last]: [{ level: 'error', code: 'sql', message: error.message }] } };
    }
  });

  const source = async (request: SampleRequest, rows: number) => {
    const { id } = sheets().find(request, request.params.id);
    const { select, fields } = sheets().sources.keyed(id, request.account, { isRaw: true });
    // Wraps the same select, keeping its other properties, so the total doesn't depend on how many
    // rows are fetched.
    const count = { ...select, sql: `select count(*) from (${select.sql})` };
    const [{ data }, total] = await Promise.all([
      store.run(request.organisationId, select, { rows }),
      store.run(request.organisationId, count),
    ]);
    return { columns: fields, data, total_count: Number(total.data[0]?.[0]) };
  };
  server.get(`${path}:id/processing_source/`, (request) =>
    source(request, Math.min(MOST_ROWS, Number(request.query.rows) || MOST_ROWS)),
  );
  server.post(`${path}:id/processing_preview/`, async (request) => {
    const { row, source_row_limit, processing_config } = request.body as {
      row?: number;
      source_row_limit?: number;
      processing_config?: DataAssetTable['processing_config'];
    };
    const limit = Number(source_row_limit) || MOST_ROWS;
    const { columns, data, total_count } = await source(request, limit);
    if (!processing_config?.nodes?.length) return reply(400, { detail: '加工定义为空' });
    // The last argument tells whether the source was cut: with a limit of 1000, a sheet of 1500
    // rows gives true and one of exactly 1000 false.
    const result = runProcessing(data, columns, processing_config.nodes, limit < total_count);
    // `row` shortens only the result; the steps have worked on all rows that were fetched.
    return { columns: result.fields, data: result.rows.slice(0, Number(row) || 100) };
  });
}
