/*
 * Builds the settings form of a table together with defaults, sample data and events. Small
 * functions make the blocks, and `tableSchema` puts them together in a function that builds a new
 * schema at each call. Groups add a level to where a value is stored and controls don't, so moving
 * a block in the tree moves its setting. The type of the table shapes the result: cross tables
 * lack frozen columns and header groups, base tables lack totals, and the sample is bound in
 * another way for each.
 */
import { chartshow } from '../../../charts/core/base/chartshow';
import { AGGREGATION_KEYS } from '../../../charts/core/base/texts';
import type { Block, TextKey } from '../../../charts/core/definition/Block';
import { choice, choices, colour, font, number } from '../../../charts/core/definition/blocks/settings';
import { buildChartConfig, setByPath } from '../../../charts/core/definition/buildChartConfig';
import type { JsonConfig } from '../../../charts/core/definition/ChartDefinition';
import { type BoundField, type DataBinding, FieldType } from '../../../contracts/widget';
import { type AggregationName, cellAggType } from '../../../kernel/aggregation';
import type { TableType } from '../model/contracts';

/** What authors can set of tables. New tables begin with the values here, and so do old ones that lack some. */

/** A switch with what shows while it is on, also within groups. */
const toggle = (title: TextKey, key: string, own: boolean, children: Block[] = []): Block => ({
  title,
  key,
  widget: 'switch',
  default: own,
  ...(children.length > 0 && { children: children.map(shownWhenOn) }),
});

/**
 * `show: true` stands before the spread, so a block with a `show` of its own keeps it. A group,
 * which has children but no widget, hands the condition on to them. A control with a widget
 * doesn't, as its children hang on its own value.
 */
const shownWhenOn = (block: Block): Block => ({
  show: true,
  ...block,
  ...(!block.widget && block.children && { children: block.children.map(shownWhenOn) }),
});

const ALIGNMENTS = choices(['zuoduiqi', 'left'], ['juzhong', 'center'], ['youduiqi', 'right']);

const styleBlock = (): Block => ({
  title: 'biaogeyangshi',
  key: 'basicStyle',
  children: [
    // The presets have pictures in place of names.
    {
      title: 'yangshi',
      key: 'style',
      widget: 'tableStyle',
      default: 1,
      option: [1, 2, 3].map((value) => ({ name: String(value) as TextKey, value })),
    },
    colour('zhutiyanse', 'theme'),
  ],
});

/**
 * `show: 1` ties the height to the control above it: it shows for type 1, the fixed height, and
 * not for type 2. The stored key is spelled `warpType`, and the alias for `wrapType` writes to it.
 */
const heights = (): Block => ({
  key: 'heightSetting',
  children: [
    {
      ...choice('hanggao', 'type', choices(['gudinghanggao', 1], ['zishiyinghanggao', 2])),
      children: [{ ...number('gaodu', 'fixedRowHeight', 25), show: 1 }],
    },
    choice('wenzihuanhang', 'warpType', choices(['huanhang', 2], ['buhuanhang', 1])),
  ],
});

/**
 * Two groups with the same key lie in one another. The page size is stored at
 * `pagination.pagination.size`, but `showSize` at `pagination.showSize`, since a switch adds no
 * level. The aliases of older tables write to the same places.
 */
const pages = (): Block => ({
  key: 'pagination',
  children: [
    toggle('xianshifenye', 'show', false, [
      {
        key: 'pagination',
        children: [number('meiyetiaoshu', 'size', 100), toggle('xianshizongtiaoshu', 'showPageCount', true)],
      },
      toggle('xianshimeiyetiaoshu', 'showSize', true),
      choice('fenyeweizhi', 'valign', choices(['xia', 'bottom'], ['shang', 'top'])),
      choice('duiqifangshi', 'align', ALIGNMENTS, 'right'),
    ]),
  ],
});

/**
 * Defaults such as 50, 1 and 100 are repeated in `normalizeNumericConfig`, where they replace what
 * is no number. The child of the width choice is stored beside it, so the fixed width is at
 * `basic.fixedWidth`.
 */
const basicBlock = (type: TableType): Block => ({
  title: 'jichushezhi',
  key: 'basic',
  children: [
    toggle('xianshixuhao', 'showNumberColumns', false, [
      { title: 'xuhaomingcheng', key: 'numberColumnsName', widget: 'input', default: chartshow.t('xuhao') },
      number('xuhaokuandu', 'numberColumnsWidth', 50),
    ]),
    toggle('biaotoupaixu', 'headerSort', true),
    toggle('biaotoushaixuan', 'headerFilter', true),
    // A cross table keeps all that stands down its side.
    ...(type === 'Crosstabs' ? [] : [number('dongjielieshu', 'freezeCols', 1)]),
    {
      ...choice('liekuan', 'widthType', choices(['gudingliekuan', 1], ['zidongliekuan', 2], ['zidingyiliekuan', 3]), 2),
      widget: 'columnWidth',
      // Also of columns without a width of their own.
      children: [{ ...number('gudingliekuan', 'fixedWidth', 100), show: [1, 3] }],
    },
    // What the choice above edits in its dialog.
    { key: 'customWidth' },
    heights(),
    pages(),
  ],
});

/**
 * Unlike in `heights`, the header has no choice of type, only a height. Header groups start as an
 * empty list.
 */
const headBlock = (type: TableType): Block => ({
  title: 'biaotou',
  key: 'head',
  children: [
    colour('beijingyanse', 'bgcolor'),
    font(),
    choice('duiqifangshi', 'textAlign', ALIGNMENTS, 'center'),
    colour('biankuangyanse', 'borderColor'),
    { key: 'heightSetting', children: [number('gaodu', 'fixedRowHeight', 25)] },
    ...(type === 'Crosstabs'
      ? []
      : [{ title: 'biaotoufenzupeizhi', key: 'mergeHead', widget: 'headerGroups', default: [] } satisfies Block]),
  ],
});

const bodyBlock = (): Block => ({
  title: 'biaoti2',
  key: 'body',
  children: [
    colour('jishuhangbeijing', 'oddRowsBgcolor'),
    colour('oushuhangbeijing', 'evenRowsBgcolor'),
    font(),
    colour('biankuangyanse', 'borderColor'),
    {
      ...choice('duiqifangshi', 'align', [
        ...choices(['moren', 'default']),
        ...ALIGNMENTS,
        ...choices(['zidingyi', 'custom']),
      ]),
      widget: 'columnAlign',
    },
    { key: 'customTextAlign' },
  ],
});

/** The form of one total; the designer fills in what it can cover. */
const totalForm = (): Block[] => [
  { title: 'hejimingcheng', key: 'TotalName', widget: 'input', default: chartshow.t('hejimoren') },
  { ...choice('hejifanwei', 'TotalSelection', []), default: '' },
  choice('hejiweizhi', 'TotalPosition', choices(['zuhou', 'bottom'], ['zuqian', 'top'])),
  colour('beijingse', 'backgroundColor'),
  font(),
  choice('duiqifangshi', 'textAlign', [...choices(['moren', '']), ...ALIGNMENTS]),
];

/**
 * `axis` is set only for cross tables, where 1 and 2 tell the two lists of totals apart. With the
 * empty default a new table begins without totals.
 */
const totals = (title: TextKey, key: string, axis?: number): Block => ({
  title,
  key,
  widget: 'totals',
  default: [],
  option: totalForm(),
  ...(axis && { axis }),
});

/** Totals have no use for these: they leave out what is empty, and lack the columns of formulas. */
const WITHOUT_TOTAL: readonly AggregationName[] = ['sumEmpty', 'meanEmpty', 'weightMean'];
/**
 * Names in `WITHOUT_TOTAL` are dropped and the rest are stored by number. A new aggregation in the
 * dictionary therefore turns up here by itself and needs a text in `AGGREGATION_KEYS`.
 */
const AGGREGATIONS = choices(
  // The total of a mean is the mean of all rows.
  ['yuduliangxiangtong', ''],
  ...Object.values(cellAggType.AggDict)
    .filter((name) => !WITHOUT_TOTAL.includes(name))
    .map((name): [TextKey, number] => [AGGREGATION_KEYS[name], cellAggType.NameToNum[name]]),
);

const totalBlock = (type: TableType): Block => ({
  title: 'heji',
  key: 'total',
  children: [
    ...(type === 'Crosstabs'
      ? [totals('hanghejishezhi', 'totalEventRow', 1), totals('liehejishezhi', 'totalEventCol', 2)]
      : [totals('hanghejishezhi', 'totalEvent')]),
    {
      title: 'hejifangshi',
      key: 'aggregate',
      widget: 'seriesLabel',
      default: [],
      group: [choice('juhefangshi', 'aggregate', AGGREGATIONS)],
    },
  ],
});

/** How a table moves by itself. */
const carouselBlock = (): Block => ({
  title: 'kongjianzhanshidonghua',
  key: 'interactions',
  children: [
    {
      key: 'tooltipCarousel',
      children: [
        toggle('lunbo', 'open', false, [
          {
            ...choice(
              'gundongfangshi',
              'scrollType',
              choices(['lianxugundong', 1], ['zhuhanggundong', 2], ['zhuyefanye', 3]),
            ),
            children: [
              { ...number('gundongsudu', 'speed', 1), show: 1 },
              { ...number('jiangehaomiao', 'interval', 1000), show: 2 },
              {
                ...choice(
                  'fanyejiange',
                  'pageSpeed',
                  choices(['wumiao', 1], ['shimiao', 2], ['shiwumiao', 3], ['sanshimiao', 4]),
                ),
                show: 3,
              },
            ],
          },
          toggle('xuantingzanting', 'mouseHover', false),
          toggle('chufaliandong', 'triggerLinkage', false),
        ]),
      ],
    },
  ],
});

const REGIONS: readonly TextKey[] = ['huadong', 'huanan', 'huabei'];
/**
 * The 3 in `step` below is the length of this list. With four products, the last one of the first
 * region and the first one of the second would both get step 3 and the same amounts.
 */
const PRODUCTS: readonly TextKey[] = ['dianshi', 'kongtiao', 'bingxiang'];

/** What a new table shows: some products in a few regions, two quarters each. */
function sampleFor(type: TableType): DataBinding {
  // The translated texts serve as field names and as keys of the data rows, so both must come from
  // the same lookup.
  const [region, product, quarter, sales, costs] = (['diqu', 'chanpin', 'jidu', 'xiaoshoue', 'chengben'] as const).map(
    (key) => chartshow.t(key),
  ) as [string, string, string, string, string];
  const text = (name: string, more: Partial<BoundField> = {}): BoundField => ({
    name,
    uuid: name,
    type: FieldType.text,
    ...more,
  });
  const amount = (name: string): BoundField => ({ name, uuid: name, type: FieldType.number, aggregate: 1 });
  const places = REGIONS.flatMap((place, row) =>
    PRODUCTS.map((goods, column) => ({ place, goods, step: row * 3 + column })),
  );
  // Nine places with two quarters give 18 rows. The amounts are computed, so the sample is the
  // same each time: step 4 in Q2 gives 820 + 148 + 90 = 1058 for sales. The largest addition, 8 *
  // 37 + 90 = 386, stays below 480, so with these lists the remainder changes nothing.
  const data = places.flatMap(({ place, goods, step }) =>
    ['Q1', 'Q2'].map((name, half) => ({
      [region]: chartshow.t(place),
      [product]: chartshow.t(goods),
      [quarter]: name,
      [sales]: 820 + ((step * 37 + half * 90) % 480),
      [costs]: 520 + ((step * 23 + half * 60) % 260),
    })),
  );
  const measures = [amount(sales), amount(costs)];
  if (type === 'BaseTable') {
    // All fields stand side by side, and `null` clears the aggregate that `amount` has set.
    const columns = [text(region), text(product), text(quarter), ...measures].map((field) => ({
      ...field,
      aggregate: null,
    }));
    return { indexs: [], columns, data };
  }
  if (type === 'GroupTable') return { indexs: [text(region), text(product), text(quarter)], columns: measures, data };
  // Region and product lie on axis 1, the rows, and the quarter on axis 2, the columns: nine pairs
  // by two quarters.
  return {
    indexs: [text(region, { axis: 1 }), text(product, { axis: 1 }), text(quarter, { axis: 2 })],
    columns: measures,
    data,
  };
}

export const tableSchema = (type: TableType) => (): JsonConfig => {
  // Built inside the returned function, so the texts of blocks and sample are looked up when the
  // schema is asked for and not when this module loads.
  const schema = buildChartConfig({
    chartConfig: [
      styleBlock(),
      basicBlock(type),
      headBlock(type),
      bodyBlock(),
      ...(type === 'BaseTable' ? [] : [totalBlock(type)]),
    ],
    dataConfig: sampleFor(type),
    dynamicMixins: ['refresh'],
    eventMixins: ['click', 'response', 'toolbar'],
  });
  // The carousel goes through a build of its own because it belongs to the dynamic settings and
  // not to the chart settings. The `!` counts on the build above having made that list.
  schema.dynamicConfig!.push(...buildChartConfig({ chartConfig: [carouselBlock()] }).chartConfig);
  // The cells of each column may have clicks of their own.
  for (const block of schema.eventConfig ?? []) setByPath(block, ['events', 'isColumns'], true);
  return schema;
};
