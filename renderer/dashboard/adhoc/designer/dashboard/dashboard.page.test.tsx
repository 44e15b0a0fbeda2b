/*
 * Tests the dashboard designer in a real browser, from clicks and keys to the stored
 * configuration. `Host` plays the owner of the page: it notes each change in `now` and `stored`
 * and passes it back as a prop. The tests act on the screen and then read `now` through `pc` and
 * `chartOf`. Before each test the record, the fake server and the page are set up anew.
 */
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { place, widget } from '../../../../../sample-server/data/reports/records';
import type { DashboardConfig } from '../../../../contracts/dashboard';
import type { DashboardPageConfig } from '../../../../contracts/workspace';
import { auth } from '../../../../shell/core/auth';
import { fakeServer, show } from '../../../../shell/ui/testUi';
import { readSetting } from '../../../records/read';
import type { ComponentPage } from '../../chart/component';
import { createDashboardPage, withDevice } from '../../dashboards/pageConfig';
import { orders, queryOf } from '../../testQuery';
import DashboardPage from './DashboardPage';

/**
 * The one component page offered among the resources. The filter test puts it on the dashboard
 * twice.
 */
const regions = {
  ...{ id: 'regions', name: '大区金额', hidden: false, pageKind: 'component' },
  config: {
    ...{ chartType: 'Bar', chartProperties: {}, componentStyle: {}, view: {} },
    query: queryOf({ rows: ['大区'], measures: ['金额'] }),
  },
} as ComponentPage;

/**
 * The default tab is the one that gets deleted below, so the default has to move to the other.
 */
const tabs = {
  defaultActiveId: 'one',
  items: [
    { id: 'one', title: '甲', order: 0 },
    { id: 'two', title: '乙', order: 1 },
  ],
};
/**
 * A text, a picture without a file, a tab container, and a text inside its first tab.
 */
const setting = {
  ...{ version: 2, appearanceVersion: 2, canvas: { width: 1920, height: 1080 } },
  charts: [
    widget('text', 'Label', { chartConfig: { content: { text: '销售' }, textStyle: { fontSize: '60px' } } }),
    widget('picture', 'ImageData', {}),
    widget('tabs', 'BiTabContainer', { chartConfig: { biTabConfig: tabs } }),
    widget('inside', 'Label', { chartConfig: { content: { text: '里面' } } }),
  ],
  layout: {
    mode: 'free',
    items: {
      text: place(40, 40, 400, 120),
      picture: place(40, 200, 400, 300),
      tabs: place(600, 40, 900, 480),
      inside: place(0, 0, 300, 60, { parentId: 'tabs', slotId: 'one' }),
    },
  },
};

/**
 * The newest configuration. It is replaced with each change, so the helpers below read it afresh
 * on each call instead of keeping a chart.
 */
let now: DashboardPageConfig;
const stored = vi.fn<(config: DashboardPageConfig, key?: string, joins?: 'always') => void>();
const pc = (): DashboardConfig => now.deviceConfigs.pc;
const chartOf = (id: string) => pc().charts.find((chart) => chart.id === id)!;

function Host() {
  const [config, setConfig] = useState(now);
  const nothing = () => {};
  return (
    <DashboardPage
      page={{ id: 'board', name: '看板', hidden: false, pageKind: 'dashboard', config }}
      componentPages={[regions]}
      dataSets={[orders]}
      dataSetsLoading={false}
      finishing={{ current: undefined }}
      {...{ onUndo: nothing, onRedo: nothing, onDevice: nothing, onAddData: nothing, onEditComponent: nothing }}
      onConfigChange={(next, key, joins) => {
        // Set before React renders again, so that a test can read the change right after the key
        // or click that made it.
        now = next;
        stored(next, key, joins);
        setConfig(next);
      }}
    />
  );
}

/** A click between two letters of a text: its widget takes no pointer itself. */
async function clickInto(text: string): Promise<void> {
  const element = page.getByText(text, { exact: true });
  const letters = document.createRange();
  letters.selectNodeContents(element.element());
  // The position is counted from the element's corner, while the letters may begin further in.
  // Half the width of two equal letters is the gap between them, so the caret lands in the middle
  // of 销售.
  const [around, inside] = [element.element().getBoundingClientRect(), letters.getBoundingClientRect()];
  const position = { x: inside.x - around.x + inside.width / 2, y: inside.y - around.y + inside.height / 2 };
  await element.click({ position, force: true });
}
/**
 * Picks an entry from the "more" menu of the selected widget's toolbar.
 */
const tool = async (name: string) => {
  await page.getByRole('toolbar', { name: '组件工具' }).getByRole('button', { name: '更多' }).click();
  await page.getByRole('menuitem', { name, exact: true }).click();
};

beforeEach(async () => {
  auth.set({ userProfile: { username: 'demo' } });
  // The record goes through `readSetting`, as the canvas works with what that gives and not with
  // the raw setting.
  now = withDevice(createDashboardPage(), 'pc', readSetting(setting));
  stored.mockClear();
  // Stands before the page is shown, since the charts may ask for data as soon as they are drawn.
  fakeServer({
    'POST /api/yqt/datasheet/101/analysis_data/': () => ({ columns: ['大区', '金额'], data: [['华东', 3]] }),
  });
  show(
    <div style={{ display: 'grid', height: 760 }}>
      <Host />
    </div>,
  );
  // The text is drawn by the canvas, so once it is visible the board is ready for clicks.
  await expect.element(page.getByText('销售', { exact: true })).toBeVisible();
});

test('what is typed in the middle of a text is in the record at once, as one step', async () => {
  await clickInto('销售');
  await userEvent.keyboard('的额');
  // Read without polling: the record must hold the letters as soon as the keys are done.
  expect(chartOf('text').chartConfig.content).toMatchObject({ text: '销的额售' });
  // The button must leave the caret where it was. 总 then follows 额 and gives 销的额总售.
  await page.getByRole('button', { name: '加粗' }).click();
  await userEvent.keyboard('总');
  // The bold weight joins the style, and the font size from the record stays.
  expect(chartOf('text').chartConfig).toMatchObject({
    content: { text: '销的额总售' },
    textStyle: { fontSize: '60px', fontWeight: 'bold' },
  });
  const written = page.getByRole('textbox', { name: '文本' });
  await page.getByRole('combobox', { name: '字号' }).click();
  await page.getByText('32', { exact: true }).click();
  await expect.poll(() => getComputedStyle(written.element()).fontSize).toBe('32px');
  // Letters and styles are stored with `always` and must share one key. A set of size 1 also
  // proves that there was such a call at all.
  const typed = stored.mock.calls.filter(([, , joins]) => joins === 'always');
  expect(new Set(typed.map(([, key]) => key)).size).toBe(1);
});

test('the charts of a deleted tab stand on its neighbour', async () => {
  // The container is selected through the layers panel, which needs no click between the widgets
  // lying on it.
  await page.getByRole('button', { name: '图层' }).click();
  await page.getByText('标签页容器').click();
  await tool('设置');
  await page.getByRole('button', { name: '删除甲' }).click();
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /确\s?定/ })
    .click();
  // The text in the deleted tab `one` moves to `two`, which also becomes the default and the only
  // tab left.
  expect(pc().layout.items.inside).toMatchObject({ parentId: 'tabs', slotId: 'two' });
  expect(chartOf('tabs').chartConfig.biTabConfig).toMatchObject({ defaultActiveId: 'two', items: [{ id: 'two' }] });
});

test('a filter says what it lacks, and filters by another field from then on', async () => {
  // The page has charts, so the resources start closed and are opened here.
  await page.getByRole('button', { name: '资源' }).click();
  await page.getByRole('button', { name: '大区金额' }).click();
  await page.getByRole('tab', { name: '控件' }).click();
  await page.getByRole('button', { name: '下拉单选' }).click();
  const dialog = page.getByRole('dialog');
  const confirm = () => dialog.getByRole('button', { name: /确\s?定/ }).click();
  // The dialog names one reason at a time: first the missing field, then, with custom values
  // chosen, the empty list. Back on the data set nothing is missing and the third try goes
  // through.
  await confirm();
  await expect.element(dialog.getByText('请选择过滤字段')).toBeVisible();
  await dialog.getByRole('button', { name: '大区' }).click();
  await dialog.getByText('自定义').click();
  await confirm();
  await expect.element(dialog.getByText('自定义值列表不能为空')).toBeVisible();
  await dialog.getByText('数据集', { exact: true }).click();
  await confirm();
  await vi.waitUntil(() => pc().charts.some(({ type }) => type === 'TextDropDown'));
  const control = () => pc().charts.find(({ type }) => type === 'TextDropDown')!;
  const chart = pc().charts.find(({ type }) => type === 'Bar')!;
  // A function, because each edit puts a new control into the record.
  const scope = () => control().interactions.filterControl?.filterScope;
  // `filed` is how the key is spelled in the records.
  expect(scope()).toMatchObject([{ id: chart.id, filed: '大区', isuse: true }]);
  expect(control().container.title).toMatchObject({ text: '大区' });

  // The new control was selected when it was added, so its toolbar is already there.
  await page.getByRole('toolbar', { name: '组件工具' }).getByRole('button', { name: '编辑' }).click();
  await dialog.getByRole('button', { name: '城市' }).click();
  await confirm();
  await vi.waitUntil(() => control().container.title?.text === '城市');
  // The chart is still filtered, now by 城市, and the title has followed the field.
  expect(scope()).toMatchObject([{ id: chart.id, filed: '城市', isuse: true }]);

  await page.getByRole('tab', { name: '组件' }).click();
  await page.getByRole('button', { name: '大区金额' }).click();
  // A chart that is added after the control is not in its scope, and the message names the
  // control.
  await expect.element(page.getByText('“城市”还没有筛选它')).toBeVisible();
});

test('a picture that is deleted while it is uploaded stays away, and what is none is refused', async () => {
  // Takes the resolver of the upload when the request comes, so the test decides when the server
  // answers.
  let answer = (_stored: unknown) => {};
  const calls = fakeServer({ 'POST /api/yqt/attach/': () => new Promise((resolve) => (answer = resolve)) });
  // One file input serves the page, so it can be fetched once and used for both uploads.
  const field = document.querySelector<HTMLElement>('input[type="file"]')!;
  const picture = page.elementLocator(document.querySelector('[data-hint]')!);
  await picture.dblClick();
  // No picture, so it is refused with a message. The request awaited below comes from the second
  // file.
  await userEvent.upload(field, new File(['a'], 'a.txt', { type: 'text/plain' }));
  await expect.element(page.getByText('请选择图片文件')).toBeVisible();
  await picture.dblClick();
  await userEvent.upload(field, new File(['a'], 'a.png', { type: 'image/png' }));
  await vi.waitUntil(() => calls.length > 0);
  await page.getByRole('toolbar', { name: '组件工具' }).getByRole('button', { name: '删除' }).click();
  // Four charts were on the page. The picture is gone from the record while its upload is still
  // open.
  await vi.waitUntil(() => pc().charts.length === 3);
  // Counted after the deletion, so that only what the late answer stores would make a difference.
  const { length } = stored.mock.calls;
  answer({ file: '/media/a.png' });
  // Waits until the answer has been dealt with; otherwise the count below could be compared too
  // early.
  await expect.element(page.getByText('正在上传图片…')).not.toBeInTheDocument();
  expect(stored).toHaveBeenCalledTimes(length);
});
