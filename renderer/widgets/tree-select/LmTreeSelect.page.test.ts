/*
 * Drives the tree select in a real page through clicks and keys, and checks its rows, the text of
 * its box and the values it reports. The tests build through one helper, which gathers the
 * reported values in an array and remembers the select so that it is destroyed after the test.
 * Rows are looked up in the whole document, because the panel can lie outside the root element of
 * its select.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { LmTreeSelect, type TreeSelectOptions } from './LmTreeSelect';

/**
 * The number 1 and the string '1' are two different keys here, 0 is a falsy one, and an empty
 * children array still makes a leaf.
 */
const treeData = [
  {
    title: 'Group',
    key: 1,
    children: [
      { title: 'Inner', key: '1', children: [{ title: 'xABy', key: 'deep' }] },
      { title: 'Sibling', key: 's' },
    ],
  },
  { title: 'Leaf', key: 0, children: [] },
];

const built: LmTreeSelect[] = [];
afterEach(() => {
  // Taking the selects out with splice leaves the list empty for the next test. One that its test
  // has already destroyed is destroyed a second time here.
  for (const select of built.splice(0)) select.destroy();
});

function build(options: TreeSelectOptions) {
  const events: unknown[] = [];
  const select = new LmTreeSelect(document.body, { treeData, onChange: (value) => events.push(value), ...options });
  built.push(select);
  const root = select.rootElement;
  const selector = root.querySelector<HTMLElement>('.lm-tree-select-selector')!;
  return { select, root, selector, events };
}

const rows = () => [...document.querySelectorAll<HTMLElement>('.lm-tree-select-treenode')];
const row = (title: string) => rows().find(({ textContent }) => textContent === title)!;
const titles = () => rows().map(({ textContent }) => textContent);
const expand = (title: string) => row(title).querySelector<HTMLElement>('.lm-tree-select-switcher')!.click();

test('one node: keys are told apart by their kind, and the choice outlives its tree', async () => {
  await expectNoLeaks(async () => {
    const { select, root, selector, events } = build({ value: '1', defaultValue: 5 });
    expect(selector.textContent).toBe('Inner');
    await userEvent.click(selector);
    expect(rows()[0]!.matches('.lm-tree-select-treenode-selected')).toBe(false);
    expand('Group');
    expect([titles(), events]).toEqual([['Group', 'Inner', 'Sibling', 'Leaf'], []]);
    row('Group').click();
    expect([events, selector.textContent, root.matches('.lm-tree-select-open')]).toEqual([[1], 'Group', false]);

    select.setTreeData([]);
    expect(select.getValue()).toBe(1);
    // Zero is a real key, and a value set from code is not reported: the count of events stays 1.
    select.setTreeData(treeData, 0);
    expect([select.getValue(), selector.textContent, events.length]).toEqual([0, 'Leaf', 1]);
    select.destroy();
  });
});

test('a search shows the way to a deep match without opening it, and the field keeps the focus', async () => {
  const { selector } = build({ showSearch: true });
  await userEvent.click(selector);
  // The lower-case text matches 'xABy', and both branches above it are kept though their own
  // titles don't match. They stay closed, so one row is left.
  await userEvent.keyboard('ab');
  expect(titles()).toEqual(['Group']);
  expand('Group');
  expand('Inner');
  expect(titles()).toEqual(['Group', 'Inner', 'xABy']);
  expect(document.querySelector<HTMLInputElement>('.lm-tree-select-search-input:focus')!.value).toBe('ab');
});

test('several nodes: a checked branch takes all below it along, and a tag takes it away again', async () => {
  const { select, selector, events } = build({ treeCheckable: true, treeDefaultExpandAll: true, value: ['s'] });
  await userEvent.click(selector);
  const box = (title: string) => row(title).querySelector('input')!;
  expect([box('Group').indeterminate, box('Inner').checked]).toEqual([true, false]);
  // This adds '1' and 'deep'. Group's box becomes checked too, but its key 1 does not join the
  // value.
  await userEvent.click(box('Inner'));
  expect([box('Group').checked, box('xABy').checked]).toEqual([true, true]);
  row('Leaf').click();
  // Tags follow the order of choice, 's', '1', 'deep', 0, so the second is Inner's, and 'deep'
  // goes with it.
  selector.querySelectorAll<HTMLElement>('.lm-tree-select-tag-close')[1]!.click();
  expect(events).toEqual([
    ['s', '1', 'deep'],
    ['s', '1', 'deep', 0],
    ['s', 0],
  ]);
  // With several nodes the value has to be an array; a bare key counts as no choice.
  select.setValue('deep');
  expect(select.getValue()).toEqual([]);
});

test('sixty chosen nodes take one line', () => {
  const many = Array.from({ length: 60 }, (_, key) => ({ key, title: `Department ${key}` }));
  const { selector } = build({ treeData: many, multiple: true, value: many.map(({ key }) => key) });
  expect(selector.offsetHeight).toBe(32);
  expect(selector.textContent).toMatch(/^Department 0×.*\+\d+$/);
});

test('the panel goes where the caller wants it, and the caller is asked before the select is in the page', () => {
  const asked: unknown[] = [];
  const { select } = build({
    popupClassName: 'themed',
    getPopupContainer: (root) => {
      asked.push(root.parentNode);
      return document.body;
    },
  });
  expect(asked).toEqual([null]);
  expect(document.querySelector('body > .lm-tree-select-dropdown.themed')).not.toBeNull();
  select.destroy();
  expect(document.querySelector('.themed')).toBeNull();
});

test('the keyboard alone opens a branch and chooses in it', async () => {
  const { events } = build({ showSearch: true });
  await userEvent.tab();
  // Enter opens the panel, then the keys go to Group, open it, pass Inner, reach Sibling and
  // choose it.
  await userEvent.keyboard('{Enter}{ArrowDown}{ArrowRight}{ArrowDown}{ArrowDown}{Enter}');
  expect(events).toEqual(['s']);
});
