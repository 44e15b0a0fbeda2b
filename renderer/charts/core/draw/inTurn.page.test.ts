/*
 * Drives both ways of drawing with a simulated clock that each drawing moves on by a set time, so
 * the 40 ms of a task and the 12 ms of a frame run out at known points. One test groups drawings
 * by task, the other lists them in order.
 */
import { expect, test, vi } from 'vitest';
import { expectNoLeaks } from '../../../widgets/base/leakCheck';
import { callOffDrawing, drawInFrame, drawInTurn } from './inTurn';

const elementAt = (top: number) => {
  const element = document.createElement('div');
  element.style.cssText = `position: absolute; top: ${top}px; width: 10px; height: 10px`;
  document.body.append(element);
  return element;
};

test('what is in view is drawn first, once however often it is asked for, and the page has its turn every few drawings', async () => {
  const [far, a, b, c] = [elementAt(innerHeight * 3), elementAt(0), elementAt(20), elementAt(40)];
  const tasks: string[][] = [];
  let task: string[] | undefined;
  let clock = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => clock);
  const draw = (element: Element, name: string, time = 20) =>
    drawInTurn(element, () => {
      clock += time;
      if (!task) {
        task = [];
        tasks.push(task);
        // Microtasks run once the loop of drawings has ended, so drawings of one task share an
        // array.
        queueMicrotask(() => {
          task = undefined;
        });
      }
      task.push(name);
    });
  draw(far, 'far');
  draw(a, 'older a');
  draw(b, 'b');
  draw(a, 'a');
  draw(c, 'c');
  // The second call for a replaces the callback of the first. After b the clock is at 40 and
  // another 20 would exceed the budget, so c waits.
  await expect.poll(() => tasks).toEqual([['a', 'b'], ['c'], ['far']]);
  draw(far, 'gone')();
  draw(b, 'last');
  await expect.poll(() => tasks.at(-1)).toEqual(['last']);
  tasks.length = 0;
  draw(a, 'short', 12);
  draw(b, 'long', 17);
  draw(c, 'longer', 24);
  // After 12 ms another 12 fit; after 29 another 17 would make 46, so the third waits.
  await expect.poll(() => tasks).toEqual([['short', 'long'], ['longer']]);
  vi.restoreAllMocks();
  for (const element of [far, a, b, c]) element.remove();
});

test('a frame draws as many of those that are sized at once as it has time for, and the next one those that have waited', async () => {
  const elements = [0, 20, 40, 60, 80].map(elementAt);
  let clock = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => clock);
  const drawn: string[] = [];
  const size = (width: number) => {
    for (const [place, element] of elements.entries()) {
      drawInFrame(element, () => {
        clock += 7;
        drawn.push(`${place}: ${width}`);
      });
    }
  };
  await new Promise(requestAnimationFrame);
  size(10);
  // The third finds the clock at 14, past the frame's 12.
  expect(drawn.splice(0)).toEqual(['0: 10', '1: 10']);
  size(20); // still the same frame: there is no time left
  expect(drawn).toEqual([]);
  // Those that waited keep their places but take the new width; 0 and 1 queue up behind them.
  await expect.poll(() => drawn).toEqual(['2: 20', '3: 20', '4: 20', '0: 20', '1: 20']);
  // Elements that go while they wait take their frame along.
  await expectNoLeaks(() => {
    size(30);
    for (const element of elements) callOffDrawing(element);
  });
  vi.restoreAllMocks();
  for (const element of elements) element.remove();
});
