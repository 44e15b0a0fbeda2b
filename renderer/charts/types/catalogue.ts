/*
 * Turns the type records into the list that the designers show. The list is built once, when the
 * module loads: `metaFrom` fills in defaults and spreads field counts into limits. Lookups go by
 * the exact type name, whereas icons and pictures use it in lower case.
 */
import type { FieldCount } from '../core/definition/ChartDefinition';
import { typeRecords } from './chartMap';
import type { TypeEntry } from './TypeRecord';

/** What the designers tell of the widget types. */
export interface ChartMeta {
  type: string;
  category: string;
  tags: string[];
  displayName: string;
  displayNameEn: string;
  /**
   * The type name in lower case, not a class from `CategoryIcons`.
   */
  icon: string;
  deprecated: boolean;
  /** The engine that draws the type. */
  renderer: string;
  dataRequirements: { minDimensions: number; maxDimensions: number; minMeasures: number; maxMeasures: number };
  supportFeatures: { gridContainer: boolean; theme: boolean; animation: boolean; drillDown: boolean };
}

/**
 * `Category` is derived from these keys, so a new category starts here.
 */
export const CategoryLabels = {
  bar: '柱状图',
  line: '折线图',
  pie: '饼图',
  point: '散点图',
  dial: '仪表盘',
  map: '地图',
  statistics: '统计图',
  relation: '关系图',
  display: '展示控件',
} as const;
export type Category = keyof typeof CategoryLabels;

/**
 * The record type demands an icon for each category; a label added without one does not compile.
 */
export const CategoryIcons: Readonly<Record<Category, string>> = {
  bar: 'fa-bar-chart',
  line: 'fa-line-chart',
  pie: 'fa-pie-chart',
  point: 'fa-braille',
  dial: 'fa-tachometer',
  map: 'fa-map-o',
  statistics: 'fa-area-chart',
  relation: 'fa-sitemap',
  display: 'fa-font',
};

/**
 * A plain 1 becomes `[1, 1]`. A pair passes unchanged, so the box plot's `[1, -1]` yields a
 * maximum below the minimum, and readers must not compare with it blindly.
 */
const boundsOf = (count: FieldCount): [number, number] => (typeof count === 'number' ? [count, count] : count);

function metaFrom({ dimensions, measures, tags = [], deprecated = false, drillDown = false, ...entry }: TypeEntry) {
  const [minDimensions, maxDimensions] = boundsOf(dimensions);
  const [minMeasures, maxMeasures] = boundsOf(measures);
  // Picks the fields by name, so anything else in an entry stays out of the list.
  const { type, category, displayName, displayNameEn, renderer = 'echarts' } = entry;
  return {
    type,
    category,
    tags,
    displayName,
    displayNameEn,
    icon: type.toLowerCase(),
    deprecated,
    renderer,
    dataRequirements: { minDimensions, maxDimensions, minMeasures, maxMeasures },
    supportFeatures: { gridContainer: false, theme: true, animation: true, drillDown },
  };
}

/** In the order in which the designers show them. */
export const ChartMetaRegistry: readonly ChartMeta[] = typeRecords.flatMap(({ entries }) => entries.map(metaFrom));

/**
 * Letter case matters here, and an unknown type gives undefined.
 */
export const metaOf = (type: string): ChartMeta | undefined => ChartMetaRegistry.find((meta) => meta.type === type);

/** The drawing of a widget type, also of the tables, controls and containers that dashboards add to these. */
export const pictureOf = (type: string): string => `/static/widgets/${type.toLowerCase()}.svg`;
