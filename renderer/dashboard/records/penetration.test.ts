/*
 * Checks the address that a click opens and the size of the dialog around it. One fixed set of
 * page values is the base; `to` lays the changes of a case over it and builds the address, and
 * `queryOf` reads the query back decoded, so that the expectations show plain text. The cases go
 * from the kinds of parameters to targets under a share, the writing of periods and the sizes.
 */
import { expect, test } from 'vitest';
import type { PenetrationConfig } from '../../contracts/dashboard';
import { buildReportUrl, type LinkValues, linkDialogSize } from './penetration';

/**
 * 大区 stands in both lists with different values, so a result shows which list counts: what was
 * clicked comes before the query. Months count from 0 here, so `now` is 15 January 2027 and last
 * month lies in another year.
 */
const page: LinkValues = {
  clicked: [
    { name: '大区', value: '华东 & 华北' },
    { name: '空', value: null },
  ],
  query: [
    { name: '大区', value: '华南' },
    { name: '年', value: 2026 },
    { name: '金额', value: { start: '5' } },
  ],
  control: (id) => (id === 'region' ? ['a', 'b'] : undefined),
  shareUid: '',
  origin: 'http://app.localhost',
  serverOrigin: 'https://bi.example.com',
  now: new Date(2027, 0, 15),
};
const to = (content: PenetrationConfig, more: Partial<LinkValues> = {}) =>
  buildReportUrl(content, { ...page, ...more });
const queryOf = (address: string) => Object.fromEntries(new URL(address).searchParams);

test('a link takes along what was clicked, chosen and written, and dates as they are now', () => {
  // A range with a start alone is written "5,". The stored "2026-06" is a fallback for a date that
  // can't be found. A row without a key is dropped, and so is `id`, which would lead to another
  // report.
  const params: PenetrationConfig['params'] = [
    { key: 'area', type: 1, value: '大区' },
    { key: 'year', type: 1, value: '年' },
    { key: 'range', type: 1, value: '金额' },
    { key: 'gone', type: 1, value: '没有' },
    { key: 'fixed', type: 2, value: 'x=1' },
    { key: 'control', type: 3, value: 'region' },
    { key: 'missing', type: 3, value: 'deleted' },
    { key: 'month', type: 4, value: '2026-06', date: 21, dateFormatter: 2 }, // the beginning of last month
    { key: '', type: 2, value: 'no key' },
    { key: 'id', type: 2, value: 'another report' },
  ];
  const address = to({ reportId: 9001, reportType: 3, params });
  expect(address).toMatch(/^http:\/\/app\.localhost\/report-preview\?id=9001&/);
  expect(queryOf(address)).toEqual({
    id: '9001',
    area: '华东 & 华北',
    year: '2026',
    range: '5,',
    gone: '',
    fixed: 'x=1',
    control: 'a,b',
    missing: '',
    month: '2026-12',
  });
  // The written link already has an `area`, which the parameter replaces instead of adding a
  // second; `year` has no row here and stays 1.
  const written = to({ linkType: 2, linkUrl: '/report-preview?id=3&area=x&year=1', params: params.slice(0, 1) });
  expect(queryOf(written)).toEqual({ id: '3', area: '华东 & 华北', year: '1' });
  // Leaving out concerns fields alone: a control without a value still gives an empty parameter.
  const withoutGaps = to({ reportId: 1, params }, { leavesOutMissing: true });
  expect(queryOf(withoutGaps)).not.toHaveProperty('gone');
});

test.each<[PenetrationConfig | null, string]>([
  [{ reportId: 7, reportType: 'form' }, 'http://app.localhost/form-preview?id=7&share_uid=s1'],
  [{ linkType: 2, linkUrl: ' https://bi.example.com/a ' }, 'https://bi.example.com/a?share_uid=s1'],
  [{ linkType: 2, linkUrl: 'https://elsewhere.example/a?b=1' }, 'https://elsewhere.example/a?b=1'],
  [{ linkType: 2, linkUrl: '/report-preview?id=3' }, 'http://app.localhost/report-preview?id=3&share_uid=s1'],
  [{ linkType: 2, linkUrl: 'javascript:alert(1)' }, ''],
  [{ linkType: 2, linkUrl: '   ' }, ''],
  [{ linkType: 2, linkUrl: 'http://' }, ''],
  [{ reportId: '' }, ''],
  [null, ''],
])('under a share %j leads to "%s"', (content, address) => {
  expect(buildReportUrl(content, { ...page, shareUid: 's1' })).toBe(address);
});

const HOUR = '2026-01-05 10:00,2026-01-05 10:59';
const QUARTER = '2026-04,2026-05,2026-06';
const OUTSIDE = { linkType: 2, linkUrl: 'https://oa.example/' };

test.each<[string, string, object, object]>([
  ['a report', HOUR, { reportId: 1 }, { day: HOUR }],
  ['a form', HOUR, { reportId: 1, reportType: 'form' }, { day: '2026-01-05 10:00' }],
  ['another system', HOUR, OUTSIDE, { day: '2026-01-05 10:00' }],
  ['another system', QUARTER, OUTSIDE, { day: QUARTER }], // one month would pass for all
  ['one that wants both ends', QUARTER, OUTSIDE, { from: '2026-04-01', to: '2026-06-30' }], // a month ends after its name
])('%s understands a click on %s', (_target, value, content, expected) => {
  // Each expected key becomes a parameter for the same clicked field, so the keys themselves ask
  // for one value or for both ends.
  const params = Object.keys(expected).map((key) => ({ key, type: 1, value: '下单时间' }));
  const clicked = [{ name: '下单时间', value }];
  expect(queryOf(to({ ...content, params } as PenetrationConfig, { clicked }))).toMatchObject(expected);
});

// "80%" is no number and stays text, trimmed; 0 and "-3" are numbers but no sizes, so the defaults
// step in.
test.each([
  [{}, { width: 960, height: 540 }],
  [
    { width: ' 80% ', height: '600' },
    { width: '80%', height: 600 },
  ],
  [
    { width: 0, height: '-3' },
    { width: 960, height: 540 },
  ],
])('a dialog of %j is %j large', (style, size) => expect(linkDialogSize({ style })).toEqual(size));
