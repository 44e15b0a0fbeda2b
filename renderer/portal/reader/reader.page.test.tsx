/*
 * Drives the whole portal page in a browser against faked server answers: tabs, tree, refusals,
 * retries and links posted by reports. Before each test the kept tabs are dropped, the answers are
 * built anew and the page is shown. Tests then replace single answers and click on, so an answer
 * has to be replaced before the step that asks for it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { untilIdle, untilSteady } from '../../../e2e/kit/quiet';
import type { Dashboard } from '../../contracts/dashboard';
import { auth } from '../../shell/core/auth';
import { closePages, fakeServer, show } from '../../shell/ui/testUi';
import { registerViewer } from '../../shell/ui/viewers';
import DataPortal from './DataPortal';
import { resetDataPortalTabStateCache } from './tabState';

// In the application routes.tsx does this; here DataPortal is shown directly, without the routes.
registerViewer('dashboard', () => import('../viewers/LMChartShowPage'));

/**
 * Ids 1 to 3 equal their pc_src, so one number serves for the entry, its rights and its report.
 * The first is the home page, the others stand in the tree.
 */
const entries = [
  ...['首页', '销售', '库存'].map((name, place) => ({ id: place + 1, name, type: 1, pc_src: place + 1 })),
  { id: 4, name: '链接', type: 4, pc_src: `${location.origin}/#/report-preview?id=2` },
];
/**
 * Named differently from its entry, so that a search for "首页" finds the entry and not the report.
 */
const report = (id: number) => ({
  ...{ id, name: `报表${id}`, type: 3 },
  setting: { version: 2, canvas: {}, charts: [], layout: { items: {} } },
});
/**
 * A function, since the body of a Response can be read only once.
 */
const refusal = () => Response.json({ detail: 'refused' }, { status: 403 });

/**
 * Tests change this object after fakeServer has received it, and count on the change taking
 * effect.
 */
let answers: Parameters<typeof fakeServer>[0];
let calls: ReturnType<typeof fakeServer>;
beforeEach(() => {
  resetDataPortalTabStateCache();
  localStorage.setItem('list_beside_reports', 'shown');
  auth.set({ userProfile: { username: 'demo', yqt_type: 2 } });
  answers = {
    'GET /api/yqt/portal/homepage/': () => ({ data: entries.slice(0, 1) }), // one of the wrappings of a list
    'GET /api/yqt/portal/folder/tree/': () => ({ id: 30, name: '', subs: [], items: entries.slice(1) }),
    'GET /api/yqt/portal/favorite/': () => ({ results: [] }),
  };
  for (const entry of entries) {
    answers[`GET /api/yqt/portal/${entry.id}/`] = () => entry;
    answers[`GET /api/yqt/permissions/item/${entry.id}/`] = () => ({ data: { read: true } });
    answers[`GET /api/yqt/report/${entry.id}/`] = () => report(entry.id);
  }
  calls = fakeServer(answers);
  show(<DataPortal />);
});

const node = (name: string) => page.getByRole('tree').getByText(name);
const tab = (name: string) => page.getByRole('tab', { name, exact: true });
/** The dashboard in a tab, also in one behind the others. */
const drawn = (name: string) =>
  vi.waitUntil(() => document.querySelector(`[aria-label="${name}"] .yqt-viewer-dashboard`));

test('while the catalogue is read for the first time, the page beside it says so', async () => {
  await expect.element(tab('首页')).toBeVisible();
  closePages();
  // The tabs are kept in the store and outlive closePages; without this they would come back with
  // the second page.
  resetDataPortalTabStateCache();
  // Never settles, so the loading state lasts for as long as the checks need it.
  answers['GET /api/yqt/portal/folder/tree/'] = () => new Promise(() => {});
  show(<DataPortal />);
  await expect.element(node('数据门户')).toBeVisible();
  await expect.element(page.getByText('正在加载')).toBeVisible();
});

test('of two quick clicks the last one counts, and a late answer fills its own tab', async () => {
  // Set only when the request for entry 2 arrives, which is why the test waits for it before
  // calling it.
  let answer!: (entry: object) => void;
  answers['GET /api/yqt/portal/2/'] = () => new Promise((resolve) => (answer = resolve));
  await expect.element(tab('首页')).toHaveAttribute('aria-selected', 'true');
  await node('销售').click();
  await node('库存').click();
  await drawn('库存');
  await vi.waitUntil(() => answer);
  // "销售" was clicked first but is answered last: it must be drawn in its own tab while "库存" stays
  // selected.
  answer(entries[1]!);
  await drawn('销售');
  await expect.element(tab('库存')).toHaveAttribute('aria-selected', 'true');
  // Calls still under way would otherwise be counted as caused by the next click.
  await untilSteady(() => calls.length);
  const before = calls.length;
  await tab('销售').click();
  await expect.element(tab('销售')).toHaveAttribute('aria-selected', 'true');
  await untilIdle();
  // Going back to a tab that is kept alive asks the server for nothing.
  expect(calls).toHaveLength(before);
});

test('what was forbidden goes with the next refresh, and what could not be read offers another try', async () => {
  await drawn('首页');
  // First only the report is refused, later the entry itself; each has its own text.
  answers['GET /api/yqt/report/1/'] = refusal;
  await page.getByRole('button', { name: '刷新', exact: true }).click();
  await expect.element(page.getByText('您没有查看此报表的权限')).toBeVisible();
  answers['GET /api/yqt/portal/1/'] = refusal;
  await page.getByRole('button', { name: '刷新', exact: true }).click();
  await expect.element(page.getByText('您没有查看此内容的权限')).toBeVisible();

  // Keeps the working answer, to put it back before the retry.
  const { 'GET /api/yqt/portal/2/': read } = answers;
  answers['GET /api/yqt/portal/2/'] = () => Response.json({}, { status: 502 });
  await node('销售').click();
  // Ant Design puts a blank between two Chinese characters on a button, so the pattern allows one.
  const retry = page.getByRole('region', { name: '销售' }).getByRole('button', { name: /重\s?试/ });
  await expect.element(retry).toBeVisible();
  answers['GET /api/yqt/portal/2/'] = read!;
  await retry.click();
  await drawn('销售');
});

test('an entry to which the server knows no rights is open to all its readers', async () => {
  answers['GET /api/yqt/permissions/item/2/'] = () => Response.json({}, { status: 404 });
  await node('销售').click();
  await drawn('销售');
  // The 404 must not show up as an error message either.
  expect(document.querySelector('.ant-message-error')).toBeNull();
});

test('a link of a report opens beside it, one of another site or a script opens nothing', async () => {
  await drawn('首页');
  const post = (url: string, origin = location.origin) =>
    window.dispatchEvent(new MessageEvent('message', { origin, data: { type: 'open-url', name: '明细', url } }));
  // All three messages bear the same name, so the count of two tabs below shows that this one and
  // the next opened nothing.
  post(`${location.origin}/report-preview?id=3`, 'https://evil.example');
  post('javascript:alert(1)');
  post(`${location.origin}/report-preview?id=2&区=东`);
  await expect.element(tab('明细')).toHaveAttribute('aria-selected', 'true');
  await drawn('明细');
  // The id chooses the report and is gone from the query; the other parameter reaches the
  // dashboard.
  await expect.poll(() => (window.reportInstance as Dashboard | undefined)?.page.allQuery).toEqual({ 区: '东' });
  expect(page.getByRole('tab').elements()).toHaveLength(2);

  // The key handler sits on the tab button, so that must have the focus before Delete is pressed.
  (tab('明细').element() as HTMLElement).focus();
  await userEvent.keyboard('{Delete}');
  await expect.element(tab('首页')).toHaveFocus();
  expect(page.getByRole('tab').elements()).toHaveLength(1);
  // Drawn as a dashboard in this document: drawn would not find it inside a frame.
  await node('链接').click(); // an outside address that leads back here
  await drawn('链接');
});
