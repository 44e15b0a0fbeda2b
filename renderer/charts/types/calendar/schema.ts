/*
 * Describes the settings panel of the calendar and its sample days. The keys `calendar` and
 * `visualMap` match the parts of the chart options with the same names.
 */
import { choice, shown, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { tableSample } from '../shared/tableSample';

/** Every third day of half a year. */
const days = () =>
  Array.from({ length: 60 }, (_, place) => {
    // Days beyond the end of January roll over into later months: place 59 asks for January 178
    // and gets June 27. Building and printing both use UTC, so the local time zone cannot shift a
    // day.
    const date = new Date(Date.UTC(2026, 0, 1 + place * 3));
    return [date.toISOString().slice(0, 10), (place * 37) % 100];
  });

export const calendarSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      {
        title: 'rili',
        key: 'calendar',
        children: [
          choice('pailiefangxiang', 'orient', [
            { name: 'shuiping', value: 'horizontal' },
            { name: 'chuizhi', value: 'vertical' },
          ]),
          { key: 'yearLabel', children: [{ ...shown(true), title: 'xianshinian' }] },
          { key: 'monthLabel', children: [{ ...shown(true), title: 'xianshiyue' }] },
          { key: 'dayLabel', children: [{ ...shown(true), title: 'xianshixingqi' }] },
        ],
      },
      {
        title: 'sejie',
        key: 'visualMap',
        children: [shown(true), size('kuandu', 'itemWidth', [5, 40], 20)],
      },
    ],
    dataConfig: tableSample(['riqi'], 'shuzhi', days()),
  });
