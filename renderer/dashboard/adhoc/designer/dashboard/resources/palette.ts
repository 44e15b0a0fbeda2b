/*
 * Defines which controls an author can place besides analysis components, and the settings a new
 * one starts with. The groups feed the resource panel, which turns their types into palette
 * entries; once an entry is placed, its type and text become a widget with default settings, a
 * size and some first looks laid together.
 */
import { BI_TAB_CONTAINER_TYPE } from '../../../../../contracts/dashboard';
import type { PaletteEntry } from '../../../../../contracts/designer';
import { type ChartOptionV2, FieldType } from '../../../../../contracts/widget';
import { mergeRecords } from '../../../../../kernel/records';
import { paletteEntry } from '../../../../palette';
import { type NewWidget, newWidgetSettings } from '../../../../records/newWidget';
import type { Size } from '../../../chart/asDashboard';
import { LABEL_SIZE } from '../../../dashboards/devices';
import { controlSize, FILTER_TYPES, PRESENTATIONS, typeFor } from '../../../filters/types';
import type { TextKey } from '../../../texts';

/** What can be placed on a dashboard beside the components of the analysis. */

const { date, number, text } = FieldType;
/**
 * The set drops presentations that several field types share and keeps the first place of each, so
 * those of texts lead, then numbers, then dates.
 */
const FILTERS = [...new Set([text, number, date].flatMap((type) => PRESENTATIONS[type]))].map((presentation) =>
  typeFor(presentation, 'single'),
);

export const CONTROL_GROUPS: readonly { title: TextKey; types: readonly string[] }[] = [
  { title: 'filterControls', types: FILTERS },
  { title: 'containers', types: [BI_TAB_CONTAINER_TYPE, 'PanelContainer'] },
  { title: 'elements', types: ['Label', 'ImageData', 'WebPage'] },
];

/**
 * Only own keys count, so a type such as "toString" is no filter, which the "in" operator would
 * claim.
 */
export const isFilterType = (type: string): boolean => Object.hasOwn(FILTER_TYPES, type);

const SIZES: Readonly<Record<string, Size>> = {
  Label: LABEL_SIZE,
  ImageData: { width: 480, height: 270 },
  WebPage: { width: 480, height: 270 },
  [BI_TAB_CONTAINER_TYPE]: { width: 1824, height: 480 },
};

/** Texts stand on the page itself, without a card, and are written at once. Pictures are shown as a whole. */
const BEGINNINGS: Readonly<Record<string, Partial<ChartOptionV2>>> = {
  Label: {
    chartConfig: { content: { text: '' }, textStyle: { fontSize: '20px' } },
    appearance: { component: { background: { type: 'color', color: '#00000000' }, border: { width: 0 } } },
  },
  ImageData: { chartConfig: { image: { imgStyle: { backgroundStyle: 4 } } } },
};

/**
 * The size is spread after the defaults and so wins over theirs. A type without an entry in SIZES,
 * such as PanelContainer, spreads undefined, which adds nothing and leaves the defaults as they
 * are.
 */
export function newElement({ type, text }: Pick<PaletteEntry, 'type' | 'text'>): NewWidget {
  const made = newWidgetSettings(type, text);
  const size = isFilterType(type) ? controlSize(type) : SIZES[type];
  return { ...made, ...size, chart: mergeRecords(made.chart, BEGINNINGS[type] ?? {}) };
}

/**
 * Never comes back empty: an unknown type serves as its own text.
 */
export const entryOf = (type: string): PaletteEntry => paletteEntry(type) ?? { type, text: type };
