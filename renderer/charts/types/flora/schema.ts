/*
 * Builds the settings form of the sunburst: borders, names and value labels, with regional sample
 * data.
 */
import { markLabelBlock } from '../../core/definition/blocks/series';
import { colour, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { nameStyleBlock } from '../shared/markLabels';
import { regionSample } from '../shared/regionSample';

/**
 * The keys customStyle, itemStyle and normal form the path that _applyFloraItemStyle reads under
 * extensions, so they must change together with it. Only the outermost of these blocks has a
 * title; the inner two just nest the values. The width of 1 matches the series default in
 * floraOption.
 */
export const floraSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      {
        key: 'extensions',
        children: [
          {
            title: 'biankuangchicun',
            key: 'customStyle',
            children: [
              {
                key: 'itemStyle',
                children: [
                  {
                    key: 'normal',
                    children: [
                      colour('biankuangyanse', 'borderColor'),
                      size('biankuangkuandu', 'borderWidth', [0, 10], 1),
                      size('yuanjiao', 'borderRadius', [0, 20], 0),
                    ],
                  },
                ],
              },
            ],
          },
          nameStyleBlock(),
          markLabelBlock(),
        ],
      },
    ],
    dataConfig: regionSample(),
  });
