/*
 * Checks how a stored report becomes a config: what counts as never designed, what is refused, and
 * that opening and saving lose no widgets. The conversation stored with a report is tested in its
 * several forms as well.
 */
import { expect, test } from 'vitest';
import { reports } from '../../../../sample-server/data/reports';
import type { ReportRecord } from '../../../services/bi';
import { getSaveData } from '../../records/save';
import { conversationsOf, isEmptySetting, openReport } from './load';

const report = (setting: unknown, type = 3) => ({ id: 1, name: '看板', type, setting }) as ReportRecord;

// The shape with empty config and data counts as empty only when it matches exactly; one more key,
// or one missing, makes it a setting that must be kept.
test.each([
  [undefined, true],
  ['', true],
  [{}, true],
  [{ config: {}, data: { dataConfig: [], apiConfig: {} } }, true],
  [{ config: {}, data: { dataConfig: [], apiConfig: {}, more: 1 } }, false],
  [{ data: { dataConfig: [] } }, false],
  [{ version: 2 }, false],
  [{ config: { child: [] } }, false],
])('the setting %o is empty: %s', (setting, isEmpty) => {
  expect(isEmptySetting(setting)).toBe(isEmpty);
});

test('what nobody has designed begins with an empty page in a theme, on phones as large as these', () => {
  expect(openReport(report({}))).toMatchObject({ appearanceVersion: 2, canvas: { width: 1920, height: 1080 } });
  expect(openReport(report('', 2)).canvas).toMatchObject({ width: 430, height: 932 });
});

// The next save would put an empty dashboard in its place.
test.each(['{"version": 2, "charts": [', '[1]', { analysis_mode: 'ad_hoc', version: 2 }])(
  '%o is refused',
  (setting) => {
    // The page relies on this throw: it shows an error and offers no save.
    expect(() => openReport(report(setting))).toThrow();
  },
);

test('a dashboard that is opened and saved has all its widgets and their places, whatever its age', () => {
  for (const one of reports.filter(({ id }) => [9001, 9002, 9003, 9005, 9006].includes(id))) {
    // Opened from a copy, so the shared samples stay unchanged.
    const opened = openReport(structuredClone(one) as never);
    const saved = getSaveData(opened);
    const again = openReport(report(JSON.stringify(saved), one.type));
    // The trip through JSON drops undefined keys on the expected side, as it did for the copy that
    // was read again.
    expect(getSaveData(again), one.name).toEqual(JSON.parse(JSON.stringify(saved)));
    // Two empty lists would be equal too, so there must be widgets.
    expect(saved.charts.length).toBeGreaterThan(0);
  }
});

// A bare string or an id becomes the professional conversation; where both keys exist,
// professional wins over id.
test.each([
  ['c1', { professional: 'c1' }],
  [{ id: 'c2' }, { professional: 'c2' }],
  [{ professional: 'c3', id: 'c4' }, { professional: 'c3' }],
  [null, null],
  [{}, null],
])('the conversation %o', (ai_conversation_id, expected) => {
  expect(conversationsOf({ ai_conversation_id } as ReportRecord)).toEqual(expected);
});
