/*
 * Tries the globals as a script of a page would, on a real page with real clicks and drags.
 * Importing `./index` puts them on the window, from where they are taken; the types come from the
 * modules behind them.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import './index';

interface Globals {
  $: typeof import('./ElementList').findElements;
  lmSortLib: { create: typeof import('./sortList').sortList };
  lmHashLib: { sha256(text: string): Promise<string> };
  lmPlacePopup(popup: HTMLElement, reference: Element): void;
}
const { $, lmSortLib, lmHashLib, lmPlacePopup } = window as unknown as Globals;

test('scripts of pages find, change and hear elements, also those that come later', async () => {
  const heard = vi.fn();
  $('body').append('<ul id="list"><li class="a">一</li><li>二</li></ul>');
  // A function and not an arrow, as the entry that was clicked comes as `this`. The third entry is
  // added only later and must be heard too.
  $('#list').on('click', 'li', function () {
    heard($(this).text());
  });
  $('#list li').addClass('b c').css('color', 'rgb(1, 2, 3)');
  $('#list').append('<li>三</li>');
  for (const item of document.querySelectorAll('#list li')) await userEvent.click(item);
  expect(heard.mock.calls.flat()).toEqual(['一', '二', '三']);
  expect($('.a').next().text()).toBe('二');
  // Two, not three: the last entry came after `addClass` had run.
  expect($('#list').find('.b.c').length).toBe(2);
  expect($('.a').css('color')).toBe('rgb(1, 2, 3)');
  $('#list').remove();
  expect($('#list').length).toBe(0);
});

test('readers put a list in another order, and a popup stands beside its button', async () => {
  $('body').append('<ol id="order"><li>一</li><li>二</li><li>三</li></ol><div id="popup" style="width: 80px">x</div>');
  const order = document.querySelector<HTMLElement>('#order')!;
  const onEnd = vi.fn();
  const stop = lmSortLib.create(order, { onEnd });
  await userEvent.dragAndDrop(order.children[0]!, order.children[2]!);
  expect(order.textContent).toBe('二三一');
  // The first entry was dropped on the third, so 一二三 became 二三一 and the entry now stands at place
  // 2.
  expect(onEnd).toHaveBeenCalledWith({ item: order.children[2], oldIndex: 0, newIndex: 2 });
  stop();
  const popup = document.querySelector<HTMLElement>('#popup')!;
  lmPlacePopup(popup, order);
  expect(popup.getBoundingClientRect().top).toBeGreaterThanOrEqual(order.getBoundingClientRect().bottom);
  // The SHA-256 of 'abc' is a published test value that begins like this.
  expect(await lmHashLib.sha256('abc')).toMatch(/^ba7816bf/);
});
