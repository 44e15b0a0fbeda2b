/*
 * Checks how titles of many forms are brought into container.title, and how wide a title beside
 * its field becomes. Widgets from outside go through the full treatment, while saved ones must
 * keep the look they were saved with.
 */
import { expect, test } from 'vitest';
import { widget } from '../../../../sample-server/data/reports/records';
import { getCompactFilterTitleWidth, normalizeIncomingChartTitleConfig, normalizeStoredChartTitle } from './titles';

// Later sources win: the switch, then the container's title, then the root. So "root" beats "own",
// and link "l" beats the "h" below show. Within one source, hyperlink beats link.
test.each([
  [{ title: { text: 'A', align: 'center' } }, { text: 'A', textAlign: 'center' }],
  [
    { title: { text: 'root' }, container: { title: { text: 'own', show: true } } },
    { text: 'root', show: true },
  ],
  [
    { container: { title: { show: { text: 'below', hyperlink: 'h' }, link: 'l' } } },
    { show: true, text: 'below', link: 'l' },
  ],
  [{ container: { title: { link: 'l', hyperlink: 'h' } } }, { link: 'h', hyperlink: 'h' }],
  [
    { container: { title: { labelPosition: { value: 'left', titleWidth: '80px' } } } },
    { labelPosition: 'left', titleWidth: '80px' },
  ],
  [
    { type: 'DataTime', title: { text: '时间' } },
    { text: '', content: '' },
  ],
])('a title given as %o', (record, expected) => {
  const normalized = normalizeIncomingChartTitleConfig({ ...widget('a', 'Bar'), ...record }) as {
    title?: unknown;
    container: { title: unknown };
  };
  expect(normalized.container.title).toEqual(expected);
  // It would win again at the next opening.
  expect(normalized).not.toHaveProperty('title');
});

// At size 12, 地区 takes 2 × 12 + 4 = 28, and Region 6 × 12 × 0.58 + 4 = 45.76, rounded up. Size 0
// falls back to 12, and the empty title gets the least width, 12 + 8. Twelve wide letters would
// need 148 and stop at 96.
test.each([
  ['地区', undefined, '28px'],
  ['Region', { fontSize: '12px' }, '46px'],
  ['', { fontSize: 0 }, '20px'],
  ['一二三四五六七八九十一二', {}, '96px'],
])('the title "%s" beside its field is as wide as it needs to be', (text, style, width) => {
  expect(getCompactFilterTitleWidth(text, style)).toBe(width);
});

test('a control of one row has its title beside it, but for one that somebody has saved above it', () => {
  const control = widget('a', 'TextDropDown', {
    container: { title: { show: true, text: '地区', titleWidth: '10px' } },
  });
  expect(normalizeIncomingChartTitleConfig(control).container.title).toMatchObject({
    labelPosition: 'left',
    titleWidth: '28px',
  });
  // The same 10px, too narrow for a new widget, stays for a saved one, and no labelPosition is
  // added.
  expect(normalizeStoredChartTitle(control)).toEqual(control);
});

test.each([{}, { title: { show: true, text: '北京时间' } }])('a saved clock keeps its title: %o', (container) => {
  const clock = widget('a', 'DataTime', { container });
  // The empty container must not gain an empty title either.
  expect(normalizeStoredChartTitle(clock)).toEqual(clock);
});
