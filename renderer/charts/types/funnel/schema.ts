import type { DataBinding } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import type { Block, TextKey } from '../../core/definition/Block';
import { legendBlock } from '../../core/definition/blocks/legend';
import {
  dataLimitBlock,
  labelStyleBlock,
  markLabelBlock,
  SLICE_LABEL_POSITIONS,
  seriesColoursBlock,
} from '../../core/definition/blocks/series';
import { colour, font, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';

const STAGES: readonly [TextKey, number][] = [
  ['fangwen', 1000],
  ['zhuce', 620],
  ['xiadan', 340],
  ['fukuan', 290],
];

function stageSample(): DataBinding {
  const [dimension, measure] = [chartshow.t('buzhou'), chartshow.t('renshu')];
  return {
    indexs: [{ name: dimension, uuid: 'stage', type: 3 }],
    columns: [{ name: measure, uuid: 'count', type: 2, aggregate: 1 }],
    data: STAGES.map(([stage, value]) => ({ [dimension]: chartshow.t(stage), [measure]: value })),
  };
}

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

const pointerBlock = (): Block => ({
  title: 'xuanzhongyangshi',
  key: 'activeStyle',
  children: [size('biankuangkuandu', 'borderWidth', [0, 20], 0), colour('biankuangyanse', 'borderColor'), font()],
});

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
    dataConfig: stageSample(),
  });
