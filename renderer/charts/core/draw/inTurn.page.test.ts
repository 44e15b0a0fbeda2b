import { expect, test } from 'vitest';
import { inNextTask } from '../base/nextTask';
import { drawInTurn } from './inTurn';

test('each element is drawn in a task of its own, those in view first, and once however often it is asked for', async () => {
  const drawn: string[] = [];
  const elementAt = (top: number) => {
    const element = document.createElement('div');
    element.style.cssText = `position: absolute; top: ${top}px; width: 10px; height: 10px`;
    document.body.append(element);
    return element;
  };
  const [far, near, next] = [elementAt(innerHeight * 3), elementAt(0), elementAt(20)];
  const draw = (element: Element, name: string) => drawInTurn(element, () => void drawn.push(name));
  draw(far, 'far');
  draw(near, 'near, older theme');
  draw(next, 'next');
  await inNextTask(() => {}).done;
  // A colour that is dragged: what has waited longest is not put off any further.
  draw(near, 'near');
  draw(next, 'next, newer theme');
  const callOff = draw(far, 'far, newer theme');
  await expect.poll(() => drawn).toEqual(['near, older theme', 'next, newer theme', 'near', 'far, newer theme']);
  callOff();
  draw(far, 'gone')();
  draw(near, 'last');
  await expect.poll(() => drawn.at(-1)).toBe('last');
  expect(drawn).not.toContain('gone');
  for (const element of [far, near, next]) element.remove();
});
