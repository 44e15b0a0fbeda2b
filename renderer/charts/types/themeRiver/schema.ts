/*
 * Describes the settings form of the theme river, with its legend and time axis, and makes up the
 * sample rows. The axis keys repeat the nesting of the chart option.
 */
import { chartshow } from '../../core/base/chartshow';
import { legendBlock } from '../../core/definition/blocks/legend';
import { drawnFont, shown } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { tableSample } from '../shared/tableSample';

/**
 * Three streams of twelve months give 36 rows with values from 10 to 70. The first is 40 on
 * 2026-01-01, as the sine of 0 is 0. The stream number shifts the wave, so the streams swell at
 * different times.
 */
const samples = () =>
  (['dianshi', 'kongtiao', 'bingxiang'] as const).flatMap((key, stream) =>
    Array.from({ length: 12 }, (_, month) => [
      `2026-${String(month + 1).padStart(2, '0')}-01`,
      chartshow.t(key),
      Math.round(40 + 30 * Math.sin(month / 2 + stream * 2)),
    ]),
  );

export const themeRiverSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      legendBlock(),
      {
        title: 'shijianzhou',
        key: 'singleAxis',
        children: [
          { title: 'biaoqian', key: 'axisLabel', children: [shown(true), drawnFont()] },
          { title: 'zhouxian', key: 'axisLine', children: [shown(true)] },
        ],
      },
    ],
    dataConfig: tableSample(['riqi', 'chanpin'], 'xiaoshoue', samples()),
  });
