/*
 * Checks how layer trees are built from widgets and their layout, when a stored tree gives way to
 * a new one, and what the new one keeps of the author's flags. Widgets go in and trees come out as
 * short texts, so that a case fits on a line. The tests share helpers but no state.
 */
import { expect, test } from 'vitest';
import type { ControlLayerNode, LayoutItem } from '../../contracts/dashboard';
import {
  buildDashboardControlLayer,
  buildMobileControlLayer,
  completeControlLayer,
  hasCompleteControlLayer,
  hiddenWidgets,
  normalizeDashboardForMobilePreview,
} from './layerTree';

const widgets = (text: string) =>
  text.split(' ').map((entry) => {
    const [id = '', type = 'Bar'] = entry.split(':');
    return { id, type };
  });

/**
 * Brackets mark a node with a child list, even an empty one: `a()` is a container with nothing in
 * it, `a` a plain widget.
 */
const shape = (nodes: readonly ControlLayerNode[]): string =>
  nodes.map(({ id, children }) => (children ? `${id}(${shape(children)})` : id)).join(' ');

const panels = 'a:PanelContainer b:PanelContainer c:PanelContainer';
// Under 'by their order', c has no order and counts as 0, so it precedes b with 1 and a with 2,
// whatever their y. Rings open at the first widget found to lead into one: with a in b and b in a,
// a loses its parent and b may then stay in a. In the last case a and then b lose theirs, and c
// stays in b.
test.each<[string, string, Record<string, LayoutItem>, string]>([
  ['by rows, then columns', 'a b c', { a: { x: 0, y: 100 }, b: { x: 500 }, c: {} }, 'c b a'],
  ['in their containers', 'p:PanelContainer a b', { a: { parentId: 'p' }, b: { parentId: 'a' } }, 'p(a) b'],
  [
    'by their order',
    'p:PanelContainer a b c',
    {
      a: { parentId: 'p', order: 2 },
      b: { parentId: 'p', order: 1, y: 900 },
      c: { parentId: 'p', y: 50 },
    },
    'p(c b a)',
  ],
  ['outside themselves', 'a:PanelContainer', { a: { parentId: 'a' } }, 'a()'],
  ['out of a ring', panels, { a: { parentId: 'b' }, b: { parentId: 'a' }, c: { parentId: 'a' } }, 'a(b() c())'],
  [
    'out of a ring that they lead into',
    panels,
    { a: { parentId: 'b' }, b: { parentId: 'c' }, c: { parentId: 'b' } },
    'a() b(c())',
  ],
])('layers stand %s', (_name, list, items, expected) => {
  expect(shape(buildMobileControlLayer(widgets(list), { items }))).toBe(expected);
});

test('a stored tree lasts while it knows every widget, in whatever group', () => {
  // The number 1 matches the widget '1', because ids are compared as strings.
  const tree = [{ id: 'g', children: [{ id: 1 }] }];
  expect(hasCompleteControlLayer(tree, [{ id: '1' }])).toBe(true);
  expect(hasCompleteControlLayer(tree, [{ id: '2' }])).toBe(false);
  expect(hasCompleteControlLayer([], [])).toBe(false);
});

test('a widget without a node undoes nothing that the author hid, locked or named', () => {
  const node = (id: string, more: Partial<ControlLayerNode> = {}): ControlLayerNode => ({
    id,
    type: 'Bar',
    c_type: 1,
    chartShow: true,
    chartLock: false,
    ...more,
  });
  const group = { type: undefined, c_type: 2 as const, chartShow: false, chartLock: true };
  const stored = [
    node('group', { ...group, children: [node('a', { name: '销售' })] }),
    node('panel', { type: 'PanelContainer', c_type: 2, chartShow: false, children: [node('b')] }),
  ];
  // `new` has no node, so the tree is built again. `group` is no widget and vanishes, which is why
  // a takes over its hidden and locked flags. `panel` has a type and stays, so b keeps its own
  // `chartShow: true`.
  const tree = completeControlLayer(stored, widgets('a panel:PanelContainer b new'), {
    items: { b: { parentId: 'panel' } },
  });
  expect(tree.find(({ id }) => id === 'a')).toMatchObject({ name: '销售', chartShow: false, chartLock: true });
  expect([...hiddenWidgets(tree)].sort()).toEqual(['a', 'b', 'panel']);
  // Shown again, the panel shows what is in it.
  tree.find(({ id }) => id === 'panel')!.chartShow = true;
  expect([...hiddenWidgets(tree)]).toEqual(['a']);
});

test('the names and places of the layer panel', () => {
  const charts = [
    { id: 'clock', type: 'Clock' },
    { id: 'a', type: 'Bar', container: { title: { text: '销售' } } },
    { id: 'b' },
  ];
  const config = { charts, layout: { mode: 'free', items: { a: { zIndex: 5 } } } } as never;
  // Without a zIndex a widget gets 99 plus its position: 99 for the first, 101 for the third.
  expect(buildDashboardControlLayer(config)).toMatchObject([
    { name: '', zIndex: 99, img_url: '_Clock.png' },
    { name: '销售', zIndex: 5 },
    { name: 'Chart 3', zIndex: 101, img_url: '_Bar.png' },
  ]);
  expect(normalizeDashboardForMobilePreview(config)).toMatchObject({
    canvas: { previewWidth: 375 },
    controlLayer: [{}, {}, {}],
  });
});
