/*
 * Checks the records and sizes that new widgets begin with, across the types of the chart map and
 * the runtime. The tests build real widgets, so they need a document. Most look at the settings
 * alone; one goes on to draw a chart from them with rows, to compare a new widget with one that
 * has only the usual defaults.
 */
import { expect, test } from 'vitest';
import { ChartFactory } from '../../charts/types/ChartFactory';
import { typeRecords } from '../../charts/types/chartMap';
import { widgetTypes } from '../runtime/types';
import { newWidgetSettings, usualWidgetSettings } from './newWidget';

const types = [...typeRecords.flatMap(({ entries }) => entries), ...widgetTypes].map(({ type }) => type);

test('every type has a first record that holds nothing of a theme, and a size in which it can be used', () => {
  // Settings are read from a widget made for that purpose, which must leave no element behind in
  // the body.
  const before = document.body.childElementCount;
  for (const type of types) {
    const { chart, width, height } = newWidgetSettings(type, '<b>销售额</b>');
    const { chartConfig, container, appearance } = chart;
    expect([type, chart.type, appearance, container.title?.text]).toEqual([type, type, undefined, '<b>销售额</b>']);
    // Looking through the container as text finds these keys at any depth. A theme could not
    // decide them if the record held them already.
    expect(JSON.stringify(container)).not.toMatch(
      /textAlign|border(Width|Radius)|boxShadow|subStyle|"backgroundImage"/,
    );
    expect(chartConfig).not.toHaveProperty('filterStyle');
    expect(width, type).toBeGreaterThanOrEqual(70);
    expect(height, type).toBeGreaterThanOrEqual(56);
  }
  expect(document.body.childElementCount).toBe(before);
});

test.each([
  ['Bar', true, 960, 540],
  ['Clock', false, 200, 200],
  ['YearList', true, 200, 56],
  ['Navigation', false, 70, 70],
  ['PanelContainer', false, 640, 360],
])('a new %s', (type, hasTitle, width, height) => {
  // A filter widget that shows its title is at least 56 high, whatever its own definition says;
  // types without a title keep their defined height.
  const settings = newWidgetSettings(type, 'A');
  expect([settings.chart.container.title?.show, settings.width, settings.height]).toEqual([hasTitle, width, height]);
});

test('new tabs have a first one', () => {
  expect(newWidgetSettings('Tabs', 'A').chart.chartConfig).toMatchObject({ tabConfig: { content: [{ type: '1' }] } });
});

test('new bars and lines keep the line of their sample when they get rows, and saved ones stay bars', async () => {
  const rows = { columns: ['region', 'sales', 'cost', 'tax'], data: [['N', 3, 2, 1]] };
  const kindsOf = async (make: typeof newWidgetSettings) => {
    const fields = { dimensions: ['region'], measures: ['sales', 'cost', 'tax'] };
    const place = document.createElement('div');
    const widget = new ChartFactory().createChart('StackLineBar', place, {
      ...make('StackLineBar', 'A').chart,
      id: 'a',
    })!;
    await widget.update(fields as never, rows);
    const kinds = (widget.chartOptions.series as { type: string }[]).map(({ type }) => type);
    widget.destroy();
    return kinds;
  };
  // A new widget names a bar and a line for its first two series. The third measure has no such
  // entry and is drawn as a bar.
  expect(await kindsOf(newWidgetSettings)).toEqual(['bar', 'line', 'bar']);
  expect(await kindsOf(usualWidgetSettings)).toEqual(['bar', 'bar', 'bar']);
});

test('a type that does not exist is refused', () => {
  // The message has to name the type that was asked for.
  expect(() => newWidgetSettings('Nothing', 'A')).toThrow('Nothing');
});
