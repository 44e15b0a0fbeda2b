/** How each kind of component is drawn in its place. */
import isEqual from 'lodash/isEqual';
import type { ChartFactory } from '../../../charts';
import { isUnanswered, reNameAggColumns } from '../../../charts/core/data/columns';
import { createFormatter } from '../../../charts/core/data/format/format';
import { CLICK_DIALOG, chart_event } from '../../../charts/core/draw/clickDialog';
import type { LMChart } from '../../../charts/core/LMChart';
import type { DashboardThemeRuntime } from '../../../charts/core/theme/DashboardThemeRuntime';
import {
  type BoundField,
  type DrillRequest,
  FieldType,
  type Json,
  type SelectorValue,
} from '../../../contracts/widget';
import { ownValue, recordOf, recordsIn } from '../../../kernel/records';
import { createDrawing, drawOption, missingExtraKinds, namesExtraKinds } from '../../../platform/drawing';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { compileChartLibOption, compileHtmlBiComponent, withOwnColumns } from '../components/compile';
import { dateWriter, normalizeField } from '../components/fields';
import { compileComponentInteractions, getComponentInteractions } from '../page/interactions';
import { getRuntimeFilterBinding } from '../queries/parameters';
import type { HtmlBiComponent, HtmlBiReportDocument, ParameterDefinitions, RuntimeDataset } from '../types';
import { renderNativeDropdown } from './nativeDropdown';
import { renderNativeTable } from './nativeTable';
import { asElement, type RenderState, renderNativeTableState, renderState, setState } from './states';
import { formatRuntimeValue } from './valueText';

export interface PageParts {
  document: HtmlBiReportDocument;
  factory: ChartFactory;
  theme: DashboardThemeRuntime;
  parameters: ParameterDefinitions;
  picked(componentId: string, value: unknown): void;
  retry(componentId: string): void;
}

export interface ComponentView {
  show(dataset: RuntimeDataset): void;
  setState(state: Extract<RenderState, 'loading' | 'error'>, text: string): void;
  /** Lets the mark stand out by which its reader has narrowed other components, as long as he has. */
  markChosen?(isChosen: boolean): void;
}

/** A file of the client that could not be had. Whoever asks again may get it. */
export class LostFile extends Error {}

/** Without a size of their own, widgets would not be seen. Figures may stand in a sentence. */
const CHART_HEIGHT = 320;
const FIGURE = { display: 'inline-block', width: '220px', height: '100px', verticalAlign: 'middle' };
const LEAST_HEIGHT = 40;
/** In these nothing is seen, or nothing has a width, that isn't a part of their own. */
const NO_ROOM = 'table, canvas, img, svg, input, select, textarea';

export function createView(id: string, component: HtmlBiComponent, given: HTMLElement, page: PageParts): ComponentView {
  const { kind, view } = component;
  given.dataset.runtimeKind = kind;
  if (kind === 'filter') {
    return view.type === 'InputFilter'
      ? inputView(id, component, given, page)
      : dropdownView(id, component, given, page);
  }
  if (view.renderer === 'native') return tableView(id, component, given, page);
  const place = given.matches(NO_ROOM) ? asElement(given, 'div') : given;
  if (kind === 'value' && view.renderer !== 'lmchart') return valueView(id, component, place, page);
  return view.renderer === 'echarts' ? drawingView(id, component, place, page) : widgetView(id, component, place, page);
}

/** A state with the way out of it. */
function showState(place: HTMLElement, id: string, { retry }: PageParts, state: 'loading' | 'error', text: string) {
  const isTable = place.localName === 'table';
  const block = (isTable ? renderNativeTableState : renderState)(place, text, `is-${state}`);
  if (state === 'loading') return;
  const again = h('button', 'html-bi-runtime-retry').attr('type', 'button').innerText(displayText('重试'));
  block.append(again.on('click', () => retry(id)).el);
}

/** What was drawn stays until newer rows are there. */
function waits(place: HTMLElement, state: 'loading' | 'error'): boolean {
  const isWaiting = state === 'loading' && ['ready', 'empty'].includes(place.dataset.runtimeState ?? '');
  if (isWaiting) place.setAttribute('aria-busy', 'true');
  return isWaiting;
}

function valueView(id: string, component: HtmlBiComponent, place: HTMLElement, page: PageParts): ComponentView {
  return {
    show(dataset) {
      const isHidden = hiddenPlaces(component, dataset).includes(0);
      place.textContent = isHidden
        ? displayText('无权限')
        : formatRuntimeValue(component, withWrittenDates(component, dataset));
      setState(place, 'ready');
    },
    setState: (state, text) => waits(place, state) || showState(place, id, page, state, text),
  };
}

/** The columns of which the reader gets no answer. */
function hiddenPlaces({ query }: HtmlBiComponent, { columns, masked_columns: masked = {} }: RuntimeDataset): number[] {
  const aggregateAt = (place: number) => {
    const measure = query.measures[place - query.dimensions.length];
    return measure && normalizeField(measure, 'sum').aggregate;
  };
  return columns.flatMap((column, place) =>
    isUnanswered(ownValue(masked, column), aggregateAt(place)) ? [place] : [],
  );
}

/** Widgets write dates by themselves; all others get them as their author wants them written. */
function withWrittenDates(component: HtmlBiComponent, dataset: RuntimeDataset): RuntimeDataset {
  const { columns, data } = dataset;
  // Behind the dimension the same column counts its dates.
  const writers = columns.map((column, place) =>
    columns.indexOf(column) === place ? dateWriter(component, column) : undefined,
  );
  if (!writers.some(Boolean)) return dataset;
  return { ...dataset, data: data.map((row) => row.map((value, place) => writers[place]?.(value) ?? value)) };
}

/**
 * A table writes its figures as their author wants them, says where its reader may not see them, and tells apart what it
 * has of one column.
 */
function asTable(component: HtmlBiComponent, dataset: RuntimeDataset): RuntimeDataset {
  const { columns, data } = withWrittenDates(component, dataset);
  const { masked_columns: masked = {} } = dataset;
  const hidden = new Set(hiddenPlaces(component, dataset));
  const { dimensions, measures } = component.query;
  const fields = [
    ...dimensions.map((field) => normalizeField(field)),
    ...measures.map((field) => normalizeField(field, 'sum')),
  ];
  const isWhole = columns.length === fields.length;
  const isRepeated = isWhole && new Set(columns).size < columns.length;
  const names = isRepeated ? reNameAggColumns(fields as BoundField[]).map(({ newName }) => newName) : columns;
  const writers = fields.map(({ format }, place) =>
    isWhole && place >= dimensions.length ? createFormatter({ type: FieldType.number, format }) : undefined,
  );
  const write = (value: unknown, place: number) =>
    hidden.has(place) ? displayText('无权限') : (writers[place]?.(value) ?? value);
  return {
    columns: columns.map((column, place) => {
      if (place >= dimensions.length) return names[place]!;
      // One masked name may stand for several people, whose figures are taken together.
      const isShared = measures.length > 0 && ownValue(masked, column) !== undefined && !hidden.has(place);
      return isShared ? column + displayText('（同名合并）') : column;
    }),
    data: data.map((row) => row.map(write)),
  };
}

function tableView(id: string, component: HtmlBiComponent, place: HTMLElement, page: PageParts): ComponentView {
  let table: HTMLElement = asElement(place, 'table');
  return {
    show(dataset) {
      table = renderNativeTable(table, asTable(component, dataset));
    },
    setState: (state, text) => waits(table, state) || showState(table, id, page, state, text),
  };
}

const FAILED = 'state-failed';
const RETRY = 'state-retry';

function dropdownView(id: string, component: HtmlBiComponent, place: HTMLElement, page: PageParts): ComponentView {
  const select = asElement(place, 'select');
  return {
    show: (dataset) => renderNativeDropdown(select, component, dataset, (value) => page.picked(id, value)),
    setState(state, text) {
      if (waits(select, state)) return;
      setState(select, state);
      select.disabled = state === 'loading';
      if (state === 'loading') return;
      const optionOf = (value: string, label: string) => h('option').attr('value', value).innerText(label).el;
      for (const option of [...select.options]) if (option.value) option.remove();
      select.prepend(optionOf(FAILED, text), optionOf(RETRY, displayText('重试')));
      select.value = FAILED;
      select.onchange = () => page.retry(id);
    },
  };
}

/** A field for a parameter of the data. It takes a value when the reader has finished it. */
function inputView(id: string, component: HtmlBiComponent, place: HTMLElement, page: PageParts): ComponentView {
  const input = asElement(place, 'input');
  const { name = '' } = getRuntimeFilterBinding(component) ?? {};
  const { parameters = [] } = page.parameters[component.query.source] ?? {};
  const label = parameters.find((one) => one.name === name)?.label || name;
  input.placeholder ||= label;
  input.ariaLabel ??= label;
  input.onchange = () => page.picked(id, input.value.trim());
  return {
    show({ data }) {
      if (document.activeElement !== input) input.value = String(data[0]?.[0] ?? '');
      setState(input, 'ready');
    },
    setState: () => {},
  };
}

/** The element that a chart is drawn into, as large as its place. */
function mountIn(place: HTMLElement): HTMLElement {
  const mount = h('div', 'html-bi-runtime-mount').el;
  place.replaceChildren(mount);
  const isInline = getComputedStyle(place).display === 'inline';
  const isFigure = place.dataset.runtimeKind === 'value';
  if (isInline) h(place).css(isFigure ? FIGURE : { display: 'block' });
  if (place.clientHeight < LEAST_HEIGHT) place.style.height = isFigure ? FIGURE.height : `${CHART_HEIGHT}px`;
  return mount;
}

/** Full screen, pictures and table files: a page in its frame has none of them. */
const DEAD_BUTTONS: readonly unknown[] = [1, 2, 3];

function withoutDeadButtons(interactions: unknown): Json {
  const { toolbar, ...others } = recordOf(interactions);
  return { ...others, toolbar: recordsIn(toolbar).filter(({ type }) => !DEAD_BUTTONS.includes(type)) };
}

function widgetView(id: string, component: HtmlBiComponent, place: HTMLElement, page: PageParts): ComponentView {
  const { document, factory } = page;
  let widget: LMChart | null = null;
  let shown: RuntimeDataset | undefined;
  let fitted = '';
  let clicked: readonly SelectorValue[] = [];
  let chosen: readonly SelectorValue[] = [];
  const observer = new ResizeObserver(() => fit());
  const fit = () => {
    const { clientWidth: width, clientHeight: height } = place;
    const size = `${width} ${height}`;
    if (!width || !height || size === fitted) return; // each size costs a layout of the whole page
    fitted = size;
    widget?.setStyle({ width: `${width}px`, height: `${height}px` });
  };
  const create = (rows: RuntimeDataset) => {
    const own = withOwnColumns(component, rows);
    const record = compileHtmlBiComponent(id, own.component, document.page.visualTheme, own.dataset);
    const given = component.view.props?.interactions;
    const interactions = { ...withoutDeadButtons(given), ...compileComponentInteractions(document, id) };
    // The server has grouped the rows: a count of them is no count any more.
    const extensions = { ...(record.extensions as object), adHocRuntime: { grouped: true } };
    const made = factory.createChart(record.type, mountIn(place), { ...record, interactions, extensions });
    if (!made) return;
    widget = made;
    made.setMaskedColumns(own.dataset.masked_columns);
    fitted = '';
    fit();
    made.on('selectData', ({ indexs }: { indexs: (SelectorValue & Partial<DrillRequest>)[] }) => {
      const field = getComponentInteractions(document, id)[0]?.trigger.field;
      const own = indexs.find(({ name, realname }) => (realname ?? name) === field) ?? indexs.at(-1);
      clicked = own ? [own] : [];
      page.picked(id, own?.value);
    });
    // Where a click means one thing, nobody has to choose it from a menu.
    made.onPointClick = (point) => {
      chart_event.createBtn(made, point);
      const [only, ...others] = place.querySelectorAll<HTMLElement>(`.${CLICK_DIALOG} button`);
      if (others.length === 0) only?.click();
    };
    const { prepareFailed } = made;
    made.prepareFailed = (error) => {
      if (widget !== made) return;
      if (error instanceof LostFile) view.setState('error', displayText('网络连接失败，请检查网络'));
      else prepareFailed.call(made, error);
    };
    made.linkedValues = chosen;
    made.ensureRuntimeInit();
    observer.observe(place);
  };
  const view: ComponentView = {
    show(dataset) {
      if (!widget) create(dataset);
      // A choice asks for all that it may concern: bars that stay don't grow anew under the reader's pointer.
      else if (!isEqual(dataset, shown)) {
        const own = withOwnColumns(component, dataset).dataset;
        widget.setMaskedColumns(own.masked_columns);
        void widget.update(null, own);
      }
      shown = dataset;
      setState(place, dataset.data.length > 0 ? 'ready' : 'empty');
    },
    setState(state, text) {
      if (waits(place, state)) return;
      observer.disconnect();
      widget?.destroy();
      widget = null;
      showState(place, id, page, state, text);
    },
    markChosen(isChosen) {
      chosen = isChosen ? clicked : [];
      widget?.markChosen(chosen);
    },
  };
  return view;
}

function drawingView(id: string, component: HtmlBiComponent, place: HTMLElement, page: PageParts): ComponentView {
  let drawing: ReturnType<typeof createDrawing> | undefined;
  /** What is to be drawn. */
  let shown: RuntimeDataset | undefined;
  let drawn: RuntimeDataset | undefined;
  const hasExtraKinds = namesExtraKinds(JSON.stringify(component.view.option ?? {}));
  const observer = new ResizeObserver(() => drawing?.resize());
  const create = () => {
    drawing = createDrawing(mountIn(place), page.theme.toChartLibTheme(component.view.appearance));
    observer.observe(place);
    drawing.on('click', ({ data, name }) => {
      const field = getComponentInteractions(page.document, id)[0]?.trigger.field ?? '';
      const column = shown?.columns.indexOf(field) ?? -1;
      const isRow = Array.isArray(data) && column >= 0;
      // A date as it is written may lack its year: the row behind it has all of it.
      const row = drawn?.data.findIndex((one) => (isRow ? isEqual(one, data) : one[column] === name)) ?? -1;
      page.picked(id, shown?.data[row]?.[column] ?? (isRow ? data[column] : name));
    });
    return drawing;
  };
  const draw = () => {
    if (!shown) return;
    drawn = withWrittenDates(component, shown);
    drawOption(drawing ?? create(), compileChartLibOption(component, drawn));
    setState(place, shown.data.length > 0 ? 'ready' : 'empty');
  };
  return {
    show(dataset) {
      if (drawing && isEqual(dataset, shown)) {
        setState(place, dataset.data.length > 0 ? 'ready' : 'empty');
        return;
      }
      shown = dataset;
      const missing = hasExtraKinds ? missingExtraKinds() : undefined;
      if (missing)
        void missing.then(draw, () => showState(place, id, page, 'error', displayText('网络连接失败，请检查网络')));
      else draw();
    },
    setState(state, text) {
      if (waits(place, state)) return;
      observer.disconnect();
      drawing?.dispose();
      drawing = undefined;
      shown = undefined;
      showState(place, id, page, state, text);
    },
  };
}
