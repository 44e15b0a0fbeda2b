/*
 * Times the filling and storing of settings for the widget type whose chart schema is the longest
 * as JSON. That type is found while the module loads, and its schema, record and open panel are
 * built once and shared, so the benches time just the calls in their `run`.
 */
import { bench } from '../../../../e2e/kit/bench';
import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import { ChartFactory } from '../../../charts/types/ChartFactory';
import { typeRecords } from '../../../charts/types/chartMap';
import { deepCopy } from '../../../kernel/records';
import { widgetTypes } from '../../runtime/types';
import { newWidgetSettings } from '../newWidget';
import { settingsIn } from './Edits';
import { openSettings } from './open';
import { echoSettings } from './store';

const factory = new ChartFactory(widgetTypes);
const types = [...typeRecords.flatMap(({ entries }) => entries), ...widgetTypes].map(({ type }) => type);

const schemaOf = (type: string): SchemaBlock[] => {
  const widget = factory.createChart(type, document.createElement('div'))!;
  const schema = widget.getJsonConfig();
  widget.destroy();
  return schema;
};

const sizes = types.map((type) => [type, JSON.stringify(schemaOf(type)).length] as const);
/**
 * With equal lengths the earlier type stays, as a later one has to be strictly longer.
 */
const [largest] = sizes.reduce((one, other) => (other[1] > one[1] ? other : one));
const schema = schemaOf(largest);
const chart = { ...newWidgetSettings(largest, 'A').chart, id: 'a' };
const widget = factory.createChart(largest, document.createElement('div'), chart)!;
const { items, store } = openSettings(schema, chart, 'chart', { widget });
// With nothing touched, `store` returns the record at once and its bench would time an empty call.
// The panel must have a switch, or loading fails here.
settingsIn(items).find((item) => item.widget === 'switch')!.isOwn = true;

bench(`the largest panel (${largest}) filled with the settings of a widget`, {
  // The copy belongs to the time measured: opening a panel makes one too, and filling writes into
  // the blocks.
  run: () => echoSettings(deepCopy(schema), chart, 'chart', { widget }),
  goal: 'at most 2 ms',
});
bench('one setting of it stored, as while a slider is dragged', { run: () => store(chart), goal: 'at most 4 ms' });
bench('the first settings of a new widget', { run: () => newWidgetSettings(largest, 'A'), goal: 'at most 10 ms' });
