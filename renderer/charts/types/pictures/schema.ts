/*
 * Builds the settings forms of the two picture widgets from the same picture, caption and padding
 * blocks.
 */
import { chartshow } from '../../core/base/chartshow';
import type { Block } from '../../core/definition/Block';
import { colour, pictureFill, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { valueSampleOf } from '../../core/definition/sample';
import { captionBlock, paddingBlock } from '../shared/caption';

/**
 * A function, so that each form gets a block of its own. The keys follow the image part of the
 * picture settings, where pictureOf finds them.
 */
const picture = (): Block => ({
  title: 'tupian',
  key: 'image',
  children: [
    { title: 'tupian', key: 'src', widget: 'picture', default: '' },
    {
      key: 'imgStyle',
      children: [pictureFill('backgroundStyle'), colour('biankuangyanse', 'borderColor')],
    },
    size('biankuangkuandu', 'imageBorder', [0, 20], 0),
  ],
});

export const imageSchema = (): JsonConfig =>
  buildChartConfig({
    chartConfig: [
      picture(),
      captionBlock(false, [
        { title: 'wenben', key: 'titleText', widget: 'input', default: chartshow.t('tupianwenzi') },
      ]),
      paddingBlock(),
    ],
  });

/**
 * There is no input for the caption text, as it comes from the data. The sample 820 is no address,
 * so it shows as a caption.
 */
export const imageValueSchema = (): JsonConfig =>
  buildChartConfig({
    chartConfig: [picture(), captionBlock(true), paddingBlock()],
    dataConfig: valueSampleOf({ xiaoshoue: [820] }),
  });
