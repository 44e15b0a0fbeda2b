/*
 * Runs a stored analysis as a dashboard in a real browser page and checks that its titles and its
 * rows follow the same choices. `ask` stands in for the server: it filters and sums the sample
 * orders, and `createWidgetData` turns each widget's query into a request to it. The other tests
 * take titles through the editor state and back, and check how chosen values are listed.
 */
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { staticPath } from '../../../../e2e/kit/staticFiles';
import { analyses } from '../../../../sample-server/data/reports/analyses';
import { salesOrders } from '../../../../sample-server/data/tables/orders';
import { publishEvent, SEARCH_EVENT } from '../../../charts/core/base/topics';
import type { DataRequest } from '../../../contracts/dashboard';
import type { AdHocAnalysisRequest, DashboardPageConfig } from '../../../contracts/workspace';
import { listOf } from '../../../kernel/records';
import { setConfig } from '../../../widgets/base/config';
import { LMDashboard } from '../../runtime/LMDashboard';
import '../dashboards/pageConfig';
import { createWidgetData } from '../query/widgetData';
import { orders as dataSet } from '../testQuery';
import { followPages, normalizeAdHocSetting } from '../workspace/setting';
import { createTitleEditor, editTitleOf, storeTitle } from './editorState';
import { chosenText, showTitleValues } from './showValues';
import { titleFieldElement } from './tokens';

const host = document.createElement('div');
host.style.cssText = 'width: 900px; height: 900px';
let dashboard: LMDashboard | undefined;
// The tests share the host and the language setting, so both are put back even after a test that
// failed halfway.
afterEach(() => {
  dashboard?.destroy();
  host.remove();
  setConfig({ language: undefined });
});

const names = salesOrders.columns.map(({ name }) => name);
/**
 * The day is fixed because the totals expected below are literal numbers. Cells become records by
 * column name, which is how conditions and requests address them.
 */
const orders = Array.from(salesOrders.rows(new Date('2026-06-15')), (cells) =>
  Object.fromEntries(names.map((name, place) => [name, cells[place]])),
);

type Condition = { column: string; value: unknown } | { params: Condition[] };

/**
 * A group holds when all its parts hold, to any depth, and so an empty group lets every order
 * through. A single condition holds when the order's cell is among its values.
 */
const meets = (order: (typeof orders)[number], condition: Condition): boolean =>
  'params' in condition
    ? condition.params.every((own) => meets(order, own))
    : listOf(condition.value).includes(order[condition.column]);

/** The sums that the server would send. */
const ask: DataRequest = async ({ params }) => {
  const { d_fields, m_fields, f_fields } = params as AdHocAnalysisRequest;
  const columns = [...d_fields, ...m_fields].map(({ column_id }) => column_id);
  // Each filter carries its condition as JSON text, and an order has to meet all of them.
  const chosen = orders.filter((order) => f_fields.every((own) => meets(order, JSON.parse(own.complex_filters!))));
  // Without any aggregation the orders go out one by one. This also covers a request with no
  // measures, since `every` is true for an empty list.
  if (m_fields.every(({ aggregate }) => !aggregate)) {
    return { columns, data: chosen.map((order) => columns.map((name) => order[name])) };
  }
  // One group for each combination of dimension values, in the order in which they first occur.
  // Without dimensions the key is "", so all chosen orders fall into one group.
  const groups = new Map<string, typeof orders>();
  for (const order of chosen) {
    const key = d_fields.map(({ column_id }) => order[column_id]).join();
    const group = groups.get(key) ?? [];
    group.push(order);
    groups.set(key, group);
  }
  const sumOf = (group: typeof orders, name: string) => group.reduce((sum, order) => sum + Number(order[name]), 0);
  // Dimensions come first in `columns`, so a place below their count takes the value that the
  // group shares, and later places are summed, whichever aggregation was asked for.
  const data = Array.from(groups.values(), (group) =>
    columns.map((name, place) => (place < d_fields.length ? group[0]![name] : sumOf(group, name))),
  );
  return { columns, data };
};

test('titles name what readers choose, each field in its own place, and are labels again after that', async () => {
  const dataSets = [dataSet];
  // The clone keeps changes made while normalizing away from the imported analyses.
  const { workspace } = normalizeAdHocSetting(structuredClone(analyses.find(({ id }) => id === 9031)!.setting));
  const pages = followPages(workspace.pages, dataSets);
  const board = pages.find(({ pageKind }) => pageKind === 'dashboard')!.config as DashboardPageConfig;
  await page.viewport(900, 900);
  document.body.append(host);
  const widgetData = createWidgetData(() => ({ pages, dataSets }), ask);
  dashboard = LMDashboard.create(host, { ...board.deviceConfigs.pc }, { options: { staticPath, widgetData } });
  // Has to come before `updateData`, because the titles first get their values on the render event
  // that it listens for.
  showTitleValues(dashboard);
  await dashboard.updateData([]);

  // The title together with the sum of the last column, so that a title which changes without its
  // data, or the reverse, fails.
  const shown = () => {
    const { titleContainer, dataHandler } = dashboard!.charts['by-month']!;
    const total = dataHandler.df!.$data.reduce((sum, row) => sum + Number(row.at(-1)), 0);
    return [titleContainer.titleEl.el.el.textContent, total];
  };
  const click = async (city: string) => {
    dashboard!.charts['by-city']!.emitSelectData({ indexs: [{ name: '城市', value: city, type: 3 } as never] });
    await dashboard!.answered();
  };
  // 华东 is what the region control begins with; 城市 is the label of the second field, shown while no
  // city is clicked.
  await expect.poll(shown).toEqual(['每月金额：华东，城市', 1_580_711]);
  await click('上海');
  await expect.poll(shown).toEqual(['每月金额：华东，上海', 526_745]);
  // A second click on the same city takes the choice back, so the next title has the label 城市
  // again.
  await click('上海');
  await page.getByRole('combobox', { name: '大区' }).click();
  await page.getByRole('option', { name: '华南' }).click();
  await expect.poll(shown).toEqual(['每月金额：华南，城市', 1_284_698]);
  dashboard.charts['by-month']!.setStyle({ width: '500px' });
  // Checked at once, without polling: a change of style must not bring the labels back even for a
  // moment.
  expect(shown()[0]).toBe('每月金额：华南，城市');
  // The reset returns the control to its first value, and with it the first title and total.
  publishEvent(SEARCH_EVENT, 'reset', dashboard.charts.region!);
  await expect.poll(shown).toEqual(['每月金额：华东，城市', 1_580_711]);
});

test('a hostile title keeps its text alone, and its editor the fields and looks that titles have', () => {
  const field = titleFieldElement({ field: '大区', sourceChartId: 'f', label: '区' })!.outerHTML;
  const hostile = '<img src=x onerror=alert(1)><script>alert(1)</script><a href="javascript:alert(1)">金额</a>';
  // Once sanitized, nothing with looks or fields is left, so the title counts as plain text.
  expect(createTitleEditor({ value: '金额', richText: hostile })).toMatchObject({ richText: '', fontMode: 'auto' });

  const container = { title: { text: '金额', show: true }, titleStyle: { height: 40, color: 'red' } };
  // The colour alone makes `fontMode` and `baseFontMode` custom; the height is no part of a font.
  const editor = editTitleOf({ container }, '柱状图');
  expect(editor).toMatchObject({ value: '金额', color: 'red', fontMode: 'custom' });
  // As `baseFontMode` is custom, the font is stored beside the rich text, which keeps the red. The
  // value loses its outer spaces.
  const stored = storeTitle(container, { ...editor, value: ' 金额 区 ', richText: `<b>金额</b> ${field}` as never });
  expect(stored).toMatchObject({
    title: {
      text: '金额 区',
      show: true,
      autoSyncSourceName: false,
      fieldBinding: { field: '大区', sourceChartId: 'f' },
    },
    titleStyle: { height: 40, color: 'red' },
  });
  // Stored markup comes through another round of editing unchanged.
  expect(editTitleOf({ container: stored }, '').richText).toBe(stored.title!.richText);
  // With `fontMode` auto all font keys are dropped and the colour becomes automatic, while the
  // height stays.
  const followed = storeTitle(stored, { ...editor, fontMode: 'auto', richText: '' });
  expect(followed.titleStyle).toEqual({ height: 40, color: { mode: 'auto' } });
});

test.each([
  ['zh', '华东、华南'],
  ['en', '华东, 华南'],
])('several chosen values are a list as one writes it in "%s"', (language, shown) => {
  setConfig({ language });
  // Both values belong to one condition and are joined by the language's list sign; two conditions
  // would be joined by " ~ " as the ends of a range.
  expect(chosenText([{ search_type: 2, value: ['华东', '华南'] }])).toBe(shown);
});
