/*
 * Builds the settings form of the chart: the common cartesian schema with a legend, a block for
 * the line and a right axis, shown with five sample values that fall from 1330 to 120.
 */
import { type Block, translateBlock } from '../../core/definition/Block';
import { rightAxisBlock } from '../../core/definition/blocks/axes';
import { legendBlock } from '../../core/definition/blocks/legend';
import { colour } from '../../core/definition/blocks/settings';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { schemaOf } from '../../core/definition/cartesianSchema';
import { sampleOf } from '../../core/definition/sample';

const lineBlock = (): Block => ({
  title: 'xiantiao',
  key: 'lineStyle',
  children: [{ title: 'pinghua', key: 'smooth', widget: 'switch', default: false }, colour('yanse', 'color')],
});

export function paretoSchema(): JsonConfig {
  const schema = schemaOf({
    dataConfig: sampleOf(
      { xiaoshoue: [1330, 820, 410, 240, 120] },
      { dimension: 'mingcheng', members: ['zhanshiyi', 'zhanshier', 'zhanshisan', 'zhanshisi', 'zhanshiwu'] },
    ),
    blocks: [legendBlock()],
    extensions: [lineBlock(), rightAxisBlock({ isFixed: true })],
  });
  const start = translateBlock({ title: 'xiancongyuandiankaishi', key: 'isOrigin', widget: 'switch', default: false });
  // The switch goes into the xAxis block that schemaOf has made, so it can be added only once the
  // schema exists. Without such a block, or without children in it, the optional chain leaves the
  // switch out silently.
  schema.chartConfig.find(({ key }) => key === 'xAxis')?.children?.push(start);
  return schema;
}
