/*
 * Describes the settings that a pie offers and the sample data that it starts with. Both are
 * functions, so each call builds objects of its own and no two charts share them.
 */
import type { DataBinding } from '../../contracts';
import type { Block } from '../../core/definition/Block';
import { legendBlock } from '../../core/definition/blocks/legend';
import {
  dataLimitBlock,
  labelStyleBlock,
  markLabelBlock,
  SLICE_LABEL_POSITIONS,
  seriesColoursBlock,
} from '../../core/definition/blocks/series';
import { size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { sampleOf } from '../../core/definition/sample';

/** What a new pie shows. */
export const sliceSample = (): DataBinding =>
  sampleOf(
    { xiaoshoue: [400, 335, 310, 234, 135] },
    { dimension: 'mingcheng', members: ['zhanshiyi', 'zhanshier', 'zhanshisan', 'zhanshisi', 'zhanshiwu'] },
  );

/**
 * These keys are the ones that `applyPieStyle` reads, so a new name is needed in both places. The
 * last number of each repeats what `pieOption` draws without a theme radius: 0 and 65 across, 50
 * and 55 for the centre.
 */
const pieStyleBlock = (): Block => ({
  title: 'bingtuyangshi',
  key: 'pieStyle',
  children: [
    size('neibanjing', 'innerRadius', [0, 100], 0),
    size('waibanjing', 'outerRadius', [0, 100], 65),
    size('shuipingzhongxin', 'centerX', [0, 100], 50),
    size('chuizhizhongxin', 'centerY', [0, 100], 55),
  ],
});

/**
 * The blocks under `extensions` end up where the widget looks for them, as `extensions.pieStyle`.
 */
export const pieSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      legendBlock({ namesMarks: true }),
      {
        key: 'extensions',
        children: [
          pieStyleBlock(),
          seriesColoursBlock(),
          labelStyleBlock({ positions: SLICE_LABEL_POSITIONS, hasLeader: true, namesMarks: true }),
          markLabelBlock(),
          dataLimitBlock({ joinsRest: true }),
        ],
      },
    ],
    dataConfig: sliceSample(),
  });
