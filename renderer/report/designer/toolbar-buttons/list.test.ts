/*
 * Checks how toolbar buttons are moved, hidden and numbered, on plain lists without a page.
 */
import { expect, test } from 'vitest';
import type { SheetToolbarButton } from '../../../contracts/sheet';
import { moveShown, switched, withCustomButton, withLook } from './list';

const button = (text: string, more: Partial<SheetToolbarButton> = {}): SheetToolbarButton => ({
  type: 1,
  text,
  ...more,
});
const list = [button('1'), button('2'), button('h', { show: false }), button('3'), button('4')];

// Places count the shown buttons only: 0 to 3 takes `1` behind `4`, and `h` still follows `2`.
test.each([
  [0, 3, '2h341'],
  [3, 0, '412h3'],
  [1, 2, '1h324'],
  [2, 1, '132h4'],
  [1, 1, '12h34'],
])('the shown button %i goes to %i, and the hidden one keeps its neighbour', (from, to, order) => {
  expect(
    moveShown(list, from, to)
      .map(({ text }) => text)
      .join(''),
  ).toBe(order);
});

test('a button without icon and text is hidden, and shows both when it is switched on again', () => {
  const bare = withLook(button('1', { showIcon: false }), { showText: false });
  expect(bare.show).toBe(false);
  expect(switched(bare, true)).toMatchObject({ show: true, showIcon: true, showText: true });
  // With its text still showing, the button isn't bare, so the icon stays off as it was set.
  expect(switched(button('1', { showIcon: false }), true).showIcon).toBe(false);
});

test('new buttons are numbered on from the highest number, and tell each other apart', () => {
  const next = withCustomButton(withCustomButton([button('Button_7', { type: 8, id: 4 })], 'Button'), 'Button');
  expect(next.map(({ text }) => text)).toEqual(['Button_7', 'Button_8', 'Button_9']);
  // Both may be made within the same millisecond; the second id is then one above the first.
  expect(new Set(next.map(({ id }) => id)).size).toBe(3);
});
