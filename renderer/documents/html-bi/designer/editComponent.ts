/*
 * Changes single components without touching the ones passed in: their fields, their type, the
 * format of their figures. chosenIn reads a query into the plain lists of a form, and withChosen
 * merges a change of these lists back, looking up the old entries so that their settings survive.
 * withType picks the renderer anew and converts measures between totals and rows. withComponent
 * then puts the result into the document.
 */
import { isMissing } from '../../../kernel/records';
import { VALUE_TYPES } from '../components/compile';
import { fieldOf } from '../components/fields';
import { getRuntimeFilterBinding } from '../queries/parameters';
import type { FieldRef, HtmlBiComponent, HtmlBiReportDocument } from '../types';
import { firstProps } from './addComponent';
import { PLAIN_TABLE } from './choices';
import type { ChosenFields } from './SourceFields';
import { dimensionOf, type FieldOption, measureOf, showsRows } from './sheetFields';

/**
 * A field that stands twice in the query is listed once here; withChosen finds both entries again
 * by their field.
 */
export const chosenIn = (component: HtmlBiComponent): ChosenFields => {
  const { query } = component;
  const { kind = 'field', name = '' } = getRuntimeFilterBinding(component) ?? {};
  return {
    source: String(query.source ?? ''),
    dimensions: [...new Set(query.dimensions.map(fieldOf))],
    measures: [...new Set(query.measures.map(fieldOf))],
    filterBindingKind: kind,
    filterBindingName: name,
  };
};

/** Which rows a component has, and their order: written for the fields of one source, they mean nothing to another. */
export const ownRows = (
  { source, filters, sort }: HtmlBiComponent['query'],
  next: string,
): Pick<HtmlBiComponent['query'], 'filters' | 'sort'> =>
  next === String(source) ? { filters, sort } : { filters: [], sort: [] };

/** A component with other fields. Those that stay keep all that was set for them, also where they stand there twice. */
export function withChosen(
  component: HtmlBiComponent,
  change: Partial<ChosenFields>,
  options: readonly FieldOption[],
): HtmlBiComponent {
  const { query, view, kind } = component;
  const chosen = { ...chosenIn(component), ...change };
  // Goes by the order of the chosen fields and takes over all known entries of each: with 金额 known
  // plainly and as a mean, choosing 金额 and 数量 gives three entries. Only fields without an entry
  // are made anew from the options.
  const keep = (known: HtmlBiComponent['query']['measures'], fields: string[], make: typeof dimensionOf) =>
    fields.flatMap((field) => {
      const kept = known.filter((one) => fieldOf(one) === field);
      return kept.length > 0 ? kept : [make(field, options)];
    });
  const isParameter = kind === 'filter' && chosen.filterBindingKind === 'parameter';
  // The type of a filter follows its binding: a parameter needs InputFilter, and going back to a
  // field turns that into Select. Other filter types stay, and so do those of charts and values.
  const type =
    kind !== 'filter' ? view.type : isParameter ? 'InputFilter' : view.type === 'InputFilter' ? 'Select' : view.type;
  return {
    ...component,
    view: { ...view, type },
    query: {
      ...query,
      source: chosen.source,
      ...ownRows(query, chosen.source),
      dimensions: isParameter ? [] : keep(query.dimensions, chosen.dimensions, dimensionOf),
      measures: isParameter ? [] : keep(query.measures, chosen.measures, (...field) => measureOf(...field, type)),
      ...(kind === 'filter' && {
        filter_binding: { kind: chosen.filterBindingKind, name: chosen.filterBindingName },
      }),
    },
  };
}

/** Who draws a component that looks like this: figures in a text, tables and own options are no widgets. */
function rendererOf({ kind, view }: HtmlBiComponent, type: string): HtmlBiComponent['view']['renderer'] {
  // Filters keep their renderer, whatever their type.
  if (kind === 'filter') return view.renderer;
  if (kind === 'value') return VALUE_TYPES.has(type) ? 'lmchart' : 'text';
  if (type === PLAIN_TABLE) return 'native';
  return type === 'ECharts' ? 'echarts' : 'lmchart';
}

export function withType(component: HtmlBiComponent, type: string): HtmlBiComponent {
  const { view, query } = component;
  // Measures are rewritten only when the type crosses between rows and totals, so going from Bar
  // to Line leaves each aggregate alone.
  const isOther = showsRows(type) !== showsRows(view.type);
  const renderer = rendererOf(component, type);
  // A table or an own option that becomes a widget has no widget settings yet. The defaults come
  // first in the spread, so props that are already there win.
  const isNewWidget = component.kind === 'chart' && renderer === 'lmchart' && view.renderer !== 'lmchart';
  return {
    ...component,
    view: { ...view, type, renderer, ...(isNewWidget && { props: { ...firstProps(type), ...view.props } }) },
    query: isOther ? { ...query, measures: query.measures.map(showsRows(type) ? unsummed : summed) } : query,
  };
}

/**
 * A measure given as a bare name becomes a record, since "none" needs a key to stand in. It
 * replaces an earlier aggregate, which summed can't bring back.
 */
export const unsummed = (measure: string | FieldRef): FieldRef => ({
  ...(typeof measure === 'string' ? { field: measure } : measure),
  aggregate: 'none',
});

/**
 * Drops only "none", so that the usual aggregation holds again; a chosen one such as "max" stays.
 */
function summed(measure: string | FieldRef): string | FieldRef {
  if (typeof measure === 'string' || measure.aggregate !== 'none') return measure;
  const { aggregate: _none, ...own } = measure;
  return own;
}

/** One setting of how a figure is written; without a value the usual way holds. */
export function withFormat(component: HtmlBiComponent, key: string, value: unknown): HtmlBiComponent {
  const { view } = component;
  const format = { ...(view.props?.format as object), [key]: value };
  const kept = Object.fromEntries(Object.entries(format).filter(([, one]) => !isMissing(one)));
  return { ...component, view: { ...view, props: { ...view.props, format: kept } } };
}

/**
 * Replaces or adds the entry under this id only: the markup gets no placeholder, and interactions
 * stay as they are.
 */
export const withComponent = (
  document: HtmlBiReportDocument,
  id: string,
  component: HtmlBiComponent,
): HtmlBiReportDocument => ({ ...document, components: { ...document.components, [id]: component } });
