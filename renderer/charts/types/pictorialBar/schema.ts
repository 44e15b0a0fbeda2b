/*
 * Builds the settings form of the pictorial bars: the cartesian schema with a legend, sample sales
 * and a picture block in the place of the colours.
 */
import type { Block } from '../../core/definition/Block';
import { legendBlock } from '../../core/definition/blocks/legend';
import { choice, colour, size } from '../../core/definition/blocks/settings';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { schemaOf } from '../../core/definition/cartesianSchema';
import { SALES, sampleOf } from '../../core/definition/sample';

/**
 * The keys are those that applyPictorialStyle reads from barStyle. The show marks tie path and
 * colour to SVG, and the picture to IMAGE. The three sizes start as null, so a new chart keeps the
 * size and margin of its default option.
 */
const pictureBlock = (): Block => ({
  title: 'zhutiyangshi',
  key: 'barStyle',
  children: [
    {
      ...choice('leixing', 'imgType', [
        { name: 'shiliangtuxing', value: 'SVG' },
        { name: 'tupian', value: 'IMAGE' },
      ]),
      children: [
        { title: 'tuxinglujing', key: 'svgPath', widget: 'input', default: '', show: 'SVG' },
        { ...colour('yanse', 'svgColor'), show: 'SVG' },
        { title: 'tupian', key: 'imagePath', widget: 'picture', default: '', show: 'IMAGE' },
      ],
    },
    size('kuandu', 'symbolWidth', [1, 100], null),
    size('gaodu', 'symbolHeight', [1, 100], null),
    size('jianju', 'symbolMargin', [0, 100], null),
  ],
});

export const pictorialBarSchema = (): JsonConfig =>
  schemaOf({
    dataConfig: sampleOf({ xiaoshoue: SALES }),
    blocks: [legendBlock()],
    colours: pictureBlock(),
  });
