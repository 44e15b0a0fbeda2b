/*
 * Tests over HTTP what public links and published reports open to others, and when that ends.
 * Every test gets a server of its own, because they block accounts, delete them and publish
 * reports. A link is opened by its sid, and the uid in the answer goes along with later requests
 * as share_uid. The ids and usernames come from the sample data, so a change there can break these
 * tests.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createSampleServer, type SampleServer } from '../server';

let server: SampleServer;
let url: string;
beforeEach(async () => {
  server = createSampleServer();
  url = await server.listen();
});
afterEach(() => server.close());

/**
 * Without a user no token is sent, which makes the request that of somebody who isn't signed in.
 * Names get their token straight from the server, without a request for it.
 */
async function call(method: string, path: string, body?: object, user?: string) {
  const headers = {
    'content-type': 'application/json',
    ...(user && { authorization: `token ${server.loginByName(user)}` }),
  };
  const answer = await fetch(`${url}/api/yqt${path}`, { method, headers, body: body && JSON.stringify(body) });
  // A 204 has no body, and parsing it as JSON would throw.
  return { status: answer.status, body: answer.status === 204 ? undefined : await answer.json() };
}

test('a public link opens its own item and the data of that, and nothing by its address alone', async () => {
  const info = (sid: string, password?: string, base = '/share') => call('POST', `${base}/info/`, { sid, password });
  expect((await info('demo-expired')).body).toEqual({ detail: 'expired' });
  expect((await info('demo-protected')).body).toEqual({ detail: 'password_required' });
  expect((await info('demo-protected', 'yun')).body).toEqual({ detail: 'password_wrong' });
  // Only the right password yields a uid; this one stands for the report link in the calls below.
  const { uid } = (await info('demo-protected', 'yunling')).body;
  const form = (await info('demo-form', undefined, '/form_share')).body.uid;

  const rows = { params: [] };
  // The two numbers are the statuses expected with the uid of the report link and with that of the
  // form link. The first opens report 9001 and sheet 101 for reading. The second opens form 701
  // and lets one hand it in, but not read what was handed in.
  const calls: [method: string, path: string, body: object | undefined, report: number, form: number][] = [
    ['GET', '/report/9001/', undefined, 200, 401],
    ['GET', '/report/9003/', undefined, 401, 401],
    ['POST', '/datasheet/101/data/', rows, 200, 401],
    ['POST', '/datasheet/501/data/', rows, 401, 401],
    ['PATCH', '/report/9001/', { name: 'x' }, 401, 401],
    ['GET', '/form/701/', undefined, 401, 200],
    ['POST', '/form/701/data/', { data: { reason: '展会' } }, 401, 200],
    ['GET', '/form/701/data/', undefined, 401, 401],
    ['GET', '/share/', undefined, 401, 401],
  ];
  for (const [method, path, body, ...expected] of calls) {
    const statusOf = async (share: string) => (await call(method, `${path}?share_uid=${share}`, body)).status;
    // The sid demo-open is tried in place of a uid and has to give 401 everywhere. The path stands
    // on both sides so that a failure shows which call it was.
    expect([path, await statusOf('demo-open'), await statusOf(uid), await statusOf(form)]).toEqual([
      ...[path, 401],
      ...expected,
    ]);
  }
});

test('when somebody is blocked or leaves, his public links to reports end, and forms go on', async () => {
  const open = async (sid: string, base = '/share') => (await call('POST', `${base}/info/`, { sid })).body;
  const { sid } = (await call('POST', '/report/9001/create_share/', {}, 'chenhao')).body;
  const form = (await call('POST', '/form/701/share/', {}, 'chenhao')).body.sid;
  const { id } = (await call('POST', '/form/', { name: '回访', folder: 'all' }, 'chenhao')).body;
  // The choices of this field come from sheet 101, so the link to the form has to reach the option
  // fields of that sheet.
  const customer = { type: 'string', widget: 'select', relatedDataSheetId: 101 };
  await call('PATCH', `/form/${id}/`, { config: { type: 'object', properties: { customer } } }, 'chenhao');
  const asking = (await call('POST', `/form/${id}/share/`, {}, 'chenhao')).body.sid;
  // Opened once and used to the end, which shows that access follows the state of the author and
  // not the moment of opening.
  const { uid } = await open(sid);
  const read = async () => (await call('GET', `/report/9001/?share_uid=${uid}`)).status;
  const handIn = async () => {
    // Form links are opened anew on each call, so this covers the opening as well as the use.
    const query = `share_uid=${(await open(form, '/form_share')).uid}`;
    const statuses = [
      await call('GET', `/form/701/?${query}`),
      await call('POST', `/form/701/data/?${query}`, { data: {} }),
      await call('GET', `/datasheet/101/option_fields/?share_uid=${(await open(asking, '/form_share')).uid}`),
    ];
    return statuses.map(({ status }) => status);
  };
  expect([await read(), await handIn()]).toEqual([200, [200, 200, 200]]);
  await call('PATCH', '/user/103/', { is_active: false }, 'demo');
  // The report is closed in both ways: the old uid gives 401, and opening the link again says
  // expired. The forms answer as before.
  expect([await read(), await open(sid), await handIn()]).toEqual([401, { detail: 'expired' }, [200, 200, 200]]);
  await call('PATCH', '/user/103/', { is_active: true }, 'demo');
  // Once he is unblocked, the same uid works again without the link being opened anew.
  expect(await read()).toBe(200);
  await call('DELETE', '/user/103/', undefined, 'demo');
  expect([await read(), await handIn()]).toEqual([401, [200, 200, 200]]);
});

test('what was approved stands in its folder until it is withdrawn', async () => {
  // The whole tree as one text, so a name is found at whatever depth it stands.
  const names = async () => JSON.stringify((await call('GET', '/portal/folder/tree/', undefined, 'demo')).body);
  const targets = [{ report_name: '订单一览', folder_id: 33, folder_name: '办公' }];
  const publish_info = { targets, pc_show: true, mobile_show: false, note: '' };
  await call('POST', '/report/9061/publish/', { publish_info }, 'demo');
  const { results } = (await call('GET', '/publish_request/?search=多级分组', undefined, 'demo')).body;
  const path = `/publish_request/${results[0].id}/`;
  // A target without a folder must be refused even for somebody who may accept; the call after it
  // has a full target but a user without the right. Neither may leave the report in the tree.
  const noPlace = { publish_info: { ...publish_info, targets: [{ ...targets[0], folder_id: '' }] } };
  expect((await call('POST', `${path}accept/`, noPlace, 'demo')).status).toBe(400);
  expect((await call('POST', `${path}accept/`, { publish_info }, 'visitor')).status).toBe(403);
  expect(await names()).not.toContain('订单一览');
  await call('POST', `${path}accept/`, { publish_info }, 'demo');
  expect(await names()).toContain('订单一览');
  // Deleting the request withdraws the report, which also sets its publish status back to 0.
  await call('DELETE', path, undefined, 'demo');
  expect(await names()).not.toContain('订单一览');
  expect((await call('GET', '/report/9061/', undefined, 'demo')).body.publish_status).toBe(0);
});

test('a report in the portal shows colleagues the data sheets of its author, and no more of these', async () => {
  // A sheet that wangfang can't reach by herself, as the first round of calls shows.
  const own = 118;
  const setting = { data: { dataConfig: [{ id: own, path: own }] } };
  const { id } = (await call('POST', '/report/', { name: '我的订单', type: 10, folder: 1, setting }, 'demo')).body;
  const seen = async () => {
    const calls: [string, string, object?][] = [
      ['GET', ''],
      ['POST', 'data/', {}],
      ['GET', 'column_values/'],
      ['PATCH', '', { name: 'x' }],
    ];
    // The calls run at the same time, but Promise.all keeps their order, so each status belongs to
    // the call in the same place.
    const answers = await Promise.all(
      calls.map(([method, action, body]) => call(method, `/datasheet/${own}/${action}`, body, 'wangfang')),
    );
    return answers.map(({ status }) => status);
  };
  // To a colleague the sheet doesn't exist, hence 404 and not 403.
  expect(await seen()).toEqual([404, 404, 404, 404]);
  const targets = [{ report_name: '我的订单', folder_id: 33, folder_name: '办公' }];
  await call('POST', `/report/${id}/publish/`, { publish_info: { targets } }, 'demo');
  const { results } = (await call('GET', '/publish_request/?search=我的订单', undefined, 'demo')).body;
  // Accepted with an empty body, so the targets sent with the publishing have to do.
  await call('POST', `/publish_request/${results[0].id}/accept/`, {}, 'demo');
  // The report opens the sheet and its rows, but neither the values of its columns nor changes to
  // it.
  expect(await seen()).toEqual([200, 200, 404, 404]);
});
