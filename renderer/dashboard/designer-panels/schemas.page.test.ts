/*
 * Runs the settings forms of the known widget types in a real page. Each schema of a widget is
 * filled by echoSettings, laid out as a form and read back by storeSettings, and the stored result
 * must settle and announce no change. Further tests do the same display check for the page and
 * toolbar settings, and look for leaks after many widgets. The widget at hand lives in one shared
 * variable that context() reads late, so a test assigns it before it lays out a form.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { chartshow } from '../../charts/core/base/chartshow';
import type { SchemaBlock } from '../../charts/core/definition/ChartDefinition';
import {
  defaultContainerConfig,
  defaultDynamicConfig,
  defaultEventConfig,
  defaultFilterEventConfig,
} from '../../charts/core/definition/defaults';
import type { LMChart } from '../../charts/core/LMChart';
import { ChartFactory } from '../../charts/types/ChartFactory';
import { typeRecords } from '../../charts/types/chartMap';
import type { DashboardConfig } from '../../contracts/dashboard';
import type { ChartOptionV2 } from '../../contracts/widget';
import { deepCopy } from '../../kernel/records';
import { expectNoLeaks } from '../../widgets/base/leakCheck';
import { pageSettings, toolbarSettings } from '../records/schema/dashboard';
import { formOf, kindOf } from '../records/schema/kinds';
import { echoSettings, type PanelTab, storeSettings } from '../records/schema/store';
import { widgetTypes } from '../runtime/types';
import type { PanelContext, SchemaItem } from './contracts';
import { layOut } from './index';
import { factoryOf } from './registry';

chartshow.setLang('zh');

const factory = new ChartFactory(widgetTypes);
/**
 * The set leaves one test for a type that occurs in several groups or also among widgetTypes.
 */
const types = [...new Set([...typeRecords.flatMap(({ entries }) => entries), ...widgetTypes].map(({ type }) => type))];

let widget: LMChart | undefined;
// The variable is not cleared, so a widget may be destroyed a second time here, as after the leak
// test, which destroys its own.
afterEach(() => widget?.destroy());

const context = (): PanelContext => ({
  options: { type: 1, uploadImage: () => Promise.resolve('') } as unknown as PanelContext['options'],
  sources: [],
  // The empty lists come first and are overridden by those of the widget, so lists that its
  // dataConfig lacks are still there.
  fields: () => ({ indexs: [], columns: [], selectors: [], filters: [], tooltips: [], ...widget?.dataConfig }),
  preview: () => widget,
});

/**
 * Where a widget has no schema for a tab, the default one stands in. A filter chart gets the
 * filter events without being asked for its own.
 */
function schemasOf(made: LMChart): Record<PanelTab, SchemaBlock[]> {
  const { isFilterChart } = made.definitions;
  return {
    chart: made.getJsonConfig(),
    container: made.getJsonContainerConfig() ?? defaultContainerConfig(),
    dynamic: made.getJsonDynamicConfig() ?? defaultDynamicConfig(),
    event: isFilterChart ? defaultFilterEventConfig() : (made.getJsonEventConfig() ?? defaultEventConfig()),
  };
}

/**
 * Collects the kinds that no factory is registered for, also in children and nested forms. Items
 * without a widget are not reported themselves, but what lies in them is still searched.
 */
const kindsIn = (items: readonly SchemaItem[]): string[] =>
  items.flatMap((item) => [
    ...(item.widget !== undefined && !factoryOf(item) ? [kindOf(item)!] : []),
    ...kindsIn((item.children ?? []) as SchemaItem[]),
    ...kindsIn(formOf(item) as SchemaItem[]),
  ]);

/**
 * The list is a static one, so titles that change their state on a click don't disturb the loop.
 */
function openAll(el: HTMLElement): void {
  for (const title of el.querySelectorAll<HTMLElement>('.lmchart-section_title[aria-expanded="false"]')) title.click();
}

test.each(types)('%s: all settings are shown, and nobody changes one by looking', async (type) => {
  widget = factory.createChart(type, document.createElement('div'), { id: 'a' })!;
  const changed = vi.fn();
  let chart = JSON.parse(JSON.stringify(widget.getOption())) as ChartOptionV2;
  const save = () => {
    for (const [tab, schema] of Object.entries(schemasOf(widget!)) as [PanelTab, SchemaItem[]][]) {
      const filled = echoSettings(deepCopy(schema), chart, tab) as SchemaItem[];
      expect(kindsIn(filled)).toEqual([]);
      const form = layOut(filled, context(), changed);
      document.body.append(form.el);
      openAll(form.el);
      // Reads the same items that the form was laid out with, so whatever showing them has altered
      // gets into the chart. Each tab builds on the chart that the tab before has left.
      chart = JSON.parse(JSON.stringify(storeSettings(chart, tab, filled)));
      form.destroy();
    }
    return chart;
  };
  // What a widget was made without gets its first value, and older forms that of today.
  save();
  // The second round is the reference: the first may still fill in values, while the third must
  // add nothing.
  const saved = save();
  expect(save()).toEqual(saved);
  expect(changed).not.toHaveBeenCalled();
});

test('settings of a page are shown, too', () => {
  const config = { canvas: {}, charts: [], toolbar: {}, watermark: { open: true } } as unknown as DashboardConfig;
  for (const schema of [pageSettings(config, 3), toolbarSettings(config)] as SchemaItem[][]) {
    expect(kindsIn(schema)).toEqual([]);
    const form = layOut(schema, context(), () => {});
    openAll(form.el);
    // An empty schema has no unregistered kinds either and would pass the check above.
    expect(form.isEmpty).toBe(false);
    form.destroy();
  }
});

test('fifty widgets that are opened and closed leave nothing behind', async () => {
  await expectNoLeaks(() => {
    for (const type of types.slice(0, 50)) {
      widget = factory.createChart(type, document.createElement('div'), { id: 'a' })!;
      const schemas = Object.values(schemasOf(widget)) as SchemaItem[][];
      // All forms of a widget are laid out before the first one is destroyed, so they exist side
      // by side.
      const forms = schemas.map((schema) => layOut(schema, context(), () => {}));
      for (const form of forms) {
        document.body.append(form.el);
        openAll(form.el);
        form.destroy();
      }
      widget.destroy();
    }
  });
});
