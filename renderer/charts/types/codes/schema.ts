/*
 * Builds the settings panels and the sample data of the two code widgets. Both have padding and
 * caption blocks, and the bar code alone adds a choice of format, stored under codeSet.type.
 */
import type { DataBinding } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import type { Choice } from '../../core/definition/Block';
import { choice } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { valueSampleOf } from '../../core/definition/sample';
import { captionBlock, paddingBlock } from '../shared/caption';

/**
 * BarCode looks a value up in upper case among its KINDS, so a value added here needs a key there,
 * or nothing is drawn.
 */
const FORMATS: readonly Choice[] = [
  { name: 'code128', value: 'CODE128' },
  { name: 'code39', value: 'CODE39' },
  { name: 'ean13', value: 'EAN13' },
  { name: 'ean8', value: 'EAN8' },
  { name: 'upc', value: 'UPC' },
  { name: 'itf14', value: 'ITF14' },
];

/** One value, with a text for its caption. */
function sample(): DataBinding {
  const binding = valueSampleOf({ duliangyi: [66], dulianger: [1] });
  // The names come from valueSampleOf(), so the row is keyed by them, and a text takes the place
  // of the second number.
  const [value, caption] = binding.columns!;
  return { ...binding, data: [{ [value!.name]: 66, [caption!.name]: chartshow.t('wenziyi') }] };
}

export const qrCodeSchema = (): JsonConfig =>
  buildChartConfig({ chartConfig: [paddingBlock(), captionBlock(false)], dataConfig: sample() });

export const barCodeSchema = (): JsonConfig =>
  buildChartConfig({
    chartConfig: [
      { title: 'tiaoma', key: 'codeSet', children: [choice('leixing', 'type', [...FORMATS])] },
      paddingBlock(),
      captionBlock(false),
    ],
    dataConfig: sample(),
  });
