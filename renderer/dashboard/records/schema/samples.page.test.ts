import { expect, test } from 'vitest';
import { dashboards } from '../../../../sample-server/data/reports';
import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import {
  defaultContainerConfig,
  defaultDynamicConfig,
  defaultEventConfig,
  defaultFilterEventConfig,
} from '../../../charts/core/definition/defaults';
import { ChartFactory } from '../../../charts/types/ChartFactory';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { widgetTypes } from '../../runtime/types';
import { newWidgetSettings } from '../newWidget';
import { readSetting } from '../read';
import { echoSettings, type PanelTab, storeSettings } from './store';

const factory = new ChartFactory(widgetTypes);

function schemasOf(type: string): [PanelTab, SchemaBlock[]][] {
  const widget = factory.createChart(type, document.createElement('div'))!;
  const events = widget.definitions.isFilterChart ? defaultFilterEventConfig : defaultEventConfig;
  const schemas: [PanelTab, SchemaBlock[]][] = [
    ['chart', widget.getJsonConfig()],
    ['container', widget.getJsonContainerConfig() ?? defaultContainerConfig()],
    ['dynamic', widget.getJsonDynamicConfig() ?? defaultDynamicConfig()],
    ['event', widget.getJsonEventConfig() ?? events()],
  ];
  widget.destroy();
  return schemas;
}

/** Opens each panel of a widget, and saves it as it is. */
const saveAll = (chart: ChartOptionV2): ChartOptionV2 =>
  schemasOf(chart.type).reduce(
    (record, [tab, schema]) => storeSettings(record, tab, echoSettings(schema, record, tab)),
    chart,
  );

const plain = (chart: ChartOptionV2) => JSON.parse(JSON.stringify(chart));

const samples = dashboards.flatMap(({ id, setting }) =>
  readSetting(structuredClone(setting)).charts.map((chart) => [`${id} ${chart.type} ${chart.id}`, chart] as const),
);

test.each(samples)('%s: what its record says is the same after all its panels were saved', (_, chart) => {
  const saved = plain(saveAll(chart));
  expect(saved).toMatchObject(plain(chart));
  expect(plain(saveAll(saved))).toEqual(saved);
});

test.each([...new Set(samples.map(([, { type }]) => type))])('a new %s has what its panels begin with', (type) => {
  const { chart } = newWidgetSettings(type, 'A');
  const widget = { ...chart, id: 'a' };
  const { chartConfig, extensions, interactions } = saveAll(widget);
  expect([chartConfig, extensions, interactions]).toMatchObject([
    chart.chartConfig,
    chart.extensions,
    chart.interactions,
  ]);
});
