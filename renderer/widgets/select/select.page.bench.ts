/*
 * Measures how long large selects, trees and check box groups take to react. Most widgets are
 * built once on the page and shared by the runs; each run acts on one and then forces a layout, so
 * that the browser's work is counted as well. Where a run leaves something open or filled, after
 * puts it back for the next one.
 */
import { bench } from '../../../e2e/kit/bench';
import { LmCascader } from '../cascader/LmCascader';
import { LmCheckboxGroup } from '../choice/LmCheckboxGroup';
import { Select } from '../dashboard-select/Select';
import { LmTree } from '../tree/LmTree';
import { LmTreeSelect } from '../tree-select/LmTreeSelect';
import { LmSelect } from './LmSelect';

/**
 * The factor spreads the digits, as in "Customer 23757" for 3, so a typed digit matches some
 * labels and not others.
 */
const options = Array.from({ length: 10_000 }, (_, value) => ({ value, label: `Customer ${value * 7919}` }));
/**
 * The chosen value lies in the middle, so opening also has to scroll to a distant row.
 */
const select = new LmSelect(document.body, { options, showSearch: true, value: 4999 });
const search = select.rootElement.querySelector('input')!;

const dashboardSelect = new Select(
  {},
  options.map(({ value, label }) => ({ value, name: label })),
);
document.body.append(dashboardSelect.el.el);

/**
 * 50 regions with 99 shops each make 50 + 4950 = 5000 nodes. Regions have numbers as keys and
 * shops have texts, so no two keys are the same.
 */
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
    // A click toggles the list, so each one needs its counterpart in after.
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
    // The digit alternates, so that each run searches for a new text. Setting it fires no event,
    // hence the one sent by hand.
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

/** Widgets that a measurement builds, until they are cleared up. */
const built: { destroy(): void }[] = [];
const clear = () => {
  // Emptying the array here keeps a widget from being destroyed twice.
  for (const widget of built.splice(0)) widget.destroy();
};

bench('a group of 10,000 check boxes', {
  run: () => {
    built.push(new LmCheckboxGroup(document.body, { options, value: [1, 2] }));
    layOut();
  },
  after: clear,
  goal: 'at most 50 ms',
});

const values = options.map(({ value }) => value);
const several = new LmSelect<number, 'multiple'>(document.body, { options, mode: 'multiple' });

bench('a select shows 10,000 chosen values', {
  run: () => {
    several.setValue(values);
    layOut();
  },
  after: () => several.setValue([]),
  goal: 'at most 50 ms',
});

const cascader = new LmCascader(document.body, {
  options: [{ value: 'all', label: 'All', children: options.slice(0, 5000) }],
});
const cascaderBox = cascader.rootElement.querySelector<HTMLElement>('.lm-cascader-selector')!;

bench('a cascader opens a level of 5,000 entries', {
  run: () => {
    cascaderBox.click();
    // The first entry is "All", whose click brings up the long level.
    document.querySelector<HTMLElement>('.lm-cascader-menu-item')!.click();
    layOut();
  },
  after: () => cascaderBox.click(),
  goal: 'at most 50 ms',
});

const checkTree = new LmTree(document.body, { treeData, defaultExpandAll: true, checkable: true });

bench('one check in a tree of 5,000 nodes', {
  run: () => {
    // Nothing is undone here: the next run's click turns the box back.
    checkTree.rootElement.querySelector('input')!.click();
    layOut();
  },
  goal: 'at most 50 ms',
});
