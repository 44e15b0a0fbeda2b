import { metaOf } from '../../../charts/types/catalogue';
import type { BoundField, ChartConfig, ChartOptionV2, ContainerSettings, Extensions } from '../../../contracts/widget';
import type { AdHocChartBinding, ShelfField } from '../../../contracts/workspace';
import { isRecord, mergeRecords, type PlainRecord, recordOf, recordsIn } from '../../../kernel/records';
import { VISUAL_ENCODING_CHANNELS } from '../encodings/capabilities';
import { DETAIL_TABLE } from '../query/aggregations';
import { isAggregated, keyOf, nameOf, typeOf } from '../query/fields';
import { buildAdHocAnalysisRequest, getAnalysisBindingFields, resultColumns } from '../query/request';
import { getSeriesColorConfig } from './colours';
import { getGridConfig, getLegendConfig } from './legend';
import { getTableColumnWidthSettings, normalizeTableWidthMode, WIDTH_TYPES } from './table';
import { buildScatterWarningReferenceLine } from './warningLines';

const TABLES = [DETAIL_TABLE, 'GroupTable', 'Crosstabs'];

/** Groups of properties that only analyses know; all others are settings of the widget itself. */
const OWN_GROUPS = [
  ...['colors', 'legend', 'xWarningLine', 'yWarningLine', 'rightYAxis'],
  ...['tableWidth', 'tableColumnWidths', 'tableAttributes'],
];

export interface ComponentChart {
  pageId: string;
  pageName?: string;
  chartType: string;
  binding: AdHocChartBinding;
  /** Those of this chart type. */
  chartProperties?: PlainRecord;
  componentStyle?: PlainRecord;
}

/** Tells requests apart, in few letters. */
function hashOf(text: string): string {
  let [high, low] = [0xdeadbeef, 0x41c6ce57];
  for (let place = 0; place < text.length; place++) {
    const code = text.charCodeAt(place);
    high = Math.imul(high ^ code, 2654435761);
    low = Math.imul(low ^ code, 1597334677);
  }
  return (high >>> 0).toString(36) + (low >>> 0).toString(36);
}

/** The widget of a component page. The same page gives the same record, so that a dashboard knows what has changed. */
export function buildAdHocChartConfig(component: ComponentChart): ChartOptionV2 {
  const { pageId, pageName = '', chartType, binding, chartProperties = {}, componentStyle = {} } = component;
  const isSplit = binding.partitionDimensions.length > 0;
  const chartConfig = isSplit ? splitSettings(chartType) : {};
  const { extensions, ...settings } = mergeRecords(chartConfig, settingsOf(component));
  const own: Extensions = {
    ...extensions,
    adHocRuntime: {
      grouped:
        !binding.rawRows &&
        binding.measures.concat(encodedOf(binding)).some(({ aggregate }) => aggregate && aggregate !== 'none'),
      ...(binding.rawRows && { formulas: formulasOf(binding) }),
      ...(isRecord(chartProperties.rightYAxis) && { axis: rightAxis(chartProperties.rightYAxis) }),
    },
  };
  const question = hashOf(JSON.stringify([binding.dataSetId, buildAdHocAnalysisRequest(binding)]));
  return {
    version: 2,
    id: pageId,
    type: isSplit ? splitTypeOf(chartType) : chartType,
    ...fieldsOf(binding, chartType),
    chartConfig: { ...settings, extensions: own },
    container: containerOf(componentStyle, pageName),
    interactions: {},
    extensions: { adHocSource: { pageId, pageName, question } },
    showRealData: true,
    visualEncodings: encodingsOf(binding),
  };
}

const encodedOf = ({ encodings }: AdHocChartBinding): ShelfField[] =>
  VISUAL_ENCODING_CHANNELS.flatMap((channel) => encodings[channel].fields);

// The fields, under the names of their columns.

/** What tables test in a row, under the name that its column has now. */
function rulesByColumn(rules: readonly PlainRecord[], columns: ReadonlyMap<string, string>): PlainRecord[] {
  const rename = (condition: PlainRecord): PlainRecord => {
    const own = columns.get(String(condition.field ?? ''));
    return own === undefined ? condition : { ...condition, field: own, column: own };
  };
  const each = (groups: unknown) =>
    recordsIn(groups).map((group) => ({ ...group, params: recordsIn(group.params).map(rename) }));
  return rules.map((rule) => (Array.isArray(rule.conditions) ? { ...rule, conditions: each(rule.conditions) } : rule));
}

function fieldsOf(binding: AdHocChartBinding, chartType: string): Pick<ChartOptionV2, 'dimensions' | 'measures'> {
  const { columnOf } = resultColumns(binding);
  const { dimensions, partitionDimensions, measures, drilldown } = binding;
  const columns = new Map([...dimensions, ...measures].map((field) => [keyOf(field), columnOf(field)]));
  const taken = new Set<string>();
  const record = (field: ShelfField): BoundField => {
    const column = columnOf(field);
    const type = typeOf(field);
    const uuid = taken.has(column) ? `${column}::${field.aggregate ?? taken.size}` : column;
    taken.add(uuid);
    const { warn, processbar, shape, shapeRules, format, sort } = field;
    const tables = {
      ...(warn && { warn: rulesByColumn(warn as PlainRecord[], columns) }),
      ...(processbar && { processbar: progressByColumn(processbar, columns) }),
      ...(shape && { shape }),
      ...(shapeRules && {
        shapeRules: shapeRules.map((rule) => ({
          ...rule,
          fieldKey: columns.get(String(rule.fieldKey)) ?? rule.fieldKey,
        })),
      }),
    };
    return {
      ...{ field: column, name: nameOf(field), uuid, type, data_type: type, usage: 'bindAxis' },
      ...(format && { format }),
      ...(sort && { sort }),
      ...(field.axis && { axis: field.axis }),
      ...tables,
    } as BoundField;
  };
  const measure = (field: ShelfField): BoundField => {
    // The rows of a detail table are shown as they came.
    const aggregate = chartType === DETAIL_TABLE ? 'none' : field.aggregate;
    return { ...record(field), aggregate, ...(chartType === DETAIL_TABLE && { aggregateConfigured: false }) };
  };
  const dimension = (field: ShelfField): BoundField => {
    const below = (drilldown[keyOf(field)] ?? []).slice(1);
    const own = record(field);
    return below.length > 0 ? { ...own, drill: [own, ...below.map(record)] } : own;
  };
  return {
    dimensions: [
      ...partitionDimensions.map((field) => ({ ...record(field), role: 'partition' })),
      ...dimensions.map(dimension),
    ],
    measures: measures.map(measure),
  };
}

const progressByColumn = (bar: PlainRecord, columns: ReadonlyMap<string, string>): PlainRecord =>
  Array.isArray(bar.warnings) ? { ...bar, warnings: rulesByColumn(recordsIn(bar.warnings), columns) } : bar;

function encodingsOf(binding: AdHocChartBinding): ChartOptionV2['visualEncodings'] {
  const { columnOf } = resultColumns(binding);
  const bound = (field: ShelfField) => ({
    field: columnOf(field),
    name: nameOf(field),
    encodingRole: isAggregated(field) ? 'measure' : 'dimension',
    data_type: typeOf(field),
    ...(isAggregated(field) && { aggregate: field.aggregate }),
    ...(field.format && { format: field.format }),
  });
  const channels = VISUAL_ENCODING_CHANNELS.map((channel) => {
    const settings = binding.encodings[channel];
    return [channel, { ...settings, fields: settings.fields.map(bound) }];
  });
  return { version: 1, ...Object.fromEntries(channels) };
}

/** Weighted means of single rows are computed by the widget. */
function formulasOf(binding: AdHocChartBinding): Record<string, string> {
  const { columnOf } = resultColumns(binding);
  const weighed = getAnalysisBindingFields(binding).measures.filter(({ aggregate }) => aggregate === 'weightMean');
  return Object.fromEntries(weighed.flatMap((field) => (field.formula ? [[columnOf(field), field.formula]] : [])));
}

// The settings.

/** One small chart for each value: bars in panels of their own, all others as lines. */
const splitTypeOf = (chartType: string): string =>
  metaOf(chartType)?.category === 'bar' ? 'PartitionBar' : 'PartitionLine';

function splitSettings(chartType: string): ChartConfig {
  const category = metaOf(chartType)?.category;
  if (category === 'point') return { series: [{ showSymbol: true, symbolSize: 8, lineStyle: { width: 0 } }] };
  if (/area/i.test(chartType)) return { series: [{ areaStyle: {} }] };
  return chartType.includes('YBar') ? { extensions: { partitionBar: { direction: 'horizontal' } } } : {};
}

function settingsOf({ chartType, binding, chartProperties = {}, componentStyle = {} }: ComponentChart): ChartConfig {
  const { colors, legend, xWarningLine, yWarningLine } = chartProperties;
  const plain = Object.fromEntries(Object.entries(chartProperties).filter(([group]) => !OWN_GROUPS.includes(group)));
  const lines = [
    buildScatterWarningReferenceLine(recordOf(xWarningLine), 'xAxis'),
    buildScatterWarningReferenceLine(recordOf(yWarningLine), 'yAxis'),
  ].filter((line) => line !== undefined);
  const isPlaced = isRecord(legend) && 'position' in legend;
  const own: ChartConfig = {
    ...(isRecord(legend) && { legend: isPlaced ? getLegendConfig(legend) : legend }),
    ...(isPlaced && { grid: getGridConfig(legend, recordOf(chartProperties.rightYAxis).enabled === true) }),
    ...(TABLES.includes(chartType) && { basic: widthsOf(binding, chartProperties, componentStyle) }),
    extensions: {
      ...(isRecord(colors) && { seriesColors: getSeriesColorConfig(binding.measures, colors) }),
      ...(lines.length > 0 && { referenceLines: { markLine: lines } }),
    },
  } as ChartConfig;
  return mergeRecords(plain as ChartConfig, own);
}

function widthsOf(binding: AdHocChartBinding, chartProperties: PlainRecord, componentStyle: PlainRecord): PlainRecord {
  const fields = [...binding.dimensions, ...binding.measures];
  const { columnOf } = resultColumns(binding);
  const named = fields.map((field) => ({ ...field, uuid: columnOf(field) }));
  const customWidth = getTableColumnWidthSettings({ chartProperties, componentStyle, fields: named });
  const { mode, width } = { ...recordOf(chartProperties.tableWidth), ...recordOf(componentStyle.tableWidth) };
  const widthType = WIDTH_TYPES[normalizeTableWidthMode(mode, customWidth.length > 0)];
  return {
    widthType,
    ...(customWidth.length > 0 && { customWidth }),
    ...(width !== undefined && { fixedWidth: width }),
  };
}

const rightAxis = ({ enabled, measures = [], ...right }: PlainRecord) => ({
  enabled: enabled === true,
  right: { type: 'value', ...right },
  measureAxes: measures as string[],
});

/** What stands around the chart. A component is called as its page until its author gives it a title. */
function containerOf(
  { tableColumnWidths: _widths, tableWidth: _mode, ...style }: PlainRecord,
  pageName: string,
): ContainerSettings {
  const { text, ...title } = recordOf(style.title);
  return { ...style, title: { show: true, ...title, text: text || pageName } } as ContainerSettings;
}
