/*
 * Runs the whole designer page in a browser against a fake server, to prove that work is neither
 * lost nor written over unasked. The variable stored plays the record on the server: GET answers
 * with it, PATCH merges into it, and a test assigns to it directly to act as a colleague. Tests
 * usually call serve, open the page, move the card with nudge and then look at stored or at the
 * list of writes. The horizontal place of card a tells which state was saved.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { titled, widget } from '../../../../sample-server/data/reports/records';
import type { DashboardConfig } from '../../../contracts/dashboard';
import { runSessionSteps } from '../../../shell/core/session';
import { storage } from '../../../shell/core/storage';
import { i18n } from '../../../shell/core/translations';
import { hasUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import { fakeHost, fakeServer, showRoutes } from '../../../shell/ui/testUi';
import ChartDesignerPage from './ChartDesigner';
import { openReport } from './load';

const PATH = '/api/yqt/report/7/';
/**
 * Card a begins at x 10 and an arrow key moves it by 1, so 11 and 12 below stand for one and two
 * nudges.
 */
const setting = {
  version: 2,
  appearanceVersion: 2,
  charts: [widget('a', 'IndicatorCard', titled('销售额'))],
  layout: { mode: 'free', items: { a: { x: 10, y: 10, width: 300, height: 200 } } },
};

interface Stored {
  name: string;
  type: number;
  setting: unknown;
  version?: number;
}
let stored: Stored;
/**
 * Collects the addresses given to window.open, which is replaced so that no real window appears.
 */
const opened = vi.fn();

beforeEach(() => {
  // A new record for each test. The setting inside is shared, so tests replace it and don't alter
  // it in place.
  stored = { name: '看板', type: 3, setting };
  vi.spyOn(window, 'open').mockImplementation((address) => {
    opened(String(address));
    return null;
  });
  opened.mockClear();
  fakeHost({});
});

/** The server keeps what it gets. `hold` lets it answer a write later. */
function serve(hold: (body: Partial<Stored>) => Promise<unknown> = async () => {}) {
  // A call is listed before its handler has answered, so writes() counts a PATCH that is still
  // held back.
  const calls = fakeServer({
    [`GET ${PATH}`]: () => ({ id: 7, ...stored }),
    [`PATCH ${PATH}`]: async ({ body }) => {
      // Nothing is stored until hold is done, and if it throws, the record stays as it was.
      await hold(body as Partial<Stored>);
      // Merges by key: a body without a name leaves the stored name alone.
      Object.assign(stored, body);
      return {};
    },
  });
  return { calls, writes: () => calls.filter(({ method }) => method === 'PATCH').map(({ body }) => body as Stored) };
}

/** The name of a button begins with that of its icon. */
const button = (name: string) => page.getByRole('button', { name: new RegExp(`${name}$`) });
const name = () => page.getByRole('textbox', { name: '看板名称' });
const placeOf = (config: unknown) => (config as DashboardConfig).layout.items.a!.x;

/** Moves the card by the arrow keys. */
async function nudge(): Promise<void> {
  // The click selects the card, which the arrow key then moves.
  await page.getByTitle('销售额').click();
  await userEvent.keyboard('{ArrowRight}');
}
const designer = (
  <div style={{ height: 700 }}>
    <ChartDesignerPage />
  </div>
);
const openDesigner = () =>
  showRoutes(
    [
      { path: '/chart-designer', element: designer },
      { path: '*', element: null },
    ],
    { at: '/chart-designer?id=7' },
  );

test('a dashboard that could not be read is not replaced by an empty one', async () => {
  // No route is served, so reading the report fails.
  const calls = fakeServer({});
  openDesigner();
  await expect.element(page.getByText('加载报表失败')).toBeVisible();
  // The shortcut is tried as well as the button, since either could start a write.
  await userEvent.keyboard('{Control>}s{/Control}');
  expect(button('保存').query()).toBeNull();
  expect(calls.every(({ method }) => method === 'GET')).toBe(true);
  // From here the server answers, so the retry can show the dashboard.
  serve();
  await button('重试').click();
  await expect.element(page.getByTitle('销售额')).toBeVisible();
});

test('a setting that is damaged is not replaced either', async () => {
  // JSON that is cut off: the request succeeds, but openReport throws, which leads to a different
  // message from that of a failed request.
  stored.setting = '{"version": 2, "charts": [';
  serve();
  openDesigner();
  await expect.element(page.getByText('无法读取该看板的配置')).toBeVisible();
});

test('of two writes the one that was asked for last stays, however late the first one is answered', async () => {
  // Becomes the function that lets the first write finish; later writes are answered at once.
  let answer = () => {};
  const { writes } = serve(() =>
    writes().length === 1 ? new Promise<void>((resolve) => (answer = resolve)) : Promise.resolve(),
  );
  openDesigner();
  await nudge();
  await userEvent.keyboard('{Control>}s{/Control}');
  await expect.poll(() => writes().length).toBe(1);
  // The second change and the new name come while the first write is still waiting, so x is 12 by
  // the second save.
  await nudge();
  await name().fill('新名称');
  await userEvent.keyboard('{Control>}s{/Control}');
  // The first write is answered only after the second was asked for, which is the order that could
  // let older work win.
  answer();
  await expect.poll(() => writes().length).toBe(2);
  await expect.poll(() => [stored.name, placeOf(stored.setting)]).toEqual(['新名称', 12]);
  expect(writes()[0]).toMatchObject({ type: 3, version: 2 });
  // The name had not been changed at the first save, so it is not sent.
  expect(writes()[0]).not.toHaveProperty('name');
  await expect.element(page.getByText('有未保存的修改')).not.toBeInTheDocument();
});

test('toolbar, panels and widgets follow another language, and the work stays with its steps', async () => {
  serve();
  openDesigner();
  await nudge();
  // A second step after the nudge, from 300 to 320, so that one undo can be told from two.
  await page.getByRole('spinbutton', { name: '宽度' }).first().fill('320');
  await i18n.changeLanguage('en');
  await expect.element(page.getByRole('region', { name: 'Settings of the dashboard' })).toBeVisible();
  // After the change of language the settings of the dashboard are shown, so the card is selected
  // again to read its width. Its title is the author's own text and stays Chinese.
  await page.getByTitle('销售额').click();
  await expect.element(page.getByRole('spinbutton', { name: 'Width' }).first()).toHaveValue('320');
  for (const name of ['Copy', 'Zoom in']) await expect.element(button(name)).toBeVisible();
  // Takes back the width alone; the nudge stays, hence 11 in the save below.
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect.element(page.getByRole('spinbutton', { name: 'Width' }).first()).toHaveValue('300');
  await button('Save').click();
  await expect.poll(() => placeOf(stored.setting)).toBe(11);
});

test('a preview saves first, and needs a name', async () => {
  stored.name = '';
  const { writes } = serve();
  openDesigner();
  await nudge();
  await button('保存并预览').click();
  await expect.element(page.getByText('请输入图表名称')).toBeVisible();
  // The missing name stops the preview before anything is written.
  expect(writes()).toHaveLength(0);
  await name().fill('周报');
  await button('保存并预览').click();
  await expect.poll(() => opened.mock.calls.flat().join()).toContain('/pcAppShow?id=7');
  expect(stored).toMatchObject({ name: '周报', setting: { name: '周报', config: { reportType: 3 } } });
});

test('what a colleague has saved meanwhile goes only when the author says so', async () => {
  const { writes } = serve();
  openDesigner();
  await nudge();
  // The colleague has removed the very card that was moved, so the two states can't simply be
  // joined.
  stored.setting = { ...setting, charts: [] };
  await button('保存').click();
  await page.getByRole('dialog').getByRole('button', { name: '取消' }).click();
  expect(writes()).toHaveLength(0);
  await expect.element(page.getByText('有未保存的修改')).toBeVisible();
});

const withAnother = {
  ...setting,
  charts: [...setting.charts, widget('b', 'IndicatorCard', titled('客户数'))],
  layout: { mode: 'free', items: { ...setting.layout.items, b: { x: 400, y: 10, width: 300, height: 200 } } },
};

test('a widget that a colleague adds meanwhile is there with the next save, and no step back takes it away', async () => {
  const { writes } = serve();
  openDesigner();
  await nudge();
  // Card b is new and card a untouched, so both changes fit together without a question.
  stored.setting = withAnother;
  await button('保存').click();
  await expect.element(page.getByTitle('客户数')).toBeVisible();
  // The undo moves a back to 10 but must not remove b, which came from the server and was no step
  // of this author.
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(page.getByText('有未保存的修改')).toBeVisible();
  await button('保存').click();
  await expect.poll(() => writes().map((body) => placeOf(body.setting))).toEqual([11, 10]);
  expect((stored.setting as DashboardConfig).charts.map(({ id }) => id)).toEqual(['a', 'b']);
});

test('what was not saved when the login ended is there again, and is not written over newer work unasked', async () => {
  storage.setJSON('user', { id: 1 });
  serve();
  const router = openDesigner();
  await nudge();
  await page.getByRole('button', { name: '编辑', exact: true }).click();
  // Flips a switch in the editor and leaves the editor open, so this change is not yet on the
  // canvas when the login ends.
  await page.getByRole('dialog').getByRole('switch').first().click();
  await runSessionSteps('expiry');
  // Leaving for another route removes the page; what comes back later can't be from its memory.
  await router.navigate('/elsewhere');
  await expect.element(page.getByTitle('销售额')).not.toBeInTheDocument();
  const colleague = { ...setting, charts: [] };
  stored.setting = colleague;
  await router.navigate(-1);
  await expect.element(page.getByText('有未保存的修改')).toBeVisible();
  await button('保存').click();
  await page.getByRole('dialog').getByRole('button', { name: '取消' }).click();
  // Compared by identity: a write would have put another object here, even one with equal content.
  expect(stored.setting).toBe(colleague);
  await button('保存').click();
  await page.getByRole('button', { name: '覆盖并保存' }).click();
  // The move shows in the layout; the check of the charts below is for the switch, as a move alone
  // leaves them equal.
  await expect.poll(() => placeOf(stored.setting)).toBe(11);
  // With what was done in the open editor.
  expect((stored.setting as DashboardConfig).charts).not.toEqual(
    openReport({ id: 7, name: '', type: 3, setting }).charts,
  );
});

test('what was left when the login ended joins what a colleague has added since', async () => {
  storage.setJSON('user', { id: 1 });
  serve();
  openDesigner();
  await nudge();
  await expect.element(page.getByText('有未保存的修改')).toBeVisible();
  await runSessionSteps('expiry');
  stored.setting = withAnother;
  openDesigner(); // in another window
  await expect.element(page.getByTitle('客户数')).toBeVisible();
  // Two designers are now on the page, and the last button belongs to the one opened second.
  await button('保存').last().click();
  await expect.poll(() => placeOf(stored.setting)).toBe(11);
  expect((stored.setting as DashboardConfig).charts.map(({ id }) => id)).toEqual(['a', 'b']);
});

test('a save that is refused keeps the work, and says so', async () => {
  serve(async () => {
    // Thrown before the body is merged, so the server keeps the old state.
    throw new Error('403');
  });
  openDesigner();
  await nudge();
  await button('保存').click();
  await expect.element(page.getByText('保存失败')).toBeVisible();
  await expect.element(page.getByText('有未保存的修改')).toBeVisible();
  await expect.element(page.getByTitle('销售额')).toBeVisible();
});

test('work in an open editor of a widget is asked about too', async () => {
  serve();
  openDesigner();
  await page.getByTitle('销售额').click();
  await page.getByRole('button', { name: '编辑', exact: true }).click();
  // An editor that is merely open holds no work yet.
  expect(hasUnsavedChanges()).toBe(false);
  const editor = page.getByRole('dialog');
  await editor.getByRole('button', { name: '标题', exact: true }).last().click();
  await editor.getByRole('switch').first().click();
  await expect.poll(hasUnsavedChanges).toBe(true);
  // Undoing the one change inside the editor makes it clean again, so the warning has to go too.
  await editor.getByRole('button', { name: '撤销' }).click();
  await expect.poll(hasUnsavedChanges).toBe(false);
});
