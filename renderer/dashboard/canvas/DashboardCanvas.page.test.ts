import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { staticPath } from '../../../e2e/kit/staticFiles';
import { dashboards } from '../../../sample-server/data/reports';
import { place, widget } from '../../../sample-server/data/reports/records';
import type { DashboardConfig } from '../../contracts/dashboard';
import { expectNoLeaks } from '../../widgets/base/leakCheck';
import { readSetting } from '../records/read';
import type { CanvasOptions } from './contracts';
import { DashboardCanvas } from './DashboardCanvas';

let host: HTMLElement;
const canvases: DashboardCanvas[] = [];
const request = vi.fn(async () => ({ columns: [], data: [] }));

const readFile = window.fetch.bind(window);

beforeEach(() => {
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) =>
    String(address).startsWith(staticPath) ? readFile(address, init) : Response.json({ columns: [] }),
  );
  host = document.createElement('div');
  host.style.cssText = 'width: 1000px; height: 600px';
  document.body.append(host);
});
afterEach(() => {
  for (const canvas of canvases.splice(0)) canvas.destroy();
  host.remove();
  request.mockClear();
  vi.unstubAllGlobals();
});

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
  const { left, top, width, height } = canvas.getControlElement(id)!.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
}

/** Presses at a point and goes so far on the screen. */
function drag({ x, y }: { x: number; y: number }, right: number, down: number, more: PointerEventInit = {}): void {
  const send = (type: string, target: EventTarget, clientX: number, clientY: number) =>
    target.dispatchEvent(
      new PointerEvent(type, { clientX, clientY, pointerId: 1, isPrimary: true, bubbles: true, ...more }),
    );
  send('pointerdown', document.elementFromPoint(x, y)!, x, y);
  send('pointermove', window, x + right / 2, y + down / 2);
  send('pointermove', window, x + right, y + down);
  send('pointerup', window, x + right, y + down);
}

test('a dragged widget goes where the pointer goes, in one step that the earlier record takes back', async () => {
  const canvas = open(three);
  const changed = vi.fn();
  canvas.on('change', changed);
  await new Promise<void>((resolve) => canvas.on('ready', resolve));
  const before = canvas.getConfig();
  const from = middleOf(canvas, 'b');
  drag(from, 50, 100);
  const by = 100 / canvas.getScale();
  expect(canvas.getControl('b')!.layout).toMatchObject({ x: 300 + 50 * by, y: 100 * by });
  expect(middleOf(canvas, 'b')).toEqual({ x: from.x + 50, y: from.y + 100 });
  expect(changed).toHaveBeenCalledExactlyOnceWith({ kind: 'move', chartIds: ['b'] }, canvas.getConfig());
  expect(canvas.getSelection()).toMatchObject({ ids: ['b'], chartId: 'b' });
  canvas.load(before);
  expect([canvas.getConfig(), middleOf(canvas, 'b')]).toEqual([before, from]);
  expect(changed).toHaveBeenCalledOnce();
});

const samples = dashboards.filter(({ id }) => [9001, 9003].includes(id));
test.each(samples.map(({ name, setting }) => [name, setting] as const))(
  '%s comes back as it was loaded, and leaves nothing behind',
  async (_name, setting) => {
    const config = readSetting(setting);
    const text = JSON.stringify(config);
    await expectNoLeaks(async () => {
      const canvas = open({}, { config });
      await new Promise<void>((resolve) => canvas.on('ready', resolve));
      await canvas.reportInstance!.answered();
      canvas.load(config);
      expect(JSON.stringify(canvas.getConfig())).toBe(text);
      canvas.destroy();
    });
  },
);
