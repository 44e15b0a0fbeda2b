/*
 * Drives a dashboard canvas in a real browser and compares what is seen on the screen with what
 * stands in its record. A test opens a canvas in a shared host element, waits until it is ready,
 * sends pointer, key or drop events, and then reads boxes, selection, configuration and change
 * events. Screen pixels and units of the page differ by the scale of the canvas, so most distances
 * are converted between the two. The canvases opened are kept in a list, which the cleanup after a
 * test empties and destroys before the host goes. Requests for data get empty answers unless a
 * test passes its own.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { untilIdle } from '../../../e2e/kit/quiet';
import { staticPath } from '../../../e2e/kit/staticFiles';
import { dashboards } from '../../../sample-server/data/reports';
import { place, widget } from '../../../sample-server/data/reports/records';
import { createDefaultVisualTheme } from '../../charts/core/theme/dashboardPresets';
import type { ControlLayerNode, DashboardConfig } from '../../contracts/dashboard';
import { h } from '../../widgets/base/h';
import { expectNoLeaks } from '../../widgets/base/leakCheck';
import { readSetting } from '../records/read';
import type { CanvasOptions } from './contracts';
import { DashboardCanvas } from './DashboardCanvas';
import { layersOf } from './edits/layers';

let host: HTMLElement;
const canvases: DashboardCanvas[] = [];
/**
 * One mock serves the canvases of these tests. Clearing it between tests forgets its calls but
 * keeps this empty answer.
 */
const request = vi.fn(async () => ({ columns: [], data: [] }));

/**
 * Taken before fetch is stubbed, or the stub would call itself. It is bound because the browser's
 * fetch refuses to run on another object than its window.
 */
const readFile = window.fetch.bind(window);

beforeEach(async () => {
  // The viewport has to be larger than the host of 1000 by 600: elementFromPoint, on which the
  // gestures rest, finds nothing outside it.
  await page.viewport(1100, 700);
  // Static files are really loaded. Other addresses get an answer without columns, so no test
  // depends on a server.
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) =>
    String(address).startsWith(staticPath) ? readFile(address, init) : Response.json({ columns: [] }),
  );
  host = document.createElement('div');
  host.style.cssText = 'width: 1000px; height: 600px';
  document.body.append(host);
});
afterEach(() => {
  // Taking the canvases out of the list while going through it leaves it empty for the next test.
  // They are destroyed while their host is still in the document.
  for (const canvas of canvases.splice(0)) canvas.destroy();
  host.remove();
  request.mockClear();
  vi.unstubAllGlobals();
});

/**
 * The options are spread last and so win over the defaults. A test that passes its own config
 * there gets that very record into the canvas, and the one read from the first argument is
 * dropped.
 */
function open(config: Partial<DashboardConfig>, options: CanvasOptions = {}): DashboardCanvas {
  const canvas = new DashboardCanvas(host, {
    biDataConfigWithData: request,
    staticPath,
    config: readSetting({ version: 2, ...config }),
    ...options,
  });
  canvases.push(canvas);
  return canvas;
}

const three: Partial<DashboardConfig> = {
  charts: ['a', 'b', 'c'].map((id) => widget(id, 'Clock')),
  layout: {
    mode: 'free',
    items: { a: place(0, 0, 200, 100), b: place(300, 0, 200, 100), c: place(600, 0, 200, 100) },
  },
};

/** The middle of a widget on the screen. */
function middleOf(canvas: DashboardCanvas, id: string): { x: number; y: number } {
  // The box of a turned element is larger than the element but has the same middle, so this holds
  // for rotated widgets too.
  const { left, top, width, height } = canvas.getControlElement(id)!.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
}

/** Presses at a point and goes so far on the screen. */
function drag({ x, y }: { x: number; y: number }, right: number, down: number, more: PointerEventInit = {}): void {
  // Dispatching is synchronous: when a drag returns, its listeners have run, and a test can read
  // the result at once.
  const send = (type: string, target: EventTarget, clientX: number, clientY: number) =>
    target.dispatchEvent(
      new PointerEvent(type, { clientX, clientY, pointerId: 1, isPrimary: true, bubbles: true, ...more }),
    );
  // The press goes to whatever lies on top at that point, as a real one would, so a handle or
  // another widget above the wanted one takes it. Moves and release go to the document, since a
  // pointer leaves the element where it began.
  send('pointerdown', document.elementFromPoint(x, y)!, x, y);
  // The way is made in two moves. A gesture must therefore measure from its start and not add up
  // whole distances, and tests can see that several moves still make one change.
  send('pointermove', document, x + right / 2, y + down / 2);
  send('pointermove', document, x + right, y + down);
  send('pointerup', document, x + right, y + down);
}

test('a dragged widget goes where the pointer goes, in one step that the earlier record takes back', async () => {
  const canvas = open(three);
  const changed = vi.fn();
  canvas.on('change', changed);
  // The listener is added after the canvas was made, which works because the canvas tells that it
  // is ready only later.
  await new Promise<void>((resolve) => canvas.on('ready', resolve));
  const before = canvas.getConfig();
  const from = middleOf(canvas, 'b');
  drag(from, 50, 100);
  // The scale is in percent, so this is the number of page units for one screen pixel. At a scale
  // of 50 it is 2, and a drag by 50 and 100 pixels would lead from (300, 0) to (400, 200).
  const by = 100 / canvas.getScale();
  expect(canvas.getControl('b')!.layout).toMatchObject({ x: 300 + 50 * by, y: 100 * by });
  expect(middleOf(canvas, 'b')).toEqual({ x: from.x + 50, y: from.y + 100 });
  // Press, two moves and release are a single change, told with the configuration as it is
  // afterwards.
  expect(changed).toHaveBeenCalledExactlyOnceWith({ kind: 'move', chartIds: ['b'] }, canvas.getConfig());
  expect(canvas.getSelection()).toMatchObject({ ids: ['b'], chartId: 'b' });
  canvas.load(before);
  expect([canvas.getConfig(), middleOf(canvas, 'b')]).toEqual([before, from]);
  // Still one call: loading a record is not told as a change.
  expect(changed).toHaveBeenCalledOnce();
});

const ready = (canvas: DashboardCanvas) => new Promise<void>((resolve) => canvas.on('ready', resolve));
/**
 * Finds the first grip with this name, so a widget must be selected first. Grip 3 is the lower
 * right corner and 7 the one opposite. Places are measured anew at each call, because grips go
 * along with their widget.
 */
const handle = (name: string) => {
  const { left, top, width, height } = host.querySelector(`[data-grip="${name}"]`)!.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
};
/**
 * A drag over no distance. It still sends its moves, so a canvas must not take a move without a
 * distance for a change; no click event of the browser is sent.
 */
const click = (at: { x: number; y: number }, more: PointerEventInit = {}) => drag(at, 0, 0, more);
/**
 * Sent from the body, as when nothing has the focus, and cancelable, so that the canvas can keep
 * the browser from its own reaction.
 */
const press = (key: string, more: KeyboardEventInit = {}) =>
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more }));

/** A panel with a chart and a row in it, and a chart beside it. */
const nested = (): Partial<DashboardConfig> => ({
  charts: [
    widget('panel', 'PanelContainer'),
    widget('row', 'FlexContainer'),
    ...['a', 'b', 'c', 'd'].map((id) => widget(id, 'Clock')),
  ],
  layout: {
    mode: 'free',
    items: {
      panel: place(100, 100, 900, 700),
      row: place(0, 300, 800, 200, { parentId: 'panel', slotId: 'content' }),
      a: place(0, 0, 200, 100, { parentId: 'panel', slotId: 'content' }),
      b: place(0, 0, 200, 100, { parentId: 'row', slotId: 'content', order: 0 }),
      c: place(0, 0, 200, 100, { parentId: 'row', slotId: 'content', order: 1 }),
      d: place(1200, 100, 200, 100),
    },
  },
});

describe.each([50, 150])('at a zoom of %i %%, scrolled', (zoom) => {
  test('widgets are moved, sized and turned under the pointer, in a panel too, and come back to the pixel', async () => {
    // Far from the lines at which they would be caught.
    const items = {
      panel: place(100, 100, 900, 700),
      a: place(50, 300, 200, 100, { parentId: 'panel', slotId: 'content' }),
      d: place(1200, 100, 200, 100),
    };
    const charts = [widget('panel', 'PanelContainer'), widget('a', 'Clock'), widget('d', 'Clock')];
    const canvas = open({ charts, layout: { mode: 'free', items } }, { type: 2, canvasScale: zoom });
    await ready(canvas);
    // With the view scrolled, positions on the screen and on the page differ by an offset as well
    // as by the scale, and a mix-up of the two would show.
    host.querySelector('.lm-canvas_view')!.scrollTo(60, 60);
    const scale = zoom / 100;
    const changed = vi.fn();
    canvas.on('change', changed);
    for (const id of ['d', 'a']) {
      // Brings the widget into the viewport first, as the press needs an element under its point.
      canvas.getControlElement(id)!.scrollIntoView({ block: 'center', inline: 'center' });
      const [from, { x, y }] = [middleOf(canvas, id), canvas.getControl(id)!.layout!];
      // Distances are chosen in page units and multiplied by the scale: at 50 percent, 57 units
      // are 28.5 pixels on the screen. The layout must then grow by exactly 57, also in the panel,
      // where positions count from the panel.
      drag(from, 57 * scale, 77 * scale);
      expect(middleOf(canvas, id)).toEqual({ x: from.x + 57 * scale, y: from.y + 77 * scale });
      expect(canvas.getControl(id)!.layout).toMatchObject({ x: x! + 57, y: y! + 77 });
      const corner = handle('3');
      drag(corner, 47 * scale, 13 * scale);
      // The lower right corner changes only the size: 200 + 47 = 247 and 100 + 13 = 113, while the
      // upper left corner stays where the move has put it.
      expect(canvas.getControl(id)!.layout).toMatchObject({ x: x! + 57, y: y! + 77, width: 247, height: 113 });
      expect(handle('3').x).toBeCloseTo(corner.x + 47 * scale, 0);
      // The pointer ends level with the middle of the widget and far to its right. Seen from the
      // middle it then points straight to the right, a quarter turn from the top, hence 90
      // degrees.
      drag(handle('turn'), 5000, middleOf(canvas, id).y - handle('turn').y);
      expect(canvas.getControl(id)!.layout!.rotate).toBe(90);
    }
    expect(changed.mock.calls.map(([{ kind, chartIds }]) => [kind, ...chartIds])).toEqual(
      ['d', 'a'].flatMap((id) => ['move', 'resize', 'rotate'].map((kind) => [kind, id])),
    );
    const seen = () => ['panel', 'a', 'd'].map((id) => canvas.getControlElement(id)!.getBoundingClientRect().toJSON());
    const before = seen();
    // A clone is loaded, so the picture has to come from the values in the record and cannot rest
    // on its objects being the same ones.
    canvas.load(structuredClone(canvas.getConfig()));
    expect(seen()).toEqual(before);
  });
});

test('the columns of a table are dragged as for readers, and stay as wide; the table stays where it is', async () => {
  const columns = ['大区', '城市'];
  const orders = widget('orders', 'BaseTable', {
    measures: columns.map((name) => ({ field: name, name, uuid: name, type: 3 as const })),
    option: { dataConfig: { data_id: 1 } },
  });
  const rows = Array.from({ length: 90 }, (_, row) => [`大区${row}`, `城市${row}`]);
  const canvas = open(
    { charts: [orders], layout: { mode: 'free', items: { orders: place(100, 100, 600, 400) } } },
    { type: 2, canvasScale: 50, biDataConfigWithData: async () => ({ columns, data: rows }) },
  );
  await ready(canvas);
  const changed = vi.fn();
  canvas.on('change', changed);
  // The table is drawn after its data has come, so its parts are waited for and not just looked
  // up.
  const part = (selector: string) => vi.waitUntil(() => host.querySelector<HTMLElement>(`.lm-table-v2__${selector}`));
  const at = async (selector: string) => {
    const { left, top, width, height } = (await part(selector)).getBoundingClientRect();
    return { x: left + width / 2, y: top + height / 2 };
  };
  await part('cell');
  drag(await at('resize[data-lm-table-resize-column="0"]'), 30, 0);
  expect(changed).toHaveBeenCalledExactlyOnceWith({ kind: 'controlUpdate', chartIds: ['orders'] }, canvas.getConfig());
  const { chart, layout } = canvas.getControl('orders')!;
  expect(layout).toMatchObject({ x: 100, y: 100 });
  const widths = (chart.chartConfig.basic as { widthCols: string[] }).widthCols.map(Number.parseFloat);
  // At a scale of 50, a drag of 30 pixels is 60 units, a tenth of the table's 600. Two columns of
  // 50 percent each become 60 and 40: what one gains the other gives, and the whole keeps its
  // width.
  expect(widths.map(Math.round)).toEqual([60, 40]);
  expect(host.textContent).toContain('大区0');
  drag(await at('scrollbar--vertical .lm-table-v2__scrollbar-thumb'), 0, 40);
  // Only the first row has this text, as no other row number begins with 0. When it is gone, the
  // table has scrolled and no longer keeps that row in the document.
  await expect.poll(() => host.textContent).not.toContain('大区0');
  // Scrolling changes what is seen but not the record, so the resize stays the only change.
  expect(changed).toHaveBeenCalledOnce();
});

test('in a turned panel widgets follow the pointer too', async () => {
  const charts = [widget('panel', 'PanelContainer'), widget('a', 'Clock')];
  const items = {
    panel: place(300, 100, 900, 700, { rotate: 30 }),
    a: place(300, 200, 200, 100, { parentId: 'panel', slotId: 'content', rotate: 15 }),
  };
  const canvas = open({ charts, layout: { mode: 'free', items } }, { type: 2, canvasScale: 60 });
  await ready(canvas);
  // Sines and cosines leave fractions that a browser may round, so places in a turned panel are
  // compared within 1.5 pixels instead of exactly.
  const isNear = (a: { x: number; y: number }, b: { x: number; y: number }) => Math.hypot(a.x - b.x, a.y - b.y) < 1.5;
  const from = middleOf(canvas, 'a');
  drag(from, 37, 66);
  expect(isNear(middleOf(canvas, 'a'), { x: from.x + 37, y: from.y + 66 })).toBe(true);
  // Both corners are noted before the resize. In a turned widget, a new size also shifts the
  // middle around which it turns, so the position has to be corrected for corner 7 to hold still
  // while 3 follows the pointer.
  const [first, last] = [handle('7'), handle('3')];
  drag(last, 20, 40);
  expect(isNear(handle('7'), first) && isNear(handle('3'), { x: last.x + 20, y: last.y + 40 })).toBe(true);
  expect(canvas.getControl('a')!.layout).toMatchObject({ parentId: 'panel', rotate: 15 });
  // Out of the panel and back, it is seen as before.
  const { panel } = items;
  const inside = middleOf(canvas, 'a');
  const { width, height } = canvas.getControl('a')!.layout!;
  // The distance that brings the middle to 930 pixels right of the page's left edge. Unturned, the
  // panel would end at (300 + 900) * 0.6 = 720 pixels, so this lies outside with room for the
  // turn.
  const out = { x: canvas.reportInstance!.mainEl.box().left + 930 - inside.x, y: 0 };
  drag(inside, out.x, out.y);
  expect(isNear(middleOf(canvas, 'a'), { x: inside.x + out.x, y: inside.y })).toBe(true);
  // On the page itself nothing turns the widget any more, so it takes over the angle of the panel
  // to look the same: 15 + 30 = 45. Dropped back into the panel, it has 15 again.
  expect(canvas.getControl('a')!.layout).toMatchObject({ width, height, rotate: 15 + panel.rotate! });
  drag(middleOf(canvas, 'a'), -out.x, -out.y);
  expect(isNear(middleOf(canvas, 'a'), inside)).toBe(true);
  expect(canvas.getControl('a')!.layout).toMatchObject({ parentId: 'panel', width, height, rotate: 15 });
});

test('a widget is dropped into a panel, out of it, and before another one of a row', async () => {
  const canvas = open(nested());
  await ready(canvas);
  const changed = vi.fn();
  canvas.on('change', changed);
  // Shows the top level only, with the number of children. A widget that can have none gives
  // undefined, which JSON writes as null in a list.
  const layers = () =>
    JSON.stringify(canvas.getConfig().controlLayer.map(({ id, children }) => [id, children?.length]));
  const to = (id: string, target: { x: number; y: number }) => {
    const from = middleOf(canvas, id);
    drag(from, target.x - from.x, target.y - from.y);
  };
  const inPanel = middleOf(canvas, 'a');
  to('d', { x: inPanel.x + 150, y: inPanel.y });
  expect(canvas.getControl('d')!.layout).toMatchObject({ parentId: 'panel', slotId: 'content' });
  // The panel now counts its row, the first chart and the dropped one, and the dropped one has
  // left the top level.
  expect(layers()).toBe('[["panel",3]]');
  // Before the middle of the first one.
  const first = middleOf(canvas, 'b');
  to('d', { x: first.x - 10, y: first.y });
  // The place in a row is decided by the middles of its members: 10 pixels left of the first
  // middle means before it, and the others are numbered anew without gaps.
  expect(['d', 'b', 'c'].map((id) => canvas.getControl(id)!.layout!.order)).toEqual([0, 1, 2]);
  expect(middleOf(canvas, 'd').x).toBeLessThan(middleOf(canvas, 'b').x);
  const ground = canvas.reportInstance!.mainEl.box();
  to('d', { x: ground.right - 60, y: ground.bottom - 40 });
  // The key itself must be gone, not merely be undefined: a widget on the page has no parent in
  // its record.
  expect(canvas.getControl('d')!.layout).not.toHaveProperty('parentId');
  expect(layers()).toBe('[["d",null],["panel",2]]');
  expect(changed.mock.calls.map(([{ kind }]) => kind)).toEqual(['move', 'move', 'move']);
});

test('the buttons of a widget that is wider than the view are in sight, wherever that stands', async () => {
  host.style.width = '400px';
  const canvas = open({ ...three, layout: { mode: 'free', items: { a: place(0, 0, 1900, 300) } } });
  await ready(canvas);
  // Zooms in until the widget of 1900 units is far wider than the view of 400 pixels, so that its
  // own corners are often out of sight.
  for (let step = 0; step < 20; step++) canvas.scale_change('add');
  canvas.select('a');
  const view = canvas.el.querySelector('[role="application"]')!;
  // The left end, somewhere in between, and the right end: the browser cuts the last value down to
  // the furthest possible scroll.
  for (const left of [0, 700, view.scrollWidth]) {
    view.scrollLeft = left;
    // Scroll events come later than the change of scrollLeft, so the buttons need a moment to
    // follow.
    await vi.waitFor(() => {
      const { x, right } = page.getByTitle('Edit').element().getBoundingClientRect();
      expect([x > view.getBoundingClientRect().left, right < view.getBoundingClientRect().right]).toEqual([true, true]);
    });
  }
});

test('a group moves as a whole, but for what is locked; Escape takes a drag back', async () => {
  const canvas = open(nested());
  await ready(canvas);
  // The third widget stands inside the first. Both are selected, so a careless move would shift it
  // twice, once by itself and once with its panel.
  canvas.select(['panel', 'd', 'a']);
  canvas.updateControlLayerState('d', { chartLock: true });
  // Taken after the lock was set, so Escape must lead back to this state and not to the one before
  // the lock.
  const before = canvas.getConfig();
  const places = () => ['panel', 'd', 'a'].map((id) => middleOf(canvas, id));
  const start = places();
  const from = start[2]!;
  // The gesture is sent piece by piece here, because Escape has to come between a move and the
  // release, where the common drag leaves no gap.
  const move = (type: string, x: number, target: EventTarget = window) =>
    target.dispatchEvent(
      new PointerEvent(type, { clientX: x, clientY: from.y, pointerId: 1, isPrimary: true, bubbles: true }),
    );
  move('pointerdown', from.x, canvas.getControlElement('a')!);
  move('pointermove', from.x + 40);
  expect(places()[0]!.x).toBeCloseTo(start[0]!.x + 40, 0);
  press('Escape');
  // The release that follows Escape belongs to a drag that is over and must not put the widgets
  // down at the new place.
  move('pointerup', from.x + 40);
  expect([places(), canvas.getConfig()]).toEqual([start, before]);
  // What stands in the panel goes along with it, and no further.
  drag(from, 40, 0);
  const [panel, locked, inner] = places();
  // Both have gone 40 pixels. The inner one would be at 80 if its own move were added to that of
  // the panel.
  expect([panel!.x - start[0]!.x, inner!.x - start[2]!.x].map(Math.round)).toEqual([40, 40]);
  expect(locked).toEqual(start[1]);
});

test('clicks select widgets and whole groups, a double click the member, a frame all that it touches', async () => {
  const canvas = open({
    ...three,
    charts: [...three.charts!, widget('d', 'Clock')],
    layout: { mode: 'free', items: { ...three.layout!.items, d: place(0, 300, 200, 100) } },
  });
  await ready(canvas);
  canvas.select(['a', 'b']);
  // The ids come in the order of the layers, not in the order in which they were selected.
  expect([canvas.groupSelection(), canvas.getSelection().ids]).toEqual([true, ['b', 'a']]);
  const { chartGroupId } = canvas.getSelection();
  click(middleOf(canvas, 'c'));
  click(middleOf(canvas, 'a'), { shiftKey: true });
  // A click on a member stands for its group, so the group's id is in the list instead of those of
  // its members. The same click with Shift on something already selected takes it out again.
  expect(canvas.selectedLayers).toEqual(['c', chartGroupId]);
  click(middleOf(canvas, 'c'), { shiftKey: true });
  expect(canvas.getSelection()).toMatchObject({ chartGroupId, ids: ['b', 'a'], group: { id: chartGroupId } });
  canvas.getControlElement('a')!.dispatchEvent(new MouseEvent('dblclick', { bubbles: true }));
  expect(canvas.getSelection()).toMatchObject({ chartId: 'a', ids: ['a'], chartGroupId: null });

  canvas.updateControlLayerState('d', { chartLock: true });
  const ground = canvas.reportInstance!.mainEl.box();
  const corner = { x: ground.left + 2, y: ground.bottom - 2 };
  // The frame runs from the lower left corner of the page to the middle of the second widget,
  // (400, 50). It touches the first two widgets, which stand for their group, and the locked one,
  // which is left out. The third begins at 600 and is not reached.
  drag(corner, middleOf(canvas, 'b').x - corner.x, middleOf(canvas, 'b').y - corner.y);
  expect(canvas.selectedLayers).toEqual([chartGroupId]);
  click(corner);
  expect(canvas.getSelection().ids).toEqual([]);
  canvas.select(['nobody', 'c']);
  // Ids that belong to no widget are dropped from a selection, and the rest of it still counts.
  expect(canvas.getSelection().ids).toEqual(['c']);
});

test('texts with links and pages in frames are taken hold of like any widget', async () => {
  // The link takes pointer events by its own style, so it would be followed if nothing of the
  // canvas lay in the way.
  const txt = '<a href="#gone" style="display: block; height: 90px; pointer-events: auto">Link</a>';
  const charts = [
    widget('text', 'Richtext', { chartConfig: { chartBasic: { txt } } as never }),
    widget('frame', 'WebPage', { chartConfig: { chartBasic: { url: 'about:blank' } } as never }),
  ];
  const items = { text: place(0, 0, 400, 200), frame: place(500, 0, 400, 200) };
  const canvas = open({ charts, layout: { mode: 'free', items } });
  await ready(canvas);
  await untilIdle();
  for (const id of ['text', 'frame']) {
    const { x, y } = middleOf(canvas, id);
    // A real click is sent besides the drag, since pointer events made by script do not lead to
    // one. The hash staying empty shows that the link did not get it.
    (document.elementFromPoint(x, y) as HTMLElement).click();
    drag({ x, y }, 0, 150);
    expect([location.hash, canvas.getSelection().chartId]).toEqual(['', id]);
    expect(canvas.getControl(id)!.layout!.y).toBeGreaterThan(200);
  }
});

test('keys nudge, copy, hide and delete, and rest while somebody types', async () => {
  const confirmDelete = vi.fn(async () => true);
  const canvas = open(three, { confirmDelete });
  await ready(canvas);
  const changed = vi.fn();
  canvas.on('change', changed);
  canvas.select('b');
  press('ArrowRight');
  press('ArrowDown', { shiftKey: true });
  press('ArrowLeft', { ctrlKey: true });
  press('ArrowUp', { shiftKey: true });
  press('ArrowUp');
  // Right and Ctrl with Left cancel each other, as do the two presses with Shift. The last press
  // finds the widget at y 0 already, the upper edge, and changes nothing, so five presses give
  // four changes.
  expect(canvas.getControl('b')!.layout).toMatchObject({ x: 300, y: 0 });
  expect(changed).toHaveBeenCalledTimes(4);
  press('c', { ctrlKey: true });
  press('v', { ctrlKey: true });
  press('v', { ctrlKey: true });
  // Each paste stands 20 units further right and down than the one before: two of them lead from
  // (300, 0) to (340, 40). The selection has moved on to the newest copy.
  expect(canvas.getSelection().layout).toMatchObject({ x: 340, y: 40 });
  press('h', { ctrlKey: true });
  // Read after the copy was hidden: a hidden widget stays selected, or the second press could not
  // show it again.
  const copy = canvas.getSelection().chartId!;
  expect(canvas.getControlElement(copy)!.checkVisibility()).toBe(false);
  press('h', { ctrlKey: true });
  expect(canvas.getControlElement(copy)!.checkVisibility()).toBe(true);
  const field = document.createElement('input');
  document.body.append(field);
  // The event bubbles up to the document like any other, so the canvas has to look at where it
  // came from to leave it alone.
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Delete', bubbles: true }));
  field.remove();
  expect(confirmDelete).not.toHaveBeenCalled();
  press('Delete');
  // The question before deleting is answered asynchronously, so the widget is still there right
  // after the key.
  await expect.poll(() => canvas.getControl(copy)).toBeNull();
  expect(confirmDelete).toHaveBeenCalledExactlyOnceWith([expect.objectContaining({ id: copy })]);
});

test('the Tab key stops at the canvas and passes over what lies on it; Enter edits the selected widget', async () => {
  const canvas = open(three);
  await ready(canvas);
  const edited = vi.fn();
  canvas.on('editChart', edited);
  const [before, inside, after] = ['before', 'inside', 'after'].map((id) => h('button').attr('id', id).el);
  host.before(before!);
  host.after(after!);
  canvas.getControlElement('a')!.append(inside!);
  const way = [];
  for (const key of ['{Tab}', '{Tab}', '{Tab}', '{Tab}', '{Tab}']) {
    if (way.length === 0) before!.focus();
    await userEvent.keyboard(key);
    way.push(document.activeElement!.ariaLabel ?? document.activeElement!.id);
  }
  // The button inside the widget is missing from the way although it can have the focus. Only the
  // canvas and its own controls are stops.
  expect(way).toEqual(['Canvas', 'Height of the page', 'Zoom out', 'Zoom in', 'after']);
  // When the focus is already inside a widget, Tab leads on to the control after the canvas and
  // not to the next thing lying on it.
  inside!.focus();
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement!.ariaLabel).toBe('Height of the page');

  canvas.select('b');
  canvas.el.querySelector<HTMLElement>('[role="application"]')!.focus();
  await userEvent.keyboard('{Enter}');
  expect(edited.mock.calls).toMatchObject([[{ chart: { id: 'b' } }]]);
  // These two stand beside the host and not in it, so the cleanup after the test would leave them
  // in the document.
  before!.remove();
  after!.remove();
});

test('a palette entry falls where it is dropped, into a panel too; what nobody can read changes nothing', async () => {
  const canvas = open(nested());
  await ready(canvas);
  const changed = vi.fn();
  canvas.on('change', changed);
  const drop = (text: string, { x, y }: { x: number; y: number }) => {
    const dataTransfer = new DataTransfer();
    dataTransfer.setData('chart_params', text);
    const event = new DragEvent('drop', { dataTransfer, clientX: x, clientY: y, bubbles: true, cancelable: true });
    document.elementFromPoint(x, y)!.dispatchEvent(event);
  };
  const at = middleOf(canvas, 'a');
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Nothing at all, broken JSON, JSON without an object, an object without a type, and a type that
  // does not exist: each must fail without throwing and without a change.
  for (const text of ['', '{', 'null', '{"text":"?"}', '{"type":"Nothing"}']) drop(text, at);
  expect(changed).not.toHaveBeenCalled();
  drop('{"type":"Bar","text":"柱状图"}', at);
  expect(changed).toHaveBeenCalledOnce();
  const { layout, chart, chartId } = canvas.getSelection();
  expect(layout).toMatchObject({ parentId: 'panel', slotId: 'content' });
  expect(chart).toMatchObject({ type: 'Bar', container: { title: { text: '柱状图' } } });
  const { left, top } = canvas.getControlElement(chartId!)!.getBoundingClientRect();
  // A new widget has its upper left corner at the pointer, not its middle, and that holds inside a
  // panel as well. Less than a pixel of difference is left to rounding.
  expect([left - at.x, top - at.y].map((way) => Math.abs(way) < 1)).toEqual([true, true]);
});

test('tabs that are dropped into tabs return to their place in the list', async () => {
  const config = nested();
  const tabs = ['t1', 't2'].map((id) => widget(id, 'BiTabContainer'));
  const items = {
    ...config.layout!.items,
    d: place(50, 900, 90, 50),
    t1: place(0, 850, 300, 200),
    t2: place(400, 850, 300, 200),
  };
  const canvas = open({ ...config, charts: [...config.charts!, ...tabs], layout: { mode: 'free', items } });
  await ready(canvas);
  const told = vi.fn();
  canvas.on('updatelayer', told);
  const tree = layersOf(canvas.getConfig());
  // Rests on the order of the tree: later charts come first, so the second tabs lead, followed by
  // the first.
  const [t2, t1, ...others] = tree;
  const seen = () => canvas.getControlElement('d')!.getBoundingClientRect();
  const { x, y } = seen();
  // The tree as a layer list would hand it over after a drop: the second tabs and a chart are now
  // children of the first tabs.
  const next = [
    { ...t1!, children: [t2!, others.find(({ id }) => id === 'd')!] },
    ...others.filter(({ id }) => id !== 'd'),
  ];
  canvas.updateControlLayer(next);
  expect(told.mock.lastCall![0].map(({ id, children }: ControlLayerNode) => [id, children?.length])).toEqual([
    ['t2', 0],
    ['t1', 1],
    ['panel', 2],
  ]);
  expect([canvas.getControl('t2')!.layout!.parentId, canvas.getControl('d')!.layout!.parentId]).toEqual([
    undefined,
    't1',
  ]);
  // The chart gets a new parent, and with it a position that counts from there, but must not move
  // on the screen.
  expect([seen().x - x, seen().y - y].map(Math.round)).toEqual([0, 0]);
});

test('a look that is tried out stays over the page, whatever is edited meanwhile, and never enters the record', async () => {
  const canvas = open(three);
  await ready(canvas);
  const ground = () => canvas.reportInstance!.themeRuntime?.snapshot.dashboard.background;
  const theme = createDefaultVisualTheme();
  theme.overrides = { dashboard: { background: { type: 'color', color: '#123456' } } } as never;
  canvas.previewVisualTheme(theme);
  canvas.select('a');
  // An edit draws the page anew while the look is being tried out, which is where a preview could
  // get lost or slip into the record.
  canvas.updateSelectedLayout({ x: 7 });
  expect(ground()).toMatchObject({ color: '#123456' });
  expect(canvas.getConfig()).not.toHaveProperty('visualTheme');
  canvas.previewVisualTheme(null);
  // Ending the preview takes back the look alone: the edit made in the meantime is kept.
  expect([ground(), canvas.getControl('a')!.layout!.x]).toEqual([undefined, 7]);
  canvas.applyVisualTheme(theme);
  expect([ground(), canvas.getConfig().appearanceVersion]).toEqual([expect.objectContaining({ color: '#123456' }), 2]);
});

test('guides are pulled out of the rulers, stay at their place of the page, and go when they are dragged off it', async () => {
  const canvas = open({ ...three, canvas: { height: 2400, singleHeight: 800 } }, { type: 2, canvasScale: 50 });
  await ready(canvas);
  const guides = () => canvas.getConfig().canvas.guides;
  // Turns a place on the page into one on the screen. The box and the scale are read at each call,
  // since the test zooms and scrolls in between.
  const at = (x: number, y: number) => {
    const { left, top } = canvas.reportInstance!.mainEl.box();
    const scale = canvas.getScale() / 100;
    return { x: left + x * scale, y: top + y * scale };
  };
  const pull = (from: { x: number; y: number }, to: { x: number; y: number }) =>
    drag(from, to.x - from.x, to.y - from.y);
  const ruler = host.getBoundingClientRect();
  pull({ x: ruler.left + 200, y: ruler.top + 5 }, at(500, 250));
  pull({ x: ruler.left + 5, y: ruler.top + 200 }, at(700, 250));
  // The upper ruler gives a horizontal line, of which only the height counts, and the left ruler a
  // vertical one, of which only the distance from the left counts. The other coordinate of the
  // drop is not kept.
  expect(guides()).toEqual({ horizontal: [250], vertical: [700] });
  canvas.scale_change('add');
  host.querySelector('.lm-canvas_view')!.scrollTo(20, 30);
  const line = host.querySelector('.lm-canvas_guide.is-vertical')!.getBoundingClientRect();
  expect(line.left).toBeCloseTo(at(700, 0).x, 0);
  // A page of 2400 with 800 to a sheet is three sheets, and has breaks at 800 and 1600 but none at
  // its end.
  expect(host.querySelectorAll('.lm-canvas_break')).toHaveLength(2);
  // Let go 20 pixels left of the page, the guide is taken out. Its height there does not matter
  // for a vertical line.
  pull({ x: line.left, y: ruler.top + 300 }, { x: at(0, 0).x - 20, y: 100 });
  expect(guides()).toEqual({ horizontal: [250], vertical: [] });
  // A widget is caught by what is left.
  pull(middleOf(canvas, 'a'), at(1500, 303));
  expect(canvas.getControl('a')!.layout!.y).toBe(250);
});

test('the lower edge of the page is pulled and pressed down', async () => {
  const canvas = open({ ...three, canvas: { height: 500 } }, { type: 2, canvasScale: 50 });
  await ready(canvas);
  const changed = vi.fn();
  canvas.on('change', changed);
  const edge = host.querySelector<HTMLElement>('.lm-canvas_height')!;
  const { left, top, width, height } = edge.getBoundingClientRect();
  const before = middleOf(canvas, 'a');
  drag({ x: left + width / 2, y: top + height / 2 }, 0, 52);
  // At a scale of 50, 52 pixels are 104 units. 500 + 104 = 604 becomes 600, as the height goes in
  // steps of ten, and the widgets stay because only the lower edge moves.
  expect([canvas.getConfig().canvas.height, middleOf(canvas, 'a')]).toEqual([600, before]);
  edge.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowUp', bubbles: true }));
  expect([canvas.getConfig().canvas.height, edge.getAttribute('aria-valuenow')]).toEqual([590, '590']);
  expect(changed.mock.calls.map(([{ kind, keys }]) => [kind, keys])).toEqual([
    ['canvasUpdate', ['height']],
    ['canvasUpdate', ['height']],
  ]);
});

/** Where widgets are seen, and what lies over what. */
function picture(canvas: DashboardCanvas): string[] {
  const ids = canvas.getConfig().charts.map(({ id }) => String(id));
  // Elements are looked up by identity, which also leaves out those with the same class that are
  // not the element of a chart in the record.
  const boxes = new Map(ids.map((id) => [canvas.getControlElement(id)!, id]));
  const numberOf = (element: HTMLElement) => Number(element.style.zIndex);
  return [...host.querySelectorAll<HTMLElement>('.cube')]
    .filter((element) => boxes.has(element))
    .map((element, place) => ({ element, place }))
    .sort((a, b) => numberOf(a.element) - numberOf(b.element) || a.place - b.place)
    .map(({ element }) => {
      const { x, y, width, height } = element.getBoundingClientRect();
      return `${boxes.get(element)} ${[x, y, width, height].map(Math.round)} ${element.checkVisibility()}`;
    });
}

test('whatever is done to a dashboard, its earlier record brings the picture of then back', async () => {
  const config = readSetting(dashboards.find(({ id }) => id === 9001)!.setting);
  const canvas = open({}, { config });
  await ready(canvas);
  await untilIdle();
  const start = picture(canvas);
  const commands: (() => unknown)[] = [
    () => canvas.deleteSelection(),
    () => canvas.duplicateSelection(),
    () => canvas.groupSelection(),
    () => canvas.zIndex('zIndex_top'),
    () => canvas.updateSelectedLayout({ x: 10, width: 300 }),
    () => canvas.toggleSelectionShown(),
    () => canvas.reassignControlSlot('tabs', 'ranking', 'detail'),
    () => canvas.replaceControl(canvas.getSelection().ids[0]!, { type: 'Clock' }),
    () => drag(middleOf(canvas, 'trend'), 0, 250),
    () => drag(middleOf(canvas, 'orders'), 0, -250),
    () => canvas.updateCanvas({ height: 2000 }),
  ];
  const back = (earlier: DashboardConfig) => {
    canvas.load(earlier);
    return picture(canvas);
  };
  // Each command begins from the restored dashboard, so a failure belongs to that command, and its
  // source text is given as the message.
  for (const command of commands) {
    canvas.select(['revenue', 'count']);
    await command();
    // Compares identity: a command must put a new record in place of the loaded one. If it altered
    // that record itself, loading it again could not bring the old picture back.
    expect(canvas.getConfig(), String(command)).not.toBe(config);
    expect(back(config), String(command)).toEqual(start);
  }
  // Now the commands pile up without a load in between. Earlier ones may have deleted or replaced
  // the named widgets, so the first two that are there are selected instead.
  for (const command of commands) {
    canvas.select(
      canvas
        .getConfig()
        .charts.slice(0, 2)
        .map(({ id }) => id),
    );
    await command();
  }
  expect(back(config)).toEqual(start);
});

const samples = dashboards.filter(({ id }) => [9001, 9003].includes(id));
test.each(samples.map(({ name, setting }) => [name, setting] as const))(
  '%s comes back as it was loaded, and leaves nothing behind',
  async (_name, setting) => {
    const config = readSetting(setting);
    // Written out before the canvas gets the record. Were the canvas to alter it in place, a
    // comparison with the object itself would not notice; the text also shows a changed order of
    // keys.
    const text = JSON.stringify(config);
    await expectNoLeaks(async () => {
      const canvas = open({}, { config });
      await new Promise<void>((resolve) => canvas.on('ready', resolve));
      // The queries are waited for, so the second load comes after the answers and none is still
      // on its way when the canvas is destroyed.
      await canvas.reportInstance!.answered();
      canvas.load(config);
      expect(JSON.stringify(canvas.getConfig())).toBe(text);
      // Destroyed here so that the check for leaks sees the end of it. The canvas is still in the
      // list, so the cleanup destroys it a second time, which it has to bear.
      canvas.destroy();
    });
  },
);

test('canvases with one clipboard take widgets from each other', async () => {
  const clipboard = {};
  open(three, { clipboard }).select('b');
  await userEvent.keyboard('{Control>}c{/Control}');
  // Taken out of the list as well, and gone before the other canvas opens in the same host. What
  // was copied must therefore live in the shared clipboard object and not in the canvas.
  canvases.pop()!.destroy();
  const other = open({}, { clipboard });
  await userEvent.keyboard('{Control>}v{/Control}');
  const { charts, layout } = other.getConfig();
  // The record of the second canvas was empty, so the type and the width of 200 can only have come
  // from the copied widget.
  expect([charts.map(({ type }) => type), layout.items[charts[0]!.id]]).toMatchObject([['Clock'], { width: 200 }]);
});
