/*
 * Checks `placeBeside` with plain numbers and no page: the place on the named sides, the turn to
 * the other side, and the limits at the viewport's edges.
 */
import { expect, test } from 'vitest';
import { type PlacementRules, placeBeside } from './placement';

const viewport = { width: 1000, height: 800 };

function box(left: number, top: number, width: number, height: number) {
  return { left, top, width, height, right: left + width, bottom: top + height };
}

// The anchor spans 400 to 500 across and 300 to 330 down. For "top", left is 400 + (100 - 200) / 2
// = 350 and top is 300 - 50 - 8 = 242.
test.each<[PlacementRules['placement'], number, number]>([
  ['top', 350, 242],
  ['topLeft', 400, 242],
  ['topRight', 300, 242],
  ['bottom', 350, 338],
  ['bottomLeft', 400, 338],
  ['bottomRight', 300, 338],
  ['left', 192, 290],
  ['right', 508, 290],
])('a card on the side %s', (placement, left, top) => {
  const place = placeBeside(box(400, 300, 100, 30), { width: 200, height: 50 }, viewport, { placement, gap: 8 });
  expect(place).toMatchObject({ left, top });
});

test.each([
  ['room above', 308, 'top'],
  ['one pixel too little above', 307, 'bottom'],
])('a menu with no room below and %s', (_case, top, side) => {
  // Below, the menu would end at 704 + 300 = 1004. Above, it starts at 308 - 300 - 4 = 4, just the
  // margin needed; 307 gives 3.
  const anchor = { ...box(10, top, 80, 0), bottom: 700 };
  const place = placeBeside(anchor, { width: 100, height: 300 }, viewport, { flip: 4, clamp: 4 });
  expect(place.side).toBe(side);
});

test.each([
  [300, 692],
  [260, 732],
])('a panel of %i px at the right edge moves to %i', (width, left) => {
  const place = placeBeside(box(900, 100, 200, 32), { width, height: 300 }, viewport, { flip: 8, clamp: 8 });
  expect(place.left).toBe(left);
});

test('a popup wider than the viewport starts at the margin', () => {
  // The right limit is 1000 - 1200 - 8 = -208, so the left margin has to win.
  const place = placeBeside(box(500, 100, 200, 32), { width: 1200, height: 300 }, viewport, { clamp: 8 });
  expect(place.left).toBe(8);
});
