import type { DashboardRelation, FilterEffect } from '../../../contracts/dashboard';
import type { ChartOptionV2, ContainerSettings } from '../../../contracts/widget';
import { isGiven, isRecord, recordOf } from '../../../kernel/records';
import { buildFilterBinding, readSourceField, type SourceField } from './binding';
import { buildFilterEffect, createFilterEditor, type FilterEditor } from './editor';
import { buildFilterScope, type FilterTarget, withScope } from './targets';
import { filterTypeOf } from './types';

/** The record of a filter control, as the dashboard runs it. */

/** Records of this form read their field as controls of today do. */
const BINDING_VERSION = 2;
const VERSION = 3;

export const SELECTOR_LINKAGE = 'dashboard-selector';

const TITLE = { min: 48, max: 160, least: 80 };
const LETTER = 8;
const SIGN = 14;
const GAP = 8;

/** As wide as its text; a wider one that an author has set stays. */
export function filterTitleWidth(title: ContainerSettings['title'] = {}): string {
  const text = String([title?.text, title?.content].find(isGiven) ?? '');
  let width = GAP;
  for (const letter of text) width += letter.charCodeAt(0) > 255 ? SIGN : LETTER;
  const recommended = Math.min(TITLE.max, Math.max(TITLE.min, width));
  const set = Number.parseFloat(String(title?.titleWidth));
  return `${set > TITLE.least ? Math.max(set, recommended) : recommended}px`;
}

interface ConfiguredFilter {
  chart: ChartOptionV2;
  source: SourceField;
  dataSetName: string;
  editor: FilterEditor;
  targets: readonly FilterTarget[];
  /** The control is called as its field. */
  updateTitle?: boolean;
}

/** The widget of a control after its author has confirmed the dialog. */
export function configureFilter({
  chart,
  source,
  dataSetName,
  editor,
  targets,
  updateTitle,
}: ConfiguredFilter): ChartOptionV2 {
  const { controlType, presentation, selectionMode, valueSource, defaultMode } = editor;
  const { dataConfig, dimensions, measures } = buildFilterBinding(controlType, source);
  const { titleWidth, ...title } = recordOf(chart.container?.title) as NonNullable<ContainerSettings['title']>;
  const named = updateTitle ? { ...title, text: source.name } : { ...title, titleWidth };
  const wasPresentation = filterTypeOf(chart.type).presentation;
  const { filterEffect } = recordOf(chart.chartConfig) as { filterEffect?: FilterEffect };
  return {
    ...chart,
    type: controlType,
    dimensions,
    measures,
    chartConfig: { ...chart.chartConfig, filterEffect: buildFilterEffect(editor, filterEffect, wasPresentation) },
    container: {
      ...chart.container,
      title: { ...named, labelPosition: 'left', titleWidth: filterTitleWidth(named) },
    },
    interactions: withScope(chart, buildFilterScope(targets)).interactions,
    extensions: {
      ...chart.extensions,
      dashboardFilter: {
        ...recordOf(chart.extensions?.dashboardFilter),
        version: VERSION,
        sourceField: source,
        editor: { controlType, presentation, selectionMode, valueSource, defaultMode },
      },
    },
    option: {
      ...chart.option,
      dataConfig: {
        ...{ data_id: source.dataSetId, data_name: dataSetName, selectors: [], filters: [], tooltips: [] },
        ...dataConfig,
        // Readers choose from complete lists.
        ...{ row: 0, preview_row: 0 },
      },
    },
  };
}

/** The field of a stored control. Older ones only have it among their bound fields. */
export function sourceFieldOfWidget({
  extensions,
  dimensions,
  measures,
  option,
}: ChartOptionV2): SourceField | undefined {
  const { sourceField } = recordOf(extensions?.dashboardFilter);
  const { indexs, columns, data_id } = option?.dataConfig ?? {};
  const [bound] = [dimensions, measures, indexs, columns].flatMap((list) => (Array.isArray(list) ? list : []));
  const field = readSourceField(sourceField) ?? readSourceField(bound);
  return field && { ...field, dataSetId: field.dataSetId || String(data_id ?? '') };
}

/** A stored control of any age in the form of today. One that has it stays the same record. */
export function upgradeFilter(chart: ChartOptionV2): ChartOptionV2 {
  const stored = chart.extensions?.dashboardFilter;
  if (!isRecord(stored)) return chart;
  const title = recordOf(chart.container?.title) as NonNullable<ContainerSettings['title']>;
  const titleWidth = filterTitleWidth(title);
  const hasTitle = title.labelPosition === 'left' && title.titleWidth === titleWidth;
  const titled: ChartOptionV2 = hasTitle
    ? chart
    : { ...chart, container: { ...chart.container, title: { ...title, labelPosition: 'left', titleWidth } } };
  const version = Number(stored.version) || 0;
  const source = sourceFieldOfWidget(titled);
  if (!source || (version >= VERSION && stored.sourceField && stored.editor)) return titled;
  const binding = version < BINDING_VERSION ? buildFilterBinding(chart.type, source) : undefined;
  const { controlType, presentation, selectionMode, valueSource, defaultMode } = createFilterEditor(titled);
  const editor = stored.editor ?? { controlType, presentation, selectionMode, valueSource, defaultMode };
  return {
    ...titled,
    ...(binding && {
      dimensions: binding.dimensions,
      measures: binding.measures,
      option: { ...titled.option, dataConfig: { ...titled.option?.dataConfig, ...binding.dataConfig } },
    }),
    extensions: {
      ...titled.extensions,
      dashboardFilter: { ...stored, version: VERSION, sourceField: source, editor },
    },
  };
}

/** What a selector tells reaches the widgets that it names, in place of those that it named before. */
export function withSelectorTargets(
  relations: readonly DashboardRelation[],
  selectorId: string,
  targetIds: readonly unknown[],
): DashboardRelation[] {
  const isOwn = ({ generatedBy, source }: DashboardRelation) =>
    generatedBy === SELECTOR_LINKAGE && String(source) === selectorId;
  const others = relations.filter((relation) => !isOwn(relation));
  const targets = [...new Set(targetIds.map((id) => String(id ?? '')).filter(Boolean))];
  if (!selectorId || targets.length === 0) return others;
  return [...others, { type: 'crossFilter', source: selectorId, targets, generatedBy: SELECTOR_LINKAGE }];
}
