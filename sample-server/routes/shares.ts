/*
 * Lets the owner of a report or form hand out links to it, and decides what somebody who has
 * opened such a link may ask for. The owner's routes create, list, change and delete entries in
 * `shares`. The info routes check a link's end and password, then give a uid that is remembered in
 * `opened`. Later requests carry that uid, and `visitor` tests both the link and the request
 * before it answers with the owner's account. Both collections hold the same Share objects, so a
 * changed link also changes for visits already open.
 */
import { randomUUID } from 'node:crypto';
import type { Id, Json } from '../../renderer/contracts/widget';
import { recordOf } from '../../renderer/kernel/records';
import type { Account } from '../data/company';
import { RefusedRequest, reply, type SampleRequest } from '../http';
import { sheetsOf } from '../permissions/portalContent';
import type { SampleServer } from '../server';

interface Share {
  sid: string;
  kind: 'report' | 'form';
  /** Of the report or form. */
  item: Id;
  organisation: number;
  owner: Account;
  /** Null for one without end. */
  expire_time: string | null;
  protected: boolean;
  password: string;
  submit_config?: Json;
  shareAddress?: string;
  create_time: string;
}

/**
 * Has no `params`, so `isPartOf` has to take the path apart itself.
 */
type Visit = Pick<SampleRequest, 'method' | 'path' | 'query' | 'body' | 'headers'>;

export interface SharesControl {
  /** Whoever has opened a public link sees its item, and what belongs to it, with the eyes of the link's owner. */
  visitor(visit: Visit): Pick<SampleRequest, 'account' | 'organisationId'> | undefined;
}

/**
 * What a request body may set. Other names are dropped by `fieldsOf`, so a PATCH can't move a link
 * to another item, owner or sid.
 */
const FIELDS = ['expire_time', 'protected', 'password', 'submit_config', 'shareAddress'];

/** Public links to reports and forms. */
export function shareRoutes(server: SampleServer): SharesControl {
  const { areas } = server;
  // Replaced as a whole on deletion, so read it through this variable and don't keep a reference
  // to the array.
  let shares: Share[] = [];
  /** What the opened links gave, by which data can be asked for. */
  const opened = new Map<string, Share>();
  const now = () => server.now.getTime();
  /** Visitors of a report see with its owner's eyes, so it ends when he leaves. A form goes on: it only asks. */
  const isOver = ({ kind, expire_time, owner, organisation }: Share) =>
    (expire_time !== null && Date.parse(expire_time) <= now()) ||
    (kind === 'report' &&
      !(areas.accounts.peopleOf(organisation).includes(owner) && areas.organisation.memberOf(owner).is_active));

  // A report that can't be found gives undefined, which both creation and opening turn into a 404.
  const nameOf = ({ kind, item, organisation }: Share) =>
    kind === 'form' ? areas.forms.find(item).form.name : areas.reports.find(item, organisation)?.name;

  // A link of another user, organisation or kind gets the same 404 as one that doesn't exist.
  const found = ({ params, account, organisationId }: SampleRequest, kind: Share['kind']) => {
    const share = shares.find(
      (one) =>
        one.sid === params.sid &&
        one.kind === kind &&
        one.organisation === organisationId &&
        one.owner.id === account.id,
    );
    if (!share) throw new RefusedRequest(404, '链接不存在');
    return share;
  };
  const shown = ({ owner: _owner, organisation: _organisation, kind: _kind, item, ...share }: Share) => ({
    ...share,
    instance_id: item,
  });
  const fieldsOf = (body: SampleRequest['body']) => {
    const fields = Object.fromEntries(Object.entries(body).filter(([name]) => FIELDS.includes(name)));
    const { expire_time } = fields;
    // Date.parse gives NaN for text that is no date. An empty or null value passes, because it
    // means a link without end.
    if (expire_time && !Date.parse(String(expire_time))) throw new RefusedRequest(400, '有效期不正确');
    // The end is set just when the body names it: a PATCH without `expire_time` keeps the old one,
    // while one with null removes it.
    return { ...fields, ...('expire_time' in fields && { expire_time: expire_time ? String(expire_time) : null }) };
  };
  const create = (request: SampleRequest, kind: Share['kind']) => {
    const { params, account, organisationId: organisation, body } = request;
    // The order of the spreads matters: the fields of the body come last and replace the defaults.
    const share: Share = {
      ...{ sid: randomUUID().replaceAll('-', ''), kind, item: Number(params.id), organisation, owner: account },
      ...{ expire_time: null, protected: false, password: '', create_time: new Date(now()).toISOString() },
      ...fieldsOf(body),
    };
    // Tested before the push, so a link to a missing report isn't kept.
    if (nameOf(share) === undefined) throw new RefusedRequest(404, '报表不存在');
    shares.push(share);
    return shown(share);
  };
  server.post('/api/yqt/report/:id/create_share/', (request) => create(request, 'report'));
  server.post('/api/yqt/form/:id/share/', (request) => create(request, 'form'));

  // `kind` is also the name of the query parameter that narrows the list: `?report=9001` leaves
  // the links to report 9001.
  for (const [kind, base] of [
    ['report', '/api/yqt/share/'],
    ['form', '/api/yqt/form_share/'],
  ] as const) {
    server.get(base, ({ query, account, organisationId }) =>
      shares
        .filter(
          (one) =>
            one.kind === kind &&
            one.organisation === organisationId &&
            one.owner.id === account.id &&
            (!query[kind] || String(one.item) === query[kind]),
        )
        .map(shown),
    );
    // `found` and `fieldsOf` both run before Object.assign writes, so a wrong date is refused with
    // the link unchanged.
    server.route('PATCH', `${base}:sid/`, (request) =>
      shown(Object.assign(found(request, kind), fieldsOf(request.body))),
    );
    server.route('DELETE', `${base}:sid/`, (request) => {
      const gone = found(request, kind);
      // The entry in `opened` stays, but `visitor` also looks for the link in `shares`, so open
      // visits end here too.
      shares = shares.filter((one) => one !== gone);
      return reply(204);
    });
    server.post(
      `${base}info/`,
      ({ body }) => {
        const share = shares.find((one) => one.sid === body.sid && one.kind === kind);
        const name = share && nameOf(share);
        if (!share || name === undefined) return reply(404, { detail: '链接不存在，可能已被删除' });
        if (isOver(share)) return reply(403, { detail: 'expired' });
        // A missing password has its own answer, apart from a wrong one, so that the client can
        // tell asking from asking again.
        if (share.protected && !body.password) return reply(403, { detail: 'password_required' });
        if (share.protected && body.password !== share.password) return reply(403, { detail: 'password_wrong' });
        // Each opening gets a uid of its own; the sid alone gives no access to data.
        const uid = randomUUID().replaceAll('-', '');
        opened.set(uid, share);
        const type = kind === 'form' ? 'form' : areas.reports.find(share.item, share.organisation)?.type;
        return { uid, type, id: share.item, name, submit_config: share.submit_config ?? null };
      },
      { open: true },
    );
  }

  function isPartOf(share: Share, { method, path, query, body }: Visit): boolean {
    // `/api/yqt/datasheet/101/data/` gives area `datasheet`, id `101` and action `data/`. The
    // closing slash stays in the action, hence the slashes in the lists below.
    const [area = '', id = '', ...rest] = path.replace('/api/yqt/', '').split('/');
    const action = rest.join('/');
    const call = `${method} ${area}`;
    if (call === 'GET watermark' || `${call}/${id}` === 'POST op_log/') return true;
    if (share.kind === 'report') {
      if (call === 'GET report' || call === 'GET rs') return id === String(share.item);
      // This call names its report in the body and not in the path.
      if (area === 'html-bi-runtime') {
        const { type, id: page } = recordOf(recordOf(body).resource);
        return type === 'report' && String(page) === String(share.item);
      }
      // Sheets are read with GET for their description and options, and with other methods for
      // their rows. The sheet must also be one that the report uses.
      const reads = method === 'GET' ? ['', 'option_fields/'] : ['data/', 'analysis_data/', 'fast_data/'];
      const report = areas.reports.find(share.item, share.organisation);
      return area === 'datasheet' && reads.includes(action) && sheetsOf(report).includes(id);
    }
    const { schema } = areas.forms.find(share.item).form;
    // Searched as text, so a reference is found at whatever depth it stands. The patterns below
    // rely on JSON.stringify putting no space after a colon.
    const text = JSON.stringify(schema);
    // Must come before the general test for `form`, which would take `data` for the id of a form.
    if (call === 'GET form' && id === 'data') return text.includes(`"relatedFormId":${Number(query.form_id)}`);
    if (area === 'form')
      return (
        id === String(share.item) && ['GET ', 'POST data/', 'POST check_duplicate/'].includes(`${method} ${action}`)
      );
    if (area === 'datasheet')
      return action.startsWith('option_') && text.includes(`"relatedDataSheetId":${Number(id)}`);
    // Names of people and departments, where the form asks for some.
    if (`${call}/${id}` === 'GET user/simple_list') return text.includes('"employeePicker"');
    // Without such a picker in the schema the tree is refused.
    if (`${call}/${id}` === 'GET department/full_tree') return text.includes('"departmentPicker"');
    return call === 'POST attach';
  }

  if (server.seed === 'demo') {
    const [owner] = areas.accounts.peopleOf(1);
    const day = (days: number) => new Date(server.now.getTime() + days * 86_400_000).toISOString();
    // `more` comes last, so each sample names just what differs from an open report link without
    // end.
    const share = (sid: string, more: Partial<Share> = {}): Share => ({
      ...{ sid, kind: 'report', item: 9001, organisation: 1, owner: owner!, expire_time: null },
      ...{ protected: false, password: '', create_time: day(-20), ...more },
    });
    shares = [
      share('demo-open'),
      share('demo-protected', { protected: true, password: 'yunling', expire_time: day(30) }),
      share('demo-expired', { expire_time: day(-1) }),
      share('demo-form', { kind: 'form', item: 701 }),
    ];
  }

  return {
    visitor(visit) {
      // The header wins over `share_uid` in the query, and that over the one in the body.
      const token = /^ShareToken (.+)$/.exec(visit.headers.authorization ?? '')?.[1];
      const uid = token ?? visit.query.share_uid ?? recordOf(visit.body).share_uid;
      const share = opened.get(String(uid));
      // Tested on every request, so a link that ends or is deleted stops working in the middle of
      // a visit.
      if (!share || isOver(share) || !shares.includes(share) || !isPartOf(share, visit)) return undefined;
      // The owner of a form may have left: its choices still come from the organisation's data.
      const organisations = [share.organisation];
      // A copy, so the owner's own record keeps its name and organisations. The id stays the
      // owner's, and the organisations shrink to that of the link.
      return { account: { ...share.owner, organisations, name: '公开链接' }, organisationId: share.organisation };
    },
  };
}
