/*
 * Keeps watermarks and what they are bound to, both in memory. Binding, adding and changing pass
 * `check` first, which refuses accounts without the right to edit. `over` then answers from the
 * bindings which watermark applies to a thing and its reader.
 */
import type { Id } from '../../renderer/contracts/widget';
import type { Account } from '../data/company';
import { notFound, RefusedRequest, reply, type SampleRequest } from '../http';
import type { SampleServer } from '../server';

export interface StoredWatermark extends Record<string, unknown> {
  id: number;
}

const text = {
  name: '内部资料',
  enabled: true,
  watermark_type: 0,
  // biome-ignore lint/suspicious/noTemplateCurlyInString: the places for name and number of the reader
  content: '${realName} ${phone}',
  font_family: 'Arial',
  font_size: 14,
  font_bold: false,
  font_italic: false,
  font_underline: false,
  font_color: '#1f2937',
  angle: 30,
  opacity: 0.12,
  cell_row: 160,
  cell_col: 260,
  image: '',
  image_size: 100,
  scope: { portal_ids: [], sheet_ids: [], user_ids: [] },
};

const picture = {
  ...text,
  name: '公司标志',
  watermark_type: 1,
  content: '',
  angle: 0,
  opacity: 0.08,
  image: '/static/logo.svg',
  image_size: 60,
};

/** A folder of the portal. */
const BUSINESS = 31;

const DEFAULT_NAME = '默认水印配置';
const BINDINGS = ['portal', 'datasheets', 'users'] as const;

type Binding = (typeof BINDINGS)[number];

interface WatermarksControl {
  watermarks: StoredWatermark[];
  /** The watermark that lies over something, or that its reader has everywhere. */
  over(kind: Binding, id: Id, reader: Account): number | null;
}

/** The watermarks that administrators lay over reports and data. */
export function watermarkRoutes(server: SampleServer): WatermarksControl {
  const isDemo = server.seed === 'demo';
  // For each kind, from the id of a target to the id of its watermark. A target has one at most,
  // so binding it again replaces the former.
  const bound: Record<Binding, Map<number, number>> = {
    portal: new Map(isDemo ? [[BUSINESS, 1]] : []),
    datasheets: new Map(),
    users: new Map(),
  };
  const watermarks: StoredWatermark[] = isDemo
    ? [
        { id: 1, ...text, scope: { ...text.scope, portal_ids: [BUSINESS] } },
        { id: 2, ...picture },
      ]
    : [];
  // Ids in a path are text, so the stored number is turned into text to compare.
  const find = (id: unknown) => watermarks.find((one) => String(one.id) === id);
  const check = ({ account, organisationId }: SampleRequest) => {
    const { operationCodes } = server.areas.permissions.summary(account, organisationId);
    if (!operationCodes.includes('f_watermark_edit')) throw new RefusedRequest(403, '没有修改水印的权限');
  };
  server.get('/api/yqt/watermark/', () => watermarks);
  // An organisation without a watermark of the default name gets null with status 200, not a 404.
  server.get('/api/yqt/watermark/default/', ({ organisationId }) =>
    reply(200, watermarks.find((one) => one.name === DEFAULT_NAME && one.organisation === organisationId) ?? null),
  );
  for (const kind of BINDINGS) {
    server.post(`/api/yqt/watermark/${kind}/`, (request) => {
      check(request);
      const { body } = request;
      const id = Number(body.watermark_id);
      // The posted list replaces the former one. If watermark 1 lies on 31 and 32 and the list is
      // 32 and 40, 31 is released. An empty list releases all targets of this kind.
      for (const [target, watermark] of bound[kind]) if (watermark === id) bound[kind].delete(target);
      for (const target of body.ids as number[]) bound[kind].set(Number(target), id);
      return { status: 'ok' };
    });
  }
  server.post('/api/yqt/watermark/', (request) => {
    check(request);
    const { body, organisationId } = request;
    // `organisation` and `id` follow the body, so a client can't choose them. After 1 and 2 comes
    // 3.
    const stored = { ...body, organisation: organisationId, id: Math.max(0, ...watermarks.map(({ id }) => id)) + 1 };
    watermarks.push(stored);
    return stored;
  });
  server.get('/api/yqt/watermark/:id/', ({ params }) => find(params.id) ?? notFound());
  server.route('PATCH', '/api/yqt/watermark/:id/', (request) => {
    check(request);
    const { params, body } = request;
    const found = find(params.id);
    // Changed in place, so the array goes on holding the same object. The id is put back last,
    // whatever the body says.
    return found ? Object.assign(found, body, { id: found.id }) : notFound();
  });
  return {
    watermarks,
    // What is bound to the thing itself goes before what its reader has everywhere.
    over: (kind, id, reader) => bound[kind].get(Number(id)) ?? bound.users.get(reader.id) ?? null,
  };
}
