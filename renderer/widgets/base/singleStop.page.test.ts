/*
 * Walks the focus through a real grid in the browser, since `moveByArrows` goes by the boxes that
 * the buttons have on the page.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { h } from './h';
import { moveByArrows } from './singleStop';

test('the arrow keys go from button to button as these lie on the page, rows after each other', async () => {
  const buttons = [...'abcde'].map((name) => h('button').css({ width: '40px', height: '20px' }).innerText(name));
  const group = h('div').css({ display: 'grid', gridTemplateColumns: '40px 40px 40px', width: '120px' });
  group.children(...buttons).on('keydown', (event) => moveByArrows(event, group.el));
  document.body.append(group.el);
  buttons[0]!.el.focus();
  const way = [];
  // Rows are a b c and d e. From d, left leads to c; up from c and right from e stay put.
  for (const key of ['Right', 'Down', 'Left', 'Left', 'Up', 'Down', 'Right', 'Left']) {
    await userEvent.keyboard(`{Arrow${key}}`);
    way.push(document.activeElement!.textContent);
  }
  expect(way.join('')).toBe('bedcceed');
  group.el.remove();
});
