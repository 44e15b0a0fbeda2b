/*
 * Checks the edit functions of the canvas by comparing whole pages before and after a command.
 * Most tests build a small page with `page` or `free`, pass it through one or more edits, and read
 * the result as a short text: `layers` gives the tree as the layer list tells it, `picture` the
 * stacking by `zIndex`, and the two have to agree. Where an edit changes nothing, several tests
 * use `toBe`, so the very same object must come back and not an equal copy. The last blocks run a
 * fixed sequence of mixed commands and then join the work of two authors on one starting page.
 */
import { beforeAll, describe, expect, test } from 'vitest';
import { dashboards } from '../../../../sample-server/data/reports';
import { place, widget } from '../../../../sample-server/data/reports/records';
import type { ControlLayerNode, DashboardConfig, LayoutItem } from '../../../contracts/dashboard';
import { setConfig } from '../../../widgets/base/config';
import { hiddenWidgets } from '../../layers/layerTree';
import { readSetting } from '../../records/read';
import { addWidget, freePlace, removeWidgets } from './add';
import { copyEntries } from './copy';
import { lockedWidgets, patchLayers } from './flags';
import { entryOf, groupLayers, ungroupLayers } from './group';
import { joinDashboards } from './join';
import { layersOf, withLayers } from './layers';
import { reorderLayers } from './order';
import { guidesOf, patchPage } from './page';
import { patchPlaces, sizeLikeFirst } from './place';
import { patchWidget, replaceWidget } from './replace';
import { reassignSlot } from './slots';
import { fitTabs } from './tabs';

// Expected names such as '群组' are compared as text, so the language is fixed before the first test
// runs.
beforeAll(() => setConfig({ language: 'zh' }));

/** Widgets with their places; the later ones lie on top. Ids with "panel", "row" or "tabs" in them are containers. */
function page(items: Record<string, LayoutItem>, more: Partial<DashboardConfig> = {}): DashboardConfig {
  // The key is compared with the start of an id: 'panel' becomes a PanelContainer, while 'a' or
  // 'w0' matches none of the three and falls back to 'Bar'.
  const types = { panel: 'PanelContainer', row: 'FlexContainer', tabs: 'BiTabContainer' };
  const typeOf = (id: string) => Object.entries(types).find(([name]) => id.startsWith(name))?.[1] ?? 'Bar';
  const charts = Object.keys(items).map((id) => widget(id, typeOf(id)));
  // The page goes through `readSetting` like a stored record, so the edits get a configuration
  // with its defaults filled in, and `more` can replace whatever is set here, even `charts` and
  // `layout`.
  return readSetting({ version: 2, charts, layout: { mode: 'free', items }, ...more });
}
// The widget to place is always 960 by 540. In the row case it goes to y 300, directly under the
// second widget, although the first reaches down to 540. In the gap case the free strip from 200
// to 740 is exactly 540 high, so it just fits. On a full page the steps are 24: 0 + 24 is taken in
// the last case, which leads to 48.
test.each<[string, LayoutItem[], [x: number, y: number]]>([
  ['on an empty page', [], [0, 0]],
  ['beside the first one', [place(0, 0, 960, 540)], [960, 0]],
  ['below a row that is full', [place(0, 0, 960, 540), place(960, 0, 960, 300)], [960, 300]],
  ['in a gap', [place(0, 0, 1920, 200), place(0, 740, 1920, 340)], [0, 200]],
  ['what stands in a container takes no room', [place(0, 0, 960, 540, { parentId: 'x' })], [0, 0]],
  ['a little beside the last one, on a page that is full', [place(0, 0, 1920, 1080)], [24, 24]],
  [
    'but not over one that went there before',
    [place(0, 0, 1920, 1080), place(24, 24, 9, 9), place(0, 0, 9, 9)],
    [48, 48],
  ],
])('a new widget stands %s', (_, items, [x, y]) => {
  // The ids are numbered in the order of the list, which makes the last item the one that the
  // full-page cases start from.
  const config = page(Object.fromEntries(items.map((item, at) => [`w${at}`, item])));
  expect(freePlace(config, { width: 960, height: 540 })).toEqual({ x, y, width: 960, height: 540 });
});

/**
 * The widgets stand in one line, 80 wide and 100 apart: a starts at 0, b at 100, c at 200. Later
 * ids lie on top, so `free('a', 'b', 'c')` reads 'c b a'.
 */
const free = (...ids: string[]) =>
  page(Object.fromEntries(ids.map((id, index) => [id, place(index * 100, 0, 80, 60)])));

/** A tree as text: "a g(b c)", the topmost first. */
const outline = (tree: readonly ControlLayerNode[]): string =>
  tree.map(({ id, children }) => (children ? `${id}(${outline(children)})` : id)).join(' ');
/**
 * This reads the tree through `layersOf`, not the stored `controlLayer`, which may be empty or out
 * of date.
 */
const layers = (config: DashboardConfig) => outline(layersOf(config));
/** The widgets of one container as they lie over each other in the picture. */
const picture = ({ layout: { items } }: DashboardConfig, parent?: string) =>
  Object.keys(items)
    .filter((id) => items[id]!.parentId === parent)
    .sort((a, b) => Number(items[b]!.zIndex) - Number(items[a]!.zIndex))
    .join(' ');

describe('the layers', () => {
  test('tell the picture, whatever is stored, and an untouched page stays as it was', () => {
    expect(layers(free('a', 'b', 'c'))).toBe('c b a');
    // The numbers contradict the stored list on purpose: b has 7 and a has 5, while the list names
    // a first.
    const items = { a: place(0, 0, 9, 9, { zIndex: 5 }), b: place(0, 0, 9, 9, { zIndex: 7 }) };
    const stored = [
      { id: 'a', c_type: 1, chartShow: true, chartLock: false, name: '名称' },
      { id: 'gone', c_type: 1, chartShow: true, chartLock: false },
      { id: 'b', c_type: 1, chartShow: true, chartLock: false },
    ] as ControlLayerNode[];
    const config = page(items, { controlLayer: stored });
    // The picture decides the order, the stored name of a is kept, and 'gone' disappears because
    // no widget has that id.
    expect(layersOf(config)).toMatchObject([{ id: 'b' }, { id: 'a', name: '名称' }]);
    // Identity matters here: reading the layers must not put a corrected list into the record.
    expect(config.controlLayer).toBe(stored);
  });

  test('that contain themselves end', () => {
    const node = { id: 'g', c_type: 2, chartShow: true, chartLock: false, children: [] } as unknown as ControlLayerNode;
    // The group is its own first child, so a walk without a guard against repeats would never
    // return.
    node.children!.push(node, { id: 'a', c_type: 1, chartShow: true, chartLock: false });
    // The inner g is dropped and a stays. The list doesn't mention b at all, yet b is a widget of
    // the page and therefore appears, on top because it comes later.
    expect(layers(page({ a: {}, b: {} }, { controlLayer: [node] }))).toBe('b g(a)');
  });

  test('follow the containers; groups stay, and those without members go', () => {
    const config = page({ panel: {}, a: { parentId: 'panel' }, b: {}, c: {} });
    // `groupLayers` returns undefined for layers of different lists; b and c both lie at the top
    // level, so the result can be asserted as present.
    const grouped = groupLayers(config, ['b', 'c'], 'g')!;
    expect(layers(grouped)).toBe('g(c b) panel(a)');
    expect(layers(removeWidgets(grouped, ['b', 'c']))).toBe('panel(a)');
    // An emptied container stays as 'panel()' because it is a widget itself, unlike the group
    // above, which exists only through its members.
    expect(layers(removeWidgets(grouped, ['a']))).toBe('g(c b) panel()');
    // Deleting a container deletes what it holds: a goes with the panel although only the panel is
    // named.
    expect(removeWidgets(grouped, ['panel']).charts.map(({ id }) => id)).toEqual(['b', 'c']);
  });

  // Each case starts from 'd c b a'. Chosen layers keep their order among themselves, however the
  // ids are given: ['c', 'b'] and ['b', 'c'] both leave c above b. A step by one moves neighbours
  // as a block, so b and a pass c together. With ['d', 'b'], d is already at the top and stays,
  // while b still passes c.
  test.each([
    [['a'], 'zIndex_top', 'a d c b'],
    [['d'], 'zIndex_bottom', 'c b a d'],
    [['b', 'c'], 'zIndex_top', 'c b d a'],
    [['c', 'b'], 'zIndex_bottom_one', 'd a c b'],
    [['b', 'a'], 'zIndex_top_one', 'd b a c'],
    [['d', 'b'], 'zIndex_top_one', 'd b c a'],
    [['d'], 'zIndex_top_one', 'd c b a'],
  ] as const)('%s %s', (ids, command, expected) => {
    const next = reorderLayers(free('a', 'b', 'c', 'd'), ids, command);
    // The tree and the stored numbers are checked side by side, because a command that updated
    // just one of them would show a different order in the list than on the canvas.
    expect([layers(next), picture(next)]).toEqual([expected, expected]);
    // The nodes carry numbers too, counted down from 998 for the topmost.
    expect(next.controlLayer.map(({ zIndex }) => zIndex)).toEqual([998, 997, 996, 995]);
  });

  test('of one list make a group in the place of the topmost; taken apart, they lie where the group lay', () => {
    const config = free('a', 'b', 'c', 'd');
    const grouped = groupLayers(config, ['a', 'c'], 'g')!;
    // The start is 'd c b a'. The group takes the place of c, its topmost member, and a moves up
    // with it, which puts a above b in the picture as well.
    expect([layers(grouped), picture(grouped)]).toEqual(['d g(c a) b', 'd c a b']);
    // The frame spans both members: a begins at 0, and c ends at 200 + 80 = 280.
    expect(layersOf(grouped)[1]).toMatchObject({ name: '群组', x: 0, y: 0, width: 280, height: 60 });
    expect([entryOf(grouped, 'a'), entryOf(grouped, 'b')]).toEqual(['g', 'b']);
    // The flags are set on the group alone; the next check shows that its members count as hidden
    // and locked through it.
    const hidden = patchLayers(grouped, ['g'], { chartShow: false, chartLock: true });
    expect([[...hiddenWidgets(hidden.controlLayer)], [...lockedWidgets(hidden)]]).toEqual([
      ['g', 'c', 'a'],
      ['g', 'c', 'a'],
    ]);
    const { next, members } = ungroupLayers(hidden, 'g');
    // Apart from g itself nothing moves: c and a stand where the group stood, and `members` lists
    // them topmost first.
    expect([layers(next), picture(next), members]).toEqual(['d c a b', 'd c a b', ['c', 'a']]);
    // The group carried the flag, not its members, so `ungroupLayers` has to copy it to them or
    // they would appear at once.
    expect([...hiddenWidgets(next.controlLayer)]).toEqual(['c', 'a']);
    // One widget is in a panel and the other isn't, so there is no common list to put a group
    // into.
    expect(groupLayers(page({ panel: {}, a: { parentId: 'panel' }, b: {} }), ['a', 'b'], 'g')).toBeUndefined();
  });

  test('hidden one by one stay hidden when their group is shown again', () => {
    let config = groupLayers(free('a', 'b'), ['a', 'b'], 'g')!;
    config = patchLayers(config, ['a'], { chartShow: false });
    // Hiding and showing the group writes to its own node and leaves the flag of a alone. Copying
    // the flag down to the members would make b hidden or a visible after this pair of calls.
    const shown = patchLayers(patchLayers(config, ['g'], { chartShow: false }), ['g'], { chartShow: true });
    expect([...hiddenWidgets(shown.controlLayer)]).toEqual(['a']);
    // The group is shown already and 'x' doesn't exist, so nothing differs and the same object
    // comes back.
    expect(patchLayers(shown, ['g', 'x'], { chartShow: true })).toBe(shown);
  });

  test('in a row say its order', () => {
    // In a row the `order` decides and not the stacking, so b with 0 is listed before a with 1.
    const row = (order: number) => place(0, 0, 9, 9, { parentId: 'row', order });
    const config = page({ row: {}, a: row(1), b: row(0), c: row(2) });
    expect(layers(config)).toBe('row(b a c)');
    // The tree is turned around from 'b a c' to 'c a b', as if someone had dragged the entries in
    // the list.
    const tree = layersOf(config).map((node) => ({ ...node, children: node.children!.toReversed() }));
    const { items } = withLayers(config, tree).layout;
    // The way back works too: the positions in the tree are written to the places as 0, 1 and 2.
    expect(['c', 'a', 'b'].map((id) => items[id]!.order)).toEqual([0, 1, 2]);
  });
});

test('a new widget lies on top, with nothing that nobody has set', () => {
  const config = free('a');
  const next = addWidget(config, { type: 'Pie' } as never, { x: 40, y: 60, width: 300, height: 200 }, 'new');
  // `toEqual` on the whole chart proves that no default settings are written into a new widget,
  // apart from the version and the id.
  expect(next.charts[1]).toEqual({ type: 'Pie', version: 2, id: 'new' });
  expect(next.layout.items.new).toEqual({ x: 40, y: 60, width: 300, height: 200, zIndex: 998 });
  // The page passed in still has its one chart, since the edit returns a new page.
  expect([layers(next), config.charts.length]).toEqual(['new a', 1]);
  // Without a place given, the size falls back to 960 by 540.
  expect(addWidget(config, { type: 'Pie' } as never, {}, 'b').layout.items.b).toMatchObject({
    width: 960,
    height: 540,
  });
  expect(() => addWidget(config, {} as never)).toThrow('requires a type');
});

describe('copies', () => {
  // The row is nested in the panel and holds a and b, so copying has to rename ids over two
  // levels. The rotation of the panel shows that nothing but its position shifts.
  const config = page({
    panel: place(100, 50, 600, 400, { rotate: 30 }),
    row: place(10, 10, 500, 200, { parentId: 'panel', slotId: 'content' }),
    a: place(0, 0, 90, 90, { parentId: 'row', order: 0 }),
    b: place(0, 0, 90, 90, { parentId: 'row', order: 1 }),
    c: place(5, 5, 50, 50, { parentId: 'panel', slotId: 'content' }),
  });

  test('of a panel hold copies of all that is in it', () => {
    const named = patchLayers(config, ['c'], { name: '注释', chartShow: false });
    // Here a is named as well, although it is inside the panel. It must not be copied twice, so a
    // single id comes back.
    const { next, ids } = copyEntries(named, ['panel', 'a']);
    // Copies are appended in the order of their sources, so a copy is found by position: row is at
    // 1 of five charts, its copy at 5 + 1.
    const copyOf = (id: string) => {
      const place = config.charts.findIndex((chart) => chart.id === id);
      return String(next.charts[config.charts.length + place]!.id);
    };
    const { items } = next.layout;
    expect(ids).toEqual([copyOf('panel')]);
    // Only the outermost copy is shifted by 20, from (100, 50) to (120, 70). What is inside keeps
    // its numbers, because these count from the container.
    expect(items[copyOf('panel')]).toMatchObject({ x: 120, y: 70, width: 600, height: 400, rotate: 30 });
    expect(items[copyOf('row')]).toMatchObject({ x: 10, y: 10, parentId: copyOf('panel'), slotId: 'content' });
    expect(items[copyOf('b')]).toMatchObject({ parentId: copyOf('row'), order: 1 });
    const copies = ['panel', 'c', 'row', 'a', 'b'].map(copyOf);
    // The copied panel lies above its source, and the order inside is the same in both.
    expect(layers(next)).toBe(`${copies[0]}(${copies[1]} ${copies[2]}(${copies[3]} ${copies[4]})) panel(c row(a b))`);
    expect(layersOf(next)[0]!.children![0]).toMatchObject({ name: '注释', chartShow: false });
  });

  test('stay in the container of their source: in a row behind it', () => {
    const { next, ids } = copyEntries(config, ['a']);
    // The copy comes directly after its source and pushes b back, instead of going to the end of
    // the row.
    expect(layers(next)).toBe(`panel(c row(a ${ids[0]} b))`);
    // The container was deleted since they were copied.
    const later = copyEntries(removeWidgets(config, ['panel']), ['c'], config);
    // The third argument is the page that the widgets were copied from, which still knows c after
    // the panel is gone. The copy lands on the page itself, at 5 + 20 in both directions, without
    // `parentId` or `slotId`.
    expect(Object.values(later.next.layout.items)).toEqual([place(25, 25, 50, 50, { zIndex: 998 })]);
  });

  test('of a filter and what it drives belong together, and so do charts that filter each other', () => {
    const plain = free('a', 'b', 'c');
    const scope = ['b', 'c'].map((id) => ({ id, filed: '大区', isuse: true, type: 1 }));
    const [filter, ...charts] = plain.charts;
    const driving = { ...filter!, interactions: { filterControl: { filterScope: scope } } };
    // Targets come in two forms, a bare id and an object with a field; both have to be recognised
    // when ids are replaced.
    const relation = { type: 'crossFilter', source: 'a', targets: ['c', { chart: 'b', field: '城市' }] } as const;
    const linked = {
      ...plain,
      charts: [driving, ...charts],
      relations: [{ ...relation, targets: [...relation.targets] }],
    };
    const { next, ids } = copyEntries(linked, ['a', 'b']);
    const [a, b] = ids;
    const copy = next.charts.find(({ id }) => id === a)!;
    // The copied filter drives the copy of b, but still the old c, which wasn't copied along.
    expect(copy.interactions.filterControl!.filterScope).toMatchObject([{ id: b }, { id: 'c' }]);
    // The relation of the charts is stricter: its copy keeps just targets that were copied too, so
    // c is missing there, and the first relation is unchanged.
    expect(next.relations).toEqual([
      linked.relations[0],
      { type: 'crossFilter', source: a, targets: [{ chart: b, field: '城市' }] },
    ]);
  });

  test('lie on a page that ended above them, too, and what hangs over the end of its own page does so again', () => {
    // With heights of 90, a ends at 1590 and b at 590; the page is then set to 1550, which leaves
    // a hanging 40 over its end.
    const items = page({ a: place(0, 1500, 90, 90), b: place(0, 500, 90, 90) });
    const long = patchPage(items, { height: 1550 });
    const heightWith = (id: string, on = page({})) => copyEntries(on, [id], long).next.canvas.height;
    // On an empty page the copy of a needs 1500 + 20 + 90 = 1610. The copy of b ends at 610 and
    // fits the default height. Back on its own page a hung over already, so that page keeps its
    // 1550.
    expect([heightWith('a'), heightWith('b'), heightWith('a', long)]).toEqual([1610, page({}).canvas.height, 1550]);
  });

  test('of a group are a group of their own', () => {
    const grouped = groupLayers(free('a', 'b', 'c'), ['a', 'b'], 'g')!;
    const renamed = patchLayers(grouped, ['g'], { name: '标题' });
    const { next, ids, entries } = copyEntries(renamed, ['g']);
    // `ids` names the copied widgets, `entries` what should be selected afterwards: two widgets,
    // but one group.
    expect([ids.length, entries.length]).toEqual([2, 1]);
    // By that, others tell it from a widget.
    expect(entries[0]).toHaveLength(6);
    const [copy] = layersOf(next);
    expect([copy!.name, copy!.id, copy!.children!.length]).toEqual(['标题', entries[0], 2]);
    // The copy goes on top, and the group it was made from keeps its place at the bottom.
    expect(layers(next).endsWith('c g(b a)')).toBe(true);
  });
});

test('fields take finite numbers; anything else leaves the widget alone', () => {
  const config = page({ a: place(100, 50, 200, 100, { rotate: 30 }) });
  const patched = (patch: object) => patchPlaces(config, ['a'], patch).layout.items.a;
  expect(patched({ x: 10 })).toEqual(place(10, 50, 200, 100, { rotate: 30 }));
  // Numbers may come as text from an input, and a size below 1 is raised to 1, so a widget can't
  // shrink to nothing.
  expect(patched({ w: 0, height: '70' })).toEqual(place(100, 50, 1, 70, { rotate: 30 }));
  // A rotation of 0 takes the property away, as `toEqual` compares with a place that has none.
  expect(patched({ rotate: 0, zIndex: 5 })).toEqual(place(100, 50, 200, 100, { zIndex: 5 }));
  // An empty text and null must be refused explicitly, since `Number('')` and `Number(null)` are
  // both 0 and would pass as valid numbers.
  expect(patchPlaces(config, ['a'], { x: 'left', y: Number.NaN, w: '', h: null } as never)).toBe(config);
  expect(patchPlaces(config, ['a'], { x: 100 })).toBe(config);
  const like = sizeLikeFirst(page({ a: place(0, 0, 30, 40), b: place(9, 9, 1, 1) }), ['a', 'b']);
  // The size comes from the first id, while the position of b stays at (9, 9).
  expect(like.layout.items.b).toEqual(place(9, 9, 30, 40));
});

// The tab bar takes its share from a widget of 400 by 300: 300 - 23 = 277 and 300 - 40 = 260 in
// height, or 400 - 70 = 330 in width for style 3. Without any style the first row's values are
// filled in.
test.each([
  [undefined, { style: 1, height: 23 }, { width: 400, height: 277 }],
  [{ style: 3 }, { style: 3, width: 70 }, { width: 330, height: 300 }],
  [
    { style: 2, height: 40 },
    { style: 2, height: 40 },
    { width: 400, height: 260 },
  ],
])('the pages of older tabs follow the size of their widget (%o)', (tabStyle, fitted, containerStyle) => {
  const charts = [widget('t', 'Tabs', { chartConfig: { tabStyle } as never })];
  const config = page({}, { charts, layout: { mode: 'free', items: { t: place(0, 0, 100, 100) } } });
  // `fitTabs` gets the page before the change as well, to find the widgets whose size differs.
  const next = fitTabs(patchPlaces(config, ['t'], { w: 400, h: 300 }), config);
  expect(next.charts[0]!.chartConfig).toEqual({ tabStyle: fitted, containerStyle });
  expect(fitTabs(config, config)).toBe(config);
});

test('settings are laid over those of a widget, or another type takes its place', () => {
  const chart = widget('a', 'Bar', { chartConfig: { tooltip: { show: true }, legend: [1, 2] } as never });
  const config = { ...free('a'), charts: [chart] };
  const patched = patchWidget(config, chart, {
    id: 'x',
    chartConfig: { tooltip: { showContent: false }, legend: [3] },
  });
  // Objects are merged, so `show` survives next to `showContent`, but a list is replaced as a
  // whole. The id in the patch is ignored, because places and layers refer to the old one.
  expect(patched.charts[0]).toMatchObject({
    id: 'a',
    chartConfig: { tooltip: { show: true, showContent: false }, legend: [3] },
  });
  expect(patchWidget(config, chart, { chartConfig: { legend: [1, 2] } })).toBe(config);
  const replaced = replaceWidget(config, chart, { type: 'Pie', measures: ['额'] });
  // Nothing of the old `chartConfig` is carried over to the other type; the id alone remains.
  expect(replaced.charts).toEqual([{ version: 2, id: 'a', type: 'Pie', measures: ['额'] }]);

  const panel = page({ panel: place(100, 100, 500, 500), a: place(10, 20, 50, 50, { parentId: 'panel' }) });
  const { layout } = replaceWidget(panel, panel.charts[0]!, { type: 'Bar' });
  // A 'Bar' can't hold widgets, so a is moved out to the page. Adding the corner of the panel, 100
  // + 10 and 100 + 20, keeps it where it was seen.
  expect(layout.items.a).toMatchObject({ x: 110, y: 120 });
  expect(layout.items.a).not.toHaveProperty('parentId');
});

test('what stood on a deleted tab stands on its neighbour', () => {
  const on = (slotId: string) => place(0, 0, 9, 9, { parentId: 'tabs', slotId });
  const config = page({ tabs: {}, x: on('a'), y: on('a'), z: on('b') });
  const { next, moved } = reassignSlot(config, 'tabs', 'a', 'b');
  // The first undefined belongs to the tabs widget itself, which stands in no slot; z was on 'b'
  // before and isn't reported as moved.
  expect([moved, Object.values(next.layout.items).map(({ slotId }) => slotId)]).toEqual([
    ['x', 'y'],
    [undefined, 'b', 'b', 'b'],
  ]);
  expect(reassignSlot(config, 'tabs', 'c', 'b')).toEqual({ next: config, moved: [] });
});

test('a lower page loses the guides that it no longer reaches, for good', () => {
  const guides = { horizontal: [100, 1500], vertical: [300] };
  const config = page({}, { canvas: { height: 2160, scaling: 'fill', guides, style: { padding: '8' } } });
  const lower = patchPage(config, { height: 1080, style: { background: '#fff' } });
  // The guide at 1500 lies below the new end at 1080 and is dropped. Vertical guides don't depend
  // on the height, and the new background joins the padding that was there.
  expect(lower.canvas).toEqual({
    height: 1080,
    scaling: 'fill',
    guides: { horizontal: [100], vertical: [300] },
    style: { padding: '8', background: '#fff' },
  });
  expect(patchPage(config, { height: 2160, width: Number.NaN, singleHeight: 0 })).toBe(config);
  const older = page({}, { guides: { hor_guides: ['10', 'x'], x: [5] } } as never);
  // The older form is read as well: '10' becomes a number, 'x' is left out, and the list under `x`
  // holds the vertical guides.
  expect(guidesOf(older)).toEqual({ horizontal: [10], vertical: [5] });
});

test('random commands keep list and picture together, and never write into the record before', () => {
  const start = readSetting(dashboards.find(({ id }) => id === 9001)!.setting);
  // A fixed seed makes each run choose the same commands, so a failure can be repeated. The first
  // step gives 7 * 48271 = 337897, and later products stay far below the limit of exact integers.
  let seed = 7;
  const random = (count: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % count;
  };
  // A command may find nothing to do: grouping across lists gives undefined, ungrouping a widget
  // without a group returns the page. `slice(1)` names at most one widget for deletion, so the
  // page isn't emptied too fast.
  const commands: ((config: DashboardConfig, ids: string[]) => DashboardConfig | undefined)[] = [
    (config, ids) => reorderLayers(config, ids, 'zIndex_top_one'),
    (config, ids) => reorderLayers(config, ids, 'zIndex_bottom'),
    (config, ids) => groupLayers(config, ids, `g${random(1000)}`),
    (config, ids) => ungroupLayers(config, entryOf(config, ids[0]!)).next,
    (config, ids) => copyEntries(config, ids).next,
    (config, ids) => removeWidgets(config, ids.slice(1)),
    (config, ids) => patchLayers(config, ids, { chartShow: random(2) === 0 }),
  ];
  let config = start;
  for (let step = 0; step < 150; step++) {
    const before = JSON.stringify(config);
    // Both draws can hit the same widget; the set below turns them into one id.
    const ids = [0, 1].map(() => String(config.charts[random(config.charts.length)]!.id));
    const next = commands[random(commands.length)]!(config, [...new Set(ids)]) ?? config;
    // The text taken before the command reveals any write into the old page, even deep inside a
    // shared node.
    expect(JSON.stringify(config)).toBe(before);
    config = next;
    const widgets = new Set(config.charts.map(({ id }) => String(id)));
    expect(new Set(Object.keys(config.layout.items))).toEqual(widgets);
    // Until a command has stored a tree the list is empty and there are no numbers to compare with
    // it.
    if (next.controlLayer.length === 0) continue;
    // This flattens the tree with a container before its contents and leaves out groups, which
    // have no place in `layout.items`.
    const listed = (list: readonly ControlLayerNode[]): string[] =>
      list.flatMap(({ id, children = [] }) => [...(widgets.has(id) ? [id] : []), ...listed(children)]);
    const order = listed(next.controlLayer).map((id) => Number(config.layout.items[id]!.zIndex));
    expect(order.length).toBe(widgets.size);
    // Read from top to bottom, the numbers never rise, across all levels of nesting.
    expect(order).toEqual(order.toSorted((a, b) => b - a));
  }
});

describe('two authors', () => {
  const titled = (config: DashboardConfig, id: string, text: string) => {
    const chart = config.charts.find((one) => one.id === id)!;
    return patchWidget(config, chart, { container: { title: { text } } });
  };
  // A title is preferred to the id, so one line of text shows both which widgets exist and whose
  // title won.
  const names = ({ charts }: DashboardConfig) =>
    charts.map(({ id, container }) => container?.title?.text || id).join(' ');

  test('keep what each has made, changed and moved', () => {
    const before = groupLayers(free('a', 'b', 'c', 'd'), ['a', 'b'], 'g')!;
    const added = (config: DashboardConfig, id: string) => addWidget(config, widget(id, 'Bar'), place(0, 0, 9, 9), id);
    const own = added(patchPlaces(titled(before, 'a', '甲'), ['c'], { x: 500 }), 'mine');
    const theirs = removeWidgets(added(titled(before, 'c', '丙'), 'theirs'), ['d']);
    const { value, clashes } = joinDashboards(before, own, theirs);
    // Both changed c, but in different parts: one its place, the other its title. That is no
    // clash, and both changes survive. The deletion of d holds because the own side left it
    // untouched.
    expect([clashes, names(value), value.layout.items.c]).toMatchObject([[], '甲 b 丙 theirs mine', { x: 500 }]);
    expect(layers(value)).toBe('theirs mine c g(b a)');
    // Writing the tree back changes nothing, which proves that numbers and tree of the joined page
    // are settled already.
    expect(withLayers(value, layersOf(value))).toEqual(value);
  });

  test('hear which widgets both have changed, and the own work counts there alone', () => {
    const before = titled(free('a', 'b', 'c'), 'b', 'B');
    const own = titled(titled(before, 'a', '甲'), 'b', '乙');
    // This covers two kinds of conflict: a has two different titles, and b is deleted here while
    // the own side renamed it.
    const theirs = removeWidgets(titled(titled(before, 'a', 'A'), 'c', 'C'), ['b']);
    const { value, clashes } = joinDashboards(before, own, theirs);
    // The own '甲' wins, and b comes back because a change counts more than a deletion by the other
    // side. It is reported as 'B', the title it had before either edit.
    expect([clashes, names(value)]).toEqual([['甲', 'B'], '甲 乙 C']);
  });

  test('never part a widget from its data or its container', () => {
    const source = (id: number) => ({ id, name: `表${id}`, type: 2 });
    const before = page({ panel: {}, a: {} }, { data: { dataConfig: [source(1), source(2)] } });
    const bound = { ...widget('mine', 'Bar'), option: { dataConfig: { data_id: 2, data_name: '表2' } } } as never;
    const own = addWidget(before, bound, { ...place(0, 0, 9, 9), parentId: 'panel' }, 'mine');
    // The other author deletes the panel and swaps source 2 for source 3, which takes away both
    // things that the new widget depends on.
    const theirs = { ...removeWidgets(before, ['panel']), data: { dataConfig: [source(1), source(3)] } };
    const { value } = joinDashboards(before, own, theirs);
    // Source 2 returns because the widget is bound to it, next to the 3 that was added.
    expect(value.data.dataConfig.map(({ id }) => id).toSorted()).toEqual([1, 2, 3]);
    // The panel stays deleted, and the widget stands at the top level instead of vanishing with
    // it.
    expect(layers(value).split(' ').toSorted()).toEqual(['a', 'mine']);
  });
});
