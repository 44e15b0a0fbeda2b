/*
 * Draws each chart type with random data and checks the values in its chart options against a
 * plain calculation over the same rows. A point is traced back to its group by its category or
 * name and, with two dimensions, by the name of its series. The check goes both ways: what is
 * drawn must have the right figure, and groups with a positive figure must be drawn unless a data
 * limit is on.
 */
import { expect, test } from 'vitest';
import type { LibraryChart } from '../renderer/charts/core/LibraryChart';
import { widgetsOfSize } from '../renderer/charts/types/testWidgets';
import type { WidgetRecord } from '../renderer/contracts/widget';
import { isRecord, listOf } from '../renderer/kernel/records';
import type { AxisOption, SeriesOption } from '../renderer/platform/drawing';
import {
  begin,
  chance,
  controlsOf,
  dice,
  FORMULA,
  figureOf,
  groupRows,
  isNear,
  keptRows,
  type Row,
  randomQuestion,
} from './kit/plainFigures';

const make = widgetsOfSize(500, 320);

/** With so many dimensions and measures. */
const TYPES: [type: string, dimensions: number, measures: number][] = [
  ...['Bar', 'Line', 'StackArea', 'StackLineBar', 'PolarBar'].map((type) => [type, 1, 2] as [string, 1, 2]),
  ...['YBar', 'Pie', 'Funnel'].map((type) => [type, 1, 1] as [string, 1, 1]),
  ...['GroupBar', 'GroupStackBar', 'GroupLine', 'GroupArea'].map((type) => [type, 2, 1] as [string, 2, 1]),
];

test.each(TYPES)(
  '%s draws what a plain calculation gives, also the first few alone',
  async (type, count, measureCount) => {
    // One widget goes through all 25 runs of its type, so anything an update leaves behind from
    // the run before shows up as a wrong figure.
    let widget: LibraryChart | undefined;
    for (let run = 1; run <= 25; run++) {
      begin(run);
      const question = randomQuestion({ dimensions: count, measures: measureCount });
      const { data, dimensions, measures, nameIn } = question;
      const dataLimit = { show: chance(3), dataTruncationLength: 1 + dice(5) };
      const record: WidgetRecord = {
        dimensions,
        measures,
        chartConfig: { animation: false },
        extensions: { dataLimit },
      };
      widget ??= await make<LibraryChart>(type, record, data);
      widget.$formulaColumns = { 单价: FORMULA };
      widget.dataHandler.setFilterParams(controlsOf(question));
      await widget.update(record, data);

      const { xAxis, yAxis, angleAxis, radiusAxis, series } = widget.chartOptions;
      // An axis option may be one object or a list, and a type may lack some of them. The first
      // axis with data holds the categories; where there is none, as in a pie, the point's own
      // name is used.
      const axes = [xAxis, yAxis, angleAxis, radiusAxis].flatMap((axis) => listOf<AxisOption>(axis as AxisOption));
      const categories = axes.find(({ data: names }) => names)?.data;
      // The record carries no filter on the rows, so the plain calculation has to drop its lower
      // bound as well.
      const kept = keptRows({ ...question, least: undefined });
      const drawn = new Set<string>();
      for (const { name: seriesName, data: points = [] } of listOf<SeriesOption>(series)) {
        for (const [place, point] of points.entries()) {
          const { name, value } = isRecord(point) ? point : { name: undefined, value: point };
          const names = [categories?.[place] ?? name, ...(count > 1 ? [seriesName] : [])].map((one) =>
            String(one ?? ''),
          );
          const own = kept.filter((row) => names.every((one, level) => nameIn(row, dimensions[level]!.name) === one));
          // With one dimension a series is named after its measure. With two it bears a value of
          // the second dimension, no measure matches, and the single measure is taken.
          const measure = measures.find((one) => one.name === seriesName) ?? measures[0]!;
          // Groups of each size have series of their own, which lack the others.
          if (value === null && count > 1) continue;
          drawn.add([...names, measure.name].join());
          const expected = figureOf(own, measure);
          const settings = JSON.stringify({ run, dimensions, measures });
          expect(isNear(value, expected), `${names} ${measure.name}: ${value} for ${expected} ${settings}`).toBe(true);
        }
      }
      // What is below zero has no place in a pie.
      const namesOf = (row: Row) => dimensions.map(({ name }) => nameIn(row, name));
      // Groups whose figure is zero, negative or null aren't demanded here, for any type; if they
      // are drawn, the loop above has checked them.
      const wanted = groupRows(kept, namesOf).flatMap((own) =>
        measures.flatMap((measure) => (figureOf(own, measure)! > 0 ? [...namesOf(own[0]!), measure.name].join() : [])),
      );
      // With a limit on, groups may rightly be absent, so just the drawn ones are judged.
      const lost = dataLimit.show ? [] : wanted.filter((one) => !drawn.has(one));
      expect(lost, JSON.stringify({ run, dimensions, measures })).toEqual([]);
    }
  },
);
