/*
 * Turns the description of a source into rows, either cut for a preview or as the content of a
 * saved sheet. Database and form sources stay queries that run later, while workbooks, web
 * services and scripts are read at once and their rows held. Selects travel as SQL text with a
 * separate list of values, and methods here wrap one select in another without adding values.
 * Uploaded files sit in a map by id, so a file has to be kept before a workbook source can use its
 * content. Visual tables are compiled from the keyed selects of the sheets they read.
 */
import type {
  DataAssetTable,
  DatasheetColumn,
  ParamValues,
  PreviewAnswer,
  SheetParam,
  SheetSource,
} from '../../renderer/contracts/data';
import type { Id } from '../../renderer/contracts/widget';
import { deriveBindableFields, takesValue } from '../../renderer/kernel/formParameters';
import type { Account } from '../data/company';
import { RefusedRequest, type SampleRequest, type UploadedFile } from '../http';
import { frameOf, runScript } from '../scripts/run';
import type { SampleServer } from '../server';
import { bindSql, type Cell, type Derivation, type QueryResult, quoted, type Select } from '../store';
import { type CompiledSteps, compileSteps, numbered, StepError, type StepTable } from '../store/steps';
import { sheetNames, worksheetOf } from '../workbooks';
import { withColumns } from './columns';
import { joinRows } from './joinRows';
import { readWebService } from './webServices';

/** Where a saved sheet's rows come from: kept as they were read, or asked for anew with each question. */
export type SheetContent = { rows(): Cell[][] } | { query: string; queryParams: SheetParam[] } | Derivation;

type FormSource = Extract<SheetSource, { type: 'form' }>;
type WorkbookSource = Extract<SheetSource, { type: 'excel' }>;
/**
 * Reading a source needs no more of a request than who asks, so callers can pass just these two
 * fields.
 */
type Reading = Pick<SampleRequest, 'organisationId' | 'account'>;

/** How the rows of each kind of source are read, for a preview and for a saved sheet. */
export class SheetSources {
  readonly #server: SampleServer;
  /**
   * Ids become text on writing and on lookup, so 7 and "7" find one file; a second file under the
   * same id replaces the first.
   */
  readonly #files = new Map<string, UploadedFile>();

  constructor(server: SampleServer) {
    this.#server = server;
  }

  keepFile(id: Id, file: UploadedFile): void {
    this.#files.set(String(id), file);
  }

  /**
   * An unknown file has an empty list of worksheets.
   */
  worksheets(file: Id): string[] {
    const content = this.#files.get(String(file))?.content;
    return content ? sheetNames(content) : [];
  }

  worksheet(file: Id, name: string, header: number) {
    return worksheetOf(this.#files.get(String(file))?.content, name, header);
  }

  /**
   * Throws rather than returning a flag. Both callers run it before they use the SQL, so a refused
   * account gets neither rows nor a saved query.
   */
  #checkConnection(request: Reading, id: unknown): void {
    if (!this.#server.areas.permissions.mayUse(request, 'data_source', id)) {
      throw new RefusedRequest(403, '没有使用该数据库连接的权限');
    }
  }

  /**
   * The store applies the row limit to queries. Other sources are read whole and cut afterwards,
   * so a script still works on the full data.
   */
  async preview(
    request: Reading,
    source: SheetSource,
    { rows, params = [] }: { rows: number; params?: ParamValues },
  ): Promise<PreviewAnswer> {
    const { store } = this.#server;
    if (source.type === 'db') {
      this.#checkConnection(request, source.data_source);
      // A select may come to stand in the brackets of another, where a closing semicolon would
      // break it: "select 1; " becomes "select 1".
      const select = bindSql(source.sql.trim().replace(/;$/, ''), source.params, params);
      return { ...withColumns(await store.run(request.organisationId, select, { rows })), sql: select.sql };
    }
    if (source.type === 'form') {
      const select = this.#formRows(source, request.account, params);
      const result = withColumns(await store.run(request.organisationId, select, { rows }));
      // Types guessed from a few rows give way to those that the form's own sheet declares.
      return { ...result, columns: this.#typed(result.columns, this.#formSheet(source.form), request.account) };
    }
    const result = await this.#read(request, source);
    // The first spread keeps extras such as http_meta, the second puts described columns and cut
    // rows over the plain ones. The types are thus guessed from the shown rows alone.
    return { ...result, ...withColumns({ ...result, data: result.data.slice(0, rows) }) };
  }

  async content(request: Reading, source: SheetSource | undefined): Promise<SheetContent> {
    if (source?.type === 'db') {
      this.#checkConnection(request, source.data_source);
      // The SQL is kept unbound with its parameters, since their values come only with a question.
      return { query: source.sql, queryParams: source.params };
    }
    if (source?.type === 'form') return this.formContent(source);
    if (!source) throw new RefusedRequest(400, '数据表没有来源');
    const { data } = await this.#read(request, source);
    // The source has been read by now, so later questions get this same array without another
    // call.
    return { rows: () => data };
  }

  /** The rows of a sheet for which another workbook comes. */
  async renewed(request: Reading, record: DataAssetTable, source: WorkbookSource): Promise<SheetContent> {
    const { store } = this.#server;
    const { id, columns } = record;
    const raw = { isRaw: true };
    const stored = store.columns(id, request.account, raw).filter(({ formula }) => !formula);
    const { data } = await store.run(request.organisationId, store.sheet(id, request.account, [], raw));
    const added = await this.#read(request, source);
    // These names fix the order of the cells in the joined rows. A workbook column that the record
    // doesn't have is dropped, and formula columns take no part.
    const names = columns.filter(({ formula }) => !formula).map(({ o_name }) => o_name);
    const rows = joinRows(names, { columns: stored.map(({ o_name }) => o_name), data }, added, record);
    return { rows: () => rows };
  }

  /**
   * Nothing is selected yet: derive builds the select when someone reads, with that reader's
   * account and parameters.
   */
  formContent = (source: FormSource): SheetContent => ({
    derive: (reader, params) => this.#formRows(source, reader, params),
  });

  /** A sheet's rows under the keys of its columns, as steps and scripts read them. */
  keyed(
    id: Id,
    reader: Account,
    { isRaw = false, isMarked = false } = {},
  ): { select: Select; fields: DatasheetColumn[] } {
    const { store } = this.#server;
    // Only an explicit false makes a column invalid; an undefined flag lets it through.
    const fields = store.columns(id, reader, { isRaw }).filter(({ formula, valid }) => !formula && valid !== false);
    const columns = fields.map(({ name, o_name }) => `${quoted(name)} as ${quoted(o_name)}`).join(', ');
    // The outer select only renames columns and has no placeholders, so the inner values still fit
    // in number and order.
    const { sql, values } = store.sheet(id, reader, [], { isRaw, isMarked });
    return { select: { sql: `select ${columns} from (${sql})`, values }, fields };
  }

  stepTable(id: Id, reader: Account): StepTable {
    const { select, fields } = this.keyed(id, reader, { isMarked: true });
    const masks = this.#server.store.masks(id, reader);
    // Masks are looked up by o_name; a field without one gets undefined.
    return { select: numbered(select), fields: fields.map((field) => ({ ...field, mask: masks.get(field.o_name) })) };
  }

  /** The query of a visual table, for whoever reads it. */
  compile(
    { processing_source = '', visual_config }: Pick<DataAssetTable, 'processing_source' | 'visual_config'>,
    reader: Account,
    { isMarked = false } = {},
  ): CompiledSteps {
    // The first sheet is read directly, so its refusal leaves this method unchanged, while that of
    // a sheet read by a later step becomes a StepError in #joined.
    return compileSteps(this.stepTable(processing_source, reader), visual_config?.nodes ?? [], {
      isMarked,
      now: this.#server.now,
      sheet: (id) => this.#joined(id as Id, reader),
    });
  }

  /** A sheet that is gone is a problem of the step that reads it: the steps before it still work. */
  #joined(id: Id, reader: Account): StepTable {
    try {
      return this.stepTable(id, reader);
    } catch (error) {
      // Only refusals are converted; any other error keeps its type and isn't passed off as a
      // problem of a step.
      throw error instanceof RefusedRequest ? new StepError(error.message) : error;
    }
  }

  steps = (table: Parameters<SheetSources['compile']>[0]): SheetContent => ({
    derive: (reader, _params, options) => {
      const { select, diagnostics } = this.compile(table, reader, options);
      // Compiling can return a select and diagnostics side by side, so the first problem of any
      // step has to stop the reading here.
      const [problem] = Object.values(diagnostics).flat();
      if (problem) throw new RefusedRequest(400, `加工步骤不能执行：${problem.message}`);
      return select;
    },
    masks: (reader) => this.compile(table, reader).masks,
  });

  async #read(
    { organisationId, account }: Reading,
    source: Exclude<SheetSource, { type: 'db' | 'form' }>,
  ): Promise<QueryResult & { isDate?: boolean[]; http_meta?: PreviewAnswer['http_meta'] }> {
    if (source.type === 'excel') {
      const sheet = this.worksheet(source.file, source.sheet_name, source.header);
      // A script of nothing but spaces counts as none, and the worksheet is returned as it was
      // read.
      return source.parse_script?.trim() ? runScript(source.parse_script, { table: frameOf(sheet) }) : sheet;
    }
    if (source.type === 'http_api') {
      const connections = this.#server.areas.externalConnections.connections;
      // Ids are compared as text, and the organisation must match too: a connection of another
      // organisation is answered like one that doesn't exist.
      const connection = connections.find(
        ({ id, organisation }) => String(id) === String(source.connection_id) && organisation === organisationId,
      );
      if (!connection) throw new RefusedRequest(400, '连接不存在');
      return readWebService(String(connection.config.base_url), source.request_config as never, this.#server.now);
    }
    // The sheets are read side by side as the asking account, but Promise.all keeps the order of
    // source_sheets for the script. One sheet that isn't found refuses the whole reading.
    const sheets = await Promise.all(
      source.source_sheets.map(async (id) => {
        const record = this.#server.areas.dataAssets.find(id, organisationId, account);
        if (!record) throw new RefusedRequest(404, '数据表不存在');
        const rows = await this.#server.store.run(organisationId, this.#server.store.sheet(id, account));
        return [record.name, frameOf(rows)] as const;
      }),
    );
    return runScript(source.parse_script, { tables: new Map(sheets) });
  }

  /** The live sheet that holds a form's records. */
  #formSheet = (form: Id): number => this.#server.areas.forms.find(form).form.sheet;

  /**
   * Columns are matched by o_name. One that the sheet doesn't know, or that is a plain string,
   * stays as it came.
   */
  #typed(columns: PreviewAnswer['columns'], sheet: Id, reader: Account): PreviewAnswer['columns'] {
    const known = this.#server.store.columns(sheet, reader);
    return columns?.map((column) => {
      const found = typeof column === 'object' && known.find(({ o_name }) => o_name === column.o_name);
      return found ? { ...column, data_type: found.data_type, axis_type: found.axis_type } : column;
    });
  }

  /**
   * Parameters become filters, the form picks the matching records for this reader, and their ids
   * narrow the keyed select of the form's sheet.
   */
  #formRows(source: FormSource, reader: Account, params: ParamValues): Select {
    const form = this.#server.areas.forms.find(source.form);
    const fields = deriveBindableFields(form.form.schema);
    const filters = source.params.flatMap(
      ({ name, column_id, operator = 'eq', value_type, default: usual, required }) => {
        // Empty text falls back to the default, but a given 0 becomes "0" and counts as a value.
        const given = String(params.find((param) => param.name === name)?.value ?? '') || usual;
        // An optional parameter without a value drops its filter, so it doesn't narrow the rows.
        // Operators that take no value skip this check.
        if (takesValue(operator) && !given) {
          if (required) throw new RefusedRequest(400, `缺少参数：${name}`);
          return [];
        }
        // For a list, "A,B" becomes the two values A and B.
        const value = value_type === 2 || operator === 'in' ? given.split(',') : given;
        const dataType = fields.find((field) => field.column_id === column_id)?.data_type;
        return [{ field: column_id, operator, value, dataType }];
      },
    );
    // The form's select expects a request with its filters as JSON text. Only these two fields are
    // filled, so it can rely on nothing else of a request.
    const request = { query: { filters: JSON.stringify(filters) }, account: reader } as unknown as SampleRequest;
    // The ids are written into the SQL text instead of being bound, hence the conversion to
    // numbers: records 3 and 8 give "in (3,8)".
    const ids = form.select(request).map(({ id }) => Number(id));
    const { select } = this.keyed(form.form.sheet, reader);
    return { sql: `select * from (${select.sql}) where ${quoted('编号')} in (${ids.join()})`, values: select.values };
  }
}
