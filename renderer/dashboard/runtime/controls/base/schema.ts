/*
 * Builds the description of what authors can set on a control, from small block helpers up to the
 * whole schema. controlSchema puts the title, effect and style blocks together and hands them to
 * widgetSchema, which adds the container, data and event parts and then lowers the container's
 * defaults. The block keys are the names under which the running control reads its settings, so
 * both sides must change together.
 */
import { chartshow } from '../../../../charts/core/base/chartshow';
import type { Block, Choice, TextKey } from '../../../../charts/core/definition/Block';
import { choice, colour, font, number, size } from '../../../../charts/core/definition/blocks/settings';
import { buildChartConfig, setByPath } from '../../../../charts/core/definition/buildChartConfig';
import type { JsonConfig } from '../../../../charts/core/definition/ChartDefinition';
import { type DataBinding, FieldType } from '../../../../contracts/widget';

/** What authors can set of a control, in the blocks that the types share. */

export const toggle = (title: TextKey, key: string, children: Block[] = [], own = false): Block => ({
  title,
  key,
  widget: 'switch',
  default: own,
  ...(children.length > 0 && { children: children.map((child) => ({ show: true, ...child })) }),
});

export const text = (title: TextKey, key: string, own = ''): Block => ({ title, key, widget: 'input', default: own });

/** Choices whose names are no words, such as formats and signs. */
export const asTheyAre = (...values: string[]): Choice[] => values.map((value) => ({ name: value as TextKey, value }));

/**
 * With an empty title text, the control falls back on the title of its container.
 */
const titleBlock = (): Block => ({
  title: 'kongjianbiaoti',
  key: 'chartTitle',
  children: [text('biaotineirong', 'titleContent'), number('shangfangkongbai', 'titleSpace', 0)],
});

/** How fields look. */
export const fieldStyle = (...more: Block[]): Block => ({
  title: 'guolvqiyangshi',
  key: 'filterStyle',
  children: [
    font('filterTextStyle'),
    size('biankuangkuandu', 'borderWidth', [0, 10], 1),
    colour('biankuangyanse', 'borderColor'),
    colour('beijingyanse', 'backgroundColor'),
    ...more,
  ],
});

/**
 * These matter only for a required control: "stop" refuses a blank value and brings the former one
 * back, "empty" lets it be published. A record without the setting counts as "stop".
 */
const EMPTY: Choice[] = [
  { name: 'buguolv', value: 'stop' },
  { name: 'ankongzhiguolv', value: 'empty' },
];

const SAMPLE_ROWS = 6;

/** What a control offers its author before it has data of its own. */
function sampleOptions(): DataBinding {
  // The translated texts serve as column names and also as keys of the rows below, so both must
  // come from the same call. Row 6 holds 6 and 12 as its measures.
  const [name, ...measures] = (['zhanshi', 'duliangyi', 'dulianger'] as const).map((key) => chartshow.t(key));
  return {
    indexs: [{ name: name!, uuid: 'name', type: FieldType.text }],
    columns: measures.map((measure, place) => ({
      name: measure,
      uuid: `measure${place}`,
      type: FieldType.number,
      aggregate: 1,
    })),
    data: Array.from({ length: SAMPLE_ROWS }, (_, row) => ({
      [name!]: `${name} ${row + 1}`,
      ...Object.fromEntries(measures.map((measure, place) => [measure, (row + 1) * (place + 1)])),
    })),
  };
}

/** Controls are low: the title and the margins of a chart would leave no room for the field. */
const TITLE_HEIGHT = '18px';
const PADDING = '0px';

interface WidgetParts {
  chartConfig: Block[];
  /** Whether the widget takes options from a dataset. */
  hasData?: boolean;
  /**
   * Left out, it means the filter event alone; a list given here replaces that instead of adding
   * to it.
   */
  events?: string[];
}

export function widgetSchema({ chartConfig, hasData = false, events = ['filter'] }: WidgetParts): JsonConfig {
  const schema = buildChartConfig({
    chartConfig,
    dataConfig: hasData ? sampleOptions() : undefined,
    containerMixins: ['title', 'base'],
    dynamicMixins: hasData ? ['refresh'] : [],
    eventMixins: events,
  });
  // Has to follow the build, because the blocks to change come out of it. Each container block
  // gets the low title and no padding as defaults; without such blocks nothing happens.
  for (const block of schema.containerConfig ?? []) {
    setByPath(block, ['height', 'default'], TITLE_HEIGHT);
    setByPath(block, ['padding', 'default'], PADDING);
  }
  return schema;
}

/**
 * Blocks in effect come after the two that all controls share, while style replaces the usual
 * field style as a whole.
 */
interface ControlParts {
  effect?: Block[];
  style?: Block;
  hasData?: boolean;
}

/**
 * Returns a function, so that each call builds the schema anew and the sample texts are translated
 * at that time, not when the module loads.
 */
export const controlSchema =
  ({ effect = [], style = fieldStyle(), hasData }: ControlParts) =>
  (): JsonConfig =>
    widgetSchema({
      chartConfig: [
        titleBlock(),
        {
          title: 'guolvxiaoguo',
          key: 'filterEffect',
          children: [toggle('bitian', 'required'), choice('weikongshi', 'filterEmpty', EMPTY), ...effect],
        },
        style,
      ],
      hasData,
    });
