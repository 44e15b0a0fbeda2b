/*
 * Adds components to a page and takes them away again, each time giving back a new document and
 * leaving the one passed in as it was. addComponent checks the form, picks who draws the
 * component, builds its view and query from the chosen fields, and then stores it together with a
 * placeholder in the markup. removeComponent takes both away and also clears the interactions. The
 * key in components and the data-component-id in body_html have to be the same, since nothing else
 * ties the two together.
 */
import type { Json } from '../../../contracts/widget';
import { newWidgetSettings } from '../../../dashboard/records/newWidget';
import { deepCopy } from '../../../kernel/records';
import { isComponentId } from '../components/fields';
import type { FilterBinding, HtmlBiComponent, HtmlBiReportDocument } from '../types';
import { PLAIN_TABLE } from './choices';
import { appendComponentPlaceholder, replaceComponentPlaceholder } from './placeholder';
import { dimensionOf, type FieldOption, measureOf } from './sheetFields';

export interface NewComponentForm {
  id: string;
  kind: HtmlBiComponent['kind'];
  /** "ECharts", the key of a widget, or that of a field. */
  type: string;
  source: string;
  dimensions: string[];
  measures: string[];
  filterBindingKind: FilterBinding['kind'];
  filterBindingName: string;
}

export const emptyForm: NewComponentForm = {
  ...{ id: '', kind: 'chart', type: 'ECharts', source: '', dimensions: [], measures: [] },
  ...{ filterBindingKind: 'field', filterBindingName: '' },
};

/**
 * What holds for a kind unless the type has a renderer of its own: a chart counts as a widget
 * here, while ECharts and the plain table are looked up in ownRenderers first.
 */
const RENDERERS = { value: 'text', filter: 'native', chart: 'lmchart' } as const;

/** What new widgets of dashboards have set: their designer shows the defaults of all settings, and the page what is stored. */
export function firstProps(type: string): Json {
  const { chartConfig, extensions } = newWidgetSettings(type, '').chart;
  return { chartConfig, extensions };
}

/** The page with another component, or why there can't be one. */
export function addComponent(
  document: HtmlBiReportDocument,
  form: NewComponentForm,
  options: readonly FieldOption[],
): { id: string; document: HtmlBiReportDocument } | { refusal: string } {
  const { kind, type, source, dimensions, measures, filterBindingKind } = form;
  const id = form.id.trim();
  if (!isComponentId(id)) return { refusal: '控件 ID 必须以英文字母开头，只能包含字母、数字、下划线和连字符。' };
  // Looks at own keys only, so an id like "constructor" isn't taken for a known one through the
  // prototype.
  if (Object.hasOwn(document.components, id)) return { refusal: '控件 ID 已存在。' };
  const isParameter = kind === 'filter' && filterBindingKind === 'parameter';
  // A name given outright wins, then the first dimension, then the first measure: with dimensions
  // ['大区'] and no name, a filter binds to 大区.
  const name = form.filterBindingName || dimensions[0] || measures[0] || '';
  if (kind === 'filter' && !name) return { refusal: '请选择筛选器绑定项。' };
  const ownRenderers = { ECharts: 'echarts', [PLAIN_TABLE]: 'native' } as const;
  // The kind counts too: a value or a filter whose form still has the type "ECharts" must not get
  // the renderer of a chart.
  const isOwn = kind === 'chart' && Object.hasOwn(ownRenderers, type);
  const renderer = isOwn ? ownRenderers[type as keyof typeof ownRenderers] : RENDERERS[kind];
  const component: HtmlBiComponent = {
    kind,
    view: {
      renderer,
      type: isParameter ? 'InputFilter' : type,
      appearance: {},
      props: renderer === 'lmchart' ? firstProps(type) : {},
      ...(type === 'ECharts' && {
        option: { xAxis: { type: 'category' }, yAxis: { type: 'value' }, series: [{ type: 'line', encode: {} }] },
      }),
    },
    query: {
      source,
      dimensions: isParameter ? [] : dimensions.map((field) => dimensionOf(field, options)),
      measures: isParameter ? [] : measures.map((field) => measureOf(field, options, type)),
      filters: [],
      sort: [],
      limit: 1000,
      runtime_filter_fields: [],
      ...(kind === 'filter' && { filter_binding: { kind: filterBindingKind, name } }),
    },
  };
  // The page is written to below, so it has to be a copy; otherwise the caller's body_html would
  // change as well.
  const next = deepCopy(document);
  next.components = { ...document.components, [id]: component };
  next.page.body_html = appendComponentPlaceholder(document.page.body_html, id);
  return { id, document: next };
}

/** The page without a component, its place and all that it did. */
export function removeComponent(document: HtmlBiReportDocument, id: string): HtmlBiReportDocument {
  const { [id]: _gone, ...components } = document.components;
  const interactions = Object.entries(document.interactions).flatMap(([key, interaction]) => {
    const targets = interaction.targets.filter(({ component }) => component !== id);
    // Gone if the component started it or was its last target; one with the targets a and c only
    // loses a.
    const isGone = interaction.trigger.component === id || targets.length === 0;
    return isGone ? [] : [[key, { ...interaction, targets }] as const];
  });
  const body_html = replaceComponentPlaceholder(document.page.body_html, id);
  return {
    ...document,
    page: { ...document.page, body_html },
    components,
    interactions: Object.fromEntries(interactions),
  };
}
