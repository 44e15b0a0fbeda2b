/*
 * Times QueryForm at three jobs: narrowing cascaded options after a choice, filling thirty option
 * lists, and showing a saved plan. The first and last reuse a form filled at load, so filling
 * isn't timed; the second builds its form in the run.
 */
import { bench } from '../../../e2e/kit/bench';
import type { QueryParam } from '../../contracts/query';
import { QueryForm } from './QueryForm';

const cities = Array.from({ length: 10_000 }, (_, place) => `城市${place}`);
/**
 * As 8 divides 10,000, a city stays in one region, which gives each region 12,500 rows and 1,250
 * cities.
 */
const rows = Array.from({ length: 100_000 }, (_, place) => ({
  大区: `大区${place % 8}`,
  城市: cities[place % 10_000]!,
  客户: `客户${place}`,
}));

const layered = ['大区', '城市', '客户'].map(
  (name, place): QueryParam => ({
    id: place,
    name,
    type: 1,
    linkColumn: name,
    styleType: 2,
    optionsType: 2,
    linkSheet: '订单',
    sheetOptions: { actual: name, show: name },
    cascadeOption: { open: true, NumberLayers: place + 1 },
  }),
);
const cascade = new QueryForm(layered);
cascade.setSheetData([{ name: '订单', response_data: rows }]);
let region = 0;

bench('new options after a choice, from 100,000 rows', {
  // Going from 1 to 7 and then 0, a run never repeats the choice before it.
  run: () => cascade.setValue(0, [`大区${++region % 8}`], 'reader'),
  goal: 'at most 30 ms',
});

const lists = Array.from({ length: 30 }, (_, place) => ({ ...layered[1]!, id: place, cascadeOption: undefined }));
const tenThousand = cities.map((城市) => ({ 城市 }));

bench('30 lists of 10,000 options', {
  run() {
    const form = new QueryForm(lists);
    form.setSheetData([{ name: '订单', response_data: tenThousand }]);
  },
  goal: 'at most 5 ms for each',
});

const [list] = lists;
const form = new QueryForm([list!]);
form.setSheetData([{ name: '订单', response_data: tenThousand }]);

bench('10,000 choices of a saved query', {
  run: () => form.showPlan([{ name: '城市', value: cities }]),
  goal: 'at most 10 ms',
});
