/** What the designers tell of the widget types. */
export interface ChartMeta {
  type: string;
  category: string;
  tags: string[];
  displayName: string;
  displayNameEn: string;
  icon: string;
  deprecated: boolean;
  /** The engine that draws the type. */
  renderer: string;
  dataRequirements: { minDimensions: number; maxDimensions: number; minMeasures: number; maxMeasures: number };
  supportFeatures: { gridContainer: boolean; theme: boolean; animation: boolean; drillDown: boolean };
}

/** One number for both bounds, or the two; -1 is no upper bound. */
type Bounds = number | [number, number];

const boundsOf = (bounds: Bounds): [number, number] => (typeof bounds === 'number' ? [bounds, bounds] : bounds);

function def(
  type: string,
  category: string,
  displayName: string,
  displayNameEn: string,
  renderer: string | undefined,
  dims: Bounds,
  measures: Bounds,
  tags: string[] = [],
  features: Partial<ChartMeta['supportFeatures']> = {},
): ChartMeta {
  const [minDimensions, maxDimensions] = boundsOf(dims);
  const [minMeasures, maxMeasures] = boundsOf(measures);
  return {
    type,
    category,
    tags,
    displayName,
    displayNameEn,
    icon: type.toLowerCase(),
    deprecated: false,
    renderer: renderer ?? 'echarts',
    dataRequirements: { minDimensions, maxDimensions, minMeasures, maxMeasures },
    supportFeatures: { gridContainer: false, theme: true, animation: true, drillDown: false, ...features },
  };
}

/** In the order in which the designers show them. */
export const ChartMetaRegistry: readonly ChartMeta[] = [
  def('Bar', 'bar', '柱状图', 'Bar chart', undefined, 1, [1, -1], ['bar', 'column', '柱形'], { drillDown: true }),
];

export const CategoryLabels: Readonly<Record<string, string>> = { bar: '柱状图' };
export const CategoryIcons: Readonly<Record<string, string>> = { bar: 'fa-bar-chart' };

export const metaOf = (type: string): ChartMeta | undefined => ChartMetaRegistry.find((meta) => meta.type === type);
