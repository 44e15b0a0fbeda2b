/*
 * Draws widgets in a page and checks that storing what their panels show changes neither the
 * picture nor the panels. The first test draws each type from a sparse record and again with its
 * switches on, and compares what is visible before and after all shown values were stored. The
 * second takes the charts of the sample dashboards and newly made widgets through the same
 * storing, and compares the filled schemas instead. Both store through `edit`, which hands the
 * record from tab to tab, so that each panel opens on what the one before it stored.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { staticPath } from '../../../../e2e/kit/staticFiles';
import { dashboards } from '../../../../sample-server/data/reports';
import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import {
  defaultContainerConfig,
  defaultDynamicConfig,
  defaultEventConfig,
  defaultFilterEventConfig,
} from '../../../charts/core/definition/defaults';
import type { LMChart } from '../../../charts/core/LMChart';
import { ChartFactory } from '../../../charts/types/ChartFactory';
import { typeRecords } from '../../../charts/types/chartMap';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { widgetTypes } from '../../runtime/types';
import { newWidgetSettings } from '../newWidget';
import { readSetting } from '../read';
import { settingsIn } from './Edits';
import { openSettings } from './open';
import { echoSettings, type PanelTab } from './store';
import { endMovement, finishDrawing, loadDrawing } from './testPicture';
import { _stripUnit } from './values';

const factory = new ChartFactory(widgetTypes);

/** All that its panels offer for a widget. */
function schemasOf(widget: LMChart): [PanelTab, SchemaBlock[]][] {
  const events = widget.definitions.isFilterChart ? defaultFilterEventConfig : defaultEventConfig;
  return [
    ['chart', widget.getJsonConfig()],
    ['container', widget.getJsonContainerConfig() ?? defaultContainerConfig()],
    ['dynamic', widget.getJsonDynamicConfig() ?? defaultDynamicConfig()],
    ['event', widget.getJsonEventConfig() ?? events()],
  ];
}

/** Changes settings in each panel of a widget, and saves them. */
const edit = (
  chart: ChartOptionV2,
  widget: LMChart,
  change: (item: SchemaBlock, tab: PanelTab) => void,
): ChartOptionV2 =>
  schemasOf(widget).reduce((record, [tab, schema]) => {
    const { items, store } = openSettings(schema, record, tab, { widget });
    // Groups have no control and are passed over. The changes have to come before `store`, which
    // hands back the record as it is when nothing was touched.
    for (const item of settingsIn(items)) if (item.widget) change(item, tab);
    return store(record);
  }, chart);

/** The very values that the panels show. */
const chooseAll = (chart: ChartOptionV2, widget: LMChart) =>
  edit(chart, widget, (item) => {
    // `default` stays as it was filled, so the value to be stored is the one on show.
    item.isOwn = true;
  });

/** Much can only be seen when something else is there. What moves by itself has no one picture. */
const switchAllOn = (chart: ChartOptionV2, widget: LMChart) =>
  edit(chart, widget, (item, tab) => {
    if (item.widget === 'switch' && tab !== 'dynamic') item.default = true;
    if (/picture/i.test(String(item.widget)))
      item.default = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>';
  });

/**
 * The record as JSON would keep it: keys that are undefined are gone, and no object is shared with
 * the original.
 */
const plain = (chart: ChartOptionV2) => JSON.parse(JSON.stringify(chart));

const drawn: LMChart[] = [];
afterEach(() => {
  // `splice(0)` empties the list as it hands out the widgets, so a later test doesn't destroy them
  // a second time.
  for (const widget of drawn.splice(0)) widget.destroy();
  document.body.replaceChildren();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Takes the holder of the previous widget out of the page, but leaves that widget alive until the
 * test ends. Its schemas can still be asked for then, while its picture must be taken before the
 * next call: elements outside the page don't count as visible.
 */
async function draw(record: ChartOptionV2, data: unknown): Promise<LMChart> {
  const holder = document.createElement('div');
  document.body.replaceChildren(holder);
  const widget = factory.createChart(record.type, holder, { staticPath, ...record })!;
  drawn.push(widget);
  widget.setStyle({ width: '400px', height: '300px' });
  widget.ensureRuntimeInit();
  await widget.update(null, data);
  await finishDrawing(widget);
  endMovement(widget);
  return widget;
}

/** What can be seen of a widget, however its styles came about. */
const pictureOf = ({ rootEl }: LMChart) =>
  [rootEl.el, ...rootEl.el.querySelectorAll<HTMLElement>('*')]
    .filter((element) => element.checkVisibility())
    .map((element) => {
      // The look of a canvas is in its pixels, which no computed style tells.
      if (element instanceof HTMLCanvasElement) return element.toDataURL();
      const { x, y, width, height } = element.getBoundingClientRect();
      const { color, background, font, borderWidth, borderRadius, boxShadow } = getComputedStyle(element);
      // The text of a parent contains that of everything below it, so just the innermost elements
      // add theirs.
      const text = element.childElementCount === 0 ? element.textContent : '';
      return [x, y, width, height, color, background, font, borderWidth, borderRadius, boxShadow, text].join();
    });

const types = [...typeRecords, { entries: widgetTypes }].flatMap(({ entries }) => entries.map(({ type }) => type));
await loadDrawing();

test.each(types)('what the panels of a %s show is what is drawn, also where its record says nothing', async (type) => {
  // Timers stay real, since drawing waits for them; the date alone stands still. Months count from
  // 0, so this is 15 June 2026.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 5, 15) });
  vi.spyOn(Math, 'random').mockReturnValue(0.3); // clouds turn their words by chance
  // Made to read the sample data of the type, and destroyed here because it is not in `drawn`.
  const sample = factory.createChart(type, document.createElement('div'))!;
  const { indexs = [], columns = [], data } = sample.definitions.jsonConfig.dataConfig ?? {};
  sample.destroy();
  const chart = {
    ...{ version: 2, id: 'a', type, dimensions: indexs, measures: columns, extensions: {}, interactions: {} },
    // Buttons are there as soon as they have settings.
    chartConfig: { animation: false, fliterStyle: {}, imageStyle: {} },
    container: { title: { show: true, text: 'A' } },
  } as unknown as ChartOptionV2;
  // Serves as the source of the schemas in which `switchAllOn` finds the switches.
  const plainOne = await draw(chart, data);
  for (const record of [chart, switchAllOn(chart, plainOne)]) {
    const before = await draw(record, data);
    // Has to be taken before the next `draw`, which empties the page.
    const picture = pictureOf(before);
    expect(pictureOf(await draw(chooseAll(record, before), data))).toEqual(picture);
  }
});

/**
 * Reading works on a clone, so the sample data that other code imports stays as it is.
 */
const samples = dashboards.flatMap(({ id, setting }) =>
  readSetting(structuredClone(setting)).charts.map((chart) => [`${id} ${chart.type} ${chart.id}`, chart] as const),
);
const fresh = types.map((type) => [`new ${type}`, { ...newWidgetSettings(type, 'A').chart, id: 'a' }] as const);

test.each([...samples, ...fresh])('%s: its panels show the same after all that they show was saved', (_, chart) => {
  // The widget gets a copy, so whatever it does to its record can't reach `chart`, which is
  // compared below.
  const widget = factory.createChart(chart.type, document.createElement('div'), plain(chart))!;
  drawn.push(widget);
  const saved = plain(chooseAll(chart, widget));
  const shown = (record: ChartOptionV2) =>
    schemasOf(widget).map(([tab, schema]) => {
      // Values from a record pass through `_stripUnit` as they are filled in, defaults of the
      // schema don't. Applying it to both below keeps a unit from counting as a difference.
      const filled = echoSettings(structuredClone(schema), record, tab, { widget });
      return settingsIn(filled).map((item) => [item.key, _stripUnit(item, item.default)]);
    });
  expect(shown(saved)).toEqual(shown(chart));
  // Storing once more must add nothing: the first time has already written all that is shown.
  expect(plain(chooseAll(saved, widget))).toEqual(saved);
});
