/*
 * Checks the clock's texts against fixed local dates, so no result hangs on the day of the run.
 * Each set of partial settings first goes through buildDataTimeRenderConfig, since clockTexts has
 * no defaults for the shown parts: without showHour and its like the time would be empty. The last
 * test looks at the merged settings themselves.
 */
import { expect, test } from 'vitest';
import { clockTexts, numToZh } from './clockText';
import { buildDataTimeRenderConfig } from './settings';

/**
 * Months count from 0, so 10 is November.
 */
const at = (hours: number, minutes: number, seconds = 7) => new Date(2024, 10, 5, hours, minutes, seconds);

const textsOf = (now: Date, chartConfig = {}) => clockTexts(now, buildDataTimeRenderConfig(chartConfig));

test.each([
  [at(0, 30), '00:30:07', '12:30:07', '十二:三十:零七', 'AM'],
  [at(9, 5), '09:05:07', '09:05:07', '零九:零五:零七', 'AM'],
  [at(12, 15), '12:15:07', '12:15:07', '十二:十五:零七', 'PM'],
  [at(15, 40), '15:40:07', '3:40:07', '三:四十:零七', 'PM'],
])('%s in 24 hours, in 12 hours and in Chinese numerals', (now, long, short, chinese, period) => {
  expect(textsOf(now)).toMatchObject({ time: long, period });
  // The period stays the same as in 24 hours, because it follows the hour of the day and not
  // timeType.
  expect(textsOf(now, { time: { timeType: 12 } })).toMatchObject({ time: short, period });
  expect(textsOf(now, { time: { timeType: 12, timeNumType: 1 } }).time).toBe(chinese);
});

test('dates have the marks and parts of their author', () => {
  const dateOf = (date: object) => textsOf(at(9, 5), { date }).date;
  // With the year hidden, the point after the day is cut: 11.05. becomes 11.05, while 日 stays.
  expect([{}, { dateJoinMark: 1 }, { dateJoinMark: 2 }, { dateJoinMark: 3, showYear: false }].map(dateOf)).toEqual([
    '2024-11-05',
    '2024/11/05',
    '2024年11月05日',
    '11.05',
  ]);
  expect(dateOf({ dateNumType: 1, dateJoinMark: 2 })).toBe('二〇二四年十一月五日');
  expect(dateOf({ showYear: false, showMounth: false, showDay: false })).toBe('');
  expect(['10', '25', '30'].map((text) => numToZh(text))).toEqual(['十', '二十五', '三十']);
});

test('settings are found in their older place and their older form', () => {
  const saved = {
    extensions: { date: { dateJoinMark: 1, showDay: false }, fixedTime: { isFreezetime: true, freezeDate: 'D' } },
    date: { showDay: true },
    week: 'none',
    time: { timePeriods: { isShow: false, type: 'zh' } },
  };
  // The newer showDay wins, dateJoinMark survives from the older place, and a week that is no
  // record leaves the default 3.
  const { date, week, time, fixedTime } = buildDataTimeRenderConfig(saved);
  expect(date).toMatchObject({ dateJoinMark: 1, showDay: true });
  expect(week.weekType).toBe(3);
  expect(time).toMatchObject({
    timePeriods__isShow: false,
    timePeriods__type: 'zh',
    timePeriods__position: 'previous',
  });
  expect(fixedTime).toEqual({ isFreezetime: true, freezeDate: 'D' });
});
