/*
 * Measures two heavy cases in a real page: building a panel of 30 parameters over 10,000 rows, and
 * choosing all of 10,000 options in one list.
 */
import { bench } from '../../../e2e/kit/bench';
import type { QueryParam } from '../../contracts/query';
import { LMSelect } from '../controls/multiSelect';
import { panelParams } from './inlinePanel';

const rows = Array.from({ length: 10_000 }, (_, place) => ({ 客户: `客户${place}`, 编号: place }));
/**
 * Repeated through the remainder: parameter 7 gets kinds[7 % 5], which is 2. The 30 parameters
 * make six rounds, so style 2 occurs twelve times and the others six times each.
 */
const kinds = [1, 2, 2, 9, 10];
const params = Array.from(
  { length: 30 },
  (_, id): QueryParam => ({
    id,
    name: `参数${id}`,
    type: 1,
    linkColumn: '客户',
    styleType: kinds[id % kinds.length],
    optionsType: 2,
    linkSheet: '客户',
    sheetOptions: { actual: '编号', show: '客户' },
    defaultValue: 2,
  }),
);
const place = document.createElement('div');
document.body.append(place);

bench('30 parameters with lists of 10,000 options on the page, painted', {
  run() {
    const panel = new panelParams(place, params);
    panel.setSheetData([{ name: '客户', response_data: rows }]);
    // Reading a size makes the browser finish styles and layout at once, so that this work falls
    // within the measured run.
    place.getBoundingClientRect();
    return panel;
  },
  after: (panel) => panel.destroy(),
  goal: 'at most 100 ms',
});

const list = document.createElement('div');
document.body.append(list);
const select = new LMSelect(list, { options: rows.map(({ 客户: name, 编号: value }) => ({ name, value })) });
const field = list.querySelector<HTMLElement>('[role=combobox]')!;
// The list is opened once outside the measurement, so that its two action buttons are in the
// document for the query below.
field.click();
const [all, none] = [...document.querySelectorAll<HTMLElement>('.lmparams-select_action')];

bench('all of 10,000 options chosen, to the tags', {
  run() {
    all!.click();
    field.getBoundingClientRect();
    return select;
  },
  // Clears the choice, so that the next run again starts with nothing chosen.
  after: () => none!.click(),
  goal: 'at most 16 ms',
});
