import type { DataBinding } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import {
  axisBlock,
  barStyleBlock,
  gridBlock,
  legendBlock,
  rangeBlocks,
  seriesExtensionBlocks,
} from '../../core/definition/blocks';
import { buildChartConfig, setByPath } from '../../core/definition/buildChartConfig';
import type { JsonConfig, SchemaBlock } from '../../core/definition/ChartDefinition';

const sales = [820, 932, 901, 1134, 1290, 1330];
const costs = [520, 632, 601, 734, 790, 830];

/** Half a year of figures, by the keys of their names. */
function sample(measures: Record<string, number[]>): DataBinding {
  const month = new Intl.DateTimeFormat(chartshow.getLang(), { month: 'short' });
  const fields = Object.entries(measures).map(([key, values]) => ({ name: chartshow.t(key), values }));
  const dimension = chartshow.t('yuefen');
  return {
    indexs: [{ name: dimension, uuid: 'month', type: 3 }],
    columns: fields.map(({ name }) => ({ name, uuid: name, type: 2, aggregate: 1 })),
    data: sales.map((_, position) => ({
      [dimension]: month.format(new Date(2026, position)),
      ...Object.fromEntries(fields.map(({ name, values }) => [name, values[position]])),
    })),
  };
}

function schemaOf(dataConfig: DataBinding, blocks: SchemaBlock[] = []): JsonConfig & { chartConfig: SchemaBlock[] } {
  const valueAxis = axisBlock('yAxis', '数值轴');
  valueAxis.children!.push(...rangeBlocks());
  return buildChartConfig({
    mixins: ['tooltip', 'animation'],
    chartConfig: [
      ...blocks,
      axisBlock('xAxis', '类目轴'),
      valueAxis,
      gridBlock(),
      { key: 'extensions', children: [barStyleBlock(), ...seriesExtensionBlocks()] },
    ],
    dataConfig,
    containerMixins: ['base', 'title', 'selector'],
    dynamicMixins: ['carousel'],
    eventMixins: ['click', 'toolbar'],
  });
}

export const barSchema = (): JsonConfig => schemaOf(sample({ xiaoshoue: sales, chengben: costs }), [legendBlock()]);

/** A new chart of one measure shows no labels of the value axis. */
export function standardBarSchema(): JsonConfig {
  const { chartConfig, dataConfig } = schemaOf(sample({ xiaoshoue: sales }));
  setByPath({ children: chartConfig }, ['yAxis', 'axisLabel', 'show', 'default'], false);
  return { chartConfig, dataConfig };
}
