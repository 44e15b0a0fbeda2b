/*
 * Times frame operations on one frame of a million rows that all benches share, built and grouped
 * once before they are declared.
 */
import { bench } from '../../../e2e/kit/bench';
import { DataFrame } from './DataFrame';

/**
 * 1200 and 7 have no common factor, so grouping by both columns yields 8,400 groups.
 */
const rows = Array.from({ length: 1_000_000 }, (_, row) => [`group ${row % 1200}`, row % 7, row / 3]);
const frame = new DataFrame(rows, { columns: ['group', 'day', 'value'] });
const more = new DataFrame([{ group: 'new', value: 1 }]);
// Whatever follows uses the columns again.
frame.groupby(['group', 'day']);

bench('rename, drop, add and append on 1,000,000 rows', {
  run: () =>
    frame
      .rename({ day: 'weekday' })
      .drop({ columns: ['weekday'] })
      .addColumn('unit', 'kg')
      .append(more).size,
  goal: 'at most 20 ms: what stays is shared',
});

bench('group 1,000,000 rows that were grouped before', {
  run: () => frame.groupby(['group', 'day']).rowGroups.count,
  goal: 'at most 50 ms',
});

bench('take every third of 1,000,000 rows', {
  // The last position is 333,332 * 3 = 999,996, still inside the frame.
  run: () => frame.iloc({ rows: Array.from({ length: 333_333 }, (_, row) => row * 3) }).column('value')?.size,
  goal: 'at most 50 ms',
});
