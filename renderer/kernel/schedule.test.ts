/*
 * Checks how a schedule is cleaned for storing and how it reads in words. The first table sends
 * partial records through readSchedule and writeSchedule; the second asks scheduleText for all
 * four forms of one record.
 */
import { expect, test } from 'vitest';
import { readSchedule, type Schedule, scheduleText, writeSchedule } from './schedule';

// Times come out sorted and without gaps, fields of other kinds are cleared, and an interval that
// is missing becomes 10.
test.each<[Partial<Schedule>, Schedule]>([
  [
    { refresh_type: 0, refresh_time: '18:30,,08:00', refresh_interval: 5 },
    { refresh_type: 0, refresh_time: '08:00,18:30', refresh_interval: 0, refresh_cron: '' },
  ],
  [
    { refresh_type: 1, refresh_time: '08:00' },
    { refresh_type: 1, refresh_interval: 10, refresh_cron: '' },
  ],
  [{ refresh_type: 2 }, { refresh_type: 2, refresh_interval: 0, refresh_cron: '' }],
  [
    { refresh_type: 3, refresh_cron: '0 9 L * *', refresh_time: '08:00' },
    { refresh_type: 3, refresh_interval: 0, refresh_cron: '0 9 L * *' },
  ],
])('%j is stored clean', (record, stored) => expect(writeSchedule(readSchedule(record))).toEqual(stored));

/**
 * Stands in for the translation: the last part of the key, then the values in the order given. So
 * 18:30 shows hour, minute and context, while 08:00 shows only the hour.
 */
const t = (key: string, values = {}) => [key.split(/[:.]/).at(-1), ...Object.values(values)].join(' ');

test.each<[Partial<Schedule>, list: string, strip: string, summary: string, kind: string]>([
  [
    { refresh_type: 0, refresh_time: '08:00,,18:30' },
    'meitiandian 08:00 08 meitiandian 18:30 18 30 minute ',
    'gudingshijian · 08:00, 18:30',
    'gudingshijian · 08:00, 18:30',
    'fixedTime',
  ],
  [{ refresh_type: 0 }, '', 'gudingshijian', 'gudingshijian', 'fixedTime'],
  [
    { refresh_type: 1, refresh_interval: 0 },
    'jiangeshichang10fenzhong',
    'gudingjiange · 10fenzhong',
    'gudingjiange · 10fenzhong',
    'fixedInterval',
  ],
  [{ refresh_type: 2 }, 'shougongzhixing', 'shougongzhixing', 'shougongzhixing', 'manualExecution'],
  [{ refresh_type: 3, refresh_cron: '0 9 * * *' }, 'zhixingshijiancelve', '-', '0 9 * * *', 'expressionSetting'],
  [{ refresh_type: 3 }, 'zhixingshijiancelve', '-', 'Cron', 'expressionSetting'],
  [{ refresh_type: 7 }, '', '-', '-', '-'],
])('%j in words', (record, ...texts) => {
  // An unknown type such as 7 has no words in any form.
  expect((['list', 'strip', 'summary', 'kind'] as const).map((form) => scheduleText(record, t, form))).toEqual(texts);
});
