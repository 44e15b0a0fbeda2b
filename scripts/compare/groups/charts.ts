/** What charts, tables and filters of dashboards show, each type with random fields and some of its own settings changed. */
import { COLUMNS, chance, dice, FORMULA, pick, randomQuestion } from '../../../e2e/kit/plainFigures';
import { chartshow } from '../../../renderer/charts/core/base/chartshow';
import type { SchemaBlock } from '../../../renderer/charts/core/definition/ChartDefinition';
import type { LibraryChart } from '../../../renderer/charts/core/LibraryChart';
import { ChartFactory } from '../../../renderer/charts/types/ChartFactory';
import { typeRecords } from '../../../renderer/charts/types/chartMap';
import type { BoundField, ChartOptionV2, WidgetRecord } from '../../../renderer/contracts/widget';
import { storeSettings } from '../../../renderer/dashboard/records/schema/store';
import { widgetTypes } from '../../../renderer/dashboard/runtime/types';
import { cellAggType } from '../../../renderer/kernel/aggregation';
import { isRecord, listOf } from '../../../renderer/kernel/records';
import { loadExtraKinds, type SeriesOption } from '../../../renderer/platform/drawing';
import { displayLanguage } from '../../../renderer/widgets/base/texts';
import { comparison } from '../Comparison';

const factory = new ChartFactory(widgetTypes);
const entries = typeRecords.flatMap((record) => record.entries);
/**
 * A range gives its lower end, at least 1, and at times one more: [0, 2] gives 1 or 2, [1, 1] just
 * 1.
 */
const countOf = (count: number | readonly number[] = 1) =>
  typeof count === 'number' ? count : Math.max(count[0]!, 1) + (count[1] !== count[0] && chance(2) ? 1 : 0);

const FORMATS = [{ scale: 2, decimal: 1 }, { percentage: true }, { quantile: 1 }];
/**
 * Puts back the `field` and `uuid` that the inputs leave out; both are the name.
 */
const fieldOf = (own: Partial<BoundField>) => ({ ...own, field: own.name, uuid: own.name }) as BoundField;

/**
 * Flattens the tree of settings, each block ahead of its children.
 */
const blocksIn = (blocks: readonly SchemaBlock[] = []): SchemaBlock[] =>
  blocks.flatMap((block) => [block, ...blocksIn(block.children as SchemaBlock[])]);

/** What its record says after an author has changed some settings. */
function settingsOf(type: string) {
  // The widget is made only for its schema and destroyed at once.
  const widget = factory.createChart(type, document.createElement('div'))!;
  const schema = widget.getJsonConfig();
  widget.destroy();
  // Only settings with a known set of values can be changed at random: switches and lists with
  // options.
  const offered = blocksIn(schema).filter((block) => block.widget === 'switch' || block.option?.length);
  for (let left = dice(4); left > 0 && offered.length > 0; left--) {
    // Blocks stay in the list, so one may be picked twice and a switch may flip back.
    const block = pick(offered);
    // The new value goes into the schema as its default, from where `storeSettings` takes it over.
    block.default = block.widget === 'switch' ? !block.default : pick(block.option as { value: unknown }[]).value;
  }
  const empty = { version: 2, id: 'a', type, dimensions: [], measures: [], chartConfig: {}, container: {} };
  const { chartConfig, extensions } = storeSettings(
    { ...empty, interactions: {}, extensions: {} } as ChartOptionV2,
    'chart',
    schema,
  );
  return { chartConfig, extensions };
}

export default {
  'charts and tables': comparison({
    names: () => [...entries, ...widgetTypes].map(({ type }) => type),
    times: 25,
    // Returns plain data without widgets or elements, as both states get the same record.
    input: (type) => {
      const entry = entries.find((one) => one.type === type);
      // Widget types without an entry among the charts get one or two of each.
      const [dimensions, measures] = [countOf(entry?.dimensions ?? [1, 2]), countOf(entry?.measures ?? [1, 2])];
      // A type that asks for five dimensions still gets three; measures have no such limit.
      const question = randomQuestion({ dimensions: Math.min(dimensions, 3), measures });
      const short = ({ field, uuid, ...own }: BoundField): Partial<BoundField> => own;
      return {
        ...(chance(2) && settingsOf(type)),
        dimensions: question.dimensions.map(short),
        measures: question.measures.map((own) => ({
          ...short(own),
          ...(chance(3) && { aggregate: pick(Object.keys(cellAggType.NameToNum)) }),
          ...(chance(3) && { format: pick(FORMATS) }),
        })),
        rows: question.data.data,
      };
    },
    // Draws the input in a real page and keeps what a reader could notice: the values of the
    // series, the labels on the canvas and the text in the elements. Language and extra kinds come
    // before the widget, which may need them when it is created.
    output: async ({ rows, dimensions = [], measures = [], chartConfig, extensions }, type) => {
      chartshow.setLang(displayLanguage());
      await loadExtraKinds();
      const holder = document.createElement('div');
      // The holder has to be in the page, since `innerText` depends on layout; replacing the
      // children also removes what the last output left.
      document.body.replaceChildren(holder);
      const fields = { dimensions: dimensions.map(fieldOf), measures: measures.map(fieldOf) };
      // Without animation the labels are read in their final state, not halfway.
      const own = { ...fields, extensions, staticPath: '/static', chartConfig: { ...chartConfig, animation: false } };
      const widget = factory.createChart(type, holder, own as WidgetRecord) as LibraryChart;
      try {
        widget.$formulaColumns = { 单价: FORMULA };
        widget.setStyle({ width: '600px', height: '400px' });
        widget.ensureRuntimeInit();
        await widget.update(null, { columns: COLUMNS, data: rows });
        // Points written as records shrink to name and value, so a changed style alone is no
        // difference.
        const pointOf = (point: unknown) => (isRecord(point) ? [point.name, point.value] : point);
        const series = listOf<SeriesOption>(widget.chartOptions?.series).map(({ name, data }) => ({
          name,
          values: Array.isArray(data) ? data.map(pointOf) : data,
        }));
        // `true` brings zrender's list up to date before it is read. Widgets without a drawing
        // give no labels and are compared by their text.
        const drawn = widget.drawing?.getZr().storage.getDisplayList(true) ?? [];
        // Shapes without a text drop out, as an empty list adds nothing in `flatMap`.
        const labels = drawn.flatMap(({ style }) => (style as { text?: string }).text ?? []);
        // biome-ignore lint/performance/useDomNodeTextContent: what a reader sees
        return { series, labels, text: holder.innerText.split('\n') };
      } finally {
        // Also runs when `update` throws, so a failed chart doesn't live on beside the next one.
        widget.destroy();
      }
    },
  }),
};
