/*
 * Checks the helpers for outside clicks and for touch with real elements and events.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { h } from '../base/h';
import { expectNoLeaks } from '../base/leakCheck';
import { bindClickoutside, bindTouch, unbindClickoutside } from './dom';

test('a click outside is reported, or hides the element once', async () => {
  const menu = h('div').innerText('menu');
  const outside = h('button').innerText('outside');
  document.body.append(menu.el, outside.el);
  await expectNoLeaks(async () => {
    const callback = vi.fn();
    bindClickoutside(menu, callback);
    await userEvent.click(menu.el);
    await userEvent.click(outside.el);
    expect(callback.mock.calls).toEqual([[menu]]);
    unbindClickoutside(menu);

    bindClickoutside(menu);
    // A click from script has the detail 0. A real one soon after the last could count as a double
    // click, which is ignored.
    outside.el.click();
    expect(menu.el.style.display).toBe('none');
  });
  menu.el.remove();
  outside.el.remove();
});

test('a finger is reported in steps of more than ten pixels', () => {
  const target = h('div').el;
  const send = (type: string, x: number) => {
    const touch = new Touch({ identifier: 1, target, pageX: x, pageY: 0 });
    target.dispatchEvent(new TouchEvent(type, { touches: [touch], changedTouches: [touch], cancelable: true }));
  };
  const [move, end] = [vi.fn(), vi.fn()];
  const release = bindTouch(target, { move, end });
  send('touchstart', 100);
  // Distances run from the last report, not from the last event: 105 is too near to 100, 111
  // reports 11, 115 is only 4 further, and 99 reports 12 back from 111.
  for (const x of [105, 111, 115, 99]) send('touchmove', x);
  send('touchend', 90);
  expect(move.mock.calls.map(([direction, distance]) => [direction, distance])).toEqual([
    ['right', 11],
    ['left', 12],
  ]);
  // The end has no minimum distance: 90 is 9 left of the last report at 99.
  expect(end.mock.calls[0]!.slice(0, 2)).toEqual(['left', 9]);
  release();
});
