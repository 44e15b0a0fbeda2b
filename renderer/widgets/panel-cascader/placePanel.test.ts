/*
 * Checks `placePanel` for a field 150 wide and 32 high at several spots in one window.
 */
import { expect, test } from 'vitest';
import { placePanel } from './placePanel';

const view = { width: 1000, height: 600 };

// In the last row the field ends at 332, which leaves 600 - 332 - 15 = 253 for a height of 300, so
// top is 332 - 47 = 285.
test.each([
  ['below', [100, 100], [200, 200], { left: 100, top: 132, side: 'bottom-start', pointer: 35 }],
  ['moved left', [900, 100], [200, 200], { left: 795, top: 132, side: 'bottom-start', pointer: 140 }],
  ['above', [100, 400], [200, 200], { left: 100, top: 180, side: 'top-start', pointer: 35 }],
  ['without room on either side', [100, 300], [200, 300], { left: 100, top: 285, side: 'bottom-start', pointer: 35 }],
])('%s', (_name, [left, top], [width, height], place) => {
  const field = { left, top, right: left! + 150, bottom: top! + 32 } as DOMRect;
  expect(placePanel(field, { width: width!, height: height! }, view)).toEqual(place);
});
