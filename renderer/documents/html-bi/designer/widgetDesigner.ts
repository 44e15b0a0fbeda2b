/** The chart designer over a component of a page: it knows widgets of dashboards, and no pages. */
import isEqual from 'lodash/isEqual';
import type { DesignerOptions } from '../../../contracts/designer';
import type { ChartOptionV2, Json, SavedField } from '../../../contracts/widget';
import { SINGLE_VALUES } from '../../../dashboard/adhoc/query/aggregations';
import { ControlDesigner } from '../../../dashboard/chart-designer/ControlDesigner';
import { createEmptyThemeDashboardConfig } from '../../../dashboard/records/newDashboard';
import { upgradeFieldFormat } from '../../../dashboard/records/upgradeFields';
import { recordOf } from '../../../kernel/records';
import { biDataConfigWithData, getColmunById } from '../../../services/datasheet';
import { storePicture } from '../../../services/sheet';
import { getShareUID } from '../../../shell/core/shareIdentity';
import { compileHtmlBiComponent, decompileHtmlBiComponent } from '../components/compile';
import { fieldOf, normalizeField } from '../components/fields';
import type { FieldRef, HtmlBiComponent, HtmlBiReportDocument } from '../types';
import { ownRows, unsummed, withComponent } from './editComponent';

interface Edited {
  id: string;
  component: HtmlBiComponent;
  document: HtmlBiReportDocument;
  /** Of its source. */
  sourceName: string;
  onSave(component: HtmlBiComponent): void;
  onUnsaved: DesignerOptions['onUnsaved'];
}

/**
 * Compiles the component into a widget, hands that to a designer on a made-up dashboard, and turns
 * what comes back into a component again. The caller holds the result and ends the designer with
 * `destroy`.
 */
export function openWidgetDesigner({ id, component, document, sourceName, onSave, onUnsaved }: Edited) {
  const { source } = component.query;
  const compiled = compileHtmlBiComponent(id, component, document.page.visualTheme);
  // The designer finds its sheet by `data_id`, and `savedComponent` reads the same key to learn
  // which source was chosen in the end.
  const binding = { ...compiled.option.dataConfig, data_id: source, data_name: sourceName };
  const chartData = {
    ...{ chartConfig: {}, interactions: {}, extensions: {} },
    ...compiled,
    option: { ...compiled.option, dataConfig: binding },
  } as unknown as ChartOptionV2;
  // The designer expects a dashboard around its widget, so it gets an empty one whose single sheet
  // is the source of this component.
  const page = createEmptyThemeDashboardConfig([{ id: source, name: sourceName, type: 2, source: 'datasheet' }]);
  const designer = new ControlDesigner({
    type: 1,
    staticPath: '/static',
    biDataConfigWithData: (request) => biDataConfigWithData(request, getShareUID()),
    biDataConfig: (sheet) => getColmunById(sheet, { skipErrorMessage: true }),
    uploadImage: storePicture,
    onUnsaved,
  });
  designer.on('saveData', (saved) => {
    // Compared by identity: if the designer hands back the very object it was given, the page gets
    // no new step.
    if (saved !== chartData) onSave(savedComponent(saved, component));
  });
  designer.echoData({
    chartData,
    headerOption: { title: id },
    isDrawnOnly: true,
    dataSheets: page.data.dataConfig,
    page: { ...page, ...(document.page.visualTheme && { visualTheme: document.page.visualTheme }) },
  });
  designer.show();
  return {
    /** The page with what is done so far. */
    withDraft(page: HtmlBiReportDocument): HtmlBiReportDocument {
      // Without a draft, or once the component is gone from the page, the page comes back as it
      // is. The draft is laid over the page that is passed in, not over the one the designer was
      // opened with.
      const { draft } = designer;
      return draft && Object.hasOwn(page.components, id)
        ? withComponent(page, id, savedComponent(draft, component))
        : page;
    },
    destroy: () => designer.destroy(),
  };
}

/** The component with what its author has changed. Fields that are the same stay as the page has written them. */
export function savedComponent(saved: ChartOptionV2, component: HtmlBiComponent): HtmlBiComponent {
  const { dataConfig, ...option } = recordOf(saved.option) as Json & { dataConfig?: Json };
  const { data_id, row } = recordOf(dataConfig);
  const { query } = component;
  // Another sheet chosen in the designer arrives as `data_id`; without one the component keeps its
  // source.
  const source = String(data_id ?? query.source);
  const written = (known: HtmlBiComponent['query']['measures'], fields: readonly SavedField[]) =>
    fields.map((field) => {
      const own = fieldOf(field as never);
      // The name alone doesn't settle it, since one field can stand twice, such as once as a sum
      // and once as a mean. The settings must agree too, or the designer's version is written.
      return known.find((one) => fieldOf(one) === own && isSameField(one, field)) ?? withBothNames(field);
    });
  const measures = written(query.measures, saved.measures);
  // The order of the spreads matters: whatever `ownRows` gives comes last and so wins over
  // `source` and `row`.
  const binding = {
    indexs: written(query.dimensions, saved.dimensions),
    columns: SINGLE_VALUES.includes(saved.type) ? measures.map((one) => unsummed(one as FieldRef)) : measures,
    ...{ source, row },
    ...ownRows(query, source),
  };
  return decompileHtmlBiComponent({ ...saved, option: { ...option, dataConfig: binding } }, component);
}

/** The designer and the server have different names for some formats, such as that by which days are grouped. */
function withBothNames(field: SavedField): SavedField {
  // Only fields without a match in the page get here. A bare name or a field without a format has
  // nothing to translate.
  if (typeof field === 'string' || !field.format) return field;
  return { ...field, format: upgradeFieldFormat(field.format) };
}

/** What authors set of a field; the designer completes the rest by itself. */
const SET = ['name', 'aggregate', 'format', 'sort', 'drill', 'usage', 'warn', 'conditions', 'advancedCalculation'];

/**
 * Compares only the keys in `SET`. A difference in any other key doesn't count, so what the
 * designer fills in by itself doesn't rewrite the author's field.
 */
function isSameField(written: string | FieldRef, saved: SavedField): boolean {
  const before = normalizeField(written) as unknown as Json;
  const now = recordOf(saved);
  // A measure written without an aggregate is a sum: saved as "sum" it is unchanged, saved as
  // "mean" it is a change.
  const isUsual = (key: string) => key === 'aggregate' && before[key] === undefined && now[key] === 'sum';
  // Null and a missing key count as the same, so a setting that comes back as null is no change.
  return SET.every((key) => isUsual(key) || isEqual(before[key] ?? undefined, now[key] ?? undefined));
}
