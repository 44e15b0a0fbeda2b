/*
 * Describes a screen of 1280 by 720 pixels in the older shape, where widgets stand in config.child
 * and their boxes in config.layout under the same ids. Most widgets read the machine readings
 * through binding(), while the shift chart reads rows that are stored in the report itself. Tabs
 * and the grid container hold further widgets in a config of their own. The helpers here produce
 * the old keys, so they are not interchangeable with those that the newer dashboards use.
 */
import type { ReportConfig } from '../../../renderer/contracts/dashboard';
import { readings, type SampleReport } from './records';

/**
 * Taken from the contract itself, so the helper below follows when the shape of a child changes
 * there.
 */
type OldWidget = ReportConfig['child'][number];

/**
 * Always points at the readings, which is why the shift chart writes its dataConfig by hand.
 * Fields to group by get type 3, figures type 2. An empty first list, as for the quality gauge,
 * yields one figure over all lines.
 */
const binding = (indexs: string[], columns: { name: string; aggregate: number; format?: object }[]) => ({
  data_id: readings.id,
  data_name: readings.name,
  indexs: indexs.map((name) => ({ name, type: 3, sort: 0 })),
  columns: columns.map((column) => ({ ...column, type: 2 })),
});
/**
 * Temperatures and shares are averaged, as their sum would mean nothing. The output is summed in
 * the progress bars but averaged in its tab, so the two can show different numbers.
 */
const mean = 5;
const sum = 1;

/** The share of good parts, from 0 to 1. */
const quality = { name: '合格率', aggregate: mean, format: { multiplying: 5, decimal: 1 } };
/**
 * Both ends are fixed because the values are shares: 0.5 then stands in the middle of the gauge,
 * whatever the data holds.
 */
const wholeRange = { range: { isAutoMin: 'fixed', min: 0, isAutoMax: 'fixed', max: 1 } };

const titled = (text: string) => ({ title: { show: true, text, titleHeight: '32px' } });
/**
 * Left out for the shift chart, whose rows are part of the report and do not change. The interval
 * is a text with its unit, unlike the plain numbers of the marquee settings.
 */
const everyFiveSeconds = { refresh: { open: true, type: 2, interval: '5S', openAnimation: true } };

/**
 * The option is loosely typed, so the compiler does not notice a misspelt setting. The id has to
 * match a key of the layout, and temperature is also named by the click event of output.
 */
const old = (id: string, type: string, option: Record<string, unknown>): OldWidget => ({ id, type, option });
/**
 * Turns plain numbers into the CSS texts of the old layout. All boxes share one zIndex, so they
 * are laid out not to overlap: quality ends at 16 + 293 = 309 and output starts at 325, a gap of
 * 16.
 */
const box = (x: number, y: number, width: number, height: number) => ({
  transform: `translate(${x}px, ${y}px)`,
  width: `${width}px`,
  height: `${height}px`,
  zIndex: '1',
});

/**
 * Each name is both the title of a tab and the field of the readings that its chart shows.
 */
const tabs = ['温度', '产量', '合格率'];
/**
 * Two keys made from the position hold a page together. For 产量 at position 1, bqy_1 links the page
 * to its heading in tabConfig, and tab-1 links it to its box. The box size of 587 by 267 repeats
 * the containerStyle of the widget, so both have to change together.
 */
const tabPages = {
  childs: tabs.map((name, position) => ({
    id: `tab-${position}`,
    type: 'Bar',
    label: `bqy_${position}`,
    option: { dataConfig: binding(['产线'], [{ name, aggregate: mean }]), chartConfig: {} },
  })),
  layout: Object.fromEntries(tabs.map((_name, position) => [`tab-${position}`, box(0, 0, 587, 267)])),
};

/** A wall screen in the form in which it was saved years ago. */
export const workshopScreen: SampleReport = {
  id: 9002,
  name: '车间大屏',
  type: 1,
  folder: '生产',
  watermark: 2,
  publish_status: 1,
  setting: {
    config: {
      child: [
        old('heading', 'Label', {
          chartConfig: {
            textStyle: {
              txt: '总装车间实时看板',
              txtStyle: { fontSize: 28, color: '#E8F4FF' },
              fontStyle: ['bold'],
              display: 'flex',
            },
          },
        }),
        old('clock', 'DataTime', {
          chartConfig: { date: { dateTextStyle: { color: '#9FC6E8' } }, time: { timeTextStyle: { color: '#E8F4FF' } } },
        }),
        old('quality', 'Gauge', {
          dataConfig: binding([], [quality]),
          extensions: wholeRange,
          containerConfig: titled('平均合格率'),
          dynamicConfig: everyFiveSeconds,
        }),
        old('output', 'ProgressBar', {
          dataConfig: binding(['产线'], [{ name: '产量', aggregate: sum }]),
          containerConfig: titled('各产线产量'),
          dynamicConfig: everyFiveSeconds,
          extensions: {
            customStyle: { barWidth: 14, showLabel: true },
            chartStyle: { customRadius: { useVal: true } },
          },
          eventConfig: {
            clickEvent: [{ eventType: 1, position: 1, linkChart: 'temperature' }],
          },
        }),
        old('temperature', 'Bar', {
          dataConfig: binding(['产线'], [{ name: '温度', aggregate: mean }]),
          containerConfig: titled('各产线温度'),
          dynamicConfig: everyFiveSeconds,
        }),
        old('shifts', 'Bar', {
          dataConfig: {
            data_name: '班次计划',
            indexs: [{ name: '班次', type: 3 }],
            columns: [
              { name: '计划', type: 2, aggregate: sum },
              { name: '实际', type: 2, aggregate: sum },
            ],
          },
          containerConfig: titled('班次产量'),
          eventConfig: {
            clickEvent: [{ eventType: 3, position: 1, url: '/report-preview?id=9001', targetType: '_blank' }],
          },
        }),
        old('pages', 'Tabs', {
          chartConfig: {
            tabConfig: { content: tabs.map((title, position) => ({ type: `bqy_${position}`, title })) },
            tabStyle: {},
            containerStyle: { width: 587, height: 267 },
          },
          dynamicConfig: { marquee: { open: true, interval: 3000 } },
          config: tabPages,
        }),
        old('lines', 'GridContainer', {
          dataConfig: binding(['产线'], [quality]),
          chartConfig: {
            grid: {
              gap: 12,
              colCountType: 'fixed',
              colCount: 2,
              rowCountType: 'fixed',
              rowCount: 2,
              pagination: { use: true, show: true, position: 'bottom' },
            },
          },
          dynamicConfig: { marquee: { open: true, interval: 5000 } },
          config: { child: { type: 'Gauge', option: { extensions: wholeRange } } },
        }),
      ],
      layout: {
        report: {
          width: '1280px',
          height: '720px',
          type: '2',
          padding: '0',
          backgroundColor: '#061427',
          backgroundImage: '/static/dashboard/night-grid.svg',
          backgroundSize: 3,
        },
        heading: box(373, 13, 533, 48),
        clock: box(1040, 13, 224, 48),
        quality: box(16, 75, 293, 293),
        output: box(325, 75, 467, 293),
        temperature: box(808, 75, 456, 293),
        shifts: box(16, 384, 293, 320),
        pages: box(325, 384, 603, 320),
        lines: box(944, 384, 320, 320),
      },
      toolbarConfig: { toolbar: { full__open: true, print__open: true } },
    },
    data: {
      dataConfig: [
        readings,
        {
          name: '班次计划',
          type: 1,
          response_data: [
            { 班次: '早班', 计划: 1200, 实际: 1164 },
            { 班次: '中班', 计划: 1150, 实际: 1172 },
            { 班次: '晚班', 计划: 900, 实际: 861 },
          ],
        },
      ],
    },
  },
};
