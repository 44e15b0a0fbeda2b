/*
 * Runs the tabs in a real browser page, since ink bar, scrolling and focus depend on layout. Each
 * test builds tabs from the same four items, acts by click, key, wheel or method call, and
 * compares panes, positions and recorded callbacks. The tabs go straight into the body, so each
 * test has to destroy its own before the next one measures.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { LmTabs, type TabsOptions } from './LmTabs';

/**
 * The disabled tab stands between two enabled ones, so that the keys have something to pass. The
 * last one keeps its pane even when inactive panes are destroyed.
 */
const items = [
  { key: 'a', label: 'Data', children: 'data pane' },
  { key: 'b', label: 'Style', children: 'style pane' },
  { key: 'c', label: 'Events', disabled: true, children: 'event pane' },
  { key: 'd', label: 'Advanced', forceRender: true, children: 'advanced pane' },
];

function build(options: TabsOptions = {}) {
  const [onChange, onTabClick, onEdit] = [vi.fn(), vi.fn(), vi.fn()];
  const tabs = new LmTabs(document.body, { items, onChange, onTabClick, onEdit, ...options });
  const root = tabs.rootElement;
  // Looked up anew at each call, because setItems() replaces the tab elements.
  const tab = (key: string) => root.querySelector<HTMLElement>(`.lm-tabs-tab[data-key=${key}]`)!;
  const panes = () => [...root.querySelectorAll('.lm-tabs-tabpane')].map((pane) => pane.textContent);
  return { tabs, root, tab, panes, onChange, onTabClick, onEdit };
}

test.each<[TabsOptions['tabPosition'], 'left' | 'top', 'width' | 'height']>([
  ['top', 'left', 'width'],
  ['left', 'top', 'height'],
])('the ink bar follows the active tab in a bar at the %s', async (tabPosition, place, length) => {
  await expectNoLeaks(async () => {
    const { tabs, root, tab } = build({ tabPosition });
    const bar = root.querySelector<HTMLElement>('.lm-tabs-ink-bar')!;
    // Without this the bar would be measured on its way to the tab instead of at its end.
    bar.style.transition = 'none';
    await userEvent.click(tab('d'));
    const [ink, active] = [bar.getBoundingClientRect(), tab('d').getBoundingClientRect()];
    expect(ink[place]).toBeCloseTo(active[place], 0);
    expect(ink[length]).toBeCloseTo(active[length], 0);
    tabs.destroy();
    tabs.destroy();
  });
});

test('a click on the active tab is only a click, one on a disabled tab is nothing', async () => {
  const { tabs, tab, onChange, onTabClick } = build();
  await userEvent.click(tab('a'));
  tab('c').click();
  expect([onTabClick.mock.calls.length, onChange.mock.calls.length]).toEqual([1, 0]);
  await userEvent.click(tab('b'));
  expect(onChange.mock.calls).toEqual([['b']]);
  // A switch by the owner is not reported back: the single call is still the one from the click.
  tabs.setActiveKey('a');
  expect(onChange).toHaveBeenCalledOnce();
  tabs.destroy();
});

// Pane "a" goes and "b" is made, but "d" stays through forceRender. The new pane must stand before
// it, in the order of the items.
test('inactive panes are made and removed on switching where the owner wants it', () => {
  const { tabs, tab, panes } = build({ destroyInactiveTabPane: true });
  expect(panes()).toEqual(['data pane', 'advanced pane']);
  tab('b').click();
  expect(panes()).toEqual(['style pane', 'advanced pane']);
  tabs.destroy();
});

test('the buttons of an editable bar ask the owner, who then sets the tabs', async () => {
  const { tabs, root, tab, panes, onEdit, onTabClick } = build({ type: 'editable-card' });
  await userEvent.click(tab('a').querySelector('button')!);
  await userEvent.click(root.querySelector('.lm-tabs-nav-add')!);
  expect(onEdit.mock.calls).toEqual([
    ['a', 'remove'],
    ['', 'add'],
  ]);
  // The remove button lies inside its tab, yet its click neither counts as a tab click nor removes
  // anything.
  expect([onTabClick.mock.calls.length, tabs.getActiveKey()]).toEqual([0, 'a']);
  // The active tab "a" is gone from the new items, so the first of them becomes active.
  tabs.setItems(items.slice(1));
  expect([tabs.getActiveKey(), panes()[0]]).toEqual(['b', 'style pane']);
  tabs.destroy();
});

// From "b" the arrow passes the disabled "c" and moves the focus to "d". The switch comes with
// Enter, so there is one change.
test('arrow keys go past disabled tabs, and Enter switches', async () => {
  const { tabs, tab, onChange } = build({ activeKey: 'b' });
  tab('b').focus();
  await userEvent.keyboard('{ArrowRight}{Enter}');
  expect(onChange.mock.calls).toEqual([['d']]);
  tabs.destroy();
});

// The first tab gets no margin, as nothing stands before it. A gutter of 0 is a gutter too and has
// to be written.
test('a gutter stands between the tabs, and without tabs nothing is marked', () => {
  const { tabs, tab } = build({ tabBarGutter: 0 });
  expect([tab('a').style.marginInlineStart, tab('b').style.marginInlineStart]).toEqual(['', '0px']);
  tabs.destroy();

  const empty = build({ items: [] });
  expect(empty.root.querySelector<HTMLElement>('.lm-tabs-ink-bar')!.style.width).toBe('0px');
  empty.tabs.destroy();
});

test.each(['top', 'left'] as const)(
  'in a bar at the %s that is too short, an active tab is brought into view',
  (side) => {
    // Too small in both directions, so the same size serves the bar at the top and the one at the
    // left.
    const { tabs, root, tab } = build({ tabPosition: side, style: { width: '120px', height: '60px' } });
    const wrap = root.querySelector('.lm-tabs-nav-wrap')!;
    const isInView = (key: string) => {
      const [inner, outer] = [tab(key).getBoundingClientRect(), wrap.getBoundingClientRect()];
      // One pixel is allowed for rounding.
      return inner.right <= outer.right + 1 && inner.bottom <= outer.bottom + 1;
    };
    expect(isInView('d')).toBe(false);
    tabs.setActiveKey('d');
    expect(isInView('d')).toBe(true);
    tabs.destroy();
  },
);

test('the tab that is active at the start is in view', async () => {
  const { tabs, tab, root } = build({ style: { width: '120px' }, activeKey: 'd' });
  const end = () => root.querySelector('.lm-tabs-nav-wrap')!.getBoundingClientRect().right;
  // Asks until it holds, so the test does not depend on the bar having been scrolled by the time
  // build() returns.
  await expect.poll(() => tab('d').getBoundingClientRect().right).toBeLessThanOrEqual(end() + 1);
  tabs.destroy();
});

test('a mouse wheel goes through the tabs, and at their end through the page', () => {
  const { tabs, root } = build({ style: { width: '120px' } });
  const wrap = root.querySelector('.lm-tabs-nav-wrap')!;
  const turn = (deltaY: number) => wrap.dispatchEvent(new WheelEvent('wheel', { deltaY, cancelable: true }));
  // dispatchEvent() returns false when the event's default was prevented. The first two turns are
  // used by the bar; the last finds it at its end and is left to the page.
  expect([turn(40), wrap.scrollLeft, turn(999), turn(40)]).toEqual([false, 40, false, true]);
  tabs.destroy();
});
