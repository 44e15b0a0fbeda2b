/*
 * Checks how the assistant's answers become dashboards: whole proposals, single changes of place
 * or settings, and the helpers for places, page height and merging. Small pages are built with
 * known boxes, so collisions can be worked out by hand. Several checks compare identity instead of
 * content, because widgets that a change doesn't touch must remain the same records.
 */
import { describe, expect, test } from 'vitest';
import { place, widget } from '../../../../sample-server/data/reports/records';
import type { DashboardConfig, LayoutItem } from '../../../contracts/dashboard';
import { readSetting } from '../../records/read';
import { expandCanvasHeightIfNeeded, normalizePreviewLayoutItem, PREVIEW_LAYOUT_GAP } from './layout';
import {
  buildDashboardLayoutPatchConfig,
  buildDashboardPropertyPatchConfig,
  buildPreviewConfig,
  mergePlainConfig,
} from './patches';
import { ensurePreviewDesignerConfig } from './preview';

/**
 * The ids choose the kind of widget: one that starts with "panel" becomes a container, the others
 * bars. Their order is also that of the charts, on which the checks by index rely.
 */
const page = (items: Record<string, LayoutItem>, more: Partial<DashboardConfig> = {}): DashboardConfig =>
  readSetting({
    version: 2,
    charts: Object.keys(items).map((id) => widget(id, id.startsWith('panel') ? 'PanelContainer' : 'Bar')),
    layout: { mode: 'free', items },
    ...more,
  });
/**
 * Only position and size. A wrong parent or zIndex wouldn't show here.
 */
const boxesOf = ({ layout }: DashboardConfig) =>
  Object.fromEntries(Object.entries(layout.items).map(([id, { x, y, width, height }]) => [id, [x, y, width, height]]));
const chart = (id: string, more: object = {}) => ({ ...widget(id, 'Bar'), ...more });

describe('a whole proposal', () => {
  const current = page(
    { a: place(0, 0, 100, 100) },
    {
      data: { dataConfig: [{ name: 'orders', type: 2, id: 1 }], apiConfig: { own: 1 } },
      toolbar: { show: true, items: ['print'] },
    },
  );

  test('is completed: places, names, data and what stands around the page', () => {
    // The third widget has an empty id and must get one, and the empty toolbar must not replace
    // that of the current dashboard.
    const answer = { designer_config: { charts: [chart('b'), chart('c'), chart('')], toolbar: {} } };
    const { charts, layout, data, toolbar, controlLayer } = ensurePreviewDesignerConfig(answer, current);
    const third = charts[2]!.id;
    // The middle part comes from the clock, so only the prefix and the index at the end can be
    // checked.
    expect(third).toMatch(/^ai_chart_.+_2$/);
    expect(Object.values(layout.items).map(({ x, y, width, height, zIndex }) => [x, y, width, height, zIndex])).toEqual(
      [
        [0, 0, 920, 320, 99],
        [960, 0, 920, 320, 100],
        [0, 360, 920, 320, 101],
      ],
    );
    expect([data, toolbar]).toEqual([current.data, current.toolbar]);
    expect(controlLayer).toHaveLength(3);
  });

  test('of a dashboard that names the kind of its report is taken for a dashboard', () => {
    // The answer has both a list of charts and a "config" that isn't a dashboard. The charts must
    // win, or the proposal would have no widgets.
    const made = { ...current, charts: [chart('a'), chart('b')], config: { reportType: 3 } };
    expect(buildPreviewConfig(current, made, { preview_update_mode: 'full' })?.charts.map(({ id }) => id)).toEqual([
      'a',
      'b',
    ]);
    expect(ensurePreviewDesignerConfig({ designer_config: made }, current).charts).toHaveLength(2);
  });

  test('has the kind of look that the dashboard has', () => {
    // The same answer is given twice. Its look is dropped where the dashboard at hand has no
    // visual theme and kept where it has one: the dashboard decides, not the answer.
    const visualTheme = { version: 1, presetId: 'classic-dark' };
    const answer = { charts: [], appearanceVersion: 2, visualTheme };
    expect(ensurePreviewDesignerConfig(answer, current)).not.toHaveProperty('visualTheme');
    const themed = { ...current, appearanceVersion: 2 };
    expect(ensurePreviewDesignerConfig(answer, themed)).toMatchObject({ appearanceVersion: 2, visualTheme });
  });

  test('leaves the widgets alone that it gives back as they were', () => {
    const filter = widget('region', 'TextDropDown', { container: { title: { show: true, text: 'Region' } } });
    const filtered = { ...current, charts: [filter] };
    // The first widget equals the known one as JSON, so its title isn't brought into form. The
    // copy with another id counts as new, and its title gets a label position.
    const next = ensurePreviewDesignerConfig({ charts: [filter, { ...filter, id: 'city' }] }, filtered);
    expect(next.charts.map(({ container }) => container.title?.labelPosition)).toEqual([undefined, 'left']);
  });

  test('moves new widgets apart, and leaves what lies on another one on purpose', () => {
    // Both start at the same point, so zIndex decides the order: b is placed first, and c moves
    // below it to 300 + 16 = 316.
    const overlapping = {
      charts: [chart('b'), chart('c')],
      layout: { items: { b: place(0, 0, 500, 300, { zIndex: 1 }), c: place(0, 0, 500, 300, { zIndex: 2 }) } },
    };
    expect(boxesOf(ensurePreviewDesignerConfig(overlapping, current)).c).toEqual([
      0,
      300 + PREVIEW_LAYOUT_GAP,
      500,
      300,
    ]);
    // Proposed against itself, nothing has moved. So nothing gives way, and the title stays on its
    // picture.
    const titled = page({ picture: place(0, 0, 500, 300), title: place(20, 20, 200, 40) });
    expect(boxesOf(ensurePreviewDesignerConfig(titled, titled))).toEqual(boxesOf(titled));
  });
});

// In the second row, half of the width 600 gives x = 300, and 600 - 48 gives the width 552. In the
// third, -5 is raised to 0, the height 20 to the least of 50, and zIndex is 99 + 2.
test.each([
  [{}, 0, 1920, [0, 0, 920, 320, 99]],
  [{}, 1, 600, [300, 0, 552, 320, 100]],
  [{ left: 10.4, top: -5, w: '80', h: 20 }, 2, 1920, [10, 0, 80, 50, 101]],
  [{ position: { x: 7, y: 8 }, size: { width: 90, height: 91 }, zIndex: 3 }, 0, 1920, [7, 8, 90, 91, 3]],
])('a place given as %o', (item, index, width, expected) => {
  const { x, y, width: w, height, zIndex } = normalizePreviewLayoutItem(item, index, width);
  expect([x, y, w, height, zIndex]).toEqual(expected);
});

test('the page grows by what stands on it', () => {
  // The widget ends at 1500 + 400 = 1900, below the page of 1080, so the height becomes 1900 + 60.
  // The old height is kept as that of a single page.
  const grown = expandCanvasHeightIfNeeded(page({ a: place(0, 1500, 100, 400) }, { canvas: { height: 1080 } }));
  expect(grown.canvas).toEqual({ height: 1960, singleHeight: 1080 });
  // The inner widget's y counts from its container, so 3000 must not stretch the page. The panel
  // ends at 500, within the usual height, and no height is written.
  const inside = page({ panel: place(0, 0, 500, 500), a: place(0, 3000, 10, 10, { parentId: 'panel' }) });
  expect(expandCanvasHeightIfNeeded(inside).canvas.height).toBeUndefined();
});

describe('a single change', () => {
  // The title lies on the picture from the start, which allows it to stay there when it moves.
  // "inner" is placed within the panel, so it takes no part in collisions on the page.
  const config = page({
    picture: place(0, 0, 500, 300),
    title: place(20, 20, 200, 40),
    panel: place(600, 0, 500, 300),
    inner: place(0, 0, 100, 100, { parentId: 'panel' }),
    moved: place(0, 400, 200, 100),
  });

  test('of a place moves that widget alone, and it gives way to the others', () => {
    // At y = 100 it would cover the picture, which ends at 300, so it goes down to 316 and keeps
    // its new x.
    const next = buildDashboardLayoutPatchConfig(config, { moved: { x: 100, y: 100 } })!;
    expect(boxesOf(next)).toEqual({ ...boxesOf(config), moved: [100, 300 + PREVIEW_LAYOUT_GAP, 200, 100] });
    // The same record, not an equal one: a widget that doesn't give way isn't rewritten.
    expect(next.layout.items.picture).toBe(config.layout.items.picture);
    // It may stay on what it lay on, and edges may touch.
    expect(boxesOf(buildDashboardLayoutPatchConfig(config, { title: { x: 60 } })!).title).toEqual([60, 20, 200, 40]);
    // It starts just where the picture ends. Touching edges are no overlap, so no gap is added.
    expect(boxesOf(buildDashboardLayoutPatchConfig(config, { moved: { y: 300 } })!).moved).toEqual([0, 300, 200, 100]);
  });

  test('of settings leaves all other widgets the same records', () => {
    const color = { chartConfig: { color: ['red'] } };
    const next = buildDashboardPropertyPatchConfig(config, { charts: [{ id: 'moved', ...color }] })!;
    expect(next.charts.map((one, index) => one === config.charts[index])).toEqual([true, true, true, true, false]);
    expect(next.charts[4]).toEqual({ ...config.charts[4], ...color });
  });

  test('of widgets that do not exist changes nothing', () => {
    // One of the two exists. The whole patch must still be refused, not applied by half.
    const patch = { charts: [{ id: 'moved' }, { id: 'lost' }] };
    expect(buildDashboardPropertyPatchConfig(config, patch, ['moved', 'lost'])).toBeUndefined();
    expect(buildDashboardLayoutPatchConfig(config, { lost: { x: 1 } })).toBeUndefined();
    expect(buildPreviewConfig(config, patch, { chart_ids: ['lost'] })).toBeUndefined();
  });

  test('may come with a preview that names its widgets', () => {
    // The preview has no places of its own, so the one in the meta data is used.
    const preview = { charts: [{ id: 'moved', type: 'Line' }], layout: { items: {} } };
    const meta = { modified_chart_ids: ['moved'], modified_layout_items: { moved: { x: 30 } } };
    const next = buildPreviewConfig(config, preview, meta)!;
    expect([next.charts.length, next.charts[4]!.type, next.layout.items.moved!.x]).toEqual([5, 'Line', 30]);
    // With all widgets and a new one it is a whole dashboard.
    const whole = { charts: [...config.charts, chart('new')], layout: config.layout };
    // As a single change this fails, since "new" is unknown. The answer holds the five known
    // widgets as well, so it may replace the dashboard without losing one.
    expect(buildPreviewConfig(config, whole, { chart_ids: ['new'] })!.charts).toHaveLength(6);
  });
});

test('records are merged at any depth, lists replaced, and nothing reaches beyond them', () => {
  expect(mergePlainConfig({ a: [1, 2], s: { x: 1 } }, { a: [3], s: { y: 2 } })).toEqual({ a: [3], s: { x: 1, y: 2 } });
  // JSON.parse makes "__proto__" a key of its own, where a literal would set the prototype and
  // leave nothing to merge.
  mergePlainConfig({}, JSON.parse('{"__proto__": {"polluted": true}}'));
  expect({}).not.toHaveProperty('polluted');
});
