/*
 * Runs the report viewers in a real browser page against a fake server. Most tests mount a report
 * or a route, wait until the running report has put itself into `window.reportInstance`, trigger
 * on it the events that a reader's click would cause, and then look at the page, at `window.open`
 * or at the requests sent. Three things are shared: `calls`, which `serve` replaces, `opened`,
 * which is emptied before each test, and the page's own instance. The routes must therefore be
 * served before anything that asks for them is shown. Tests of the rows alone call `onUpdateData`
 * directly, with no workbook.
 */
import { createRef, useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { untilIdle } from '../../../e2e/kit/quiet';
import { salesByRegion } from '../../../sample-server/data/reports/salesByRegion';
import type { Dashboard, PenetrationConfig } from '../../contracts/dashboard';
import type { Spreadsheet } from '../../report/grid/workbook/Spreadsheet';
import { auth } from '../../shell/core/auth';
import { refreshPermissionSummary } from '../../shell/core/permissionSummary';
import { i18n } from '../../shell/core/translations';
import { fakeServer, show, showRoutes } from '../../shell/ui/testUi';
import { registerViewer, type ViewerHandle } from '../../shell/ui/viewers';
import { LostData } from './LostData';
import PcAppShow from './PcAppShow';
import ReportPreview from './ReportPreview';
import { ReportView } from './ReportView';
import { onUpdateData } from './sheetData';

// What is registered is a function that imports the viewer, so its code loads when the function is
// called and not with this module.
registerViewer('dashboard', () => import('./LMChartShowPage'));
registerViewer('spreadsheet', () => import('./TableShowPage'));

const paramsConfig = { panelStyles: { isOpen: true }, paramsManagement: { paramsConfig: [] } };
/**
 * `more` replaces whole fields and merges nothing: a test that changes one part of `setting` has
 * to spread `report(1).setting` into its own, or it loses the layout and the parameters.
 */
const report = (id: number, more: object = {}) => ({
  id,
  name: `报表${id}`,
  type: 3,
  setting: { version: 2, canvas: {}, charts: [], layout: { items: {} }, paramsConfig },
  ...more,
});

/**
 * `serve` assigns a new list, so a length remembered before another `serve` says nothing about the
 * list after it.
 */
let calls: ReturnType<typeof fakeServer>;
/**
 * Routes in `more` win over the defaults, because they are spread last. The next call starts from
 * the defaults again and passes on nothing of an earlier `more`.
 */
const serve = (more: Parameters<typeof fakeServer>[0] = {}) => {
  calls = fakeServer({
    'GET /api/yqt/permissions/summary/': () => ({ operationCodes: ['m_dashboard', 'f_dashboard_export'] }),
    'GET /api/yqt/report/1/': () => report(1),
    'GET /api/yqt/report/2/': () => report(2),
    ...more,
  });
};
/**
 * It is a function so that waiting code reads the window anew at each try. The cast fits
 * dashboards; tests of spreadsheets read the same property as a `Spreadsheet`.
 */
const shown = () => window.reportInstance as Dashboard | undefined;
/**
 * Plays a click on a row whose single value is 区 = 东. A report must be running already, hence the
 * wait for `shown` before it.
 */
const jump = (content: PenetrationConfig) =>
  shown()!.trigger('_penetrate', { content, values: [{ name: '区', value: '东' }] });
const opened = vi.fn<typeof window.open>(() => null);

beforeEach(() => {
  auth.set({ userProfile: { username: 'demo' } });
  vi.spyOn(window, 'open').mockImplementation(opened);
  // `opened` lives as long as the module. With calls of an earlier test left in it, waiting for
  // its first call would end at once and `calls[0]` would be the wrong address.
  opened.mockClear();
  serve();
});

test('a link opens beside the report, in its place with a way back, and in a dialog', async () => {
  showRoutes([{ path: '/report-preview', element: <ReportPreview /> }], { at: '/report-preview?id=1' });
  await vi.waitUntil(shown);
  // Kept to compare by identity later, which tells a report that was merely hidden from one that
  // was built again.
  const first = shown();
  const params: PenetrationConfig['params'] = [{ key: '区', type: 1, value: '区' }];
  // Without an `openType`, `Number(undefined)` is NaN, which equals neither 2 (in place) nor 3
  // (dialog), so the address goes to `window.open`. The parameter takes its value from the clicked
  // column 区 and becomes `区=东`.
  jump({ reportId: 2, reportType: 3, params });
  await vi.waitUntil(() => opened.mock.calls.length);
  const [address] = opened.mock.calls[0]!;
  expect(decodeURIComponent(String(address))).toMatch(/\/report-preview\?id=2&区=东$/);

  jump({ reportId: 2, reportType: 3, params, openType: 2 });
  // Two conditions, because the first report stays the page's instance until the second one runs,
  // and the second must also have received the clicked value as its query.
  await vi.waitUntil(() => shown() !== first && shown()?.page.allQuery?.区 === '东');
  // Holds whether the first report is hidden (false) or has no element at all (undefined). The way
  // back below shows that it still runs.
  expect(document.querySelector('[data-report="1"]')?.checkVisibility()).toBeFalsy();
  await page.getByRole('button', { name: '返回 报表1' }).click();
  // The very same object has to return, so going back must neither destroy the first report nor
  // load it again.
  await vi.waitUntil(() => shown() === first);

  const outside: PenetrationConfig = {
    linkType: 2,
    linkUrl: 'https://a.example/',
    openType: 3,
    style: { height: '50%' },
  };
  first!.trigger('_penetrate', { content: outside, values: null });
  const frame = page.getByTitle('https://a.example/');
  // Without `allow-same-origin` the framed page gets an opaque origin and can't reach into the
  // page around it.
  await expect.element(frame).toHaveAttribute('sandbox', 'allow-scripts allow-forms');
  // The link asks for half the height; the bound of 0.4 leaves the dialog some room for its own
  // parts.
  expect(frame.element().clientHeight).toBeGreaterThan(innerHeight * 0.4);
});

test('a live page that its author changes while somebody reads it gets no rows under its old headings', async () => {
  registerViewer('html', () => import('../../documents/html-bi/page/HtmlBiViewer'));
  // Both the record and the answers read `current` when a request comes, so assigning it changes
  // the server without another `serve`.
  let current = 'old';
  const total = { kind: 'value', view: { renderer: 'text' }, query: { source: 's', measures: ['a'] } };
  const setting = () => ({ page: { body_html: `${current}<b data-component-id="a"></b>` }, components: { a: total } });
  const answered: unknown[] = [];
  // Answers only a query made with the hash of the current page and notes that hash; one with an
  // older hash gets a 409 and leaves no trace in `answered`. It serves the single and the batched
  // query alike, so the test doesn't depend on which one the viewer sends.
  const answer = ({ body }: { body: unknown }) => {
    const { resource } = body as { resource: { content_hash: string } };
    if (resource.content_hash !== current) return Response.json({ code: 'content_conflict' }, { status: 409 });
    answered.push(resource.content_hash);
    return { results: { a: { columns: ['a'], data: [[1]] } } };
  };
  serve({
    'GET /api/yqt/report/30/': () => report(30, { type: 30, content_hash: current, setting: setting() }),
    'POST /api/yqt/html-bi-runtime/parameters/': () => ({}),
    'POST /api/yqt/html-bi-runtime/query-batch/': answer,
    'POST /api/yqt/html-bi-runtime/query/': answer,
  });
  const viewer = createRef<ViewerHandle>();
  show(<ReportView ref={viewer} id={30} />);
  await expect.poll(() => answered).toEqual(['old']);
  current = 'new';
  viewer.current!.refresh();
  // The second entry can come only if the viewer has read the record again and asks with its new
  // hash. Had it gone on with the old one, the server would have refused and the list would have
  // stayed at `old`.
  await expect.poll(() => answered).toEqual(['old', 'new']);
});

test('a report that is read again starts anew only where somebody has changed it', async () => {
  // The route returns this variable as it is at the time of the request, so an assignment is a
  // save by somebody else.
  let saved: object = { ...report(1), update_time: '1' };
  serve({ 'GET /api/yqt/report/1/': () => saved });
  function Page() {
    const [revision, setRevision] = useState(0);
    return (
      <>
        <button type="button" onClick={() => setRevision(revision + 1)}>
          again
        </button>
        <ReportView id={1} revision={revision} />
      </>
    );
  }
  show(<Page />);
  await vi.waitUntil(shown);
  const first = shown();
  // Only the time of the change differs. `useReport` blanks `update_time` on both sides before it
  // compares, finds them equal and keeps the record it had, so nothing is built again.
  saved = { ...saved, update_time: '2' };
  await page.getByRole('button', { name: 'again' }).click();
  // The expected outcome is that nothing happens, so the test must wait until the second reading
  // is over; compared at once, the instance would be the same in any case.
  await untilIdle();
  expect(shown()).toBe(first);
  saved = { ...saved, name: 'other' };
  await page.getByRole('button', { name: 'again' }).click();
  // The name does count as a change. The instance may be undefined between the two reports, so
  // being different from `first` is not enough.
  await vi.waitUntil(() => shown() && shown() !== first);
});

test('a dashboard for phones keeps its width at a desk', async () => {
  const setting = { ...report(1).setting, canvas: { width: 320, height: 640 } };
  serve({ 'GET /api/yqt/report/1/': () => report(1, { type: 2, setting }) });
  showRoutes([{ path: '/report-preview', element: <ReportPreview /> }], { at: '/report-preview?id=1' });
  await vi.waitUntil(shown);
  // `offsetWidth` is the width in the layout, before any CSS transform, so scaling the dashboard
  // up would not show here; the element itself must stay 320 wide.
  expect(document.querySelector<HTMLElement>('.lmdashboard-dashboard')!.offsetWidth).toBe(320);
});

test('a form in a window of its own keeps what its author has written, whoever saves it meanwhile', async () => {
  const cells = [{ col: 0, text: '合计', editable: true }];
  const setting = { config: { version: '2.0', sheets: [{ name: 'A', rows: [{ index: 0, cells }] }] } };
  serve({
    'GET /api/yqt/permissions/summary/': () => ({ operationCodes: ['m_report', 'f_report_edit'] }),
    'GET /api/yqt/report/3/': () => report(3, { type: 20, setting }),
  });
  // The rights have to be read after `serve`, which brings the answer, and before the page is
  // shown, which may depend on them.
  await refreshPermissionSummary();
  showRoutes([{ path: '/report-preview', element: <ReportPreview /> }], { at: '/report-preview?id=3' });
  await vi.waitUntil(() => (window.reportInstance as Spreadsheet | undefined)?.data?.getCell(0, 0)?.text === '合计');
  await untilIdle();
  // Counted only once loading has ended, or late requests of the opening would look like an answer
  // to the focus event. This author may edit, and still nothing may be asked, since the cell can
  // be written into.
  const before = calls.length;
  window.dispatchEvent(new Event('focus'));
  await untilIdle();
  expect(calls.slice(before)).toEqual([]);
});

test.each([
  ['an author sees what was saved when he comes back to the window', ['f_dashboard_edit'], '新名'],
  ['a reader keeps what he was looking at', [], '报表1'],
])('%s', async (_, rights, name) => {
  const operationCodes = ['m_dashboard', ...rights];
  serve({ 'GET /api/yqt/permissions/summary/': () => ({ operationCodes }) });
  await refreshPermissionSummary();
  showRoutes([{ path: '/report-preview', element: <ReportPreview /> }], { at: '/report-preview?id=1' });
  await vi.waitUntil(shown);
  await untilIdle();
  // From now on the record has another name. The rights were read before, under the routes that
  // this call replaces.
  serve({ 'GET /api/yqt/report/1/': () => ({ ...report(1), name: '新名' }) });
  window.dispatchEvent(new Event('focus'));
  // For the reader the old title is the expected one, and the poll would pass at its first look;
  // the wait gives a wrong reading time to show itself.
  await untilIdle();
  await expect.poll(() => document.title).toBe(name);
});

// The first record breaks off and doesn't parse; the second is valid JSON but an array and no
// settings object. Both must end in the same message.
test.each(['{"version": 2, "cha', '[]'])(
  'a dashboard whose record is %s says so, and comes with another try',
  async (setting) => {
    serve({ 'GET /api/yqt/report/1/': () => report(1, { setting }) });
    showRoutes([{ path: '/report-preview', element: <ReportPreview /> }], { at: '/report-preview?id=1' });
    await expect.element(page.getByText('报表没有加载出来')).toBeVisible();
    // The default routes have to be back before the button is pressed, or the next try would get
    // the broken record again.
    serve();
    await page.getByRole('button', { name: '重试' }).click();
    await vi.waitUntil(shown);
  },
);

test('of the reports that are chosen one after the other the last one shows, and one runs', async () => {
  let answer!: (record: object) => void;
  // A promise that the test settles by hand, so that report 7 answers after the reader has moved
  // on to report 2.
  const late = new Promise<object>((resolve) => {
    answer = resolve;
  });
  serve({ 'GET /api/yqt/report/7/': () => late, 'GET /api/yqt/report/8/': () => Promise.reject(new Error('gone')) });
  const choices = [1, 2, 1, 7, 2];
  const router = showRoutes([{ path: '/report-preview', element: <ReportPreview /> }], { at: '/report-preview?id=1' });
  const ended: Dashboard[] = [];
  for (const id of choices) {
    const before = shown();
    await router.navigate(`/report-preview?id=${id}`);
    // Report 7 has no answer yet, so waiting for it would never end; the loop goes straight on to
    // 2, as an impatient reader would.
    if (id === 7) continue;
    // The file name tells which report runs, as each is called 报表 with its id.
    await vi.waitUntil(() => shown() && shown()?.options.downloadFileName === `报表${id}`);
    if (before && before !== shown()) ended.push(before);
  }
  // The late answer arrives when 2 is already chosen. The change of id has set `isCurrent` to
  // false for that request in `useReport`, so its record is dropped.
  answer(report(7));
  await untilIdle();
  expect(shown()?.options.downloadFileName).toBe('报表2');
  expect(document.querySelectorAll('.lmdashboard-dashboard')).toHaveLength(1);
  // Replaced dashboards must have left the document; otherwise each choice would leave another one
  // behind.
  expect(ended.every((dashboard) => !dashboard.rootEl.el.isConnected)).toBe(true);
  expect(document.title).toBe('报表2');

  await router.navigate('/report-preview?id=404');
  await expect.element(page.getByText('报表不存在')).toBeVisible();
});

test('the server keeps saved queries and the log; when it doesn’t, readers hear of the query alone', async () => {
  const plan = { id: 5, name: '华东', plan: [{ name: '区', value: '东' }] };
  serve({
    'GET /api/yqt/query_plan/': () => [{ id: 5, plan_name: '华东', plan: JSON.stringify(plan.plan) }],
    'POST /api/yqt/query_plan/': () => ({ id: 6 }),
    'PATCH /api/yqt/query_plan/5/': () => ({}),
    'POST /api/yqt/op_log/': () => Promise.reject(new Error('full')),
  });
  show(<ReportView id={1} />);
  await vi.waitUntil(shown);
  const done = vi.fn();
  shown()!.trigger('query-plan', { ...plan, id: undefined }, 'add', done);
  // Each change waits for its `done` before the next is triggered, which fixes the order that is
  // checked below.
  await vi.waitUntil(() => done.mock.calls.length === 1);
  // `Ftype` 1 marks a plan of which only the name has changed: it goes out as a PATCH with
  // `plan_name` alone, and not with the whole plan.
  shown()!.trigger('query-plan', { ...plan, name: '东', Ftype: '1' }, 'edit', done);
  await vi.waitUntil(() => done.mock.calls.length === 2);
  shown()!.trigger('query-plan', plan, 'delete', done); // this server knows no such call
  shown()!.trigger('toolbar_search', [{ name: '区', value: '东' }]);
  await vi.waitUntil(
    () => calls.some(({ method }) => method === 'DELETE') && calls.some(({ path }) => /op_log/.test(path)),
  );
  // Adding passes on the new id, 6; renaming calls `done` without an argument. The failed deletion
  // makes no third entry, because `done` hears of success alone.
  expect(done.mock.calls).toEqual([[6], []]);
  const sent = calls.filter(({ method }) => ['POST', 'PATCH'].includes(method)).map(({ body }) => body);
  expect(sent).toEqual([
    { plan: '[{"name":"区","value":"东"}]', plan_name: '华东', report: 1 },
    { plan_name: '东' },
    { report: 1, report_name: '报表1', content: '使用了参数查询【区:东】' },
  ]);
  // The reader hears of the plan that stays, not of the log.
  await expect.element(page.getByText('请求的资源不存在')).toBeVisible();
  // Two requests have failed, the deletion and the log, but `logUse` swallows its failure, so a
  // single message remains.
  expect(document.querySelectorAll('.ant-message-notice')).toHaveLength(1);
});

test('inside an application a link stays in the window and under its identity', async () => {
  // `withIdentity` takes the identity from the address of the page itself, so `sid` must stand
  // there as well as in the route that is shown.
  location.hash = '#/pcAppShow?id=1&sid=s9';
  showRoutes([{ path: '/pcAppShow', element: <PcAppShow /> }], { at: '/pcAppShow?id=1&mode=app&sid=s9' });
  await vi.waitUntil(shown);
  expect(shown()?.page.previewType).toBe('app');
  jump({ reportId: 2, reportType: 3, openType: 2 });
  await vi.waitUntil(() => location.hash.includes('id=2'));
  // `share_uid` comes from `getShareUID` when the address is built; `sid` is then copied over by
  // `withIdentity`, which appends it at the end.
  expect(location.hash).toBe('#/report-preview?id=2&share_uid=s9&sid=s9');
  // The identity must not stay in the address for the tests that follow: one of them expects a
  // link that ends right after `id=2`.
  location.hash = '';
});

test('a spreadsheet report opens with its rows, asks again and leads on', async () => {
  const read = vi.fn(() => ({ columns: ['region', 'city', 'quantity', 'amount'], data: [['North', 'Ash', 2, 10]] }));
  serve({
    'GET /api/yqt/report/3/': () => ({ ...salesByRegion[0], id: 3 }),
    'POST /api/yqt/datasheet/107/data/': read,
  });
  const ref = createRef<ViewerHandle>();
  show(<ReportView ref={ref} id={3} />);
  const workbook = () => window.reportInstance as Spreadsheet | undefined;
  await vi.waitUntil(() => workbook()?.data?.getCell(2, 1)?.text === 'Ash');
  ref.current!.refresh();
  await vi.waitUntil(() => read.mock.calls.length === 2);

  // The clicked row, `{}`, has no such column. The parameter is then left out altogether, so the
  // address ends after the id and carries no empty value.
  const params: PenetrationConfig['params'] = [{ key: '区', type: 1, value: '没有' }];
  workbook()!.sheet.trigger('penetrate', { reportId: 2, params }, {});
  await vi.waitUntil(() => opened.mock.calls.length);
  expect(String(opened.mock.calls[0]?.[0])).toMatch(/report-preview\?id=2$/);
});

test.each([
  ['a report is shown anew', {}],
  ['a form keeps what is written into it', { editable: true }],
])('in another language %s', async (_, cell) => {
  const sheets = [{ name: 'A', rows: [{ index: 0, cells: [{ col: 0, text: '合计', ...cell }] }] }];
  const setting = { config: { version: '2.0', sheets }, data: { dataConfig: [] } };
  serve({ 'GET /api/yqt/report/3/': () => report(3, { type: 20, setting }) });
  show(<ReportView id={3} />);
  const workbook = () => window.reportInstance as Spreadsheet | undefined;
  const isShown = () => workbook()?.data?.getCell(0, 0)?.text === '合计';
  await vi.waitUntil(isShown);
  const first = workbook();
  await i18n.changeLanguage('en');
  // The old workbook shows the text too, so `isShown` would be true at once; the change of
  // language has to be over before the instances are compared.
  await untilIdle();
  await vi.waitUntil(isShown);
  // An editable cell makes the report a form, which must keep its workbook and what was written
  // into it. Without one, a new workbook is expected.
  expect(workbook() === first).toBe('editable' in cell);
});

test('a button that runs tasks asks first, and says when they have begun', async () => {
  serve({
    'GET /api/yqt/report/3/': () => ({ ...salesByRegion[0], id: 3 }),
    'POST /api/yqt/datasheet/107/data/': () => ({ columns: ['region'], data: [['North']] }),
    'POST /api/yqt/etl_task/batch_run/': () => ({}),
  });
  show(<ReportView id={3} />);
  const workbook = () => window.reportInstance as Spreadsheet | undefined;
  await vi.waitUntil(() => workbook()?.data?.name);
  const press = (button: object) => workbook()!.sheet.trigger('toolbar-event', { type: 8, text: '入库', ...button });
  // Event 3 is not the one that runs tasks, so `runTasks` returns before it asks. The sole request
  // `[4, 7]` at the end confirms that this press started nothing.
  press({ eventType: 3, task: [4] });
  press({ eventType: 4, task: [4, 7] });
  await expect.element(page.getByText('“入库”将执行 2 个任务')).toBeVisible();
  const sent = () => calls.filter(({ path }) => path.includes('batch_run')).map(({ body }) => body);
  expect(sent()).toEqual([]);
  // Ant Design puts a space between the two characters of a Chinese button label, hence the
  // optional one in the pattern.
  await page.getByRole('button', { name: /确\s?定/ }).click();
  await expect.element(page.getByText('任务已开始执行')).toBeVisible();
  expect(sent()).toEqual([{ ids: [4, 7] }]);
});

test('the datasets of a report answer in their order; one that fails says so, while the report is there', async () => {
  serve({
    'POST /api/yqt/datasheet/11/data/': () => ({ columns: ['a'], data: [[1]] }),
    'POST /api/yqt/datasheet/12/data/': () => Promise.reject('表已删除'),
  });
  // `onUpdateData` needs no workbook, but its messages go through `feedback?.`, which says nothing
  // while there is none; so something is shown first.
  show('报表');
  await expect.element(page.getByText('报表')).toBeVisible();
  const datasets = [
    { id: 12, name: '客户', type: 4 },
    { id: 11, name: '订单', type: 5 },
  ];
  const answers = [
    { name: '客户', response_data: { columns: [], data: [] }, isFailed: true },
    { name: '订单', response_data: { columns: ['a'], data: [[1]] } },
  ];
  const values = [{ name: '区', value: ['东', '南'] }];
  // With the signal aborted the answers are the same, but `tell` returns before it speaks, since
  // nobody waits for these rows any more.
  expect(await onUpdateData(datasets, values, undefined, { gone: AbortSignal.abort() })).toEqual(answers);
  expect(document.querySelector('.ant-message-notice')).toBeNull();
  expect(await onUpdateData(datasets, values)).toEqual(answers);
  await expect.element(page.getByText('表已删除')).toBeVisible();
  const [first, second] = calls.slice(-2).map(({ body }) => body);
  // The array is joined to `东,南`. A UUID has 36 characters, and 32 without its four hyphens.
  expect(first).toEqual({ params: [{ name: '区', value: '东,南' }], rid: expect.stringMatching(/^\w{32}$/) });
  // `rid` is made once for each call of `onUpdateData`, so all datasets of one round carry the
  // same one.
  expect(second).toEqual(first);
});

test('a report finds a column of which somebody has changed the name, also for the choices of its query', async () => {
  const column = { o_name: '大区', name: '区域', data_type: 3, valid: true };
  const rows = { columns: ['区域'], data: [['华东']] };
  serve({
    'POST /api/yqt/datasheet/12/data/': () => rows,
    'GET /api/yqt/datasheet/12/': () => ({ id: 12 }),
    'POST /api/yqt/datasheet/11/data/': ({ body }) => {
      // A request without names gets every column. One that asks only for the old name gets
      // nothing, which is what forces the second reading.
      const { names = ['区域'] } = body as { names?: string[] };
      return names.includes('区域') ? rows : { columns: [], data: [] };
    },
    'GET /api/yqt/datasheet/11/': () => ({ id: 11, name: '订单', columns: [column] }),
  });
  const orders = { id: 11, name: '订单', type: 4, columns: [{ name: '大区' }], __paramOptionNames: ['大区'] };
  const response_data = { columns: ['区域', '大区'], data: [['华东', '华东']] };
  // The rows come as 区域 while the design knows 大区. The name is missing, so the sheet is read;
  // there 大区 is the name in the source, and the column is added a second time under it.
  expect(await onUpdateData([orders])).toEqual([{ name: '订单', response_data }]);
  // A report that lists no columns can't tell what is missing, so the sheet is asked for along
  // with the rows.
  expect(await onUpdateData([{ ...orders, columns: undefined }])).toEqual([{ name: '订单', response_data }]);
  const forQuery = calls.length;
  expect(await onUpdateData([orders], [], 'params')).toEqual([{ name: '订单', response_data }]);
  const asked = calls.slice(forQuery).flatMap(({ method, body }) => (method === 'POST' ? [body] : []));
  // The first request uses the designed name and comes back empty; the sheet then translates 大区 to
  // 区域, and only that name is asked for again.
  expect(asked).toMatchObject([{ names: ['大区'] }, { names: ['区域'] }]); // and never all columns of it
  // A sheet that doesn't tell its columns still gives its rows.
  expect(await onUpdateData([{ ...orders, id: 12 }])).toEqual([{ name: '订单', response_data: rows }]);
  // It had been designed with one name, saved with the next, and there is a third one now.
  const saved = { ...orders, columns: [{ name: '地区', o_name: '大区' }] };
  // One column under three names: 区域 as it is now, 地区 as it was when the report was saved, and 大区
  // as it is in its source.
  const all = { columns: ['区域', '地区', '大区'], data: [['华东', '华东', '华东']] };
  expect(await onUpdateData([saved])).toEqual([{ name: '订单', response_data: all }]);
  // Names that it doesn't mention cost nothing.
  const before = calls.length;
  const [answer] = await onUpdateData([saved], [], undefined, { mentions: () => false });
  // With nothing mentioned, no name counts as missing: the rows cost one request, the sheet isn't
  // read, and no column is added under another name.
  expect([answer!.response_data.columns, calls.length]).toEqual([['区域'], before + 1]);
});

test('a report whose rows are refused says so for as long as they are missing, and offers no other try', async () => {
  let isRefused = true;
  serve({
    'GET /api/yqt/report/3/': () => ({ ...salesByRegion[0], id: 3 }),
    'POST /api/yqt/datasheet/107/data/': () =>
      isRefused ? Response.json({}, { status: 403 }) : { columns: ['region'], data: [['North']] },
  });
  const ref = createRef<ViewerHandle>();
  show(<ReportView ref={ref} id={3} />);
  const notice = page.getByText('没有查看“orders”数据的权限');
  await expect.element(notice).toBeVisible();
  // A 403 sets `isDenied`, and asking again would not help a reader without the right, so the
  // notice has no button.
  expect(page.getByRole('alert').getByRole('button').elements()).toHaveLength(0);
  isRefused = false;
  ref.current!.refresh();
  await expect.element(notice).not.toBeInTheDocument();
  // What is asked for besides, as for a batch of files, changes nothing of what is seen.
  isRefused = true;
  // This request is refused as well, but it is made beside the report on show: the caller gets the
  // error, and the notice must not come back.
  await expect((window.reportInstance as Spreadsheet).requestData([])).rejects.toThrow('orders');
  await untilIdle();
  expect(notice.elements()).toHaveLength(0);
});

test('a report that takes masked names together says so above its figures', async () => {
  const masked_columns = { region: { mask_type: 'masking_rule' } };
  // Two rows read `王*` and can't be told apart, so grouping by region adds up figures that may
  // belong to different names.
  const rows = { columns: ['region', 'amount'], data: ['王*', '王*', '李*'].map((name) => [name, 5]), masked_columns };
  serve({
    'GET /api/yqt/report/3/': () => ({ ...salesByRegion[0], id: 3 }),
    'POST /api/yqt/datasheet/107/data/': () => rows,
  });
  show(<ReportView id={3} />);
  await expect.element(page.getByText('“region”已脱敏，同一个名称可能属于多个对象')).toBeVisible();
});

test('above a report, refused rows and lost ones are named apart', async () => {
  // A mixed list: only `wages` is denied, so each dataset must stand under its own reason and not
  // under one shared message.
  show(<LostData datasets={[{ name: 'wages', isDenied: true }, { name: 'orders' }]} onRetry={vi.fn()} />);
  await expect.element(page.getByText('没有查看“wages”数据的权限')).toBeVisible();
  await expect.element(page.getByText('“orders”的数据没有加载出来')).toBeVisible();
});
