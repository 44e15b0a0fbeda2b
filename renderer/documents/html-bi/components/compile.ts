import isEqual from 'lodash/isEqual';
import type { Json, VisualTheme } from '../../../contracts/widget';
import { analysisColumns, withNames } from '../../../kernel/analysisColumns';
import { deepCopy, isRecord, recordOf } from '../../../kernel/records';
import type { HtmlBiComponent, RuntimeDataset } from '../types';
import { fieldOf, normalizeField } from './fields';

const DEFAULT_ROWS = 1000;

/** The widgets that show a single figure, by the names that pages have for them. */
export const VALUE_TYPES: ReadonlyMap<string, string> = new Map([
  ['card', 'IndicatorCard'],
  ['number', 'IndicatorCard'],
  ['flip', 'FlipNumber'],
]);

/** The record of a widget of dashboards, as `compileHtmlBiComponent` writes it. */
export interface CompiledComponent extends Json {
  id: string;
  version: 2;
  kind: HtmlBiComponent['kind'];
  type: string;
  container: Json & { title?: Json };
  option: Json & { dataConfig: Json };
}

const trimmed = (text: unknown) => (typeof text === 'string' ? text.trim() : undefined);

/** A component as the widget that shows it, and that the chart designer edits. */
export function compileHtmlBiComponent(
  componentId: string,
  { kind, view, query }: HtmlBiComponent,
  visualTheme?: VisualTheme,
  data?: RuntimeDataset,
): CompiledComponent {
  const { container, title, label, chart_options, ...props } = recordOf(deepCopy(view.props));
  const text = trimmed(title) ?? (kind === 'value' ? trimmed(label) : undefined);
  const widget = VALUE_TYPES.get(view.type);
  const displayMode = view.displayMode ?? (kind === 'chart' ? 'bare' : undefined);
  const frame: CompiledComponent['container'] = recordOf(container);
  if (displayMode === 'bare') frame.title = { ...recordOf(frame.title), show: false };
  else if (text && !frame.title) frame.title = { show: true, text };
  return {
    id: componentId,
    version: 2,
    appearanceVersion: 2,
    visualTheme: deepCopy(visualTheme) ?? {},
    kind,
    type: widget ?? view.type,
    ...(widget && { _variant: view.type }),
    ...(displayMode && { displayMode }),
    appearance: deepCopy(view.appearance) ?? {},
    ...props,
    container: frame,
    dimensions: query.dimensions.map((field) => normalizeField(field)),
    measures: query.measures.map((field) => normalizeField(field, 'sum')),
    showRealData: true,
    ...(data && { data }),
    option: {
      ...recordOf(chart_options),
      dataConfig: {
        indexs: deepCopy(query.dimensions),
        columns: deepCopy(query.measures),
        filters: deepCopy(query.filters),
        sort: deepCopy(query.sort),
        row: query.limit ?? DEFAULT_ROWS,
        source: query.source,
      },
    },
  };
}

/**
 * A component with its rows as a widget tells their columns apart: a field may stand twice in a query, with its mean beside its
 * sum, or counted beside its values.
 */
export function withOwnColumns(
  component: HtmlBiComponent,
  dataset: RuntimeDataset,
): { component: HtmlBiComponent; dataset: RuntimeDataset } {
  const { query } = component;
  const fields = [...query.dimensions, ...query.measures];
  const names = analysisColumns(fields.map(fieldOf));
  const own = fields.map((field, place) => {
    const name = names[place]!;
    if (name === fieldOf(field)) return field;
    const { uuid = name, ...known } = normalizeField(field);
    return { ...known, field: name, uuid: uuid === fieldOf(field) ? name : uuid };
  });
  const count = query.dimensions.length;
  return {
    component: { ...component, query: { ...query, dimensions: own.slice(0, count), measures: own.slice(count) } },
    dataset: withNames(dataset, names),
  };
}

/** What of a widget's record has a place of its own in the component, or belongs to the page. */
const NO_PROPS = new Set([
  ...['id', 'version', 'appearanceVersion', 'visualTheme', 'kind', 'type', '_variant', 'displayMode', 'appearance'],
  ...['container', 'option', 'dimensions', 'measures', 'dataConfig', 'showRealData', 'data'],
]);

const listIn = <Entry>(...lists: unknown[]): Entry[] => deepCopy((lists.find(Array.isArray) as Entry[]) ?? []);

/** The component that a widget's record describes. What only the document knows of it stays. */
export function decompileHtmlBiComponent(record: Json, existing: Partial<HtmlBiComponent> = {}): HtmlBiComponent {
  const { dataConfig, ...chartOptions } = recordOf(deepCopy(record.option));
  const binding = recordOf(dataConfig);
  const kind = existing.kind ?? (record.kind as HtmlBiComponent['kind'] | undefined) ?? 'chart';
  const known = existing.view && existing.query && compileHtmlBiComponent('', existing as HtmlBiComponent);
  const displayMode = record.displayMode === known?.displayMode ? existing.view?.displayMode : record.displayMode;
  const { runtime_filter_fields, filter_binding, limit } = existing.query ?? {};
  const row = Number(binding.row) || DEFAULT_ROWS;
  return {
    ...deepCopy(existing),
    kind,
    view: {
      renderer: rendererOf(kind, existing.view?.renderer),
      type: String(record._variant ?? record.type),
      appearance: recordOf(deepCopy(record.appearance)),
      props: {
        ...Object.fromEntries(
          Object.entries(record).flatMap(([key, value]) => (NO_PROPS.has(key) ? [] : [[key, deepCopy(value)]])),
        ),
        ...(Object.keys(chartOptions).length > 0 && { chart_options: chartOptions }),
        ...titlesOf(recordOf(record.container), recordOf(existing.view?.props), known),
      },
      ...(typeof displayMode === 'string' && { displayMode }),
    },
    query: {
      source: String(binding.source ?? existing.query?.source ?? ''),
      dimensions: listIn(binding.indexs, record.dimensions),
      measures: listIn(binding.columns, record.measures),
      filters: listIn(binding.filters),
      sort: listIn(binding.sort),
      ...((!known || limit !== undefined || row !== DEFAULT_ROWS) && { limit: row }),
      runtime_filter_fields: listIn(runtime_filter_fields),
      ...(filter_binding && { filter_binding: { ...filter_binding } }),
    },
  };
}

/** A field of the page stays one; a chart that the page drew itself is a widget from now on. */
function rendererOf(kind: HtmlBiComponent['kind'], known?: HtmlBiComponent['view']['renderer']) {
  if (kind === 'chart') return 'lmchart';
  return known ?? (kind === 'value' ? 'text' : 'native');
}

/** The widget's title was made of these, or hidden: only one that was changed since is news. */
function titlesOf(container: Json, own: Json, known?: CompiledComponent): Json {
  const titles = Object.fromEntries(['title', 'label'].flatMap((key) => (key in own ? [[key, own[key]]] : [])));
  const { title, ...frame } = container;
  if (isEqual(title, known?.container.title)) {
    const before = recordOf(own.container).title;
    const kept = { ...frame, ...(before !== undefined && { title: before }) };
    return { ...titles, ...((own.container || Object.keys(kept).length > 0) && { container: kept }) };
  }
  const { text } = recordOf(title);
  return { ...titles, ...('title' in titles && typeof text === 'string' && { title: text }), container };
}

/** The option of a chart that the page draws itself, with its rows in it. */
export function compileChartLibOption({ view }: HtmlBiComponent, { columns, data }: RuntimeDataset): Json {
  const option = recordOf(deepCopy(view.option));
  const source = [...(columns.length > 0 ? [columns] : []), ...data.map((row) => [...row])];
  const { dataset } = option;
  if (Array.isArray(dataset)) {
    const [first, ...others] = dataset;
    option.dataset = [{ ...recordOf(first), source }, ...others];
  } else option.dataset = { ...(isRecord(dataset) && dataset), source };
  return option;
}
