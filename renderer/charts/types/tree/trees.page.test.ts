/*
 * Builds four kinds of chart from the same rows and checks the text that the label formatter gives
 * for each node. A node has to sum the rows below it, also for a measure that is not the one
 * drawn.
 */
import { expect, test } from 'vitest';
import { listOf, recordOf } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import type { WidgetRecord } from '../../contracts';
import type { LibraryChart } from '../../core/LibraryChart';
import { widgetsOfSize } from '../testWidgets';

const make = widgetsOfSize(400, 300);

const own = ['x cost: 30', 'a cost: 10', 'b cost: 20', 'y cost: 120', 'a cost: 120'];

test.each([
  ['RectTree', own],
  ['Flora', own],
  ['Tree', ['root cost: 150', ...own]],
  ['Sankey', ['a cost: 130', 'x cost: 30', 'b cost: 20', 'y cost: 120']],
])('each node of a %s tells the sum of its own rows', async (type, expected) => {
  const cost = { fields: [{ field: 'cost', name: 'cost', data_type: 2, encodingRole: 'measure', aggregate: 'sum' }] };
  const record = {
    dimensions: ['region', 'kind'],
    measures: [{ field: 'sales', type: 2 }],
    extensions: { adHocRuntime: {} },
    visualEncodings: { version: 1, label: cost, tooltip: cost },
  };
  // The chart draws sales while its label tells cost, so the two can't be confused: x has 1 + 2 of
  // sales but 10 + 20 = 30 of cost. The last two rows share both members and add up to 120.
  const data = [
    ['x', 'a', 1, 10],
    ['x', 'b', 2, 20],
    ['y', 'a', 3, 40],
    ['y', 'a', 4, 80],
  ];
  const rows = { columns: ['region', 'kind', 'sales', 'cost'], data };
  const { chartOptions } = await make<LibraryChart>(type, record as unknown as WidgetRecord, rows);
  const [series] = listOf<SeriesOption>(chartOptions.series);
  const tell = series!.label!.formatter as (mark: object) => string;
  // Goes depth first, a parent before its children, which is the order of the expected lists.
  const told = (node: unknown): string[] => {
    const { name, children } = recordOf(node);
    return [`${name} ${tell({ name, data: node })}`, ...listOf(children).flatMap(told)];
  };
  expect(listOf(series!.data).flatMap(told)).toEqual(expected);
});
