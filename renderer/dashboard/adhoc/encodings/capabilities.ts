import { CHANNELS, readEncodings } from '../../../charts/core/options/encodings/settings';
import { ChartMetaRegistry } from '../../../charts/types/catalogue';
import { FieldType, type VisualEncodings } from '../../../contracts/widget';
import type { ShelfField } from '../../../contracts/workspace';
import { type AnyField, isMeasureColumn, typeOf } from '../query/fields';

/** What fields can be bound to beside the shelves, in the order in which designers show it. */
export const VISUAL_ENCODING_CHANNELS = CHANNELS;
export type Channel = (typeof CHANNELS)[number];
export type Encodings = VisualEncodings<ShelfField>;
export type EncodingRole = 'measure' | 'dimension';

const isChannel = (name: string): name is Channel => (CHANNELS as readonly string[]).includes(name);

// What a chart type can bind.

const MARKS: readonly Channel[] = CHANNELS;
const AREAS: readonly Channel[] = ['color', 'label', 'tooltip', 'detail'];
const ONE_VALUE: readonly Channel[] = ['color', 'label', 'tooltip'];

const BY_CATEGORY: Readonly<Record<string, readonly Channel[]>> = {
  bar: MARKS,
  line: MARKS,
  point: MARKS,
  pie: AREAS,
  map: AREAS,
  relation: AREAS,
  statistics: AREAS,
  dial: ONE_VALUE,
};
/** Their marks stand for many values at once, or are texts. */
const UNBOUND = ['BoxPlot', 'ViolinPlot', 'Candlestick', 'Histogram', 'ThemeRiver', 'Radar', 'textProgressBar'];

/** Bars of one width, and lines that have no texts. */
const LACKING: Readonly<Record<string, Channel>> = { PolarBar: 'size', Bidirectional: 'size', Parallel: 'label' };

/** A type that is not among them binds nothing. */
export const CHART_CAPABILITIES: ReadonlyMap<string, ReadonlySet<Channel>> = new Map(
  ChartMetaRegistry.flatMap(({ type, category }) => {
    const channels = type === 'Wordcloud' ? AREAS : BY_CATEGORY[category];
    const own = channels?.filter((channel) => channel !== LACKING[type]);
    return own && !UNBOUND.includes(type) ? [[type, new Set(own)]] : [];
  }),
);

export interface ChannelCapability {
  enabled: boolean;
  /** How many fields it takes. */
  max: number;
  roles: readonly EncodingRole[];
}

const BOTH: readonly EncodingRole[] = ['dimension', 'measure'];
const TAKES: Readonly<Record<Channel, Omit<ChannelCapability, 'enabled'>>> = {
  color: { max: 1, roles: BOTH },
  size: { max: 1, roles: ['measure'] },
  label: { max: Number.POSITIVE_INFINITY, roles: BOTH },
  tooltip: { max: Number.POSITIVE_INFINITY, roles: BOTH },
  detail: { max: Number.POSITIVE_INFINITY, roles: ['dimension'] },
};

export function getChartEncodingCapability(chartType: string, channel: string): ChannelCapability {
  if (!isChannel(channel)) return { enabled: false, max: 0, roles: [] };
  return { enabled: CHART_CAPABILITIES.get(chartType)?.has(channel) ?? false, ...TAKES[channel] };
}

/** Whether a field is bound to a channel as a measure. */
export function getEncodingFieldRole(field: AnyField, channel: string): EncodingRole {
  if (channel === 'size') return 'measure';
  if (channel === 'detail') return 'dimension';
  if (field.encodingRole === 'measure' || field.encodingRole === 'dimension') return field.encodingRole;
  if (channel === 'color' && typeOf(field) !== FieldType.number) return 'dimension';
  return isMeasureColumn(field) ? 'measure' : 'dimension';
}

export function isEncodingFieldAccepted(chartType: string, channel: string, field: AnyField): boolean {
  const { enabled, roles } = getChartEncodingCapability(chartType, channel);
  const isSized = channel !== 'size' || typeOf(field) === FieldType.number;
  return enabled && isSized && roles.includes(getEncodingFieldRole(field, channel));
}

// The record.

export const createVisualEncodings = (): Encodings => readEncodings({ version: 1 }) as Encodings;

/** A complete record. One of another version is not read. */
export const normalizeVisualEncodings = (stored: unknown): Encodings =>
  (readEncodings(stored) as Encodings | undefined) ?? createVisualEncodings();

export const getVisualEncodingFields = (encodings: Encodings, channel: Channel): ShelfField[] =>
  encodings[channel].fields;

export const setVisualEncodingFields = (encodings: Encodings, channel: Channel, fields: ShelfField[]): Encodings => ({
  ...encodings,
  [channel]: { ...encodings[channel], fields },
});

export const setVisualEncodingSetting = (
  encodings: Encodings,
  channel: Channel,
  setting: string,
  value: unknown,
): Encodings => ({ ...encodings, [channel]: { ...encodings[channel], [setting]: value } });

/** Without the fields of channels that the type lacks. Their settings stay for the day when it has them again. */
export function filterVisualEncodingsByChartType(stored: unknown, chartType?: string): Encodings {
  const encodings = normalizeVisualEncodings(stored);
  if (!chartType) return encodings;
  return CHANNELS.filter((channel) => !getChartEncodingCapability(chartType, channel).enabled).reduce<Encodings>(
    (left, channel) => (left[channel].fields.length > 0 ? setVisualEncodingFields(left, channel, []) : left),
    encodings,
  );
}

// What can be set of labels and tooltips.

const DEFAULT_LABEL_SETTING_KEYS = ['show', 'template', 'position', 'allowOverlap', 'autoAdjust', 'rotation'];

const ofCategory = (...categories: string[]): string[] =>
  ChartMetaRegistry.filter(({ category }) => categories.includes(category)).map(({ type }) => type);

interface LabelSettings {
  keys: readonly string[];
  positions: readonly string[];
  defaultPosition: string;
}

const CENTER_LABEL_TYPES = [...ofCategory('dial'), 'RouteMap', 'Wordcloud', 'Parallel'];
const INSIDE_ONLY_LABEL_TYPES = [
  ...['RectTree', 'Flora', 'Funnel', 'ChinaAreaMap', 'JsonMap', 'SvgMap', 'CalendarHeatmap', 'Thermal'],
];
const HORIZONTAL_LABEL_TYPES = ['YBar', 'ClusteredYBar', 'YStackLineBar', 'Bidirectional', 'ComparisonBar'];
const PIE_LABEL_TYPES = ['Pie', 'RosePie', 'pie3D'];
const GRAPH_LABEL_TYPES = ['Relation', 'Tree', 'Sankey'];
const LINE_LABEL_TYPES = [...ofCategory('line', 'point'), 'ChinaMapGIS', 'HorizontalEvent', 'VerticalEvent'];

/** The first group that has a type says what can be set of its labels. The places are those that the type draws. */
const LABEL_GROUPS: readonly [types: readonly string[], settings: LabelSettings][] = [
  [CENTER_LABEL_TYPES, { keys: ['show', 'template'], positions: [], defaultPosition: 'inside' }],
  [
    INSIDE_ONLY_LABEL_TYPES,
    { keys: ['show', 'template', 'allowOverlap'], positions: ['inside'], defaultPosition: 'inside' },
  ],
  [
    HORIZONTAL_LABEL_TYPES,
    {
      keys: DEFAULT_LABEL_SETTING_KEYS,
      positions: ['right', 'inside', 'insideRight'],
      defaultPosition: 'right',
    },
  ],
  [PIE_LABEL_TYPES, { keys: DEFAULT_LABEL_SETTING_KEYS, positions: ['outside', 'inside'], defaultPosition: 'outside' }],
  [
    GRAPH_LABEL_TYPES,
    {
      keys: DEFAULT_LABEL_SETTING_KEYS.filter((key) => key !== 'rotation'),
      positions: ['right', 'left', 'inside'],
      defaultPosition: 'right',
    },
  ],
  [
    LINE_LABEL_TYPES,
    { keys: DEFAULT_LABEL_SETTING_KEYS, positions: ['top', 'bottom', 'left', 'right'], defaultPosition: 'top' },
  ],
];
const USUAL_LABELS: LabelSettings = {
  keys: DEFAULT_LABEL_SETTING_KEYS,
  positions: ['top', 'inside', 'insideTop', 'insideBottom'],
  defaultPosition: 'top',
};

/** One tooltip for all that stands at a place of their axis. */
const AXIS_TOOLTIP_TYPES = ofCategory('bar', 'line');

export function getChartEncodingSettingCapability(
  chartType: string,
  channel: string,
): Partial<LabelSettings> & Pick<LabelSettings, 'keys'> {
  if (channel === 'label') return LABEL_GROUPS.find(([types]) => types.includes(chartType))?.[1] ?? USUAL_LABELS;
  if (channel !== 'tooltip') return { keys: [] };
  const usual = ['show', 'template', 'background'];
  return { keys: AXIS_TOOLTIP_TYPES.includes(chartType) ? [...usual, 'trigger', 'shared'] : usual };
}

/** The place of a label among those that the type draws. */
export function normalizeChartLabelPosition(chartType: string, position: string): string {
  const { positions = [], defaultPosition = 'top' } = getChartEncodingSettingCapability(chartType, 'label');
  return positions.includes(position) ? position : defaultPosition;
}
