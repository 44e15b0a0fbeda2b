/*
 * Tests the layer list against a real canvas in a browser, with real layout and pointer events.
 * Before each test the page gets a canvas and a panel side by side, which afterwards are destroyed
 * and removed. The helpers read rows by their visible text and act on them through clicks, typing
 * and made-up pointer events. The expectations then look at both sides: the order and marks of the
 * rows, and what the canvas reports about its widgets and selection.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { staticPath } from '../../../../e2e/kit/staticFiles';
import { place, widget } from '../../../../sample-server/data/reports/records';
import type { LayoutItem } from '../../../contracts/dashboard';
import { setConfig } from '../../../widgets/base/config';
import { expectNoLeaks } from '../../../widgets/base/leakCheck';
import { readSetting } from '../../records/read';
import { DashboardCanvas } from '../DashboardCanvas';
import { layersOf } from '../edits/layers';
import { LayerPanel } from './LayerPanel';

let host: HTMLElement;
let canvas: DashboardCanvas;
let panel: LayerPanel;

const on = (parentId: string, slotId = 'content') => ({ parentId, slotId });
/**
 * The tests rely on these places: a and b lie below the panel, which is 400 high, and second lies
 * on the tab that is closed at first.
 */
const items: Record<string, LayoutItem> = {
  panel: place(0, 0, 600, 400),
  inner: place(0, 0, 100, 100, on('panel')),
  tabs: place(700, 0, 600, 400),
  second: place(0, 0, 100, 100, on('tabs', 'two')),
  a: place(0, 500, 100, 100),
  b: place(200, 500, 100, 100),
};
const typeOf = (id: string) => ({ panel: 'PanelContainer', tabs: 'BiTabContainer' })[id] ?? 'Label';
const biTabConfig = { items: ['one', 'two'].map((id, order) => ({ id, title: id, order })), defaultActiveId: 'one' };
const charts = Object.keys(items).map((id) =>
  widget(id, typeOf(id), {
    container: { title: { text: `Layer ${id}` } },
    ...(id === 'tabs' && { chartConfig: { biTabConfig } }),
  } as never),
);

function open(): void {
  canvas = new DashboardCanvas(host.querySelector<HTMLElement>('main')!, {
    staticPath,
    config: readSetting({ version: 2, charts, layout: { mode: 'free', items } }),
  });
  panel = new LayerPanel(canvas, { branches: true });
  host.querySelector('aside')!.append(panel.el);
}

beforeEach(async () => {
  await page.viewport(1100, 700);
  setConfig({ language: 'en' });
  host = document.createElement('div');
  // High enough for all six rows of 30 pixels, since a row out of view may have no element for the
  // helpers to find.
  host.style.cssText = 'display: flex; height: 500px';
  host.innerHTML = '<main style="width: 700px"></main><aside style="width: 240px"></aside>';
  document.body.append(host);
  open();
});
afterEach(() => {
  panel.destroy();
  canvas.destroy();
  host.remove();
});

const rows = () => [...panel.el.querySelectorAll<HTMLElement>('.lm-layers_row')];
/**
 * Shortens Layer a to a; a name without that prefix comes back whole.
 */
const names = () => rows().map((row) => row.querySelector('.lm-layers_name')?.textContent?.replace('Layer ', ''));
/**
 * Compares the full text of the row, so a renamed layer is no longer found under its id.
 */
const row = (name: string) => rows().find(({ textContent }) => textContent === `Layer ${name}`)!;
const act = (name: string, action: string) => row(name).querySelector<HTMLElement>(`[data-action=${action}]`)!.click();
const search = (text: string) => userEvent.fill(panel.el.querySelector('input')!, text);

/** Drags a row to a height of another one, from 0 to 1. */
function drag(name: string, target: string, share: number): void {
  const [from, to] = [row(name), row(target)].map((element) => element.getBoundingClientRect());
  const send = (type: string, clientY: number, element: EventTarget = window) =>
    element.dispatchEvent(
      new PointerEvent(type, { clientX: from!.left + 60, clientY, pointerId: 1, isPrimary: true, bubbles: true }),
    );
  send('pointerdown', from!.top + 5, row(name).querySelector('.lm-layers_name')!);
  const end = to!.top + to!.height * share;
  send('pointermove', end);
  send('pointerup', end);
}

test('layers are dragged before, after and into others, also when their group is folded or found by a search', async () => {
  // The topmost layer comes first, so the list runs against the order of the charts, with the
  // content of a container right below it.
  expect(names()).toEqual(['b', 'a', 'tabs', 'second', 'panel', 'inner']);
  const changed = vi.fn();
  canvas.on('change', changed);
  // Labels take no layers, so only the halves count: 0.9 puts b after a, and 0.4 puts it before.
  drag('b', 'a', 0.9);
  expect(names().slice(0, 2)).toEqual(['a', 'b']);
  drag('b', 'a', 0.4);
  expect(names().slice(0, 2)).toEqual(['b', 'a']);
  act('panel', 'fold');
  expect(names()).toEqual(['b', 'a', 'tabs', 'second', 'panel']);
  // The middle of a folded container means inside, and the drop unfolds it, so inner and a both
  // appear.
  drag('a', 'panel', 0.5);
  expect(names()).toEqual(['b', 'tabs', 'second', 'panel', 'inner', 'a']);
  expect(canvas.getControl('a')!.layout).toMatchObject(on('panel'));
  // It lay beside the panel, where nobody would see it any more.
  expect(canvas.getControl('a')!.layout!.y).toBeLessThan(400);
  await search('LAYER A');
  expect(names()).toEqual(['panel', 'a']);
  // The upper quarter of a container means before it, which takes the layer out again.
  drag('a', 'panel', 0.1);
  await search('');
  expect(names()).toEqual(['b', 'tabs', 'second', 'a', 'panel', 'inner']);
  expect(canvas.getControl('a')!.layout).not.toHaveProperty('parentId');
  // Four drags, four changes: folding and searching don't touch the page.
  expect(changed).toHaveBeenCalledTimes(4);
  // Nothing goes into itself.
  drag('panel', 'inner', 0.1);
  drag('panel', 'panel', 0.5);
  expect(changed).toHaveBeenCalledTimes(4);
});

test('a row selects its widget and opens the tab that hides it; the selection of the canvas is marked and in view', async () => {
  const isSeen = () => canvas.getControlElement('second')!.checkVisibility();
  expect(isSeen()).toBe(false);
  row('second').click();
  expect([isSeen(), canvas.getSelection().chartId]).toEqual([true, 'second']);
  const mark = page.getByRole('button', { name: 'Delete' });
  await expect.element(mark).toBeVisible();
  canvas.setControlActiveSlot('tabs', 'one');
  await expect.element(mark).not.toBeInTheDocument();
  // The row is already selected on the canvas, but a click must still open the tab again.
  row('second').click();
  await expect.element(mark).toBeVisible();
  act('panel', 'fold');
  // Selecting on the canvas has to unfold the panel, or there would be no row for inner to look
  // at.
  canvas.select('inner');
  expect(row('inner').ariaSelected).toBe('true');
  expect(row('second').ariaSelected).toBe('false');
  row('a').dispatchEvent(new MouseEvent('click', { bubbles: true, ctrlKey: true }));
  expect(canvas.getSelection().ids).toEqual(['inner', 'a']);
});

test('layers are hidden, locked and named; an empty name and Escape change nothing', async () => {
  // Hiding the panel also marks the row of inner, though its own state is untouched.
  act('panel', 'show');
  act('panel', 'lock');
  expect([row('inner').classList.contains('is-hidden'), canvas.getControlElement('panel')!.checkVisibility()]).toEqual([
    true,
    false,
  ]);
  expect(layersOf(canvas.getConfig()).find(({ id }) => id === 'panel')).toMatchObject({ chartLock: true });
  const rename = async (text: string, key: string) => {
    row('a')
      .querySelector('.lm-layers_name')!
      .dispatchEvent(new MouseEvent('dblclick', { bubbles: true }));
    // Empties the field before typing, so the first call below ends with an empty name.
    await userEvent.keyboard(`{Control>}a{/Control}{Delete}${text}${key}`);
  };
  await rename('', '{Enter}');
  await rename('Other', '{Escape}');
  expect(names()).toContain('a');
  await rename('Title', '{Enter}');
  expect(names()).toContain('Title');
});

test('arrow keys and Enter do without the mouse', async () => {
  panel.el.querySelector<HTMLElement>('[role=tree]')!.focus();
  // No row is current yet, so the first arrow lands on b and the third on tabs. ArrowLeft folds
  // it, which makes panel the next row.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}{ArrowLeft}{ArrowDown}{Enter}');
  expect([names(), canvas.getSelection().chartId]).toEqual([['b', 'a', 'tabs', 'panel', 'inner'], 'panel']);
  // Back on tabs, the first ArrowRight unfolds it and the second steps to its content.
  await userEvent.keyboard('{ArrowUp}{ArrowRight}{ArrowRight}{Enter}');
  expect(canvas.getSelection().chartId).toBe('second');
  await userEvent.keyboard('{Delete}');
  expect(canvas.getControl('second')).toBeNull();
});

test('the list leaves nothing behind', () =>
  expectNoLeaks(() => {
    const other = new LayerPanel(canvas);
    document.body.append(other.el);
    // Makes the second panel react to a selection before it is destroyed.
    canvas.select('a');
    other.destroy();
  }));
