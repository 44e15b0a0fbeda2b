/*
 * Builds a chart's configuration from table rows that begin with their keys, followed by one
 * figure for each measure. A pie shows the first figure only. Other kinds get a series for each
 * measure or, with two keys and one measure, a series for each value of the second key.
 */
import type { Json } from '../../../renderer/contracts/widget';
import type { Say } from '../stage';
import type { FigureQuestion } from './question';

export type TableCell = string | number | null;

const LARGE = 100_000;

/** A chart of an answer's table, configured as agents do it: formatters are functions in a text. */
export function chartOf(
  { dimensions, chart }: Pick<FigureQuestion, 'dimensions' | 'chart'>,
  rows: readonly TableCell[][],
  names: readonly string[],
  say: Say,
): Json {
  const width = dimensions.length;
  const hasTime = dimensions.some(({ unit }) => unit);
  // A kind that was asked for wins; otherwise times are drawn as a line and everything else as
  // bars.
  const kind = chart ?? (hasTime ? 'Line' : 'Bar');
  if (kind === 'Pie') {
    const data = rows.map((row) => ({ name: row.slice(0, width).join(' '), value: row[width] }));
    const series = [{ type: 'pie', radius: ['40%', '65%'], data }];
    return { tooltip: { trigger: 'item', formatter: '{b}<br/>{c} ({d}%)' }, legend: { bottom: 0 }, series };
  }
  // Of two columns the second one has the colours.
  const isSplit = width === 2 && names.length === 1;
  const labels = [...new Set(rows.map((row) => (isSplit ? row[0] : row.slice(0, width).join(' '))))];
  const parts = isSplit ? [...new Set(rows.map(([, part]) => part))] : [];
  const series = isSplit
    ? parts.map((part) => {
        // Null fills the places where a part has no row, which keeps each series in step with the
        // labels: with labels May and June, a part that has only June gives null, then its figure.
        const own = new Map(rows.filter((row) => row[1] === part).map((row) => [row[0], row[2]]));
        return { name: part, data: labels.map((label) => own.get(label ?? null) ?? null) };
      })
    : names.map((name, place) => ({ name, data: rows.map((row) => row[width + place]) }));
  const formatter = say(
    "function (value) { return value / 10000 + '万'; }",
    "function (value) { return value / 1000 + 'K'; }",
  );
  // The first measure alone decides. From 100,000 on, the axis is shortened: 250,000 reads 250K,
  // or 25万 in Chinese.
  const isLarge = rows.some((row) => Number(row[width]) >= LARGE);
  return {
    tooltip: { trigger: 'axis' },
    ...(series.length > 1 && { legend: { bottom: 0 } }),
    xAxis: { type: 'category', data: labels },
    yAxis: { type: 'value', ...(isLarge && { axisLabel: { formatter } }) },
    series: series.map((one) => ({ type: kind.toLowerCase(), ...one })),
  };
}
