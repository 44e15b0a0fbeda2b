/*
 * Checks the phone column that phonePage builds, once with the sample dashboards and then with
 * small pages made here. pageOf turns a record of places into a full setting, phonePage lays it
 * out anew, and orderOf reads the order back from the new boxes. The samples are held to geometry
 * alone: widths, ends and overlaps. The small pages pin down order, pairs, groups, rows and the
 * cases in which the setting comes back untouched.
 */
import { expect, test } from 'vitest';
import { dashboards } from '../../../sample-server/data/reports';
import { place, widget } from '../../../sample-server/data/reports/records';
import type { DashboardConfig, LayoutItem } from '../../contracts/dashboard';
import type { ChartOptionV2 } from '../../contracts/widget';
import { groupLayers } from '../canvas/edits/group';
import { boxOf, overlaps } from '../canvas/edits/place';
import { hiddenWidgets } from '../layers/layerTree';
import { readSetting } from '../records/read';
import { getDashboardGapOffsets } from '../runtime/layout/gaps';
import { phonePage } from './phonePage';

const DASHBOARD = 3;

/**
 * Charts come in the order of the keys of `items`, so a test can list widgets in another order
 * than they stand on the page. The default width of 1280 is above the 480 up to which a page
 * counts as made for phones.
 */
const pageOf = (items: Record<string, LayoutItem>, types: Record<string, string> = {}, width = 1280): DashboardConfig =>
  readSetting({
    version: 2,
    canvas: { width, height: 720 },
    charts: Object.keys(items).map((id) => widget(id, types[id] ?? 'Bar')),
    layout: { mode: 'free', items },
  });

/** The widgets as somebody meets them who scrolls down. */
function orderOf({ charts, layout }: DashboardConfig): string[] {
  // Boxes count from their own container, so the order means something only among widgets of one
  // container. Two in a pair share `y`, and `x` decides between them.
  const box = (id: string) => boxOf(layout.items[id]);
  return charts.map(({ id }) => id).toSorted((one, other) => box(one).y - box(other).y || box(one).x - box(other).x);
}

/**
 * Reports without charts drop out, since undefined is not greater than 0. The clone keeps the
 * shared samples apart from what reading does to a setting.
 */
const samples = dashboards
  .filter(({ type, setting }) => type === DASHBOARD && (setting as DashboardConfig).charts?.length > 0)
  .map(({ name, setting }) => [name, readSetting(structuredClone(setting))] as const);

test.each(samples)('%s: everything stands in the column, and nothing on another', (_name, config) => {
  const page = phonePage(config, DASHBOARD);
  const { canvas, layout } = page;
  expect(canvas.width).toBe(375);
  // Hidden widgets get no place in the column and keep their old boxes, which would break the
  // limits below.
  const hidden = hiddenWidgets(page.controlLayer);
  const charts = page.charts.filter(({ id }) => !hidden.has(id));
  const pushed = getDashboardGapOffsets(layout.items, 12);
  // Places in different containers or tabs start from different origins, so their numbers may
  // overlap although the widgets do not.
  const parentOf = ({ id }: ChartOptionV2) => `${layout.items[id]?.parentId} ${layout.items[id]?.slotId}`;
  for (const [position, chart] of charts.entries()) {
    const box = boxOf(layout.items[chart.id]);
    expect(box.width, chart.id).toBeGreaterThan(120);
    expect(box.x + box.width, chart.id).toBeLessThanOrEqual(375);
    expect(pushed.get(chart.id), chart.id).toEqual({ x: 0, y: 0 });
    const container = charts.find(({ id }) => id === layout.items[chart.id]?.parentId);
    const end = container ? boxOf(layout.items[container.id]).height : canvas.height!;
    expect(box.y + box.height, chart.id).toBeLessThanOrEqual(end);
    for (const other of charts.slice(position + 1)) {
      if (parentOf(other) !== parentOf(chart)) continue;
      expect(overlaps(box, boxOf(layout.items[other.id])), `${chart.id} and ${other.id}`).toBe(false);
    }
  }
});

/**
 * `right` begins highest, but `left` at 4 is above the middle of it at 150, so both form a row and
 * `x` puts `left` first. `below` at 320 starts the next row.
 */
const beside = { left: place(0, 4, 600, 300), right: place(620, 0, 600, 300), below: place(0, 320, 1220, 300) };

test('widgets come as people read the page, small ones in pairs', () => {
  // Listed first but lowest on the page. Cards of this type may pair at any size: the first two
  // share a line, and the third has the full 343, more than two halves without their gap.
  const cards = { first: place(0, 640, 300, 100), second: place(320, 640, 300, 100), third: place(640, 640, 300, 100) };
  const kinds = { first: 'IndicatorCard', second: 'IndicatorCard', third: 'IndicatorCard' };
  const page = phonePage(pageOf({ ...cards, ...beside }, kinds), DASHBOARD);
  expect(orderOf(page)).toEqual(['left', 'right', 'below', 'first', 'second', 'third']);
  const { first, second, third } = page.layout.items;
  expect(second!.y).toBe(first!.y);
  expect(third!.width).toBeGreaterThan(2 * first!.width!);
});

test('what an author has grouped stays together', () => {
  const config = pageOf({
    chart: place(0, 0, 600, 300),
    other: place(620, 0, 600, 300),
    table: place(0, 320, 600, 300),
    last: place(620, 320, 600, 300),
  });
  expect(orderOf(phonePage(config, DASHBOARD))).toEqual(['chart', 'other', 'table', 'last']);
  // The group spans 0 to 620, so `other` is in its row and comes after both members. `last` at 320
  // is below the middle at 310 and starts a new row.
  const grouped = groupLayers(config, ['chart', 'table'], 'group1')!;
  expect(orderOf(phonePage(grouped, DASHBOARD))).toEqual(['chart', 'table', 'other', 'last']);
});

test('a row puts its widgets in its own order, wherever they once stood', () => {
  // Both have the same place, so only `order` can tell them apart. Being in a row also keeps them
  // from counting as a picture, where widgets lie on each other.
  const inRow = (order: number): LayoutItem => place(0, 0, 300, 200, { parentId: 'row', slotId: 'content', order });
  const items = { row: place(0, 0, 1200, 240), one: inRow(2), two: inRow(1) };
  const { layout, charts } = phonePage(pageOf(items, { row: 'FlexContainer' }), DASHBOARD);
  expect(layout.items.two!.y).toBeLessThan(layout.items.one!.y!);
  expect(charts[0]!.type).toBe('PanelContainer');
});

test('what a record lacks keeps nobody from reading the rest', () => {
  const charts = [{ id: 'text', type: 'Label' }];
  // There is no layout, no gap in the theme and no text in the label. The column still gives it
  // 375 less two margins of 16, which is 343.
  const page = phonePage(readSetting({ version: 2, canvas: { width: 1280 }, visualTheme: {}, charts }), DASHBOARD);
  expect(page.layout.items.text).toMatchObject({ x: 16, width: 343 });
});

test('pages that are no desk of widgets stay as they are', () => {
  // The text lies wholly on the picture: they share 24000, more than half of the smaller area, so
  // the page counts as one picture.
  const onPicture = pageOf({ picture: place(0, 0, 1280, 720), text: place(100, 100, 300, 80) });
  const cases: [DashboardConfig, number][] = [
    [pageOf(beside), 1],
    [pageOf(beside), 2],
    [pageOf(beside, {}, 430), DASHBOARD],
    [pageOf({}), DASHBOARD],
    [onPicture, DASHBOARD],
  ];
  // The very same object must come back, not an equal copy.
  for (const [config, type] of cases) expect(phonePage(config, type)).toBe(config);
});
