import { expect, test, vi } from 'vitest';
import { drawInFrame, drawInTurn } from './inTurn';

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
  const draw = (element: Element, name: string) =>
    drawInTurn(element, () => {
      clock += 20;
      if (!task) {
        task = [];
        tasks.push(task);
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
  await expect.poll(() => tasks).toEqual([['a', 'b'], ['c'], ['far']]);
  draw(far, 'gone')();
  draw(b, 'last');
  await expect.poll(() => tasks.at(-1)).toEqual(['last']);
  vi.restoreAllMocks();
  for (const element of [far, a, b, c]) element.remove();
});

test('a frame draws as many of those that are sized at once as it has time for, and leaves the others to the next tasks', async () => {
  const elements = [0, 20, 40, 60].map(elementAt);
  let clock = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => clock);
  const drawn: number[] = [];
  const drawAll = () => {
    for (const [place, element] of elements.entries()) {
      drawInFrame(element, () => {
        clock += 5;
        drawn.push(place);
      });
    }
    return [...drawn];
  };
  await new Promise(requestAnimationFrame);
  expect(drawAll()).toEqual([0, 1]);
  await expect.poll(() => drawn).toEqual([0, 1, 2, 3]);
  vi.restoreAllMocks();
  for (const element of elements) element.remove();
});
