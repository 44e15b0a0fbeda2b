/*
 * Describes the settings of a flow diagram and the sample data that goes with them. The keys under
 * `extensions` are those that `applySankeyExtensions` reads, `chartStyle` for nodes and `line` for
 * flows, so a key renamed here alone would no longer reach the drawing. Sample and settings are
 * built at each call, so the sample's texts are looked up then and not when the module loads.
 */
import { chartshow } from '../../core/base/chartshow';
import { choice, colour, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { nameStyleBlock } from '../shared/markLabels';
import { tableSample } from '../shared/tableSample';

const sample = () => {
  const keys = ['zhanshiyi', 'zhanshier', 'zhanshisan', 'zhanshisi', 'zhanshiwu'] as const;
  const [one, two, three, four, five] = keys.map((key) => chartshow.t(key));
  // `flowsOf` reads a row as a flow from its second name to its first. The sample thus has a chain
  // of three stages, `three` to `one` to `five`: `one` takes in 50 and passes 25 on.
  return tableSample(['qudao', 'diqu'], 'xiaoshoue', [
    [one, three, 50],
    [two, three, 30],
    [two, four, 20],
    [five, one, 25],
  ]);
};

/**
 * The choice of colour holds two settings whose `show` names the type that they belong to: `bind`
 * for 'auto', `color` for 'fixed'. Opacity and curveness are set in steps, which `partOf` divides
 * by 10 and 50: 3.5 becomes 0.35 and 25 becomes 0.5.
 */
export const sankeySchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      {
        key: 'extensions',
        children: [
          {
            title: 'jiedian',
            key: 'chartStyle',
            children: [
              choice('pailiefangxiang', 'orient', [
                { name: 'shuiping', value: 'horizontal' },
                { name: 'chuizhi', value: 'vertical' },
              ]),
              choice('duiqifangshi', 'nodeAlign', [
                { name: 'liangduanduiqi', value: 'justify' },
                { name: 'qishi', value: 'left' },
                { name: 'mowei', value: 'right' },
              ]),
            ],
          },
          {
            title: 'lianxian',
            key: 'line',
            children: [
              {
                ...choice('yanse', 'type', [
                  { name: 'zidong', value: 'auto' },
                  { name: 'guding', value: 'fixed' },
                ]),
                children: [
                  {
                    ...choice('zhuose', 'bind', [
                      { name: 'jianbianyanse', value: 'gradient' },
                      { name: 'qidian', value: 'source' },
                      { name: 'zhongdian', value: 'target' },
                    ]),
                    show: 'auto',
                  },
                  { ...colour('yanse', 'color'), show: 'fixed' },
                ],
              },
              size('toumingdu', 'opacity', [0, 10], 3.5),
              size('wanqudu', 'curveness', [0, 50], 25),
            ],
          },
          nameStyleBlock([
            { name: 'you', value: 'right' },
            { name: 'zuo', value: 'left' },
            { name: 'neibu', value: 'inside' },
          ]),
        ],
      },
    ],
    dataConfig: sample(),
  });
