/*
 * Measures in a live page how quickly the dashboard canvas and its layer list answer gestures,
 * restacking, taking back a move and scrolling. `open` mounts a canvas with its panel in the
 * shared `host`, and `drag` plays pointer events through `frames`, which does one step of work per
 * animation frame. The time that resize callbacks take gathers in `sizing`, and `drag` credits it
 * to the move that caused it. One canvas of 200 widgets serves the first measurements until the
 * one with 50 charts closes it, so whatever uses `crowded` has to run before that.
 */
import { bench, figure } from '../../../e2e/kit/bench';
import { staticPath } from '../../../e2e/kit/staticFiles';
import type { ControlLayerNode } from '../../contracts/dashboard';
import type { ChartOptionV2, DataBlock } from '../../contracts/widget';
import { drawingsAtRest, drawingsIn } from '../../platform/drawing';
import { readSetting } from '../records/read';
import { DashboardCanvas } from './DashboardCanvas';
import { LayerPanel } from './layers/LayerPanel';

const host = document.createElement('div');
host.style.cssText = 'position: fixed; inset: 0; display: flex';
host.innerHTML = '<main style="flex: 1"></main><aside style="width: 240px"></aside>';
document.body.append(host);
// Fetches get an empty answer at once, so no network time enters the figures; the rows come from
// `biDataConfigWithData`.
window.fetch = async () => Response.json({ columns: [] });

const data: DataBlock = { columns: ['city', 'sales'], data: Array.from({ length: 20 }, (_, row) => [`C${row}`, row]) };
let requests = 0;

async function open(count: number) {
  const charts = Array.from({ length: count }, (_, place) => ({
    version: 2,
    id: `w${place}`,
    type: 'Bar',
    dimensions: ['city'],
    measures: ['sales'],
    option: { dataConfig: { data_id: 1 } },
  })) as unknown as ChartOptionV2[];
  // Rows of 20 with gaps of 5 pixels: place 21 gives x 95 and y 100, so no widget covers another.
  const placeOf = (place: number) => ({ x: (place % 20) * 95, y: Math.floor(place / 20) * 100, width: 90, height: 95 });
  const items = Object.fromEntries(charts.map(({ id }, place) => [id, placeOf(place)]));
  const canvas = new DashboardCanvas(host.querySelector<HTMLElement>('main')!, {
    staticPath,
    config: readSetting({ version: 2, charts, layout: { mode: 'free', items } }),
    biDataConfigWithData: async () => {
      requests++;
      return data;
    },
  });
  const panel = new LayerPanel(canvas);
  host.querySelector('aside')!.append(panel.el);
  await canvas.reportInstance!.answered();
  // Until the drawings have come to rest.
  await new Promise((resolve) => setTimeout(resolve, 2500));
  return Object.assign(canvas, {
    close() {
      panel.destroy();
      canvas.destroy();
    },
  });
}

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/**
 * Sorts a copy, since callers still need their list. For an even count it takes the upper of the
 * two middle values: index 30 of 60.
 */
const middle = (times: readonly number[]) => times.toSorted((one, other) => one - other)[times.length >> 1]!;

/** How long 60 frames take, and how many of them longer than they may. */
async function frames(work: (step: number) => void): Promise<string> {
  const times: number[] = [];
  let last = 0;
  for (let step = 0; step < 60; step++) {
    await nextFrame();
    const now = performance.now();
    // The first frame has none before it, so 60 steps give 59 intervals. Work is done after the
    // clock is read and therefore counts in the interval that follows.
    if (last) times.push(now - last);
    last = now;
    work(step);
  }
  return `${middle(times).toFixed(0)} ms a frame, ${times.filter((time) => time > 25).length} of 60 late`;
}

/** What widgets do when they get another size is part of the script that a pointer move costs. */
let sizing = 0;
// Has to be in place before a canvas is opened: observers made earlier would not be timed.
window.ResizeObserver = class extends ResizeObserver {
  constructor(answer: ResizeObserverCallback) {
    super((entries, observer) => {
      const start = performance.now();
      answer(entries, observer);
      sizing += performance.now() - start;
    });
  }
};

/** The script of each pointer move of a drag, and the frames that show it. */
async function drag(canvas: DashboardCanvas, grip?: string): Promise<string> {
  // Without a grip the pointer goes down on `w0` itself, which belongs to both selections that are
  // dragged.
  const target = grip ? host.querySelector(`[data-grip="${grip}"]`)! : canvas.getControlElement('w0')!;
  const { left, top } = target.getBoundingClientRect();
  const send = (type: string, step: number, element: EventTarget = window) =>
    element.dispatchEvent(
      new PointerEvent(type, {
        clientX: left + 4 + step * 3,
        clientY: top + 4 + step * 2,
        pointerId: 1,
        isPrimary: true,
        bubbles: true,
      }),
    );
  send('pointerdown', 0, target);
  // A first move ahead of the timed ones keeps the start of the gesture out of `times`.
  send('pointermove', 2);
  const times: number[] = [];
  const shown = await frames((step) => {
    // Resize callbacks run after the frame's script, so what a move cost them is known only one
    // step later. At step 0 `sizing` holds leftovers from before the timed moves, which are
    // dropped.
    if (step > 0) times[step - 1]! += sizing;
    sizing = 0;
    const start = performance.now();
    send('pointermove', step + 3);
    times.push(performance.now() - start);
  });
  window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
  // Widgets that were sized draw themselves in their old size, which is no part of the next gesture.
  await drawingsAtRest(drawingsIn(host));
  return `${middle(times).toFixed(2)} ms, at most ${Math.max(...times).toFixed(1)} ms, ${shown}`;
}

const crowded = await open(200);
// The yardstick for the `light` goal: the same page with no canvas code in the move.
figure('an element is moved over 200 widgets by a bare style', {
  measure() {
    const { style } = crowded.getControlElement('w0')!;
    return frames((step) => {
      style.transform = `translate(${step * 3}px, ${step}px)`;
    });
  },
});
const twenty = Array.from({ length: 20 }, (_, place) => `w${place}`);
const light = 'at most 1 ms, no more late frames than by a bare style';
for (const [name, ids, sized] of [
  ['one widget', ['w0'], 'at most 6 ms, with the drawing that follows'],
  ['twenty widgets', twenty, 'at most 60 ms a frame'],
] as const) {
  for (const [gesture, grip, goal] of [
    ['moving', undefined, light],
    ['sizing', '3', sized],
    ['turning', 'turn', light],
  ] as const) {
    figure(`${gesture} ${name} of 200, script of one pointer move`, {
      measure: () => {
        crowded.select([...ids]);
        return drag(crowded, grip);
      },
      goal,
    });
  }
}

let turn = 0;
bench('a layer goes to the top or the bottom of 200, on the page and in the list', {
  run: () => {
    crowded.select('w7');
    // Alternates between bottom and top, so that `w7` really changes its place in each run.
    crowded.zIndex(turn++ % 2 ? 'zIndex_top' : 'zIndex_bottom');
    // Reading the height forces the layout, which then counts as part of the run.
    return host.offsetHeight;
  },
  goal: 'at most 50 ms',
});

figure('a move among 50 charts is taken back', {
  async measure() {
    crowded.close();
    const canvas = await open(50);
    const before = canvas.getConfig();
    canvas.select('w3');
    canvas.updateSelectedLayout({ x: 700 });
    await nextFrame();
    // Set to zero after opening and moving, so that only requests caused by `load` are counted.
    requests = 0;
    let drawings = 0;
    const draw = CanvasRenderingContext2D.prototype.clearRect;
    // Each `clearRect` on a 2D canvas counts as a drawing. The prototype is shared by the whole
    // page, so the original goes back afterwards.
    CanvasRenderingContext2D.prototype.clearRect = function (...box) {
      drawings++;
      draw.apply(this, box);
    };
    const start = performance.now();
    canvas.load(before);
    const time = performance.now() - start;
    // Gives requests and drawings that start late the time to be counted; the measured time is
    // already taken.
    await new Promise((resolve) => setTimeout(resolve, 300));
    CanvasRenderingContext2D.prototype.clearRect = draw;
    canvas.close();
    return `${time.toFixed(0)} ms, ${requests} requests, ${drawings} drawings`;
  },
  goal: 'within 50 ms, no request, no drawing',
});

figure('a list of 5000 layers scrolls', {
  async measure() {
    // Becomes the panel's own `updatelayer` listener once the panel subscribes, so calling it
    // hands over a tree as a canvas would.
    let tell = (_tree: ControlLayerNode[]) => {};
    const canvas = {
      getConfig: () => readSetting({ version: 2 }),
      getSelection: () => ({ ids: [], controls: [], chartGroupId: null, group: null }),
      on: (event: string, listener: typeof tell) => {
        if (event === 'updatelayer') tell = listener;
      },
    };
    const panel = new LayerPanel(canvas as never);
    host.querySelector('aside')!.append(panel.el);
    const layerOf = (_: unknown, place: number): ControlLayerNode => ({
      id: `l${place}`,
      name: `Layer ${place}`,
      type: 'Bar',
      c_type: 1,
      chartShow: true,
      chartLock: false,
    });
    const start = performance.now();
    tell(Array.from({ length: 5000 }, layerOf));
    const shown = performance.now() - start;
    let longest = 0;
    const list = panel.el.querySelector('[role=tree]')!;
    for (let step = 0; step < 60; step++) {
      await nextFrame();
      const before = performance.now();
      list.scrollTop += 2400;
      // The browser raises its own scroll event later, outside the measured span, so one is sent
      // by hand.
      list.dispatchEvent(new Event('scroll'));
      // `scrollHeight` is read before the clock, which brings the forced layout into the step's
      // time.
      longest = Math.max(longest, list.scrollHeight && performance.now() - before);
    }
    panel.destroy();
    return `shown in ${shown.toFixed(0)} ms, longest step ${longest.toFixed(1)} ms`;
  },
  goal: 'no task above 50 ms',
});
