/*
 * Checks the arithmetic that fits a dashboard page into its host, and the stretching of its items
 * that goes with it. Each case changes a few fields of one base request and names only the results
 * that matter to it.
 */
import { expect, test } from 'vitest';
import { adaptPreviewLayoutItems, type PreviewRequest, resolvePreviewGeometry } from './canvas';

const screen: PreviewRequest = {
  mode: 'adaptScreen',
  readOnly: true,
  canvasWidth: 1920,
  canvasHeight: 1080,
  singleHeight: 1080,
  viewportWidth: 1280,
  viewportHeight: 800,
};
/**
 * The width ratio 1280 / 1920, which is two thirds.
 */
const half = 2 / 3;

// At two thirds, the 800 pixels of the host hold 1200 of the page, so two screens need 2400: 10/9
// of the designed 2160, shown 1600 high. Padding counts on both sides: 1920 + 40 gives the scale
// 1280 / 1960, at which the host holds 1225, and 1185 remain without the padding.
test.each<[string, PreviewRequest, object]>([
  [
    'two screens',
    { canvasHeight: 2160 },
    {
      scale: half,
      canvasHeight: 2400,
      scaledHeight: 1600,
      verticalRatio: 10 / 9,
      overflowX: 'hidden',
      overflowY: 'auto',
    },
  ],
  ['one screen', {}, { canvasHeight: 1200, scaledWidth: 1280, scaledHeight: 800, adapted: true, overflowY: 'hidden' }],
  ['padding', { canvasPadding: 20 }, { scale: 1280 / 1960, canvasHeight: 1185, verticalRatio: 1185 / 1080 }],
  [
    'the ratio kept',
    { mode: 'keepRatio' },
    { scale: half, scaledWidth: 1280, scaledHeight: 720, verticalRatio: 1, adapted: false },
  ],
  ['an older name of it', { mode: 'fill' }, { mode: 'keepRatio', scaledHeight: 720 }],
  ['no scaling', { mode: 'none' }, { scale: 1, overflowX: 'auto', overflowY: 'auto' }],
  [
    'a phone page',
    { singleHeight: 0, canvasHeight: 2160 },
    { canvasHeight: 2160, scaledHeight: 1440, overflowY: 'auto' },
  ],
  ['a designer', { readOnly: false }, { scale: half, verticalRatio: 1, adapted: false }],
  ['a hidden host', { viewportWidth: 0, viewportHeight: 0 }, { scale: 1, scaledWidth: 1920, verticalRatio: 1 }],
])('the geometry of %s', (_name, request, expected) => {
  const geometry = resolvePreviewGeometry({ ...screen, ...request })!;
  // Only the listed fields are compared. Numbers get a tolerance because the ratios are fractions,
  // and the key is passed along so that a failure names its field.
  for (const [key, value] of Object.entries(expected)) {
    const actual = geometry[key as keyof typeof geometry];
    if (typeof value === 'number') expect(actual, key).toBeCloseTo(value, 6);
    else expect(actual, key).toBe(value);
  }
});

// Every plain object inherits a `constructor`, so a bare lookup by mode would find something under
// this name.
test('no geometry for a mode that does not exist', () => {
  expect(resolvePreviewGeometry({ mode: 'constructor' })).toBeUndefined();
});

// 101 times 1.5 is 151.5 and becomes 151; 333 times 10/9 is 370. Fields that an item lacks are not
// added, and the last check shows that the input keeps its values.
test('a stretched layout moves and grows downwards only, and leaves the designed one alone', () => {
  const items = { a: { x: 40, y: 101, height: 200, parentId: 'p' }, b: { y: 333 } };
  expect(adaptPreviewLayoutItems(items, 1.5).a).toEqual({ x: 40, y: 151, height: 300, parentId: 'p' });
  expect(adaptPreviewLayoutItems(items, 10 / 9).b).toEqual({ y: 370 });
  expect(adaptPreviewLayoutItems(items, 'none')).toEqual(items);
  expect(items.a.y).toBe(101);
});
