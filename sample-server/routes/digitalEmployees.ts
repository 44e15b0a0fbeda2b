/*
 * Registers the routes for digital employees, for the channels, embed apps and public links that
 * belong to them, and for uploaded pictures and the WeChat login. The state lives in maps that
 * each call of digitalEmployeeRoutes makes anew, and handlers change the stored objects in place.
 * Answers about bots go through tellChannel and lists of apps and links through tellOf, which
 * leave out the secrets. Some closures read constants that are declared further down, so they may
 * only be called once the whole setup has run.
 */
import { randomUUID } from 'node:crypto';
import { listOf } from '../../renderer/kernel/records';
import { type Catalog, type Item, path } from '../agent/Catalog';
import { nameIn } from '../agent/figures';
import { digitalEmployees } from '../data/agentCatalog';
import { channels, embedApps, formerColleagues, identities, platformUsers, publicLinks } from '../data/bots';
import { accounts } from '../data/company';
import { notFound, RefusedRequest, readsEnglish, reply, type SampleRequest, sendUpload } from '../http';

/**
 * Lifetime of a login code in seconds; ages are measured in milliseconds, so the check multiplies
 * it by 1000.
 */
const QR_SECONDS = 120;
/** How long a user seems to take to scan the code, and to confirm on the phone. */
const SCAN_MS = 4000;

/**
 * Ids are compared as numbers, so '7' and 7 find the same account. An id that neither list knows
 * gives an empty name.
 */
const nameOf = (user: unknown) =>
  accounts.find(({ id }) => id === Number(user))?.name ?? formerColleagues[Number(user)] ?? '';

/** Digital employees, with the ways on which people reach them, and the bots of all agents. */
export function digitalEmployeeRoutes(catalog: Catalog): void {
  const { server } = catalog;
  const isDemo = server.seed === 'demo';
  // Copies each row, because handlers assign to the stored items and would otherwise change the
  // imported sample data for every other server in the process. With a seed other than demo the
  // map starts empty.
  const own = <Row extends { id: string }>(rows: readonly Row[]) =>
    new Map<string, Item>((isDemo ? rows : []).map((row) => [row.id, { ...row }]));
  const apps = own(embedApps);
  const links = own(publicLinks);
  // Bindings by channel id. The rows are copied one by one, since unbind and restore write
  // revoked_at into them.
  const bound = new Map(
    Object.entries(isDemo ? identities : {}).map(([id, rows]) => [id, rows.map((row) => ({ ...row }))]),
  );
  // Running logins by channel id: one for each channel at most, as a new start replaces the one
  // before.
  const logins = new Map<string, { startedAt: number; code: string }>();

  // Takes bot_secret out of the answer and tells only whether there is one. The bare employee id
  // is replaced too, by a short description of its owner, which stays undefined for a bot without
  // an employee.
  const tellChannel = ({ bot_secret, employee, ...channel }: Item) => {
    const owner = employee ? employees.get(String(employee)) : undefined;
    return {
      ...channel,
      has_bot_secret: Boolean(bot_secret),
      service_user_name: nameOf(channel.service_user),
      managed_by_digital_employee: Boolean(employee),
      digital_employee: owner && {
        id: owner.id,
        name: owner.nickname || owner.name,
        default_llm_model: owner.default_llm_model ?? null,
        service_user: channel.service_user ?? null,
      },
    };
  };
  const addressOf = (link: unknown) => `${server.url}/#/employee-chat?link=${link}`;
  // Leaves out client_secret, which is told only in the answers to creating an app and to
  // rotate-secret.
  const tellOf = (rows: Map<string, Item>, employee: string) =>
    [...rows.values()]
      .filter((row) => row.employee === employee)
      .map(({ employee: _employee, client_secret: _secret, ...row }) => ({
        ...row,
        service_user_name: nameOf(row.service_user),
      }));

  const employees = catalog.collection('digital-employees', digitalEmployees, {
    // A missing before means that the employee is being created. Bases that he has already stay
    // allowed, so somebody who can't read them can still save his other fields.
    take(body, before, request) {
      // An employee quotes his bases to everybody: nobody gives him one that he can't read himself.
      const usable = [
        ...listOf(before?.knowledge_bases),
        ...catalog.usable(request, 'knowledge-bases').map(({ id }) => id),
      ];
      // One base outside the list refuses the whole body, with the same 404 for a base that
      // doesn't exist and for one that the caller may not use.
      if (listOf(body.knowledge_bases).some((id) => !usable.includes(id))) {
        throw new RefusedRequest(404, '知识库不存在');
      }
      // The default stands before the body, so a status in the body wins. An edit gets no default,
      // or saving would switch the employee off.
      return before ? body : { status: 'disabled', ...body };
    },
    // In public_links the derived url comes first, so a url stored on the link itself wins over
    // it.
    tell: (employee) => ({
      ...employee,
      channels: [...bots.values()].filter((bot) => bot.employee === employee.id).map(tellChannel),
      embed_apps: tellOf(apps, employee.id),
      public_links: tellOf(links, employee.id).map((link) => ({ url: addressOf(link.id), ...link })),
    }),
  });
  server.get(path('digital-employees/workbench/'), (request) => {
    const usable = catalog.usable(request, 'digital-employees').filter(({ status }) => status === 'enabled');
    // Other readers get the texts as they are stored. For English ones a missing welcome text
    // becomes empty and missing questions become an empty list.
    if (!readsEnglish(request)) return usable;
    return usable.map(({ welcome_text, suggested_questions, ...employee }) => ({
      ...employee,
      welcome_text: nameIn('en', String(welcome_text ?? '')),
      suggested_questions: ((suggested_questions ?? []) as string[]).map((question) => nameIn('en', question)),
    }));
  });
  catalog.action('digital-employees', 'enable', () => ({ status: 'enabled' }));
  catalog.action('digital-employees', 'disable', () => ({ status: 'disabled' }));

  // Before the collection's own delete: the first route of an address answers.
  server.route('DELETE', path('channels/:id/'), (request) => {
    // This route answers in place of the collection's, so it has to check the right for deleting
    // itself, and does so before it tells whether the channel exists.
    server.areas.permissions.check(request, 'f_ai_channel_delete');
    const { params, query } = request;
    const id = params.id ?? '';
    if (!bots.has(id)) return notFound();
    if (bots.get(id)?.enabled) return reply(409, { error: '请先停用该通道' });
    // Revoked bindings don't count. With two active rows and one revoked, people is 2 and the
    // caller has to repeat the call with force; with 0, or no rows at all, the channel goes at
    // once.
    const people = bound.get(id)?.filter(({ revoked_at }) => !revoked_at).length;
    if (people && !query.force) {
      return reply(409, {
        code: 'CONFIRMATION_REQUIRED',
        message: `还有 ${people} 人绑定在该通道上，删除后绑定关系将一并清除`,
      });
    }
    bots.delete(id);
    return reply(204);
  });
  // The value '***' means that the secret was not touched, so the stored one is taken. Without a
  // bot before, as on creation, it becomes undefined instead of being stored as a secret.
  const keepSecret = ({ bot_secret, ...body }: Record<string, unknown>, before: Item | undefined) => ({
    ...body,
    bot_secret: bot_secret === '***' ? before?.bot_secret : bot_secret,
  });
  // Holds the bots of agents and of employees together; only the employee field tells them apart.
  const bots = catalog.collection('channels', channels, {
    rights: { add: 'f_ai_channel_add', edit: 'f_ai_channel_edit', delete: 'f_ai_channel_delete' },
    tell: tellChannel,
    take: (body, before) => (before ? body : { connection_state: 'disconnected', ...body }),
  });
  // Gives the fields to assign, not a changed bot. Switching on a wechat_ilink_bot without
  // secret_configured leads to login_required, any other bot to connected; switching off always
  // gives disconnected and clears the last error.
  const turn = (isOn: boolean) => (bot: Item) => ({
    enabled: isOn,
    connection_state: isOn ? (needsLogin(bot) ? 'login_required' : 'connected') : 'disconnected',
    last_error_summary: '',
  });
  // The login route sets secret_configured when the scan is through, and logout takes it back.
  const needsLogin = ({ channel, secret_configured }: Item) => channel === 'wechat_ilink_bot' && !secret_configured;

  /** The same calls for the bots of agents and for those of one employee. */
  for (const [address, idName] of [
    ['channels/:id/', 'id'],
    ['digital-employees/:id/channels/:channel/', 'channel'],
  ] as const) {
    // The condition covers both parts of the "or": under an employee's address a bot is found only
    // if it belongs to that employee, while the plain address finds every bot.
    const botOf = ({ params }: SampleRequest) => {
      const bot = bots.get(params[idName] ?? '');
      return idName === 'id' || bot?.employee === params.id ? bot : undefined;
    };
    // Wraps a handler so that it gets a bot that exists; otherwise the answer is 404. On the plain
    // address a POST needs the right to edit, which is checked before the bot is looked up.
    const forBot = (act: (bot: Item, request: SampleRequest) => unknown) => (request: SampleRequest) => {
      const isChange = idName === 'id' && request.method === 'POST';
      if (isChange) server.areas.permissions.check(request, 'f_ai_channel_edit');
      const bot = botOf(request);
      return bot ? act(bot, request) : notFound();
    };
    // Revoked rows stay in the list with their revoked_at, since restore needs their id. The bot
    // channel-2 shows the case in which the platform's users can't be read: an empty list and an
    // error text.
    const list = forBot(({ id }) => ({
      results: (bound.get(id) ?? []).map(({ platform_user_id, user, ...row }) => ({
        ...row,
        platform_user_name: platformUsers.find((one) => one.id === platform_user_id)?.name ?? '',
        user_name: nameOf(user),
      })),
      platform_users: id === 'channel-2' ? [] : platformUsers,
      platform_users_error: id === 'channel-2' ? '没有读取通讯录的权限' : '',
    }));
    server.get(path(`${address}identities/`), list);
    server.get(path(`${address}participants/`), list);
    server.post(
      path(`${address}identities/`),
      forBot(({ id }, { body }) => {
        const rows = bound.get(id) ?? [];
        // Only an active binding is in the way. After an unbind the same platform user can be
        // bound again, which adds a second row beside the revoked one.
        const known = rows.find((row) => row.platform_user_id === body.platform_user_id && !row.revoked_at);
        if (known) return reply(409, { error: '该平台用户已绑定' });
        bound.set(id, [
          ...rows,
          { id: catalog.newId('identity'), platform_user_id: String(body.platform_user_id), user: Number(body.user) },
        ]);
        return {};
      }),
    );
    // Both verbs differ only in the value they write. Restoring assigns undefined, which
    // Object.assign does copy, so the checks for an empty revoked_at take the row as active again.
    for (const [verb, revoked_at] of [
      ['unbind', new Date().toISOString()],
      ['restore', undefined],
    ] as const) {
      server.post(
        path(`${address}identities/:identity/${verb}/`),
        forBot(({ id }, { params }) => {
          const row = bound.get(id)?.find((one) => one.id === params.identity);
          return row ? Object.assign(row, { revoked_at }) : notFound();
        }),
      );
    }
    server.post(
      path(`${address}enable/`),
      forBot((bot) => tellChannel(Object.assign(bot, turn(true)(bot)))),
    );
    server.post(
      path(`${address}disable/`),
      forBot((bot) => tellChannel(Object.assign(bot, turn(false)(bot)))),
    );
  }
  server.post(path('digital-employees/:id/channels/'), ({ params, body }) => {
    // The employee comes after the body, so the one in the address counts. The connection state is
    // then derived from enabled, whatever the body said about it.
    const bot = catalog.add(bots, 'channel', { ...keepSecret(body, undefined), employee: params.id });
    return tellChannel(Object.assign(bot, turn(Boolean(bot.enabled))(bot)));
  });
  server.route('PUT', path('digital-employees/:id/channels/:channel/'), ({ params, body }) => {
    const bot = bots.get(params.channel ?? '');
    // keepSecret runs before the assignment, while the bot still has its old secret. The id comes
    // last, so a body can't part the bot from its key in the map.
    return bot ? tellChannel(Object.assign(bot, keepSecret(body, bot), { id: bot.id })) : notFound();
  });
  server.route('DELETE', path('digital-employees/:id/channels/:channel/'), ({ params }) =>
    bots.delete(params.channel ?? '') ? reply(204) : notFound(),
  );

  for (const [name, rows] of [
    ['embed-apps', apps],
    ['public-links', links],
  ] as const) {
    server.post(path(`digital-employees/:id/${name}/`), ({ params, body }) => {
      const item = catalog.add(rows, name, { ...body, employee: params.id });
      // An app gets its credentials here, and this answer shows the new secret in full. A link
      // gets its address, which needs the id that add has just given.
      if (name === 'embed-apps') Object.assign(item, { client_id: `yl-${item.id}`, client_secret: randomUUID() });
      else item.url = addressOf(item.id);
      return item;
    });
    server.route('PUT', path(`digital-employees/:id/${name}/:item/`), ({ params, body }) => {
      const item = rows.get(params.item ?? '');
      if (!item) return notFound();
      // Object.assign changes the stored item, while the answer is a copy without client_secret.
      const { client_secret: _secret, ...told } = Object.assign(item, body, { id: item.id });
      return told;
    });
    server.route('DELETE', path(`digital-employees/:id/${name}/:item/`), ({ params }) =>
      rows.delete(params.item ?? '') ? reply(204) : notFound(),
    );
  }
  /** Each visitor of a link has a conversation of his own, under the account of the link. */
  const visitors = new Map<string, string>();
  server.post(
    path('embed/token/'),
    ({ body }) => {
      const link = links.get(String(body.public_link));
      const employee = employees.get(String(link?.employee));
      // A missing link, a link that is switched off and an employee who is not enabled get the
      // same answer.
      if (!link?.is_active || employee?.status !== 'enabled') return reply(404, { error: '链接不存在或已停用' });
      // Link and outside session together make the key, so a visitor who comes back gets his old
      // token, and the same session on another link gets a different one.
      const visitor = `${link.id} ${body.external_session_id}`;
      const token = visitors.get(visitor) ?? randomUUID();
      visitors.set(visitor, token);
      // Written at each call, also for a known token, so that a change of the link's service user
      // holds from the visitor's next call on.
      const access = { employeeId: employee.id, owner: Number(link.service_user), output_mode: 'full', visitor: token };
      server.areas.agentService.embedTokens.set(token, access);
      // Picks the fields that a visitor's page shows; others, such as knowledge_bases, stay here.
      const { id, name, nickname, avatar, position, welcome_text, suggested_questions } = employee;
      const shown = { id, name, nickname, avatar, position, welcome_text, suggested_questions };
      return { access_token: token, employee: shown };
    },
    { open: true },
  );
  server.post(path('digital-employees/:id/embed-apps/:item/rotate-secret/'), ({ params }) => {
    const app = apps.get(params.item ?? '');
    if (!app) return notFound();
    app.client_secret = randomUUID();
    return { client_secret: app.client_secret };
  });

  // Pictures that pages upload, such as avatars.
  const pictures = new Map<string, { type: string; content: Buffer }>();
  server.post('/api/yqt/image/', ({ files: [file] }) => {
    // A request without a file ends here too, as the missing type counts as not being an image.
    if (!file?.type.startsWith('image/')) return reply(400, { detail: '请上传图片' });
    const key = randomUUID();
    pictures.set(key, file);
    return { image: `/media/images/${key}/` };
  });
  server.get(
    '/media/images/:key/',
    ({ params }) => {
      const picture = pictures.get(params.key ?? '');
      return picture ? sendUpload(picture) : notFound();
    },
    { open: true },
  );

  server.post(path('channels/:id/wechat/login/'), ({ params }) => {
    const id = params.id ?? '';
    const login = { startedAt: Date.now(), code: `https://wechat.yunling.example/login/${randomUUID()}` };
    logins.set(id, login);
    return { state: 'waiting', code: login.code, expires_in: QR_SECONDS };
  });
  server.get(path('channels/:id/wechat/login/'), ({ params }) => {
    const id = params.id ?? '';
    const login = logins.get(id);
    // The state follows from the age alone; no timer runs. At 3 s it is waiting, at 5 s scanned,
    // at 9 s connected, and after 120 s expired.
    const age = Date.now() - (login?.startedAt ?? 0);
    if (!login || age > QR_SECONDS * 1000) return { state: 'expired' };
    const state = age > 2 * SCAN_MS ? 'connected' : age > SCAN_MS ? 'scanned' : 'waiting';
    const bot = bots.get(id);
    // The bot changes only when a page asks at this stage. One that is switched off keeps
    // disconnected, but has its login for when it is enabled.
    if (state === 'connected' && bot) {
      Object.assign(bot, { secret_configured: true, connection_state: bot.enabled ? 'connected' : 'disconnected' });
    }
    return { state, code: login.code, expires_in: QR_SECONDS - Math.round(age / 1000) };
  });
  server.route('DELETE', path('channels/:id/wechat/login/'), ({ params }) => {
    logins.delete(params.id ?? '');
    return reply(204);
  });
  // An enabled bot stays enabled and asks for a new login.
  catalog.action('channels', 'wechat/logout', ({ enabled }) => ({
    secret_configured: false,
    connection_state: enabled ? 'login_required' : 'disconnected',
  }));
  // The sum runs from 100000 to 999999, so the code has six digits without padding.
  server.post(path('channels/:id/wechat/binding-code/'), () => ({
    code: String(100_000 + Math.floor(Math.random() * 900_000)),
    expires_in: 600,
  }));
}
