/*
 * Checks charts that must wait for something before they can be drawn. Each time Waiting.prepare
 * meets a setting that it doesn't know, it adds an entry to the shared `waits`, and the test ends
 * that wait by hand through arrive or fail. An update reaches prepare only in a later task, so the
 * tests let a task pass before they look at the newest entry.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { expectNoLeaks } from '../../widgets/base/leakCheck';
import { ChartFactory } from '../types/ChartFactory';
import { inNextTask } from './base/nextTask';
import { LibraryChart } from './LibraryChart';

/** What a chart waits for, with the function that ends each wait. */
let waits: { name: unknown; signal: AbortSignal; arrive(): void; fail(error: Error): void }[] = [];

/** A chart that can't be drawn before something has arrived for its `wanted` setting. */
class Waiting extends LibraryChart {
  readonly #known = new Set<unknown>();

  definition(): void {
    // The tests supply no rows, and the chart has to be drawn all the same.
    this.definitions.noDataRender = true;
  }

  /**
   * Returns undefined for a known name, so that such a drawing needn't wait at all.
   */
  override prepare(signal: AbortSignal): Promise<void> | undefined {
    const { wanted: name } = this.chartConfig;
    if (this.#known.has(name)) return undefined;
    return new Promise((resolve, fail) => {
      const arrive = () => {
        // Noted before the promise resolves, because _transOption looks the name up as soon as
        // drawing goes on.
        this.#known.add(name);
        resolve();
      };
      waits.push({ name, signal, arrive, fail });
    });
  }

  _transOption(): void {
    // Turns a drawing that didn't wait into an error instead of a wrong title.
    if (!this.#known.has(this.chartConfig.wanted)) throw new Error('built too early');
    this.chartOptions.title = { text: String(this.chartConfig.wanted) };
  }

  _transData(): void {}
}

let element: HTMLElement;
beforeEach(() => {
  waits = [];
  element = document.createElement('div');
  document.body.append(element);
});
afterEach(() => element.remove());

function create(): Waiting {
  const factory = new ChartFactory([{ type: 'Waiting', module: Waiting }]);
  const box = document.createElement('div');
  // The box lies inside `element`, so the last test can see whether destroying the widget has
  // removed it.
  element.append(box);
  const widget = factory.createChart('Waiting', box, { chartConfig: { wanted: 'a' } }) as Waiting;
  widget.setStyle({ width: '300px', height: '200px' });
  widget.ensureRuntimeInit();
  return widget;
}

/**
 * The drawing gives its titles back as a list; before the first one is set the result is
 * undefined.
 */
const titleOf = ({ drawing }: Waiting) => (drawing!.getOption()?.title as { text: string }[] | undefined)?.[0]?.text;
const isCovered = () => element.querySelector<HTMLElement>('.lmdashboard-chart_loading')!.style.display !== 'none';
const change = (widget: Waiting, wanted: string) => widget.update({ chartConfig: { wanted } });
const nextTask = () => inNextTask(() => {}).done;

test('of quick updates the last is drawn, and whoever waited for an earlier one hears of it', async () => {
  const widget = create();
  widget.setOption({ chartConfig: { wanted: 'b' } });
  expect([titleOf(widget), isCovered()]).toEqual([undefined, true]);
  // What arrives first is not wanted any more.
  waits.at(-1)!.arrive();
  await nextTask();
  // The newest entry is looked up again, as another wait may have begun in between.
  waits.at(-1)!.arrive();
  await nextTask();
  expect([titleOf(widget), isCovered()]).toEqual(['b', false]);
  const drawn = vi.fn();
  widget.on('firstDataRender', drawn);
  const first = change(widget, 'c');
  await nextTask();
  const second = change(widget, 'd');
  await nextTask();
  const [earlier, newest] = waits.slice(-2);
  // The update to d aborts the wait for c, and nothing is drawn until d is there.
  expect([earlier!.signal.aborted, newest!.signal.aborted, drawn.mock.calls.length]).toEqual([true, false, 0]);
  newest!.arrive();
  // The promise for c settles too, although c itself has not arrived.
  await Promise.all([first, second]);
  // A late arrival must neither replace the title d nor draw once more.
  earlier!.arrive();
  await nextTask();
  expect([titleOf(widget), isCovered(), drawn.mock.calls.length]).toEqual(['d', false, 1]);
  // All is there: nothing is waited for.
  const count = waits.length;
  // The name d is known, so the new size is drawn at once, without a task in between or a new
  // wait.
  widget.setStyle({ width: '280px' });
  expect([titleOf(widget), waits.length]).toEqual(['d', count]);
  widget.destroy();
});

test('what can not be brought is said, and the next drawing goes on', async () => {
  const log = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const widget = create();
  const panel = () => widget.errorContainer.el;
  const update = change(widget, 'b');
  await nextTask();
  waits.at(-1)!.fail(new Error('no outline'));
  // The update resolves although prepare was rejected: the error goes to the panel and the cover
  // is lifted.
  await update;
  expect([panel().style.display, panel().textContent, isCovered()]).toEqual(['', 'no outline', false]);
  const again = change(widget, 'c');
  await nextTask();
  waits.at(-1)!.arrive();
  await again;
  // A drawing that succeeds hides the panel again.
  expect([panel().style.display, titleOf(widget)]).toEqual(['none', 'c']);
  widget.destroy();
  log.mockRestore();
});

test('a widget that is destroyed while it waits leaves nothing', async () => {
  await expectNoLeaks(async () => {
    const widget = create();
    const update = change(widget, 'b');
    await nextTask();
    widget.destroy();
    // Would hang here if destroying the widget left the update pending.
    await update;
    expect(waits.every(({ signal }) => signal.aborted)).toBe(true);
    // An arrival after the end must not bring anything back into the page.
    waits.at(-1)!.arrive();
    await nextTask();
    expect(element.childElementCount).toBe(0);
  });
});
