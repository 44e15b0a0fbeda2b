/*
 * Reads the records of a web service page by page and lays them out as a table, with the answers
 * made up locally from a generated list of waybills. A configured path leads to the list in each
 * answer, and a request without paging is made once.
 */
import type { Json } from '../../renderer/contracts/widget';
import { isRecord } from '../../renderer/kernel/records';
import { RefusedRequest } from '../http';
import { repeatable } from '../random';
import type { Cell, QueryResult } from '../store';
import { dayText } from '../store/tables';

const WAYBILLS = 160;
const MOST_PAGE_SIZE = 100;
const CARRIERS = ['顺丰速运', '京东物流', '德邦快递', '中通快递'];
const CITIES = ['上海', '杭州', '广州', '深圳', '北京', '成都', '武汉'];

function waybills(now: Date): Json[] {
  // The list is built anew for every page, so pages fit together only because the same start gives
  // the same draws. A draw of 0.5 makes a weight of 150 / 10 + 1 = 16.
  const next = repeatable(123);
  const pick = (list: string[]) => list[Math.floor(next() * list.length)]!;
  return Array.from({ length: WAYBILLS }, (_, place) => ({
    waybill_no: `YD${260_000 + place}`,
    carrier: pick(CARRIERS),
    city: pick(CITIES),
    sent_at: dayText(now, -Math.floor(place / 4)),
    weight: Math.round(next() * 300) / 10 + 1,
    status: place < 20 ? '运输中' : '已签收',
  }));
}

/** The web services of the company's partners, which the demo plays itself: it calls nobody. */
function answer(base: string, path: string, query: Map<string, string>, now: Date): unknown {
  if (!base.includes('api.logistics.example') || path.replace(/^\//, '') !== 'waybills') {
    throw new RefusedRequest(400, `演示服务器只有物流跟踪接口的 /waybills，没有 ${base}/${path.replace(/^\//, '')}`);
  }
  // An absent, zero or unreadable size becomes 100, and 500 is cut to 100.
  const size = Math.min(MOST_PAGE_SIZE, Number(query.get('page_size')) || MOST_PAGE_SIZE);
  const page = Math.max(1, Number(query.get('page')) || 1);
  const carrier = query.get('carrier');
  const all = waybills(now).filter((entry) => !carrier || entry.carrier === carrier);
  // The total counts what the carrier filter leaves, before paging. Without a filter, page 2 of
  // size 100 holds the last 60 of 160.
  return { code: 0, message: 'ok', data: { total: all.length, items: all.slice((page - 1) * size, page * size) } };
}

interface RequestConfig {
  request: { method: string; path: string; query?: { name: string; value: string }[] };
  response?: { format?: string; records_path?: string };
  pagination?: Partial<
    Record<'page_start' | 'page_size' | 'max_pages' | 'max_rows', number> &
      Record<'mode' | 'page_param' | 'page_size_param', string>
  >;
}

/**
 * "data.items" goes down two levels, and an empty path gives the body itself. A step into
 * something that isn't a record gives undefined, which the caller refuses as no list.
 */
const recordsAt = (body: unknown, path: string): unknown =>
  path
    .split('.')
    .filter(Boolean)
    .reduce<unknown>((found, key) => (isRecord(found) ? found[key] : undefined), body);

/** The records of all pages, as a table. */
export function readWebService(base: string, config: RequestConfig, now: Date): QueryResult & { http_meta: Json } {
  const { request, response = {}, pagination = {} } = config;
  if (response.format === 'xml') throw new RefusedRequest(400, '接口返回的不是 XML');
  const isPaged = pagination.mode === 'page';
  const { page_start: first = 1, page_size: size = 100, max_pages = 100, max_rows = 10_000 } = pagination;
  const records: Json[] = [];
  let pages = 0;
  do {
    // Built afresh for each page; the paging values are set last and so win over configured ones
    // of the same name.
    const query = new Map((request.query ?? []).map(({ name, value }) => [name, value]));
    if (isPaged) {
      query.set(pagination.page_param || 'page', String(first + pages));
      query.set(pagination.page_size_param || 'page_size', String(size));
    }
    const found = recordsAt(answer(base, request.path, query, now), response.records_path ?? '');
    if (!Array.isArray(found)) throw new RefusedRequest(400, `响应中的“${response.records_path || '/'}”不是列表`);
    records.push(...found.filter(isRecord));
    pages++;
    // A short page is the last one. The length is taken before entries that aren't records are
    // dropped, so these can't end the reading early.
    if (!isPaged || found.length < size) break;
  } while (pages < max_pages && records.length < max_rows);
  // The last page may overshoot max_rows, so the surplus is cut; without paging no limit applies.
  const rows = records.slice(0, isPaged ? max_rows : undefined);
  // Records may differ in their keys: columns stand in the order of first appearance, and a record
  // without one gets null there.
  const columns = [...new Set(rows.flatMap(Object.keys))];
  const cellOf = (cell: unknown): Cell => {
    // Nested values are kept as JSON text, and a boolean further down becomes "true" or "false".
    if (typeof cell === 'object' && cell !== null) return JSON.stringify(cell);
    return typeof cell === 'number' || typeof cell === 'string'
      ? cell
      : cell === undefined || cell === null
        ? null
        : String(cell);
  };
  return {
    columns,
    data: rows.map((row) => columns.map((name) => cellOf(row[name]))),
    http_meta: { status: 200, pages, records: rows.length },
  };
}
