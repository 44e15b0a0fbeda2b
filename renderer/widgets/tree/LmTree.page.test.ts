/*
 * Checks the tree in a real page: which keys are checked, how parents reflect their children, what
 * new data keep, and where focus and scroll position end up after a redraw. Most of the tests
 * build through one helper that puts the tree into a container of its own and returns lookups by
 * title, spies for the callbacks and a function that removes it all. The lookups search again at
 * each call, because the tree replaces its row elements when it redraws.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { LmTree, type TreeOptions } from './LmTree';

const treeData = [
  {
    title: 'China',
    key: 'cn',
    children: [
      {
        title: 'East',
        key: 'east',
        children: [
          { title: 'Shanghai', key: 1 },
          { title: 'Zhejiang', key: 2 },
        ],
      },
      { title: 'North', key: 'north' },
    ],
  },
];

/**
 * Tree order, parents before their children, which is also the order in which checking the top
 * node adds the keys.
 */
const all = ['cn', 'east', 1, 2, 'north'];

function build(options: TreeOptions<object> = {}) {
  const container = document.createElement('div');
  document.body.append(container);
  const [onCheck, onSelect, onExpand] = [vi.fn(), vi.fn(), vi.fn()];
  // The caller's options come last and can replace the data, the check boxes or a spy.
  const tree = new LmTree(container, { treeData, checkable: true, onCheck, onSelect, onExpand, ...options });
  const row = (title: string) =>
    [...container.querySelectorAll<HTMLElement>('[role=treeitem]')].find((item) => item.textContent === title)!;
  const box = (title: string) => row(title).querySelector('input')!;
  const titles = () => [...container.querySelectorAll('.lm-tree-title')].map((title) => title.textContent);
  const finish = () => {
    tree.destroy();
    container.remove();
  };
  return { tree, container, row, box, titles, onCheck, onSelect, onExpand, finish };
}

test('a parent checks all below it, and one leaf less leaves it half checked with its own key', async () => {
  await expectNoLeaks(async () => {
    const { tree, box, onCheck, finish } = build({ defaultExpandAll: true });
    await userEvent.click(box('China'));
    expect(onCheck.mock.calls).toEqual([[all]]);
    await userEvent.click(box('Shanghai'));
    // Taking out key 1 leaves the keys of its parents in the set, though their boxes are now half
    // checked.
    expect(tree.getCheckedKeys()).toEqual(['cn', 'east', 2, 'north']);
    expect([box('China').indeterminate, box('East').indeterminate, box('North').checked]).toEqual([true, true, true]);
    finish();
    // The tree is already destroyed by now, so a second call has to pass without an error.
    tree.destroy();
  });
});

test('leaves that are all checked show a checked parent, whose key is not in the set, and one click clears them', async () => {
  const { tree, box, finish } = build({ defaultExpandAll: true, checkedKeys: [1] });
  await userEvent.click(box('Zhejiang'));
  // East shows as checked because 1 and 2 are, without 'east' in the set. China stays half
  // checked, since North is not.
  expect([tree.getCheckedKeys(), box('East').checked, box('China').indeterminate]).toEqual([[1, 2], true, true]);
  await userEvent.click(box('East'));
  expect(tree.getCheckedKeys()).toEqual([]);
  finish();
});

test('new data keep what was expanded, and the tree goes to the end of its container', () => {
  const { tree, container, titles, finish } = build({ defaultExpandedKeys: ['cn'] });
  expect(titles()).toEqual(['China', 'East', 'North']);
  // The rule now comes after the tree, so the redraw has to move the tree behind it.
  container.append(document.createElement('hr'));
  // The key 'cn' occurs twice. Asia starts closed and hides the first one, while the second is
  // open as before.
  tree.setTreeData([{ title: 'Asia', key: 'asia', children: treeData }, ...treeData]);
  expect(titles()).toEqual(['Asia', 'China', 'East', 'North']);
  expect(container.lastElementChild).toBe(tree.rootElement);
  finish();
});

test('a tree that was built in a fragment goes on where its owner has put it', () => {
  const tree = new LmTree(document.createDocumentFragment(), { treeData });
  const place = document.createElement('div');
  // The root has left the fragment it was built in, so the redraw must go by its present parent.
  place.append(tree.rootElement);
  tree.setExpandedKeys(['cn']);
  expect(place.textContent).toBe('ChinaEastNorth');
  tree.destroy();
});

test('mouse and keyboard expand and choose, and the focus stays on its row', async () => {
  const { tree, row, titles, onExpand, onSelect, finish } = build({ style: { height: '40px', overflow: 'auto' } });
  await userEvent.click(row('China').querySelector('.lm-tree-switcher')!);
  expect(titles()).toEqual(['China', 'East', 'North']);
  await userEvent.click(row('East').querySelector('.lm-tree-title')!);
  expect(onSelect.mock.calls).toEqual([[['east']]]);
  // Two rows of 28 pixels already exceed the height of 40, so reaching East scrolls the tree, and
  // the redraw after the choice must keep that position.
  expect(tree.rootElement.scrollTop).toBeGreaterThan(0);
  row('East').focus();
  // The first arrow opens East, the second goes to Shanghai, and Enter chooses its key 1.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}{Enter}');
  expect(onExpand).toHaveBeenLastCalledWith(['cn', 'east']);
  expect(onSelect).toHaveBeenLastCalledWith([1]);
  // From the leaf the first arrow goes up to East and the second closes it. The redraw replaces
  // East's element, so the focus has to be set again.
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}');
  expect(document.activeElement).toBe(row('East'));
  expect(titles()).toEqual(['China', 'East', 'North']);
  finish();
});
