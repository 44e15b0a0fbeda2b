/*
 * Opens cascaders over one small tree in the browser and drives them by clicks, typing, pointer
 * and keys. `build` collects each `onChange` call in `events` as a pair of path and nodes, for the
 * tests to compare with what was chosen; `afterEach` destroys what `build` has made.
 */
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { type CascaderOptions, LmCascader } from './LmCascader';

/**
 * The tree has a disabled leaf with numbers for value and label, and a disabled branch whose own
 * child is not marked.
 */
const hangzhou = { value: 'hz', label: 'Hangzhou' };
const zhejiang = { value: 'zj', label: 'Zhejiang', children: [hangzhou, { value: 2, label: 2024, disabled: true }] };
const east = { value: 'east', label: 'East', children: [zhejiang, { value: 'sh', label: 'Shanghai' }] };
const options = [east, { value: 'west', label: 'West', disabled: true, children: [{ value: 'cd', label: 'Chengdu' }] }];

const built: LmCascader[] = [];
afterEach(() => {
  for (const cascader of built.splice(0)) cascader.destroy();
});

function build(given: CascaderOptions) {
  const events: unknown[] = [];
  const cascader = new LmCascader(document.body, {
    options,
    onChange: (path, nodes) => events.push([path, nodes]),
    ...given,
  });
  built.push(cascader);
  const root = cascader.rootElement;
  return { cascader, root, events, open: () => userEvent.click(root.querySelector('.lm-cascader-selector')!) };
}

/**
 * Null once the popup is closed, whatever the type says: a test below relies on it.
 */
const dropdown = () => document.querySelector<HTMLElement>('.lm-cascader-dropdown:not([hidden])')!;
const items = () => [...dropdown().querySelectorAll<HTMLElement>('.lm-cascader-menu-item')];
const click = (label: string) =>
  items()
    .find(({ textContent }) => textContent === label)!
    .click();

test('in a narrow window each level comes into view', async () => {
  const size = [window.innerWidth, window.innerHeight] as const;
  await page.viewport(240, 400);
  const { open } = build({});
  await open();
  for (const label of ['East', 'Zhejiang']) click(label);
  const last = items().at(-1)!.getBoundingClientRect();
  expect([last.left >= 0, last.right <= 240]).toEqual([true, true]);
  await page.viewport(...size);
});

// West is disabled and reports nothing. Without `changeOnSelect` the three clicks after it report
// one path, with it one path each, and only the leaf closes the popup.
test.each([
  [false, [['east', 'zj', 'hz']]],
  [true, [['east'], ['east', 'zj'], ['east', 'zj', 'hz']]],
])('with branches to choose: %s', async (changeOnSelect, paths) => {
  await expectNoLeaks(async () => {
    const { cascader, root, events, open } = build({ changeOnSelect });
    await open();
    for (const label of ['West', 'East', 'Zhejiang', 'Hangzhou']) click(label);
    expect(events.map((event) => (event as unknown[])[0])).toEqual(paths);
    expect((events.at(-1) as unknown[])[1]).toEqual([east, zhejiang, hangzhou]);
    expect([root.querySelector('.lm-cascader-selection-item')!.textContent, dropdown()]).toEqual([
      'East / Zhejiang / Hangzhou',
      null,
    ]);
    cascader.destroy();
  });
});

test('a search finds leaves by any label of their path, and disabled ones stay out of reach', async () => {
  const { events, open } = build({ showSearch: true, value: ['east', 'sh'] });
  await open();
  // The value opens two lists, the root and what East holds; Shanghai is a leaf and adds none.
  expect(dropdown().querySelectorAll('.lm-cascader-menu')).toHaveLength(2);
  await userEvent.keyboard('zheJ');
  expect(items().map(({ textContent }) => textContent)).toEqual([
    'East / Zhejiang / Hangzhou',
    'East / Zhejiang / 2024',
  ]);
  click('East / Zhejiang / 2024');
  // Four steps back empty the field again. Chengdu is out of reach only because West above it is
  // disabled.
  await userEvent.keyboard('{Backspace}{Backspace}{Backspace}{Backspace}chengdu');
  click('West / Chengdu');
  expect(events).toEqual([]);
  await userEvent.keyboard('x');
  expect(dropdown().textContent).toBe('无匹配结果');
});

test('levels that open under the pointer change nothing', async () => {
  const { events, open } = build({ expandTrigger: 'hover', changeOnSelect: true });
  await open();
  await userEvent.hover(items()[0]!);
  // With the second level open, the list reads East, West, Zhejiang, Shanghai.
  await userEvent.hover(items()[2]!);
  expect(dropdown().querySelectorAll('.lm-cascader-menu')).toHaveLength(3);
  expect(events).toEqual([]);
});

test('the keyboard alone goes through the levels', async () => {
  const { events } = build({ changeOnSelect: true });
  await userEvent.tab();
  // The arrows only open levels, so that even with `changeOnSelect` the walk reports once, on
  // Enter.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowRight}{ArrowRight}{Enter}');
  expect(events).toEqual([
    [
      ['east', 'zj', 'hz'],
      [east, zhejiang, hangzhou],
    ],
  ]);
});
