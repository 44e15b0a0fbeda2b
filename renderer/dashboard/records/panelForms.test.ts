/*
 * Checks that short toolbars and watermarks become the flat form of the page settings. Each result
 * goes through the same function again and must come back as the same object, so normalizing twice
 * changes nothing. The last test covers input that has nothing to convert.
 */
import { expect, test } from 'vitest';
import { normalizeDashboardToolbar, normalizeDashboardWatermark } from './panelForms';

const auto = { mode: 'auto' };
/**
 * The arguments follow the order of the keys: fullscreen, download, refresh, print.
 */
const buttons = (full: boolean, download: boolean, refresh: boolean, print: boolean, color: unknown = auto) => ({
  toolbar: { color, full__open: full, download__open: download, refresh__open: refresh, print__open: print },
});

// An unknown item is ignored, show: false turns off even the listed buttons, and show: true
// without items turns on none.
test.each<[unknown, unknown]>([
  [{ items: ['export', 'print', 'other'] }, buttons(false, true, false, true)],
  [{ show: false, items: ['fullscreen', 'export', 'refresh', 'print'] }, buttons(false, false, false, false)],
  [{ show: true, color: '#ff0000' }, buttons(false, false, false, false, '#ff0000')],
])('the toolbar %j', (saved, flat) => {
  const toolbar = normalizeDashboardToolbar(saved);
  expect(toolbar).toEqual(flat);
  expect(normalizeDashboardToolbar(toolbar)).toBe(toolbar);
});

const style = {
  ...{ fontFamily: 'sans-serif', fontSize: 12, fontWeight: 'normal', fontStyle: 'normal' },
  ...{ textDecoration: 'none', color: auto },
};
/**
 * The flat form of a watermark that says no more than its text 'A'; the cases below give only what
 * differs from it.
 */
const watermark = {
  watermark__open: true,
  watermark__type: 1,
  watermark__widthHeight: [400, 200, '#fff'],
  watermark__content: 'A',
  watermark__contentStyle: style,
  watermark__backgroundImage: '',
  watermark__size: 100,
  watermark__direction: 45,
  watermark__transparency: 50,
};

// Empty text and 0 count as said, while null passes on to the next key: text null with content 'A'
// gives 'A'. An empty font family falls back to sans-serif, and rotate 30 goes before direction
// 60.
test.each<[object, object]>([
  [{ text: '' }, { watermark__content: '' }],
  [{ text: 123 }, { watermark__content: '123' }],
  [{ text: null, content: 'A', open: false }, { watermark__open: false }],
  [
    { text: 'A', style: { rotate: 0, fontSize: 0 } },
    { watermark__direction: 0, watermark__contentStyle: { ...style, fontSize: 0 } },
  ],
  [{ text: 'A', style: { fontFamily: '' } }, {}],
  [{ text: 'A', rotate: 30, direction: 60 }, { watermark__direction: 30 }],
  [{ text: 'A', style: null, fontSize: 20 }, { watermark__contentStyle: { ...style, fontSize: 20 } }],
])('the watermark %j', (saved, flat) => {
  const normalized = normalizeDashboardWatermark(saved);
  expect(normalized).toEqual({ ...watermark, ...flat });
  expect(normalizeDashboardWatermark(normalized)).toBe(normalized);
});

test('what says nothing stays, and what is no record is an empty one', () => {
  for (const given of [undefined, null, 5, 'text', []]) {
    expect([normalizeDashboardToolbar(given), normalizeDashboardWatermark(given)]).toEqual([{}, {}]);
  }
  const said = [{ color: '#fff' }, { toolbar: { full__open: true }, show: true }];
  // A colour alone doesn't make a short toolbar, and a nested toolbar record counts as flat even
  // beside show.
  for (const given of said) expect(normalizeDashboardToolbar(given)).toBe(given);
  for (const given of [{}, { show: true }]) expect(normalizeDashboardWatermark(given)).toBe(given);
});
