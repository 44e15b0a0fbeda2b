import { expect, test, vi } from 'vitest';
import { drawInTurn } from './inTurn';

test('what is in view is drawn first, once however often it is asked for, and the page has its turn every few drawings', async () => {
  const elementAt = (top: number) => {
    const element = document.createElement('div');
    element.style.cssText = `position: absolute; top: ${top}px; width: 10px; height: 10px`;
    document.body.append(element);
    return element;
  };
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
