/*
 * Answers the queries of live pages: it finds the stored document, takes the named component's
 * query from it, adds the reader's filters, turns field names into columns and has the rows
 * computed, then sorts them and cuts out a page. Both query routes and the returned method share
 * that path. Reading routes first compare the content hash that the reader shows, if any. Further
 * routes check a saved page before it is published, list the parameters of its tables and freeze
 * an agent's artifact into a report. Documents, reports and tables stay with the server; nothing
 * is kept here between requests.
 */
import type { ParamValues } from '../../renderer/contracts/data';
import { type DataBlock, FieldType, type Json } from '../../renderer/contracts/widget';
import type { AnalysisFieldEntry } from '../../renderer/contracts/workspace';
import { cellAggType } from '../../renderer/kernel/aggregation';
import { CompareType, StrFilterType } from '../../renderer/kernel/conditions';
import { periodIn } from '../../renderer/kernel/periods';
import { isRecord, recordOf, recordsIn } from '../../renderer/kernel/records';
import { compareValues } from '../../renderer/kernel/textOrder';
import { conflict, contentHash } from '../contentHash';
import { notFound, RefusedRequest, Reply, type SampleRequest } from '../http';
import type { SampleServer } from '../server';

interface Query {
  component_id?: string;
  filters?: unknown;
  page?: number;
  page_size?: number;
}

export interface LivePageRows {
  /** The rows that a component with this query shows to a reader. */
  rows(reader: Pick<SampleRequest, 'account' | 'organisationId'>, query: Json): Promise<DataBlock>;
}

/**
 * Gives the refusal back instead of throwing it, so whoever calls answer has to tell a Reply from
 * rows.
 */
const refuse = (code: string, message: string, status = 400) => new Reply(status, { code, message });

/**
 * There is no entry for contains: on a number or a date it finds no type, and the query is
 * refused.
 */
const ON_NUMBERS_AND_DATES: Readonly<Record<string, number>> = {
  ...{ eq: CompareType.Equal, ne: CompareType.NoEqual, gt: CompareType.GreaterThan },
  ...{ gte: CompareType.GreaterEqual, lt: CompareType.LessThan, lte: CompareType.LessEqual },
};
/**
 * The same operator words as above lead to other codes here, so a condition needs the table that
 * fits its column's data type.
 */
const ON_TEXTS: Readonly<Record<string, number>> = {
  ...{ eq: StrFilterType.Match, ne: StrFilterType.NoMatch, contains: StrFilterType.Contain },
  ...{ gt: StrFilterType.GreaterThan, gte: StrFilterType.GreaterEqual },
  ...{ lt: StrFilterType.LessThan, lte: StrFilterType.LessEqual },
};

/**
 * Stored queries may name a field by its bare name or by a record with a format or an aggregate.
 * From here on both are records: 'x' becomes { field: 'x' }.
 */
const fieldOf = (field: unknown): Json => (isRecord(field) ? field : { field });

/**
 * The rows of live HTML pages. What a component asks for stands in the stored document: its reader only sets filters and
 * parameters.
 */
export function htmlBiRoutes(server: SampleServer): LivePageRows {
  const { store } = server;

  /** Rows are those of the page as it is now: whoever shows an older one has to read it again. */
  const upToDate = (answer: (request: SampleRequest) => unknown) => (request: SampleRequest) => {
    const { content_hash: shown } = recordOf(request.body.resource);
    // Looked up even if no hash was sent, so a document that does not exist is a 404 and never a
    // conflict.
    const current = contentHash(documentOf(request));
    return shown === undefined || shown === current ? answer(request) : conflict(current);
  };

  /** Visitors of an agent's chat read the pages that were built for them, as far as the agent's owner may. */
  const read = (path: string, answer: (request: SampleRequest) => unknown) => {
    const answerTo = upToDate(answer);
    server.post(
      path,
      (request) => {
        // An account of the request's own goes first; the chat is only looked at without one.
        if (request.account) return answerTo(request);
        const { agentService, accounts } = server.areas;
        const access = agentService.embedAccess(request);
        // The page must be among the artifacts of this very conversation. Without access, a
        // conversation or a match, no account is found and the answer is 401.
        const own = access
          ?.conversation()
          ?.artifacts.some((one) => one.artifact_id === recordOf(request.body.resource).id);
        const account = own && accounts.everybody.find(({ id }) => id === access!.owner);
        if (!account) throw new RefusedRequest(401, '身份认证信息未提供。');
        // A copy of the request carries the owner's account, so columns and rows are worked out
        // with the owner's rights from here on.
        return answerTo({ ...request, account, organisationId: 1 });
      },
      { open: true },
    );
  };

  // Artifacts are looked up by account, and a resource of any other type counts as a report of the
  // organisation. A document without a record of components is treated as not found.
  const documentOf = ({ body, organisationId, account }: SampleRequest): Json => {
    const { type, id } = recordOf(body.resource);
    const found =
      type === 'artifact'
        ? server.areas.agentService.artifactOf(String(id), account)?.document
        : server.areas.reports.find(id, organisationId)?.setting;
    if (!isRecord(found) || !isRecord(found.components)) throw new RefusedRequest(404, '报表不存在');
    return found;
  };

  const answer = async (request: SampleRequest, document: Json, query: Query): Promise<DataBlock | Reply> => {
    const component = recordOf(recordOf(document.components)[query.component_id ?? '']);
    const { source, dimensions, measures, filters, sort, limit } = recordOf(component.query);
    const sheet = String(source ?? '');
    const columns = store.columns(sheet, request.account);
    // Takes a field by its shown name or its o_name and always gives the o_name. An unknown field
    // throws, which ends the whole query rather than leaving out a column.
    const entryOf = (field: Json, aggregate: number | null = null): AnalysisFieldEntry => {
      const column = columns.find(({ name, o_name }) => field.field === name || field.field === o_name);
      if (!column) throw new RefusedRequest(400, `数据表没有字段“${field.field}”`);
      return { column_id: column.o_name, aggregate };
    };
    // The reader's filters are added to the stored ones and cannot replace them.
    const given = [...recordsIn(filters), ...recordsIn(query.filters)];
    const conditions = given.map(({ field, operator = 'eq', value }) => {
      const { column_id: column } = entryOf({ field });
      const data_type: FieldType = columns.find(({ o_name }) => o_name === column)?.data_type ?? FieldType.text;
      const type = (data_type === FieldType.text ? ON_TEXTS : ON_NUMBERS_AND_DATES)[String(operator)];
      return { column, value, type, data_type };
    });
    // One condition without a type refuses the query, since leaving it out would show more rows
    // than were asked for.
    if (conditions.some(({ type }) => type === undefined)) return refuse('runtime_filter_forbidden', '筛选配置已失效');
    const values = listOf(measures).map(fieldOf);
    const { kind: bound, name: boundTo } = recordOf(recordOf(component.query).filter_binding);
    const named = listOf(dimensions).map(fieldOf);
    // A filter may name its field alone.
    const keys = named.length + values.length === 0 && bound === 'field' ? [fieldOf(boundTo)] : named;
    // A measure without an aggregate is summed. A name that cannot be resolved gives null, the
    // same as for a dimension.
    const codeOf = ({ aggregate = 'sum' }: Json) => {
      const name = cellAggType.resolveAggName(aggregate);
      return name ? cellAggType.NameToNum[name] : null;
    };
    const params = recordOf(request.body.source_params)[sheet] as ParamValues | undefined;
    // Made from the same keys in the same order as d_fields, so that each period stands at the
    // place of its dimension.
    const periods = keys.map(({ format }) => periodIn(String(recordOf(format).dateFormat ?? '')));
    const rows = await server.areas.analysisData.analyse(
      sheet,
      {
        d_fields: keys.map((field) => entryOf(field)),
        m_fields: values.map((field) => entryOf(field, codeOf(field))),
        f_fields:
          conditions.length > 0 ? [{ ...NO_FIELD, complex_filters: JSON.stringify({ params: conditions }) }] : [],
        params,
      },
      request,
      periods,
    );
    if (!rows) return refuse('invalid_resources', '数据资源不存在');
    // These are the names as the query wrote them, dimensions before measures. Sorting and masking
    // find a column by its place in this list, so it has to keep the order of d_fields and
    // m_fields.
    const names = [...keys, ...values].map(({ field }) => String(field));
    // A list of values is grouped too.
    const all = values.length > 0 ? rows.data : distinct(rows.data);
    // Sorting keeps the order of equal rows, so the last key is sorted first and the first key
    // decides in the end. With keys A and B, rows are sorted by B, then by A, and rows with the
    // same A stay in order of B. A key that is not among the names is passed over.
    for (const { field, order } of recordsIn(sort).reverse()) {
      const place = names.indexOf(String(field));
      const way = order === 'desc' ? -1 : 1;
      if (place >= 0) all.sort((one, other) => way * compareValues(one[place], other[place]));
    }
    // Missing, zero or unreadable sizes count as 1000, and the smaller one wins. A page_size of 50
    // with a limit of 20 gives 20 rows a page, so page 3 starts at index 40.
    const size = Math.min(Number(query.page_size) || 1000, Number(limit) || 1000);
    const start = ((Number(query.page) || 1) - 1) * size;
    const masks = Object.entries(rows.masked_columns ?? {});
    return {
      columns: names,
      data: all.slice(start, start + size),
      masked_columns: Object.fromEntries(masks.map(([column, mask]) => [names[rows.columns.indexOf(column)]!, mask])),
    };
  };

  read('/api/yqt/html-bi-runtime/query/', (request) => answer(request, documentOf(request), request.body));
  read('/api/yqt/html-bi-runtime/query-batch/', async (request) => {
    // Read once, so that all queries of the batch are answered from the same document. Results are
    // keyed by component, so of two queries for one component the last that succeeds stays.
    const document = documentOf(request);
    const results: Record<string, DataBlock> = {};
    for (const query of recordsIn(request.body.queries) as Query[]) {
      // One that fails is left out: who asks for it alone hears why.
      const rows = await answer(request, document, query).catch(() => undefined);
      if (rows && !(rows instanceof Reply)) results[query.component_id ?? ''] = rows;
    }
    return { results };
  });
  const savedPage = ({ params, organisationId }: SampleRequest): Json => {
    const setting = server.areas.reports.find(params.id, organisationId)?.setting;
    if (!isRecord(setting) || !isRecord(setting.components)) throw new RefusedRequest(404, '报表不存在');
    return setting;
  };
  // An unknown table blocks publishing, while a component that is not on the page only warns. With
  // one unplaced component and no other issue, the status is 'warning' and ready is false.
  server.get('/api/yqt/report/:id/html_bi_preflight/', (request) => {
    const { page: shown, components } = savedPage(request);
    const markup = String(recordOf(shown).body_html ?? '');
    const issues = Object.entries(recordOf(components)).flatMap(([id, component]) => {
      const source = String(recordOf(recordOf(component).query).source ?? '');
      const isKnown = store.tables(request.organisationId).some((table) => String(table.id) === source);
      // Looks for the attribute as literal text with double quotes; written in another way, the
      // component counts as unplaced.
      const isPlaced = markup.includes(`data-component-id="${id}"`);
      return [
        ...(isKnown ? [] : [{ code: 'invalid_resources', message: `控件“${id}”的数据表不存在` }]),
        ...(isPlaced ? [] : [{ code: 'unplaced', message: `控件“${id}”不在页面上` }]),
      ];
    });
    const isBlocked = issues.some(({ code }) => code === 'invalid_resources');
    return {
      publish_status: isBlocked ? 'blocked' : issues.length > 0 ? 'warning' : 'ready',
      ready: issues.length === 0,
      issues,
    };
  });
  server.post('/api/yqt/report/:id/html_bi_snapshot/', (request) => {
    // Called only for its 404 when there is no such page.
    savedPage(request);
    return { type: request.body.type };
  });

  server.post('/api/agents/artifacts/:id/freeze/', (request) => {
    const { params, body, account, organisationId } = request;
    const artifact = server.areas.agentService.artifactOf(String(params.id), account);
    if (!artifact?.document) return notFound();
    const hash = String(artifact.content_hash);
    // The caller must name the content it has seen; if the artifact has changed since, nothing is
    // saved and the current hash goes back.
    if (body.expected_content_hash !== hash) return conflict(hash);
    const routesOf = (id: unknown) => ({ preview: `/html-bi-preview?id=${id}`, edit: `/html-bi-designer?id=${id}` });
    const { reports } = server.areas;
    const saved = reports.find(artifact.report_id, organisationId);
    // Asking again for content that is already saved leads to the same report, before a name or a
    // folder is looked at.
    if (saved && artifact.saved_hash === hash) return { idempotent: true, routes: routesOf(saved.id) };
    const name = String(body.name ?? '').trim();
    if (!name) throw new RefusedRequest(400, '名称不能为空');
    // The report gets its own copy, so later changes to the artifact's document do not reach it.
    const setting = structuredClone(artifact.document);
    const folder = reports.folder(body.folder_id, organisationId);
    // Replacing needs a report from an earlier freeze and no folder. Otherwise, even if 'replace'
    // was asked for, a new report is made, and that needs a folder.
    if (body.save_action === 'replace' && saved) Object.assign(saved, { name, setting });
    else if (folder) artifact.report_id = reports.addReport({ name, type: 30, setting }, folder).id;
    else throw new RefusedRequest(404, '文件夹不存在');
    // Set only once the report is saved, so a refused attempt can be repeated and does not pass
    // for done.
    artifact.saved_hash = hash;
    return { idempotent: false, routes: routesOf(artifact.report_id) };
  });

  read('/api/yqt/html-bi-runtime/parameters/', (request) => {
    const components = Object.values(recordOf(documentOf(request).components));
    // Several components may share a table, whose parameters are then listed once. An unknown
    // table gets an empty list.
    const sources = new Set(components.map((component) => String(recordOf(recordOf(component).query).source ?? '')));
    const definitions = Array.from(sources, (source) => {
      const table = store.tables(request.organisationId).find(({ id }) => String(id) === source);
      const params = table && 'params' in table ? (table.params ?? []) : [];
      return [source, { parameters: params.map(({ name, default: usual }) => ({ name, default: usual ?? null })) }];
    });
    return Object.fromEntries(definitions);
  });

  return {
    async rows(reader, query) {
      // The query is wrapped as the only component of a made-up document, so it takes the same
      // path as a stored one. The empty body means no source parameters.
      const found = await answer({ ...reader, body: {} } as SampleRequest, { components: { asked: { query } } }, ASKED);
      if (found instanceof Reply) throw new RefusedRequest(found.status, String(recordOf(found.body).message));
      return found;
    },
  };
}

/**
 * With so large a page size, the query's own limit decides how many rows come back, or 1000 if it
 * has none.
 */
const ASKED = { component_id: 'asked', page_size: Number.MAX_SAFE_INTEGER };

const NO_FIELD = { column_id: '', aggregate: null };

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/**
 * Arrays are compared by identity, so their JSON text serves as the key. Each row keeps the place
 * where it first appeared: a, b, a gives a, b.
 */
const distinct = (rows: readonly unknown[][]): unknown[][] => [
  ...new Map(rows.map((row) => [JSON.stringify(row), row])).values(),
];
