/*
 * Turns the resolved query and the stored properties of a component page into a widget record. The
 * settings are merged in layers, a later one winning: what is usual for the type, what a split
 * chart adds, what older analyses stored in their own form, and what the author set. `settingsOf`
 * makes the last two layers, and `buildAdHocChartConfig` lays them over the others and adds the
 * fields, the container and the hash of the request. The usual settings are kept by type in
 * `known`, which all calls share.
 */
import { metaOf } from '../../../charts/types/catalogue';
import type { ChartConfig, ChartOptionV2, ContainerSettings, Extensions } from '../../../contracts/widget';
import type { AdHocChartBinding } from '../../../contracts/workspace';
import { hashOf } from '../../../kernel/hash';
import { isGiven, isRecord, mergeRecords, type PlainRecord, recordOf } from '../../../kernel/records';
import { usualWidgetSettings } from '../../records/newWidget';
import { DETAIL_TABLE } from '../query/aggregations';
import { buildAdHocAnalysisRequest, resultColumns } from '../query/request';
import { getSeriesColorConfig } from './colours';
import { encodingsOf, fieldsOf, runtimeOf } from './fields';
import { getAxisRotation, getGridConfig, getLegendConfig } from './legend';
import { getTableColumnWidthSettings, normalizeTableWidthMode, WIDTH_TYPES } from './table';
import { buildScatterWarningReferenceLine } from './warningLines';

/**
 * Only these types take column widths from the page's properties and style.
 */
const TABLES = [DETAIL_TABLE, 'GroupTable', 'Crosstabs'];

/** Groups of properties that only analyses know; all others are settings of the widget itself. */
const OWN_GROUPS = [
  ...['colors', 'legend', 'xWarningLine', 'yWarningLine', 'rightYAxis'],
  ...['tableWidth', 'tableColumnWidths', 'tableAttributes', 'txt', 'pie', 'scatter'],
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

/** The widget of a component page. The same page gives the same record, so that a dashboard knows what has changed. */
export function buildAdHocChartConfig(component: ComponentChart): ChartOptionV2 {
  const { pageId, pageName = '', chartType, binding, chartProperties = {}, componentStyle = {} } = component;
  const isSplit = binding.partitionDimensions.length > 0;
  // The type that is drawn. `splitSettings`, `settingsOf` and `fieldsOf` still get the page's own
  // `chartType`, because an area or a point chart can no longer be told from a line once it is
  // "PartitionLine".
  const type = isSplit ? splitTypeOf(chartType) : chartType;
  const { chartConfig, container } = usualSettings(type);
  const usual = mergeRecords(chartConfig, isSplit ? splitSettings(chartType) : {});
  const { extensions, ...settings } = mergeRecords(usual, settingsOf(component));
  const own: Extensions = {
    ...extensions,
    adHocRuntime: {
      ...runtimeOf(binding),
      ...(isRecord(chartProperties.rightYAxis) && { axis: rightAxis(chartProperties.rightYAxis) }),
    },
  };
  const { dataSetId } = binding;
  // Made from the data set and the request alone, so a new font size keeps the hash while another
  // request gives a new one.
  const question = hashOf(JSON.stringify([dataSetId, buildAdHocAnalysisRequest(binding)]));
  return {
    version: 2,
    id: pageId,
    type,
    ...fieldsOf(binding, chartType),
    chartConfig: { ...settings, extensions: own },
    container: containerOf(container, componentStyle, pageName),
    interactions: {},
    extensions: { adHocSource: { pageId, pageName, question, dataSetId } },
    showRealData: true,
    visualEncodings: encodingsOf(binding),
  };
}

// The settings.

interface Usual {
  chartConfig: ChartConfig;
  container: ContainerSettings;
}
/**
 * Each entry is handed to every widget of its type, so callers merge from it and must not write
 * into it. The empty settings of an unknown type are kept as well.
 */
const known = new Map<string, Usual>();

/** What widgets of that type have while nobody has set anything. */
function usualSettings(type: string): Usual {
  let settings = known.get(type);
  if (!settings) {
    settings = readUsual(type);
    known.set(type, settings);
  }
  return settings;
}

function readUsual(type: string): Usual {
  try {
    // The extensions come beside the chart's settings and are moved into them, where the later
    // layers are merged.
    const { chartConfig, extensions, container } = usualWidgetSettings(type, '').chart;
    return { chartConfig: mergeRecords(chartConfig, { extensions }), container };
  } catch {
    return { chartConfig: {}, container: {} }; // of a newer client's type; the widget itself says so in its place
  }
}

/** One small chart for each value: bars in panels of their own, all others as lines. */
const splitTypeOf = (chartType: string): string =>
  metaOf(chartType)?.category === 'bar' ? 'PartitionBar' : 'PartitionLine';

/**
 * Gives the line or bar panels back the look of the chosen type: points are lines of width 0 with
 * symbols of 8 pixels, areas are filled lines, and types with "YBar" in their name lie on their
 * side.
 */
function splitSettings(chartType: string): ChartConfig {
  const category = metaOf(chartType)?.category;
  if (category === 'point') return { series: [{ showSymbol: true, symbolSize: 8, lineStyle: { width: 0 } }] };
  if (/area/i.test(chartType)) return { series: [{ areaStyle: {} }] };
  return chartType.includes('YBar') ? { extensions: { partitionBar: { direction: 'horizontal' } } } : {};
}

/** The HTML of a component that is a text. */
export const getRichTextContent = ({ txt }: PlainRecord = {}): string => String(txt ?? '');

/** Older analyses keep the settings of bars of text and of codes one level deeper. */
function levelled(chartType: string, { textProgressBar, chartConfig, [chartType]: own, ...others }: PlainRecord) {
  // The first of the three that is a record is used alone, and what stands on the outer level wins
  // over it. The three groups themselves never reach the result.
  const inner = [textProgressBar, own, chartConfig].find(isRecord);
  return inner ? mergeRecords(inner, others) : others;
}

function settingsOf({ chartType, binding, componentStyle = {}, ...component }: ComponentChart): ChartConfig {
  const chartProperties = levelled(chartType, component.chartProperties ?? {});
  const { colors, legend, xWarningLine, yWarningLine } = chartProperties;
  const plain: ChartConfig = Object.fromEntries(
    Object.entries(chartProperties).filter(([group]) => !OWN_GROUPS.includes(group)),
  );
  // The saved lines are repeated here, ahead of the warning lines, because this list is later
  // merged over the same place in `plain`.
  const lines = [
    ...(plain.extensions?.referenceLines?.markLine ?? []),
    buildScatterWarningReferenceLine(recordOf(xWarningLine), 'xAxis'),
    buildScatterWarningReferenceLine(recordOf(yWarningLine), 'yAxis'),
  ].filter((line) => line !== undefined);
  // A text needs nothing of legends, axes or widths, so it leaves before they are worked out.
  if (chartType === 'Richtext') {
    return mergeRecords(plain, { chartBasic: { txt: getRichTextContent(chartProperties) } });
  }
  const places = [chartProperties, componentStyle];
  const hasOwnWidths =
    TABLES.includes(chartType) && places.some((place) => place.tableWidth || place.tableColumnWidths);
  // The key alone marks the older form, whatever its value.
  const isPlaced = isRecord(legend) && 'position' in legend;
  // What older analyses say in their own way holds until the author sets the same.
  const older: ChartConfig = {
    ...(isPlaced && {
      legend: getLegendConfig(legend),
      grid: getGridConfig(legend, recordOf(chartProperties.rightYAxis).enabled === true),
    }),
    ...(hasOwnWidths && { basic: widthsOf(binding, chartProperties, componentStyle) }),
    ...(isRecord(colors) && { extensions: { seriesColors: getSeriesColorConfig(binding.measures, colors) } }),
  } as ChartConfig;
  const shaped = mergeRecords(older, olderShape(chartType, chartProperties));
  // The position has already gone into `older` as legend and grid settings, so only the rest of
  // the group is passed on as the author's own.
  const { position: _side, ...ownLegend } = recordOf(legend);
  const own: ChartConfig = {
    ...(isRecord(legend) && { legend: ownLegend }),
    ...turned('x', chartProperties),
    ...turned('y', chartProperties),
    ...(lines.length > 0 && { extensions: { referenceLines: { markLine: lines } } }),
  } as ChartConfig;
  // The order decides: `plain` wins over the older forms, and `own` over both.
  return mergeRecords(mergeRecords(shaped, plain), own);
}

/** How thick a ring is, beside its radius. */
const INSIDE = 0.8;

/** Older analyses have the radius of rings, and the sizes of points, in groups of their own. */
function olderShape(chartType: string, { pie, scatter }: PlainRecord): ChartConfig {
  // Numbers stored as text count too: "80" gives 80, and "wide" gives undefined, which leaves the
  // setting out.
  const numberOf = (value: unknown) => (isGiven(value) && Number.isFinite(Number(value)) ? Number(value) : undefined);
  if (chartType === 'Ring') {
    const outerRadius = numberOf(recordOf(pie).outerRadius);
    if (outerRadius === undefined) return {};
    // An outer radius of 80 gives an inner one of 64.
    return { extensions: { ringLayout: { outerRadius, innerRadius: Math.round(outerRadius * INSIDE) } } };
  }
  if (chartType !== 'Bubble' && chartType !== 'ScatterPoint') return {};
  const { minSize, maxSize, opacity } = recordOf(scatter);
  const [least, most, given] = [minSize, maxSize, opacity].map(numberOf);
  // A share, or percent.
  const seen = given !== undefined && given > 1 ? given / 100 : given;
  // An opacity of 60 becomes 0.6, while 0.6 and 1 stay as they are. Values that are not given add
  // no key, so the merge leaves the usual ones in place.
  return {
    ...(chartType === 'Bubble' && {
      customBubble: {
        ...(least !== undefined && { MinsymbolSize: least }),
        ...(most !== undefined && { MaxsymbolSize: most }),
      },
    }),
    ...(seen !== undefined && { series: [{ itemStyle: { opacity: seen } }] }),
  } as ChartConfig;
}

/**
 * Without a rotation it adds no axis at all, so that no undefined value is merged over a stored
 * one.
 */
function turned(axis: 'x' | 'y', chartProperties: PlainRecord): PlainRecord {
  const rotate = getAxisRotation(chartProperties, axis);
  return rotate === undefined ? {} : { [`${axis}Axis`]: { axisLabel: { rotate } } };
}

function widthsOf(binding: AdHocChartBinding, chartProperties: PlainRecord, componentStyle: PlainRecord): PlainRecord {
  const fields = [...binding.dimensions, ...binding.measures];
  const { columnOf } = resultColumns(binding);
  // Copies, so that the binding keeps its own ids while the widths are looked up by the columns of
  // the answer.
  const named = fields.map((field) => ({ ...field, uuid: columnOf(field) }));
  const customWidth = getTableColumnWidthSettings({ chartProperties, componentStyle, fields: named });
  // The component's style wins key by key: a width of 120 in the properties holds while the style
  // sets only a mode.
  const { mode, width } = { ...recordOf(chartProperties.tableWidth), ...recordOf(componentStyle.tableWidth) };
  const widthType = WIDTH_TYPES[normalizeTableWidthMode(mode, customWidth.length > 0)];
  return {
    widthType,
    ...(customWidth.length > 0 && { customWidth }),
    ...(width !== undefined && { fixedWidth: width }),
  };
}

/**
 * Only a stored `true` switches the axis on. A type among the remaining settings replaces "value".
 */
const rightAxis = ({ enabled, measures = [], ...right }: PlainRecord) => ({
  enabled: enabled === true,
  right: { type: 'value', ...right },
  measureAxes: measures as string[],
});

/** What stands around the chart. A component is called as its page until its author gives it a title. */
function containerOf(usual: ContainerSettings, componentStyle: PlainRecord, pageName: string): ContainerSettings {
  // The widths of tables are settings of the chart, which `widthsOf` reads, so they are kept out
  // of the container.
  const { tableColumnWidths: _widths, tableWidth: _mode, ...style } = componentStyle;
  const container = mergeRecords(usual, style as ContainerSettings);
  // An empty title counts as none and also gives way to the page's name.
  return { ...container, title: { ...container.title, text: container.title?.text || pageName } };
}
