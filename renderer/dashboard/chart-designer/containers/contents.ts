import { BI_TAB_CONTAINER_TYPE, type DashboardConfig, type LayoutItem } from '../../../contracts/dashboard';
import type { EditedContainer, SavedContainer } from '../../../contracts/designer';
import type { ChartOptionV2, Json } from '../../../contracts/widget';
import { isRecord, recordOf, recordsIn } from '../../../kernel/records';
import { boxesOf } from '../../records/boxes';
import { upgradeLayout } from '../../records/upgradeDashboard';
import { labelsOf } from '../../runtime/containers/oldTabs/labels';
import { normalizeBiTabConfig } from '../../runtime/containers/tabs/config';
import { canSetLayoutParent, getLayoutDescendantIds, OLD_TABS } from '../../runtime/layout/rules';
import { wholeRecord } from '../binding/fields';

/*
 * What lies in a container, as a small page that a canvas can show. Layout containers show with their widgets inside; of
 * older tabs each tab is a page of its own, and they keep their widgets in their own record.
 */

type Child = ChartOptionV2 & { label?: string };

interface Size {
  width: number;
  height: number;
}

/** The container with its widgets beside it. */
export function readContents({ chartData, children, items }: EditedContainer): SavedContainer {
  const chart = wholeRecord({ ...chartData });
  if (chart.type !== OLD_TABS) return { chart, children, items };
  const { childs, layout } = recordOf(chart.option?.config);
  return { chart, children: recordsIn(childs).map(wholeRecord), items: upgradeLayout(layout).items };
}

/** The same as hosts save it. Widgets of a tab that is gone go with it. */
export function writeContents({ chart, children, items }: SavedContainer): SavedContainer {
  if (chart.type === BI_TAB_CONTAINER_TYPE) return withoutLostTabs({ chart, children, items });
  if (chart.type !== OLD_TABS) return { chart, children, items };
  const tabs = tabsIn(chart).map(({ type }) => type);
  const childs = children.filter(({ label }: Child) => tabs.length === 0 || tabs.includes(label ?? ''));
  const places = Object.fromEntries(childs.map(({ id }) => [id, items[id] ?? {}]));
  const config = { ...recordOf(chart.option?.config), childs, layout: boxesOf(places) };
  return { chart: { ...chart, option: { ...chart.option, config } }, children: [], items: {} };
}

function withoutLostTabs({ chart, children, items }: SavedContainer): SavedContainer {
  const tabs = normalizeBiTabConfig((chart.chartConfig as Json).biTabConfig).items.map(({ id }) => id);
  const isLost = ({ parentId, slotId }: LayoutItem) => String(parentId) === chart.id && !tabs.includes(slotId ?? '');
  const lost = Object.keys(items).filter((id) => isLost(items[id]!));
  const gone = new Set(lost.flatMap((id) => [id, ...getLayoutDescendantIds(items, id)]));
  if (gone.size === 0) return { chart, children, items };
  return {
    chart,
    children: children.filter(({ id }) => !gone.has(id)),
    items: Object.fromEntries(Object.entries(items).filter(([id]) => !gone.has(id))),
  };
}

export const tabsIn = ({ type, chartConfig }: ChartOptionV2) =>
  type === OLD_TABS ? labelsOf(chartConfig.tabConfig) : [];

/** What the strip takes of the height of older tabs without a size of their own. */
const STRIP = 23;
const USUAL: Size = { width: 720, height: 420 };

const positive = (...sizes: unknown[]) => sizes.map((size) => Number.parseFloat(String(size))).find((size) => size > 0);

/** The size of the page on which a container's widgets are placed. */
function sizeOf(chart: ChartOptionV2, own: LayoutItem | undefined): Size {
  const { width = USUAL.width, height = USUAL.height } = own ?? {};
  if (chart.type !== OLD_TABS) return { width, height };
  const saved = recordOf(chart.chartConfig.containerStyle);
  return { width: positive(saved.width) ?? width, height: positive(saved.height) ?? Math.max(STRIP, height - STRIP) };
}

/** The page of one tab, or of the whole container. */
export function pageOf(
  { chart, children, items }: SavedContainer,
  tab: string,
  page: DashboardConfig,
): DashboardConfig {
  const size = sizeOf(chart, page.layout.items[chart.id]);
  const { padding: _padding, ...style } = page.canvas.style ?? {};
  const isOlder = chart.type === OLD_TABS;
  const shown = isOlder ? children.filter(({ label }: Child) => (label ?? '') === tab || tab === '') : children;
  const own = Object.fromEntries(shown.map(({ id }) => [id, items[id] ?? {}]));
  return {
    ...page,
    canvas: { ...page.canvas, ...size, singleHeight: size.height, guides: undefined, style },
    charts: isOlder ? shown : [chart, ...shown],
    layout: { mode: 'free', items: isOlder ? own : { [chart.id]: { x: 0, y: 0, ...size }, ...own } },
    relations: [],
    controlLayer: [],
    watermark: {},
    toolbar: {},
    toolbarConfig: undefined,
    paramsConfig: {},
  };
}

/** The container after its author has laid out that page. */
export function takePage(
  state: SavedContainer,
  tab: string,
  { charts, layout, canvas }: DashboardConfig,
): SavedContainer {
  const { chart } = state;
  if (chart.type === OLD_TABS) {
    const isElsewhere = ({ label }: Child) => tab !== '' && (label ?? '') !== tab;
    const others = state.children.filter(isElsewhere);
    const own = charts.map((child: Child): Child => ({ ...child, label: child.label ?? tab }));
    const kept = Object.fromEntries(others.map(({ id }) => [id, state.items[id] ?? {}]));
    return {
      chart: withSize(chart, canvas),
      children: [...others, ...own],
      items: { ...kept, ...layout.items },
    };
  }
  const chartTypes = Object.fromEntries(charts.map(({ id, type }) => [id, type]));
  const parentId = chart.id;
  // Nothing stands beside the container: there is no page for it.
  const items = Object.fromEntries(
    Object.entries(layout.items).flatMap(([id, item]) => {
      if (id === parentId) return [];
      if (item.parentId !== undefined) return [[id, item]];
      return canSetLayoutParent({ items: layout.items, chartTypes, chartId: id, parentId })
        ? [[id, { ...item, parentId, slotId: firstSlotOf(chart) }]]
        : [];
    }),
  );
  const inside = new Set(getLayoutDescendantIds({ ...items, [parentId]: {} }, parentId));
  const kept = Object.entries(items).filter(([id]) => inside.has(id));
  return {
    chart: charts.find(({ id }) => id === parentId) ?? chart,
    children: charts.filter(({ id }) => inside.has(id)),
    items: Object.fromEntries(kept),
  };
}

/** Widgets are placed for the size of their tab, and stretched where that is shown larger. */
function withSize(chart: ChartOptionV2, { width, height }: Partial<Size>): ChartOptionV2 {
  const { containerStyle } = chart.chartConfig;
  const before = recordOf(containerStyle);
  if (before.width === width && before.height === height) return chart;
  return { ...chart, chartConfig: { ...chart.chartConfig, containerStyle: { ...before, width, height } } };
}

const firstSlotOf = ({ type, chartConfig }: ChartOptionV2): string =>
  type === BI_TAB_CONTAINER_TYPE ? normalizeBiTabConfig((chartConfig as Json).biTabConfig).defaultActiveId : 'content';

/** The widgets that a grid repeats, as the page of one cell. */
export function readCell(chart: ChartOptionV2, cell: Size): Pick<DashboardConfig, 'charts' | 'layout'> {
  const { child, childs, layout } = recordOf(chart.option?.config);
  const records = (isRecord(child) ? [{ id: ALONE, ...child }] : recordsIn(childs)).map(wholeRecord);
  const items = records.map(({ id }): [string, LayoutItem] => {
    const { scale, zIndex } = recordOf(recordOf(layout)[id]);
    const share = (key: string, usual: number) => {
      const value = recordOf(scale)[key];
      return typeof value === 'number' && Number.isFinite(value) ? value : usual;
    };
    return [
      id,
      {
        x: share('sx', 0) * cell.width,
        y: share('sy', 0) * cell.height,
        width: share('sw', 1) * cell.width,
        height: share('sh', 1) * cell.height,
        zIndex: zIndex as LayoutItem['zIndex'],
      },
    ];
  });
  return { charts: records, layout: { mode: 'free', items: Object.fromEntries(items) } };
}

/** The id of a widget that fills its cell, and was saved without one. */
const ALONE = 'cell';

/** The grid after its author has laid out a cell. Boxes name shares of the cell, so that cells may be of any size. */
export function writeCell(
  chart: ChartOptionV2,
  cell: Size,
  { charts, layout: { items } }: Pick<DashboardConfig, 'charts' | 'layout'>,
): ChartOptionV2 {
  const { child, ...config } = recordOf(chart.option?.config);
  const boxes = boxesOf(
    Object.fromEntries(charts.map(({ id }) => [id, { ...items[id], rotate: undefined, parentId: undefined }])),
  );
  const layout = Object.fromEntries(
    Object.entries(boxes).map(([id, box]) => {
      const { x = 0, y = 0, width = cell.width, height = cell.height } = items[id] ?? {};
      const scale = {
        cellSize: cell,
        sw: width / cell.width,
        sh: height / cell.height,
        sx: x / cell.width,
        sy: y / cell.height,
      };
      return [id, { ...box, scale }];
    }),
  );
  const [first] = charts;
  const { sw, sh, sx, sy } = recordOf(layout[first?.id ?? '']?.scale);
  const isAlone = isRecord(child) && charts.length === 1 && [sw, sh, sx, sy].join() === '1,1,0,0';
  const next = isAlone ? { ...config, child: first } : { ...config, childs: charts, layout };
  return { ...chart, option: { ...chart.option, config: next } };
}
