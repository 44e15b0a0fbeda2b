/*
 * Declares the settings of the tree map and its sample data. The keys are a contract with the code
 * that draws: RectTree hands rootConfig and parentConfig to getLevels and shownLevels as soon as
 * either is set, and reads extensions.colorConfig to choose between palette and values. A renamed
 * key would leave its control without effect.
 */
import { markLabelBlock } from '../../core/definition/blocks/series';
import { choice, colour, drawnFont, number, shown, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { nameStyleBlock } from '../shared/markLabels';
import { regionSample } from '../shared/regionSample';

/**
 * A leafDepth of 3 gives three levels in getLevels: the outermost takes borderWidth and
 * borderColor, the two below it the withinBorder settings, and all share gapWidth. The
 * visualMapShow switch only matters for colorType 2, since RectTree removes the visualMap for 1.
 */
export const rectTreeSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      {
        title: 'biankuangchicun',
        key: 'rootConfig',
        children: [
          size('xianshicengshu', 'leafDepth', [1, 5], 1),
          size('biankuangkuandu', 'borderWidth', [0, 20], 0),
          colour('biankuangyanse', 'borderColor'),
          size('jianju', 'gapWidth', [0, 20], 2),
          size('neibiankuangkuandu', 'withinBorderWidth', [0, 20], 0),
          colour('neibiankuangyanse', 'withinBorderColor'),
        ],
      },
      {
        title: 'fujibiaoqian',
        key: 'parentConfig',
        children: [
          {
            key: 'upperLabel',
            children: [
              shown(false, [number('gaodu', 'height', 20), colour('beijingyanse', 'background'), drawnFont()]),
            ],
          },
        ],
      },
      {
        key: 'extensions',
        children: [
          {
            title: 'zhuose',
            key: 'colorConfig',
            children: [
              {
                ...choice('yanse', 'colorType', [
                  { name: 'zidong', value: 1 },
                  { name: 'anzhizhuose', value: 2 },
                ]),
                children: [{ title: 'xianshisejie', key: 'visualMapShow', widget: 'switch', default: false, show: 2 }],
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
