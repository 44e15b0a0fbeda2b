/*
 * Declares the settings of the relation graph and a small sample hierarchy. Relation merges the
 * values under force and links over graphSettings, so the defaults stand in both places, such as
 * 50 for edgeLength and 4 for the line width, and have to be changed together.
 */
import { chartshow } from '../../core/base/chartshow';
import type { Choice, TextKey } from '../../core/definition/Block';
import { choice, colour, drawnFont, shown, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { nameStyleBlock } from '../shared/markLabels';
import { tableSample } from '../shared/tableSample';

const LINES: readonly Choice[] = [
  { name: 'shixian', value: 'solid' },
  { name: 'xuxian', value: 'dashed' },
  { name: 'dianxian', value: 'dotted' },
];

/**
 * Columns stand in the order that hierarchyOf reads: name, id, parent id, value. An empty parent
 * marks the top, so shili11 with parent 2 hangs below shili1, which hangs below zhanshiyi. Names
 * are translated on each call, not once on loading.
 */
const sample = () => {
  const name = (key: TextKey) => chartshow.t(key);
  return tableSample(['mingcheng', 'bianhao', 'shangji'], 'shuzhi', [
    [name('zhanshiyi'), 1, '', 70],
    [name('shili1'), 2, 1, 10],
    [name('shili2'), 3, 1, 18],
    [name('shili3'), 4, 1, 61],
    [name('shili11'), 5, 2, 5],
    [name('shili12'), 6, 2, 8],
  ]);
};

/**
 * The colour below colorType only counts while that switch is off; while it is on, Relation gives
 * lines the colour of their source.
 */
export const relationSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      { title: 'buju', key: 'force', children: [size('lianxianchangdu', 'edgeLength', [10, 300], 50)] },
      {
        title: 'lianxian',
        key: 'links',
        children: [
          {
            key: 'lineStyle',
            children: [
              size('xiankuan', 'width', [1, 20], 4),
              choice('xianxing', 'type', [...LINES]),
              size('wanqudu', 'curveness', [0, 1], 0),
              {
                title: 'zidongyanse',
                key: 'colorType',
                widget: 'switch',
                default: true,
                children: [{ ...colour('yanse', 'color'), show: false }],
              },
            ],
          },
          { key: 'label', children: [{ ...shown(true), title: 'xianshishuzhi' }, drawnFont()] },
        ],
      },
      { key: 'extensions', children: [nameStyleBlock()] },
    ],
    dataConfig: sample(),
  });
