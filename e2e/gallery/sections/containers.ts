/*
 * Puts tab containers, a paged grid of gauges, clocks and a project plan on one free-layout
 * dashboard, once in a light and once in a dark theme. For each build, screenOf makes the chart
 * records and their places afresh, and the runtime then gets both in one config. Data comes
 * through the answer function of the dashboards section, which the runtime calls for the tables
 * passed to updateData. The positions are worked out by hand for a canvas of 1588 by 884, so a
 * change to one size has to be carried through to the others.
 */
import type { BiTabConfig, LayoutItem } from '../../../renderer/contracts/dashboard';
import type { ChartConfig, ChartOptionV2 } from '../../../renderer/contracts/widget';
import { LMDashboard } from '../../../renderer/dashboard/runtime/LMDashboard';
import {
  boundTo,
  dimension,
  emptyDashboard,
  measure,
  orders,
  place,
  readings,
  tasks,
  titled,
  widget,
} from '../../../sample-server/data/reports/records';
import { followGallery } from '../sampleCharts';
import type { Say, SectionFactory } from '../section';
import { answer } from './dashboards';

/**
 * The cast lets partial settings through, so the compiler does not check the names or values
 * inside them.
 */
const settings = (chartConfig: Record<string, unknown>) => ({ chartConfig: chartConfig as ChartConfig });

const bar = (id: string) =>
  widget(id, 'Bar', boundTo(orders), { dimensions: [dimension('大区')], measures: [measure('金额')] });

const tabLooks: Partial<BiTabConfig['appearance']>[] = [
  { position: 'top', variant: 'underline', align: 'left' },
  { position: 'bottom', variant: 'card', align: 'center' },
  { position: 'left', variant: 'pill' },
  { position: 'right', variant: 'underline' },
  { position: 'top', variant: 'pill', align: 'justify' },
];

const icon =
  '<svg viewBox="0 0 16 16"><path stroke="#53597B" fill="none" stroke-width="1.5" d="M2 14V6m5 8V2m5 12V9"/></svg>';

/**
 * The first look is empty and shows the clock with its defaults; the others change only the
 * settings they name.
 */
const clocks = (say: Say): Record<string, unknown>[] => [
  {},
  {
    date: { dateJoinMark: 2 },
    week: { isShowWeek: true, weekType: 1 },
    time: { timeType: 12, timePeriods__type: 'zh', timeJoinMark: 1 },
  },
  { chartBasic: { flexDirection: 'row' }, date: { dateNumType: 1, dateJoinMark: 2 }, time: { timeNumType: 1 } },
  { extensions: { fixedTime: { isFreezetime: true, freezeDate: say('停产', 'Closed'), freezeTime: '—' } } },
];

/** A screen with all containers and displays that dashboards have beside the charts. */
function screenOf(say: Say): { charts: ChartOptionV2[]; items: Record<string, LayoutItem> } {
  const charts: ChartOptionV2[] = [];
  const items: Record<string, LayoutItem> = {};
  // Records and places are tied by id. A second record with the same id would take over the place
  // of the first, while both stayed in the list.
  const add = (record: ChartOptionV2, item: LayoutItem) => {
    charts.push(record);
    items[record.id] = item;
  };
  const names = [say('销售', 'Sales'), say('成本', 'Cost'), say('一个很长的页签名称', 'A tab with a long name')];
  // Tab containers stand 320 apart and are 308 wide, which leaves gaps of 12. The fifth starts at
  // 4 * 320 = 1280 and ends at 1588, the width of the canvas.
  tabLooks.forEach((appearance, index) => {
    const id = `tabs-${index}`;
    const tabs = names.map((title, order) => ({ id: `t${order}`, title, order }));
    add(
      widget(id, 'BiTabContainer', settings({ biTabConfig: { items: tabs, appearance } })),
      place(index * 320, 0, 308, 240),
    );
    // The bar goes into the first tab: parentId names the container and slotId the tab's id. Looks
    // 2 and 3 have their tabs at the side, so less width is left and the bar gets 160 instead of
    // 280.
    add(bar(`${id}-bar`), place(0, 0, [2, 3].includes(index) ? 160 : 280, 170, { parentId: id, slotId: 't0' }));
  });
  const content = names.map((title, index) => ({
    type: `p${index}`,
    title,
    icon: { type: 1, name: icon, color: '#e08a00' },
  }));
  // Here the child lives inside the container's own option instead of in the chart list. Its label
  // 'p0' matches the type of the first page, and its size is found under its id, so 'old-bar' has
  // to be the same in both.
  const old = {
    childs: [{ ...bar('old-bar'), label: 'p0' }],
    layout: { 'old-bar': { width: '280px', height: '180px' } },
  };
  add(
    widget('old', 'Tabs', settings({ tabConfig: { content }, containerStyle: { width: 280, height: 180 } }), {
      option: { config: old },
    }),
    place(0, 252, 308, 240),
  );
  add(
    widget('gauges', 'GridContainer', titled(say('各产线合格率', 'Quality by line')), boundTo(readings), {
      dimensions: [dimension('产线')],
      measures: [measure('合格率', 'avg')],
      ...settings({ grid: { colCount: 2, rowCountType: 'fixed', rowCount: 1, pagination: { use: true } } }),
      option: {
        dataConfig: { data_id: readings.id },
        config: {
          child: { type: 'Gauge', extensions: { range: { isAutoMin: 'fixed', min: 0, isAutoMax: 'fixed', max: 1 } } },
        },
      },
    }),
    place(320, 252, 308, 240),
  );
  // Two clocks to a row: index 3 lands at x = 640 + 320 = 960 and y = 252 + 126 = 378, and ends at
  // 492, level with the boxes beside it.
  clocks(say).forEach((look, index) => {
    add(
      widget(`clock-${index}`, 'DataTime', settings(look)),
      place(640 + (index % 2) * 320, 252 + (index >> 1) * 126, 308, 114),
    );
  });
  add(widget('dial', 'Clock'), place(1280, 252, 308, 240));
  add(
    widget('plan', 'GanttTable', boundTo(tasks), settings({ table: { width: 360 } }), {
      dimensions: [dimension('项目'), dimension('任务'), dimension('开始', 1), dimension('结束', 1)],
      measures: [measure('进度')],
    }),
    place(0, 504, 1588, 380),
  );
  return { charts, items };
}

export const containers: SectionFactory = (say) => {
  followGallery(say);
  const size = { width: 1588, height: 884 };

  function build(presetId: string, holder: HTMLElement) {
    const box = document.createElement('div');
    // The box has the size of the canvas, so keepRatio has nothing to shrink or stretch.
    Object.assign(box.style, { width: `${size.width}px`, height: `${size.height}px` });
    holder.append(box);
    const { charts, items } = screenOf(say);
    const config = {
      ...emptyDashboard,
      visualTheme: { ...emptyDashboard.visualTheme!, presetId },
      canvas: { ...size, singleHeight: size.height, scaling: 'keepRatio' as const },
      charts,
      layout: { mode: 'free' as const, items },
    };
    const dashboard = LMDashboard.create(box, config, { options: { biDataConfigWithData: answer } });
    // Loading is not awaited: the sample returns its destroy handle at once and the data arrives
    // later.
    void dashboard.updateData([orders, readings, tasks]);
    // The dashboard is taken down while its box still exists; the box goes last.
    return { destroy: () => [dashboard.destroy(), box.remove()] };
  }

  return {
    id: 'container',
    title: say('容器、时钟和项目计划', 'Containers, clocks and project plans'),
    samples: [
      { label: say('浅色', 'Light'), wide: true, build: (holder) => build('classic-light', holder) },
      { label: say('深色', 'Dark'), wide: true, build: (holder) => build('deep-sea', holder) },
    ],
  };
};
