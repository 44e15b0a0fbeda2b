import { bench } from '../../../e2e/kit/bench';
import { Select } from '../dashboard-select/Select';
import { LmTreeSelect } from '../tree-select/LmTreeSelect';
import { LmSelect } from './LmSelect';

const options = Array.from({ length: 10_000 }, (_, value) => ({ value, label: `Customer ${value * 7919}` }));
const select = new LmSelect(document.body, { options, showSearch: true, value: 4999 });
const search = select.rootElement.querySelector('input')!;

const dashboardSelect = new Select(
  {},
  options.map(({ value, label }) => ({ value, name: label })),
);
document.body.append(dashboardSelect.el.el);

const treeData = Array.from({ length: 50 }, (_, group) => ({
  title: `Region ${group}`,
  key: group,
  children: Array.from({ length: 99 }, (_, shop) => ({ title: `Shop ${group}-${shop}`, key: `${group}-${shop}` })),
}));
const tree = new LmTreeSelect(document.body, { treeData, treeDefaultExpandAll: true, value: 7 });
const selector = tree.rootElement.querySelector<HTMLElement>('.lm-tree-select-selector')!;

/** All that has to happen before the next frame can be painted. */
const layOut = () => document.body.getBoundingClientRect();

bench('a select with 10,000 options opens', {
  run: () => {
    select.rootElement.click();
    layOut();
  },
  after: () => select.rootElement.click(),
  goal: 'at most 50 ms',
});

bench('a dashboard select with 10,000 items opens', {
  run: () => {
    dashboardSelect.showUl();
    layOut();
  },
  after: () => dashboardSelect.hide(),
  goal: 'at most 50 ms',
});

bench('a letter filters 10,000 options', {
  run: () => {
    search.value = search.value === '7' ? '3' : '7';
    search.dispatchEvent(new InputEvent('input'));
    layOut();
  },
  goal: 'at most 16 ms',
});

bench('a tree select with 5,000 nodes opens', {
  run: () => {
    selector.click();
    layOut();
  },
  after: () => selector.click(),
  goal: 'at most 100 ms',
});
