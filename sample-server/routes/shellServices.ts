/*
 * Plays the flow service for the client: it lists applications and actions, keeps accounts at
 * outside applications, and acts as the provider that asks the user for consent. Accounts live in
 * `control.authorisations`, which is also returned, so other code sees and changes the same
 * records. Consent runs through several routes: `oauth_url` gives the address of the consent page,
 * its links lead to `finish`, and that marks the account as valid and sends the browser back to
 * the client. A refusal returns with a key instead, which `get_error` turns into text.
 */
import { flowActions } from '../data/flowActions';
import { integrations, outputFields } from '../data/integrations';
import { notFound, reply } from '../http';
import { page } from '../paging';
import type { SampleServer } from '../server';
import { mask, unmask } from './externalConnections';

interface Authorisation {
  id: number;
  api: string;
  label: string;
  params: Record<string, unknown>;
  create_time: string;
  auth_hook_url: string;
  hook: object | null;
  meta: Record<string, unknown>;
  /** Whether the application lets it in. */
  valid: boolean;
}

export interface ShellServicesControl {
  /** Accounts at outside applications, as the flow service keeps them. */
  authorisations: Authorisation[];
  /** Descriptions of failed authorisations by their key. */
  errors: Map<string, string>;
}

const DAY_MS = 86_400_000;

const applications = [
  { id: 1, name: '经营分析', icon: 'fa-line-chart' },
  { id: 2, name: '销售管理', icon: 'fa-shopping-cart' },
  { id: 3, name: '生产质量', icon: 'fa-industry' },
];

/** The applications, their accounts, and the provider page at which the user authorises them. */
export function shellServiceRoutes(server: SampleServer): ShellServicesControl {
  const control: ShellServicesControl = {
    authorisations: [],
    errors: new Map([['denied', '用户拒绝了授权请求']]),
  };
  // Counts up and isn't lowered on deletion, so the id of a deleted account isn't given out again.
  let lastId = 0;
  // Given fields replace the defaults. `age` is in milliseconds before the server's time.
  const add = (fields: Partial<Authorisation>, age = 0): Authorisation => {
    lastId += 1;
    const created: Authorisation = {
      id: lastId,
      api: '',
      label: `账号 ${lastId}`,
      params: {},
      create_time: new Date(server.now.getTime() - age).toISOString(),
      auth_hook_url: '',
      hook: null,
      meta: {},
      valid: true,
      ...fields,
    };
    control.authorisations.push(created);
    return created;
  };
  if (server.seed === 'demo') {
    add({ api: 'crm@1.0', label: '销售中心账号' }, 40 * DAY_MS);
    add({ api: 'crm@1.0', label: '华东大区账号' }, 6 * DAY_MS);
    add({ api: 'erp@2.1', label: '集团主账号', params: { api_key: 'demo-key' } }, 90 * DAY_MS);
    const mail = { user: 'notice@example.com', password: 'demo', port: 0, verify_certificate: false };
    add({ api: 'mail@1.0', label: '通知邮箱', params: mail }, 12 * DAY_MS);
  }

  server.get('/api/yqt/apps/', () => applications);
  // An application counts as installed once some account has exactly its key, version included.
  server.get('/api/kr/app/', ({ query }) =>
    page(
      integrations.map(({ key, label, description }, place) => ({
        ...{ key, label, description },
        installed: control.authorisations.some(({ api }) => api === key),
        // The first one ends in a few days, the second next year.
        ...(place < 2 && { expire_time: new Date(server.now.getTime() + (4 + place * 360) * DAY_MS).toISOString() }),
      })),
      query,
    ),
  );
  server.get('/api/kr/app/:name/', ({ params, query }) => {
    // Either the full key or the name before the @ is enough, so a request without a version still
    // finds its application.
    const fits = ({ key }: { key: string }) =>
      key === `${params.name}@${query.version}` || key.split('@')[0] === params.name;
    const found = integrations.find(fits);
    if (!found) return notFound('应用不存在');
    // What is needed to set up an account is left out here; the `auth/fields` route gives it.
    const { fields: _fields, hook: _hook, extra: _extra, ...app } = found;
    return app;
  });
  server.get('/api/kr/action/simplelist/', ({ query }) =>
    flowActions
      .filter(({ api }) => api.split('@')[0] === query.api?.split('@')[0])
      .filter(({ isTrigger }) => !isTrigger || query.is_trigger === 'true' || query.is_trigger === '1')
      .map(({ action, labels, description }) => ({ key: action, label: labels[1], description })),
  );
  // An unknown action gets two empty lists and not an error.
  server.post('/api/kr/action/info/', ({ body }) => ({
    input_fields: flowActions.find(({ action }) => action === body.action)?.fields ?? [],
    output_fields: outputFields[String(body.action)] ?? [],
  }));

  // Ids arrive as text from paths and queries, so the number is turned into text to compare.
  const find = (id: string | undefined) => control.authorisations.find((one) => String(one.id) === id);
  // Answers that carry an account's params pass them through `mask` first; the stored ones stay as
  // they are.
  const shown = (account: Authorisation) => ({ ...account, params: mask(account.params) });
  server.get('/api/kr/auth/', ({ query }) => {
    const keys = [query.api, `${query.api}@${query.version}`];
    const results = control.authorisations.filter(({ api }) => !query.api || keys.includes(api));
    return { results: results.map(shown), count: results.length };
  });
  server.post('/api/kr/auth/', ({ body }) => {
    const app = integrations.find(({ key }) => key === body.api);
    // An account with oauth2 starts as not valid and waits for the consent page. For any other
    // kind, or an unknown application, it's valid at once.
    const account = add({ ...(body as Partial<Authorisation>), valid: app?.authentication?.auth_type !== 'oauth2' });
    // The uid is the one that `auth/fields` may have given out, so the address the user has
    // already seen stays the same. Without it the account's id serves.
    if (app?.hook) account.auth_hook_url = hookAddress(String(body.uid || account.id));
    if (app?.hook === 'later') account.hook = { pre_verify: false };
    return shown(account);
  });
  server.route('PATCH', '/api/kr/auth/:id/', ({ params, body }) => {
    const found = find(params.id);
    if (!found) return notFound();
    // Applied after the body, so the id can't be changed. The client got masked params, so
    // `unmask` receives the stored ones along with those sent back. Without params in the body the
    // stored ones stay.
    const kept = { id: found.id, ...(body.params !== undefined && { params: unmask(body.params, found.params) }) };
    return shown(Object.assign(found, body, kept));
  });
  server.route('DELETE', '/api/kr/auth/:id/', ({ params }) => {
    const found = find(params.id);
    if (!found) return notFound();
    // Removed in place, so whoever holds this array sees the account go.
    control.authorisations.splice(control.authorisations.indexOf(found), 1);
    return reply(204);
  });
  server.get('/api/kr/auth/:id/verify/', ({ params }) => {
    const account = find(params.id);
    return account ? { valid: account.valid } : notFound();
  });
  // Serves both a new account, named by `api`, and an existing one, named by `auth_id`, whose own
  // `api` then decides.
  server.post('/api/kr/auth/fields/', ({ body }) => {
    const account = find(String(body.auth_id));
    const app = integrations.find(({ key }) => key === (body.api ?? account?.api));
    // With the four demo accounts this gives `hook-5`. The client can send it back as `uid` when
    // it creates the account.
    const uid = `hook-${control.authorisations.length + 1}`;
    // A `known` hook has its address before the account exists; the other kinds show just what the
    // account has. `pre_verify` is true for a `later` hook without an account, and creation then
    // sets it to false.
    const hook = app?.hook && {
      uid,
      url: app.hook === 'known' ? account?.auth_hook_url || hookAddress(uid) : account?.auth_hook_url,
      pre_verify: app.hook === 'later' && !account,
      extra_setting: app.extra,
    };
    const auth_type = app?.authentication?.auth_type;
    return { fields: app?.fields ?? [], hook: hook ?? null, params: mask(account?.params ?? {}), auth_type };
  });
  server.get('/api/kr/auth/wechat_suite/qr/', ({ query }) => ({
    url: `${server.url}/sys/oauth/authorize/?${new URLSearchParams({ api: query.api ?? '', auth_id: '' })}`,
  }));

  // The provider: one page that asks, and the way back to the client's callback page.
  server.post('/api/kr/auth/oauth_url/', ({ body }) => {
    const query = new URLSearchParams({ api: String(body.api), auth_id: String(body.auth_id ?? '') });
    return { url: `${server.url}/sys/oauth/authorize/?${query}` };
  });
  server.get('/sys/oauth/authorize/', ({ query }) => html(consentPage(new URLSearchParams(query))), { open: true });
  server.get(
    '/sys/oauth/finish/',
    ({ query }) => {
      // Anything but `allow` counts as a refusal. `denied` is a key of `control.errors`.
      if (query.answer !== 'allow') return redirect('/#/oauth/callback?success=false&ek=denied');
      // A known account is authorised again; otherwise this is where the new one comes into being,
      // so a refusal leaves no account behind.
      const account = find(query.auth_id) ?? add({ api: query.api ?? '' });
      account.valid = true;
      // The client gets the account's id as its token.
      return redirect(`/#/oauth/callback?success=true&token=${account.id}`);
    },
    { open: true },
  );
  server.post('/sys/get_error/', ({ body }) => ({ error: control.errors.get(String(body.ek)) ?? '' }), { open: true });
  return control;
}

const hookAddress = (key: string) => `https://hooks.example.com/flow/${key}`;
const redirect = (location: string) => reply(302, undefined, { location });
const html = (text: string) => reply(200, text, { 'content-type': 'text/html; charset=utf-8' });

/**
 * Both links carry the whole query on, with the answer added, so `finish` learns the application
 * and account without anything being stored in between. An ampersand has to be written as an
 * entity inside the href.
 */
function consentPage(query: URLSearchParams): string {
  const address = (answer: string) => `/sys/oauth/finish/?${new URLSearchParams([...query, ['answer', answer]])}`;
  const link = (answer: string, label: string) => `<a href="${address(answer).replaceAll('&', '&amp;')}">${label}</a>`;
  return `<!doctype html><meta charset="utf-8"><title>授权</title>
<body style="font:16px sans-serif;display:grid;place-content:center;gap:16px;height:90vh;text-align:center">
<p>允许云岭数据平台访问您的账号？</p><p>${link('allow', '允许')} &nbsp; ${link('deny', '拒绝')}</p>`;
}
