/*
 * Describes the settings of a funnel, with sample data to show it by. The blocks for place, shape
 * and pointer look stand under extensions, and their keys are the paths that applyFunnelExtensions
 * reads; a key renamed on one side alone would leave its setting without effect.
 */
import type { Block } from '../../core/definition/Block';
import { legendBlock } from '../../core/definition/blocks/legend';
import {
  dataLimitBlock,
  labelStyleBlock,
  markLabelBlock,
  SLICE_LABEL_POSITIONS,
  seriesColoursBlock,
} from '../../core/definition/blocks/series';
import { colour, drawnFont, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { sampleOf } from '../../core/definition/sample';

/**
 * The numbers 23, 13, 83 and 67 are the percentages in funnelOption, so change them in both
 * places.
 */
const placeBlock = (): Block => ({
  title: 'weizhiyudaxiao',
  key: 'chartStyle',
  children: [
    {
      key: 'series',
      children: [
        size('shangbianju', 'top', [0, 100], 23),
        size('zuobianju', 'left', [0, 100], 13),
        size('kuandu', 'width', [0, 100], 83),
        size('gaodu', 'height', [0, 100], 67),
      ],
    },
  ],
});

/**
 * minSize and maxSize are percentages, but gap is taken as a plain number, hence its own shorter
 * range.
 */
const shapeBlock = (): Block => ({
  title: 'loudouyangshi',
  key: 'funnelStyle',
  children: [
    {
      key: 'series',
      children: [
        size('zuixiaokuandu', 'minSize', [0, 100], 3),
        size('zuidakuandu', 'maxSize', [0, 100], 100),
        size('jianju', 'gap', [0, 20], 2),
      ],
    },
  ],
});

/**
 * These settings stand directly under activeStyle, without the series level that the place and
 * shape blocks have.
 */
const pointerBlock = (): Block => ({
  title: 'xuanzhongyangshi',
  key: 'activeStyle',
  children: [size('biankuangkuandu', 'borderWidth', [0, 20], 0), colour('biankuangyanse', 'borderColor'), drawnFont()],
});

/**
 * A function, so that each call builds new blocks. The sample falls from 1000 to 290, so its
 * stages come to 100%, 62%, 34% and 29% of the first.
 */
export const funnelSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      legendBlock(),
      {
        key: 'extensions',
        children: [
          placeBlock(),
          seriesColoursBlock(),
          shapeBlock(),
          pointerBlock(),
          labelStyleBlock({ positions: SLICE_LABEL_POSITIONS, hasLeader: true, namesMarks: true }),
          markLabelBlock(),
          dataLimitBlock(),
        ],
      },
    ],
    dataConfig: sampleOf(
      { renshu: [1000, 620, 340, 290] },
      { dimension: 'buzhou', members: ['fangwen', 'zhuce', 'xiadan', 'fukuan'] },
    ),
  });
